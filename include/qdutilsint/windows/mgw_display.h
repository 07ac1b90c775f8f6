// What graphics windows show: putting a view into one, and taking its layout out again.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// In a transient layout of its own, fitted; a view that is on display already is copied. None is the work view. False,
// with nothing changed, for a window that isn't empty and for what is no modelling view of a part ready for display.
QDUTILSINT_EXPORT bool MGW_display_view_in_window(tag_t view, int window);

// With the window and its layout current meanwhile. Answers what the operation does; 0 without one, or without a
// window.
QDUTILSINT_EXPORT int MGW_do_operation_in_window(int window, int (*operation)(int window, void* data), void* data);

// Answers the layout that it showed. If that was the current one, the window that was used last takes over.
QDUTILSINT_EXPORT tag_t MGW_undisplay_layout_in_window(int window);
QDUTILSINT_EXPORT void MGW_delete_views_in_window(int window);  // the same, and deletes what was transient of it
QDUTILSINT_EXPORT void MGW_undisplay_all_layouts_for_part(tag_t part);
