#include "ui/widgets/SpecialDiceSelectionView.h"

#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"

namespace Zantor {

ZANTOR_CLASS(SpecialDiceSelectionView, "SpecialDiceSelectionView");

namespace {

constexpr const char* Layout = R"(
    <Frame.SpecialDiceSelectionView name="SpecialDiceConfirmation" look="panel" center="960 676" size="1280 736">
        <Image at="60 -96" size="150 150" angle="12" sprite="kit/icon_dice_3"/>
        <Image at="1070 -96" size="150 150" angle="-12" sprite="kit/icon_dice_5"/>
        <Frame look="banner_gold" center="640 0" size="800 112">
            <Text name="Title" fill="60 0 60 2" autoSize="true" minSize="40" maxSize="60" color="ink" wrap="false" overflow="Ellipsis"/>
        </Frame>
        <Frame look="inset_sand" air="0" at="40 76" size="1200 336">
            <Text name="Devices" fill="24" fontSize="40" color="ink" overflow="Ellipsis" rich="false"/>
        </Frame>
        <Text name="Hint" at="170 422" size="940 120" fontSize="40" color="ink" overflow="Ellipsis"/>
        <BoardButton name="Continue" at="380 552" size="520 128" click="Continue"/>
    </Frame.SpecialDiceSelectionView>
)";

std::string In(const char* english, const char* chinese) {
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}

}  // namespace

SpecialDiceSelectionView& SpecialDiceSelectionView::Create(engine::SceneObject& parent,
                                                           const engine::Text* fontSource) {
    static const auto layout = engine::Template::Parse(Layout, "SpecialDiceSelectionView");
    auto& view = *layout->Instantiate(parent.GetScene(), &parent)->Get<SpecialDiceSelectionView>();
    if (fontSource)
        for (auto* text : view.Object().GetAllInChildren<engine::Text>(true))
            text->SetFont(fontSource->Font());
    return view;
}

void SpecialDiceSelectionView::Bind(engine::Binder& bind) {
    bind("Title", _title);
    bind("Devices", _devices);
    bind("Hint", _hint);
    bind("Continue", _continue);
    bind("caption", _buttonLabel);
    bind.Method("Continue", [this] { Continue(); });
}

void SpecialDiceSelectionView::Show() {
    SpecialDiceMgr::BeginSelection();
    Object().SetActive(true);
    Object().SetAsLastSibling();
    _nextRefresh = 0;
    _clicked = false;
}

void SpecialDiceSelectionView::Continue() {
    _clicked = SpecialDiceMgr::ContinueSelection();
    _nextRefresh = 0;
}

void SpecialDiceSelectionView::OnDisabled() {
    SpecialDiceMgr::EndSelection();
}

void SpecialDiceSelectionView::OnUpdate() {
    if (!_title || engine::Clock::UnscaledTime() < _nextRefresh) return;
    _nextRefresh = engine::Clock::UnscaledTime() + RefreshInterval;
    Refresh();
}

void SpecialDiceSelectionView::Refresh() {
    _title->SetText(engine::Format(In("Connecting nearby dice · {0}/2", "自动连接附近骰子 · {0}/2"),
                                   SpecialDiceMgr::ReadyCount()));
    const std::string dice = DescribeDice();
    _devices->SetText(
        dice.empty() ? In("Scanning for the strongest signals…", "正在扫描，优先连接信号最好的两颗…") : dice);
    _hint->SetText(_clicked ? In("Clearing confirmation lights…", "正在关闭确认灯…")
                            : In("Find the two steadily lit dice. Press Continue when you have them.",
                                 "请找到这两颗常亮的骰子，确认后主动点击下方按钮。"));
    _buttonLabel->SetText(In("Continue", "继续后续流程"));
    _continue->SetInteractable(SpecialDiceMgr::CanContinueSelection());
}

std::string SpecialDiceSelectionView::DescribeDice() {
    std::string text;
    for (const DiscoveredDice& dice : SpecialDiceMgr::GetDiscoveredDice()) {
        if (!dice.Selected) continue;
        const std::string end =
            dice.Address.size() > 8 ? dice.Address.substr(dice.Address.size() - 8) : dice.Address;
        std::string state = dice.Message;
        if (!dice.Connected)
            state = In("Connecting…", "正在连接…");
        else if (state.empty())
            state = dice.LightOn ? In("Connected · light on", "已连接 · 确认灯常亮")
                                 : In("Connected · preparing light", "已连接 · 正在设置确认灯");
        if (!text.empty()) text += "\n\n";
        text += engine::Format("{0} · {1}\n{2}", dice.Name, end, state);
    }
    return text;
}

}  // namespace Zantor
