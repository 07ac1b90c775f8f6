/*
 * Drives the graphics window through typed commands and checks what views, layouts, drawing sheets
 * and the selection hold afterwards. Many tests send a line with say, which changes the work view
 * or the one named after "in", and then ask for the view's state by its tag. The Gestures tests
 * first set the mask and filter of the fixture's selection, since these decide whether a name or a
 * box picks faces, bodies or components. Views belong to a part, so changing the root part changes
 * what the same questions answer.
 */
#include "viewkit/view.h"

#include "modelstore/layer_states.h"
#include "shapeops/ao.h"
#include "sheetwork/dwg.h"
#include "tests/parts/folder.h"
#include "tests/window/window.h"
#include "viewkit/dss_temp.h"
#include "viewkit/layout.h"
#include "viewkit/qd_reason.h"
#include "viewkit/shown.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/windows/layui.h"

using namespace testing;
using QDS::Math::Point3;

namespace {

using Views = Bracket;

// Putting another part in the window has to give a fresh view and an empty picture, and coming
// back has to bring the turned and zoomed view again. Point3() + axis makes a point of a
// direction, as IsAt compares points.
TEST_F(Views, EachPartHasItsOwn) {
    say("view front");
    say("zoom 2");
    DSS_TEMP_display_text("here", {});
    const DSS_view_s turned = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    EXPECT_THAT(Point3() + turned.axes.z, IsAt(0, -1, 0));
    CONTEXT_set_root_part(PART_create("lid", "", PART_english));
    EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), DSS_view_s());
    EXPECT_EQ(DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), 1), 1);
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
    CONTEXT_set_root_part(part);
    EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), turned);
}

TEST_F(Views, FittingFillsTheWindowAndTellsOfIt) {
    int fits = 0;
    const auto count = [](int, void*, void* client) -> void* { return &++*static_cast<int*>(client); };
    CALLBACK_add_function(QD_REASON_ask_reason_number(10), count, &fits);
    // Datums would widen what is fitted, so the body alone is left to see.
    for (const auto* datum : RM_ask_entities_of_part(part))
        if (datum->GetType() != RM_solid) TAG_ask<QDS::RM_entity>(datum->tag())->SetBlanked(true);
    say("view top");
    // The 80 units of the body's length take 640 pixels, 8 for one unit. Measured from the
    // window's middle, the corner is 40 and 20 units away, which gives 320 and 160.
    const Point3 corner = MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), {80, 40, 6});
    EXPECT_THAT(corner, IsAt(320, 160, 0));  // four fifths of 800 pixels
    EXPECT_EQ(fits, 1);
    // A refused command must leave the view as it is, which the exact comparison after the loop
    // shows.
    for (const char* words : {"zoom 0", "zoom -1", "zoom 1000000", "zoom x", "zoom 2 3", "view sideways", "window 7"})
        EXPECT_THAT(say(words), StartsWith("Refused")) << words;
    EXPECT_EQ(MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), {80, 40, 6}), corner);
}

// A point has no extent to derive a scale from, so either way of fitting has to leave the scale at
// 1.
TEST_F(Views, ASinglePointIsNotMagnified) {
    const tag_t dot = PART_create("dot", "", PART_metric);
    RM_create_entity(dot, *QDS::Zelt::point({1, 2, 3}));
    CONTEXT_set_root_part(dot);
    for (const bool exactly : {false, true}) {
        DSS_VIEW_keep_fitted(DSS_LYT_ask_views(), exactly);
        EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()).scale, 1);
    }
}

TEST_F(Views, AnEmptyPartIsShownFromItsOrigin) {
    CONTEXT_set_root_part(PART_create("empty", "", PART_metric));
    say("zoom 2 at 500,0,0");
    say("view fit");
    EXPECT_THAT(DSS_VIEW_ask(DSS_VIEW_ask_work_view()).centre, IsAt(0, 0, 0));
}

TEST_F(Views, AreZoomedFromWhatAPictureShowsAndStayLikeThat) {
    const tag_t growing = PART_create("growing", "", PART_metric);
    CONTEXT_set_root_part(growing);
    say("view top");
    say("zoom 1 at 0,0,0");  // where a view begins
    DSS_VIEW_keep_fitted(DSS_LYT_ask_views(), true);
    EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), DSS_view_s());
    // Fits the view again, after which it follows the model. No picture is asked for once the line
    // is added, so the zoom must first catch up with the fit: the middle of 0 to 1000 is 500.
    say("view top");
    RM_create_entity(growing, *QDS::Zelt::line({}, {1000, 0, 0}));
    say("zoom 2");
    EXPECT_THAT(DSS_VIEW_ask(DSS_VIEW_ask_work_view()).centre, IsAt(500, 0, 0));
}

TEST_F(Views, EachOneOfALayoutCanBeTurnedAndZoomed) {
    say("layout front right");
    const std::vector<tag_t> views = DSS_LYT_ask_views();
    const DSS_view_s work = DSS_VIEW_ask(views[0]), front = DSS_VIEW_ask(views[1]);
    say("view top in Right#1");
    say("zoom 2 at 1,2,3 in Right#1");
    EXPECT_EQ(DSS_VIEW_ask_3x3(views[2]), QDS::Math::Matrix3());
    EXPECT_THAT(DSS_VIEW_ask(views[2]).centre, IsAt(1, 2, 3));
    EXPECT_EQ(DSS_VIEW_ask(views[0]), work);
    EXPECT_EQ(DSS_VIEW_ask(views[1]), front);
    EXPECT_THAT(say("view top in Left"), StartsWith("Refused"));
    EXPECT_THAT(say("view model in Front#1"), StartsWith("Refused"));
}

TEST_F(Views, ADatumPlaneIsNeitherLargerThanItsPartNorLostBesideIt) {
    // Expected is the width beside a line of that length. Alone, the symbol is 24 wide in
    // millimetres or 1 in inches; beside something it is at least a tenth of the part, but not
    // more than the part itself. So 5 gives 5, 100 keeps 24, 20000 gives 2000, and 100 inches give
    // 10.
    const struct {
        PART_units_t units;
        double length, width;
    } cases[] = {{PART_metric, 5, 5}, {PART_metric, 100, 24}, {PART_metric, 20000, 2000}, {PART_english, 100, 10}};
    for (const auto& [units, length, width] : cases) {
        const tag_t own = PART_create(("long" + std::to_string(length)).c_str(), "", units);
        const auto* plane = RM_create_entity(own, *QDS::Zelt::datum_plane({}, {0, 0, 1}));
        const auto ask_width = [&] {
            const std::vector<Point3> corners = DSS_ask_datum_symbol(*plane);
            return VEC3_mag(corners.at(1) - corners.at(0));
        };
        EXPECT_NEAR(ask_width(), units == PART_english ? 1 : 24, 1e-9) << "alone";
        RM_create_entity(own, *QDS::Zelt::line({}, {length, 0, 0}));
        EXPECT_NEAR(ask_width(), width, 1e-3) << length;
    }
}

TEST_F(Views, UndoTakesBackLayoutsButNotTurning) {
    // Marked as saved, so that the check for a modified part below can tell whether a temporary
    // view and a changed layout count as editing.
    TAG_ask<PART_part>(part)->SetSaved(true);
    tag_t work, inset;
    {
        // Leaving the block undoes what was captured, as nothing keeps the change. The work view
        // is first asked for in here and must still outlive the undo.
        const UNDO_change capture("Preview", UNDO_hidden);
        work = DSS_VIEW_ask_work_view();  // the first that anybody asks for
        inset = VIEW_copy_view(work);
        EXPECT_EQ(OM_ask_user_name(inset), "Work#1");
        EXPECT_TRUE(LAYOUT_add_view_to_layout(DISPLAY_ask_current_layout(), inset, {6400, 32000, 6400, 32000}));
        say("view right");
        EXPECT_TRUE(DSS_VIEW_change_work_view(inset));
        EXPECT_EQ(DSS_VIEW_ask_work_view(), inset);
        EXPECT_FALSE(PART_ask_modified(part));
    }
    // The inset and the switch to it are gone, yet the work view still looks along x: turning
    // isn't taken back.
    EXPECT_THAT(DSS_LYT_ask_views(), ElementsAre(work));
    EXPECT_EQ(DSS_VIEW_ask_work_view(), work);
    EXPECT_THAT(Point3() + DSS_VIEW_ask_3x3(work).z, IsAt(1, 0, 0));
}

TEST_F(Views, ASecondWindowHasItsOwnViewAndIsUndoneOnRequest) {
    const tag_t first = DSS_VIEW_ask_work_view();
    const int mark = UNDO_QD_set_mark(UNDO_visible, "New Window");
    const tag_t second = VIEW_copy_view(first), layout = LAYOUT_create_layout({second}, "L1", false);
    const int window = LAYUI_create_gfx_window({.part = part});
    const DSS_UNDO_entry_s created{DSS_UNDO_window_created, NULL_TAG, window};
    DSS_UNDO_add_entry(&created);
    DSS_DVC_set_layout_for_device(window, layout);

    say("window 2");
    say("view front");
    EXPECT_EQ(say("window"), "  1 [bracket : 1] Work\n  2 [bracket : 2] Work#1 *\n");
    EXPECT_EQ(DSS_VIEW_ask(first), DSS_view_s());
    say("pick Extrude(3) top Extrude(3) bottom in Work");
    EXPECT_EQ(PSCM_find_next_in_list(0, nullptr)->view, first);

    UNDO_QD_set_mark(UNDO_visible, "Close");
    // Added before the window closes and with its layout, so that undoing brings back the same
    // window number with the second view in it.
    const DSS_UNDO_entry_s closing{DSS_UNDO_window_closing, layout, window};
    DSS_UNDO_add_entry(&closing);
    LAYUI_close_gfx_window(window);
    EXPECT_EQ(DSS_VIEW_ask_work_view(), first);
    EXPECT_EQ(DSS_VIEW_ask_active_vseq_of_tag(second), 0);
    UNDO_undo_latest();
    EXPECT_EQ(DSS_VIEW_ask_window_for_view(second), window);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1));
}

TEST_F(Gestures, MemberViewsPutTheModelOnTheirSheet) {
    const tag_t sheet = DWG_create_drawing(part, "Sheet 1", 297, 210);
    EXPECT_FALSE(DWG_create_drawing(part, "Sheet 1", 297, 210));
    EXPECT_FALSE(DWG_add_member_view(sheet, "Plan", {}, 0, {}));
    const tag_t plan = DWG_add_member_view(sheet, "Plan", {}, 2, {150, 100, 0});
    // The view's centre lies at 150,100 on the sheet at scale 2, so 10,5 beside it becomes 20,10
    // and lands on 170,110.
    const Point3 centre = DSS_VIEW_ask(plan).centre, aside = centre + QDS::Math::Vector3{10, 5, 0};
    EXPECT_THAT(MAP_model_point_to_drawing_view(plan, aside), IsAt(170, 110, 0));
    EXPECT_THAT(MAP_drawing_to_model(plan, {170, 110, 0}), IsAt(aside.x, aside.y, aside.z));

    say("view Sheet 1");
    EXPECT_EQ(DWG_ask_current_drawing(), sheet);
    EXPECT_THAT(DSS_LYT_ask_views(), ElementsAre(DWG_ask_drawing_view(sheet), plan));
    EXPECT_THAT(say("view top"), HasSubstr("can't be turned"));
    selection->mask = GIT_GCB_SINGLE_POSITION;
    say("click 3,4,5 in Plan");
    EXPECT_EQ(DISPLAY_ask_tag_of_active_vseq(heard.back().vseq), plan);
    EXPECT_THAT(last_place(), IsAt(3, 4, 5));

    // The member view goes with its sheet, and the window returns to the model.
    OM_delete_object(TAG_ask_pointer_of_tag(sheet));
    EXPECT_FALSE(DSS_LYT_is_drawing());
    EXPECT_FALSE(TAG_ask_pointer_of_tag(plan));
}

TEST_F(PartFolder, ViewsAndSheetsAreSavedButTemporaryOnesAreNot) {
    const tag_t part = create("lid");
    CONTEXT_set_root_part(part);
    const DSS_view_s sight{.axes = {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, .centre = {1, 2, 3}, .scale = 4};
    DSS_VIEW_change(DSS_VIEW_ask_work_view(), sight);
    // This copy is the temporary view that must not be saved; the count of ten below would notice
    // it.
    VIEW_copy_view(DSS_VIEW_ask_work_view());
    VIEW_create(part, "Mine", sight);
    const tag_t sheet = DWG_create_drawing(part, "Sheet 1", 297, 210);
    DWG_add_member_view(sheet, "Plan", {}, 2, {150, 100, 0});
    DWG_display_drawing(sheet);

    const tag_t again = reopen("lid");
    EXPECT_EQ(DSS_VIEW_ask(DWG_ask_views_of_drawing(DWG_ask_current_drawing()).at(0)).scale, 2);
    DWG_display_model();
    EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), sight);
    EXPECT_THAT(VIEW_ask_modeling_views_in_part(again), SizeIs(10));
    EXPECT_TRUE(ES_find_existing_view(again, "Mine"));
    EXPECT_FALSE(PART_ask_modified(again));
}

TEST_F(PartFolder, AFittedViewIsStillFittedAfterOpening) {
    // Asks anew each time, because the view from before reopen doesn't belong to the part opened
    // after it.
    const auto work_view = [] { return TAG_ask<VIEW_view>(DSS_VIEW_ask_work_view()); };
    for (const bool is_fitted : {true, false}) {
        const std::string name = is_fitted ? "fitted" : "zoomed";
        CONTEXT_set_root_part(create(name));
        say("view front");
        if (!is_fitted) say("zoom 2");
        reopen(name);
        EXPECT_EQ(work_view()->GetFraming(), is_fitted ? VIEW_fitted : VIEW_moved);
    }
}

// ---- What can be picked ----
TEST_F(Gestures, WhatIsNotShownCannotBePicked) {
    auto* body = TAG_ask<QDS::RM_entity>(ES_solid_ask_body(top));
    auto& erased = TAG_ask<VIEW_view>(DSS_VIEW_ask_work_view())->erased;
    body->SetLayer(2);
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { body->SetBlanked(true); }, "not shown"},
        {[&] { erased.add(body); }, "not shown"},
        {[&] { PART_set_layer_state(part, 2, LAYER_invisible); }, "not shown"},
        {[&] { PART_set_layer_state(part, 2, LAYER_visible); }, "not selectable"}};
    selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
    SEL_enable_all_faces(&selection->filter);
    for (const auto& [hide, reason] : cases) {
        // Undoes the hiding at the end of each round, so the cases don't add up and the last pick
        // finds the face again.
        const UNDO_change trial("Hide", UNDO_hidden);
        hide();
        EXPECT_THAT(say("pick Extrude(3) top"), HasSubstr(reason));
        EXPECT_THAT(say("pick box -99,-99,0 99,99,0"), HasSubstr("Nothing there"));
    }
    EXPECT_EQ(say("pick Extrude(3) top"), "Picked Extrude(3) top.\n");
}

TEST_F(Gestures, ABoxSaysWhatItLeavesOutWhereThatMatters) {
    selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
    selection->tells_of_left_out = true;
    SEL_enable_all_faces(&selection->filter);
    const tag_t hole = find("Hole(4) wall");
    bool wants_hole = false;
    // Accepts the hole's wall alone or everything but it, depending on wants_hole. SEL_refuse
    // leaves the reason that the answer quotes. One object left out is named; several are counted.
    selection->filter_procedure = [&](SEL_selected_object_s* object, auto*) {
        return (object->tag == hole) == wants_hole || SEL_refuse("it is of no use");
    };
    EXPECT_THAT(say("pick box -9,-9,0 99,99,0"), StartsWith("Left out: Hole(4) wall (it is of no use).\nPicked "));
    say("unpick");
    wants_hole = true;
    EXPECT_THAT(say("pick box -9,-9,0 99,99,0"), HasSubstr(" objects (it is of no use).\nPicked Hole(4) wall."));
}

TEST_F(Gestures, ABoxTakesWhatLiesWhollyInItAsItIsSeen) {
    selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
    SEL_enable_all_faces(&selection->filter);
    // Corners may come in either order. The hole's wall lies between 14 and 26 both ways.
    say("pick box 26,26,0 14,14,0");
    EXPECT_THAT(selected(), ElementsAre(find("Hole(4) wall")));
    say("view front");
    // Seen from the front, the top face is a line that fits between 11 and 13. The hole's wall is
    // still selected from before, as a pick adds to the list; the box that unpicks leaves it
    // there, since the wall isn't wholly inside.
    say("pick box -1,0,11 81,0,13");
    EXPECT_THAT(selected(), ElementsAre(find("Hole(4) wall"), top));
    say("unpick box -1,0,11 81,0,13");
    SEL_enable_all_bodies(&selection->filter);
    // Faces stay enabled, as the last pick below shows. A body that fits stands for its faces, so
    // they aren't listed beside it.
    say("pick box -1,0,-1 81,0,13");
    EXPECT_THAT(selected(), ElementsAre(find("Hole(4) wall"), ES_solid_ask_body(top)));
    say("unpick");
    say("view isometric");
    say("pick box -1,-1,-1 81,41,13");
    EXPECT_THAT(selected(), ElementsAre(ES_solid_ask_body(top)));
    say("unpick");
    EXPECT_EQ(say("pick box -1,38,-1 81,41,13"), "Picked Extrude(3) side 3.\n");  // and not what is beside it
}

TEST_F(Gestures, ABoxTakesComponentsOrWhatIsInThemWithinTheScope) {
    const tag_t assembly = PART_create("pair", "", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}), 0);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{10, 0, 0}}), 0);
    CONTEXT_set_root_part(assembly);
    const tag_t second = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)).at(1);
    selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
    // The part is in millimetres and the assembly in inches: 80 by 40 become about 3.15 by 1.57,
    // so the second component spans 10 to 13.15 and the first stays out.
    say("pick box 9,-1,0 14,3,0");
    EXPECT_THAT(selected(), ElementsAre(second));
    say("unpick");

    SEL_enable_all_bodies(&selection->filter);
    // The assembly is the work part and has no body of its own, so nothing is in scope until a
    // component becomes the work occurrence.
    selection->scope = SEL_SCOPE_WORK_PART;
    EXPECT_THAT(say("pick box -9,-9,0 99,99,0"), HasSubstr("Nothing there"));
    CONTEXT_set_work_occ(second);
    say("pick box -9,-9,0 99,99,0");
    EXPECT_THAT(selected(), ElementsAre(OCC_find_occurrence(second, ES_solid_ask_body(top))));

    // A name gives the work part's own tag, a box the occurrence's. They are one object.
    EXPECT_THAT(say("pick Extrude(3) body"), HasSubstr("selected already"));
    say("unpick Extrude(3) body");
    EXPECT_THAT(selected(), IsEmpty());
    say("pick Extrude(3) body");
    // The box meets the object under its other tag and adds no second entry; the tag picked first
    // stays.
    say("pick box -9,-9,0 99,99,0");
    EXPECT_THAT(selected(), ElementsAre(ES_solid_ask_body(top)));
    say("unpick box -9,-9,0 99,99,0");
    EXPECT_THAT(selected(), IsEmpty());

    const tag_t occurrence = OCC_find_occurrence(second, top);
    // The persistent list goes by the same rule: the later tag adds nothing, and deselecting the
    // occurrence removes the part's own tag.
    PSCM_tag_selected(top);
    PSCM_tag_selected(occurrence);
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(top));
    PSCM_tag_deselected(occurrence);
    EXPECT_FALSE(PSCM_is_on_list(top));
}

TEST_F(Gestures, DatumsAndAnalysesKeepNoComponentOutOfABox) {
    // Combs at this scale reach outside the box and would keep the component out if they counted.
    const CAAO_PARM_s combs{.shows_combs = true, .scale = 1000, .density = 10};
    ASSERT_TRUE(QDS::AO::Create({find("Extrude(3) top / Hole(4) wall")}, combs));
    const tag_t assembly = PART_create("pair", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}), 0);
    CONTEXT_set_root_part(assembly);
    selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
    EXPECT_THAT(say("pick box 1,-1,0 81,41,0"), HasSubstr("Nothing there"));
    EXPECT_EQ(say("pick box -1,-1,0 81,41,0"), "Picked BRACKET.\n");
}

TEST_F(Gestures, WhatIsPickedCountsWhileItsPartIsShownOrWorkedIn) {
    const tag_t assembly = PART_create("pair", "", PART_english), other = PART_create("other", "", PART_metric);
    for (const double x : {0, 10}) ASSERT_EQ(OCC_add_instance(assembly, part, {{x, 0, 0}}), 0);
    CONTEXT_set_root_part(assembly);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly));
    const tag_t seen = OCC_find_occurrence(components.at(0), top), own = find("Hole(4) wall");
    CONTEXT_set_work_occ(components[0]);
    // seen names the face within the first component, own the wall within the part itself. The
    // list decides on asking what counts: own needs its part to be worked in, through whichever
    // component, while seen needs the assembly on show.
    for (const tag_t object : {seen, own}) PSCM_tag_selected(object);
    CONTEXT_set_work_occ(components.at(1));
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(seen, own));
    CONTEXT_set_work_part(assembly);
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(seen));
    CONTEXT_set_root_part(other);
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty());
}

TEST_F(Gestures, NamesFollowTheModel) {
    selection->mask |= GIT_GCB_SNAP;
    EXPECT_EQ(say("click Point(8)"), "");
    EXPECT_EQ(INFER_PT_ask_snap_type(GIT_ask_snap_data(selection)), INFER_PT_existing);
    const auto line = [&](const char* name, QDS::Zelt::Vec3 from, QDS::Zelt::Vec3 to) {
        RM_create_entity(part, *QDS::Zelt::line(from, to))->SetName(name);
    };
    line("rail", {0, 0, 30}, {10, 10, 30});
    line("tie", {0, 4, 30}, {10, 4, 30});
    // rail runs along y = x and tie at y = 4, so they cross at 4,4.
    const std::pair<const char*, Point3> cases[] = {
        {"start of rail", {0, 0, 30}}, {"end of rail", {10, 10, 30}}, {"crossing of rail and tie", {4, 4, 30}}};
    for (const auto& [place, at] : cases) {
        ASSERT_EQ(say(std::string("click ") + place), "");
        EXPECT_THAT(last_place(), IsAt(at.x, at.y, at.z));
    }
    TAG_ask<QDS::RM_entity>(top)->SetName("lid");
    EXPECT_THAT(say("pick lid"), StartsWith("Picked"));
}

}  // namespace
