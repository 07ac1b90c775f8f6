// What results are computed and shown in, and how they are written.
#include "gaugework/measure.h"
#include "numerix/acom.h"
#include "prefstore/pman.h"
#include "tests/support/bracket.h"

using QDS::Part::Unit::AskObject;
using QDS::Part::Unit::GetType;

namespace {

// Units are chosen from the type, method and result kind of a measurement, and values are then
// converted and written as text. The fixture joins a record to a caller, whose unit is a wish that
// the record follows only where it suits the result. The later tests turn to the text itself,
// where precision depends on how exact a result is and how large it is, and to the tolerances,
// which are kept between calls.
class MeasureUnits : public Bracket {
protected:
    MeasureUnits() { record.caller = &caller; }
    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
};

TEST_F(MeasureUnits, FollowTheResult) {
    // Calculated and shown units differ only for the angle of type 2, computed in radians and
    // shown in degrees. Type 3 changes its unit with the result kind, and type 14 with the method.
    // Empty names stand for results without a unit.
    const struct {
        int type, result_kind, method;
        const char *calculated, *shown;
    } cases[] = {{0, 1, 0, "MilliMeter", "MilliMeter"},
                 {2, 0, 1, "Radian", "Degrees"},
                 {3, 0, 0, "CubicMilliMeter", "CubicMilliMeter"},
                 {6, 1, 0, "SquareMilliMeter", "SquareMilliMeter"},
                 {7, 2, 0, "KiloGram", "KiloGram"},
                 {13, 4, 0, "Newton", "Newton"},
                 {3, 5, 0, "MilliMeter", "MilliMeter"},
                 {4, 1, 0, "MilliMeter", "MilliMeter"},
                 {10, 1, 0, "SquareMilliMeter", "SquareMilliMeter"},
                 {14, 0, 2, "Degrees", "Degrees"},
                 {14, 0, 3, "MilliMeter", "MilliMeter"},
                 {3, 6, 0, "", ""},
                 {20, 0, 0, "", ""}};
    for (const auto& [type, result_kind, method, calculated, shown] : cases) {
        // Both start as null in each round, so a unit from the row before can't pass for an
        // answer.
        tag_t calc_unit = NULL_TAG, display_unit = NULL_TAG;
        DLOG__ask_measurement_unit_types(static_cast<DLOG_measurement_types>(type), nullptr, result_kind, method,
                                         &calc_unit, &display_unit);
        EXPECT_EQ(OM_ask_user_name(calc_unit), calculated) << type << " " << result_kind;
        EXPECT_EQ(OM_ask_user_name(display_unit), shown) << type << " " << result_kind;
    }
}

TEST_F(MeasureUnits, OfTheCallerCountWhereTheyAreWanted) {
    caller.unit_type = AskObject(GetType("in"));
    DLOG__initialize_distance_conversion(&record);
    EXPECT_EQ(record.unit_symbol, "mm");
    // The caller's inches are ignored until the measure is associative. Then 50.8 mm are shown as
    // 50.8 / 25.4 = 2.
    record.associative = true;
    DLOG__initialize_distance_conversion(&record);
    EXPECT_EQ(record.unit_symbol, "in");
    EXPECT_EQ(DLOG__convert_to_display_unit(&record, 50.8), 2);
    // Extremes stay in millimeters although the caller still asks for inches.
    record.type = DLOG_MEASURE_EXTREMES;
    DLOG__set_result_unit_texts(&record);
    EXPECT_EQ(record.unit_symbol, "mm");
    // Without a wish of the caller, pi radians are shown as 180 degrees. With revolutions as the
    // unit they are half a turn.
    record.type = DLOG_MEASURE_ANGLE, caller.unit_type = nullptr;
    DLOG__set_result_unit_texts(&record);
    EXPECT_EQ(DLOG__convert_to_display_unit(&record, 3.14159265358979), 180);
    caller.unit_type = AskObject(GetType("rev"));
    DLOG__set_result_unit_texts(&record);
    EXPECT_NEAR(DLOG__convert_to_display_unit(&record, 3.14159265358979), 0.5, 1e-9);
    record.type = DLOG_MEASURE_MASS_PROPS;
    // A unit of force can't express a volume, which keeps mm^3, but it is taken for the weight.
    for (const auto& [result, symbol] : {std::pair{DLOG_VOLUME, "mm^3"}, {DLOG_WEIGHT, "lbf"}}) {
        record.result_kind = result;
        caller.unit_type = AskObject(GetType("lbf"));
        DLOG__set_result_unit_texts(&record);
        EXPECT_EQ(record.unit_symbol, symbol);
    }
}

TEST_F(MeasureUnits, ResultsAreWrittenAsExactlyAsTheyAreKnown) {
    acom.decimal_places = 4;
    SCALAR_so* scalar = SCALAR_create(part, {});
    FEATURE_RECORD* approximate = FREC_create(part, "Measure Distance", "Measure Distance(9)");
    // The formatter is given the feature and not the scalar, so the mark of an approximate result
    // has to be found through this link.
    scalar->SetFeature(approximate);
    SCALAR_result_s result;
    result.approximate = true;
    scalar->SetResult(result);
    // Exact values take the four decimals set above. Approximate ones get a tilde and their own
    // precision: 12.3456 becomes ~12.35. Very large values turn to powers of ten in both cases.
    const struct {
        const FEATURE_RECORD* feature;
        double value;
        const char* text;
    } cases[] = {{nullptr, 0.5, "0.5000 mm"},      {approximate, 0.5, "~0.500000 mm"},
                 {nullptr, 12.3456, "12.3456 mm"}, {approximate, 12.3456, "~12.35 mm"},
                 {nullptr, 2e10, " 2e+10 mm"},     {approximate, 2e10, "~2e+10 mm"}};
    for (const auto& [feature, value, expected] : cases) {
        QDS::UString text;
        DLOG__format_result_text(&text, feature, DLOG_MEASURE_DISTANCE, nullptr, JA_MINIMUM, 0, value, top, bottom);
        EXPECT_EQ(text, expected);
    }
}

TEST_F(MeasureUnits, LabelsShowSmallValuesByTheirOrder) {
    // With three decimals 0.00004 would read as 0.000, so it is written as 4e-05, while 0.001
    // still fits. Zero and 1e-12 both count as a plain 0. Nine decimals are enough to write
    // 0.0000002 in full.
    const struct {
        double value;
        int decimals;
        const char* text;
    } cases[] = {{0.00004, 3, "X=4e-05 mm"},        {0, 3, "X=    0 mm"},      {1e-12, 3, "X=    0 mm"},
                 {0.001, 3, "X=0.001 mm"},          {-12.5, 2, "X=-12.50 mm"}, {3e10, 1, "X=3e+10 mm"},
                 {0.0000002, 9, "X=0.000000200 mm"}};
    for (const auto& [value, decimals, text] : cases)
        EXPECT_EQ(DLOG__format_label_value("X", value, "mm", decimals), text);
}

TEST_F(MeasureUnits, TolerancesComeFromThePreferenceOnceOnly) {
    double tolerance, accuracy, values[12];
    int selector;
    const auto ask = [&] {
        DLOG_ask_measurement_tols(&tolerance, &accuracy, &selector, values);
        return accuracy;
    };
    PMAN_set("Solids_MassPropsAccuracy", 0.9);
    EXPECT_EQ(ask(), 0.9);
    EXPECT_TRUE(tolerance == 0.01 && selector == 0 && values[0] == 0.9 && values[2] == 1 && values[3] == 0);
    // The first question has already stored 0.9, so a later change of the preference has no
    // effect.
    PMAN_set("Solids_MassPropsAccuracy", 0.5);
    EXPECT_EQ(ask(), 0.9);
    // A selector of -1 drops the stored tolerances instead of setting new ones. The next question
    // reads the preference again and gets 0.5, not the 0.2 passed here.
    DLOG_set_measurement_tols(0.1, 0.2, -1, values);
    EXPECT_EQ(ask(), 0.5);
}

}  // namespace
