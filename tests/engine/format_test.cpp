#include "engine/core/Format.h"

#include <limits>

namespace engine {
namespace {

enum class Weather { Sunny, Rainy };

TEST(FormatTest, WritesValues) {
    struct Case {
        const char* format;
        FormatArgument argument;
        const char* expected;
    } const cases[] = {
        {"{0}", nullptr, ""},
        {"{0}", true, "True"},
        {"{0}", Weather::Rainy, "Rainy"},
        {"{0}", static_cast<Weather>(9), "9"},
        {"{{{0}}}", 7, "{7}"},
        {"[{0,4}]", "金币", "[  金币]"},
        {"[{0,-4}]", 12, "[12  ]"},
        {"[{0,6:F1}]", 2.25, "[   2.3]"},
        {"{0}", 0.1f, "0.1"},
        {"{0}", 0.1, "0.1"},
        {"{0}", 100000.0, "100000"},
        {"{0}", -0.0001, "-0.0001"},
        {"{0}", 1e20, "1E+20"},
        {"{0}", 1.5e-7, "1.5E-07"},
        {"{0}", -0.0, "0"},
        {"{0}", std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {"{0:F1}", 1.25, "1.3"},
        {"{0:F2}", 2.675, "2.68"},
        {"{0:F2}", 1.005f, "1.01"},
        {"{0:F0}", 0.5, "1"},
        {"{0:F0}", -2.5, "-3"},
        {"{0:F0}", 0.04, "0"},
        {"{0:F1}", -0.04, "0.0"},
        {"{0:F2}", 9.999, "10.00"},
        {"{0:F3}", 7, "7.000"},
        {"{0:F3}", 1e-9, "0.000"},
        {"{0:F1}", 0.06, "0.1"},
        {"{0:D2}", 5, "05"},
        {"{0:D2}", -5, "-05"},
        {"{0:X6}", 0xABC, "000ABC"},
        {"{0:X8}", -1, "FFFFFFFF"},
        {"{0:X8}", std::uint8_t(255), "000000FF"},
        {"{0:N0}", 1234567, "1,234,567"},
        {"{0:N0}", -123, "-123"},
        {"{0:N0}", 999.5, "1,000"},
        {"{0:P0}", 0.5, "50%"},
        {"{0:P2}", 0.12345f, "12.35%"},
        {"{0:0}", 2.5f, "3"},
        {"{0:0.0}", 2, "2.0"},
        {"{0:0.00}", 0.125, "0.13"},
        {"{0:0.#}", 3.0, "3"},
        {"{0:0.#}", 2.96, "3"},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.###}", 0.0625, "0.063"},
        {"{0:F1}", "text", "text"},
        {"{0:O}", Date{17'698'539'091'234'567}, "2026-01-31T10:05:09.1234567Z"},
        {"{0:O}", Date{17'698'539'091'234'567, 480}, "2026-01-31T18:05:09.1234567+08:00"},
        {"{0:yyyy-MM-dd HH:mm:ss.fff}", Date{17'698'539'091'234'567}, "2026-01-31 10:05:09.123"},
    };
    for (auto& test : cases)
        EXPECT_EQ(FormatList(test.format, &test.argument, 1), test.expected) << test.format;
}

TEST(FormatTest, TakesArgumentsInAnyOrder) {
    EXPECT_EQ(Format("{1} {0} {1}", "a", 2), "2 a 2");
    EXPECT_EQ(Format("plain"), "plain");
}

TEST(FormatTest, RejectsWhatItCannotFormat) {
    for (auto format : {"{1}", "{", "}", "{0", "{}", "{a}", "{-1}", "{0,}", "{0,x}", "{0:Q}", "{0:F1x}",
                        "{0:0.#0}", "{0:D2}", "{99999999999999999999}", "{0 1}"})
        EXPECT_THROW(Format(format, 1.5), FormatError) << format;
}

TEST(FormatTest, WritesDates) {
    const Date before1970{-1};
    EXPECT_EQ(FormatDate("O", before1970), "1969-12-31T23:59:59.9999999Z");
    EXPECT_EQ(FormatDate("yyyyMMdd'_Hm'_zzz", {0, -330}), "19691231_Hm_-05:30");
}

}  // namespace
}  // namespace engine
