// The coordinate-system constructor, for those who want a coordinate system from the user.
//
//   UI_XFORM_options_s options;
//   UI_XFORM_init_options(&options);
//   int response = 0;
//   const tag_t csys = UI_XFORM_construct(&options, &response);
//   if (response == MT_OK) place_at(options.origin, options.x_axis, options.y_axis);
#pragma once
#include "qdutilsint/csys/options.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void UI_XFORM_init_module();
QDUTILSINT_EXPORT void UI_XFORM_init_options(UI_XFORM_options_s* options);

// The options may be null; only OK changes them. A new coordinate system is condemned: it lasts while something refers
// to it, or once the caller has shown it. One that is edited keeps its tag.
QDUTILSINT_EXPORT tag_t UI_XFORM_construct(UI_XFORM_options_s* options, int* response);

// The coordinate system that this one was taken from by CSYS of Object; else itself.
QDUTILSINT_EXPORT tag_t UI_XFORM_get_reference_csys(tag_t csys);

// ---- For those who hold a frame (frame.h) ----
QDUTILSINT_EXPORT void UI_XFORM_free(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT void UI_XFORM_set_method(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method);  // of its menu
QDUTILSINT_EXPORT UI_XFORM_base_method_t UI_XFORM_ask_method(UI_XFORM_frame_s* frame);
QDUTILSINT_EXPORT int UI_XFORM_ask_index_of_method(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method);  // or -1
