#include "engine/scene/FieldSource.h"

#include <charconv>

#include "engine/core/Palette.h"

namespace engine {

std::vector<float> ParseNumbers(const std::string& text, std::size_t count) {
    std::vector<float> numbers;
    const char* at = text.data();
    const char* const end = at + text.size();
    while (at != end) {
        if (*at == ' ') {
            ++at;
            continue;
        }
        float number = 0;
        auto [next, error] = std::from_chars(at, end, number);
        if (error != std::errc() || (next != end && *next != ' ')) break;
        numbers.push_back(number);
        at = next;
    }
    const std::size_t given = numbers.size();
    if (at != end || given == 0 || count % given != 0)
        throw FieldError("'" + text + "' should be " + std::to_string(count) +
                         (count == 1 ? " number" : " numbers"));
    while (numbers.size() < count) numbers.push_back(numbers[numbers.size() - given]);
    return numbers;
}

namespace detail {

double ReadNumber(const FieldSource& source, double min, double max, bool whole) {
    const std::string& text = source.Text();
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw FieldError("'" + text + "' is not a number");
    if (whole && number != std::floor(number)) throw FieldError("'" + text + "' is not a whole number");
    if (!(number >= min && number <= max)) throw FieldError("'" + text + "' is out of range");
    return number;
}

bool ReadBool(const FieldSource& source) {
    const std::string& text = source.Text();
    if (text != "true" && text != "false") throw FieldError("'" + text + "' is neither true nor false");
    return text == "true";
}

Color ReadColor(const FieldSource& source) {
    if (auto color = Palette::Parse(source.Text())) return *color;
    throw FieldError("'" + source.Text() + "' is not a colour");
}

void ThrowUnknownName(const std::string& text, const std::vector<std::string_view>& known) {
    std::string message = "'" + text + "' is none of";
    for (std::string_view name : known) message.append(name == known.front() ? " " : ", ").append(name);
    throw FieldError(message);
}

}  // namespace detail
}  // namespace engine
