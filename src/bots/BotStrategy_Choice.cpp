// Which card to use next, if any, and why: every decision is told to the log.
#include "bots/BotLog.h"
#include "bots/BotStrategyContext.h"
#include "bots/BotStrategySettings.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Format.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

using Kind = BotStrategy::Kind;

constexpr int Wish = static_cast<int>(CardType::Wish);
// The gain has to exceed this figure: a card that adds exactly 20 to the ultimate is still passed
// over.
constexpr float OctopusPrepMinGain = 20;

// Card 0 stands for no choice, and ChooseCard tests for it before it uses one of these.
struct Choice {
    int card = 0;
    Kind kind = Kind::None;
    float score = BotStrategy::None;
};

// Both comparisons are strict, so a score of exactly 0, or a function card exactly at its
// configured threshold, isn't played.
bool IsPlayable(Kind kind, float score) {
    return score > (kind == Kind::Function ? BotStrategySettings::Current().functionCardThreshold : 0);
}

// Logs the reason and hands the card back, so that each exit of ChooseCard is a single return.
// Card 0 means that no card is used.
template <class... Arguments>
int Decide(const BotStrategy::Player& player, int card, const char* text, const Arguments&... arguments) {
    BotLog::Write(player, "决策：" + engine::Format(text, arguments...));
    return card;
}

// The setting spares the formatting and the log entry, but callers have evaluated the arguments by
// then.
template <class... Arguments>
void LogCandidate(const BotStrategy::Player& player, const char* text, const Arguments&... arguments) {
    if (BotStrategySettings::Current().logCandidateScores)
        BotLog::Write(player, engine::Format(text, arguments...));
}

// The octopus raises streets: a card that makes them worth more goes first.
struct Preparation {
    // Stays 0 if no property card gains enough; ChooseCard then goes on to the ultimate itself.
    int card = 0;
    float gain = 0, before = 0;
};

// Values the ultimate on the present board and again on the board that each property card would
// leave. The difference is the card's gain, and the winner is the card with the highest gain plus
// own score.
Preparation PrepareOctopus(const BotStrategy::Player& player, const std::vector<Choice>& properties) {
    Preparation best;
    if (properties.empty()) return best;
    const float before = BotStrategy::OctopusSkillValue(player, BotModel::Current());
    float highest = 0;
    for (const Choice& choice : properties) {
        const auto after = BotStrategy::BoardAfterPropertyCard(player, choice.card);
        // Without a resulting board there is nothing to compare, so the card is left out.
        if (!after) continue;
        const float gain = BotStrategy::OctopusSkillValue(player, *after) - before;
        LogCandidate(player, "章鱼准备：{0} 牌分{1:0.#}，大招{2:0.#}→{3:0.#}（+{4:0.#}）",
                     BotLog::Card(choice.card), choice.score, before, before + gain, gain);
        // A gain of 30 with a card score of 50 makes 80 and beats a gain of 60 with a score of 10.
        // On equal totals the earlier card stays. The minimum applies to the gain alone, so a high
        // card score can't make up for a small one.
        if (gain <= OctopusPrepMinGain || gain + choice.score <= highest) continue;
        highest = gain + choice.score;
        best = {choice.card, gain, before};
    }
    return best;
}

}  // namespace

// The kind selects both the scorer in Score and the limit in IsPlayable. Skill cards are asked for
// first, so the switch doesn't see them. A card type not listed here counts as Function and has to
// pass the threshold for function cards.
BotStrategy::Kind BotStrategy::KindOf(int cardId) {
    if (RoleChargeUtil::IsRoleSkillCard(cardId)) return Kind::Skill;
    switch (static_cast<CardType>(cardId)) {
        case CardType::DaChe:
        case CardType::WuGui:
        case CardType::GuanXing:
        case CardType::SuiXin:
        case CardType::StepDouble:
        case CardType::RandomChuanSong:
        case CardType::Sprint:
        case CardType::Follow:
        case CardType::Banana:
        case CardType::Adventure:
        case CardType::TingLiu:
        case CardType::AirDropQiangMai:
        case CardType::Slingshot:
        case CardType::FateCoin:
            return Kind::Move;
        case CardType::PlotUp:
        case CardType::PlotDown:
        case CardType::QianFangUp:
        case CardType::QianFangDown:
        case CardType::StreetUp:
        case CardType::StreetDown:
        case CardType::QiangMai:
            return Kind::Property;
        case CardType::Magic:
        case CardType::Wish:
        case CardType::Copy:
            return Kind::Prep;
        default:
            return Kind::Function;
    }
}

std::string BotStrategy::KindName(Kind kind) {
    switch (kind) {
        case Kind::Skill:
            return "大招";
        case Kind::Move:
            return "移动";
        case Kind::Property:
            return "地产";
        case Kind::Prep:
            return "准备";
        case Kind::Function:
            return "功能";
        default:
            return "无";
    }
}

// Sets kind for the caller as well as returning the score. The skill's reason is dropped here;
// ChooseCard calls SkillScore itself when it wants that text for the log.
float BotStrategy::Context::Score(int cardId, Kind& kind) {
    kind = KindOf(cardId);
    std::string reason;
    switch (kind) {
        case Kind::Skill:
            return SkillScore(reason);
        case Kind::Move:
            return MoveScore(cardId);
        case Kind::Property:
            return PropertyScore(cardId);
        case Kind::Prep:
            return PrepScore(cardId);
        default:
            return FunctionScore(cardId);
    }
}

// Settles the choice in a fixed order: Wish, the ultimate (for the octopus perhaps a property card
// before it), the best preparing card, the best other card, and finally 0 for rolling the dice.
// Cards in attempted are passed over at each stage.
int BotStrategy::ChooseCard(const Player& player, const std::set<int>& attempted) {
    // Has to come before the scoring, which reads the board through BotModel.
    BotModel::Invalidate();
    Context context(player);
    const auto canUse = [&](int card) {
        return !attempted.contains(card) && player->CardService().CheckCardCanUse(card);
    };

    // Wish is returned before any score is worked out, so no other card can outbid it.
    if (player->FinanceService().HasCard(Wish) && canUse(Wish)) return Decide(player, Wish, "优先使用许愿卡");

    // Preparing cards compete only among themselves. One that scores 5 is therefore still used
    // before a move that scores 90.
    Choice prep{.score = 0}, best;
    std::vector<Choice> properties;
    for (const auto& [card, count] : player->cards) {
        // The skill card is left out because it has its own stage after this loop.
        if (count <= 0 || RoleChargeUtil::IsRoleSkillCard(card) || !canUse(card)) continue;
        Choice choice{.card = card};
        choice.score = context.Score(card, choice.kind);
        LogCandidate(player, "候选卡 {0}：{1:0.#}分（{2}）", BotLog::Card(card), choice.score,
                     KindName(choice.kind));
        // Kept apart from the contest for best: PrepareOctopus needs every property card with a
        // positive score, even those that a move or function card beats.
        if (choice.kind == Kind::Property && choice.score > 0) properties.push_back(choice);
        Choice& rival = choice.kind == Kind::Prep ? prep : best;
        // On a tie the card that comes first in the hand stays.
        if (choice.score > rival.score && IsPlayable(choice.kind, choice.score)) rival = choice;
    }

    // Without a skill card this is 0, which the next condition turns away.
    const int ultimate = BotModel::HasSkillCard(player) ? player->RoleConfig()->skillCard : 0;
    if (ultimate >= 1 && canUse(ultimate)) {
        // Only the preparing card is returned here. The ultimate stays in the hand and can be
        // chosen by a later call, on the improved board.
        if (player->roleId == RoleId::CrazyOctopus)
            if (const auto first = PrepareOctopus(player, properties); first.card != 0)
                return Decide(player, first.card, "先用{0}，大招收益+{1:0.#}（{2:0.#}→{3:0.#}）",
                              BotLog::Card(first.card), first.gain, first.before, first.before + first.gain);
        std::string reason;
        const float score = context.SkillScore(reason);
        // The frog's moves him, so that it competes with cards that do; what else is good goes first.
        const bool isBest = player->roleId != RoleId::JumpFrog || best.card == 0 ||
                            (best.kind == Kind::Move && best.score <= score);
        // For the frog, an ultimate worth 80 beats a move worth 60, but waits if the best card is
        // a function card, even a cheaper one. When it waits, a preparing card still comes before
        // best. For other roles a positive score is enough.
        if (score > 0 && isBest) return Decide(player, ultimate, "放大招：{0}", reason);
    }

    if (prep.card != 0)
        return Decide(player, prep.card, "准备卡{0}（{1:0.#}分）", BotLog::Card(prep.card), prep.score);
    if (best.card != 0)
        return Decide(player, best.card, "用{0}（{1}，{2:0.#}分）", BotLog::Card(best.card),
                      KindName(best.kind), best.score);
    return Decide(player, 0, "掷骰子（无划算用卡，掷骰路线期望{0:0.#}，安全线{1:0}）",
                  context.RouteExpectation(), BotModel::SafetyLine(player));
}

// Scores one card by the same rules as ChooseCard, but without asking whether it is held, usable
// or above its threshold. A null card gives Never.
float BotStrategy::UseCardScore(const Player& player, const CardItem* card) {
    if (!card) return Never;
    BotModel::Invalidate();
    Kind kind;
    return Context(player).Score(card->id, kind);
}

}  // namespace Zantor
