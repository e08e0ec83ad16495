#include "engine/core/Json.h"

namespace engine {
namespace {

enum class Weather { Sunny, Rainy };

struct Card {
    int id = 0;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
    }
};

struct Player {
    std::int64_t time = 0;
    float volume = 0.1f;
    bool bot = false;
    Weather weather = Weather::Rainy;
    std::string name = "none";
    std::optional<std::string> board;
    std::vector<int> plots = {1};
    std::vector<std::shared_ptr<Card>> cards;
    Card best;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("time", time);
        visit("volume", volume);
        visit("bot", bot);
        visit("weather", weather);
        visit("name", name);
        visit("board", board);
        visit("plots", plots);
        visit("cards", cards);
        visit("best", best);
    }
};

TEST(JsonTest, WritesWhatItRead) {
    for (auto text : {"null", "true", "-7", "1.0", "0.1", "1e+300", R"("\"\\\n金币")", "[]", "{}",
                      "[1,[2.5,null]]", R"({"b":1,"a":{"z":[],"":false}})", "9223372036854775807"})
        EXPECT_EQ(Json::Parse(text).Write(), text);
    EXPECT_EQ(Json::Parse("\xEF\xBB\xBF 1 ").AsInt(), 1);
    EXPECT_EQ(Json::Parse(R"({"a":[1,{}],"b":2})").Write(true),
              "{\n  \"a\": [\n    1,\n    {}\n  ],\n  \"b\": 2\n}");
    EXPECT_EQ(Json::Parse(Json("bad \xFF byte").Write()).AsText(), "bad \xEF\xBF\xBD byte");
}

TEST(JsonTest, RejectsWhatIsNoJson) {
    for (const std::string& text : {std::string(), std::string("{"), std::string("[1,]"), std::string("nan"),
                                    std::string("1 2"), std::string("\"\xFF\""), std::string(100000, '[')})
        EXPECT_THROW(Json::Parse(text), JsonError) << text.substr(0, 20);
    EXPECT_THROW(Json(1 / 0.0).Write(), JsonError);
}

TEST(JsonTest, RecordsKeepTheirOrder) {
    Player player;
    player.time = 1LL << 40;
    player.cards = {std::make_shared<Card>(Card{7}), nullptr};
    const char* text =
        R"({"time":1099511627776,"volume":0.1,"bot":false,"weather":1,"name":"none","board":null,"plots":[1],)"
        R"("cards":[{"id":7},null],"best":{"id":0}})";
    EXPECT_EQ(ToJson(player).Write(), text);
    EXPECT_EQ(WriteJson(player), text);
    EXPECT_EQ(ToJson(FromJson<Player>(Json::Parse(text))).Write(), text);
}

TEST(JsonTest, RecordsTakeMissingAndNullMembers) {
    auto player = FromJson<Player>(Json::Parse(R"({"plots":null,"unknown":1,"volume":2,"best":{}})"));
    EXPECT_EQ(player.name, "none");
    EXPECT_EQ(player.weather, Weather::Rainy);
    EXPECT_TRUE(player.plots.empty());
    EXPECT_EQ(player.volume, 2.0f);
}

TEST(JsonTest, RecordsRejectWrongTypesAndNameThePlace) {
    struct Case {
        const char* text;
        const char* error;
    } const cases[] = {
        {R"([])", "expected an object, found a list"},
        {R"({"bot":1})", "bot: expected a bool, found an integer"},
        {R"({"best":{"id":1.0}})", "best.id: expected an integer, found a real number"},
        {R"({"best":{"id":3000000000}})", "best.id: integer out of range: 3000000000"},
        {R"({"cards":[null,{"id":"1"}]})", "cards[1].id: expected an integer, found a text"},
    };
    for (auto& test : cases) {
        try {
            FromJson<Player>(Json::Parse(test.text));
            ADD_FAILURE() << "took " << test.text;
        } catch (const JsonError& error) {
            EXPECT_STREQ(error.what(), test.error);
        }
    }
}

TEST(JsonTest, MembersAreSetInPlace) {
    Json json = Json::Parse(R"({"a":1,"b":2})");
    json["a"] = "new";
    json["c"] = Json::Array{1, 2.5f, true};
    EXPECT_EQ(json.Write(), R"({"a":"new","b":2,"c":[1,2.5,true]})");
    EXPECT_THROW(std::as_const(json)["d"], JsonError);
    EXPECT_EQ(json.Find("d"), nullptr);
}

TEST(OrderedMapTest, KeepsTheOrderOfAdding) {
    OrderedMap<std::string, int> map;
    for (auto key : {"c", "a", "b", "a"}) ++map[key];
    EXPECT_TRUE(map.Remove("c"));
    EXPECT_FALSE(map.Remove("c"));
    map["c"] = 5;
    EXPECT_THAT(map,
                testing::ElementsAre(testing::Pair("a", 2), testing::Pair("b", 1), testing::Pair("c", 5)));
    EXPECT_EQ(map.At("b"), 1);
    EXPECT_THROW(map.At("d"), std::out_of_range);
}

}  // namespace
}  // namespace engine
