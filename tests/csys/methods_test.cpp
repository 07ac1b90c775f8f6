// Every method through the dialog: what it gives, that it follows, and that editing or cancelling changes nothing.
#include <filesystem>

#include "application/links/dialog_links.h"
#include "corebase/cfi.h"
#include "groupwork/copy.h"
#include "modelstore/exp.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/blocks/specify.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/links/link_manager.h"
#include "spacework/xform_methods.h"
#include "tests/csys/scene.h"
#include "undoledger/undo.h"
#include "undoledger/undo_marks.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/sel_scope.h"

using namespace QDS;

namespace {

// One way through the dialog and what must come of it. The steps are played after the type is set,
// and the result is in the scene's own coordinates, which the tests carry over into the work part.
// An Inferred row names in edited_as the method that its picks lead to, since that is the type
// shown when the system is opened again.
struct Row {
    const char* type;
    std::vector<std::string> steps;  // "@" stands before the names of objects
    Transform result = target;
    const char* edited_as = nullptr;  // unless it is the type
};

// Base has the axes Y, -X, Z. A quarter turn about Z makes them -X, -Y, Z, which is half a turn
// from the absolute ones.
constexpr Transform half_turn_at(const Point3& origin) { return {origin, {-X, -Y, Z}}; }

// The offset rows start from base at (10, 20, 0). By default the offsets run along base's own
// axes: 2+3 along Y and 30 along Z lead to (10, 25, 30), whatever the angle. With Rotate First
// they run along the turned axes, so 5 along -X leads to (5, 20, 0).
const Row rows[] = {
    {"Dynamic", {"set From Selected CSYS", "pick @base", "set Z 30"}},
    {"Origin, X-point, Y-point", {"pick @o", "pick @onx", "pick @ony"}},
    {"X-axis, Y-axis", {"pick @lx", "pick @ly"}},
    {"X-axis, Y-axis, Origin", {"pick @above", "pick @lx", "pick @ly"}, {{10, 20, 37}, target.axes}},
    {"Z-axis, X-axis, Origin",
     {"pick @o", "pick @slant", "pick @lx"},
     {{10, 20, 30}, {Y, {-M_SQRT1_2, 0, -M_SQRT1_2}, {-M_SQRT1_2, 0, M_SQRT1_2}}}},
    {"Z-axis, Y-axis, Origin", {"pick @o", "pick @lz", "pick @slant"}},
    {"Z-axis, X-point", {"pick @lz", "pick @onx"}},
    {"CSYS of Object", {"pick @ring"}},
    {"CSYS of Object", {"pick @base"}, {{10, 20, 0}, target.axes}},
    {"Point, Perpendicular Curve", {"pick @lz", "pick @onx"}},
    {"Point, Perpendicular Curve", {"pick @ring", "pick @behind"}, {{10, 12, 30}, {-Y, -Z, X}}},
    {"Plane and Vector", {"pick @pz", "pick @slant"}, {{10, 20, 30}, {Z, -X, -Y}}},
    {"Plane, X-axis, Point", {"pick @pz", "pick @lx", "pick @above"}},
    {"Plane, X-axis, Point",
     {"pick @pz", "pick @lx", "pick @above", "set Reverse Normal on"},
     {{10, 20, 30}, {Y, X, -Z}}},
    {"Plane, Y-axis, Point", {"pick @pz", "pick @slant", "pick @above"}},
    {"Three Planes", {"pick @px", "pick @py", "pick @pz"}},
    {"Offset CSYS",
     {"pick @base", "set X Offset 2+3", "set Z Offset 30", "set Angle Z 90"},
     half_turn_at({10, 25, 30})},
    {"Offset CSYS",
     {"pick @base", "set Order Rotate First", "set X Offset 5", "set Angle Z 90"},
     half_turn_at({5, 20, 0})},
    {"Offset CSYS", {"set Offset by Point on", "pick @base", "pick @o", "set Angle Z 90"}, half_turn_at({10, 20, 30})},
    {"Offset CSYS",
     {"pick @base", "set Order Rotate First", "set Angle Z 90", "set Offset by Point on", "pick @onx",
      "set Offset by Point off"},
     half_turn_at({10, 25, 30})},
    {"PQR", {"set Q on Z", "set R towards Y", "pick @o", "pick @above", "pick @onx"}, {{10, 20, 30}, {}}},
    {"Euler/Tait-Bryan Angles",
     {"set From Selected CSYS", "pick @base", "pick @o", "set Sequence XZY", "set Angle 2 90"},
     half_turn_at({10, 20, 30})},
    {"Inferred", {"pick @o", "pick @onx", "pick @ony"}, target, "Origin, X-point, Y-point"},
    {"Inferred", {"pick @lx", "pick @ly"}, target, "X-axis, Y-axis"},
    {"Inferred", {"pick @lx", "pick @ly", "pick @above"}, {{10, 20, 37}, target.axes}, "X-axis, Y-axis, Origin"},
    {"Inferred", {"pick @px", "pick @py", "pick @pz"}, target, "Three Planes"},
    {"Inferred", {"pick @onx", "pick @lz"}, target, "Point, Perpendicular Curve"},
    {"Inferred", {"pick @ring"}, target, "CSYS of Object"},
    {"Inferred", {"pick @base"}, {{10, 20, 0}, target.axes}, "CSYS of Object"}};

// The order counts: from component on the settings are assemblies, which the fixture finds out
// with a >=.
enum Setting { own_part, inch_part, component, other_component, work_component };  // the last in inches, too

// A place takes a point to its origin plus the point's coordinates along its axes. So (1, 2, 3)
// goes to (103, 1, 2) by placed, to (2, 49, 3) by work_placed and to (3, 5, 4) by moved.
constexpr Transform placed{{100, 0, 0}, {Y, Z, X}}, work_placed{{0, 50, 0}, {-Y, X, Z}}, moved{{1, 2, 3}, {Z, X, Y}};

class Methods : public testing::TestWithParam<Setting> {
protected:
    // In an assembly the scene's part and a second part hang below top, each at a place of its
    // own. The work part is top for component, the second part for other_component and the scene's
    // part for work_component.
    Methods() {
        DLOG_register_ui_component();
        wcs = {{5, 6, 7}, {Z, X, Y}};
        if (!in_assembly) return;
        const tag_t top = work = PART_create("top", "", PART_metric), other = PART_create("other", "", PART_metric);
        tag_t unused;
        EXPECT_EQ(OCC_add_instance(top, scene.part, placed, "", &instance), 0);
        EXPECT_EQ(OCC_add_instance(top, other, work_placed, "", &unused), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        CONTEXT_set_root_part(top);
        if (setting != component) CONTEXT_set_work_part(work = setting == work_component ? scene.part : other);
    }

    // Turns a place of the scene's part in top into one in the work part. In top itself it holds
    // as it is. For the second part that part's own place is undone: the origin (100, 0, 0) of
    // placed becomes (50, 100, 0). When the scene's part is the work part, the identity remains.
    Transform into_work_part(const Transform& scene_placed) const {
        return setting == component         ? scene_placed
               : setting == other_component ? work_placed.inverse()(scene_placed)
                                            : Transform();
    }
    // Answers where the scene's own places then are in the work part.
    Transform move_parents() const {
        // Within the scene's part the objects themselves have to move. Seen from another part it
        // is enough to move the occurrence.
        if (work == scene.part) {
            scene.move_all(moved);
            return moved;
        }
        OCC_set_place(instance, moved);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return into_work_part(moved);
    }

    // Plays the words in one dialog and answers what the constructor hands back; with edited null
    // a new system is made. first goes before the words, so that an edit can look at the dialog as
    // it opens. The point options, the links and the scripted user must live until the call is
    // over.
    tag_t run(
        std::vector<std::string> words, tag_t edited = NULL_TAG, UI_script::Step first = [] {}) const {
        UI_script::Act act{dialog, {first}};
        for (std::string& step : words) {
            // In an assembly a name needs its part in front, so "pick @o" becomes "pick GEO: o".
            // Only the first @ of a step is replaced.
            if (const auto at = step.find('@'); at != step.npos) step.replace(at, 1, in_assembly ? "GEO: " : "");
            act.steps.emplace_back(step.c_str());
        }
        UI_XFORM_options_s options;
        UI_XFORM_init_options(&options);
        options.csys = edited;
        options.associativity = associativity;
        options.keep_smart_csys = options.csys_selectable = true;
        UI_POINT_options_s points;
        UI_POINT_init_options(&points);
        points.method = UI_POINT_EXISTING_PT;
        points.use_component_part = true;
        options.point_options = &points;
        options.interpart_selection = UI_XFORM_interpart_as_toggled;
        SEL_set_associative_interpart_toggle(true);
        const DialogLinks links;
        UI::Comp::LinkSelectionManager* manager = UI::Comp::GetLinkSelectionManager(nullptr);
        // The script has no answer to a message about links, so none may come up.
        manager->SetDontDisplayLinkCreationMessage(true);
        manager->SetPreventDuplicateLinks(true);
        const UI_script user{act};
        const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
        int response = 0;
        return UI_XFORM_construct(&options, &response);
    }
    static std::vector<std::string> story(const Row& row, const char* end) {
        std::vector<std::string> words{std::string("set Type ") + row.type};
        words.insert(words.end(), row.steps.begin(), row.steps.end());
        words.push_back(end);
        return words;
    }

    // The members are initialised in this order: the scene takes its units from setting, and work
    // takes its part from the scene. Changing the order would read a member before it is set.
    const Setting setting = GetParam();
    const bool in_assembly = setting >= component;
    Scene scene{setting == inch_part || setting == work_component ? PART_english : PART_metric};
    tag_t work = scene.part, instance = NULL_TAG;
    int associativity = UI_XFORM_associative;
};

TEST_P(Methods, GiveWhatTheyShouldAndFollowAndAreEditedWithoutChange) {
    DSS_view_s view = DSS_VIEW_ask(DSS_VIEW_ask_work_view());  // so that no line is seen as its end
    ASSERT_TRUE(MTX3_init(view.axes, {1, 2, 0}, {-2, 1, 3}) && DSS_VIEW_change(DSS_VIEW_ask_work_view(), view));
    for (const Row& row : rows) {
        SCOPED_TRACE(testing::PrintToString(story(row, "")));
        // The row ends with its parents moved, and the next one counts on their first places
        // again, so each row has a trial of its own.
        const UNDO_change trial("");
        const tag_t csys = run(story(row, "press OK"));
        ASSERT_EQ(PART_ask_part_of_object(csys), work);
        SO_set_internal(csys, false);
        EXPECT_THAT(v6062(csys), IsAt(into_work_part(placed)(row.result)));

        const std::size_t objects = Scene::count_objects(work);
        const std::vector<tag_t> parents = SO_ask_parents(CSYSTEM_ask_xform(csys));
        const std::string type = row.edited_as ? row.edited_as : row.type;
        // Opened and confirmed without a change, the dialog must show the type and hand back the
        // same object. Besides the number of objects the parents are compared, as a count alone
        // would miss parents that were replaced by new ones.
        EXPECT_EQ(run({"press OK"}, csys, shows("[" + type + "]")), csys);
        EXPECT_THAT(v6062(csys), IsAt(into_work_part(placed)(row.result))) << "after the edit";
        EXPECT_EQ(Scene::count_objects(work), objects);
        EXPECT_EQ(SO_ask_parents(CSYSTEM_ask_xform(csys)), parents) << "nothing was made anew";

        const Transform now = move_parents();
        EXPECT_THAT(v6062(csys), IsAt(now(row.result))) << "after its parents have moved";
    }
}

TEST_P(Methods, CancelLeavesNothingAtAnyStep) {
    const std::size_t objects = Scene::count_objects(work);
    // Works on a copy of the row and drops steps from its end: three steps are cancelled after
    // three, after two and after one.
    for (Row row : rows)
        for (; !row.steps.empty(); row.steps.pop_back()) {
            EXPECT_EQ(run(story(row, "press Cancel")), NULL_TAG);
            ASSERT_EQ(Scene::count_objects(work), objects) << testing::PrintToString(story(row, ""));
        }
}

TEST_P(Methods, WithoutObjectsLandWhereTheUserSeesThem) {
    DSS_view_s view = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    view.axes = {-X, Z, Y};
    view.centre = {7, 8, 9};
    ASSERT_TRUE(DSS_VIEW_change(DSS_VIEW_ask_work_view(), view));
    // The user types 4 in the units of the work part and sees places in those of the root. These
    // differ only for the inch part below the metric top, where 4 appears as 101.6; in the inch
    // part by itself it stays 4.
    const double four = setting == work_component ? 4 * 25.4 : 4;
    // The WCS has its X along absolute Z and its Y along absolute X. Where four is 4, "set X 4"
    // from the WCS lifts 7 to 11, and a Y offset of 4 takes 5 to 9.
    const Row unparented[] = {{"Absolute CSYS", {}, {}},
                              {"CSYS of Current View", {}, {view.centre, view.axes}},
                              {"Dynamic", {"set Y 4"}, {{0, four, 0}}},
                              {"Dynamic", {"set From WCS", "set X 4"}, {{5, 6, 7 + four}, wcs.axes}},
                              {"Offset CSYS", {"set From WCS", "set Y Offset 4"}, {{5 + four, 6, 7}, wcs.axes}},
                              {"Offset CSYS", {"set From Absolute", "set Angle X 90"}, {{}, {X, Z, -Y}}}};
    for (const Row& row : unparented) {
        SCOPED_TRACE(testing::PrintToString(story(row, "")));
        const tag_t csys = run(story(row, "press OK"));
        EXPECT_THAT(UI_XFORM__ask_seen_place(csys), IsAt(row.result));
        run({"press OK"}, csys, shows("At " + UI_write_point(row.result.origin)));
        EXPECT_THAT(UI_XFORM__ask_seen_place(csys), IsAt(row.result)) << "after the edit";
    }
}

TEST_P(Methods, CoordinatesOnlyKeepNoTieToAnotherPart) {
    associativity = UI_XFORM_coordinates_only;
    const tag_t csys = run({"set Type CSYS of Object", "pick @ring", "press OK"});
    EXPECT_THAT(v6062(csys), IsAt(into_work_part(placed)(target)));
    if (setting != other_component) return;
    move_parents();
    // The same place is expected as before the neighbour moved, since no tie is left that could
    // follow it.
    EXPECT_THAT(v6062(csys), IsAt(into_work_part(placed)(target)));
}

INSTANTIATE_TEST_SUITE_P(Csys, Methods,
                         testing::Values(own_part, inch_part, component, other_component, work_component));

// ---- Off the main path ----
class CsysDialog : public Scene, public testing::Test {
protected:
    CsysDialog() {
        DLOG_register_ui_component();
        UI_XFORM_init_options(&options);
    }
    // The options and the response outlast the call, so what one run leaves in them is there for
    // the next. With options.csys set, a run edits that system instead of making one.
    tag_t run(std::initializer_list<UI_script::Act> acts) {
        const UI_script user(acts);
        return UI_XFORM_construct(&options, &response);
    }
    // Puts a system 8 above base, by gap * 2 with gap at 4, and leaves it in options.csys for the
    // next run to edit.
    tag_t make_offset() {
        EXP_create(part, "gap", "4");
        const tag_t csys = run({{dialog, {"set Type Offset CSYS", "pick base", "set Z Offset gap * 2", "press OK"}}});
        SO_set_internal(csys, false);
        return options.csys = csys;
    }

    UI_XFORM_options_s options;
    int response = 0;
};

TEST_F(CsysDialog, OkHandsBackThePlaceAndACopyThatStillFollows) {
    const tag_t csys = run({{dialog, {shows("[Dynamic]"), "set Type Three Planes", "pick px py pz", "press OK"}}});
    EXPECT_EQ(response, MT_OK);
    EXPECT_EQ(options.method, UI_XFORM_METHOD_ThreePlanes);
    EXPECT_THAT((Transform{options.origin, {options.x_axis, options.y_axis}}), IsAt(target));
    EXPECT_EQ(options.filter_data, nullptr);
    EXPECT_EQ(options.point_options, nullptr);
    // There are two systems after OK: the internal one handed back and the one in last_csys.
    // Moving the parents removes the second, while the first follows them.
    EXPECT_NE(csys, options.last_csys);
    EXPECT_TRUE(SO_IsSoInternal(csys));
    move_all(moved);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(options.last_csys));
    EXPECT_THAT(v6062(csys), IsAt(moved(target)));
}

TEST_F(CsysDialog, OkSaysWhatIsMissingAndCancelKeepsTheOptions) {
    // Clear takes back the last pick, so the third plane is missing. OK doesn't end the dialog
    // then, not even when pressed again, and Cancel has to.
    EXPECT_EQ(run({{dialog, {"set Type Three Planes", "pick px py pz", "press Clear", "press OK"}},
                   {dialog, {shows("Specify: Third Plane"), "press OK", "press Cancel"}}}),
              NULL_TAG);
    EXPECT_EQ(response, MT_CANCEL);
    EXPECT_EQ(options.method, UI_XFORM_METHOD_Inferred);
    EXPECT_EQ(options.origin, Point3());
}

TEST_F(CsysDialog, FormulasComeBackAndACancelledEditChangesNothing) {
    const tag_t csys = make_offset();
    // Cancelling an edit hands back the edited system and not null. The offset is still gap * 2
    // and not the 1 typed in, so gap at 10 lifts it to 20.
    EXPECT_EQ(run({{dialog, {shows("Z Offset: gap * 2"), "set Z Offset 1", "press Cancel"}}}), csys);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "gap"), "10"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(v6062(csys), IsAt({10, 20, 20}, Y, -X));
}

TEST_F(CsysDialog, AnotherMethodKeepsTheObjectAndDropsItsFormulas) {
    const tag_t csys = make_offset();
    // The object keeps its tag while its definition changes. Of the expressions only gap is left,
    // as those of the offset go with it, and without Associative the ring may move and the system
    // stays.
    EXPECT_EQ(run({{dialog, {"set Type CSYS of Object", "pick ring", "set Associative off", "press OK"}}}), csys);
    EXPECT_THAT(EXP_ask_sorted_exps(part), testing::SizeIs(1));
    move_all(moved);
    EXPECT_THAT(v6062(csys), IsAt(target));
}

TEST_F(CsysDialog, ALookAtAnotherTypeLeavesItsFormulasAndWhatElseWasChosen) {
    const tag_t csys = make_offset();
    // Going to Dynamic and back must bring the formula again and leave Associative off. Confirmed
    // like this, the system no longer follows gap and stays at 8 when gap becomes 10.
    run({{dialog,
          {"set Associative off", "set Type Dynamic", "set Type Offset CSYS", shows("Z Offset: gap * 2"),
           shows("[ ] Associative"), "press OK"}}});
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "gap"), "10"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(v6062(csys), IsAt({10, 20, 8}, Y, -X));
}

TEST_F(CsysDialog, OneWithNothingToFollowFollowsByAnotherTypeOrReference) {
    const auto make = [&](const char* type, const char* pick) {
        // Cleared first, or the run would edit the system of the run before instead of making a
        // new one.
        options.csys = NULL_TAG;
        const tag_t csys = run({{dialog, {type, pick, "press OK"}}});
        SO_set_internal(csys, false);
        return csys;
    };
    const tag_t absolute = make("set Type Absolute CSYS", "show"),
                orphan = make("set Type CSYS of Object", "pick ring"),
                other_orphan = make("set Type CSYS of Object", "pick ring");
    UPDATE_log_entity_to_delete(objects["ring"]);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The ring is deleted, so the scene must forget it before move_all goes over the objects.
    objects.erase("ring");
    // Neither has anything to follow, so Associative is shown off. Choosing a type that stands on
    // picked objects turns it on by itself, and both then follow the three planes.
    for (const tag_t csys : {absolute, orphan}) {
        options.csys = csys;
        run({{dialog,
              {shows("[ ] Associative"), "set Type Three Planes", shows("[x] Associative"), "pick px py pz",
               "press OK"}}});
    }
    options.csys = other_orphan;
    // Here a reference does it: base at (10, 20, 0) and 30 along Z give the same place as the
    // planes, and base moves with them.
    run({{dialog, {shows("[ ] Associative"), "set From Selected CSYS", "pick base", "set Z 30", "press OK"}}});
    move_all(moved);
    for (const tag_t csys : {absolute, orphan, other_orphan}) EXPECT_THAT(v6062(csys), IsAt(moved(target)));
}

TEST_F(CsysDialog, AnOffsetFromTheWcsKeepsItsPlaceAndNoFormula) {
    EXP_create(part, "gap", "4");
    // Nothing follows the WCS, so the formula gives way to its value 4 and Associative goes off,
    // until From Absolute brings it back on. What is made in the end has a plain transform, and
    // gap stays the only expression.
    const tag_t csys =
        run({{dialog,
              {"set Type Offset CSYS", "set From WCS", "set X Offset gap", shows("X Offset: 4"),
               shows("[ ] Associative"), "set From Absolute", shows("[x] Associative"), "set From WCS", "press OK"}}});
    EXPECT_THAT(v6062(csys), IsAt({4, 0, 0}, X, Y));
    EXPECT_FALSE(SO_is_so(CSYSTEM_ask_xform(csys)));
    EXPECT_THAT(EXP_ask_sorted_exps(part), testing::SizeIs(1));
}

TEST_F(CsysDialog, BothEndsOfALineCanBeItsPoints) {
    // The line serves twice, as each pick at an end gives that end as a point. X runs from (10,
    // -40, 30) to (10, 10, 30), which is Y, and the point above turns the second axis to Z.
    const tag_t csys =
        run({{dialog, {"set Type Inferred", "pick lx at 10,-40,30", "pick lx at 10,10,30", "pick above", "press OK"}}});
    EXPECT_THAT(v6062(csys), IsAt({10, -40, 30}, Y, Z));
}

TEST_F(CsysDialog, AnotherPointMethodForgetsTheFirstCurveOfAnIntersection) {
    // The intersection still waits for its second curve when the method changes. If lx were kept
    // as the first, the pick at its end could be taken for the second and not for the origin.
    run({{dialog,
          {"set Type Origin, X-point, Y-point", "set Point Method Intersection Point", "pick lx",
           "set Point Method End Point", "pick lx at 10,-40,30", shows("Given: Origin"), "press Cancel"}}});
}

TEST_F(CsysDialog, ARefusedPointIsAskedForAgain) {
    const UI_script::Step asks(
        [] { EXPECT_THAT(MT_ask_prompt_area(), testing::HasSubstr("Specify the X-axis point")); });
    // The second o coincides with the origin and brings the message. After that, and after a
    // cancelled point dialog too, the step must still be the X-axis point.
    run({{dialog, {"set Type Origin, X-point, Y-point", "pick o", asks, "pick o"}},
         {"Message", {"press OK"}},
         {dialog, {asks, "press Point Dialog"}},
         {"Point", {"press Cancel"}},
         {dialog, {asks, "press Cancel"}}});
}

TEST_F(CsysDialog, OkAfterACancelledPointAndAnotherStepChangesNothing) {
    options.csys = run({{dialog, {"set Type Origin, X-point, Y-point", "pick o", "pick onx", "pick ony", "press OK"}}});
    SO_set_internal(options.csys, false);
    // Marks the state before the edit. Neither the cancelled point dialog nor the move to another
    // step counts as a change, so OK must leave nothing to undo.
    const UNDO_change edit("");
    run({{dialog, {"press Point Dialog"}},
         {"Point", {"press Cancel"}},
         {dialog, {"set Specify Y-axis Point", "press OK"}}});
    EXPECT_EQ(response, MT_OK);
    EXPECT_FALSE(UNDO_QD_has_changes(edit.mark()));
}

TEST_F(CsysDialog, ItCannotBePlacedFromWhatFollowsIt) {
    const tag_t first = make_offset();
    TAG_ask<RM_entity>(first)->SetName("first");
    options.csys = NULL_TAG;
    const tag_t second = run({{dialog, {"set Type Offset CSYS", "pick first", "press OK"}}});
    SO_set_internal(second, false);
    TAG_ask<RM_entity>(second)->SetName("second");
    options.csys = first;
    // second stands on first, so placing first on second would close a ring. OK is refused with a
    // message, and after Cancel first is still 8 above base.
    run({{dialog, {"pick second", "press OK", shows("depend on itself"), "press OK", "press Cancel"}}});
    EXPECT_THAT(v6062(first), IsAt({10, 20, 8}, Y, -X));
}

TEST_F(CsysDialog, WithoutItsParentItIsEditedAsDynamicWhereItLastWas) {
    options.csys = run({{dialog, {"set Type CSYS of Object", "pick ring", "press OK"}}});
    UPDATE_log_entity_to_delete(objects["ring"]);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(SO_is_out_of_date(options.csys));
    // OK alone keeps the old definition, and with it the state of being out of date. Only choosing
    // Dynamic outright gives the system a new definition, at the place where it last was.
    run({{dialog, {shows("[Dynamic]"), "press OK"}}});
    EXPECT_TRUE(SO_is_out_of_date(options.csys)) << "its parent may come back";
    run({{dialog, {"set Type Dynamic", "press OK"}}});
    EXPECT_FALSE(SO_is_out_of_date(options.csys));
    EXPECT_THAT(v6062(options.csys), IsAt(target));
}

// The assembly's file has the occurrence that it stands on for its sake alone.
TEST_F(CsysDialog, InAComponentItFollowsANeighbourAfterSavingAndOpening) {
    const tag_t neighbour = PART_create("neighbour", "", PART_metric), top = PART_create("top", "", PART_metric);
    RM_create_entity(neighbour, *QDS::Zelt::arc({{1, 2, 3}}, 8))->SetName("wheel");
    const std::string folder = CFI_ask_temporary_directory() + "/neighbours";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directory(folder);
    const tag_t parts[] = {neighbour, part, top};
    for (const tag_t one : parts) {
        const std::string name = OM_ask_user_name(one);
        TAG_ask<PART_part>(one)->SetFile(name.c_str(), folder + "/" + name + ".prt");
    }
    ASSERT_EQ(OCC_add_instance(top, part, {}), 0);
    ASSERT_EQ(OCC_add_instance(top, neighbour, {}), 0);
    CONTEXT_set_root_part(top);
    for (const tag_t one : parts) ASSERT_EQ(PART_save(one), 0);

    CONTEXT_set_work_part(part);
    SO_set_internal(run({{dialog, {"set Type CSYS of Object", "pick NEIGHBOUR: wheel", "press OK"}}}), false);
    // The system is in its own part but reaches the neighbour by way of top, so top is changed too
    // and has to be saved with it.
    EXPECT_TRUE(TAG_ask<PART_part>(top)->IsModified());
    ASSERT_EQ(PART_save(part), 0);
    ASSERT_EQ(PART_save(top), 0);
    run({{dialog, {"set Type Offset CSYS", "set From WCS", "press OK"}}});
    EXPECT_FALSE(PART_ask_modified(top));  // by what it shows of the reference
    for (const tag_t one : parts) PART_close(one);

    tag_t opened = NULL_TAG;
    ASSERT_EQ(PART_load(folder + "/top.prt", &opened, nullptr), 0);
    CONTEXT_set_root_part(opened);
    // The system on the wheel was the last entity when this part was saved. The one from the WCS
    // came after that and was closed unsaved, so back() finds the right one.
    const tag_t csys = RM_ask_entities_of_part(PART_ask_part_of_filename(folder + "/geo.prt")).back()->tag();
    ASSERT_EQ(RM_ask_entity_type(csys), RM_csys);
    EXPECT_FALSE(SO_is_out_of_date(CSYSTEM_ask_xform(csys)));
}

TEST_F(CsysDialog, APointAndThenACoordinateSystemMakeAnOffset) {
    const tag_t csys = run({{dialog, {"set Type Inferred", "pick onx", "pick base", "press OK"}}});
    EXPECT_THAT(v6062(csys), IsAt(Transform{{10, 25, 30}, target.axes}));
}

TEST_F(CsysDialog, ItFollowsAfterSavingAndOpening) {
    TAG_ask<RM_entity>(make_offset())->SetName("kept");
    const std::string file = CFI_ask_temporary_directory() + "/geo.prt";
    TAG_ask<PART_part>(part)->SetFile("geo", file);
    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    tag_t opened = NULL_TAG;
    ASSERT_EQ(PART_load(file, &opened, nullptr), 0);
    // With gap at 15 the offset is 30, which lifts the system from base to the target.
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(opened, "gap"), "15"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto entities = RM_ask_entities_of_part(opened);
    ASSERT_EQ(entities.back()->GetName(), "kept");
    EXPECT_THAT(v6062(entities.back()->tag()), IsAt(target));
}

TEST_F(CsysDialog, TheButtonOfABlockSelectsWhatTheConstructorMakes) {
    BLK_register_components();
    const BLK_block<BLK_SpecifyCsys> block;
    // What the first constructor made stays selected when the second is cancelled, so the host
    // still shows one system.
    const UI_script user{{"Host", {"press CSYS Constructor"}},
                         {dialog, {"pick ring", "press OK"}},
                         {"Host", {"press CSYS Constructor"}},
                         {dialog, {"pick base", "press Cancel"}},
                         {"Host", {shows("Specify CSYS (1)"), "press OK"}}};
    mtDialogExtended("", "Host", {block.item()});
    const std::vector<tag_t> selected = SEL_ask_tags_in_list(&BLK_ask_selection(block).selected);
    ASSERT_THAT(selected, testing::SizeIs(1));
    EXPECT_THAT(v6062(selected[0]), IsAt(target));
}

TEST_F(CsysDialog, CopiesOfACoordinateSystemAndOfAVectorKeepTheirKind) {
    const tag_t arrow = SO_make(TAG_ask<PART_part>(part), DIRR_value_s{{1, 0, 0}, X})->tag();
    // This doubles as it moves: base's origin goes to (1, 2, 3) + 2 * (20, 0, 10) = (41, 2, 23),
    // and the start of the arrow to (1, 2, 5). Directions are turned but not made longer.
    const Transform doubled{moved.origin, moved.axes, 2};
    ASSY_copy_options_s how;
    how.place = doubled;
    std::vector<tag_t> copies;
    ASSERT_EQ(ASSY_copy_objects({objects["base"], arrow}, PART_create("other", "", PART_metric), how, &copies), 0);
    EXPECT_THAT(v6062(copies.at(0)), IsAt({41, 2, 23}, X, -Z));
    EXPECT_EQ(DIRR_ask_value(copies.at(1)), (DIRR_value_s{{1, 2, 5}, Z}));
}

// From where the circle was picked, at (-10, 0, 0), the way to its foot leads over the gap.
TEST_F(CsysDialog, ItStaysAcrossACircleThatIsOpenedBesideIt) {
    const auto fixed = [&](const auto& value) {
        tag_t object = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, value, &object), 0);
        return object;
    };
    const tag_t circle = fixed(*Zelt::arc({}, 10)), above = fixed(Point3{3, 4, 20}), picked = fixed(Point3{-10, 0, 0});
    tag_t system = NULL_TAG;
    ASSERT_EQ(SO_create(part, XFORM_across_curve(above, picked, circle), SO_after_modeling, &system), 0);
    // The arc now runs from 2 radians to 1.2 beyond a full turn, which leaves a gap between 1.2
    // and 2. The foot of (3, 4, 20) is (6, 8, 0), at about 0.93 radians and still on the arc,
    // while the picked point is at pi. A search that went the short way and stopped at the arc's
    // end would miss it.
    SO_put(*TAG_ask<RM_entity>(circle), *Zelt::arc({}, 10, 2, 1.2 + 2 * std::numbers::pi));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_LT(VEC3_mag(XFORM_ask_value(system).origin - Point3{6, 8, 0}), 1e-6);
}

TEST_F(CsysDialog, InASimulationPartEachApplyHandsOverAPoint) {
    // Static, so that the callback can reach it without a capture.
    static std::vector<Point3> points;
    options.point_callback = [](UI_XFORM_frame_s* frame, tag_t point) {
        EXPECT_EQ(frame->options.callback_frame, frame);
        points.push_back(ES_ask_coordinates_of_point(point));
    };
    run({{dialog, {"set X 1", "press OK"}}});
    EXPECT_THAT(points, testing::IsEmpty());
    PART_facts(part).kind = PART_kind::fem;
    options.csys_types = UI_XFORM_cylindrical | UI_XFORM_spherical;
    // Apply hands over (2, 0, 0) and starts afresh. X is 0 again when Y is set, so the second
    // point is (0, 3, 0) and not (2, 3, 0).
    const tag_t csys = run({{dialog, {"set X 2", "press Apply", "set Y 3", "press OK"}}});
    EXPECT_THAT(points, testing::ElementsAre(Point3{2, 0, 0}, Point3{0, 3, 0}));
    EXPECT_EQ(RM_ask_entity_subtype(csys), RM_cylindrical);
}

}  // namespace
