/*
 * Checks the split screens that show two sets of objects side by side, and that everything is put
 * back when they end. A test usually calls split(), compares screen() with the expected titles and
 * objects, and deletes the manager, which restores the former layout. DisplayOldLayout and
 * DisplayNewLayout switch between the two in the meantime. Later tests cover a focus view tied to
 * a main view, and the UI_PLEXA functions that build temporary assemblies and layouts directly.
 */
#include "corebase/error.h"
#include "groupwork/design_parts.h"
#include "groupwork/load_options.h"
#include "modelaid/pem.h"
#include "occtree/occ.h"
#include "qdutilsint/mapping/ModlUtilsUI_FocusLayoutManager.h"
#include "qdutilsint/mapping/ModlUtilsUI_LayoutManager.h"
#include "qdutilsint/mapping/ui_plexa_display.h"
#include "tests/mapping/screen.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/menus/view_popup.h"

using namespace QDS;
using namespace QDS::ModlUtilsUI;
using testing::ElementsAre;

namespace {

class SplitScreen : public Screen {
protected:
    // The manager stays in force until the test deletes it with OM_delete_object, and that
    // deletion is what restores the screen. Without styles the views keep their own.
    LayoutManager* split(const JA_VIEW_rendering_style_type* styles = nullptr) {
        return LayoutManagerFactory::CreateDualViewLayout("Before", left, "After", right, styles);
    }
    // Moves the axes round by one place, which keeps them right-handed. From an unturned view the
    // new x is the old y, so axes.x.y becomes 1, and that is what tests look for in a view that
    // should have followed.
    static void turn(tag_t view, double scale) {
        DSS_view_s as = DSS_VIEW_ask(view);
        as.axes = {as.axes.y, as.axes.z, as.axes.x};
        as.scale = scale;
        DSS_VIEW_change(view, as);
    }

    // The middles differ, (5, 0, 0) and (120, 50, 0), so a view that took over the other's centre
    // would be noticed. Both lines must be declared before the lists that are filled from them.
    const tag_t near = line("near", {}, {10, 0, 0}), far = line("far", {100, 50, 0}, {140, 50, 0});
    std::vector<tag_t> left{near}, right{far};
};

TEST_F(SplitScreen, ShowsEachSideInItsViewAndPutsAllBack) {
    auto* own = TAG_ask<VIEW_view>(DSS_VIEW_ask_work_view());
    constexpr int perspective_button = 6200;
    MB_register(
        {.id = perspective_button, .name = "Perspective", .label = "Perspective", .callback = [](auto, auto, auto) {}});
    // The flags must read 2 during the split and 3 again afterwards: the lowest bit is cleared for
    // a time and the rest is kept.
    own->perspective = {3, {1, 2, 3, 4}};
    PEM_set_shown_in_part_module(far, false);
    // Taken after the preparations above, so that they count as part of what must come back.
    const auto before = state();
    const JA_VIEW_rendering_style_type styles[] = {JA_VIEW_unchanged_style, JA_VIEW_wireframe};
    LayoutManager* manager = split(styles);
    EXPECT_THAT(screen(), ElementsAre("Before: near", "After: far"));
    EXPECT_EQ(own->perspective->flags, 2);
    EXPECT_FALSE(MB_ask_sensitivity(MB_ask_main_menubar(), perspective_button));
    EXPECT_TRUE(PEM_is_shown_in_part_module(far));
    EXPECT_EQ(TAG_ask<VIEW_view>(view(0))->display_mode, VIEW_shaded);
    EXPECT_EQ(TAG_ask<VIEW_view>(view(1))->display_mode, VIEW_wireframe);

    turn(view(0), 3);
    manager->DisplayOldLayout();
    EXPECT_THAT(screen(), ElementsAre("Work: near far"));
    // The old layout takes over how the user turned the first view during the split.
    EXPECT_EQ(own->GetSight().scale, 3);
    // Objects can't be replaced while the old layout is shown. In the new one, replacing them by
    // the same objects also reports false, and only a real exchange reports true.
    EXPECT_FALSE(manager->ReplaceObjectsFromSplitScreen(right, left));
    manager->DisplayNewLayout();
    EXPECT_FALSE(manager->ReplaceObjectsFromSplitScreen(left, right));
    EXPECT_TRUE(manager->ReplaceObjectsFromSplitScreen(right, left));
    EXPECT_THAT(screen(), ElementsAre("Before: far", "After: near"));

    OM_delete_object(manager);
    EXPECT_EQ(state(), before);
    EXPECT_EQ(own->perspective->flags, 3);
    EXPECT_TRUE(MB_ask_sensitivity(MB_ask_main_menubar(), perspective_button));
    EXPECT_FALSE(PEM_is_shown_in_part_module(far));
}

// The lines belong to the part but are now seen through a component of the assembly. Returning to
// the new layout must isolate them again without a call to replace them.
TEST_F(SplitScreen, BothSidesOfAComponentComeBackByThemselves) {
    tag_t assembly;
    bool created;
    UI_PLEXA__create_temp_display_assy("t", PART_metric, 1, &part, true, &assembly, &created);
    LayoutManager* manager = split();
    manager->DisplayOldLayout();
    manager->DisplayNewLayout();
    EXPECT_THAT(screen(), ElementsAre("Before: near", "After: far"));
    OM_delete_object(manager);
}

TEST_F(SplitScreen, SynchronisedViewsTurnEachAboutItsOwnMiddle) {
    LayoutManager* manager = split();
    manager->SetViewSynchronization(true);
    EXPECT_THAT(screen(), ElementsAre("(Synch) Before: near", "(Synch) After: far"));
    EXPECT_EQ(OrvaneOpen::View.Fit(view(0)), 0);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Untie");
    manager->SetViewSynchronization(false);
    EXPECT_THAT(screen(), ElementsAre("Before: near", "After: far"));
    UNDO_QD_undo_to_mark(mark);
    // Undo restores the views but not the manager's own idea of them, so it has to be told. The
    // turn below proves that the views are tied again.
    manager->FixUpOnUndo();

    turn(view(1), 2);
    EXPECT_NEAR(DSS_VIEW_ask(view(0)).axes.x.y, 1, 1e-9);
    EXPECT_EQ(DSS_VIEW_ask(view(0)).scale, 2);
    // Only the direction and scale are shared. Each view keeps the middle of its own line: 0 to 10
    // gives 5, and 100 to 140 gives 120.
    EXPECT_NEAR(VEC3_mag(DSS_VIEW_ask(view(0)).centre - Math::Point3{5, 0, 0}), 0, 1e-6);
    EXPECT_NEAR(VEC3_mag(DSS_VIEW_ask(view(1)).centre - Math::Point3{120, 50, 0}), 0, 1e-6);

    UIPOPUP_choose_rendering_style(view(1), VIEW_wireframe);
    // A style chosen from the popup is carried to the other view by this call.
    manager->ProcessRenderingStyle();
    EXPECT_EQ(TAG_ask<VIEW_view>(view(0))->display_mode, VIEW_wireframe);
    OM_delete_object(manager);
}

// The layout already has two views, so they are reused and renamed. The old layout shows their own
// names, with the mark of synchronisation still in front.
TEST_F(SplitScreen, TheUsersOwnTwoViewsGetTheirNamesBack) {
    DSS_LYT_change_layout(LAYOUT_create_layout({VIEW_create(part, "One", {}), VIEW_create(part, "Two", {})}));
    const auto before = state();
    LayoutManager* manager = split();
    manager->SetViewSynchronization(true);
    manager->DisplayOldLayout();
    EXPECT_THAT(screen(), ElementsAre("(Synch) One: near far", "(Synch) Two: near far"));
    OM_delete_object(manager);
    EXPECT_EQ(state(), before);
}

TEST_F(SplitScreen, ATemporaryWindowPausesTheJournal) {
    const tag_t temporary = LAYOUT_create_layout({VIEW_copy_view(DSS_VIEW_ask_work_view())}, "T", false);
    DSS_LYT_change_layout(temporary);
    // The split shows one message here, which has to be answered.
    UI_script user{{"Information", {"press OK"}}};
    LayoutManager* manager = split();
    EXPECT_TRUE(JAM_is_recording_paused() && LAYOUT_is_persistent(temporary));
    OM_delete_object(manager);
    // Both must be undone, as either one alone would fail this check.
    EXPECT_FALSE(JAM_is_recording_paused() || LAYOUT_is_persistent(temporary));
}

TEST_F(SplitScreen, ListsLoseWhatIsDeletedAndCheckTheirIndexes) {
    LayoutManager* manager = split();
    LayoutData* data = manager->GetNewLayoutData();
    OM_delete_object(TAG_ask_pointer_of_tag(near));
    EXPECT_EQ(data->GetLeftViewObjectCount(), 0);
    // An index equal to the count appends, so 1 is allowed in a list of one. With two entries, 3
    // would leave a gap and throws.
    data->SetRightViewObjectAtIndex(1, far);
    EXPECT_THAT(data->GetRightViewObjectsRange(), ElementsAre(far, far));
    EXPECT_THROW(data->SetRightViewObjectAtIndex(3, far), Error::Exception);
    EXPECT_THROW(data->GetViewAtIndex(2), Error::Exception);
    OM_delete_object(manager);
}

// The focus view has half the width, so it needs half the scale to show as much: 0.5 there for 1
// in the main view, and 3 for 6.
TEST_F(SplitScreen, AFocusViewShowsTheSameWidthUntilUndo) {
    const tag_t main = DSS_VIEW_ask_work_view(), focus = VIEW_create(part, "Focus", {}),
                other = VIEW_create(part, "Other", {});
    const tag_t halves = LAYOUT_create_layout({focus, other});
    auto* manager =
        FocusLayoutManagerFactory::CreateFocusLayoutManager(nullptr, main, DISPLAY_ask_current_layout(), focus, halves);
    manager->SetViewSynchronization(true);
    EXPECT_DOUBLE_EQ(DSS_VIEW_ask(focus).scale, 0.5);
    turn(focus, 3);
    EXPECT_DOUBLE_EQ(DSS_VIEW_ask(main).scale, 6);
    EXPECT_NEAR(DSS_VIEW_ask(main).axes.x.y, 1, 1e-9);

    // The other half is not tied to the main view, whatever its scale.
    turn(other, 7);
    LAYOUT_set_work_view(halves, other);
    turn(focus, 8);
    LAYOUT_set_work_view(halves, focus);
    manager->FixUpOnUndo();
    turn(focus, 9);
    // The fix-up has ended the synchronisation. Had the main view still followed, 9 would have
    // made it 18.
    EXPECT_DOUBLE_EQ(DSS_VIEW_ask(main).scale, 6);
    OM_delete_object(manager);
}

TEST_F(SplitScreen, FeaturesAndFacesAreShownByTheirBodies) {
    const auto* block = make("Block", {}, {{"width", 1}, {"depth", 1}, {"height", 1}});
    // The face can be found only after the update has built the block.
    UPDATE_do_update();
    const tag_t face = find("Block top")->tag();
    for (const tag_t object : {block->tag(), face}) {
        OM::Set displayed;
        EXPECT_TRUE(UI_PLEXA__ask_displayed_objects(object, NULL_TAG, &displayed));
        EXPECT_THAT(displayed, ElementsAre(ES_solid_ask_body(face)));
    }
    // A point of another part can't be isolated in this part's view, and the call must say so.
    const tag_t stranger = RM_create_entity(PART_create("other", "", PART_metric), *Zelt::point({}))->tag(), none{};
    EXPECT_FALSE(UI_PLEXA__isolate_objects_in_view(view(0), 1, &stranger, &none, nullptr));
}

// The part already has a view called Top.
TEST_F(SplitScreen, AViewWhoseNameIsTakenGetsANumber) {
    const tag_t mine = VIEW_create(part, "Mine", {});
    UI_PLEXA__rename_view(mine, "Top");
    EXPECT_EQ(OM_ask_user_name(mine), "Top#1");
}

TEST_F(SplitScreen, ATemporaryAssemblyShowsAParentBesideItsLink) {
    const auto part_with = [](const char* name) {
        const tag_t made = PART_create(name, name, PART_metric);
        RM_create_entity(made, *Zelt::line({}, {1, 1, 1}))->SetName(name);
        return made;
    };
    const tag_t parts[] = {part, part_with("first")};
    tag_t assembly;
    bool created;
    // A part listed among the subsets makes the first call fail, and it must then still set both
    // results, to false and null.
    ASSY_design_parts().subsets = {parts[1]};
    UI_PLEXA__create_temp_display_assy("t", PART_metric, 2, parts, true, &assembly, &created);
    EXPECT_FALSE(created || assembly);
    ASSY_design_parts().subsets.clear();
    ASSY_loading().lightweight = true;
    UI_PLEXA__create_temp_display_assy("t", PART_metric, 2, parts, true, &assembly, &created);
    ASSERT_EQ(CONTEXT_ask_root_part(), assembly);
    // The lightweight setting must be found as it was left, whatever the call does with it while
    // loading.
    EXPECT_TRUE(created && ASSY_loading().lightweight);

    const auto components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly));
    // The left side names a line inside its component and is shown by that line's occurrence
    // alone. The right side names a whole part, so the component itself stands for it.
    UI_split_screen_layout_data_s layout{.left_object = far,
                                         .right_object = parts[1],
                                         .left_occurrence = components[0],
                                         .right_occurrence = components[1]};
    std::vector<tag_t> sides[2];
    UI_PLEXA__GetObjectsForTwoViews(&layout, sides[0], sides[1]);
    EXPECT_THAT(sides, ElementsAre(ElementsAre(OCC_find_occurrence(components[0], far)), ElementsAre(components[1])));
    UI_PLEXA__create_layout(&layout);
    EXPECT_THAT(screen(), ElementsAre("CURRENT-EDIT-OBJECT: far", "REPLACEMENT-PARENT-OBJECT: first"));
    EXPECT_EQ(DSS_VIEW_ask_work_view(), layout.right_view);

    // Only the right side's component is exchanged. The left component stays in place and is the
    // work occurrence.
    EXPECT_TRUE(UI_PLEXA__modify_reparenttemp_assy(assembly, part_with("second"), &layout));
    EXPECT_EQ(screen()[1], "REPLACEMENT-PARENT-OBJECT: second");
    EXPECT_EQ(CONTEXT_ask_work_occ(), components[0]);
    UI_PLEXA__restore_layout(&layout);
    // The near line, hidden during the split, is back, and the exchanged part stays in the
    // assembly.
    EXPECT_THAT(screen(), ElementsAre("Work: near far second"));
    EXPECT_FALSE(VIEW_names_borders(assembly).names);
}

}  // namespace
