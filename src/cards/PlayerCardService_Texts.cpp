// What a card says of itself, what it costs, and what the number in its table means.
#include <algorithm>
#include <string_view>

#include "cards/PlayerCardService.h"
#include "engine/core/Format.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"

namespace Zantor {
namespace {

std::string Replaced(std::string text, std::string_view old, const std::string& by) {
    for (std::size_t at = 0; (at = text.find(old, at)) != std::string::npos; at += by.size())
        text.replace(at, old.size(), by);
    return text;
}

constexpr std::string_view FullWidthPercent = "％";

std::size_t PercentSignAt(std::string_view text, std::size_t at) {
    const std::string_view rest = text.substr(at);
    return rest.starts_with('%') ? 1 : rest.starts_with(FullWidthPercent) ? FullWidthPercent.size() : 0;
}

}  // namespace

// --- The number of a card.

int PlayerCardService::GetCardEffectParam(CardType card, int defaultValue) {
    return std::max(0, GameUtil::GetCardParam(card, defaultValue));
}

int PlayerCardService::GetOtherPlayerEffectRound(CardType card, int defaultRounds) {
    return GetCardEffectParam(card, defaultRounds) + 1;
}

float PlayerCardService::GetCardPercent(CardType card, int defaultPercent) {
    return static_cast<float>(GetCardEffectParam(card, defaultPercent)) / 100;
}

int PlayerCardService::GetExplosionRestRound(CardType card) {
    switch (card) {
        case CardType::DiLei:
            return GetCardEffectParam(card, 2);
        case CardType::TouZhiZhaDan:
        case CardType::DingShiZhaDan:
        case CardType::ZhaYaoBao:
            return GetCardEffectParam(card, 1);
        case CardType::DaoDan:  // its number means something else
            return 1;
        default:
            return 0;
    }
}

// --- The devil: passing it on costs a share of the payer's cash, rounded up.

int PlayerCardService::CalculateDevilTransferCost(int cash, int completedTransfers) {
    const std::int64_t percent = CalculateDevilTransferPercent(completedTransfers);
    return static_cast<int>((std::max(0, cash) * percent + 99) / 100);
}

int PlayerCardService::GetDevilTransferCost(const PlayerPtr& payer) {
    return CalculateDevilTransferCost(payer ? payer->cash : 0, GetDevilTransferCount());
}

int PlayerCardService::GetDevilTransferCount() {
    const auto data = GameControlMgr::Instance()->GameControlData();
    return data ? std::max(0, data->devilCardTransferCount) : 0;
}

std::string PlayerCardService::GetDevilTransferTitle() const {
    std::string text = Localization::GetText("PlayerCardService.devilTransferTitle");
    for (std::string_view share : {"{0}%", "{0}％"}) text = Replaced(text, share, "{0}");
    return engine::Format(text, GetDevilTransferCost(_player));
}

// Texts say "{percent}", or speak of 10 % as the rules once had it: the first such place is put right.
std::string PlayerCardService::FormatDevilPercent(const std::string& text, int percent) {
    const std::string number = std::to_string(percent);
    if (text.find("{percent}") != std::string::npos) return Replaced(text, "{percent}", number);
    for (std::size_t at = 0; (at = text.find("10", at)) != std::string::npos; ++at) {
        if (at > 0 && text[at - 1] >= '0' && text[at - 1] <= '9') continue;
        const std::size_t sign = std::min(text.find_first_not_of(" \t\r\n\f\v", at + 2), text.size());
        if (const std::size_t size = PercentSignAt(text, sign))
            return text.substr(0, at) + number + "%" + text.substr(sign + size);
    }
    return text;
}

// --- Descriptions.

std::string PlayerCardService::GetHandCardDescription(const CardItem* card) {
    return GetCardDescription(card, GameControlMgr::Instance()->CurPlayerData());
}

std::string PlayerCardService::GetCardDescription(const CardItem* card, const PlayerPtr& player) {
    if (!card) return {};
    const std::string& text = card->LocalizedDesc();
    if (card->id == static_cast<int>(CardType::QiangMai)) {
        int price = 0;
        const bool isForSale = player && player->CardService().TryGetCurrentQiangMaiPrice(price);
        if (isForSale) return FormatCardPriceDescription(text, price);
        // "Pay 300 cash", or else "Pay cash". Chinese sets nothing but numbers apart.
        const char* gap = Localization::Language() == TextLanguage::EN ? " " : "";
        return Replaced(FormatCardPriceDescription(text, {}), "  ", gap);
    }
    if (card->id == static_cast<int>(CardType::Devil)) {
        const int percent = CalculateDevilTransferPercent(GetDevilTransferCount());
        const std::string number = std::to_string(percent);
        return Replaced(Replaced(FormatDevilPercent(text, percent), "{0}", number + "%"), "{1}", number);
    }
    return text;
}

std::string PlayerCardService::FormatCardPriceDescription(const std::string& text, std::optional<int> price) {
    return Replaced(text, "{0}", price ? std::to_string(*price) : "");
}

}  // namespace Zantor
