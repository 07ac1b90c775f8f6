// Edit Object Display, and what it shares with the ribbon: a record of the selected objects' looks, which is filled
// from them, changed by the user, and applied where it then differs.
#pragma once
#include <array>
#include <vector>

#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "shapeops/obj_mod.h"
#include "widgetry/selection/sel.h"

namespace QDS::SEL {
using FilterList = SEL_filter_s;
}

enum BUI_three_state_t { NO_OPTION = 0, YES_OPTION = 1, NO_CHANGE_OPTION = 2 };  // the last: the objects differ

// Where the objects differ, a value says "no change": 0, or as its line tells.
struct bui_object_modify_type_t {
    int layer = 0;
    int color = 0;                    // -1 while the dialog is up and none is chosen
    int font = 0, width = 0;          // rows of their menus; no_change()
    int show_object_name = 0;         // of three states
    int facet_display = 0;            // the marker of a facet body's points, plus 1; no_change()
    int facet_sample = 0;             // no_change()
    int point_symbol = 0;             // a row of its menu
    int point_show_through = 0;       // of three states
    std::array<int, 4> show_flags{};  // of a curve's analysis
    double scale_factor = 1;          // of a curve's analysis
    int uGrid = 0, vGrid = 0;         // up to BUI_most_grid_lines; both -1
    int trans = 0;                    // in percent; -1
    int shaded = 0, face_anal = 0, pole_display = 0, knot_display = 0;  // of three states
    const char* mark_name = nullptr;  // of the undo mark, borrowed; only the ribbon has one

    int no_change() const { return mark_name ? -1 : 0; }
};
constexpr int BUI_most_grid_lines = 10000;

enum BUI_session_translucency_t { BUI_translucency_off = 0, BUI_translucency_on = 1, BUI_translucency_for_now = 2 };

struct BUI_findings_t {  // about the objects, since the last were chosen
    bool facet_body_selected = false;
    bool point_selected = false;        // one that is no occurrence
    bool point_marker_editable = true;  // of the last such
};
struct BUI_mixed_values_t {  // the objects differ in this, so that its toggle has a third state
    bool partial_shaded = true, face_analysis = true, pole_display = true, knot_display = true;
    bool show_object_name = true, point_show_through = true;
};

class UNDO_change;
struct bui_object_modify_data_t {
    bui_object_modify_type_t new_obj{};  // to be applied
    bui_object_modify_type_t old_obj{};  // of the selection
    SEL_list_s* sel_list = nullptr;      // the caller's
    int current_translucency = 0;        // as last applied; it comes back when a preview is discarded
    int int_apply_to_all_faces = 0, int_apply_to_owning_parts = 0;
    bool add_undo_marks = false;
    bool mark_set_without_apply = false;              // a preview has set the mark, and the next updates use it
    std::shared_ptr<UNDO_change> unmarked_preview{};  // takes it back where the caller wants no marks
    int session_translucency = BUI_translucency_off;
    OBJ_PREFS_ao_data_s ao_data{};  // on the Analysis page
    bool ao_selected = false;       // the last object is an analysis object
    bool only_grids_selected = false, only_images_selected = false, only_point_cloud_selected = false;
    bool only_cae_objs_selected = false;
    bool owning_parts_allowed = false;
    bool translucencyChangeNotYetJournaled = false;
    bool ends_monochrome = false;             // drawings show colours again together with the new one, in its undo step
    QDS::OM::Set* groupMembersSet = nullptr;  // the caller's, while objects are processed: these give no values
    std::vector<tag_t> curve_tags{};
    int num_processed = 0;
    int num_bsurf_faces = 0, num_faces_showing_poles = 0, num_faces_showing_knots = 0;  // splines count too
    bool merge = false, merge_face = false;  // the next object, or face, is not the first
    bool solid_body_selected = false;
    bool only_points_selected = false;  // or centerlines, or hatches
    bool part_occurrence_selected = false;
    bool found_only_display_part_objects = false;
    bool is_fem_or_simulation_part = false;
    bool doSelection = false;  // the command goes back to selecting
    bool undoHasBeenLockedHere = false;
    bool forceWidthChange = false;  // an object has a legacy width: the width is applied even if it is unchanged
    bool grid_editable = false;
    bool only_view_labels_selected = false;
    bool canTranslucencyBeChangedForAnyEntity = false;
    BUI_findings_t found{};
    BUI_mixed_values_t mixed{};
    bool inherit_curve_analysis = false, inherit_analysis_object = false;  // values come from such an object
};

QDUTILSINT_EXPORT void BUI_modify_object(bool add_undo_marks);  // the command

// ---- Selecting ----
constexpr int BUI_object_display_dialog = 2051;  // by which other applications add to its filter
QDUTILSINT_EXPORT void BUI__InitializeSelection(tag_t part, QDS::SEL::FilterList& main_filters,
                                                QDS::SEL::FilterList& face_filters);
// Adds the members of the groups in the list. Those that weren't in it, and are no occurrences, go into the set too.
QDUTILSINT_EXPORT void BUI__preprocess_for_group(SEL_list_s* list, QDS::OM::Set* group_members);
QDUTILSINT_EXPORT bool BUI__isPartReadOnly(SEL_list_s* list);  // the displayed part is, and has one of these objects

// ---- Filling the record ----
QDUTILSINT_EXPORT void BUI__InitializeModifyData(tag_t part, bui_object_modify_data_t* data, SEL_list_s* list,
                                                 bool add_undo_marks);
// Merges the object's looks into old_obj. It clears the "only" flags that it doesn't fit; the caller has set them.
QDUTILSINT_EXPORT void BUI__ProcessSelectedObject(bui_object_modify_data_t* data, SEL_selected_object_s* entry);

// ---- Applying it ----
enum { BUI_preview = 0, BUI_apply = 1 };
enum { BUI_journalled = 1, BUI_unjournalled = 2 };
// False: nothing has changed, and the user was told why.
QDUTILSINT_EXPORT bool BUI__object_modify_update(int apply_changes, bui_object_modify_data_t* data,
                                                 bool changeTranslucencyOnly, int whichMethods);
QDUTILSINT_EXPORT bool BUI__showMonochromeWarning(bui_object_modify_data_t* data);  // true: the user was asked
QDUTILSINT_EXPORT bool BUI__showWarningIfFacesColoredByFeature(bui_object_modify_data_t* data);  // true: don't apply

// Switches translucency on in the current window, for good or for now; any other setting ends a switch for now. The
// state is the record's.
QDUTILSINT_EXPORT void BUI_set_session_translucency(int new_setting, int* session_translucency);
// With BUI_apply, a switch for now stays if the user agrees. Else it ends.
QDUTILSINT_EXPORT void BUI_reset_session_translucency(int apply_changes, int* session_translucency);

// ---- For other dialogs; 0, or an error code ----
struct KQ_PART_load_status_s;
QDUTILSINT_EXPORT int JA_PART_LOAD_STATUS_dispose(KQ_PART_load_status_s* status);  // empties it
QDUTILSINT_EXPORT int JA_SESSION_delete_undo_mark(int mark, const char* name);
