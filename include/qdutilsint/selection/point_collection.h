// Asking the user for points in an order: a chain through existing ones, points that are given one by one, or those of
// a file. Coordinates are the work part's. Unless coincident points are kept, chains and files pass over a point that
// repeats the one before it.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct KQ_UI_chained_points_s {
    double point[3];
    tag_t object;  // none for a point that is no object
};
// Answers MT_OK, MT_BACK or MT_CANCEL. With OK the points are the caller's, for SM_free; else there are none.
QDUTILSINT_EXPORT void SEL_select_point_collection(const char* title, bool keep_coincident,
                                                   KQ_UI_chained_points_s** points, int* count, int* response);

enum SEL_point_method_e {
    SEL_ask_for_method,
    SEL_chain_from_all,
    SEL_chain_in_rectangle,
    SEL_chain_in_polygon,
    SEL_construct_points,
    SEL_read_points
};
enum SEL_point_mode_e { SEL_without_files, SEL_with_files, SEL_end_after_file };
// The choice is the method to begin with, and becomes the last one chosen. The point options are the point
// constructor's method word. With RESPONSE_OK the list (corebase/wf.h) is the caller's, and each element holds a tag
// and three coordinates; with Back and Cancel, list and count are 0.
QDUTILSINT_EXPORT void b150(const C_MSG_PTR* title, int* choice, const int* keep_coincident, const int* mode,
                            int* point_options, int* list, int* count, int* response);
