#include "engine/animation/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/PressedLook.h"
#include "engine/ui/Screen.h"
#include "foundation/panels/PanelFrame.h"
#include "game/flow/GameControlMgr.h"
#include "PanelTest.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

struct NoticeParam : ClosingParam {
    std::string name;
};

std::vector<std::string> notes;

// Says what happens to it, moves a picture for a second and closes after two.
class NoticePanel : public PanelAbout<NoticeParam> {
public:
    engine::Ref<engine::Image> picture;
    bool answersReplaced = false;

    void Bind(engine::Binder& bind) override { bind("picture", picture); }
    void Note(const std::string& what) { notes.push_back(what + " " + param->name); }
    void Close() { CloseSelf(); }

protected:
    void Show() override {
        Note("show");
        engine::Tween::MoveAnchoredX(picture->GetTransform(), 500, 1);
        picture->SetAlpha(0.5f);
        StartRoutine(Run());
    }
    void Hide() override { Note("hide"); }
    void Answer(NoticeParam& last) override {
        notes.push_back("answer " + last.name);
        last.Complete();
    }
    void Replaced(NoticeParam& earlier) override {
        if (answersReplaced) Answer(earlier);
    }

private:
    engine::Routine Run() {
        co_await engine::Seconds(2);
        Note("time is up for");
        CloseSelf();
    }
};
ZANTOR_CLASS(NoticePanel, "NoticePanel");

class Frame : public PanelTest {
protected:
    Frame() {
        notes.clear();
        UIPanelMgr::Instance()->RegisterPanel<NoticePanel>(PanelDepth::Depth_1);
        AddTemplate("NoticePanel", R"(<NoticePanel.Canvas.Animator>
            <state name="open" seconds="0.5"/>
            <Image name="picture" at="40 60" size="10 10"/>
        </NoticePanel.Canvas.Animator>)");
    }

    static NoticePanel& Open(const std::string& name, Action onClose = nullptr) {
        auto param = std::make_shared<NoticeParam>();
        param->name = name;
        param->onClose = std::move(onClose);
        Panels().ShowPanel("NoticePanel", param);
        return *Panels().GetPanel<NoticePanel>();
    }
};

TEST_F(Frame, AnswersOnceAfterTheClose) {
    int answers = 0;
    NoticePanel& panel = Open("A", [&] {
        ++answers;
        EXPECT_FALSE(Panels().IsActive("NoticePanel"));
    });
    const float place = panel.picture->GetTransform().AnchoredPosition().x;
    StepFor(2.1);
    EXPECT_THAT(notes, ElementsAre("show A", "time is up for A", "hide A", "answer A"));
    panel.Close();
    panel.OnClose();
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(panel.picture->GetTransform().AnchoredPosition().x, place);
    EXPECT_EQ(panel.picture->Color().a, 1);
}

TEST_F(Frame, AReplacedShowingEndsAndIsDroppedOrAnswered) {
    for (const bool answers : {false, true}) {
        notes.clear();
        NoticePanel& panel = Open("A");
        panel.answersReplaced = answers;
        int late = 0;
        const auto voice = panel.WhileShown([&] { ++late; });
        StepFor(1.5);
        voice();
        EXPECT_EQ(late, 1);
        Open("B");
        voice();
        EXPECT_EQ(late, 1);
        EXPECT_LT(panel.picture->GetTransform().AnchoredPosition().x, 100);
        StepFor(1);
        EXPECT_TRUE(Panels().IsActive("NoticePanel")) << "the routine of the first showing closed the second";
        StepFor(1.1);
        std::vector<std::string> expected{"show A",           "hide A", "answer A", "show B",
                                          "time is up for B", "hide B", "answer B"};
        if (!answers) expected.erase(expected.begin() + 2);
        EXPECT_EQ(notes, expected);
    }
}

// Each opener shows the panel anew from inside its answer.
TEST_F(Frame, AnAnswerMayOpenThePanelAgain) {
    Open("A", [] { Open("B", [] { Open("C"); }); }).answersReplaced = true;
    Panels().ClosePanel("NoticePanel");
    EXPECT_THAT(notes, ElementsAre("show A", "hide A", "answer A", "show B"));
    Open("D");
    EXPECT_EQ(notes.back(), "show D");
    StepFor(2.1);
    EXPECT_EQ(notes.back(), "answer D");
    EXPECT_EQ(std::ranges::count(notes, "answer B"), 1);
    EXPECT_EQ(std::ranges::count(notes, "answer C"), 1);
}

TEST_F(Frame, IsAsLargeTheSecondTimeOnASmallScreen) {
    engine::Screen::App().SetSize({960, 540});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Open("A").GetTransform().LocalScale(), engine::Vector3(1));
        Panels().ClosePanel("NoticePanel");
    }
}

TEST_F(Frame, ClosesAtOnceWithoutItsParameter) {
    Panels().ShowPanel("NoticePanel");
    EXPECT_FALSE(Panels().IsActive("NoticePanel"));
    int other = 0;
    Panels().ShowPanel("NoticePanel", Counting(other));
    EXPECT_FALSE(Panels().IsActive("NoticePanel"));
    EXPECT_THAT(notes, ElementsAre());
}

TEST_F(Frame, WhatItsRowLeavesAloneGoesBackToItsPlace) {
    AddTemplate("NoticePanel", R"(<NoticePanel.Canvas><HorizontalLayoutGroup>
            <Image.LayoutElement name="picture" at="40 60" size="10 10" ignoreLayout="true"/>
        </HorizontalLayoutGroup></NoticePanel.Canvas>)");
    const engine::Transform& picture = Open("A").picture->GetTransform();
    const float place = picture.AnchoredPosition().x;
    StepFor(0.5);
    EXPECT_NE(picture.AnchoredPosition().x, place);
    Panels().ClosePanel("NoticePanel");
    EXPECT_EQ(picture.AnchoredPosition().x, place);
}

// What moves by itself as soon as it is shown has begun before Show.
TEST_F(Frame, AnEntranceThatWasCutShortLeavesNoTrace) {
    AddTemplate("NoticePanel",
                R"(<NoticePanel.Canvas><Image.Entrance name="picture" scale="2"/></NoticePanel.Canvas>)");
    engine::SceneObject& picture = Open("A").picture->Object();
    EXPECT_LT(picture.GetTransform().LocalScale().x, 2);
    Step();
    Panels().ClosePanel("NoticePanel");
    EXPECT_EQ(picture.GetTransform().LocalScale().x, 2);
    EXPECT_EQ(picture.Get<engine::CanvasGroup>()->Alpha(), 1);
}

// The press that closes a panel is still shown while it closes.
TEST_F(Frame, AButtonThatClosedThePanelHasItsWordsInPlace) {
    AddTemplate("NoticePanel", R"(<NoticePanel.Canvas picture="label">
            <Node.PressedLook name="button"><Image name="face"/><Image name="label"/></Node.PressedLook>
        </NoticePanel.Canvas>)");
    for (int i = 0; i < 2; ++i) {
        NoticePanel& panel = Open("A");
        const engine::Transform& words = panel.picture->GetTransform();
        const float place = words.AnchoredPosition().y;
        panel.Object().Find("button")->Get<engine::PressedLook>()->Tap();
        EXPECT_LT(words.AnchoredPosition().y, place);
        Panels().ClosePanel("NoticePanel");
        EXPECT_EQ(words.AnchoredPosition().y, place);
    }
}

TEST_F(Frame, ADestroyedPanelClosesNobody) {
    NoticePanel& old = Open("A");
    Panels().RemovePanel("NoticePanel");
    Open("B");
    old.Close();
    old.CloseWithDelay(0.1f);
    StepFor(0.5);
    EXPECT_TRUE(Panels().IsActive("NoticePanel"));
}

}  // namespace
}  // namespace Zantor
