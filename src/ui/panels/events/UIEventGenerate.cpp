#include "ui/panels/events/UIEventGenerate.h"

#include "engine/animation/Animator.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "ui/effects/UIEventArtworkFx.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIEventGenerate, "UIEventGenerate");

using engine::Clock;
using engine::Routine;

namespace {

constexpr float LightSeconds = 3, TreasureSeconds = 1.5f, ScreenMiddle = 540;
constexpr const char* ArtworkFormat = "Assets/Arts/UI/event/icon_event_{0}.png";

// What kind of news it is: the banner says so, and the reader's face.
struct Tone {
    const char *banner, *eyes, *mouth;
};
Tone ToneOf(RandomEventBenefit benefit) {
    if (benefit == RandomEventBenefit::Negative)
        return {"Assets/Arts/UI/kit/banner_bad.png", "eyes_wide", "mouth_gasp"};
    if (benefit == RandomEventBenefit::Positive)
        return {"Assets/Arts/UI/kit/banner_good.png", "eyes_glad", ""};
    return {"Assets/Arts/UI/kit/banner_gold.png", "eyes_cross", "mouth_wave"};
}

// How large the reader's figure is behind the page, and where its feet would stand there: the head looks over
// the page, and the banner hides the mouth.
struct Peek {
    float scale, feet;
};
constexpr Peek PeekOf(int roleId) {
    switch (roleId) {
        case RoleId::BombDuck:
            return {0.66f, 504};
        case RoleId::CrazyOctopus:
            return {0.54f, 414};
        case RoleId::HackerRabbit:
            return {0.62f, 468};
        default:
            return {0.68f, 478};
    }
}

// Where the text breaks into two lines of about the same length: behind one of these signs.
std::string Broken(const std::string& text, const std::vector<std::string>& signs) {
    const auto fromMiddle = [middle = text.size() / 2](std::size_t at) {
        return at > middle ? at - middle : middle - at;
    };
    std::size_t best = text.size();
    for (const std::string& sign : signs)
        for (std::size_t at = 0; (at = text.find(sign, at)) != std::string::npos;) {
            at += sign.size();
            if (fromMiddle(at) < fromMiddle(best)) best = at;
        }
    return text.substr(0, best) + "\n" + text.substr(best);
}

// A sentence stays together if neither line is much longer than the other then.
void BreakInTwo(engine::Text& label) {
    const std::string text = label.GetText();
    if (Localization::Language() != TextLanguage::EN)
        return label.SetText(Broken(text, {"，", "。", "！", "？", "；"}));
    const std::string sentences = Broken(text, {". ", "! ", "? ", ": "});
    const std::size_t first = sentences.find('\n'), shorter = std::min(first, text.size() - first);
    label.SetText(sentences);
    if (shorter < text.size() / 3 || label.PreferredWidth() > label.GetTransform().Size().x)
        label.SetText(Broken(text, {" "}));
}

std::string Filled(std::string text, std::string_view what, const std::string& by) {
    for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += by.size())
        text.replace(at, what.size(), by);
    return text;
}

}  // namespace

void UIEventGenerate::Bind(engine::Binder& bind) {
    bind("page", page);
    bind("eventIcon", eventIcon);
    bind("artworkFx", artworkFx);
    bind("desc", desc);
    bind("title", title);
    bind("banner", banner);
    bind("head", head);
    bind("feet", feet);
    bind("sweat", sweat);
    bind("hands", hands);
}

void UIEventGenerate::Show() {
    effect = nullptr;
    result = {};
    page->SetAlpha(1);
    const RandomEvent* wanted = param->randomEvent ? param->randomEvent : GetChosenByDeveloper();
    const RandomEvent* event = EventEffect::Choose(wanted);
    if (!event) return CloseSelf();
    readableAt = Clock::Time() + EventAnimTime + EventDisplaySeconds;
    effect = EventEffect::Begin(*event);
    ShowEvent();
    ShowReader();
    Object().Get<engine::Animator>()->Advance(0);  // nothing is seen in its place before it comes in
    StartRoutine(Tell());
}

// The field is there only for developers.
const RandomEvent* UIEventGenerate::GetChosenByDeveloper() {
    const auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    if (!screen) return nullptr;
    const RandomEvent* chosen = EventEffect::Find(std::atoi(screen->randomEventId->GetText().c_str()));
    if (chosen) engine::LogInfo("[RandomEvent][Forced] id={0}", chosen->id);
    return chosen;
}

// --- What is seen

void UIEventGenerate::ShowEvent() {
    const RandomEvent& event = effect->Event();
    const bool isBad = event.beneficial == RandomEventBenefit::Negative;
    SoundMgr::Instance()->PlayShortSound(isBad ? ShortSound::EventBad : ShortSound::EventGood);
    title->SetText(event.LocalizedName());
    desc->SetText(Filled(Filled(event.LocalizedDesc(), "{param}", std::to_string(event.param)), "\\n", "\n"));
    if (desc->PreferredWidth() > desc->GetTransform().Size().x) BreakInTwo(*desc);
    // Without a picture of its own it shows the one whose number is that of its benefit.
    const auto artwork = [](int number) { return engine::Format(ArtworkFormat, number); };
    const bool hasItsOwn = engine::Catalogue::Exists<engine::Sprite>(artwork(event.id));
    SetSpriteSync(artwork(hasItsOwn ? event.id : static_cast<int>(event.beneficial)), eventIcon.Get());
    SetSpriteSync(ToneOf(event.beneficial).banner, banner.Get());
    artworkFx->Play(EventAnimTime);
}

// The player whose news it is holds the page.
void UIEventGenerate::ShowReader() {
    const auto& player = effect->Who();
    const Peek peek = PeekOf(player->roleId);
    engine::Transform& place = head->GetTransform();
    place.SetAnchoredPosition({place.AnchoredPosition().x, ScreenMiddle - peek.feet});
    place.SetLocalScale({peek.scale, peek.scale, 1});
    head->SetPlayerData(player);
    head->Play("arms_hold", true, 1, 1);
    feet->SetPlayerData(player);
    for (auto& hand : hands) SetSpriteSync(GameUtil::GetRoleKitPath("hand", player->roleId), hand.Get());
    StartRoutine(ReactToNews());
}

Routine UIEventGenerate::ReactToNews() {
    co_await engine::Seconds(EventAnimTime);
    const RandomEventBenefit benefit = effect->Event().beneficial;
    const Tone tone = ToneOf(benefit);
    head->Play(tone.eyes, true, 1, 2);
    if (*tone.mouth) head->Play(tone.mouth, true, 1, 3);
    sweat->SetActive(benefit == RandomEventBenefit::Negative);
}

void UIEventGenerate::Hide() {
    artworkFx->Stop();
    if (const auto give = std::exchange(giveBoardBack, nullptr)) give();
}

// --- What happens, and when

Routine UIEventGenerate::Tell() {
    const auto showResult = WhileShown([this] {
        if (!result) result = StartRoutine(ShowResult());
    });
    // What is to happen never hangs on a light: some presentations refuse to start, and call nobody then.
    co_await ShowOnBoard(showResult,
                         [this] { return !effect->HasResult() || (result && !result.IsRunning()); });
    showResult();
    co_await result;
    while (effect->HasResult()) co_await ShowResult();
    CloseSelf();
}

Routine UIEventGenerate::ShowResult() {
    co_await engine::Until([this] { return Clock::Time() >= readableAt; });
    if (effect->Type() == RandomEventType::PublicTreasure) co_await ShowTreasures();
    if (!effect->HasResult()) co_return;
    // The page isn't seen again between the result and what comes next.
    effect->ShowResult(WhileShown([this] {
        Farewell::Show(Object());
        page->SetAlpha(0);
    }));
    co_await engine::Until([this] { return !effect->IsShowingResult(); });
}

// The board's part, which begins with the news. Some of it is held until the result has been settled.
Routine UIEventGenerate::ShowOnBoard(Action showResult, LedSequenceRunner::Test isSettled) {
    using Led = LedSequenceRunner;
    using Color = LedColorPalette::Path;
    using enum RandomEventType;
    const auto& player = effect->Who();
    const auto& plots = effect->TargetPlots();
    const auto& squares = effect->TargetSquares();
    switch (effect->Type()) {
        case Forward12:
            if (effect->MovesPiece()) co_await Led::EventMovePath(player, LightSeconds, Color::Gold);
            break;
        case Forward6:
            if (effect->MovesPiece()) co_await Led::EventMovePath(player, LightSeconds, Color::CyanGreen);
            break;
        case TimeRewind:
            if (effect->MovesPiece()) co_await Led::EventMovePath(player, LightSeconds, Color::Purple);
            break;
        case RandomTransmit:
            if (effect->MovesPiece()) co_await Led::AlienAbduction(player, player->nextPos);
            break;
        case ForcedConsumption:
            if (!squares.empty())
                co_await Led::ForcedConsumptionSelection(player, squares, player->nextPos, LightSeconds);
            break;
        case HardToMove:
            if (!squares.empty()) co_await Led::HardToMoveSelection(player, squares);
            break;
        case SkillCharge40Percent:
            co_await Led::SkillChargeConvergence(player);
            break;
        case SkillSurge:
            co_await Led::SkillSurgeBlue(player, LightSeconds);
            break;
        case EndgameDevelopment:
            co_await Led::EndgameDevelopmentPink(player, LightSeconds, showResult, isSettled);
            break;
        case AllOwnPlotUp:
        case MiracleBuilding:
            if (!plots.empty()) co_await ShowOwnPlots();
            break;
        case AllPlayersGetRandomPlot:
        case AllPlayersRandomPlotUp:
        case CityCard:
        case StreetRevival:
        case EstateCensus:
        case ConstructionBoom:
            if (!plots.empty()) co_await ShowPlots(std::move(showResult), std::move(isSettled));
            break;
        default:
            break;
    }
}

Routine UIEventGenerate::ShowPlots(Action showResult, LedSequenceRunner::Test isSettled) {
    using enum RandomEventType;
    const auto type = effect->Type();
    const auto show = type == CityCard           ? LedSequenceRunner::CityCardSelection
                      : type == StreetRevival    ? LedSequenceRunner::StreetRevivalSelection
                      : type == EstateCensus     ? LedSequenceRunner::EstateCensusHighlight
                      : type == ConstructionBoom ? LedSequenceRunner::ConstructionBoomHighlight
                                                 : LedSequenceRunner::SkyDeedHighlight;
    std::string plots;
    for (const auto& plot : effect->TargetPlots())
        plots += engine::Format("{0}{1}:role{2}", plots.empty() ? "" : ",", plot->id, plot->owner);
    engine::LogInfo("[地产事件灯效] eventId={0}，地块={1}", effect->Event().id, plots);
    co_await show(effect->Who(), effect->TargetPlots(), std::move(showResult), std::move(isSettled));
}

// His squares stay lit until the news is taken away.
Routine UIEventGenerate::ShowOwnPlots() {
    const auto& player = effect->Who();
    std::string plots;
    for (const auto& plot : effect->TargetPlots())
        plots += engine::Format("{0}{1}:level{2}", plots.empty() ? "" : ",", plot->id, plot->level);
    engine::LogInfo("[自有地产灯效] eventId={0}，目标={1}", effect->Event().id, plots);
    giveBoardBack = LedSequenceRunner::StartMysteryConsortium(player, true);
    co_await LedSequenceRunner::MysteryConsortiumSelection(player->PlotDatas(), effect->TargetPlots(),
                                                           LedColorPalette::Player::ByRoleId(player->roleId));
}

Routine UIEventGenerate::ShowTreasures() {
    for (const auto& plot : effect->TargetPlots())
        co_await LedSequenceRunner::TreasureReveal(effect->Who(), plot->id, TreasureSeconds);
}

void UIEventGenerate::OnBack() {
    if (effect && !effect->HasResult() && Clock::Time() >= readableAt) UIPanelBase::OnBack();
}

void UIEventGenerate::Answer(UIEventGenerateParam& last) {
    if (const auto news = std::exchange(effect, nullptr))
        news->Finish();
    else
        last.Complete();
    engine::LogInfo("onclose");
}

}  // namespace Zantor
