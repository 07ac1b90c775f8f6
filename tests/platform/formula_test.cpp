/*
 * Evaluates formulas given as text and compares the results, again as text, with what is expected.
 * Most tests hand pairs of formula and result to check(), which evaluates them in one scope and
 * prints them with show(); tables whose rows need their own unit build a scope for each row. A
 * scope answers what a name stands for and says which unit system and which unit the result is
 * wanted in. Errors are ordinary results here, so they are compared in the same way. Many rows
 * guard rules that pull in opposite directions, such as tolerance for rounding against telling
 * small numbers apart.
 */
#include "modelstore/formula.h"

#include <gmock/gmock.h>

#include <map>

#include "numerix/custom_units.h"

using namespace QDS;
using namespace QDS::Part::Unit;
using testing::ElementsAre;
using Value = Formula::Value;

namespace {

// Numbers are compared by what they show with nine digits.
std::string show(const Value& value) {
    // The position counts from 0 in the formula's text: "2 + 3)" gives "5: This bracket was not
    // opened."
    if (const auto* error = std::get_if<Formula::Error>(&value))
        return std::to_string(error->position) + ": " + error->text;
    if (const auto* number = std::get_if<Formula::Number>(&value))
        return UString::format("%.9g", number->value).to_locale();
    return Formula::to_text(value);
}

// Some names are chosen to be mistaken for something else: "inf" and "x1e3" must not be read as
// numbers, and the quotes belong to the name of "top part"::width. The value of "loop" is itself
// an error, which a formula using it passes on with the position of the name, as in "4:" for "n +
// loop".
const std::map<std::string, Value> names{
    {"width", Formula::number(10, GetType("mm"))},
    {"depth", Formula::number(2, GetType("in"))},
    {"slope", Formula::number(30, GetType("degrees"))},
    {"weight", Formula::number(5, GetType("kg"))},
    {"hot", Formula::number(50, GetType("C"))},
    {"margin", Formula::number(10, GetType("C"))},
    {"n", Formula::Number{4}},
    {"inf", Formula::Number{1}},
    {"x1e3", Formula::Number{7}},
    {"assembly.width", Formula::Number{8}},
    {"\"top part\"::width", Formula::Number{9}},
    {"ready", true},
    {"title", "Plate"},
    {"loop", Formula::Error{"\"loop\" refers to itself."}},
};

Formula::Scope scope(Part::Unit::System system = Metric, const char* wanted = "") {
    // A name that isn't in the table gives an empty Value, which evaluation reports as "There is
    // nothing called ...". The lambda captures nothing, so a scope can be copied and changed
    // freely by the tests.
    const auto look_up = [](const std::string& name) {
        const auto found = names.find(name);
        return found != names.end() ? found->second : Value();
    };
    return {.name = look_up, .system = system, .wanted = GetType(wanted)};
}

struct Case {
    const char* formula;
    const char* expected;
};
void check(std::initializer_list<Case> cases, const Formula::Scope& in = scope()) {
    // The formula is added to the message, since the rows of a table share this one line.
    for (const auto& [formula, expected] : cases) EXPECT_EQ(show(Formula(formula).evaluate(in)), expected) << formula;
}

TEST(Formula, Calculates) {
    // Powers group from the right, so 2^3^2 is 2^9 = 512, and bind tighter than a sign, so -2^2 is
    // -4. An else takes in all that follows: with n = 4 the chain ending in "3 + 1" gives 2, not 2
    // + 1, and brackets are needed to add to the whole.
    check({
        {"2 + 3 * 4", "14"},
        {"(2 + 3) * 4", "20"},
        {"2 - 3 - 4", "-5"},
        {"12 / 4 / 3", "1"},
        {"-2^2", "-4"},
        {"2^3^2", "512"},
        {"2^-1", "0.5"},
        {"--3", "3"},
        {"2*-3", "-6"},
        {"+.5 + 5.", "5.5"},
        {"1e3", "1000"},
        {"1.5E-2", "0.015"},
        {"0 * -1", "0"},
        {"n < 5", "TRUE"},
        {"0.1 + 0.2 = 0.3", "TRUE"},
        {"n >= 5", "FALSE"},
        {"n <> 4", "FALSE"},
        {"!ready", "FALSE"},
        {"n > 1 & n < 3 | ready", "TRUE"},
        {"ready == true", "TRUE"},
        {"\"a\" < \"b\"", "TRUE"},
        {"if (n > 3) (1) else (2)", "1"},
        {"if (n > 4) 1 else if (n > 3) 2 else 3 + 1", "2"},
        {"(if (ready) 1 else 2) + 1", "2"},
        {"n  // of them", "4"},
        {"assembly.width + \"top part\"::width", "17"},
        {"inf + x1e3", "8"},
    });
}

// 25.002 - 25 is a little less than 0.002 to the machine.
TEST(Formula, ASizeAtItsLimitIsWithinIt) {
    // Comparisons allow for rounding, but by less than 0.00001 here: width + 15.00201 - 25 is
    // 0.00201 and still counts as more than 0.002.
    check({
        {"25.002[mm] - 25 >= 0.002", "TRUE"},
        {"25.002 - 25 >= 0.002", "TRUE"},
        {"1.002[in] - 1[in] = 0.002[in]", "TRUE"},
        {"slope + 0.002 - 30 < 0.002", "FALSE"},
        {"width + 15.00201 - 25 > 0.002", "TRUE"},
        {"width - 9.7 - 0.3 >= 0", "TRUE"},
        {"weight + 20.002 - 25 >= 0.002", "TRUE"},
    });
}

TEST(Formula, SmallAndLargeNumbersDiffer) {
    // The other side of that tolerance: it can't be a fixed amount, or 8.85e-12 and 8.8e-12 would
    // be equal. Nor may floor() lift 0.999999999 to 1.
    check({
        {"width + 0.000001 > width", "TRUE"},
        {"1[in] + 0.000001[mm] > 1[in]", "TRUE"},
        {"slope + 0.000001 > slope", "TRUE"},
        {"weight / 1e15 > 0", "TRUE"},
        {"8.85e-12 > 8.8e-12", "TRUE"},
        {"1.38e-23 = 0", "FALSE"},
        {"4006381333932 > 4006381333931", "TRUE"},
        {"mod(1000000001, 1e9)", "1"},
        {"floor(999999999 / 1e9)", "0"},
    });
}

TEST(Formula, CountsWhatADifferenceHolds) {
    // The difference 1250.15 - 1250 carries the rounding error of 1250, which is large beside
    // 0.15. Divided by 0.05 it must still count as 3, where a plain ceiling could give 4. A real
    // excess counts: 0.151 / 0.05 = 3.02 gives 4.
    check({
        {"ceiling((1250.15 - 1250) / 0.05)", "3"},
        {"floor((1250.3 - 1250) / 0.1)", "3"},
        {"mod(1250.15 - 1250, 0.05)", "0"},
        {"ceiling((1250.151 - 1250) / 0.05)", "4"},
        {"format(\"%g\", 7.85e-10)", "7.85e-10"},
    });
}

// There are two zeros to the machine, and one to the user.
TEST(Formula, ZeroHasNoSign) {
    // atan2 brings out a hidden sign: with -1 as its second value, a zero gives 180 and a negative
    // zero would give -180.
    for (const char* zero : {"sin(180)", "sin(-180)", "-sin(0)", "tan(180)", "0 * -5", "round(-0.3)", "0.3 - 0.1 - 0.2",
                             "sin(0.1 * 3 * 600)"}) {
        const std::string y = zero;
        // The strings joined here are temporaries that last until the end of the whole statement,
        // so the pointers in the cases hold while check() runs.
        check({{("atan2(" + y + ", -1)").c_str(), "180"},
               {("format(\"%.1f %+5.1f\", " + y + ", " + y + ")").c_str(), "0.0  +0.0"}});
    }
    // cos(90) has to be exactly 0 for the first two rows. A small negative number is no zero and
    // keeps its side, as in -179.942704. In format() the minus goes only when the digits shown are
    // all zero: -0.04 is "0.0" with one decimal and "-0.04" with two.
    check({
        {"atan2(sin(0) * sin(90), cos(90))", "0"},
        {"atan2(-1, cos(90))", "-90"},
        {"atan2(-0.001, -1)", "-179.942704"},
        {"format(\"%.1f %.2f %-5.1f|\", -0.04, -0.04, -0.04)", "0.0 -0.04 0.0  |"},
    });
}

TEST(Formula, EvaluatesOnlyTheSideThatCounts) {
    // Both 1/0 and the unknown name would give an error if they were evaluated, so these rows fail
    // as soon as the unused side is looked at.
    check({{"if (n = 0) 1/0 else 1", "1"}, {"ready | 1/0 > 1", "TRUE"}, {"!ready & missing", "FALSE"}});
}

TEST(Formula, TextsAreJoined) {
    // A quote inside a text is written \" or ~", while other backslashes stay, as in a path. Two
    // slashes within a text start no comment. A width too large for format() leaves the directive
    // in the result as it was written.
    check({
        {"\"M\" + 8 + \"x\" + width", "M8x10"},
        {R"("say \"yes\" or ~"no~"")", "say \"yes\" or \"no\""},
        {R"("C:\parts\new")", R"(C:\parts\new)"},
        {"\"http://a\" + \"b\" // c", "http://ab"},
        {"title + ready", "PlateTRUE"},
        {"format(\"%d of %.1f%% %s\", n, width, title)", "4 of 10.0% Plate"},
        {"format(\"%5000000000d\", n)", "%5000000000d"},
    });
}

TEST(Formula, UnitsAreConverted) {
    // Lengths come out in millimetres, so 4cm + 1in is 40 + 25.4 = 65.4. A plain number beside a
    // length counts in the wanted unit. In "2 in else 3" the unit has to be told from the word
    // that follows it.
    const std::initializer_list<Case> cases{
        {"10[mm]", "10"},
        {"2[in]", "50.8"},
        {"2 [ in ]", "50.8"},
        {"12.5mm", "12.5"},
        {"10 mm", "10"},
        {"if (ready) 2 in else 3", "50.8"},
        {"4cm + 1in", "65.4"},
        {"width + depth", "60.8"},
        {"width + 5", "15"},
        {"5 + depth", "55.8"},
        {"width * depth / depth", "10"},
        {"depth / width", "5.08"},
        {"sqrt(width^2 + width * depth)", "24.657656"},
        {"width * slope * pi() / 180", "5.23598776"},
        {"max(width, depth, 1)", "50.8"},
        {"inch(1)", "25.4"},
        {"mm(5)", "5"},
        {"mm(depth)", "50.8"},
        {"if (depth > 50) depth else width", "50.8"},
    };
    check(cases, scope(Metric, "mm"));
}

TEST(Formula, PlainNumbersAreInTheUnitThatIsWanted) {
    // Plain numbers follow the wanted unit, not the system: depth + 5 is 2 + 5 inches even in a
    // metric scope. Rounding happens in that unit too, so 29.4 mm is 1.157 inches and becomes 1.
    check({{"5", "5"},
           {"depth", "2"},
           {"width * 2.54", "1"},
           {"depth + 5", "7"},
           {"5 + 2.54[cm]", "6"},
           {"round(1[in] + 4[mm])", "1"}},
          scope(Metric, "in"));
    // Without a wanted unit the system decides, also for powers: depth is 50.8 mm but depth^4
    // shows 2^4 = 16. Joined to a text, the number is the same as the one shown.
    check({{"depth", "2"},
           {"depth + 5", "7"},
           {"depth * depth", "4"},
           {"depth^4", "16"},
           {"depth + \" in\"", "2 in"},
           {"n", "4"}},
          scope(English));
    check({{"width", "0.01"}, {"2", "2"}, {"width * slope * pi() / 180", "0.00523598776"}}, scope(SI));
    check({{"slope", "0.523598776"}, {"asin(0.5)", "0.523598776"}, {"2", "2"}}, scope(Metric, "rad"));
    // 50 degrees Celsius are 122 Fahrenheit. The 10[C] is added as a difference, which makes 60
    // Celsius or 140 Fahrenheit.
    check({{"hot", "122"}, {"hot + 10[C]", "140"}, {"32", "32"}}, scope(Metric, "F"));
}

TEST(Formula, APowerWrittenAgainstAUnitIsTheUnits) {
    // In 2yd^2 the power belongs to the yard, which gives 2 * 36^2 = 2592 square inches. With
    // brackets around 2yd the number is squared as well: 72^2 = 5184.
    check({{"2in^2", "2"}, {"2yd^2", "2592"}, {"(2yd)^2", "5184"}, {"2in^12 / 1in^10", "2"}, {"6in^3 * 1in^-1", "6"}},
          scope(Metric, "in^2"));
    // Blanks and a calculated power change nothing: with n = 4, 2in^(n / 2) is two square inches.
    // A unit in square brackets is part of the value, so 2[in]^2 squares the 2 and gives 4.
    check({{"2in ^2", "2"},
           {"2in^ (2)", "2"},
           {"2in^(n / 2)", "2"},
           {"2in^n / 1in^2", "2"},
           {"2[in]^2", "4"},
           {"2in^n^0.5", "2"},
           {"2in^(4)^0.5", "2"}},
          scope(Metric, "in^2"));
    for (const char* literal : {"2yd^2", "2yd ^ (2)"}) EXPECT_FALSE(Formula(literal).is_complex()) << literal;
}

TEST(Formula, WhatIsAddedToATemperatureIsADifference) {
    // Only the first term keeps its zero point: 300[K] + 10[C] is 310 K or 36.85 degrees Celsius,
    // and 9[F] taken from hot is 5 degrees Celsius.
    check({{"0[C] + 1[K]", "1"}, {"hot - 9[F]", "45"}, {"300[K] + 10[C]", "36.85"}, {"0[C] = 273.15[K]", "TRUE"}});
    check({{"hot + 1", "324.15"}, {"1 + hot", "324.15"}}, scope(Metric, "K"));
    // A named temperature that is subtracted is a difference too: 50 - 10 = 40 degrees Celsius, or
    // 104 Fahrenheit.
    check({{"hot - margin", "104"}, {"max(hot, 40[C]) - margin", "104"}}, scope(Metric, "F"));
}

TEST(Formula, ATemperatureKeepsItsZeroThroughProducts) {
    // A temperature multiplied and divided by lengths is still a temperature, so 20[C] comes out
    // as 293.15 K. One calculated from energy, mass and heat capacity is a number of degrees
    // without a zero point: 10 in K and C, 18 in F. Divided by another temperature, a value is
    // read in the divisor's unit if that is a plain one, as in hot / 1[F] = 122, while 161.575[K]
    // / hot compares absolute values and gives 0.5.
    const struct {
        const char *formula, *unit, *expected;
    } cases[] = {
        {"300[K] * 1[m] / 1[m]", "K", "300"},
        {"300[K] * 1[m] / 1[m]", "C", "26.85"},
        {"20[C] * 1[m] / 1[m]", "C", "20"},
        {"20[C] * 1[m] / 1[m]", "K", "293.15"},
        {"2[m] * 50[F] / 2[m]", "F", "50"},
        {"500[R] / 1[s] * 1[min]", "R", "30000"},
        {"sqrt((300[K])^2)", "K", "300"},
        {"10[C] * 300[K] / 10[C]", "K", "300"},
        {"20[C] * 300[K] / 300[K]", "C", "20"},
        {"10[J] / (1[kg] * 1[J/kg-K])", "K", "10"},  // it has none, and is so many degrees in any unit
        {"10[J] / (1[kg] * 1[J/kg-K])", "C", "10"},
        {"10[J] / (1[kg] * 1[J/kg-K])", "F", "18"},
        {"10[J] / (1[kg] * 1[J/kg-K])", "", "10"},
        {"10[J] / (1[kg] * 1[J/kg-K]) / 5[K]", "", "2"},
        {"10[J] / (1[kg] * 1[J/kg-K]) + 20[C]", "C", "30"},
        {"20[C] + 10[J] / (1[kg] * 1[J/kg-K])", "K", "303.15"},
        {"10[J] / (1[kg] * 1[J/kg-K]) / 9[F]", "", "2"},
        {"if (10[J] / (1[kg] * 1[J/kg-K]) > 5[K]) 1 else 0", "", "1"},
        {"hot / 1[F]", "", "122"},
        {"hot / 1[K]", "", "323.15"},
        {"122[F] / 1[C]", "", "50"},
        {"hot / 1[K] - 104[F] / 1[K]", "", "10"},
        {"161.575[K] / hot", "", "0.5"},
        {"hot / 161.575[K]", "", "2"},
        {"5[W/m^2-K] * 1[m^2] * (50[C] - 20[C])", "W", "150"},
    };
    // The unit is part of the message, as the same formula appears in several rows.
    for (const auto& [formula, unit, expected] : cases)
        EXPECT_EQ(show(Formula(formula).evaluate(scope(Metric, unit))), expected) << formula << " in " << unit;
}

TEST(Formula, AnArcIsALength) {
    const Value arc = Formula("10mm*30degrees*pi()/180").evaluate(scope(Metric, "mm"));
    // The angle must leave no trace in the dimensions. std::get throws if the formula ended in an
    // error.
    EXPECT_EQ(std::get<Formula::Number>(arc).dimensions, GetDimensions(MEASURE_LENGTH));
}

TEST(Formula, AnAngleBesideOtherDimensionsCountsAsItIsWritten) {
    // An angle beside a length counts as the number it has in its own kind of unit: 10[mm] *
    // 2[rad] is 20 mm, and with degrees the formula itself has to multiply by pi() / 180. Arc
    // minutes count in degrees, so 90 of them are 1.5, and rpm counts in radians per second. Two
    // angles that meet cancel by their true size, as in 2[N-m] / 1[rad] * 90[degrees] =
    // 3.14159265. A rate made from lengths alone is in radians, but 360 / 1[s] is in degrees.
    const struct {
        const char *formula, *unit, *expected;
    } cases[] = {
        {"10[N-m] * 100[rad/s]", "W", "1000"},
        {"100[rad/s] * 10[N-m]", "", "1000"},
        {"1000[W] / 100[rad/s]", "N-m", "10"},
        {"10[N-m] * 60[rpm]", "W", "62.8318531"},
        {"1[m/s] / 1[m]", "rad/s", "1"},
        {"1[m/s] / 1[m]", "rpm", "9.54929659"},
        {"360 / 1[s]", "degrees/s", "360"},
        {"10[mm] * 2[rad] + 1[mm]", "mm", "21"},
        {"1[mm] + 10[mm] * 2[rad]", "mm", "21"},
        {"5 + 10[mm] * 2[rad]", "mm", "25"},
        {"round(10[mm] * 2[rad])", "mm", "20"},
        {"1 / 2[rad] * 10[mm]", "mm", "5"},
        {"sqrt((3[rad/s])^2 + (4[rad/s])^2)", "rad/s", "5"},
        {"2[kg] * (1[m])^2 * (3[rad/s])^2", "J", "18"},
        {"10mm * 90[arcmin] * pi() / 180", "mm", "0.261799388"},
        {"10mm / 5degrees * 180 / pi()", "mm", "114.591559"},
        {"1500[rpm] * 20[mm] / 40[mm]", "degrees/s", "4500"},
        {"9000[degrees/s] * 20[mm] / 40[mm]", "rpm", "750"},
        {"2[N-m] / 1[rad] * 90[degrees]", "N-m", "3.14159265"},
        {"5[N-m] / 1[degrees] * 1[rad]", "N-m", "286.478898"},
        {"10[mm] * 1[rad] + 10mm * 90degrees * pi() / 180", "mm", "25.7079633"},
        {"10[mm] * 1[rad] / (10[mm] * 90[degrees])", "", "0.636619772"},
        {"10[N-m] * (600[rad] / 1[min])", "W", "100"},
        {"10[mm] * (30[degrees] / 1[min]) * 1[min]", "mm", "300"},
        {"5 + 10[mm] / 2[rad]", "mm", "10"},
        {"sqrt((1[rad])^2 + (1[degrees])^2)", "degrees", "57.3045055"},
        {"30[degrees] * 2 / 1[s]", "degrees/s", "60"},
        {"60[rpm] - 1[m/s] / 1[m]", "rad/s", "5.28318531"},
        {"1[m/s] / 1[m] + 60[rpm]", "rad/s", "7.28318531"},
        {"max(5[rpm], 1[m/s] / 1[m])", "rpm", "9.54929659"},
        {"if (5[rpm] > 1[m/s] / 1[m]) 1 else 0", "", "0"},
        {"2[rad/s^2] - 1[N-m] / (1[kg] * 1[m]^2)", "rad/s^2", "1"},
        {"360 / 1[s] + 90[degrees/s]", "degrees/s", "450"},
    };
    for (const auto& [formula, unit, expected] : cases)
        EXPECT_EQ(show(Formula(formula).evaluate(scope(Metric, unit))), expected) << formula;
}

TEST(Formula, WhatANameStandsForStaysPerAngle) {
    // A named value has to remember that it is per angle, although the number shown doesn't say
    // so. Five millimetres per turn show as 5 / (2 * pi) = 0.795774715, and 720 degrees of that
    // are two turns, or 10 mm.
    const struct {
        const char *named, *shown, *formula, *unit, *expected;
    } cases[] = {
        {"5[mm] / 1[rev]", "0.795774715", "it * 720[degrees]", "mm", "10"},
        {"100[N-m] / 1[rad]", "100000", "5[N-m] / it", "degrees", "2.86478898"},
        {"100[N-m] / 1[rad]", "100000", "it * 2", "", "200000"},
        {"100[N-m] / 1[rad]", "100000", "it / 5[N-m]", "", "20"},
        {"100[N-m] / 1[rad]", "100000", "sqrt(it / 2[kg] / 1[m]^2)", "rad/s", "7.07106781"},
        {"2[N-m] / 1[degrees]", "2000", "it * 1[degrees]", "N-m", "2"},
        {"2[N-m] / 1[degrees]", "2000", "it / 1[N-m]", "", "2"},
        {"10[mm] * 2[rad]", "20", "it + 1", "mm", "21"},
        {"10[mm] * 2[rad]", "20", "it / 5[mm]", "", "4"},  // an arc is a length
        {"10mm * 90degrees * pi() / 180", "15.7079633", "it", "mm", "15.7079633"},
    };
    for (const auto& [named, shown, formula, unit, expected] : cases) {
        EXPECT_EQ(show(Formula(named).evaluate(scope())), shown) << named;
        // The system in which the name was evaluated must not matter to the formula that uses it
        // later.
        for (const Part::Unit::System system : {Metric, English}) {
            const Value value = Formula(named).evaluate(scope(system));
            Formula::Scope later = scope(Metric, unit);
            later.name = [&](const std::string&) { return value; };
            EXPECT_EQ(show(Formula(formula).evaluate(later)), expected) << formula;
            // The value is also written out as a formula and read back, which must show the same
            // number as the original.
            const std::string constant = Formula::to_formula(value);
            EXPECT_EQ(show(Formula(constant).evaluate(scope())), shown) << constant;
        }
    }
}

TEST(Formula, ANameNeverChangesAResult) {
    // A name stands for its value as if it were written in place. The unit of the name changes
    // only how it is shown: 2[rad] kept in degrees shows 114.591559, but 10[mm] * it is still 20
    // mm. The plain 30 becomes an angle through the unit of its name and counts in degrees.
    const struct {
        const char *named, *unit, *formula, *wanted, *expected;
    } cases[] = {
        {"100[rad/s]", "degrees/s", "10[N-m] * it", "W", "1000"},
        {"60[rpm]", "", "10[N-m] * it", "W", "62.8318531"},
        {"2[rad]", "degrees", "10[mm] * it", "mm", "20"},
        {"2[rad]", "degrees", "it", "degrees", "114.591559"},
        {"2[rad]", "degrees", "sin(it)", "", "0.909297427"},
        {"30[degrees]", "rad", "10[mm] * it * pi() / 180", "mm", "5.23598776"},
        {"30", "degrees", "10[mm] * it * pi() / 180", "mm", "5.23598776"},
        {"300[K] * 1[m]", "", "it / 1[m]", "K", "300"},
    };
    for (const auto& [named, unit, formula, wanted, expected] : cases) {
        const Value value = Formula(named).evaluate(scope(Metric, unit));
        // The same value goes through its written form, with the name's own unit, and has to act
        // just like the one it came from.
        const Value constant = Formula(Formula::to_formula(value, GetType(unit))).evaluate(scope(Metric, unit));
        for (const Value& it : {value, constant}) {
            Formula::Scope later = scope(Metric, wanted);
            later.name = [&](const std::string&) { return it; };
            EXPECT_EQ(show(Formula(formula).evaluate(later)), expected) << formula << " for " << named;
        }
    }
}

// Another part doesn't know the unit, and is given the value in one that it knows.
TEST(Formula, AnAngleInAPartsOwnUnitStaysWhatItIsWhereItIsWrittenAsAConstant) {
    // The factors are in degrees: 100 gon are 100 * 0.9 = 90 degrees, and 440 Hz are 440 * 360
    // degrees per second, or 26400 rpm. Beside a length the gon counts in degrees, while the hertz
    // counts in radians per second beside a torque, giving 10 * 440 * 2 * pi watts.
    const struct {
        TypeRef unit;
        double value;
        const char *formula, *wanted, *expected;
    } cases[] = {
        {GetCustomType(MEASURE_ANGLE, "Gon", "gon", {0.9, 0}), 100, "it", "degrees", "90"},
        {GetCustomType(MEASURE_ANGLE, "Gon", "gon", {0.9, 0}), 100, "10[mm] * it * pi() / 180", "mm", "15.7079633"},
        {GetCustomType(MEASURE_ANGULAR_VELOCITY, "Hertz", "Hz", {360, 0}), 440, "it", "rpm", "26400"},
        {GetCustomType(MEASURE_ANGULAR_VELOCITY, "Hertz", "Hz", {360, 0}), 440, "10[N-m] * it", "W", "27646.0154"},
    };
    for (const auto& [unit, number, formula, wanted, expected] : cases) {
        const Value value = Formula::number(number, unit);
        // This scope has no way to look up the part's own units, so the written form has to do
        // without "gon" and "Hz". The list below takes the same value through to_text(), and nth()
        // counts from 1.
        const Value constant = Formula(Formula::to_formula(value)).evaluate(scope());
        const Value listed = Formula("nth(1, " + Formula::to_text(Formula::List{{value}}) + ")").evaluate(scope());
        for (const Value& it : {value, constant, listed}) {
            Formula::Scope later = scope(Metric, wanted);
            later.name = [&](const std::string&) { return it; };
            EXPECT_EQ(show(Formula(formula).evaluate(later)), expected) << formula << " for " << GetSymbol(unit);
        }
    }
}

// Measures fit together: what is calculated from their units comes out in units of another measure.
TEST(Formula, DimensionsMakeMeasures) {
    // The row with 3[K] - 2[K] needs a difference of one degree, since its unit is per degree. The
    // lengths that cancel in it must leave nothing behind.
    const struct {
        const char* formula;
        const char* unit;
    } cases[] = {
        {"1[kg] * 1[m/s^2]", "N"},
        {"1[N] * 1[m]", "N-m"},
        {"1[MN] / 1e6", "N"},
        {"1[N] * 1[m]", "J"},
        {"1[N] / 1[m^2]", "Pa"},
        {"1[N] / 1[m]", "N/m"},
        {"1[J] / 1[s]", "W"},
        {"1[J] / 1[m^3]", "J/m^3"},
        {"1[W] / 1[m^2]", "W/m^2"},
        {"1[W] / (1[m^2] * 1[m] / 1[m]) / (3[K] - 2[K]) * 1", "W/m^2-K"},
        {"1[lbf] / 1[in]^2", "psi"},
        {"1[kg] / 1[m]^3", "kg/m^3"},
        {"1[rad] / 1[s]", "rad/s"},
        {"1[lbm] * 1[ft]^2", "lbm-ft^2"},
        {"1[J/kg-K] * 1[kg] * 1[K]", "J"},
    };
    // One of each unit has to make one of the derived unit, so a wrong factor shows as another
    // number and wrong exponents as an error.
    for (const auto& [formula, unit] : cases)
        EXPECT_EQ(show(Formula(formula).evaluate(scope(Metric, unit))), "1") << formula;
}

TEST(Formula, Functions) {
    // Plain numbers are degrees for sin() and its like, unless a unit says otherwise. Rounding
    // noise is kept out of counting: 0.3 / 0.1 is slightly below 3 to the machine, yet floor()
    // gives 3 and mod(0.3, 0.1) gives 0. Values may be separated by semicolons, and the case of a
    // function's name doesn't matter.
    check({
        {"sin(30)", "0.5"},        {"sin(180)", "0"},
        {"cos(slope * 2)", "0.5"}, {"cos(90)", "0"},
        {"tan(45[degrees])", "1"}, {"sin(1[rad])", "0.841470985"},
        {"asin(1)", "90"},         {"acos(0.5)", "60"},
        {"ATAN(1)", "45"},         {"atan2(-width, 0)", "-90"},
        {"abs(-width)", "10"},     {"sqrt(16)", "4"},
        {"exp(0)", "1"},           {"log(exp(2))", "2"},
        {"log10(1000)", "3"},      {"floor(0.3 / 0.1)", "3"},
        {"floor(-1.5)", "-2"},     {"ceiling(1.2)", "2"},
        {"round(2.5)", "3"},       {"mod(7, 4)", "3"},
        {"mod(0.3, 0.1)", "0"},    {"mod(depth, width)", "0.8"},
        {"min(3, 1, 2)", "1"},     {"max(5, width) + max(12, width)", "22"},
        {"pi()", "3.14159265"},    {"min( 3; 2 )", "2"},
    });
    // A function added without a description fails here.
    for (const Formula::Function& function : Formula::functions())
        EXPECT_NE(std::string(function.description), "") << function.name;
}

TEST(Formula, ErrorsSayWhatAndWhere) {
    // The position is that of the operator for a failed calculation, of the name for a function,
    // and of the opening bracket for one left open. What is missing at the end is reported behind
    // the last character, as in 3 for "2 +". An "x" after a zero starts a unit, so 0x1F is no
    // hexadecimal number.
    check({
        {"", "0: A value is missing."},
        {"2 +", "3: A value is missing."},
        {"2 * / 3", "4: A value is missing."},
        {"2 3", "2: An operator is missing."},
        {"2 width", "2: There is no unit \"width\"."},
        {"3,5", "1: Decimals take a point, as in 3.5."},
        {"(3,5)", "2: Decimals take a point, as in 3.5."},
        {"2 * (3 + 4", "4: This bracket is not closed."},
        {"2 + 3)", "5: This bracket was not opened."},
        {"sin(30", "3: This bracket is not closed."},
        {"10[mm", "2: This bracket is not closed."},
        {"\"abc", "0: This text is not closed."},
        {"if (ready) 1", "12: Here \"else\" is missing."},
        {"1e999", "0: This number is too large or too small."},
        {"1e308[km]", "0: This number is too large or too small."},
        {"0x1F", "1: There is no unit \"x1F\"."},
        {"2 * missing", "4: There is nothing called \"missing\"."},
        {"nan", "0: There is nothing called \"nan\"."},
        {"\"top part\"::a", "0: There is nothing called \"top part\"::a."},
        {"n + loop", "4: \"loop\" refers to itself."},
        {"frob(1)", "0: There is no function \"frob\"."},
        {"sin()", "0: Too few values for \"sin\"."},
        {"sin(1, 2)", "0: Too many values for \"sin\"."},
        {"2[furlong]", "2: There is no unit \"furlong\"."},
        {"1 / (n - 4)", "2: Division by zero."},
        {"0^-1", "1: Division by zero."},
        {"mod(1, 0)", "0: Division by zero."},
        {"sqrt(-1)", "0: \"sqrt\" has no result here."},
        {"tan(90)", "0: \"tan\" has no result here."},
        {"10^400", "2: \"^\" has no result here."},
        {"width + weight", "6: The dimensions differ: Length and Mass."},
        {"width < width^2/weight", "6: The dimensions differ: Length and Length^2/Mass."},
        {"sin(width)", "0: The dimensions differ: Length and Unitless."},
        {"sqrt(width)", "0: Length cannot be raised to the power of 0.5."},
        {"width[kg]", "6: The dimensions differ: Length and Mass."},
        {"title * 2", "6: \"Plate\" is not a number."},
        {"if (n) 1 else 2", "0: \"4\" is neither true nor false."},
        {"ready & n", "6: \"4\" is neither true nor false."},
    });
    // The formula itself is sound and only its result doesn't fit the wanted unit, so the error
    // points to the start.
    check({{"width * 2", "0: The dimensions differ: Length and Mass."}}, scope(Metric, "kg"));
}

TEST(Formula, HostileTextsDoNoHarm) {
    const auto repeat = [](const char* part, int times) {
        std::string result;
        while (times--) result += part;
        return result;
    };
    // Nesting this deep has to end in an error instead of using up the stack. A long flat sum is
    // no nesting and must still be calculated, and so must a hundred brackets.
    for (const char* part : {"(", "-", "!", "2^", "sin(", "if (ready) 1 else ", "if (", "1+(", "\"", "["})
        EXPECT_TRUE(Formula(repeat(part, 100'000) + "1").error()) << part;
    EXPECT_EQ(show(Formula(repeat("1+", 100'000) + "1").evaluate({})), "100001");
    EXPECT_EQ(show(Formula(repeat("(", 100) + "1" + repeat(")", 100)).evaluate({})), "1");

    const std::pair<const char*, const char*> twice[] = {{"it + it", "This text is too long."},
                                                         {"format(\"%s%s\", it, it)", "This text is too long."},
                                                         {"{it, it}", "This list is too large."}};
    for (const auto& [formula, refusal] : twice) {
        Value it = "text";
        Formula::Scope in = scope();
        // The lambda refers to the variable itself, so each round is given the result of the one
        // before.
        in.name = [&](const std::string&) { return it; };
        // Sixty doublings would multiply the size by 2^60, so only the limit can stop the growth.
        // Once the value is an error, the remaining rounds must hand on that same error.
        for (int i = 0; i < 60; ++i) it = Formula(formula).evaluate(in);
        ASSERT_TRUE(std::holds_alternative<Formula::Error>(it)) << formula;
        EXPECT_EQ(std::get<Formula::Error>(it).text, refusal);
    }
}

TEST(Formula, TellsLiteralsFromFormulas) {
    // A sign, a unit, blanks and a comment still leave a literal, and an operator within a text is
    // no operator.
    for (const char* literal : {"12.5", " -3 ", "1e3", "10[mm]", "12.5mm", "\"a + b\"", "TRUE", "5 // five"})
        EXPECT_FALSE(Formula(literal).is_complex()) << literal;
    // Unfinished text such as "2 +" counts as a formula, and so does a call whose values are all
    // constants.
    for (const char* formula :
         {"2*3", "width", "sin(1)", "\"a\" + \"b\"", "!true", "2 +", "Point(0,0,0)", "true & true"})
        EXPECT_TRUE(Formula(formula).is_complex()) << formula;
}

TEST(Formula, NamesAreListedAndRenamed) {
    const Formula formula(R"(if (b > a) (a * sin(b)) else ("a" + "top part"::a + a.b + a10 + 2[a]) // a)");
    // Names come in the order of their first use, each once. The function sin, the unit in 2[a],
    // the quoted "a" and the comment are no names, and renaming leaves them alone, as it does a.b
    // and a10, which only begin with the same letter.
    EXPECT_THAT(formula.names(), ElementsAre("b", "a", "\"top part\"::a", "a.b", "a10"));
    EXPECT_EQ(formula.renamed("a", "alpha"),
              R"(if (b > alpha) (alpha * sin(b)) else ("a" + "top part"::a + a.b + a10 + 2[a]) // a)");
    // A bracket behind it makes the word a function, so the same word can be a name and a function
    // in one formula.
    EXPECT_EQ(Formula("sin * sin(sin)").renamed("sin", "s"), "s * sin(s)");
}

TEST(Formula, AsksThePartForItsOwnUnits) {
    // The factor is in millimetres, so two links are 2 * 201.168 = 402.336. Being static, the unit
    // outlives each reference made to it.
    static const TypeData link{.name = "Link", .symbol = "li", .factor = 201.168, .measure = MEASURE_LENGTH};
    Formula::Scope in = scope();
    // An empty TypeRef says that the part doesn't know the unit either, and the formula then
    // reports it.
    in.unit = [](const std::string& name) { return name == "li" ? TypeRef(link) : TypeRef(); };
    check({{"2[li]", "402.336"}, {"2li", "402.336"}, {"2 li", "402.336"}, {"2[lu]", "2: There is no unit \"lu\"."}},
          in);
}

TEST(Formula, APartOfARadianCountsInRadians) {
    // The factor is in degrees and equals a thousandth of a radian. So 5[mrad] counts as 0.005,
    // which gives 5 mm on a metre, while 5[arcmin] counts as 0.0833 degrees and gives 83.3.
    static const TypeData milliradian{
        .name = "MilliRadian", .symbol = "mrad", .factor = 0.0572957795, .measure = MEASURE_ANGLE};
    Formula::Scope in = scope(Metric, "mm");
    // The answer is the same for whatever name is asked, so the rows hold only if the units known
    // everywhere, such as m and arcmin, are found before the part is asked.
    in.unit = [](const std::string&) { return TypeRef(milliradian); };
    check({{"1[m] * 5[mrad]", "5"}, {"1[m] * 5[arcmin]", "83.3333333"}}, in);
}

TEST(Formula, TheNumbersOfAListSayTheirUnits) {
    // Each number keeps a unit of its own: the inch stays as written, the calculated length gets
    // millimetres and the plain 2 gets none. The sum is written as 0.3, without the machine's
    // rounding.
    check({{"{1[in], 2, width * 2}", "{1[in],2,20[mm]}"}, {"{0.1 + 0.2, \"a\"}", "{0.3,\"a\"}"}});
}

}  // namespace
