// A player's cards in use: what they do, and the traps that others left for him.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

struct PlayerData;
struct PlotData;

class PlayerCardService {
public:
    using Action = std::function<void()>;
    using Players = std::vector<std::shared_ptr<PlayerData>>;

    explicit PlayerCardService(std::shared_ptr<PlayerData> player) : _player(std::move(player)) {}
    PlayerCardService(const PlayerCardService&) = delete;

    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    bool CardUseVoiceRequested = false;
    bool HasResolvingCardVoice() const { return false; }

    bool HasUsableRoundAction() const { return false; }  // a card that could be used now
    // Whether the next go-to prompt follows a trap on the way; asked once.
    bool ConsumePendingPathTrapGotoVoice() { return false; }
    engine::Routine SettleTimeBombOnTurnEnd() { co_return; }

    // Traps on the way. The first one armed is presented, and the piece goes on to be moved.
    bool ActivePathTrap();
    bool ConsumePendingZhaYaoBaoAfterPutdown() { return std::exchange(pendingZhaYaoBao_, false); }
    bool ConsumePendingBanDaoAfterPutdown() { return std::exchange(pendingBanDao_, false); }
    void ShowBaoZha(Action onClose, int explosiveSquare = -1);
    void ShowBanDao(Action onClose);

    // Traps on a square, with everybody on it; the first pair of lists takes the direct hits.
    void ActiveDilei(const std::shared_ptr<PlotData>& plot, Players& damaged, Players& shielded);
    void ActiveDilei(const std::shared_ptr<PlotData>& plot, Players& damaged, Players& shielded,
                     Players& detonationDamaged, Players& detonationShielded);
    void ActiveZhaYaoBao(const std::shared_ptr<PlotData>& plot, Players& damaged, Players& shielded);
    void ActiveZhaYaoBao(const std::shared_ptr<PlotData>& plot, Players& damaged, Players& shielded,
                         Players& detonationDamaged, Players& detonationShielded);
    bool ActiveBombDuckDilei(const std::shared_ptr<PlotData>& plot, Action onClose, bool showTips);

    void ClearPendingAirDropQiangMaiIfDestinationMismatch(int plotId) {}
    bool TryHandlePendingAirDropQiangMaiAfterRent(int plotId, Action onComplete) { return false; }

    static bool ShouldSkipUseCardPresentation(int cardId);
    static void PreloadRoleSkillVideos() {}

private:
    std::shared_ptr<PlayerData> _player;
    bool pendingZhaYaoBao_ = false, pendingBanDao_ = false;
};

}  // namespace Zantor
