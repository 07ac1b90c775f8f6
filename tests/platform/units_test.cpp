#include "numerix/units.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace QDS::Part::Unit;

namespace {

TEST(Units, EveryMeasureHasItsUnitsInEverySystem) {
    const MeasureRefVector measures = GetMeasures();
    ASSERT_EQ(measures.front(), MeasureRef(MEASURE_UNITLESS));
    EXPECT_TRUE(measures.front().IsValid());
    EXPECT_FALSE(GetDefaultType(Metric, MEASURE_UNITLESS).IsValid());
    EXPECT_FALSE(MeasureRef(MEASURE_UNKNOWN).IsValid());

    for (std::size_t i = 1; i < measures.size(); ++i) {
        const MeasureRef measure = measures[i];
        SCOPED_TRACE(GetName(measure));
        for (const System system : {Metric, English, SI})
            EXPECT_EQ(GetMeasure(GetDefaultType(system, measure)), measure);
        for (const InfoUnits units : {lbm_in, lbm_ft, g_mm, g_cm, kg_m, kg_mm, SameAsDataEntry})
            EXPECT_EQ(GetMeasure(GetInfoType(units, English, measure)), measure);
        EXPECT_TRUE(GetDefaultType(Metric, measure).IsMetric());
        EXPECT_TRUE(GetDefaultType(English, measure).IsEnglish());
        for (const TypeRef type : GetTypes(measure)) {
            EXPECT_EQ(GetTypeWithId(measure, GetId(type)), type);
            EXPECT_EQ(GetTypeWithName(measure, GetName(type)), type);
        }
        EXPECT_FALSE(GetTypeWithId(measure, 0).IsValid());
        EXPECT_FALSE(GetTypeWithId(measure, 100).IsValid());
    }
}

TEST(Units, PreferredUnits) {
    const auto name = [](TypeRef type) { return std::string(GetName(type)); };
    EXPECT_EQ(name(GetDefaultType(Metric, MEASURE_LENGTH)), "MilliMeter");
    EXPECT_EQ(name(GetDefaultType(English, MEASURE_LENGTH)), "Inch");
    EXPECT_EQ(name(GetDefaultType(SI, MEASURE_LENGTH)), "Meter");
    EXPECT_EQ(name(GetBaseType(SI, MEASURE_LENGTH)), "MilliMeter");
    EXPECT_EQ(name(GetBaseType(English, MEASURE_ANGLE)), "Degrees");
    EXPECT_EQ(name(GetInfoType(g_cm, English, MEASURE_LENGTH)), "CentiMeter");
    EXPECT_EQ(name(GetInfoType(lbm_ft, Metric, MEASURE_MASS)), "PoundMass");
    EXPECT_EQ(name(GetInfoType(SameAsDataEntry, English, MEASURE_LENGTH)), "Inch");
}

TEST(Units, AreFoundByNameAndSymbol) {
    EXPECT_EQ(GetTypeWithName(MEASURE_ANGLE, "degrees"), GetType("Degrees"));
    EXPECT_FALSE(GetTypeWithName(MEASURE_LENGTH, "Degrees").IsValid());
    EXPECT_STREQ(GetSymbol(GetType("MilliMeter")), "mm");
    EXPECT_STREQ(GetSymbol(GetType("MM")), "mm");
    EXPECT_STREQ(GetName(GetType("mN")), "MilliNewton");
    EXPECT_STREQ(GetName(GetType("MN")), "MegaNewton");
    EXPECT_STREQ(GetSymbol(GetType("mpa")), "MPa");
    for (const char* none : {"", "furlong", "mn", "Mm", "mPa", "MJ"}) EXPECT_FALSE(GetType(none).IsValid()) << none;
}

TEST(Units, Convert) {
    const struct {
        double value;
        const char* from;
        double expected;
        const char* to;
    } cases[] = {
        {2, "in", 50.8, "mm"},
        {0.1, "in", 2.54, "mm"},
        {12, "in", 1, "ft"},
        {30, "degrees", 30, "degrees"},
        {180, "degrees", M_PI, "rad"},
        {1, "rev", 360, "degrees"},
        {32, "F", 0, "C"},
        {212, "F", 100, "C"},
        {-40, "C", -40, "F"},
        {0, "C", 273.15, "K"},
        {0, "K", 0, "R"},
        {1, "gal", 3.785411784, "l"},
        {1, "lbf", 4.4482216152605, "N"},
        {14.503773773, "psi", 1, "bar"},
        {1, "g/cm^3", 1000, "kg/m^3"},
        {1, "lbm/in^3", 27679.904710191, "kg/m^3"},
        {36, "km/h", 10, "m/s"},
        {60, "mi/h", 88, "ft/s"},
        {1, "BTU/s-ft-F", 6230.6448, "W/m-K"},
        {1, "BTU/lbm-F", 4186.8, "J/kg-K"},
        {1, "BTU/s-ft^2-F", 20441.748, "W/m^2-K"},
        {1, "BTU/s-ft^2", 11356.5267, "W/m^2"},
        {1, "lbf-ft", 1.3558179483314, "N-m"},
        {1, "lbf-in/in^3", 6894.757293168, "J/m^3"},
        {1, "lbm-ft^2", 0.042140110093805, "kg-m^2"},
        {1, "1/F", 1.8, "1/K"},
    };
    for (const auto& [value, from, expected, to] : cases) {
        SCOPED_TRACE(from);
        ASSERT_TRUE(GetType(from).IsValid() && GetType(to).IsValid());
        EXPECT_NEAR(Convert(GetType(from), GetType(to), value), expected, std::abs(expected) * 1e-6 + 1e-9);
        EXPECT_NEAR(Convert(GetType(to), GetType(from), expected), value, std::abs(value) * 1e-6 + 1e-9);
    }
    EXPECT_EQ(Convert(GetType("in"), GetType("mm"), 0.1), 2.54);
    EXPECT_EQ(Convert(GetType("F"), GetType("C"), 212), 100);
    EXPECT_EQ(Convert(GetType("in"), TypeRef(), 3), 3);
}

TEST(Units, ConversionDataLeadToTheBaseUnit) {
    const ConversionData kelvin = GetConversionData(Metric, GetType("K"));
    EXPECT_EQ(300 * kelvin.GetFactor() + kelvin.GetAddend(), 300 - 273.15);
    EXPECT_EQ(GetConversionData(Metric, GetType("in")), ConversionData(25.4, 0));
    EXPECT_DOUBLE_EQ(GetConversionData(English, GetType("ft")).GetFactor(), 12);
}

}  // namespace
