// What the dialog of the coordinate-system constructor calls, from a pick to OK. Who answers false has refused, has
// told the user why, and has left the slot empty.
#pragma once
#include "numerix/transform.h"
#include "qdutilsint/csys/frame.h"
#include "qdutilsint/csys/ui_xform.h"

inline constexpr const char* UI_XFORM_dialog_command = "QDS::UI::Comp::CsysConstructor";  // its object is the frame

// ---- The frame and its menu ----
QDUTILSINT_EXPORT UI_XFORM_frame_s* UI_XFORM__open_frame(int memory_area);
QDUTILSINT_EXPORT void UI_XFORM__init_frame_data(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__configure_menu(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT UI_XFORM_base_method_t UI_XFORM__ask_base_method(int index);  // of the full menu
QDUTILSINT_EXPORT bool UI_XFORM__method_is_enabled(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method);
QDUTILSINT_EXPORT void UI_XFORM__set_base_mode(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method);
QDUTILSINT_EXPORT void UI_XFORM__set_prompt(UI_XFORM_frame_s* frame, bool with_cue, const char* text);
QDUTILSINT_EXPORT void UI_XFORM__invoke_csys_callback(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__reinitialize_data(UI_XFORM_frame_s* frame);  // forgets picks and results
QDUTILSINT_EXPORT void UI_XFORM__reinit_block_data(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__release_objects(UI_XFORM_frame_s* frame);  // what it holds goes, unless it is used

// ---- Constraints ----
QDUTILSINT_EXPORT void UI_XFORM__add_constraint(UI_XFORM_frame_s* frame, UI_XFORM_constraint_t type, tag_t object,
                                                int index);
QDUTILSINT_EXPORT void UI_XFORM__remove_constraint(UI_XFORM_frame_s* frame, int index);
QDUTILSINT_EXPORT bool UI_XFORM__constraint_is_valid(UI_XFORM_frame_s* frame, UI_XFORM_constraint_t type);
QDUTILSINT_EXPORT bool UI_XFORM__validate_point(UI_XFORM_frame_s* frame, tag_t point, int index);
// These also choose the next prompt.
QDUTILSINT_EXPORT UI_XFORM_csys_cond_t UI_XFORM__evaluate_block_constraints(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT UI_XFORM_csys_cond_t UI_XFORM__evaluate_constraints(UI_XFORM_frame_s* frame);

// ---- Picks. Each ends with a transform, when the constraints are enough for one. ----
QDUTILSINT_EXPORT bool UI_XFORM__process_selection(UI_XFORM_frame_s* frame, QDUI_selection_s* selection,
                                                   SEL_selected_object_s* selected, int index);
QDUTILSINT_EXPORT void UI_XFORM__process_deselection(UI_XFORM_frame_s* frame, tag_t object);
// No object empties the slot.
QDUTILSINT_EXPORT bool UI_XFORM_ProcessPlaneBlock(UI_XFORM_frame_s* frame, tag_t plane, int index,
                                                  UI_XFORM_base_method_t method);
QDUTILSINT_EXPORT bool UI_XFORM__process_point_block(UI_XFORM_frame_s* frame, tag_t point, int index);
QDUTILSINT_EXPORT bool UI_XFORM__process_vector_block(UI_XFORM_frame_s* frame, tag_t direction, int index);
// A plane entity for a flat face or a datum plane: one that follows it, unless it is one itself.
QDUTILSINT_EXPORT tag_t UI_XFORM__make_plane(UI_XFORM_frame_s* frame, tag_t planar, bool flip);

// ---- Filters: 1 accepts. The types are the object's type and subtype, the data is the frame. ----
QDUTILSINT_EXPORT int UI_XFORM__sel_filter_cb(tag_t* object, int types[2], void* frame, QDUI_selection_s* selection);
QDUTILSINT_EXPORT int UI_XFORM__block_sel_filter_cb(tag_t* object, void* frame, QDUI_selection_s* selection);
// Puts the coordinate system of a datum in place of its point, axis or plane.
QDUTILSINT_EXPORT int UI_XFORM__promote_csys_cb(tag_t* object, int types[2], void* frame, QDUI_selection_s* selection);
QDUTILSINT_EXPORT void UI_XFORM__sel_csys_of_obj(SEL_filter_s* filter, UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__sel_inferred(SEL_filter_s* filter, UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__sel_offset_csys(SEL_filter_s* filter, UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__sel_perp_curve(SEL_filter_s* filter, UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__sel_plane_dir(SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_XFORM__sel_three_planes(SEL_filter_s* filter, UI_XFORM_frame_s* frame);

// ---- Making the transform. A failure is shown, and leaves none. ----
QDUTILSINT_EXPORT void UI_XFORM__construct_xform_elem(UI_XFORM_frame_s* frame);  // of whatever the constraints are
QDUTILSINT_EXPORT void UI_XFORM__absolute_csys_option(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__csys_of_curview_option(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT int UI_XFORM__create_dynamic_csys(UI_XFORM_frame_s* frame);  // these three answer 0
QDUTILSINT_EXPORT int UI_XFORM__create_euler_tait_bryan_angles_csys(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT int UI_XFORM__create_offset_csys(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__create_offset_csys_from_deltas(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__update_after_create(UI_XFORM_frame_s* frame, bool ready);  // `ready`: prompts for OK
QDUTILSINT_EXPORT void UI_XFORM__delete_xform(UI_XFORM_frame_s* frame);

// ---- References ----
QDUTILSINT_EXPORT QDS::Math::Transform UI_XFORM__ask_seen_place(tag_t csys);              // in the displayed part
QDUTILSINT_EXPORT void UI_XFORM__CreateFixedCsys(UI_XFORM_frame_s* frame, bool at_wcs);   // else the absolute one
QDUTILSINT_EXPORT void UI_XFORM__ShowHideHiddenCsys(UI_XFORM_frame_s* frame, bool show);  // hiding is for good
QDUTILSINT_EXPORT int UI_XFORM__display_temp_dirr(tag_t direction, bool display);         // answers its label

// Handles at the frame's placement. They change it as they are dragged, and then call back.
QDUTILSINT_EXPORT std::unique_ptr<UI_XFORM_positioning> UI_XFORM__create_positioning(UI_XFORM_frame_s* frame,
                                                                                     std::function<void()> moved);

// ---- OK and Apply ----
QDUTILSINT_EXPORT int UI_XFORM__process_okay_apply(UI_XFORM_frame_s* frame);  // answers 1
QDUTILSINT_EXPORT void UI_XFORM__create_csystem(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__get_rotation_scalars(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__get_euler_rotation_scalars(UI_XFORM_frame_s* frame);
// Afterwards the options point to what the inner constructor is to run with: the caller's own, or the record.
QDUTILSINT_EXPORT void UI_XFORM__get_point_options(UI_XFORM_frame_s* frame, UI_XFORM_options_s* options,
                                                   UI_POINT_options_s* record);
QDUTILSINT_EXPORT void UI_XFORM__get_dirr_options(UI_XFORM_frame_s* frame, UI_XFORM_options_s* options,
                                                  UI_DIRR_options_s* record);

// ---- Editing ----
QDUTILSINT_EXPORT void UI_XFORM__get_xform_from_csys(UI_XFORM_frame_s* frame);
// Method, constraints and formulas of the frame's coordinate system. 0, or the code that a lost parent gives.
QDUTILSINT_EXPORT int UI_XFORM__set_from_parms(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM__delete_parms(tag_t csys);  // it stays where it is
