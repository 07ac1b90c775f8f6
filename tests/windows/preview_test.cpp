/*
 * Exercises an extra view that shows chosen objects, either as an inset in the layout or in a
 * window of its own. create fills info through PVT_create_preview, and the tests then hide,
 * unhide, turn or delete what info describes. Much of what they check is the rest of the display:
 * layout, blanked objects and work view have to be as before once the preview is gone. Objects in
 * the second list given to create are taken out of the other views meanwhile.
 */
#include <cmath>

#include "application/console/object_names.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "occtree/occ.h"
#include "qdutilsint/windows/pvt_objects.h"
#include "tests/windows/windows.h"
#include "undoledger/undo.h"
#include "viewkit/shown.h"
#include "viewkit/vde.h"

using namespace testing;
using namespace QDS;
using Math::Point3;

namespace {
class Preview : public Windows {
protected:
    // Also runs after tests that have deleted the preview themselves; info is null then, which the
    // call has to accept.
    ~Preview() override { PVT_delete_preview(&info, false); }

    tag_t create(std::vector<tag_t> shown, std::vector<tag_t> hidden, bool own_window = false,
                 PVT_cancel_type cancel = PVT_cancel_none, bool oriented = false) {
        // Starts as a failure, so that success has to be written and not merely left alone.
        int error = 1;
        prefs.title = "Look";
        info = PVT_create_preview(NULL_TAG, "Look", shown.size(), shown.data(), hidden.size(), hidden.data(), oriented,
                                  own_window, &prefs, cancel, false, &error);
        EXPECT_EQ(error, 0);
        return info->view_added;
    }
    static tag_t named(const char* name) { return find_objects(UI_words(name)).at(0); }

    PVT_view_prefs_s prefs;
    PVT_view_info_s* info = nullptr;
    const tag_t body = ES_solid_ask_body(top);
    const tag_t axis = RM_create_entity(part, *Zelt::datum_axis({5, 6, 7}, {0, 0, 1}))->tag();
};
}  // namespace

TEST_F(Preview, AnInsetComesAndGoesWithoutATrace) {
    // An expanded work view would leave no room for the inset, so creating one has to end that.
    DSS_expand_view(DSS_VIEW_ask_work_vseq(), true);
    const tag_t view = create({body}, {body});
    EXPECT_FALSE(DISPLAY_is_view_expanded(work));
    EXPECT_EQ(LAYOUT_ask_rectangle(DISPLAY_ask_current_layout(), view), (LAYOUT_rectangle_s{6400, 32000, 6400, 32000}));
    EXPECT_EQ(DSS_VIEW_ask_work_view(), view);
    EXPECT_TRUE(DSS_VIEW_shows(view, body) && DSS_VIEW_shows(work, axis) && in_state(75));
    EXPECT_FALSE(DSS_VIEW_shows(work, body) || DSS_VIEW_shows(view, axis));

    say("view front");
    const DSS_view_s seen = DSS_VIEW_ask(view);
    PVT_view_prefs_s saved, none;
    // Saved while the view is still shown: after hiding, the same call leaves a default matrix and
    // the sight would be lost.
    PVT_save_prefs(info, &saved);
    PVT_hide_preview_view(info);
    PVT_save_prefs(info, &none);
    EXPECT_EQ(none.matrix, Math::Matrix3());
    EXPECT_THAT(DSS_LYT_ask_views(), ElementsAre(work));
    EXPECT_FALSE(in_state(75));
    PVT_unhide_preview_view(info, &saved);
    EXPECT_THAT(DSS_VIEW_ask(view).centre, IsAt(seen.centre.x, seen.centre.y, seen.centre.z));
    EXPECT_EQ(DSS_VIEW_ask_work_view(), view);

    EXPECT_EQ(PVT_delete_preview(&info, true), 0);
    EXPECT_FALSE(info || TAG_ask_pointer_of_tag(view) || in_state(75));
    EXPECT_THAT(DSS_LYT_ask_views(), ElementsAre(work));
    EXPECT_TRUE(DSS_VIEW_shows(work, body));
}

TEST_F(Preview, AmongSeveralViewsItStandsInForOne) {
    const auto views = split_into({"Top", "Front", "Right"});
    // No view to replace is given, and the middle one gives up its place and its direction. The
    // previous work view is noted before hiding, to be compared after.
    const tag_t view = create({body}, {body});
    EXPECT_THAT(DSS_LYT_ask_views(), ElementsAre(views[0], view, views[2]));
    EXPECT_EQ(DSS_VIEW_ask_3x3(view), DSS_VIEW_ask_3x3(views[1]));
    const tag_t before = info->previous_work_view;
    PVT_hide_preview_view(info);
    EXPECT_EQ(DSS_LYT_ask_views(), views);
    EXPECT_EQ(DSS_VIEW_ask_work_view(), before);
    PVT_unhide_preview_view(info, &prefs);
    PVT_delete_preview(&info, false);
    EXPECT_EQ(DSS_LYT_ask_views(), views);
    EXPECT_EQ(DSS_VIEW_ask_work_view(), before);
    for (const tag_t one : views) EXPECT_TRUE(DSS_VIEW_shows(one, body));

    prefs.view_to_replace = views[2];
    prefs.scale = 3;
    EXPECT_EQ(DSS_VIEW_ask(create({}, {}, false, PVT_cancel_none, true)).scale, 3);
    EXPECT_EQ(DSS_LYT_ask_views()[2], info->view_added);
}

TEST_F(Preview, CancelInItsWindowHidesOrDeletesIt) {
    // Static, because a lambda handed over as a plain function can't capture.
    static int cancels = 0;
    PVT_register_user_delete_preview_callback(
        [](int, void*, void*) -> void* {
            ++cancels;
            return nullptr;
        },
        nullptr);
    prefs.width = 250;
    prefs.keep_view_layers = false;
    const tag_t view = create({body}, {}, true, PVT_cancel_hide);
    EXPECT_FALSE(DSS_VIEW_shows(view, body));  // no layer is in the mask
    EXPECT_TRUE(PVT_ask_preview_work_view_mode(info));
    EXPECT_EQ(DSS_DVC_ask_window(info->mgw_device).width, 250);
    EXPECT_THAT(say("click 0,0,0"), HasSubstr("only to look at"));
    say("press Cancel");
    EXPECT_FALSE(PVT_preview_is_visible(info));
    EXPECT_EQ(DSS_VIEW_ask_work_view(), work);
    // Cancel has merely hidden the preview, so it can be shown again and must still be deleted
    // here; with PVT_cancel_delete, below, Cancel does that itself.
    PVT_unhide_preview_view(info, &prefs);
    PVT_save_prefs(info, &prefs);
    EXPECT_EQ(std::pair(prefs.origin, prefs.width), std::pair(0, 250.0));
    PVT_delete_preview(&info, true);

    const tag_t own = VIEW_create(part, "Own", {});
    // The assignment resets the width and the other preferences before the call gets their
    // address. info isn't set, as Cancel is to delete this one.
    PVT_create_preview_from_view(own, false, &(prefs = {}), PVT_cancel_delete, true);
    MGW_set_work_to_top_zorder(true);
    say("press Cancel");
    EXPECT_EQ(cancels, 2);
    EXPECT_EQ(MGW_ask_top_zorder(), 1);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(own) || TAG_ask_pointer_of_tag(view));
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1));
}

TEST_F(Preview, UndoLeavesItClosed) {
    const tag_t view = create({body}, {}, true);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Something else");
    // Read before the deletion, which sets info to null. The deletion comes after the mark, so
    // undoing to it could bring view and layout back, and must not.
    const tag_t layout = info->window_layout;
    PVT_delete_preview(&info, true);
    EXPECT_EQ(UNDO_QD_undo_to_mark(mark), 0);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(view) || TAG_ask_pointer_of_tag(layout));
}

TEST_F(Preview, AFailureLeavesNothingBehind) {
    // Lets the showing fail. The exception comes before info is assigned, so PVT_create_preview
    // itself has to bring the body back and remove window and dialog.
    Display::StateApi::SetDisplayReady(part, false);
    EXPECT_THAT([&] { create({}, {body}, true); },
                ThrowsMessage<Error::Severe>(HasSubstr("Failed to display view in MGW")));
    EXPECT_TRUE(DSS_VIEW_shows(work, body));
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1));
    EXPECT_THAT(MT_dialogs_in_reach(), IsEmpty());
}

TEST_F(Preview, ComponentsAreUnblankedForItAndHiddenWithTheirCentreLines) {
    const tag_t stand = create_sample_assembly();
    CONTEXT_set_root_part(stand);
    const tag_t main = DSS_VIEW_ask_work_view(), stack = named("STACK 2"), spacer = named("STACK 2/SPACER");
    const tag_t line = RM_create_entity(stand, *Zelt::line({0, 0, 0}, {0, 0, 9}))->tag();
    const tag_t plain = RM_create_entity(stand, *Zelt::line({1, 0, 0}, {1, 0, 9}))->tag();
    // Ties line to the spacer's hole, so that it hides and returns with the spacer; plain has no
    // such face.
    RM_facts(line).axis_face = named("STACK 2/SPACER: Hole(2) wall");
    DSS_ATTR_blank_objects({stack, plain});
    const tag_t view = create({stack, plain}, {});
    // The component is unblanked for the preview, but the plain line stays blanked.
    EXPECT_TRUE(DSS_VIEW_shows(view, spacer) && ES_is_blanked(plain));

    // create was given nothing to hide, so there is no hidden set and the call asserts, yet it
    // still hides the spacer.
    PVT_hide_objects(info, 1, &spacer);
    EXPECT_THAT(take_assertions(), ElementsAre("info->hidden_set != NULL"));
    EXPECT_FALSE(DSS_VIEW_shows(main, spacer) || DSS_VIEW_shows(main, line));
    PVT_delete_preview(&info, false);
    EXPECT_TRUE(DSS_VIEW_shows(main, line) && ES_is_blanked(stack));
}

TEST_F(Preview, CentreLinesOfAWorkComponentAreHiddenOnlyThere) {
    CONTEXT_set_root_part(create_sample_assembly());
    const tag_t main = DSS_VIEW_ask_work_view(), first = named("STACK"), second = named("STACK 2");
    const tag_t spacer = named("STACK 2/SPACER"), wall = named("STACK 2/SPACER: Hole(2) wall");
    CONTEXT_set_work_occ(second);
    const tag_t stack = CONTEXT_ask_work_part();
    const tag_t line = RM_create_entity(stack, *Zelt::line({0, 0, 0}, {0, 0, 9}))->tag();
    // wall is named from the assembly, but line lives in the stack's own part, so the face has to
    // be put in that part's terms.
    RM_facts(line).axis_face = OCC_remap_occurrence(second, OCC_ask_root_of_occ_part(stack), wall);
    create({}, {spacer});
    PVT_hide_objects(info, 1, &spacer);
    EXPECT_FALSE(DSS_VIEW_shows(main, OCC_find_occurrence(second, line)));
    EXPECT_TRUE(DSS_VIEW_shows(main, OCC_find_occurrence(first, line)));
}

TEST_F(Preview, TheApplicationExtendsTheListsAndFailuresAreCollected) {
    static tag_t companion = axis;
    PVT_application_callback_functions_s functions{};
    functions.show = [](tag_t, int, const tag_t*, PVT_tag_set* shown, PVT_tag_set* unblanked) {
        *shown = *unblanked = {companion};
    };
    PVT_register_application_callback_functions(&functions);
    // Initialised again, the struct registers erase alone, and show still works below: registering
    // adds to what is there.
    PVT_init_application_callback_functions_struct(&functions);
    functions.erase = [](tag_t, int, const tag_t*, PVT_tag_set* erased, bool) { *erased = {companion}; };
    PVT_register_application_callback_functions(&functions);

    DSS_ATTR_blank_objects({axis});
    const tag_t view = create({body}, {});
    EXPECT_TRUE(DSS_VIEW_shows(view, axis));
    OM::AutoSet failed;
    // A face can't be erased by itself. With no set to collect failures the call throws; with one
    // it notes the face and still erases the companion.
    EXPECT_THROW(PVT_erase_objects_in_view(view, 1, &top, nullptr, false, nullptr), Error::Severe);
    PVT_erase_objects_in_view(view, 1, &top, nullptr, false, &failed);
    EXPECT_THAT(failed.all(), ElementsAre(top));
    EXPECT_FALSE(DSS_VIEW_shows(view, axis));
}

TEST_F(Preview, ItTurnsToAnEntityAndFollowsTransforms) {
    const tag_t view = create({}, {});
    PVT_orient_view_to_entity(info, axis);  // straight at the user, so it turns about y
    // The axis is tilted by 30 degrees: a unit along it gives sin 30 = 0.5 sideways and cos 30 =
    // sqrt(0.75) towards the user.
    EXPECT_THAT(MAP_model_to_view(view, {5, 6, 8}), IsAt(-0.5, 0, std::sqrt(0.75)));
    PVT_orient_view_to_entity(info, bottom);
    EXPECT_THAT(MAP_model_to_view(view, PX_ask_point_on(bottom)), IsAt(0, 0, 0));
    EXPECT_NEAR((DSS_VIEW_ask_3x3(view) * Math::Vector3{0, 0, -1}).z, std::sqrt(0.75), 1e-9);

    const Math::Transform from{{1, 0, 0}}, to{{0, 7, 2}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    // The view has to follow an object from one place to the other, so to(corner) must look as
    // from(corner) did.
    const Point3 corner{3, 4, 5}, seen = MAP_model_to_view(view, from(corner));
    PVT_orient_view_using_transforms(info, from.to_4x4().data(), to.to_4x4().data());
    EXPECT_THAT(MAP_model_to_view(view, to(corner)), IsAt(seen.x, seen.y, seen.z));
    // The second call with the same matrix adds nothing: one shift by 1 is seen, not two.
    for (int again = 0; again < 2; ++again) PVT_move_view(from.to_4x4().data(), info);
    EXPECT_THAT(MAP_model_to_view(view, from(to(corner))), IsAt(seen.x, seen.y, seen.z));
}
