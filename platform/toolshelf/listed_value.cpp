#include "toolshelf/listed_value.h"

#include <cmath>

#include "corebase/text.h"
#include "numerix/acom.h"

bool LISTWIN_keeps_digits(double value, QDS::Part::Unit::MeasureRef measure) {
    constexpr double nil = 1e-9;
    return std::abs(value) >= nil && std::abs(value) < 1 && measure != MEASURE_LENGTH && measure != MEASURE_ANGLE;
}

std::string LISTWIN_write_number(double value, QDS::Part::Unit::MeasureRef measure) {
    int places = acom.decimal_places;
    if (LISTWIN_keeps_digits(value, measure)) places -= 1 + static_cast<int>(std::floor(std::log10(std::abs(value))));
    const bool is_nil = std::abs(value) < std::pow(10, -places) / 2;  // no "-0.00000"
    return QDS::UString::format("%." + std::to_string(places) + "f", is_nil ? 0 : value).to_locale();
}
