// Starting measurements. The commands that measure are played by the tests.
#include "gaugework/measure.h"
#include "qdutilsint/help/help.h"
#include "scriptrec/measure.h"
#include "tests/support/bracket.h"
#include "tracer/bsrf.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"

using namespace OrvaneOpen;

namespace {

// Stands in for the measuring commands, to see how a measurement is started and ended around them.
// DLOG_measure starts one of the registered commands; that notes its name, how it was started and
// the parameters it can ask for, and then runs play if a test has set it. The tests compare these
// notes with the state before and after the call.
class MeasureCommand : public Bracket {
protected:
    MeasureCommand() {
        // The name is a new string in each round and is captured by copy, so a command still knows
        // its own name when the loop is over. The captured fixture has to be alive whenever a
        // command runs.
        for (const std::string name : {"Distance", "Angle", "Body", "Face", "Extreme", "Point", "Manager"})
            UIFW_register_command("QDS::DlogUI::UICompMeasure" + name, [this, name](const UIFW_start_s& start) {
                ran = name;
                how = start;
                // Read while the command runs, since the version may be another one before and
                // after it.
                fitting = BSRF_crvfit_qur_vers();
                data = DLOG__measure_ask_parameters(&type, &flags);
                return play ? play() : MT_OK;
            });
    }
    tag_t create(auto& operations, auto... inputs) {
        tag_t object = NULL_TAG;
        // The inputs go between three fixed arguments and the place for the result, so one helper
        // serves operations with different inputs.
        EXPECT_EQ(operations.Create(part, NULL_TAG, 0, inputs..., &object), 0);
        return object;
    }

    std::function<int()> play;
    std::string ran;
    UIFW_start_s how;
    // The -1 is no set of flags that the tests expect, so it shows when no command has asked.
    int fitting = 0, flags = -1;
    DLOG_measurement_types type = DLOG_MEASURE_NONE;
    DLOG_measurement_data_t* data = nullptr;
};

TEST_F(MeasureCommand, EachTypeHasItsOwn) {
    const struct {
        int type;
        const char* command;
        bool fits;
    } cases[] = {{0, "Distance", true}, {1, "Distance", true}, {2, "Angle", false},   {3, "Body", false},
                 {4, "Face", false},    {7, "", false},        {14, "Extreme", true}, {18, "Extreme", true},
                 {19, "Point", false},  {20, "Manager", true}, {22, "", false}};
    BSRF_crvfit_version(5);
    for (const auto& [type, command, fits] : cases) {
        // Both are reset because types 7 and 22 start no command: an empty name and the 5 must
        // then be left as they are.
        ran = "", fitting = 5;
        DLOG_measurement_data_t data{.value = 7};
        EXPECT_EQ(DLOG_measure(static_cast<DLOG_measurement_types>(type), 0, &data), -2) << type;
        EXPECT_EQ(ran, command) << type;
        // Types that fit curves run with version 18990, the others with the version that was set
        // before.
        EXPECT_EQ(fitting, fits ? 18990 : 5) << type;
        // Whatever the command ran with, the earlier version is back afterwards.
        EXPECT_EQ(BSRF_crvfit_qur_vers(), 5);
        // The 7 is cleared even for types that start nothing, so a caller can't take an old value
        // for a result.
        EXPECT_EQ(data.value, 0);
    }
    DLOG_measurement_data_t data;
    // No type at all gives -3, where a type without a command gives -2.
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_NONE, 0, &data), -3);
}

TEST_F(MeasureCommand, RunsOnceAtATimeAndEndsWhateverHappens) {
    MB_register({.id = 10256, .name = "Expressions", .label = "", .callback = [](int, void*, MB_callback_info_t*) {}});
    // Tells whether the button can be pressed at this moment, by pressing it; the callback does
    // nothing.
    const auto available = [] { return MB_activate_button(MB_ask_main_menubar(), 10256); };
    DLOG_measurement_data_t outer, inner;
    play = [&] {
        EXPECT_STREQ(HELP_kq_ask_current_context(), "DLOG_MEASURE");
        EXPECT_FALSE(available());
        // A second measurement is turned away while the first one runs, and the next line shows
        // that the parameters are still those of the first.
        EXPECT_EQ(DLOG_measure(DLOG_MEASURE_ANGLE, 0, &inner), -3);
        EXPECT_EQ(DLOG__measure_ask_parameters(&type, &flags), &outer);
        // The 3 is the two flags of the outer call put together.
        EXPECT_TRUE(type == DLOG_MEASURE_GENERIC && flags == 3);
        // The error leaves the command in the middle, so all that is checked below has to be put
        // back on the way out.
        ERROR_raise(1057);
        return 0;
    };
    try {
        DLOG_measure(DLOG_MEASURE_GENERIC, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &outer);
        ADD_FAILURE() << "The error is lost.";
    } catch (const QDS::Error::Severe& error) { EXPECT_EQ(error.GetCode(), 1057); }
    // The help context, the button, the active flag, the version and the parameters are all as
    // they were before the start.
    EXPECT_EQ(HELP_kq_ask_current_context(), nullptr);
    EXPECT_TRUE(available());
    EXPECT_FALSE(DLOG__get_measurement_active_flag());
    EXPECT_EQ(BSRF_crvfit_qur_vers(), 0);
    EXPECT_EQ(DLOG__measure_ask_parameters(&type, &flags), nullptr);
}

TEST_F(MeasureCommand, EditsWhatTheCallerNames) {
    tag_t measure = NULL_TAG;
    EXPECT_EQ(MeasureDistance.CreateFeature(create(MeasureManager.Distance, false, top, bottom), &measure), 0);
    FEATURE_RECORD* feature = MEASURE_ask_frec(measure);
    // The measure's own expression is one of the two names by which a caller can ask for it here.
    const std::string name = SCALAR_ask(measure)->GetExpressions()[0]->GetVarName();
    FREC_set_global_feature_record(feature);
    // The command clears the global feature record, to show that DLOG_measure puts back the one
    // from before.
    play = [] {
        FREC_set_global_feature_record(nullptr);
        return MT_OK;
    };

    DLOG_measurement_data_t by_formula{.formula = name};
    // The formula leads to the feature, and the feature decides which command runs. The type that
    // the command sees stays the one that was asked for.
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_FROM_MEASURE, 0, &by_formula), -2);
    EXPECT_TRUE(ran == "Distance" && how.edits && how.feature == feature);
    EXPECT_EQ(type, DLOG_MEASURE_FROM_MEASURE);
    EXPECT_EQ(FREC_ask_global_feature_record(), feature);

    DLOG_measurement_data_t by_tag{.measure = feature->tag()};
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_GENERIC, DLOG_FOR_EXPRESSION, &by_tag), 0);
    // Named by its tag and asked for as a generic measurement, the same feature turns the type
    // into a distance.
    EXPECT_TRUE(ran == "Distance" && how.feature == feature && type == DLOG_MEASURE_DISTANCE);

    DLOG_measurement_data_t fresh;
    // This counts for one measurement: the next one is started as an edit, though without a
    // feature, and the one after it isn't.
    DLOG_measure_with_edit(true);
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION, &fresh), -2);
    EXPECT_TRUE(how.edits && !how.feature);
    DLOG_measure(DLOG_MEASURE_DISTANCE, 0, &fresh);
    EXPECT_FALSE(how.edits);
}

TEST_F(MeasureCommand, GeneralMeasuresOfExpressionsTellWhatTheyAre) {
    const auto measured = [&](SCALAR_kind_e kind, int flags) {
        DLOG_measurement_data_t data{.measure = SCALAR_create(part, {{}, kind})->tag()};
        DLOG_measure(DLOG_MEASURE_FROM_MEASURE, flags, &data);
        EXPECT_TRUE(ran == "Manager" && type == DLOG_MEASURE_FROM_MEASURE);
        // The parameter hides the member of the same name, and the member is what the command was
        // given.
        return this->flags;
    };
    // The kind adds its own flag to flag 1: 64 for a general measure, 128 for an angle. The last
    // two cases come back as they were given, one of them without flag 1.
    EXPECT_EQ(measured(SCALAR_generic, 1), 1 + 64);
    EXPECT_EQ(measured(SCALAR_generic_angle, 1), 1 + 128);
    EXPECT_EQ(measured(SCALAR_generic_angle_3_points, 1 + 512), 1 + 512);
    EXPECT_EQ(measured(SCALAR_generic_angle, 2), 2);
}

TEST_F(MeasureCommand, LaunchersOnlyShowResultsInOtherContexts) {
    const struct {
        int (*launch)();
        const char* command;
        int flags, flags_elsewhere;
    } cases[] = {{MEASURE_angle_create_ui, "Angle", 0, 52},       {MEASURE_area_create_ui, "Face", 0, 20},
                 {MEASURE_distance_create_ui, "Distance", 0, 52}, {MEASURE_extreme_create_ui, "Extreme", 0, 52},
                 {MEASURE_length_create_ui, "Distance", 0, 52},   {MEASURE_point_create_ui, "Point", 0, 52},
                 {MEASURE_universal_create_ui, "Manager", 0, 52}, {MEASURE_volume_create_ui, "Body", 8, 28}};
    for (const auto& [launch, command, flags, flags_elsewhere] : cases) {
        launch();
        EXPECT_EQ(ran, command);
        EXPECT_EQ(this->flags, flags) << command;
        EVT_loop_set_current_context(2);
        launch();
        EXPECT_EQ(this->flags, flags_elsewhere) << command;
        // The next launcher has to start in the first context again.
        EVT_loop_set_current_context(1);
    }
    smUIenterState(MB_ask_main_menubar(), 56);
    MEASURE_angle_create_ui();
    // In state 56 the angle is still measured as usual while the general measurement is not; in
    // state 90 the angle changes too.
    EXPECT_EQ(flags, 0);
    MEASURE_universal_create_ui();
    EXPECT_EQ(flags, 52);
    smUIenterState(MB_ask_main_menubar(), 90);
    MEASURE_angle_create_ui();
    EXPECT_EQ(flags, 52);
}

}  // namespace
