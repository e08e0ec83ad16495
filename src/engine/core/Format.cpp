#include "engine/core/Format.h"

#include <charconv>
#include <cmath>
#include <cstring>

namespace engine {
namespace {

[[noreturn]] void Fail(std::string_view what, std::string_view format) {
    throw FormatError(std::string(what) + " in \"" + std::string(format) + "\"");
}

// A number as its shortest decimal form: 0.DIGITS times ten to the power of point. Zero has no digits.
class Decimal {
public:
    explicit Decimal(std::uint64_t value, bool negative = false) : negative(negative) {
        count_ = static_cast<int>(std::to_chars(digits_, digits_ + sizeof digits_, value).ptr - digits_);
        point = count_;
        DropZeros();
    }
    template <std::floating_point Real>
    explicit Decimal(Real value) : negative(std::signbit(value)) {
        char text[40];
        const char* end =
            std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific).ptr;
        const char* exponent = std::find(text, const_cast<char*>(end), 'e');
        for (const char* at = text; at != exponent; ++at)
            if (*at != '.') digits_[count_++] = *at;
        std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, point);
        ++point;
        DropZeros();
    }

    // Halves go away from zero.
    void Round(int decimals) {
        const int keep = point + decimals;
        if (keep >= count_) return;
        const bool up = keep >= 0 && digits_[keep] >= '5';
        count_ = std::max(keep, 0);
        if (up) {
            while (count_ > 0 && digits_[count_ - 1] == '9') --count_;
            if (count_ > 0) {
                ++digits_[count_ - 1];
            } else {
                digits_[count_++] = '1';
                ++point;
            }
        }
        DropZeros();
    }

    bool IsZero() const { return count_ == 0; }
    int Digits() const { return count_; }
    // The digit at a place after the point, 0 the first; places before the point are negative.
    char At(int place) const {
        const int index = point + place;
        return index >= 0 && index < count_ ? digits_[index] : '0';
    }

    bool negative = false;
    int point = 0;

private:
    void DropZeros() {
        while (count_ > 0 && digits_[count_ - 1] == '0') --count_;
        if (count_ == 0) point = 0;
    }

    char digits_[24];
    int count_ = 0;
};

struct Layout {
    int wholeDigits = 1;  // at least so many before the point
    int decimals = 0;     // always written
    int optional = 0;     // written unless only zeros are left
    bool groups = false;
    bool percent = false;
};

std::string Write(Decimal number, const Layout& layout) {
    if (layout.percent && !number.IsZero()) number.point += 2;
    number.Round(layout.decimals + layout.optional);
    std::string text;
    if (number.negative && !number.IsZero()) text += '-';
    for (int place = std::max(number.point, layout.wholeDigits); place > 0; --place) {
        text += number.At(-place);
        if (layout.groups && place > 1 && place % 3 == 1) text += ',';
    }
    const int decimals = std::max(
        layout.decimals, std::min(layout.decimals + layout.optional, number.Digits() - number.point));
    if (decimals > 0) text += '.';
    for (int place = 0; place < decimals; ++place) text += number.At(place);
    if (layout.percent) text += '%';
    return text;
}

// A pattern such as 0.00 or 0.##: zeros, and after the point zeros before signs that may be left out.
Layout ParsePattern(std::string_view pattern) {
    Layout layout;
    const std::size_t point = std::min(pattern.find('.'), pattern.size());
    const std::string_view whole = pattern.substr(0, point);
    const std::string_view decimals = point < pattern.size() ? pattern.substr(point + 1) : std::string_view();
    const std::size_t zeros = std::min(decimals.find_first_not_of('0'), decimals.size());
    if (whole.empty() || whole.find_first_not_of('0') != whole.npos ||
        decimals.find_first_not_of('#', zeros) != decimals.npos)
        Fail("unknown number format", pattern);
    layout.wholeDigits = static_cast<int>(whole.size());
    layout.decimals = static_cast<int>(zeros);
    layout.optional = static_cast<int>(decimals.size() - zeros);
    return layout;
}

std::string WithZeros(std::string_view digits, int width) {
    std::string text(std::max(width - static_cast<int>(digits.size()), 0), '0');
    text += digits;
    return text;
}

// A letter and at most two digits, as in F2.
struct Standard {
    char letter = 0;
    int digits = -1;
};

Standard ParseStandard(std::string_view format) {
    if (format.empty() || !std::isalpha(static_cast<unsigned char>(format[0]))) return {};
    Standard standard{static_cast<char>(std::toupper(static_cast<unsigned char>(format[0])))};
    const char* end = format.data() + format.size();
    if (format.size() > 1) {
        auto [stop, error] = std::from_chars(format.data() + 1, end, standard.digits);
        if (error != std::errc() || stop != end || standard.digits < 0 || standard.digits > 99)
            Fail("unknown number format", format);
    }
    return standard;
}

std::string FormatDecimal(const Decimal& number, std::string_view format) {
    const Standard standard = ParseStandard(format);
    const int decimals = standard.digits < 0 ? 2 : standard.digits;
    switch (standard.letter) {
        case 0:
            return Write(number, ParsePattern(format));
        case 'F':
            return Write(number, {.decimals = decimals});
        case 'N':
            return Write(number, {.decimals = decimals, .groups = true});
        case 'P':
            return Write(number, {.decimals = decimals, .groups = true, .percent = true});
        default:
            Fail("unknown number format", format);
    }
}

template <std::integral Integer>
std::string FormatNumber(Integer value, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    const bool negative = value < 0;
    const auto size = negative ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    const Standard standard = ParseStandard(format);
    if (standard.letter == 'D')
        return (negative ? "-" : "") + WithZeros(std::to_string(size), standard.digits);
    if (standard.letter == 'X') {
        char digits[16];
        char* end =
            std::to_chars(digits, digits + sizeof digits, std::make_unsigned_t<Integer>(value), 16).ptr;
        if (format[0] == 'X')
            for (char* at = digits; at != end; ++at) *at = static_cast<char>(std::toupper(*at));
        return WithZeros({digits, end}, standard.digits);
    }
    return FormatDecimal(Decimal(size, negative), format);
}

template <std::floating_point Real>
std::string FormatNumber(Real value, std::string_view format) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    const Decimal number(value);
    if (!format.empty()) return FormatDecimal(number, format);
    if (number.IsZero()) return "0";
    if (number.point > -5 && number.point <= 15) return Write(number, {.optional = 99});
    Decimal mantissa = number;
    mantissa.point = 1;
    const int exponent = number.point - 1;
    return Write(mantissa, {.optional = 99}) + (exponent < 0 ? "E-" : "E+") +
           WithZeros(std::to_string(std::abs(exponent)), 2);
}

struct Formatter {
    std::string_view format;

    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(bool value) const { return value ? "True" : "False"; }
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(const Date& date) const {
        return FormatDate(format.empty() ? "yyyy-MM-dd HH:mm:ss" : format, date);
    }
    template <class Number>
    std::string operator()(Number value) const {
        return FormatNumber(value, format);
    }
};

// Characters, not bytes.
std::size_t Length(std::string_view text) {
    return static_cast<std::size_t>(
        std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

// The inside of one placeholder: index, then optionally ",width" and ":format".
void AppendPlaceholder(std::string& result, std::string_view inside, std::string_view whole,
                       const FormatArgument* arguments, std::size_t count) {
    const std::size_t colon = std::min(inside.find(':'), inside.size());
    const char* at = inside.data();
    const char* end = at + colon;
    auto skipBlanks = [&] {
        while (at != end && *at == ' ') ++at;
    };
    auto read = [&](auto& number) {
        auto [stop, error] = std::from_chars(at, end, number);
        if (error != std::errc()) Fail("bad placeholder", whole);
        at = stop;
        skipBlanks();
    };
    std::size_t index = 0;
    int width = 0;
    read(index);
    if (at != end && *at == ',') {
        ++at;
        skipBlanks();
        read(width);
    }
    if (at != end || width < -1000 || width > 1000) Fail("bad placeholder", whole);
    if (index >= count) Fail("placeholder without an argument", whole);

    const std::string_view format = colon < inside.size() ? inside.substr(colon + 1) : std::string_view();
    const std::string text = std::visit(Formatter{format}, arguments[index].Get());
    const std::size_t blanks =
        width == 0 ? 0 : std::abs(width) - std::min<std::size_t>(Length(text), std::abs(width));
    if (width > 0) result.append(blanks, ' ');
    result += text;
    if (width < 0) result.append(blanks, ' ');
}

}  // namespace

std::string FormatList(std::string_view format, const FormatArgument* arguments, std::size_t count) {
    std::string result;
    result.reserve(format.size() + 16 * count);
    for (std::size_t at = 0; at < format.size();) {
        const std::size_t brace = std::min(format.find_first_of("{}", at), format.size());
        result += format.substr(at, brace - at);
        if (brace == format.size()) break;
        if (brace + 1 < format.size() && format[brace + 1] == format[brace]) {
            result += format[brace];
            at = brace + 2;
            continue;
        }
        const std::size_t end = format.find('}', brace);
        if (format[brace] == '}' || end == format.npos) Fail("lone brace", format);
        AppendPlaceholder(result, format.substr(brace + 1, end - brace - 1), format, arguments, count);
        at = end + 1;
    }
    return result;
}

}  // namespace engine
