// Design in context: a button by which the user, while another dialog asks for geometry, links some from another part
// and hands the copy to that dialog. It is offered where QDII_DESIGN_IN_CONTEXT and "Assemblies_AllowInterPart" allow.
#pragma once
#include "corebase/archive.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;
struct QDUI_selection_s;

constexpr int UI_DC_button = 5243;
using UI_DC_callback_t = void (*)(void* owner, tag_t created);

// For one client at a time. The copy goes into its selection or, without one, to its callback; the link is put before
// its feature, if it has one. The flags are of UI_PLEXA_copy_flag_e.
QDUTILSINT_EXPORT void ui_dc_enable(QDUI_selection_s* selection, void* owner, int flags, FEATURE_RECORD* feature,
                                    UI_DC_callback_t callback, bool lock_update);
QDUTILSINT_EXPORT void UI_DC_enable_with_auto_submit(QDUI_selection_s* selection, void* owner, int flags,
                                                     FEATURE_RECORD* feature, bool lock_update);
QDUTILSINT_EXPORT void UI_DC_disable();

QDUTILSINT_EXPORT void UI_DC_create_linked_geometry();   // what the button does
QDUTILSINT_EXPORT void UI_DC_handle_special(int value);  // 1: a special function begins; else it has ended
