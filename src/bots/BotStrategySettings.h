// How careful, how quick and how talkative the bots are: the asset "BotStrategySettings", which may leave out
// whatever is as below.
//
// Whoever needs a value reads it from Current at that moment, and raises a delay to the least that he can do
// with.
#pragma once
#include <algorithm>
#include <cmath>

namespace Zantor {

struct BotStrategySettings {
    // --- The money that a bot keeps back.
    float safetyRiskQuantile = 0.8f;  // of what the squares ahead may cost him: see RiskQuantile
    float safetyCashRatio = 0.15f;    // of his cash, ...
    int safetyCashCap = 400;          // ... but no more than this
    float buyReserveRatio = 0.8f;     // how much of all that he keeps when he buys a square

    // --- What squares are worth to him, in money.
    float bankruptLandingPenalty = 15000;
    float restRoundPenalty = 160;
    float luckyWheelCash = 200;
    float unluckyHousePenalty = 320;
    float treasureLandingScore = 900;
    float rewardCardValue = 120;

    // --- By how much a card must be better than none.
    float actionCardMargin = 35;
    float functionCardThreshold = 35;
    float handPressurePerCard = 12;  // for each further card in his hand
    float frogSkillMargin = 10;
    float octopusSkillThreshold = 55;
    float shopKeepPriceWeight = 0.8f;
    float shopKeepMargin = 25;

    // --- The time that he takes, in seconds.
    float stateThinkSeconds = 1.2f;
    float actionIntervalSeconds = 1;
    float panelReadSeconds = 1.8f;
    float diceRollSeconds = 1.8f;
    float positionColorInterval = 0.75f;  // for which each of the players on one square has its light
    float treasureColorInterval = 0.05f;  // nobody reads it: treasures have a pace of their own
    float moveStartDelaySeconds = 0.15f;
    float moveExpandStepSeconds = 0.08f;        // for each square, ...
    float moveMaxExpandDurationSeconds = 1.2f;  // ... but no longer than this for the whole way
    float moveArrivalHoldSeconds = 0.15f;

    // --- What he tells.
    bool enableLogs = true;
    bool logCandidateScores = false;
    bool logPositionLights = false;

    // From 0 to 1, whatever the file says.
    float RiskQuantile() const {
        return std::isnan(safetyRiskQuantile) ? BotStrategySettings().safetyRiskQuantile
                                              : std::clamp(safetyRiskQuantile, 0.0f, 1.0f);
    }

    // Always the same record, for the whole run. Tests and tools change it; the app doesn't.
    static BotStrategySettings& Current();

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("safetyRiskQuantile", safetyRiskQuantile);
        visit("safetyCashRatio", safetyCashRatio);
        visit("safetyCashCap", safetyCashCap);
        visit("buyReserveRatio", buyReserveRatio);
        visit("bankruptLandingPenalty", bankruptLandingPenalty);
        visit("restRoundPenalty", restRoundPenalty);
        visit("luckyWheelCash", luckyWheelCash);
        visit("unluckyHousePenalty", unluckyHousePenalty);
        visit("treasureLandingScore", treasureLandingScore);
        visit("rewardCardValue", rewardCardValue);
        visit("actionCardMargin", actionCardMargin);
        visit("functionCardThreshold", functionCardThreshold);
        visit("handPressurePerCard", handPressurePerCard);
        visit("frogSkillMargin", frogSkillMargin);
        visit("octopusSkillThreshold", octopusSkillThreshold);
        visit("shopKeepPriceWeight", shopKeepPriceWeight);
        visit("shopKeepMargin", shopKeepMargin);
        visit("stateThinkSeconds", stateThinkSeconds);
        visit("actionIntervalSeconds", actionIntervalSeconds);
        visit("panelReadSeconds", panelReadSeconds);
        visit("diceRollSeconds", diceRollSeconds);
        visit("positionColorInterval", positionColorInterval);
        visit("treasureColorInterval", treasureColorInterval);
        visit("moveStartDelaySeconds", moveStartDelaySeconds);
        visit("moveExpandStepSeconds", moveExpandStepSeconds);
        visit("moveMaxExpandDurationSeconds", moveMaxExpandDurationSeconds);
        visit("moveArrivalHoldSeconds", moveArrivalHoldSeconds);
        visit("enableLogs", enableLogs);
        visit("logCandidateScores", logCandidateScores);
        visit("logPositionLights", logPositionLights);
    }
};

}  // namespace Zantor
