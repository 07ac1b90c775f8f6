// The commands that take lengths and angles, in a metric part whose user prefers inches and radians.
#include "application/start.h"
#include "groupwork/copy.h"
#include "modelstore/unit_table.h"
#include "spacework/csystem.h"
#include "spacework/dirr.h"
#include "tests/point/constructor.h"
#include "tracer/em.h"

using namespace QDS::Part::Unit;

namespace {

// Runs each dialog command with scripted answers and then measures the geometry it produced, to
// show which numbers are converted from the user's preferred units and which stay in the part's
// own millimeters and degrees. Tests switch the preference partway through, so what is made before
// a switch serves as a reference or as an object with units of its own. Typed values follow the
// preference, while clicked places and coordinates read back from the part are in millimeters.
class PreferredUnits : public PointConstructor {
protected:
    using Steps = std::vector<UI_script::Step>;

    // Can be called again to switch units in the middle of a test. An omitted argument falls back
    // to inches or radians, not to the previous choice.
    void prefer(const char* length = "in", const char* angle = "Radian") const {
        SetDefaultTypeOverride(part, MEASURE_LENGTH, GetType(part, length));
        SetDefaultTypeOverride(part, MEASURE_ANGLE, GetType(part, angle));
    }
    // The script must be alive while the menu command runs, hence the named local. The result is
    // the last entity of the part, so it is the new object only if the command really created one
    // and appended it last.
    tag_t make(const char* command, const Steps& steps) {
        const UI_script user{{command, steps}};
        UI_do("menu \"" + std::string(command) + "\"");
        return RM_ask_entities_of_part(part).back()->tag();
    }
    // The title names both the dialog to answer and the entry under Edit. The final unpick keeps
    // the object from staying selected for the next command.
    static void edit(tag_t object, const char* title, const Steps& steps) {
        const UI_script user{{title, steps}};
        PSCM_tag_selected(object);
        UI_do("menu Edit " + std::string(title));
        UI_do("unpick");
    }
    static QDS::Math::Point3 place(tag_t point) { return ES_ask_coordinates_of_point(point); }

    const Session session;
};

TEST_F(PreferredUnits, APointIsTypedInThem) {
    prefer();
    EXPECT_THAT(place(make("Point", {"set X 1", "set Y 2", "press OK"})), IsAt(25.4, 50.8, 0));
    // A click is already in millimeters and must not be scaled by 25.4.
    EXPECT_THAT(place(make("Point", {"click 10,20,0", "press OK"})), IsAt(10, 20, 0));
    EXPECT_THAT(place(make("Point", {"click 10,20,0", "set Z 1", "set Associative off", "press OK"})),
                IsAt(10, 20, 25.4));
    // The hole's rim is centered at (20, 20, 12). One inch at a quarter turn adds 25.4 to Y,
    // giving 45.4.
    EXPECT_THAT(place(make("Point", {"pick Extrude(3) top / Hole(4) wall", "set Offset Cylindrical", "set Radius 1",
                                     "set Offset Angle 1.5707963267949", "press OK"})),
                IsAt(20, 45.4, 12));
}

TEST_F(PreferredUnits, SoIsAPlaceOnACurve) {
    const auto at_angle = [&](const char* step) {
        return place(
            make("Point", {"set Type Angle on Arc/Ellipse", "pick Extrude(3) top / Hole(4) wall", step, "press OK"}));
    };
    const auto along = [&](const char* step) {
        return place(make("Point", {"set Type Point on Curve/Edge", "set Location Arc Length",
                                    "pick Extrude(3) side 1 / top", step, "press OK"}));
    };
    // Both references must be taken before prefer(), while 90 means degrees and 25.4 means
    // millimeters.
    const auto on_rim = at_angle("set Angle 90"), on_edge = along("set Curve Length 25.4");
    prefer();
    EXPECT_THAT(at_angle("set Angle 1.5707963267949"), IsAt(on_rim.x, on_rim.y, on_rim.z));
    EXPECT_THAT(along("set Curve Length 1"), IsAt(on_edge.x, on_edge.y, on_edge.z));
}

TEST_F(PreferredUnits, SoAreAVectorOnACurveAndADynamicCoordinateSystem) {
    const auto along = [&](const char* step) {
        return DIRR_ask_point(
            make("Vector", {"set Type On Curve Vector", "pick Extrude(3) side 1 / top", step, "press OK"}));
    };
    const auto on_edge = along("set Curve Length 25.4");
    prefer();
    EXPECT_THAT(along("set Curve Length 1"), IsAt(on_edge.x, on_edge.y, on_edge.z));
    // The check runs as a step inside the open dialog, where the origin still reads in inches; the
    // finished system is then measured in millimeters.
    const tag_t csys = make("Coordinate System",
                            {"set Type Dynamic", "set X 1",
                             [] { EXPECT_THAT(say("show"), testing::HasSubstr("At (1, 0, 0) in,")); }, "press OK"});
    EXPECT_THAT(v6062(csys).origin, IsAt(25.4, 0, 0));
}

TEST_F(PreferredUnits, FieldsOfPlainNumbersTellThatTheyTakeThePartsOwn) {
    const auto shows = [](const char* text) {
        // The step runs after this lambda has returned, so the text pointer is captured by value.
        return UI_script::Step([text] { EXPECT_THAT(say("show"), testing::HasSubstr(text)); });
    };
    const auto drag = [&](const char* command, Steps steps, const char* distance, const char* angle) {
        for (const UI_script::Step& step :
             Steps{"pick arrow 1", shows(distance), "pick ball 1", shows(angle), "press OK"})
            steps.push_back(step);
        const UI_script user{{command, steps}};
        UI_do("menu \"" + std::string(command) + "\"");
    };
    drag("WCS Dynamics", {}, "Distance: 0", "Angle: 0");
    prefer();
    drag("WCS Dynamics", {}, "Distance (mm): 0", "Angle (degrees): 0");
    drag("Coordinate System", {"set Type Dynamic"}, "Distance (mm): 0", "Angle (degrees): 0");
    // Cancel creates nothing, so the tag returned by make() is ignored.
    make("Vector", {"set Type At Angle to XC", shows("Angle (degrees): 0"), "press Cancel"});
}

TEST_F(PreferredUnits, AnEditedPointKeepsTheUnitOfItsFormulas) {
    const tag_t metric = make("Point", {"set Reference Absolute - Work Part", "set X depth / 4 + 5", "press OK"});
    prefer();
    const tag_t english = make("Point", {"set Reference Absolute - Work Part", "set X 1", "press OK"});
    // The Y of 2 is read in the point's own millimeters despite the inch preference. X stays 15,
    // since depth is 40 and 40 / 4 + 5 = 15.
    edit(metric, "Point", {"set Y 2", "press OK"});
    EXPECT_THAT(place(metric), IsAt(15, 2, 0));
    // Editing in the point's unit must leave the user's preference as it was.
    EXPECT_EQ(GetDefaultType(part, MEASURE_LENGTH), GetType("in"));
    prefer("mm");
    edit(english, "Point", {"set Y 2", "press OK"});
    EXPECT_THAT(place(english), IsAt(25.4, 50.8, 0));
}

TEST_F(PreferredUnits, ACoordinateSystemIsOffsetAndTurnedInThemAndKeepsThem) {
    const tag_t absolute = make("Coordinate System", {"set Type Absolute CSYS", "press OK"});
    prefer();
    const std::string pick = "pick " + OM_ask_user_name(absolute);
    const tag_t csys = make("Coordinate System", {"set Type Offset CSYS", pick.c_str(), "set X Offset 1",
                                                  "set Angle Z 1.5707963267949", "press OK"});
    // The quarter turn takes (1, 0, 0) to (0, 1, 0), and the offset of one inch then adds 25.4 to
    // X.
    EXPECT_THAT(v6062(csys)(QDS::Math::Point3{1, 0, 0}), IsAt(25.4, 1, 0));
    prefer("m", "degrees");
    // Z is still taken in inches, so 2 gives 50.8 rather than 2000, and the stored angle is not
    // reread as degrees.
    edit(csys, "Coordinate System", {"set Z Offset 2", "press OK"});
    EXPECT_THAT(v6062(csys)(QDS::Math::Point3{1, 0, 0}), IsAt(25.4, 1, 50.8));
}

TEST_F(PreferredUnits, AnExpressionFieldOffersAndCompletesAUnitOfThePartsOwn) {
    ASSERT_EQ(CreateType(part, MEASURE_LENGTH, {"Pace", "pc2", "Two millimeters", 2}), 0);
    prefer();
    // Completion is checked on a half-typed formula, which is then replaced by a plain 7 with the
    // unit chosen separately. At 2 mm each, 7 pc2 puts the rim at Z 14.
    const UI_script user{{"Edit Parameters",
                          {"set height \"\"", "type height 7[p", "choose pc2",
                           [] { EXPECT_THAT(say("show"), testing::HasSubstr("7[pc2")); }, "set height 7",
                           "set height Unit pc2", "press OK"}}};
    UI_do("pick Extrude(3)");
    UI_do("menu Edit Parameters");
    EXPECT_THAT(em0210(find("Extrude(3) top / Hole(4) wall")), IsAt(20, 20, 14));
}

TEST_F(PreferredUnits, AHoleLiesWhereItWasPickedAndTakesAUnitOfThePartsOwnAlong) {
    ASSERT_EQ(CreateType(part, MEASURE_LENGTH, {"Pace", "pc2", "Two millimeters", 2}), 0);
    prefer("Pace");
    // The bare 2 takes the field's unit, so the diameter is 1 + 2 = 3 pc2, or 6 mm. The picked
    // place stays in millimeters.
    make("Hole", {"pick Extrude(3) top at 40,10,12", "set Diameter (pc2) 1[pc2] + 2", "press OK"});
    const std::string hole = OM_ask_user_name(FREC_ask_features_of_part(part).back()->tag());
    EXPECT_THAT(em0210(find("Extrude(3) top / " + hole + " wall")), IsAt(40, 10, 12));
    const auto value = [](tag_t in, const char* name) {
        return QDS::Formula::to_text(EXP_ask_value_of_exp_str(in, name, GetType("mm")));
    };
    EXPECT_EQ(value(part, "hole9_diameter"), "6");
    EXPECT_EQ(value(part, "hole9_depth"), "10");

    const tag_t other = PART_create("other", "other.prt", PART_metric);
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(part), other), 0);
    // The unit was created only in the first part, so this formula resolves only if copying
    // brought pc2 along: 6 + 2 = 8.
    EXPECT_EQ(value(other, "hole9_diameter + 1[pc2]"), "8");
}

}  // namespace
