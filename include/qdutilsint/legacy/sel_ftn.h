// Picking one object, or several bodies, for the numbered routines. The types are those of the common mask
// (widgetry/selection/sel_legacy.h), the options those of widgetry/gestures/gt.h, the responses those of
// corebase/c_msg.h. Positions are in the displayed part.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/selection/sel_legacy.h"

// For the next selection of those that end in _x, and only for that. These answer 0 where an error has ended them.
QDUTILSINT_EXPORT void gt1052x_register_filter(SEL_filter_procedure_t filter);

QDUTILSINT_EXPORT void sel_ftn_select_no_menu(const C_MSG_PTR* cue, const int* options, int* response,
                                              double position[3], tag_t* object);
QDUTILSINT_EXPORT void b109(const C_MSG_PTR* cue, const int* options, int* response, double position[3],
                            tag_t* object);  // the same
QDUTILSINT_EXPORT void b100(const C_MSG_PTR* cue, const int* options, int* response, tag_t* object);
QDUTILSINT_EXPORT void sel_ftn_select_no_menu_x(const C_MSG_PTR* cue, const int* options, int* response,
                                                double position[3], tag_t* object);
// A mode other than 0 offers OK. The menu's first entry answers RESPONSE_MENU.
QDUTILSINT_EXPORT void sel_ftn_select_with_menu(const C_MSG_PTR* menu, const C_MSG_PTR* cue, const int* options,
                                                const int* mode, int* by_name, int* response, double position[3],
                                                tag_t* object);
QDUTILSINT_EXPORT void b104(const C_MSG_PTR* cue, const int* options, const C_MSG_PTR* menu, int* response,
                            tag_t* object);
QDUTILSINT_EXPORT void sel_ftn_select_with_menu_x(const C_MSG_PTR* menu, const C_MSG_PTR* cue, const int* options,
                                                  const int* mode, int* by_name, int* response, double position[3],
                                                  tag_t* object);

// A face; of the required body, unless that is none.
QDUTILSINT_EXPORT void b1070(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options,
                             const tag_t* required_body, const int*, int* response, int* found, tag_t* face,
                             tag_t* body);
QDUTILSINT_EXPORT void b1073(const C_MSG_PTR* cue, const int* options, int* response, tag_t* face);  // any face
QDUTILSINT_EXPORT void b1077(const C_MSG_PTR* cue, const int* options, int* response, tag_t* object,
                             tag_t* body);  // a body
// Several bodies, into both kernel lists; Back and Cancel leave those as they are.
QDUTILSINT_EXPORT void b1078(const C_MSG_PTR* cue, const int* options, int* response, const int* objects,
                             const int* bodies, int* count);

// Two objects with one pick, where they cross or meet on the screen.
QDUTILSINT_EXPORT void b203(const C_MSG_PTR* cue, const int* options, int* response, double position[3], tag_t* first,
                            tag_t* second);
// The object nearest to a position, or none. It is highlighted; with SEL_DESELECT, it no longer is.
QDUTILSINT_EXPORT void b223(const double position[3], const int* options, tag_t* object);

// An object of the kind that the mode names; a spline with any other. OK is offered.
enum { TOL_line = 1, TOL_anything = 2, TOL_arc = 3 };
QDUTILSINT_EXPORT void tol102(const C_MSG_PTR* cue, const int* mode, tag_t* object, int* response);
