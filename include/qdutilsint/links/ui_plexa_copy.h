// The commands that copy geometry into other parts, as links. Each is one step for the user's undo, and leaves nothing
// behind when it is cancelled or fails. A null occurrence means the displayed part itself.
#pragma once
#include "corebase/archive.h"
#include "qdutilsint/export.h"

// Beside the toolkit's responses: the user has undone the command while its dialog was up.
constexpr int UI_PLEXA_copy_undone = 11, UI_PLEXA_linked_part_undone = 8;

// ---- "Interpart Copy" ----
// From that component into others of the displayed assembly. Answers the dialog's response.
QDUTILSINT_EXPORT int UI_PLEXA_copy_geometry(tag_t context_part, tag_t context_occurrence);
// These two make position independent links, and answer 0.
QDUTILSINT_EXPORT int UI_PLEXA_copy_geometry_to_part();
QDUTILSINT_EXPORT int UI_PLEXA_copy_geometry_to_new_part();

enum UI_PLEXA_copy_flag_e {
    UI_PLEXA_copy_points = 1,  // also by snapping, which ends the dialog with MT_BACK
    UI_PLEXA_copy_curves = 2,  // edges, too
    UI_PLEXA_copy_datums = 8,
    UI_PLEXA_copy_faces = 16,
    UI_PLEXA_copy_bodies = 64
};
// Ends at the first pick. Answers the dialog's response; its undo mark stays whatever that is.
QDUTILSINT_EXPORT int UI_PLEXA_copy_geometry_to_work_part(int flags);

// The dialog of those four, under the caller's undo mark.
QDUTILSINT_EXPORT int ui_plexa_interpart_copy_dialog(tag_t context_part, tag_t context_occurrence, bool to_part,
                                                     bool to_work_part, int flags, int mark, bool body_option,
                                                     tag_t target_part);

// ---- New parts. These answer the dialog's response, and MT_CANCEL for a part of another customer environment. ----
// The first two display the new part.
QDUTILSINT_EXPORT int UI_PLEXA_create_linked_part(tag_t source_part, tag_t source_occurrence);
QDUTILSINT_EXPORT int UI_PLEXA_create_linked_mirror_part(tag_t part);
// "Create New Level": each OK or Apply adds a component with links to what is selected, and is a step for undo.
QDUTILSINT_EXPORT int UI_PLEXA_create_component(tag_t parent_part, tag_t context_occurrence);

constexpr std::size_t UI_PLEXA_part_name_size = 3469;
// Asks for an empty part and makes it: 0, else 1. The name comes in as a proposal, and goes out in full. Units are 1
// for millimetres, 2 for inches, and go both ways too. The response is the dialog's, the error that of the name.
QDUTILSINT_EXPORT int UI_PLEXA_CreatePart(const char* cue, char part_name[UI_PLEXA_part_name_size], bool model_category,
                                          int* units, int* response, int* error);

QDUTILSINT_EXPORT int UI_PLEXA_copy_component_as(tag_t component);  // 0; errors are raised
