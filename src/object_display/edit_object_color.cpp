// Edit Object Color: objects, a colour, and one undo step.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "featurecore/frec.h"
#include "modelaid/look_facts.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "scriptrec/display.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/uico.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

// Gives one colour to a set of objects as a single undo step. Objects selected before the command
// are taken over, with features replaced by their faces; without any, the user picks some. The
// colour is then asked for, and a journalled display modification applies it. Cancelling either
// question leaves before an undo step is opened, and a failed call ends in an error dialog. The
// title serves the undo step and the error dialogs alike.
static constexpr char title[] = "Edit Object Color";
static constexpr int state_editing_color = 62;

static QDUI_selection_s make_selection() {
    QDUI_selection_s selection;
    SEL_enable_all_std_types(&selection.filter);
    SEL_enable_rm_types(&selection.filter,  // the bare numbers are kinds of other applications
                        {14, 198, 191, 232, 237, 238, RM_sketch, 177, 248, 158, 87, RM_motion_joint, 88, 98, 90, 99,
                         145, RM_motion_marker, RM_annotation});
    SEL_enable_all_faces(&selection.filter);
    for (const char* name : {"ORVANE_FE_FACET_FACE", "ORVANE_FE_FACET_SOLID_BODY", "ORVANE_FE_FACET_SHEET_BODY"})
        SEL_enable_named_filter(&selection.filter, name);
    selection.filter_procedure = [](SEL_selected_object_s* object, auto*) {
        return !LOOK_ask_facts(object->tag).refused_as_member;
    };
    return selection;
}

// Each feature gives way to the faces it refers to, and other objects pass unchanged: a body and a
// feature with two faces make three entries. A feature without faces adds nothing.
static void ReplaceFeaturesByTopFaces(const SEL_list_s& from, SEL_list_s& into) {
    for (const SEL_selected_object_s& object : from) {
        if (!TAG_ask<FEATURE_RECORD>(object.tag)) {
            SEL_add_to_list(&into, &object);
            continue;
        }
        for (const QDS::RM_entity* entity : RM_ask_referred_of_feature(object.tag))
            if (RM_is_solid(entity, RM_face)) SEL_add_tag_to_list(&into, entity->tag());
    }
}

// Those that were selected before the command, or else those that the user picks now.
static SEL_list_s select_objects() {
    // Only the inheriting copy admits features, since only inherited ones are exchanged for faces
    // afterwards.
    QDUI_selection_s selection = make_selection(), inheriting = selection;
    SEL_enable_rm_types(&inheriting.filter, {RM_feature});
    if (SEL_inherit_persistent_list(&inheriting) > 0) {
        SEL_tell_left_out(&inheriting);
        PSCM_remove_all_objects(-1);
        ReplaceFeaturesByTopFaces(inheriting.selected, selection.selected);
        if (selection.selected.empty())
            mtErrorDialog(nat110(title), {nat110("The selected features have no faces to color.")});
    } else if (SEL_select_class_or_inherit(nat110("Select objects to edit"), &selection) != SEL_class_ok) {
        return {};
    }
    return selection.selected;
}

static int ApplyChosenColor(int color, const std::vector<tag_t>& objects) {
    using OrvaneOpen::DisplayModification;
    // Declared before the modification, and so destroyed after it: disposal still falls within the
    // life of this undo step. An early return skips keep().
    UNDO_change change(title);
    JA_display_modification_s* created = nullptr;
    if (const int error = OrvaneOpen::DisplayManager.NewDisplayModification.journalled(&created)) return error;
    // Disposal happens on each way out from here. Its failure can only be logged, as the deleter
    // has no caller to report to.
    const std::shared_ptr<JA_display_modification_s> modification(
        created, [](auto* done) { JAM_log_failure(DisplayModification.Dispose.journalled(done)); });
    if (const int error = DisplayModification.SetNewColor.journalled(created, color)) return error;
    if (const int error = DisplayModification.Apply.journalled(created, objects)) return error;
    change.keep();
    return 0;
}

static std::optional<int> ask_color(const SEL_list_s& objects) {
    SEL_highlight_list(&objects);
    const QDS::AtEnd unlit([&] { SEL_unhighlight_list(&objects); });
    // The dialog opens with the first object's colour, so the list mustn't be empty.
    return UICO_create_color_cube_dialog(ES_ask_entity_true_color(objects.front().tag));
}

static void SelectAndEditColor() {
    const SEL_list_s objects = select_objects();
    // An empty list stands for a cancelled selection as well as for features without faces.
    if (objects.empty() || objects.front().type == RM_feature) return;
    const std::optional<int> color = ask_color(objects);
    if (!color) return;
    if (const int error = ApplyChosenColor(*color, SEL_ask_tags_in_list(&objects)))
        mtErrorDialog(nat110(title), {ERROR_decode(error)});
}

void QDS::Display::EditObjectColor() try {
    // Asked before the new state is set, and kept, so that the bracket is closed by the
    // counterpart of the call that opened it.
    const bool special = smUI_is_in(smUI_updating);
    const smUI_state state(state_editing_color);
    if (special)
        qdUIbeginSpecial();
    else
        qdUIbeginException();
    const QDS::AtEnd bracket(special ? qdUIendSpecial : qdUIendException);
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    SelectAndEditColor();
} catch (...) { ERROR_rethrow_severe("Display_EditObjectColor"); }
