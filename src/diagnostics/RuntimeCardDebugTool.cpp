#include "diagnostics/RuntimeCardDebugTool.h"

#include <algorithm>

#include "diagnostics/ReporterGUI.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "led/engine/LedTransport.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"

namespace Zantor {

using engine::Format;
using engine::Gui;
using engine::LogInfo;
using engine::Vector2;

namespace {

constexpr int ToggleTapCount = 5;
constexpr double ToggleTapTimeWindow = 3;
constexpr float ToggleAreaWidthRatio = 0.03f;  // the bare edge: children tap the figures beside it
constexpr float ScrollDragThreshold = 6, TouchScrollSensitivity = 0.45f, WideScrollbarWidth = 48;
constexpr float ListItemSpacing = 4, CardButtonHeight = 42, CardListBottomPadding = 28,
                PlayerButtonHeight = 44;
constexpr float HandButtonHeight = 34;

// Smaller screens shrink the window.
constexpr Vector2 SmallestScreen{1080, 800};

// Within the window.
constexpr float Left = 18, Gap = 12, ColumnsTop = 126, Bottom = 644;
constexpr float PlayerWidth = 250, CardWidth = 390;
constexpr float CardsLeft = Left + PlayerWidth + Gap, ActionsLeft = CardsLeft + CardWidth + Gap;
constexpr float HeaderSize = 21, TextSize = 18;

template <class... Arguments>
std::string Text(const char* number, const Arguments&... arguments) {
    return Localization::GetText(std::string("RuntimeCardDebugTool.extra") + number, arguments...);
}

const char* Either(const char* english, const char* chinese) {
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}

std::string NameOf(const RuntimeCardDebugTool::Player& player) {
    if (!player) return "-";
    const RoleItem* role = player->RoleConfig();
    return Format("{0}P {1}", player->index + 1,
                  role ? role->LocalizedName() : Format("Role {0}", player->roleId));
}

std::string NameOf(const CardItem* card) {
    return card ? Format("{0}. {1}", card->id, card->LocalizedName()) : "-";
}

Vector2 Canvas() {
    return glm::max(engine::Screen::App().Size(), SmallestScreen);
}

int MaxCardCount() {
    return ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount");
}

void Header(Gui& gui, float x, float width, const std::string& text) {
    gui.SetFontSize(HeaderSize);
    gui.Label({x, ColumnsTop, width, 30}, text);
    gui.SetFontSize(TextSize);
}

float HeightOf(std::size_t count, float each) {
    return count == 0 ? 0 : static_cast<float>(count) * (each + ListItemSpacing) - ListItemSpacing;
}

}  // namespace

void RuntimeCardDebugTool::EnsureExists() {
    engine::Scene& scene = engine::Scene::App();
    if (scene.FindComponent<RuntimeCardDebugTool>(true)) return;
    engine::SceneObject& object = scene.Create("RuntimeCardDebugTool");
    scene.KeepAlways(object);
    object.Add<RuntimeCardDebugTool>();
}

bool RuntimeCardDebugTool::IsOpen() {
    const auto* tool = engine::Scene::App().FindComponent<RuntimeCardDebugTool>();
    return tool && tool->_visible;
}

// --- Opening and closing

void RuntimeCardDebugTool::OnUpdate() {
    if (LedTransport::DiagnosticMode) {
        _toggleTapCount = 0;
    } else if (engine::Input::App().KeyBegan(engine::KeyCode::F9)) {
        Toggle();
    } else if (_visible) {
        DragLists();
    } else {
        CountTaps();
    }
}

void RuntimeCardDebugTool::CountTaps() {
    const auto& touches = engine::Input::App().Touches();
    if (touches.empty() || touches.front().phase < engine::TouchPhase::Ended) return;
    const engine::Touch& touch = touches.front();
    if (touch.phase == engine::TouchPhase::Cancelled || touch.button != 0 ||
        touch.position.x > engine::Screen::App().Size().x * ToggleAreaWidthRatio ||
        engine::Scene::App().FindComponent<ReporterGUI>()) {
        _toggleTapCount = 0;
        return;
    }
    const double now = engine::Clock::RealTime(), since = now - _firstToggleTapTime;
    if (_toggleTapCount == 0 || since > ToggleTapTimeWindow) {
        _firstToggleTapTime = now;
        _toggleTapCount = 1;
        LogInfo("[加卡测试入口] 左侧连点 1/{0}，time={1:F3}", ToggleTapCount, now);
        return;
    }
    ++_toggleTapCount;
    LogInfo("[加卡测试入口] 左侧连点 {0}/{1}，time={2:F3}，间隔={3:F3}s", _toggleTapCount, ToggleTapCount,
            now, since);
    if (_toggleTapCount == ToggleTapCount) Toggle();
}

void RuntimeCardDebugTool::Toggle() {
    _toggleTapCount = 0;
    if (_visible) return Hide();
    _visible = true;
    _inputBlocker.Set(*this, true);
    LogInfo("[加卡测试入口] 界面显示={0}", true);
    _windowRect = {0, 0, 0, 0};
    _draggedList = nullptr;
    const Player current =
        GameControlMgr::haveInstance() ? GameControlMgr::Instance()->CurPlayerData() : nullptr;
    _selectedRoleId = current ? current->roleId : 0;
    _message = "Ready";
}

void RuntimeCardDebugTool::Hide() {
    _visible = false;
    _inputBlocker.Set(*this, false);
    LogInfo("[加卡测试入口] 界面显示={0}", false);
}

// --- Lists under a finger

void RuntimeCardDebugTool::List::Scroll(float by) {
    position = std::clamp(position + by, 0.0f, max);
}

// Its bar looks after itself.
bool RuntimeCardDebugTool::List::IsAt(Vector2 point) const {
    return max > 0 && place.Contains(point) && point.x < place.Right() - WideScrollbarWidth;
}

void RuntimeCardDebugTool::DragLists() {
    const auto& touches = engine::Input::App().Touches();
    if (touches.empty() || touches.front().phase >= engine::TouchPhase::Ended) {
        _draggedList = nullptr;
        return;
    }
    const Vector2 screen = engine::Screen::App().Size(), units = Canvas() / screen;
    const Vector2 touched = touches.front().position;
    const Vector2 at = Vector2(touched.x, screen.y - touched.y) * std::max(units.x, units.y);
    if (touches.front().phase == engine::TouchPhase::Began) {
        _draggedList = nullptr;
        for (List* list : {&_cardList, &_playerList, &_handList})
            if (list->IsAt(at)) _draggedList = list;
    } else if (_draggedList && std::abs(at.y - _lastScrollDragY) >= ScrollDragThreshold) {
        _draggedList->Scroll((_lastScrollDragY - at.y) * TouchScrollSensitivity);
    }
    _lastScrollDragY = at.y;
}

// --- Cards

std::vector<RuntimeCardDebugTool::Player> RuntimeCardDebugTool::Players() const {
    std::vector<Player> players;
    if (GameControlMgr::haveInstance()) players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    std::erase_if(players, [](const Player& player) { return !player || player->roleId < 1; });
    std::ranges::sort(players, {}, [](const Player& player) { return player->index; });
    return players;
}

std::vector<const CardItem*> RuntimeCardDebugTool::Cards() {
    std::vector<const CardItem*> cards;
    if (const auto& table = ConfigMgr::Instance()->mCardList)
        for (const CardItem& card : table->Cards)
            if (card.id > 0) cards.push_back(&card);
    std::ranges::sort(cards, {}, &CardItem::id);
    return cards;
}

int RuntimeCardDebugTool::GetReplaceCardId(const PlayerData& player, int cardId) const {
    std::vector<int> held;
    for (const HasCardData& card : player.cards)
        if (card.count > 0 && !RoleChargeUtil::IsRoleSkillCard(card.id)) held.push_back(card.id);
    if (held.empty()) return 0;
    if (std::ranges::count(held, _selectedReplaceCardId) > 0) return _selectedReplaceCardId;
    const auto other = std::ranges::find_if(held, [cardId](int id) { return id != cardId; });
    return other == held.end() ? held.front() : *other;
}

RuntimeCardDebugTool::Gain RuntimeCardDebugTool::TryAddOrReplaceCard(const Player& player, int cardId) {
    PlayerFinanceService& finance = player->FinanceService();
    if (RoleChargeUtil::IsRoleSkillCard(cardId)) {
        if (!RoleChargeUtil::IsOwnRoleSkillCard(player, cardId) || finance.HasCard(cardId))
            return Gain::Refused;
        finance.EnsureRoleSkillCardWithAnimation(cardId);
        return Gain::Added;
    }
    const int limit = MaxCardCount();
    const bool full = limit >= 1 && finance.GetNormalCardCount() >= limit;
    const int given = full ? GetReplaceCardId(*player, cardId) : 0;
    if (full && given == 0) return Gain::Refused;

    if (full) finance.UpdateCard(given, -1, false);
    const int before = finance.GetCardCount(cardId);
    finance.UpdateCard(cardId, 1, false);
    if (finance.GetCardCount(cardId) > before) {
        auto gain = std::make_shared<UIAddCardAnimParam>();
        gain->cardItem = ConfigMgr::Instance()->GetCardItem(cardId);
        UIPanelMgr::ShowCardGain(gain, player->roleId);
    } else if (full) {
        finance.UpdateCard(given, 1, true);
    }
    if (!full) return Gain::Added;
    _selectedReplaceCardId = given;
    return Gain::Replaced;
}

void RuntimeCardDebugTool::AddCard(const Player& player, const CardItem& card, int count) {
    int added = 0, replaced = 0;
    for (int i = 0; i < count; ++i) {
        const Gain gain = TryAddOrReplaceCard(player, card.id);
        added += gain != Gain::Refused;
        replaced += gain == Gain::Replaced;
    }
    _message = replaced == 0 ? Text("21", NameOf(player), card.LocalizedName(), added)
                             : Text("20", NameOf(player), card.LocalizedName(), added, replaced);
}

void RuntimeCardDebugTool::FillCardLimit(const Player& player, const CardItem& card) {
    AddCard(player, card, std::max(1, MaxCardCount() - player->FinanceService().GetNormalCardCount()));
}

void RuntimeCardDebugTool::TriggerEvent() {
    const int id = ParseInt(_eventIdInput).value_or(0);
    if (id < 1) {
        _message = Either("Enter a positive event ID.", "请输入有效的正整数事件ID。");
    } else if (!UIPanelMgr::haveInstance()) {
        _message = Either("Start a game first.", "请先进入游戏。");
    } else if (UIPanelMgr::TryTriggerTestEvent(id, _message)) {
        _message = Format(Either("Triggered event {0}.", "已触发事件{0}。"), id);
        Hide();
        Gui::ClearFocus();
    }
}

// --- The window

void RuntimeCardDebugTool::OnGui() {
    if (!_visible) return;
    const auto players = Players();
    const auto cards = Cards();
    const auto player =
        std::ranges::find(players, _selectedRoleId, [](const Player& each) { return each->roleId; });
    if (player == players.end()) _selectedRoleId = players.empty() ? 0 : players.front()->roleId;
    const auto card = std::ranges::find(cards, _selectedCardId, &CardItem::id);
    if (card == cards.end()) _selectedCardId = cards.empty() ? 0 : cards.front()->id;

    Gui gui(*this, 0, Canvas());
    const Vector2 screen = gui.ScreenSize();
    gui.Fill({0, 0, screen.x, screen.y}, {0, 0, 0, 0.78f});
    if (_windowRect.width <= 0 || _windowRect.height <= 0) {
        const Vector2 size(std::min(screen.x - 40, 1040.0f), std::min(screen.y - 40, 760.0f));
        _windowRect = {(screen.x - size.x) / 2, (screen.y - size.y) / 2, size.x, size.y};
    }
    gui.SetFontSize(HeaderSize);
    _windowRect = gui.BeginWindow(_windowRect, Text("01"));
    const float right = _windowRect.width - Left;
    gui.SetFontSize(26);
    gui.Label({Left, 44, 400, 36}, Text("01"));
    gui.SetFontSize(TextSize);
    if (gui.Button({right - 110, 44, 110, 42}, Text("02"))) return Hide();
    gui.Label({Left, 90, right - Left, 28},
              Either("F9 / Left edge: 5 taps within 3 seconds", "F9 / 屏幕左侧边缘：3秒内连点5下"));

    DrawPlayers(gui, players);
    DrawCards(gui, cards);
    DrawActions(gui, players, player == players.end() ? nullptr : *player,
                card == cards.end() ? nullptr : *card);
    DrawEventTest(gui);
    gui.Label({Left, 704, right - Left, 28}, _message);
}

void RuntimeCardDebugTool::BeginList(Gui& gui, const engine::Rect& view, List& list, float content) {
    list.max = std::max(0.0f, content - view.height);
    list.place = {_windowRect.x + view.x, _windowRect.y + view.y, view.width, view.height};
    list.Scroll(0);
    const Vector2 scrolled = gui.BeginScroll(view, {view.width - WideScrollbarWidth, content},
                                             {0, list.position}, WideScrollbarWidth);
    list.position = scrolled.y;
}

void RuntimeCardDebugTool::DrawPlayers(Gui& gui, const std::vector<Player>& players) {
    Header(gui, Left, PlayerWidth, Text("03"));
    const engine::Rect view{Left, ColumnsTop + 34, PlayerWidth, 430};
    if (players.empty()) return gui.Label(view, Text("04"));
    BeginList(gui, view, _playerList, HeightOf(players.size(), PlayerButtonHeight));
    float y = 0;
    for (const Player& player : players) {
        const std::string text = Text("05", NameOf(player), player->FinanceService().GetCardCount());
        if (gui.Button({0, y, PlayerWidth, PlayerButtonHeight}, text,
                       {.active = player->roleId == _selectedRoleId}))
            _selectedRoleId = player->roleId;
        y += PlayerButtonHeight + ListItemSpacing;
    }
    gui.EndScroll();
}

void RuntimeCardDebugTool::DrawCards(Gui& gui, const std::vector<const CardItem*>& cards) {
    constexpr float Page = 420, Half = (CardWidth - ListItemSpacing) / 2;
    Header(gui, CardsLeft, CardWidth, Text("06"));
    if (gui.Button({CardsLeft, ColumnsTop + 34, Half, 42}, Text("07"))) _cardList.Scroll(-Page);
    if (gui.Button({CardsLeft + Half + ListItemSpacing, ColumnsTop + 34, Half, 42}, Text("08")))
        _cardList.Scroll(Page);
    const engine::Rect view{CardsLeft, ColumnsTop + 80, CardWidth, 438};
    if (cards.empty()) return gui.Label(view, Text("09"));
    BeginList(gui, view, _cardList, HeightOf(cards.size(), CardButtonHeight) + CardListBottomPadding);
    float y = 0;
    for (const CardItem* card : cards) {
        if (gui.Button({0, y, CardWidth - WideScrollbarWidth, CardButtonHeight}, NameOf(card),
                       {.active = card->id == _selectedCardId}))
            _selectedCardId = card->id;
        y += CardButtonHeight + ListItemSpacing;
    }
    gui.EndScroll();
}

void RuntimeCardDebugTool::DrawActions(Gui& gui, const std::vector<Player>& players, const Player& player,
                                       const CardItem* card) {
    const float width = _windowRect.width - Left - ActionsLeft;
    Header(gui, ActionsLeft, width, Text("10"));
    gui.BeginRows({ActionsLeft, ColumnsTop + 34, width, Bottom - ColumnsTop - 34});
    gui.Label(gui.Next(width, 24), Text("23", NameOf(player)));
    gui.Label(gui.Next(width, 24), Text("24", NameOf(card)));
    if (gui.Button(gui.Next(width, 46), Text("11"), {.enabled = player && card, .name = "give"}))
        AddCard(player, *card, 1);
    if (gui.Button(gui.Next(width, 46), Text("12"),
                   {.enabled = card && !players.empty(), .name = "give everyone"})) {
        for (const Player& each : players) TryAddOrReplaceCard(each, card->id);
        _message = Text("13", card->LocalizedName(), 1);
    }
    if (gui.Button(gui.Next(width, 46), Text("14"), {.enabled = player && card, .name = "fill"}))
        FillCardLimit(player, *card);
    if (gui.Button(gui.Next(width, 44), Text("15"), {.name = "save"})) {
        GameSaveMgr::Instance()->SaveGameData();
        _message = Text("16");
    }
    gui.SetFontSize(HeaderSize);
    gui.Label(gui.Next(width, 28), Text("17"));
    gui.SetFontSize(TextSize);
    DrawHand(gui, player);
}

void RuntimeCardDebugTool::DrawHand(Gui& gui, const Player& player) {
    const float width = _windowRect.width - Left - ActionsLeft;
    const engine::Rect next = gui.Next(width, 0), view{next.x, next.y, width, Bottom - next.y};
    if (!player) return gui.Label(view, "-");
    if (player->cards.empty()) {
        _selectedReplaceCardId = 0;
        return gui.Label(view, Text("18"));
    }
    const float content = HeightOf(player->cards.size(), HandButtonHeight);
    BeginList(gui, view, _handList, content);
    float y = 0;
    for (const HasCardData& held : player->cards) {
        const CardItem* card = ConfigMgr::Instance()->GetCardItem(held.id);
        const std::string name = card ? card->LocalizedName() : Text("19", held.id);
        if (gui.Button({0, y, width - (_handList.max > 0 ? WideScrollbarWidth : 0), HandButtonHeight},
                       Format("{0}. {1} x{2}", held.id, name, held.count),
                       {.active = held.id == _selectedReplaceCardId, .name = std::to_string(held.id)}))
            _selectedReplaceCardId = held.id;
        y += HandButtonHeight + ListItemSpacing;
    }
    gui.EndScroll();
}

void RuntimeCardDebugTool::DrawEventTest(Gui& gui) {
    constexpr float Y = Bottom + 12;
    gui.Label({Left, Y, 340, 40}, Either("Event ID (current turn player)", "事件ID（作用于当前回合玩家）"),
              {0, 0.5f});
    _eventIdInput = gui.TextField({Left + 344, Y, 130, 40}, _eventIdInput, 10);
    if (gui.Button({Left + 478, Y, 160, 40}, Either("Trigger now", "立即触发"), {.name = "trigger"}))
        TriggerEvent();
}

}  // namespace Zantor
