/*
 * Checks text lookup in two languages, the stored language choice, table validation, image paths
 * and the parsing of role lists. Each case starts from a small table that SetUp passes to
 * Initialize, and the expected texts show that Chinese is the language at the start. Localization
 * keeps its state in static members, so a language set in a case applies to every lookup after it.
 */
#include "foundation/Localization.h"

#include "engine/core/Preferences.h"
#include "foundation/config/ConfigTables.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class LocalizationTest : public engine::EngineTest {
protected:
    // Each row holds a key, the Chinese text and the English text.
    const TextList table{{{"hello", "你好", "Hello"},
                          {"price", "价格{0}", "Price {0:N0}"},
                          {"only", "中文", ""},
                          {"blank", "中文", " "},
                          {"broken", "{1}", "{1}"}}};
    void SetUp() override { Localization::Initialize(table); }
};

TEST_F(LocalizationTest, GivesTheTextOfTheLanguage) {
    EXPECT_EQ(Localization::GetText("hello"), "你好");
    EXPECT_EQ(Localization::GetText("price", 1234), "价格1234");
    int changes = 0;
    int listener = Localization::AddLanguageChanged([&] { ++changes; });
    Localization::SetLanguage(TextLanguage::EN);
    // Setting the language already in use does not notify, so the count stays at 1.
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Localization::GetText("hello"), "Hello");
    // N0 groups the thousands, which turns 1234 into 1,234; the Chinese pattern has no format and
    // prints the plain number.
    EXPECT_EQ(Localization::GetText("price", 1234), "Price 1,234");
    EXPECT_EQ(Localization::GetText("only"), "中文");
    EXPECT_EQ(Localization::GetText("blank"), " ");
    // The callback refers to a local variable and must be removed before that goes out of scope.
    Localization::RemoveLanguageChanged(listener);
    EXPECT_THROW(Localization::SetLanguage(static_cast<TextLanguage>(7)), std::out_of_range);
}

TEST_F(LocalizationTest, ShowsWhatIsWrong) {
    EXPECT_EQ(Localization::GetText(""), "");
    EXPECT_EQ(Localization::GetText("nothing"), "nothing");
    EXPECT_EQ(Localization::GetText("nothing"), "nothing");
    // A missing key comes back as its own text on both calls but is logged only once.
    EXPECT_EQ(std::count_if(Logged().begin(), Logged().end(),
                            [](auto& line) { return line.text == "TextList key not found: nothing"; }),
              1);
    ExpectLog("Invalid TextList format for broken: ");
    // The pattern asks for a second argument and gets one, so the raw pattern is returned instead
    // of an exception.
    EXPECT_EQ(Localization::GetText("broken", 5), "{1}");
}

TEST_F(LocalizationTest, TheLanguageOutlivesTheProgram) {
    Localization::SetLanguage(TextLanguage::EN);
    // Reset followed by Initialize plays the part of a restart, after which the language can only
    // come from the stored preference.
    Localization::Reset();
    Localization::Initialize(table);
    EXPECT_EQ(Localization::Language(), TextLanguage::EN);

    // The number and the exact name are both understood. Lower case and an unknown number give
    // Chinese, even though the row before left English active.
    const std::pair<const char*, TextLanguage> stored[] = {
        {"1", TextLanguage::EN}, {"EN", TextLanguage::EN}, {"en", TextLanguage::CN}, {"2", TextLanguage::CN}};
    for (auto& [text, language] : stored) {
        engine::Preferences::SetText(Localization::LanguagePreference, text);
        Localization::Initialize(table);
        EXPECT_EQ(Localization::Language(), language) << text;
    }
}

TEST_F(LocalizationTest, ARejectedTableChangesNothing) {
    const std::pair<TextList, const char*> bad[] = {
        {{}, "TextList must contain text rows."},
        {{{{" ", "x", ""}}}, "TextList contains an empty textKey."},
        {{{{"a", "x", ""}, {"a", "y", ""}}}, "Duplicate textKey: a"},
        {{{{"a", "", "x"}}}, "Missing CN text: a"}};
    // The name table hides the fixture's member here, so Initialize receives the bad rows while
    // the lookup below is still answered from the table of SetUp.
    for (auto& [table, message] : bad) {
        try {
            Localization::Initialize(table);
            ADD_FAILURE() << message;
        } catch (const std::invalid_argument& error) {
            EXPECT_STREQ(error.what(), message);
        }
        EXPECT_EQ(Localization::GetText("hello"), "你好");
    }
}

TEST_F(LocalizationTest, ThreeSquaresHaveEnglishArt) {
    // In Chinese the path is returned untouched, backslashes included; the English result uses
    // forward slashes.
    const char* back = "Assets\\Arts\\UI\\plots\\plot_jilongpo.png";
    EXPECT_EQ(Localization::GetPlotImagePath(back), back);
    Localization::SetLanguage(TextLanguage::EN);
    // The folder and the file prefix both count. A bg_ file in the plots folder and a bare file
    // name keep their path, although they name the same square.
    const std::pair<const char*, const char*> cases[] = {
        {back, "Assets/Arts/UI/plots/plot_manila.png"},
        {"Assets/Arts/UI/plotBg2/bg_luoshanji.png", "Assets/Arts/UI/plotBg2/bg_maiami.png"},
        {"Assets/Arts/UI/plots2/plot_huashengdun.png", "Assets/Arts/UI/plots2/plot_boshidun.png"},
        {"Assets/Arts/UI/plots/bg_jilongpo.png", "Assets/Arts/UI/plots/bg_jilongpo.png"},
        {"plot_jilongpo.png", "plot_jilongpo.png"}};
    for (auto& [path, expected] : cases) EXPECT_EQ(Localization::GetPlotImagePath(path), expected);
}

TEST_F(LocalizationTest, RoleListsAreParsedLeniently) {
    RoleItem role;
    role.id = 2;
    // Ids must be positive, so 0 is dropped and logged while 5 and 7 stay.
    role.defaultCards1 = "5, 7；0";
    role.charge = "10|20/30";
    role.charge2 = " ";
    role.charge3 = "3，x，-1，4";
    EXPECT_THAT(role.GetDefaultCardIds(0), testing::ElementsAre(5, 7));
    EXPECT_TRUE(HasLogged("Role 2 defaultCards1 has invalid card id: 0"));
    EXPECT_THAT(role.GetDefaultCardIds(4), testing::IsEmpty());
    EXPECT_THAT(role.GetChargeLimits(3), testing::ElementsAre(3, 4));
    // There is no fifth list, so the plain charge list is used, and index 2 counted from 0 is its
    // third value, 30.
    EXPECT_EQ(role.GetChargeLimit(5, 2), 30);
    EXPECT_EQ(role.GetPassive(1), 0);
    role.name = "蛙";
    // A name of spaces counts as missing and the Chinese name is shown, unlike the blank row of
    // the text table, which is returned as it is.
    role.name2 = "  ";
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(role.LocalizedName(), "蛙");
}

}  // namespace
}  // namespace Zantor
