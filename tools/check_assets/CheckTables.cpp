#include <cmath>
#include <numeric>
#include <regex>
#include <set>

#include "cards/PlayerCardService.h"
#include "engine/core/EnumName.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "ui/panels/events/RandomEventType.h"

using namespace Zantor;

namespace {

std::vector<int> Numbers(std::string_view list) {
    std::vector<int> numbers;
    for (auto item : Split(list, ",;| ")) numbers.push_back(ParseInt(item).value_or(-1));
    return numbers;
}
std::vector<int> Numbers(const char* setting) {
    const std::string value = ConfigMgr::Instance()->GetMisconfigStrValue(setting).value_or("");
    return Numbers(std::string_view(value));
}

template <class List>
bool Rises(const List& list) {
    return std::ranges::adjacent_find(list, std::ranges::greater_equal()) == std::ranges::end(list);
}

bool Contains(const auto& list, const auto& value) {
    return std::ranges::find(list, value) != std::ranges::end(list);
}

// "3" stands in "moves 3 squares" but not in "300" nor in "0.3".
bool Names(std::string_view text, std::string_view number) {
    auto isPart = [&](std::size_t at) {
        return at < text.size() && (std::isdigit(text[at]) || text[at] == '.');
    };
    for (std::size_t at = 0; (at = text.find(number, at)) != std::string_view::npos; ++at) {
        const std::size_t end = at + number.size();
        const bool goesOn =
            isPart(end) && (text[end] != '.' || (end + 1 < text.size() && std::isdigit(text[end + 1])));
        if (!goesOn && (at == 0 || !isPart(at - 1))) return true;
    }
    return false;
}

// A text in both languages, which must name the same number.
void CheckNames(Findings& findings, std::string_view what, int id, const std::string& chinese,
                const std::string& english, std::string_view number) {
    for (auto& text : {chinese, english})
        findings.Check(Names(text, number), "{0} {1} should name {2}: {3}", what, id, number, text);
}

// The first number after these words in the code: what the game really does. Of a factor or a share, 1.3 or
// 0.3, it is the percent, 30.
std::string NumberAfter(const std::string& words) {
    static const std::string code = AllCode();
    const std::size_t found = code.find(words);
    if (found == std::string::npos) return "the number after \"" + words + "\", which src/ lacks";
    const std::size_t start = code.find_first_of("0123456789", found + words.size());
    std::string number = code.substr(start, code.find_first_not_of("0123456789'.", start) - start);
    std::erase(number, '\'');  // 1'000
    const std::size_t point = number.find('.');
    return point == std::string::npos ? number : std::to_string(std::lround(std::atof(&number[point]) * 100));
}

struct Phase {
    const char* name;
    int CardItem::* card;
    int RandomEvent::* event;
};
constexpr Phase Phases[] = {{"early", &CardItem::weight, &RandomEvent::weight},
                            {"middle", &CardItem::weight1, &RandomEvent::weight1},
                            {"late", &CardItem::weight2, &RandomEvent::weight2}};

std::array<int, 4> UpCosts(const PlotItem& s) {
    return {s.upCost1, s.upCost2, s.upCost3, s.upCost4};
}
std::array<int, 5> Rents(const PlotItem& s) {
    return {s.passExpens, s.passExpens1, s.passExpens2, s.passExpens3, s.passExpens4};
}

void CheckSquares(Findings& findings) {
    auto& squares = ConfigMgr::Instance()->mPlotItemList->PlotItems;
    findings.Check(squares.size() == 36, "there are {0} squares", squares.size());
    if (squares.size() != 36) return;

    const struct {
        int id;
        PlotType type;
        int street;
        const char* icon;
    } fixed[] = {
        {0, PlotType::Bank, 0, "qidian"},
        {9, PlotType::Lottery, 0, "caipiao"},
        {18, PlotType::CardShop, 0, "shangdian"},
        {27, PlotType::Prison, 0, "jianyu"},
        {7, PlotType::ShoppingPlaza, 99, "guangchang"},
        {16, PlotType::Hotel, 99, "jiudian"},
        {25, PlotType::PropFactory, 99, "gongchang"},
        {34, PlotType::ReturnStation, 99, "chezhan"},
    };
    for (auto& square : fixed) {
        auto& row = squares[static_cast<std::size_t>(square.id)];
        findings.Check(row.type == square.type && row.contry == square.street && row.icon == square.icon,
                       "square {0} is not {1}", square.id, square.icon);
    }

    std::vector<int> streets, events(4);
    const PlotItem* lastOwnable = nullptr;
    const PlotItem* lastOfKind[2] = {};  // among the cities and the special squares
    for (std::size_t i = 0; i < squares.size(); ++i) {
        auto& square = squares[i];
        const int id = square.id;
        findings.Check(id == static_cast<int>(i), "row {0} is square {1}", i, id);
        findings.Check(square.sound == square.icon, "square {0}: another sound than its icon", id);
        // A Chinese letter takes three bytes.
        findings.Check(square.name.size() <= 9 && square.name2.size() <= 9,
                       "square {0}: its name is too long", id);

        const bool city = square.type == PlotType::City;
        if (square.type == PlotType::RandomEvent) {
            ++events[i / 9];
            auto& before = squares[i - 1];
            auto& after = squares[i + 1];
            findings.Check((before.type == PlotType::City && before.contry == square.contry) ||
                               (after.type == PlotType::City && after.contry == square.contry),
                           "event square {0} is not of the street beside it", id);
        } else if (city) {
            streets.push_back(square.contry);
        } else {
            findings.Check(std::ranges::any_of(fixed, [&](auto& other) { return other.id == id; }),
                           "square {0} has a type that stands elsewhere", id);
        }

        if (!city && square.contry != 99) {
            const auto rents = Rents(square);
            const auto costs = UpCosts(square);
            findings.Check(square.buyPrice == 0 && std::accumulate(rents.begin(), rents.end(), 0) == 0 &&
                               std::accumulate(costs.begin(), costs.end(), 0) == 0,
                           "square {0} cannot be owned and has a price", id);
            continue;
        }
        findings.Check(square.buyPrice > 0 && square.upCost1 > 0 && square.passExpens > 0,
                       "square {0} is free", id);
        findings.Check(Rises(UpCosts(square)) && Rises(Rents(square)), "square {0}: a level is no dearer",
                       id);
        if (lastOwnable) {
            bool rises = lastOwnable->buyPrice <= square.buyPrice;
            for (std::size_t k = 0; k < 4; ++k) rises &= UpCosts(*lastOwnable)[k] <= UpCosts(square)[k];
            findings.Check(rises, "square {0} is cheaper than the one before", id);
            findings.Check(id < 27 || lastOwnable->id > 27 || lastOwnable->buyPrice < square.buyPrice,
                           "square {0} is no dearer than the sides before", id);
        }
        if (auto last = lastOfKind[city])
            for (std::size_t k = 0; k < 5; ++k)
                findings.Check(Rents(*last)[k] <= Rents(square)[k], "square {0}: rent {1} falls", id, k);
        lastOwnable = lastOfKind[city] = &square;
    }
    findings.Check(events == std::vector{1, 1, 1, 1}, "not every side has one event square");
    std::vector<int> expected;
    for (int street = 1; street <= 8; ++street) expected.insert(expected.end(), 3, street);
    findings.Check(streets == expected, "the cities are not three to a street, streets 1 to 8 clockwise");

    for (auto [icon, name] :
         {std::pair("jilongpo", "Manila"), {"luoshanji", "Miami"}, {"huashengdun", "Boston"}})
        for (auto& square : squares)
            findings.Check(square.icon != icon || square.name2 == name, "{0} is {1} in English", icon, name);
}

void CheckRoles(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    auto& roles = config.mRoleList->Roles;
    const int hand = config.GetMisconfigIntValue("maxCardCount");
    findings.Check(roles.size() == 4, "there are {0} roles", roles.size());

    for (std::size_t i = 0; i < roles.size(); ++i) {
        auto& role = roles[i];
        findings.Check(role.id == static_cast<int>(i) + 1 && role.skillCard == 1000 + role.id,
                       "role {0}: wrong place or ultimate card", role.id);
        auto passives = role.Getpassives();
        findings.Check(!passives.empty() && Rises(passives) && passives.back() <= 100,
                       "role {0}: its passive chances do not rise", role.id);
        for (int players : {2, 3, 4}) {
            auto limits = role.GetChargeLimits(players);
            findings.Check(!limits.empty() && Rises(limits), "role {0}: charge limits", role.id);
            // The frog counts squares, the others deeds.
            if (role.id == RoleId::JumpFrog || limits.empty()) continue;
            findings.Check(roles[0].GetChargeLimit(0, players) > limits.back(),
                           "the frog needs fewer squares than role {0} deeds", role.id);
        }

        for (int seat = 0; seat < 4; ++seat) {
            auto cards = role.GetDefaultCardIds(seat);
            findings.Check(!cards.empty() && static_cast<int>(cards.size()) <= hand &&
                               std::set(cards.begin(), cards.end()).size() == cards.size(),
                           "role {0}, seat {1}: start cards", role.id, seat);
            for (int id : cards) {
                auto card = config.GetCardItem(id);
                findings.Check(
                    card && card->level >= 1 && card->getlimit == 0 && !Contains(std::array{23, 24, 29}, id),
                    "role {0} cannot start with card {1}", role.id, id);
            }
        }
        for (auto text : {&role.skillDesc, &role.skillDesc2})
            findings.Check(text->find("{0}") != std::string::npos && std::ranges::count(*text, '{') == 1,
                           "role {0}: its skill text needs {{0}}", role.id);
        for (auto text : {&role.name, &role.desc, &role.passiveName, &role.passiveDesc, &role.passiveEffct})
            findings.Check(!text->empty(), "role {0}: a text is empty", role.id);
    }
}

void CheckCards(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    auto& cards = config.mCardList->Cards;
    const int hand = config.GetMisconfigIntValue("maxCardCount");
    constexpr std::pair<const char*, int CardItem::*> Pools[] = {
        {"start", &CardItem::startGamePool}, {"pass start", &CardItem::passStartPool},
        {"shop", &CardItem::cardShopPool},   {"square", &CardItem::plotRewardPool},
        {"event", &CardItem::eventPool},     {"magic", &CardItem::magicPool},
        {"wish", &CardItem::wishPool},       {"rabbit", &CardItem::haiketuPool}};

    std::vector<int> ids;
    for (int id = 1; !engine::EnumName(static_cast<CardType>(id)).empty(); ++id) ids.push_back(id);
    ids.insert(ids.end(), {1001, 1002, 1003, 1004});
    findings.Check(std::ranges::equal(cards, ids, {}, &CardItem::id),
                   "the cards are not those of CardType, and 1001 to 1004");

    for (auto& card : cards) {
        const bool ofRole = card.id > 1000;
        findings.Check(ofRole == (card.level == 0) && card.level <= 3, "card {0}: level {1}", card.id,
                       card.level);
        findings.Check(card.iconBig == card.icon && card.useSound == card.icon,
                       "card {0}: other names than its icon", card.id);
        if (!ofRole) {
            std::string icon(engine::EnumName(static_cast<CardType>(card.id)));
            std::ranges::transform(icon, icon.begin(), [](char c) { return std::tolower(c); });
            findings.Check(card.icon == icon, "card {0}: its icon is not {1}", card.id, icon);
        }
        const bool inPool = std::ranges::any_of(Pools, [&](auto& pool) { return card.*pool.second != 0; });
        const bool kept = ofRole || card.id == 19 || card.id == 24;
        findings.Check(inPool != kept, "card {0} is in {1}", card.id, inPool ? "a pool" : "no pool");
        for (auto& phase : Phases)
            findings.Check((card.*phase.card > 0) != kept, "card {0}: weight in the {1} game", card.id,
                           phase.name);
        findings.Check(ofRole || card.buyPrice > 0, "card {0} has no price", card.id);
        findings.Check(!card.tips.empty() && !card.desc.empty(), "card {0}: a text is empty", card.id);

        const std::string placeholder = card.id == 14 ? "{0}" : card.id == 39 ? "{percent}%" : "";
        for (auto text : {&card.desc, &card.desc2})
            findings.Check(text->find(placeholder) != std::string::npos &&
                               std::ranges::count(*text, '{') == (placeholder.empty() ? 0 : 1),
                           "card {0}: placeholders in {1}", card.id, *text);
    }
    findings.Check(config.GetCardItem(50)->wishPool == 0, "the wish may grant a wish");
    findings.Check(config.GetCardItem(39)->haiketuPool == 0, "the rabbit may draw the devil");

    std::set<int> levels = {1, 3};  // that events give
    for (auto& row : config.mLuckyWheelConfig->LuckyWheelDatas)
        if (row.itemId == 2) levels.insert(row.count);
    for (auto& phase : Phases) {
        for (auto& [name, pool] : Pools)
            findings.Check(
                std::ranges::count_if(cards, [&](auto& card) { return card.*pool && card.*phase.card > 0; }) >
                    hand + 3,
                "too few cards in the {0} pool of the {1} game", name, phase.name);
        for (int level : levels)
            findings.Check(std::ranges::count_if(cards,
                                                 [&](auto& card) {
                                                     return card.eventPool && card.level == level &&
                                                            card.*phase.card > 0;
                                                 }) > hand + 1,
                           "too few event cards of level {0} in the {1} game", level, phase.name);
    }

    // Where the code's own amount counts (param 0), the text names it.
    using enum CardType;
    const std::pair<CardType, const char*> amounts[] = {{WuGui, "DefaultWuGuiActiveRound"},
                                                        {XieYe, "DefaultXieYeRound"},
                                                        {BaoLi, "DefaultBaoLiRound"},
                                                        {QiangQian, "DefaultQiangQianCash"},
                                                        {QiangJie, "DefaultQiangJiePercent"},
                                                        {HeiKe, "DefaultHeiKePercent"},
                                                        {YunShi, "DefaultYunShiRestRound"},
                                                        {ReturnWall, "DefaultReturnWallMoveStep"},
                                                        {ChaFeng, "DefaultChaFengActiveRound"},
                                                        {Freeze, "DefaultFreezeRestRound"},
                                                        {Sprint, "DefaultSprintAddStep"},
                                                        {Banana, "DefaultBananaMoveStep"},
                                                        {Collision, "DefaultCollisionRestRound"},
                                                        {RentIncrease, "DefaultRentIncreasePercent"},
                                                        {Treasure, "CashReward"}};
    const auto checkAmount = [&](CardType type, const std::string& amount) {
        auto& card = *config.GetCardItem(static_cast<int>(type));
        CheckNames(findings, "card", card.id, card.desc, card.desc2,
                   card.param ? std::to_string(card.param) : amount);
    };
    for (auto& [type, constant] : amounts)
        checkAmount(type, NumberAfter(engine::Format(" {0} = ", constant)));
    for (CardType type : {TouZhiZhaDan, DiLei, DingShiZhaDan, ZhaYaoBao})
        checkAmount(type, std::to_string(PlayerCardService::GetExplosionRestRound(type)));
    auto& superSkip = *config.GetCardItem(1001);
    CheckNames(findings, "card", 1001, superSkip.desc, superSkip.desc2,
               config.GetMisconfigStrValue("SuperJumpAddCash").value_or(""));
}

void CheckEvents(Findings& findings) {
    auto& events = ConfigMgr::Instance()->mRandomEventList->RandomEvents;
    constexpr std::array WithParam = {2, 4, 5, 11, 19, 32, 33, 48, 53, 63};
    constexpr std::array Never = {3, 6, 9, 12, 13};
    constexpr std::array AlwaysPossible = {1,  2,  4,  5,  7,  8,  10, 14, 15, 16, 17, 18, 19, 20, 21, 22,
                                           31, 32, 33, 34, 35, 36, 37, 38, 39, 43, 44, 45, 53, 60, 63};
    for (int id = 1; id <= engine::EnumRange<RandomEventType>::Last; ++id) {
        const bool isNamed = !engine::EnumName(static_cast<RandomEventType>(id)).empty();
        findings.Check(isNamed == (id <= std::ssize(events)), "event {0} has no {1}", id,
                       isNamed ? "row" : "name, and does nothing");
    }

    std::array<int, 3> possible{};
    for (std::size_t i = 0; i < events.size(); ++i) {
        auto& event = events[i];
        const int id = event.id;
        findings.Check(id == static_cast<int>(i) + 1, "row {0} is event {1}", i, id);
        findings.Check(!engine::EnumName(event.beneficial).empty() && event.degree != RandomEventDegree::None,
                       "event {0} is neither good nor bad", id);
        findings.Check(!event.name.empty() && !event.desc.empty(), "event {0}: a text is empty", id);
        const bool shows = event.desc.find("{param}") != std::string::npos;
        findings.Check((event.param > 0) == Contains(WithParam, id), "event {0}: param {1}", id, event.param);
        findings.Check(shows == (event.param > 0) && std::ranges::count(event.desc, '{') == shows,
                       "event {0}: placeholders in its text", id);
        findings.Check(event.tips.find('{') == std::string::npos, "event {0}: its tip has a placeholder", id);
        findings.Check(event.HasEnabledWeight() != Contains(Never, id), "event {0}: its weights", id);
        for (std::size_t phase = 0; phase < 3; ++phase)
            possible[phase] +=
                event.*Phases[phase].event > 0 && event.noRepeat == 0 && Contains(AlwaysPossible, id);
    }
    for (std::size_t phase = 0; phase < 3; ++phase)
        findings.Check(possible[phase] >= 10, "only {0} events are always possible in the {1} game",
                       possible[phase], Phases[phase].name);
    if (events.size() < 63) return;

    // Amounts that stand in the code.
    using enum RandomEventType;
    const auto checkAmount = [&](RandomEventType type, const std::string& amount) {
        auto& event = events[static_cast<std::size_t>(type) - 1];
        CheckNames(findings, "event", event.id, event.desc, event.desc2, amount);
    };
    for (RandomEventType type : {IllegalFundraising, BankRebates, BankBadDebt, EstateTax, RedPacket,
                                 IncomeTax, UpRate, DuckFine, FrogFine, RabbitFine, OctopusFine, FrogReward,
                                 DuckReward, OctopusReward, PlotAppreciation, HousePriceBubble})
        checkAmount(type, NumberAfter(engine::Format("case Id::{0}:", type)));
    const std::pair<RandomEventType, const char*> constants[] = {
        {InvestReduceAll, "InvestReduction"}, {PlotAppreciation, "Appreciation"},
        {TourismSeason, "TourismRounds"},     {TourismOffSeason, "TourismRounds"},
        {SkillSurge, "SkillSurgeShare"},      {Misfortune, "MisfortuneRounds"}};
    for (auto& [type, constant] : constants)
        checkAmount(type, NumberAfter(engine::Format(" {0} = ", constant)));
    checkAmount(Inflation, engine::Format("{0}", std::atof(NumberAfter("priceIndex += ").c_str()) / 100));
}

// Seasons change only at the first and after the last round of a row.
template <class Row>
void CheckSeasons(Findings& findings, const char* table, const std::vector<Row>& rows, int slots) {
    std::set<std::int64_t> rounds = {1, std::numeric_limits<int>::max()};
    for (auto& row : rows) rounds.insert({row.roundMin, std::int64_t{row.roundMax} + 1});
    for (auto round : rounds) {
        if (round < 1 || round > std::numeric_limits<int>::max()) continue;
        const auto count = std::ranges::count_if(
            rows, [&](auto& row) { return row.roundMin <= round && round <= row.roundMax; });
        findings.Check(count == slots, "{0}: {1} rows in round {2}", table, count, round);
    }
}

void CheckWheels(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    CheckSeasons(findings, "LuckyWheelDataList", config.mLuckyWheelConfig->LuckyWheelDatas, 12);
    CheckSeasons(findings, "PrisonDataList", config.mPrisonDataList->PrisonDatas, 6);
    for (auto& row : config.mLuckyWheelConfig->LuckyWheelDatas)
        findings.Check(row.itemId >= 0 && row.itemId <= 2 && (row.count > 0) == (row.itemId > 0) &&
                           row.weight > 0 && (row.itemId != 2 || row.count <= 3),
                       "lucky wheel, row {0}", row.id);
    const int worst = std::ranges::max(config.prisonDataConfig);
    for (auto& row : config.mPrisonDataList->PrisonDatas)
        findings.Check(row.itemId >= 0 && row.itemId <= 3 && (row.itemId != 1 || row.count * worst <= 100),
                       "prison, row {0}", row.id);
}

void CheckSettings(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    const std::string code = AllCode();
    std::set<std::string> found;
    for (auto& setting : config.mMisconfigList->Misconfigs) {
        found.insert(setting.name);
        findings.Check(code.find('"' + setting.name + '"') != std::string::npos,
                       "nobody reads the setting {0}", setting.name);
    }
    static const std::regex read(R"re((?:GetMisconfig\w+\(|ConfigKey = )"(\w+)")re");
    for (std::sregex_iterator at(code.begin(), code.end(), read), end; at != end; ++at)
        findings.Check(found.contains((*at)[1]), "the setting {0} is missing", (*at)[1].str());

    findings.Check(config.luckyWheelConfig.size() == 6 && config.prisonDataConfig.size() == 6,
                   "a wheel's coefficients are not six");
    findings.Check(config.BombDuckPassiveTrapRate == config.GetRoleItem(RoleId::BombDuck)->Getpassives(),
                   "BombDuckPassiveTrapRate is not the duck's passive");
    findings.Check(config.GetMisconfigIntValue("maxCardCount") == 4,
                   "the hand on the screen has four places");
    for (int players : {2, 3, 4}) {
        const int cash = config.GetStartCash(players);
        findings.Check(cash >= 1500 && cash <= 5000, "startCash for {0} players is {1}", players, cash);
    }
    for (auto [first, second] :
         {std::pair("cardWeightRound1", "cardWeightRound2"), {"eventWeightRound1", "eventWeightRound2"}})
        findings.Check(0 < config.GetMisconfigIntValue(first) &&
                           config.GetMisconfigIntValue(first) < config.GetMisconfigIntValue(second),
                       "{0} is not below {1}", first, second);
    findings.Check(config.GetMoveCardPool().size() == Numbers("moveCardPool").size(),
                   "moveCardPool names a card twice, or one that is none");
    const auto trap = Numbers("BombDuckTrapCashLimit");
    findings.Check(trap.size() == 2 && 0 < trap[0] && trap[0] <= trap[1], "BombDuckTrapCashLimit");

    // The price index at its end, with every rise rounded up, and the dearest rent it can make: doubled
    // street, tourist season, raised by 30 % twice, for three payers.
    std::int64_t index = 100;
    const auto rises = Numbers("roundPriceIndexUp");
    findings.Check(rises.size() % 2 == 0, "roundPriceIndexUp");
    for (std::size_t i = 0; i + 1 < rises.size(); i += 2) {
        findings.Check(rises[i] > 1 && rises[i + 1] > 0, "roundPriceIndexUp: round {0}", rises[i]);
        index = (index * (100 + rises[i + 1]) + 99) / 100;
    }
    std::int64_t rent = 0;
    for (auto& square : config.mPlotItemList->PlotItems)
        rent = std::max<std::int64_t>(rent, square.passExpens4);
    findings.Check(rent * index < 1 << 30 && rent * index / 100 * 4 * 2 * 3 < 1 << 30,
                   "rents overflow: index {0}", index);
}

void CheckSmallTables(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    auto& guides = config.mGuideList->Guides;
    findings.Check(std::ranges::equal(guides, std::array{2, 3, 4, 5, 6}, {}, &GuideItem::id),
                   "the guides are not 2 to 6");
    for (auto& guide : guides)
        findings.Check(guide.scaleAnim == 1 &&
                           guide.startProcedure == (guide.id == 2 ? PlayGameProcedure::WaitUsePropOrThrowDice
                                                                  : PlayGameProcedure::None),
                       "guide {0}", guide.id);
    findings.Check(config.mRandomTipsList->RandomTips.size() >= 20, "there are few tips");
    for (auto& firmware : config.mFirewareVersionList->FirewareVersions)
        findings.Check(firmware.version.starts_with("0.9.0."), "firmware {0}", firmware.version);
}

}  // namespace

void CheckTables(Findings& findings) {
    CheckSquares(findings);
    CheckRoles(findings);
    CheckCards(findings);
    CheckEvents(findings);
    CheckWheels(findings);
    CheckSettings(findings);
    CheckSmallTables(findings);
}
