// Small things that many parts of the game use. The pictures' addresses are in GameUtil_Art.h.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Format.h"
#include "engine/scene/Ref.h"
#include "game/GameTypes.h"

namespace engine {
class Text;
}

namespace Zantor {

struct CardItem;

namespace GameUtil {

// The card's number from its table, or the default where that is 0.
int GetCardParam(int cardId, int defaultValue);
inline int GetCardParam(CardType cardType, int defaultValue) {
    return GetCardParam(static_cast<int>(cardType), defaultValue);
}

// The battery of a piece or die, as it reports it: full at 90, unknown at 255.
inline constexpr int MaxPowerValue = 90;
float GetBatteryChargeProgress(int power);  // from 0 to 1, for a bar
bool IsBatteryPowerMax(int power);

// Counts the number shown in a text up or down. It goes on when the panel that began it closes.
void PlayTextNumAnim(const engine::Ref<engine::Text>& text, int start, int end, float time,
                     std::function<void()> onComplete = {});

std::string NumberToChinese(int number);  // up to 99; others in digits

// Any card may come to any place, and all of them are drawn for each.
void Shuffle(std::vector<const CardItem*>& cards);

int GetLocalTimeStamp();  // seconds since 1970 by the clock on the wall

// Type 0 is the light of the square itself, others are one of its five property lights; -1 for no light.
int GetLedID(int pos, int type, int index = 0);

// "[1,2,3]"
template <class Item>
std::string PrintAll(const std::vector<Item>& list) {
    std::string text = "[";
    for (auto& item : list) text += (text.size() > 1 ? "," : "") + engine::Format("{0}", item);
    return text + "]";
}

}  // namespace GameUtil
}  // namespace Zantor
