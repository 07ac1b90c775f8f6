// The working record: how it begins, and what each type of measurement needs.
#include "tests/support/bracket.h"

using QDS::Part::Unit::AskObject;
using QDS::Part::Unit::GetType;

namespace {

using Record = DLOG__measurement_data_s;

// Keeps the caller's data beside the working record that is begun from it. The tests begin a
// record for some type, fill in what a user would give, and ask whether it is complete, valid or
// waiting for another input. Since begin() fills one shared record and returns a reference to it,
// a later call also changes what an earlier one returned.
class MeasureData : public Bracket {
protected:
    const Record& begin(int type, int flags = 0) {
        DLOG__initialize_measurement_data(static_cast<DLOG_measurement_types>(type), flags, &caller, &record);
        return record;
    }
    DLOG_measurement_data_t caller;
    Record record;
};

TEST_F(MeasureData, TheCallersUnitChoosesTheProperty) {
    // A type that covers several properties is narrowed by what the unit measures. For type 3 a
    // mass leads to 7, a volume to 5, an area to 6 and a length to 8. A force fits none of them
    // and leaves the 3, as a mass leaves the 4; types 0 and 12 aren't narrowed here.
    const struct {
        int type;
        const char* unit;
        int resolved, result_kind;
    } cases[] = {{3, "kg", 7, 2},    {3, "mm^3", 5, 0}, {3, "in^2", 6, 1}, {3, "mm", 8, 3}, {3, "N", 3, 0},
                 {4, "mm^2", 10, 0}, {4, "in", 11, 1},  {4, "kg", 4, 0},   {0, "mm", 0, 1}, {12, "mm", 12, 0}};
    for (const auto& [type, unit, resolved, result_kind] : cases) {
        caller.unit_type = AskObject(GetType(unit));
        begin(type);
        EXPECT_EQ(record.type, resolved) << type << " " << unit;
        EXPECT_EQ(record.result_kind, result_kind) << type << " " << unit;
        EXPECT_EQ(record.unit_type, caller.unit_type->tag());
    }
    // Without a unit there is nothing to choose by, and the general type stays.
    caller.unit_type = nullptr;
    EXPECT_EQ(begin(3).type, DLOG_MEASURE_MASS_PROPS);
}

TEST_F(MeasureData, BeginsAnewButKeepsTheRequirement) {
    // These are leftovers of an earlier measurement, and all but the requirement must be gone
    // after begin().
    caller.value = 5;
    record.objects = {top};
    record.error_code = 16;
    record.requirement.requirement_kind = 4;
    begin(0, DLOG_FOR_EXPRESSION | DLOG_DISPLAY_ONLY);
    EXPECT_TRUE(record.associative && record.display_only && !record.uses_ok && !record.flag8);
    EXPECT_TRUE(record.objects.empty() && !record.error_code && caller.value == 0);
    // The requirement outlasts a new beginning, so it isn't lost when the measurement starts over.
    EXPECT_EQ(record.requirement.requirement_kind, 4);
    EXPECT_EQ(record.work_part, part);
    EXPECT_EQ(record.display_factors[1], 0.99);
}

TEST_F(MeasureData, TheNextMeasurementOfATypeBeginsAsTheLastOneEnded) {
    begin(0);
    EXPECT_TRUE(record.feedback_choice == 1 && !record.feedback_on && record.inference_toggles == 152);
    record.method = JA_DISTANCE_PROJECTED;
    record.feedback_on = true;
    // Without this call the choices would stay in this record alone, and the next one of the type
    // wouldn't begin with them.
    DLOG__remember_measure_choices(&record);
    // Another type has its own memory: it begins with method 1 and not with the projected distance
    // chosen above.
    EXPECT_EQ(begin(2).method, 1);
    EXPECT_EQ(begin(2).angle_state, 7);
    begin(0);
    // What was switched on is now also the default for the type.
    EXPECT_TRUE(record.method == JA_DISTANCE_PROJECTED && record.feedback_on && record.feedback_default);
}

TEST_F(MeasureData, IsAvailableWithAllInputs) {
    const auto input = [](int index) {
        // The 1 takes the place of a tag. It is enough that something is there; these records
        // aren't tied to a part.
        return [index](Record& record) { record.inputs[index] = 1, record.input_kind[index] = JA_OBJECT_INPUT; };
    };
    const auto first = input(0), second = input(1);
    const auto direction = [](Record& record) { record.direction_object = 1; };
    const auto set = [](Record& record) { record.objects = {1}; };
    const auto second_set = [](Record& record) { record.objects2 = {1}; };
    const auto count = [](Record& record) { record.measured_count = 1; };
    const auto complete = [](Record& record) { record.angle_state = 11; };
    // The needs are given one after another, and the record must be unavailable before each of
    // them. A projected case such as type 0, method 2 is thus refused three times, with nothing,
    // with one object and with two, and accepted once the direction is there.
    const struct {
        int type, method, result_kind;
        std::vector<std::function<void(Record&)>> needs;
    } cases[] = {{0, 0, 1, {first, second}},
                 {0, 1, 1, {set, second_set}},
                 {0, 2, 1, {first, second, direction}},
                 {0, 3, 1, {set, second_set, direction}},
                 {1, 5, 1, {count}},
                 {0, 7, 1, {first}},
                 {0, 10, 1, {first, second}},
                 {2, 1, 0, {complete}},
                 {7, 0, 2, {count}},
                 {14, 1, 0, {count, first}},
                 {15, 2, 0, {count, first, second}},
                 {18, 3, 0, {count}},
                 {19, 0, 0, {first}},
                 {19, 0, 2, {first, second}}};
    for (const auto& [type, method, result_kind, needs] : cases) {
        SCOPED_TRACE(testing::Message() << "type " << type << ", method " << method);
        // A fresh record hides the fixture's, so what one case was given can't complete the next.
        Record record;
        record.type = static_cast<DLOG_measurement_types>(type);
        record.method = method, record.result_kind = result_kind;
        for (const auto& give : needs) {
            EXPECT_FALSE(DLOG__measure_data_is_available(&record));
            give(record);
        }
        EXPECT_TRUE(DLOG__measure_data_is_available(&record));
    }
    // These types stay unavailable even with two inputs and a measured object.
    for (const int type : {12, 13, 20, 21}) {
        Record record;
        record.type = static_cast<DLOG_measurement_types>(type);
        first(record), second(record), count(record);
        EXPECT_FALSE(DLOG__measure_data_is_available(&record)) << type;
    }
}

TEST_F(MeasureData, ExtremesAreValidWhenTheyWereFound) {
    // The last two columns are the answers with and without the check. Method 0 of type 14 must
    // have exactly one of the points tried here and no error, but that counts with the check
    // alone. Method 2 fails on its error either way, method 4 passes in spite of it, and type 0
    // isn't judged by these rules.
    const struct {
        int type, method, error;
        std::size_t points;
        bool valid, valid_unchecked;
    } cases[] = {{14, 0, 0, 1, true, true},   {14, 0, 0, 2, false, true},  {14, 0, 1, 1, false, true},
                 {14, 1, 0, 0, true, true},   {14, 2, 1, 1, false, false}, {14, 4, 1, 0, true, true},
                 {16, 2, 1, 1, false, false}, {17, 0, 0, 0, false, true},  {0, 0, 1, 0, true, true}};
    for (const auto& [type, method, error, points, valid, valid_unchecked] : cases) {
        record.type = static_cast<DLOG_measurement_types>(type);
        record.method = method, record.error_code = error;
        // The points themselves don't matter here, only how many there are.
        record.extreme_points.resize(points);
        EXPECT_EQ(DLOG__measure_data_is_valid(&record, true), valid) << type << " " << method;
        EXPECT_EQ(DLOG__measure_data_is_valid(&record, false), valid_unchecked) << type << " " << method;
    }
}

TEST_F(MeasureData, KnowsWhichInputComesNext) {
    begin(0);
    // The first input is awaited, and there is no point yet that could be dragged.
    EXPECT_EQ(DLOG__determine_current_input(&record), 0);
    EXPECT_FALSE(DLOG__allow_point_drag(&record));
    record.input_kind[0] = JA_POINT_INPUT;
    // The kind is known before the object is, so the input counts as a constructed point while it
    // is still empty.
    EXPECT_TRUE(DLOG__current_input_is_constructed_point(&record));
    record.inputs[0] = top;
    EXPECT_EQ(DLOG__determine_current_input(&record), 1);
    // The point just given can be dragged although the next input is already awaited; that one has
    // no point kind, so the following answer is no.
    EXPECT_TRUE(DLOG__allow_point_drag(&record));
    EXPECT_FALSE(DLOG__current_input_is_constructed_point(&record));
    record.inputs[1] = bottom, record.input_kind[1] = JA_OBJECT_INPUT;
    // The -1 says that no input is awaited.
    EXPECT_EQ(DLOG__determine_current_input(&record), -1);
    // A radius needs one object, so an empty second input isn't waited for.
    record.method = JA_DISTANCE_RADIUS, record.inputs[1] = NULL_TAG;
    EXPECT_EQ(DLOG__determine_current_input(&record), -1);
}

}  // namespace
