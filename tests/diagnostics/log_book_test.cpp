/*
 * Exercises the log book on its own, with no scene or reporter around it: lines go in through Add
 * and are read back through the totals, the collapsed counts, the rows shown and the memory used.
 * The fixture's options are held in common with the book, so a test changes them in place. A
 * change reaches lines already stored when Filter is called, while new lines are filtered as they
 * arrive.
 */
#include "diagnostics/LogBook.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using engine::LogType;

class LogBookTest : public testing::Test {
protected:
    void Add(LogType type, const std::string& text, int times = 1) {
        while (times-- > 0) logs.Add({type, text, "here:1"}, {});
    }
    std::vector<std::string> Shown() const {
        std::vector<std::string> texts;
        for (const LogBook::Entry* entry : logs.Shown()) texts.emplace_back(entry->condition);
        return texts;
    }
    using Texts = std::vector<std::string>;

    ReporterOptions options;
    LogBook logs{options};
};

TEST_F(LogBookTest, CountsEqualLinesAndShowsThemOnceWhenCollapsed) {
    Add(LogType::Warning, "low battery", 50);
    Add(LogType::Exception, "lost");
    EXPECT_EQ(logs.Total().warnings, 50);
    EXPECT_EQ(logs.Total().errors, 1);
    EXPECT_EQ(logs.Collapsed().warnings, 1);
    EXPECT_EQ(Shown().size(), 51u);

    // Picks the 31st of fifty equal warnings. Once collapsed they share row 0, so the row of the
    // selected entry has to lead there.
    logs.selected = &logs.All()[30];
    options.collapse = true;
    logs.Filter();
    EXPECT_EQ(Shown(), Texts({"low battery", "lost"}));
    EXPECT_EQ(logs.Shown()[0]->count, 50);
    EXPECT_EQ(logs.RowOfSelected(), 0) << "the first of its kind stands for it";
    Add(LogType::Exception, "lost");
    EXPECT_EQ(Shown().size(), 2u);
}

TEST_F(LogBookTest, NewLinesAndOldOnesPassTheSameFilter) {
    options.showWarning = false;
    // Capitals on purpose: "Lost the ble link" has to match as well, so letter case must not
    // count.
    options.filterText = "BLE";
    const auto write = [this] {
        Add(LogType::Info, "Lost the ble link");
        Add(LogType::Warning, "BLE is slow");
        Add(LogType::Error, "棋盘BLE");
        Add(LogType::Info, "a dice");
    };
    write();
    const Texts arrived = Shown();
    EXPECT_EQ(arrived, Texts({"Lost the ble link", "棋盘BLE"}));
    logs.Filter();
    EXPECT_EQ(Shown(), arrived);
    EXPECT_EQ(logs.Total().warnings, 1) << "hidden lines are kept";
}

TEST_F(LogBookTest, BeginsAnewWhenItIsFull) {
    const std::string text(10'000, 'x');
    int added = 0;
    while (logs.Add({LogType::Info, text + std::to_string(added), ""}, {})) ++added;
    // Add returns false on the line that no longer fits, and the book is then empty, that line
    // included.
    EXPECT_GT(added, 1900);
    EXPECT_LT(added, 2100);
    EXPECT_TRUE(logs.All().empty());
    EXPECT_EQ(logs.MemoryUsage(), 0);
    Add(LogType::Info, text, 1000);
    EXPECT_LT(logs.MemoryUsage(), 0.2) << "equal texts are stored once";
    // With the 1000 lines before, these make 2200, above the limit measured earlier. The book must
    // have begun anew on the way, so fewer than 1200 remain although memory use stayed low.
    Add(LogType::Info, text, 1200);
    EXPECT_LT(logs.All().size(), 1200u) << "but all of them are written when the log is sent";
}

}  // namespace
}  // namespace Zantor
