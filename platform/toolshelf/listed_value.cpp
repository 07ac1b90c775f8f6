/*
 * Formats a number with the decimal places set in acom, and gives small values of most measures
 * more places so that their leading digits survive.
 */
#include "toolshelf/listed_value.h"

#include <algorithm>
#include <cmath>

#include "corebase/text.h"
#include "numerix/acom.h"

bool LISTWIN_keeps_digits(double value, QDS::Part::Unit::MeasureRef measure) {
    if (measure == MEASURE_LENGTH || measure == MEASURE_ANGLE) return false;
    const bool is_moment = measure == MEASURE_MOMENT_OF_INERTIA || measure == MEASURE_FIRST_MOMENT;
    const double nil = is_moment ? 0 : 1e-9;  // those of a screw are that small
    return std::abs(value) > nil && std::abs(value) < 1;
}

std::string LISTWIN_write_number(double value, QDS::Part::Unit::MeasureRef measure) {
    constexpr double readable = 1e-9;  // with all its zeros
    int places = acom.decimal_places;
    if (LISTWIN_keeps_digits(value, measure)) {
        if (std::abs(value) < readable)
            return QDS::UString::format("%." + std::to_string(std::max(places - 1, 0)) + "e", value).to_locale();
        // With 5 places, 0.00123 has a logarithm of about -2.9, floored to -3, so places becomes 7
        // and "0.0012300" still shows five significant digits.
        places -= 1 + static_cast<int>(std::floor(std::log10(std::abs(value))));
    }
    // At 5 places, whatever is below 0.000005 in size would round to zero, so its sign goes too.
    const bool is_nil = std::abs(value) < std::pow(10, -places) / 2;  // no "-0.00000"
    return QDS::UString::format("%." + std::to_string(places) + "f", is_nil ? 0 : value).to_locale();
}
