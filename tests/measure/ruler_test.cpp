// Rulers and protractors, judged by what they draw.
#include <gmock/gmock.h>

#include <numbers>

#include "corebase/env.h"
#include "corebase/error.h"
#include "modelstore/color.h"
#include "modelstore/part.h"
#include "modelstore/unit.h"
#include "qdutilsint/display/DisplayUI_MeasureDisplay.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

using namespace QDS::DisplayUI;
using QDS::Math::Point3;
using QDS::Math::Vector3;
using testing::ElementsAre;

namespace {

// Draws rulers and protractors into the work view, reads back the primitives that came of it and
// compares labels, tic counts and outlines with expected ones. The draw helpers fix what the tests
// don't vary, such as directions and radius, and hand over to take_picture, which empties the
// shared picture while sorting it. A work view must exist before anything is drawn, so the fixture
// opens a part first. The settings tests at the end draw nothing: they change the stored display
// settings and look at undo and refusal.
const Vector3 x{1, 0, 0}, y{0, 1, 0};
constexpr double degree = std::numbers::pi / 180;

tag_t unit(const char* name) { return QDS::Part::Unit::AskObject(QDS::Part::Unit::GetType(name))->tag(); }

struct Drawn {
    std::vector<std::string> labels;
    // Counts tics without a label; how many have one shows in labels.
    int minor = 0;
    std::vector<std::vector<Point3>> areas;
};
// Takes the picture and leaves an empty one behind, so that two drawings in one test don't add up.
// The order of labels is the order in which they were drawn, and the tests rely on it.
Drawn take_picture() {
    Drawn drawn;
    // Lines carry a colour index, so the colour from the default settings has to be turned into
    // its closest index before the two can be compared.
    const int tic_colour = UICO_ask_closest_color(0, MeasureDisplay::Settings_s().tic_colour, 1);
    for (const DSS_primitive_s& one : std::exchange(DSS_ask_picture(), {})) {
        if (one.kind == DSS_primitive_s::text) drawn.labels.push_back(one.label);
        if (one.kind == DSS_primitive_s::area) drawn.areas.push_back(one.points);
        // The condition adds 0 or 1. A line in another colour or of width 0 isn't counted as a
        // minor tic.
        drawn.minor += one.kind == DSS_primitive_s::line && one.style.colour == tic_colour && one.style.width;
    }
    return drawn;
}

Drawn draw_ruler(double length, const MeasureDisplay::RulerDrawOptions_s& options, const char* label_unit = "mm",
                 const Vector3& up = y) {
    MeasureDisplay::DrawRuler(length, options, {}, {}, x, up, unit("mm"), unit(label_unit), DSS_VIEW_ask_work_view());
    return take_picture();
}
// The sweep is in radians and starts at x; the far side is given as a direction, so half a turn
// ends at -x.
Drawn draw_protractor(double sweep, const MeasureDisplay::ProtractorDrawOptions_s& options) {
    const Vector3 end{std::cos(sweep), std::sin(sweep), 0};
    MeasureDisplay::DrawProtractor(50, options, {}, {}, x, end, DSS_VIEW_ask_work_view());
    return take_picture();
}

class Ruler : public testing::Test {
protected:
    Ruler() { CONTEXT_set_root_part(PART_create("seen", "", PART_metric)); }  // views belong to a part
};

TEST_F(Ruler, Tics) {
    // With the defaults a length of 25 has tics at 0 to 25, which are 26; three of them are
    // labelled, and 23 remain. A spacing of 0, or one longer than the ruler, leaves the labelled
    // tic at zero and one other. A length of 3 - 5e-11 still gets its tic at 3, while 1e-11 draws
    // nothing. A major interval of 0 makes all five tics of length 4 minor. Formats that aren't
    // one plain number fall back to two decimals.
    const struct {
        double length;
        MeasureDisplay::RulerDrawOptions_s options;
        std::vector<std::string> labels;
        int minor;
    } cases[] = {
        {25, {}, {"0.00", "10.00", "20.00"}, 23},
        {25, {.spacing = 0}, {"0.00"}, 1},
        {25, {.spacing = 40}, {"0.00"}, 1},
        {3 - 5e-11, {.label_format = "%2.0f", .major_interval = 1}, {" 0", " 1", " 2", " 3"}, 0},
        {4, {.major_interval = 0}, {}, 5},
        {4, {.labels = false}, {}, 4},
        {1, {.label_format = "%s%s%n", .major_interval = 1}, {"0.00", "1.00"}, 0},
        {1, {.label_format = "%999999f", .major_interval = 1}, {"0.00", "1.00"}, 0},
        {1, {.label_format = "%.1f%%", .major_interval = 1}, {"0.0%", "1.0%"}, 0},
        {1e-11, {}, {}, 0},
    };
    for (const auto& [length, options, labels, minor] : cases) {
        const Drawn drawn = draw_ruler(length, options);
        EXPECT_EQ(drawn.labels, labels) << length;
        EXPECT_EQ(drawn.minor, minor) << length;
    }
    // Length and spacing are in mm, but the labels are in inches: 50.8 / 25.4 = 2, so the last tic
    // falls right on the end and must be there.
    EXPECT_THAT(draw_ruler(50.8, {.spacing = 25.4, .major_interval = 1}, "in").labels,
                ElementsAre("0.00", "1.00", "2.00"));
}

TEST_F(Ruler, KeepsItsHeightOnTheScreenAndHangsBelowWhatIsMeasured) {
    // Reads the last corner of the first area. Its y is the depth of the ruler's body, as the
    // ruler itself runs along x at y = 0.
    const auto height = [](const Vector3& up) {
        return draw_ruler(25, {.labels = false}, "mm", up).areas.at(0).back().y;
    };
    EXPECT_NEAR(height(y), -5, 1e-12);
    EXPECT_NEAR(height(-y), -5, 1e-12);
    // At twice the scale half the depth in the model, 2.5, covers the same 5 on the screen.
    DSS_VIEW_change(DSS_VIEW_ask_work_view(), {.scale = 2});
    EXPECT_NEAR(height(y), -2.5, 1e-12);
}

using Protractor = Ruler;

TEST_F(Protractor, Tics) {
    const Drawn drawn = draw_protractor(90 * degree, {.label_format = "%.0f"});
    EXPECT_THAT(drawn.labels, ElementsAre("0", "10", "20", "30", "40", "50", "60", "70", "80", "90"));
    // One tic for each degree from 0 to 90 makes 91, less the ten labelled ones.
    EXPECT_EQ(drawn.minor, 81);
    EXPECT_EQ(drawn.areas.size(), 1u);
    // The sweep is shorter than one step, yet its end gets a tic and a label with its own value,
    // 0.40 and not 1.00.
    EXPECT_THAT(draw_protractor(0.4 * degree, {.major_interval = 1}).labels, ElementsAre("0.00", "0.40"));
    EXPECT_TRUE(draw_protractor(0, {}).areas.empty());
    EXPECT_EQ(draw_protractor(std::numbers::pi, {}).labels.back(), "180.00");
    // Switched on last, since the areas expected above are drawn only while it is off.
    MDPCOM_set_MDPPLT(true);
    EXPECT_TRUE(draw_protractor(90 * degree, {}).areas.empty());  // a plotter draws its rim alone
}

TEST(MeasureSettings, ChangeOnlyInDebugModeAndCanBeUndone) {
    using Type = MeasureDisplay::MeasurementType_e;
    // Without this variable SetDisplaySettings throws, as the next test expects.
    ENV_set_variable("QDII_DISPLAY_DEBUG", "1");
    const auto translucency = [](int type) {
        MeasureDisplay::Settings_s settings;
        MeasureDisplay::GetDisplaySettings(Type(type), settings);
        return settings.translucency;
    };
    // The mark comes before the change, so undoing to it brings back 75.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Settings");
    // Settings given under the value 2 show up under 0, while 1 keeps its 75.
    MeasureDisplay::SetDisplaySettings(Type(2), {.translucency = 30});
    EXPECT_EQ(translucency(0), 30);
    EXPECT_EQ(translucency(1), 75);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(translucency(0), 75);
}
TEST(MeasureSettings, AreRefusedOtherwise) {
    EXPECT_THROW(MeasureDisplay::SetDisplaySettings(MeasureDisplay::Angle, {}), QDS::Error::Exception);
    EXPECT_THROW(MeasureDisplay::ResetDisplaySettings(), QDS::Error::Exception);
}

}  // namespace
