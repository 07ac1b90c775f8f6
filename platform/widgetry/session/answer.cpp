#include "widgetry/session/answer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "corebase/quote.h"
#include "corebase/text.h"
#include "numerix/acom.h"

static std::string answers;
void UI_print(const std::string& text) { answers += text + (text.empty() || text.ends_with('\n') ? "" : "\n"); }
std::string UI_take_answers() { return std::exchange(answers, ""); }

std::string UI_fold(std::string_view name) {
    std::string folded;
    for (const char letter : name) {
        if (letter != ' ' && letter != '\t')
            folded += letter;
        else if (!folded.empty() && folded.back() != ' ')
            folded += ' ';
    }
    if (folded.ends_with(' ')) folded.pop_back();
    return QDS::UString(folded).to_lower().to_locale();
}

std::string UI_say_who_waits(const std::string& title) {
    return STR_quote(title) + " waits for an answer: press one of its buttons first.";
}

std::string UI_list(const std::vector<std::string>& names, const char* last) {
    constexpr std::size_t most = 12;
    std::string text;
    for (std::size_t i = 0; i < std::min(names.size(), most); ++i)
        text += (i == 0 ? "" : i + 1 == names.size() ? last : ", ") + names[i];
    return names.size() > most ? text + last + std::to_string(names.size() - most) + " more" : text;
}

std::string UI_write_number(double number) {
    const double places = std::pow(10, acom.decimal_places);
    return QDS::UString::format("%.15g", std::round(number * places) / places + 0.0).to_locale();  // never "-0"
}

std::string UI_write_value(double number) {
    constexpr double nil = 1e-12;  // what calculating leaves of 0
    if (std::abs(number) >= 1 || std::abs(number) < nil) return UI_write_number(number);
    return QDS::UString::format("%." + std::to_string(acom.decimal_places) + "g", number).to_locale();
}

std::string UI_write_place(const QDS::Math::Point3& place) {
    return UI_write_number(place.x) + "," + UI_write_number(place.y) + "," + UI_write_number(place.z);
}
std::string UI_write_point(const QDS::Math::Point3& point) {
    return "(" + UI_write_number(point.x) + ", " + UI_write_number(point.y) + ", " + UI_write_number(point.z) + ")";
}
