/*
 * Turns raw numbers into what the game shows or uses: battery levels, counting texts, Chinese
 * numerals, local time and light numbers, with a card lookup and a shuffle beside them. None of it
 * keeps state between calls. The one lasting job is the count begun by PlayTextNumAnim, which runs
 * frame by frame as a routine of GameControlMgr, not of the panel that asked.
 */
#include "game/GameUtil.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor::GameUtil {
namespace {

engine::Routine CountText(engine::Ref<engine::Text> text, int start, int end, float time,
                          std::function<void()> onComplete) {
    // A count begun without a text still waits out its time and calls onComplete; one whose text
    // vanishes on the way ends without calling it.
    const bool shown = static_cast<bool>(text);
    for (float elapsed = 0; elapsed < time; elapsed += engine::Clock::Delta()) {
        const float value = std::lerp(static_cast<float>(start), static_cast<float>(end), elapsed / time);
        if (text) text->SetText(std::to_string(engine::RoundToInt(value)));
        co_await engine::NextFrame();
        if (shown && !text) co_return;  // with the panel that waited for it
    }
    // Sets the exact end, since the loop stops before elapsed / time reaches 1; with a time of 0
    // the loop is skipped altogether.
    if (text) text->SetText(std::to_string(end));
    if (onComplete) onComplete();
}

}  // namespace

int GetCardParam(int cardId, int defaultValue) {
    auto card = ConfigMgr::Instance()->GetCardItem(cardId);
    return card && card->param != 0 ? card->param : defaultValue;
}

float GetBatteryChargeProgress(int power) {
    // 255 has to be caught before the clamp, which would make it a full bar; 45 gives 0.5.
    return power == 255 ? 0 : std::clamp(static_cast<float>(power) / MaxPowerValue, 0.0f, 1.0f);
}
bool IsBatteryPowerMax(int power) {
    return power >= MaxPowerValue && power != 255;
}

void PlayTextNumAnim(const engine::Ref<engine::Text>& text, int start, int end, float time,
                     std::function<void()> onComplete) {
    GameControlMgr::Instance()->StartRoutine(CountText(text, start, end, time, std::move(onComplete)));
}

std::string NumberToChinese(int number) {
    static constexpr const char* Numerals[] = {"零", "一", "二", "三", "四", "五",
                                               "六", "七", "八", "九", "十"};
    if (number < 0 || number > 99) return std::to_string(number);
    if (number <= 10) return Numerals[number];
    // The tens digit is left out below 20: 15 gives 十五, 20 gives 二十, 42 gives 四十二.
    std::string text = number < 20 ? "" : Numerals[number / 10];
    text += Numerals[10];
    return number % 10 ? text + Numerals[number % 10] : text;
}

void Shuffle(std::vector<const CardItem*>& cards) {
    const int count = static_cast<int>(cards.size());
    for (auto& card : cards)
        std::swap(card, cards[static_cast<std::size_t>(engine::Random::Range(0, count))]);
}

int GetLocalTimeStamp() {
    return static_cast<int>(engine::Clock::UnixSeconds() + engine::Clock::LocalOffsetMinutes() * 60);
}

int GetLedID(int pos, int type, int index) {
    if (type == 0) return pos;
    static constexpr int Places[] = {2, 0, 1, 3, 4};
    // Places reorders the five lights of a square: for pos 3, index 0 gives 64 + 15 + 2 = 81 and
    // index 1 gives 79.
    return index >= 0 && index < 5 ? 64 + 5 * pos + Places[index] : -1;
}

}  // namespace Zantor::GameUtil
