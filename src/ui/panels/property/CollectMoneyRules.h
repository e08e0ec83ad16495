// One player collects money from others, one after the other. Each pays once: out of his cash, then out of
// his investment, and no more than he has. "UICollectMoney"
#pragma once
#include "ui/panels/property/UICollectMoneyParam.h"

namespace Zantor {

class MoneyCollection {
public:
    MoneyCollection() = default;
    explicit MoneyCollection(const UICollectMoneyParam& param);

    const std::vector<UICollectMoneyTarget>& Targets() const { return targets_; }  // those who owe anything
    int GetAvailablePayment(const PlayerData& payer) const;

    // The next one in the row pays; answers how much. The last payment saves the game.
    int ApplyPayment();
    // When the panel has closed: everybody has paid then. The first who couldn't pay it all is out of the
    // game, and the opener isn't answered.
    void Close(const UICollectMoneyParam& param);

private:
    std::vector<UICollectMoneyTarget> targets_;
    std::shared_ptr<PlayerData> receiver_;
    bool cashOnly_ = false;
    std::size_t paid_ = 0;  // how many have
    int totalCollected_ = 0;
    std::shared_ptr<PlayerData> firstBroke_;
};

}  // namespace Zantor
