// For testers: gives players cards, fills their hands, saves the game, and lets an event happen to whoever is
// in turn. F9, or five taps at the left edge of the screen, open it. The game goes on behind it.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"
#include "ui/widgets/InputBlocker.h"

namespace engine {
class Gui;
}

namespace Zantor {

struct CardItem;
struct PlayerData;

class RuntimeCardDebugTool : public engine::Component {
public:
    using Player = std::shared_ptr<PlayerData>;

    static void EnsureExists();  // the one there is, which lives as long as the app
    static bool IsOpen();
    bool IsVisible() const { return _visible; }
    const std::string& Message() const { return _message; }

    void OnUpdate() override;
    void OnGui() override;

    // One more of a card. With a full hand another card is given up for it: the chosen one, or the first that
    // can leave, if possible of another kind. A card that the rules refuse counts as added, but costs none.
    enum class Gain { Refused, Added, Replaced };
    Gain TryAddOrReplaceCard(const Player& player, int cardId);

private:
    // The lists can also be dragged with a finger.
    struct List {
        float position = 0, max = 0;
        engine::Rect place;  // on the screen, y down

        void Scroll(float by);
        bool IsAt(engine::Vector2 point) const;
    };

    void CountTaps();
    void DragLists();
    void Toggle();
    void Hide();

    std::vector<Player> Players() const;
    static std::vector<const CardItem*> Cards();
    int GetReplaceCardId(const PlayerData& player, int cardId) const;
    void AddCard(const Player& player, const CardItem& card, int count);
    void FillCardLimit(const Player& player, const CardItem& card);
    void TriggerEvent();

    void BeginList(engine::Gui& gui, const engine::Rect& view, List& list, float content);
    void DrawPlayers(engine::Gui& gui, const std::vector<Player>& players);
    void DrawCards(engine::Gui& gui, const std::vector<const CardItem*>& cards);
    void DrawActions(engine::Gui& gui, const std::vector<Player>& players, const Player& player,
                     const CardItem* card);
    void DrawHand(engine::Gui& gui, const Player& player);
    void DrawEventTest(engine::Gui& gui);

    bool _visible = false;
    InputBlocker _inputBlocker{"Card Debug Input Blocker"};
    int _toggleTapCount = 0;
    double _firstToggleTapTime = 0;

    int _selectedRoleId = 0, _selectedCardId = 0;
    int _selectedReplaceCardId = 0;  // to be given up when the hand is full
    std::string _message = "Ready", _eventIdInput = "1";

    engine::Rect _windowRect{0, 0, 0, 0};
    List _playerList, _cardList, _handList;
    List* _draggedList = nullptr;
    float _lastScrollDragY = 0;
};

}  // namespace Zantor
