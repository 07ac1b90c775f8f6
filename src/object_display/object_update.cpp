// From the record to the objects: what differs between its two sets is applied, under the right undo mark.
#include <algorithm>
#include <utility>

#include "corebase/localize.h"
#include "layerdesk/move_facts.h"
#include "scriptrec/display.h"
#include "scriptrec/part.h"
#include "scriptrec/session.h"
#include "scriptrec/update.h"
#include "src/object_display/object_modify.h"
#include "undoledger/undo.h"
#include "vaultlink/part_locks.h"
#include "viewkit/visual_options.h"

using namespace QDS;
using namespace QDS::ObjectModify;
using OrvaneOpen::DisplayModification;

int JA_SESSION_delete_undo_mark(int mark, const char* name) {
    return OrvaneOpen::Session.DeleteUndoMark.journalled(mark, name);
}
// Resets the status to its default values but does not free it; the memory stays with the caller.
// A null status is recorded in the journal and otherwise ignored.
int JA_PART_LOAD_STATUS_dispose(KQ_PART_load_status_s* status) {
    JAM_record("OrvaneOpen.PartLoadStatus.Dispose", {});
    if (status) *status = {};
    return 0;
}

// Analysis objects are split off because they are changed one by one and not through the display
// modification. Views and drafting view curves go into neither list and are only logged, when the
// checking level is above 0.
SplitObjects ObjectModify::break_out_ao_objects_to_modify(const SEL_list_s* list) {
    SplitObjects split;
    for (const SEL_selected_object_s& entry : *list) {
        const int type = RM_ask_entity_type(entry.tag);
        if (type != RM_view && !LAYER_ask_facts(entry.tag).drafting_view_curve)
            (type == RM_analysis ? split.analysis : split.ordinary).push_back(entry.tag);
        else if (ERROR_ask_checking_level() > 0)
            ERROR_lprintf("break_out_ao_objects_to_modify:  View or drafting curve %u on sel_list\n", entry.tag);
    }
    return split;
}

// True only for a pair that can be sent. Going from -1 and -1 to 5 and 5 counts; 5 and -1 does
// not, nor does a return to -1 and -1, because -1 means that no grid is set here.
static bool grid_counts_changed_and_valid(int old_u, int old_v, int new_u, int new_v) {
    return (new_u != old_u || new_v != old_v) && std::min(new_u, new_v) >= 0 &&
           std::max(new_u, new_v) <= BUI_most_grid_lines;
}

// Looks at the whole selection and stops at the first face, be it of a solid or of CAE geometry.
static bool selection_has_faces(const SEL_list_s* list) {
    return std::ranges::any_of(*list, [](const SEL_selected_object_s& entry) {
        const int type = RM_ask_entity_type(entry.tag), subtype = RM_ask_entity_subtype(entry.tag);
        return (type == RM_solid && subtype == RM_face) || (type == RM_cae_geometry && subtype == RM_cae_face);
    });
}

// At least one argument must be true. Once the layer cases are done, a missing font can only mean
// the width alone, and the last line tells font with width from font alone.
static std::string say_what_faces_ignore(bool layer, bool font, bool width) {
    if (layer && font && width) return nat110("Changes to the layer, line font and width of faces are ignored");
    if (layer && font) return nat110("Changes to the layer and line font of faces are ignored");
    if (layer && width) return nat110("Changes to the layer and width of faces are ignored");
    if (layer) return nat110("Changes to the layer of faces are ignored");
    if (!font) return nat110("Changes to the width of faces are ignored");
    constexpr System::L10N::Localizer localize{source, source};
    return width ? localize("LineFontWidthStatusId", "Changes to the line style and width of faces are ignored")
                 : localize("LineFontStatusId", "Changes to the line style of faces are ignored");
}

namespace {

// Returns false so that callers can show the error and fail in one statement.
bool report(int error) {
    mtErrorDialog(nat110(title), {ERROR_decode(error)});
    return false;
}

// One display modification, from its making to its disposal. After the first error it does nothing more.
class Modification {
public:
    Modification(Data& data, bool journalled) : m_data(data), m_journalled(journalled) {
        // A failure here is not reported at once. It stays in m_error, makes the sends do nothing,
        // and comes out as the result of apply().
        m_error = call(OrvaneOpen::DisplayManager.NewDisplayModification, &m_change);
    }
    ~Modification() {
        // m_change is null if the creation failed. An error in disposing is only logged, as a
        // destructor has no result to give.
        if (m_change) JAM_log_failure(call(DisplayModification.Dispose, m_change));
    }
    Modification(const Modification&) = delete;

    // The differences are gathered in the modification first, then applied to the ordinary objects
    // in one go, then copied to the analysis objects. The reach is sent even for a
    // translucency-only run.
    int apply(bool translucency_only) {
        send_reach();
        if (!translucency_only) send_names_and_points();
        if (!translucency_only) send_basics();
        send_translucency();
        if (!translucency_only) send_details();
        send(DisplayModification.Apply, m_objects.ordinary);
        // Leaving here keeps the old values as they were, so the next attempt finds the same
        // differences and sends them again.
        if (m_error) return m_error;
        apply_to_analysis_objects();
        // A preview marks only the translucency and the mark name as done. Other edits in the
        // dialog still differ from old_obj and go out with the next full Apply.
        if (translucency_only) {
            m_old.trans = m_new.trans;
            m_old.mark_name = m_new.mark_name;
        } else {
            conclude();
        }
        return 0;
    }
    // To be asked only after apply() has succeeded, because m_change is used without a test for
    // null.
    bool changed_anything() const { return m_change->changes_anything() || m_analysis_changed; }

private:
    int call(const auto& operation, const auto&... arguments) const {
        return m_journalled ? operation.journalled(arguments...) : operation(arguments...);
    }
    void send(const auto& operation, const auto&... arguments) {
        if (!m_error) m_error = call(operation, m_change, arguments...);
    }
    bool changed(int Values::*value) const { return m_new.*value != m_old.*value; }
    // The third state is never sent, as it means that the objects keep their differing values.
    // After a definite value the mixed flag is cleared, and the dialog's toggle, which refers to
    // the same flag, then keeps to on and off.
    void send_switch(const auto& operation, int Values::*value, bool& is_mixed) {
        if (!changed(value) || m_new.*value == NO_CHANGE_OPTION) return;
        send(operation, m_new.*value == YES_OPTION);
        is_mixed = false;
    }

    void send_names_and_points() {
        if (VISOPT_options().names_shown && VISOPT_options().names_by_object)
            send_switch(DisplayModification.SetShowObjectName, &Values::show_object_name,
                        m_data.mixed.show_object_name);
        if (changed(&Values::point_symbol) && m_new.point_symbol)
            send(DisplayModification.SetPointSymbol, point_symbol_option_to_marker(m_new.point_symbol));
        send_switch(DisplayModification.SetPointShowThrough, &Values::point_show_through,
                    m_data.mixed.point_show_through);
    }
    // If owning parts are not allowed, false is sent but the session keeps its earlier choice for
    // a later selection.
    void send_reach() {
        session.apply_to_all_faces = m_data.int_apply_to_all_faces == 1;
        send(DisplayModification.SetApplyToAllFaces, session.apply_to_all_faces);
        if (m_data.owning_parts_allowed) session.apply_to_owning_parts = m_data.int_apply_to_owning_parts == 1;
        send(DisplayModification.SetApplyToOwningParts, m_data.owning_parts_allowed && session.apply_to_owning_parts);
    }
    void send_basics() {
        if ((changed(&Values::color) || m_has_group) && m_new.color > 0)
            send(DisplayModification.SetNewColor, m_new.color);
        if ((changed(&Values::font) || m_has_group) && m_new.font != m_new.no_change())
            send(DisplayModification.SetNewFont, get_line_font_ui(false)->GetLineFont(m_new.font));
        // forceWidthChange sends a width that looks unchanged, as a group does; the row for no
        // change still sends nothing.
        if ((changed(&Values::width) || m_has_group || m_data.forceWidthChange) && m_new.width != m_new.no_change()) {
            int width = RM_width_no_change;
            get_line_width_ui().GetValue(m_new.width, &width);
            send(DisplayModification.SetNewWidth, width);
        }
        // The layer is sent only if it differs and is not 0; a group among the objects does not
        // force it, unlike colour, font and width.
        if (changed(&Values::layer) && m_new.layer) send(DisplayModification.SetNewLayer, m_new.layer);
        send_switch(DisplayModification.SetPartiallyShaded, &Values::shaded, m_data.mixed.partial_shaded);
    }
    void send_translucency() {
        // Compared with two values because a preview updates old_obj but not current_translucency.
        // After a drag from 0 to 40 old_obj already holds 40, yet Apply still sees 40 against 0
        // and sends it.
        const bool is_new = changed(&Values::trans) || m_new.trans != m_data.current_translucency;
        // The flag is taken and cleared only in a journalled run; a preview does not evaluate the
        // exchange and so leaves the debt standing. A value of -1 is not sent in either case.
        const bool owed_to_journal = m_journalled && std::exchange(m_data.translucencyChangeNotYetJournaled, false);
        if ((is_new || owed_to_journal) && m_new.trans != -1) send(DisplayModification.SetNewTranslucency, m_new.trans);
    }
    void send_details() {
        send_switch(DisplayModification.SetFaceAnalysisMode, &Values::face_anal, m_data.mixed.face_analysis);
        if (grid_counts_changed_and_valid(m_old.uGrid, m_old.vGrid, m_new.uGrid, m_new.vGrid))
            send(DisplayModification.SetNewGrid, m_new.uGrid, m_new.vGrid);
        // The lines below write through m_change directly and not through send(), so they need
        // their own stop; after a failed creation the pointer is null.
        if (m_error) return;
        // The look counts from 0 while row 0 of the menu is "No Change", so Normal, row 1, becomes
        // 0 and Point, row 2, becomes 1.
        if (changed(&Values::facet_display) && m_new.facet_display > 0)
            m_change->looks[LOOK_facet_points] = m_new.facet_display - 1;
        if (changed(&Values::facet_sample)) m_change->looks[LOOK_facet_sample] = m_new.facet_sample;
        // Inherited values are all written, without comparing them with the old ones. The loop
        // needs the looks from LOOK_curve_analysis on to be numbered in the order of show_flags.
        if (m_data.inherit_curve_analysis) {
            m_change->analysis_scale = m_new.scale_factor;
            for (int flag = 0; flag < std::ssize(m_new.show_flags); ++flag)
                m_change->looks[static_cast<LOOK_e>(LOOK_curve_analysis + flag)] = m_new.show_flags[flag];
        }
        send_switch(DisplayModification.SetPoleDisplayState, &Values::pole_display, m_data.mixed.pole_display);
        send_switch(DisplayModification.SetKnotDisplayState, &Values::knot_display, m_data.mixed.knot_display);
    }

    // Uses what the sends have collected in m_change, so it has to follow them. Only layer,
    // colour, font and width are copied; the result of OBJ_MOD_ao_modify_update then counts as a
    // change when the fate of the undo mark is decided.
    void apply_to_analysis_objects() {
        for (const tag_t object : m_objects.analysis) {
            if (m_change->layer) ES_layer_move_entity(object, *m_change->layer);
            for (const LOOK_e look : {LOOK_color, LOOK_font, LOOK_width})
                if (m_change->changes(look)) LOOK_set(object, look, m_change->looks.at(look));
        }
        m_analysis_changed = OBJ_MOD_ao_modify_update(m_objects.analysis);
    }
    void end_monochrome() {
        // The flag is cleared even if no colour was sent, so it counts for one full update. A
        // failure below is shown to the user but does not make the update fail.
        if (!std::exchange(m_data.ends_monochrome, false) || !m_change->changes(LOOK_color)) return;
        if (const int error = OrvaneOpen::Preferences::PartVisualizationColorSetting.SetMonochromeDisplay(
                CONTEXT_ask_root_part(), false))
            report(error);
    }
    void conclude() {
        end_monochrome();
        const bool layer = m_change->layer.has_value();
        const bool font = m_change->changes(LOOK_font), width = m_change->changes(LOOK_width);
        if ((layer || font || width) && selection_has_faces(m_data.sel_list))
            mtStatusAreaImmediate(say_what_faces_ignore(layer, font, width));
        // Without a mark name the new values become the base for the next comparison, so a second
        // Apply sends only what has been edited since. With one, old_obj stays as it was.
        if (!m_new.mark_name) m_old = m_new;
        if (width) m_data.forceWidthChange = false;
    }

    Data& m_data;
    const Values& m_new = m_data.new_obj;
    Values& m_old = m_data.old_obj;
    const bool m_journalled;
    // Declared before m_has_group, which counts in it, since members are initialised in this
    // order.
    const SplitObjects m_objects = break_out_ao_objects_to_modify(m_data.sel_list);
    // A group's members have given no values, so what looks unchanged may not be.
    const bool m_has_group = std::ranges::count(m_objects.ordinary, RM_group, RM_ask_entity_type) > 0;
    JA_display_modification_s* m_change = nullptr;
    int m_error = 0;
    bool m_analysis_changed = false;
};

}  // namespace

// Runs one modification under the undo mark that suits the caller: a named one for the ribbon, the
// dialog's title otherwise, or none of its own if add_undo_marks is off or a preview has left a
// mark to share.
bool BUI__object_modify_update(int apply_changes, Data* data, bool changeTranslucencyOnly, int whichMethods) {
    const Trace traced(__func__);
    const bool for_ribbon = data->new_obj.mark_name && data->add_undo_marks;
    const char* mark_name = for_ribbon ? data->new_obj.mark_name : title;
    const int visibility = for_ribbon && !BUI__isPartReadOnly(data->sel_list) ? UNDO_hidden : UNDO_visible;
    SEL_unhighlight_list(data->sel_list);
    if (apply_changes == BUI_apply) data->unmarked_preview.reset();

    // A preview's mark is reused by the steps and the Apply that follow it, so that a whole drag
    // and its Apply are undone together.
    const bool sets_mark = data->add_undo_marks && !data->mark_set_without_apply;
    int mark = 0;
    if (const int error = sets_mark ? OrvaneOpen::Session.SetUndoMark.journalled(visibility, mark_name, &mark) : 0) {
        trace("Failed to set undo mark: error %d [%s]", error, ERROR_decode(error).c_str());
        return report(error);
    }
    Modification modification(*data, whichMethods == BUI_journalled);
    if (const int error = modification.apply(changeTranslucencyOnly)) {
        // Takes away the mark set above, which would otherwise stay behind for a change that
        // failed. A ribbon mark is left in place.
        if (sets_mark && !for_ribbon) JAM_log_failure(JA_SESSION_delete_undo_mark(mark, mark_name));
        return report(error);
    }
    const int error = sets_mark ? OrvaneOpen::Update.DoUpdate.journalled(mark) : 0;
    if (sets_mark) trace("Back from JA_UPDATE_do_update(): jaError: %d", error);
    // A locked part is found out only by the update, after the objects have changed. The undo has
    // to come before the deletion, since it needs the mark.
    if (error == QDMGR_part_is_locked) {
        JAM_log_failure(OrvaneOpen::Session.UndoToMark.journalled(mark, mark_name));
        JAM_log_failure(JA_SESSION_delete_undo_mark(mark, mark_name));
        return report(error);
    }

    if (!data->add_undo_marks) return true;
    if (!sets_mark || for_ribbon) {
        // Applying makes the preview's changes final: with the flag cleared,
        // discard_unapplied_changes no longer undoes to that mark.
        if (apply_changes == BUI_apply) data->mark_set_without_apply = false;
    } else if (!modification.changed_anything()) {
        // Without this an Apply with nothing to change would leave an undo step that does nothing.
        JAM_log_failure(JA_SESSION_delete_undo_mark(mark, mark_name));
    } else if (apply_changes == BUI_preview) {
        // Tells the next update to reuse this mark and discard_unapplied_changes that there is
        // something to undo.
        data->mark_set_without_apply = true;
    }
    return true;
}

void ObjectModify::discard_unapplied_changes(Data* data) {
    const Trace traced(__func__);
    // A preview without marks is let go of here. Setting the translucency back in the record at
    // once makes the next test false, so no further update runs for it.
    if (std::exchange(data->unmarked_preview, nullptr)) {
        data->new_obj.trans = data->current_translucency;
        data->translucencyChangeNotYetJournaled = false;
    }
    if (data->current_translucency != data->new_obj.trans) {
        data->new_obj.trans = data->current_translucency;
        // This update may set a mark and raise mark_set_without_apply itself, which is why that
        // flag is tested only afterwards.
        BUI__object_modify_update(BUI_preview, data, true, BUI_journalled);
    }
    if (!std::exchange(data->mark_set_without_apply, false)) return;
    // The mark's number was not kept, so the preview's mark has to be the latest one at this
    // point.
    const int mark = UNDO_QD_ask_latest_mark();
    if (const int error = OrvaneOpen::Session.UndoToMark.journalled(mark, nullptr)) {
        if (ERROR_ask_checking_level() > 0)
            ERROR_internal(source, __LINE__, "JA_SESSION_undo_to_mark failed: %d\n", error);
        return;
    }
    UNDO_QD_delete_mark(mark);
}
