/*
 * Lets the user select objects through calls that pass everything by pointer. Most of them end in
 * select_by_message, which runs the selection and leaves the picked point and the by-name flag in
 * acom for later readers. What may be picked is set beforehand with b120 and the calls that follow
 * it, either here or by the caller. A filter can be registered as well, but only the calls ending
 * in _x use it, and each uses it up. Bodies in bulk and the object nearest to a position take
 * routes of their own.
 */
#include "qdutilsint/legacy/sel_ftn.h"

#include <utility>

#include "corebase/error.h"
#include "modelaid/neighbours.h"
#include "numerix/acom.h"
#include "occtree/as_shown.h"
#include "undoledger/ki.h"
#include "viewkit/shown.h"
#include "widgetry/selection/sel_area.h"

// Holds at most one filter, waiting for the next call that ends in _x. Registering another
// replaces it.
static auto& registered_filter = *new SEL_filter_procedure_t;
void gt1052x_register_filter(SEL_filter_procedure_t filter) { registered_filter = std::move(filter); }

// The object and the position are written only when the response is RESPONSE_GIVEN; otherwise the
// caller's values stay.
static int select_by_message(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int options, SEL_filter_procedure_t filter,
                             double position[3], tag_t* object) {
    const SEL_pick_s pick = gt1052(cue, C_MSG_ask_entries(menu), options, std::move(filter));
    // Set before the response is checked, so the flag also belongs to this selection when the user
    // backs out.
    acom.selected_by_name = pick.by_name;
    if (pick.response != RESPONSE_GIVEN) return pick.response;
    *object = pick.object.tag;
    // A name says nothing about a place, so callers then get the undefined point as their
    // position.
    acom.pick_point = pick.by_name ? acom.undefined_point : pick.object.point;
    position[0] = acom.pick_point.x;
    position[1] = acom.pick_point.y;
    position[2] = acom.pick_point.z;
    return RESPONSE_GIVEN;
}

// Passes an empty filter, and a registered one stays waiting.
void sel_ftn_select_no_menu(const C_MSG_PTR* cue, const int* options, int* response, double position[3],
                            tag_t* object) {
    *response = select_by_message(*cue, {}, *options, {}, position, object);
}
void b109(const C_MSG_PTR* cue, const int* options, int* response, double position[3], tag_t* object) {
    sel_ftn_select_no_menu(cue, options, response, position, object);
}
// The position is dropped here but can still be read from acom.pick_point.
void b100(const C_MSG_PTR* cue, const int* options, int* response, tag_t* object) {
    double position[3];
    sel_ftn_select_no_menu(cue, options, response, position, object);
}

// A mode other than 0 adds the OK button; 0 does not take away one that the options already ask
// for.
static int add_mode(int options, int mode) { return options | (mode ? GT_offer_ok : 0); }

void sel_ftn_select_with_menu(const C_MSG_PTR* menu, const C_MSG_PTR* cue, const int* options, const int* mode,
                              int* by_name, int* response, double position[3], tag_t* object) {
    *response = select_by_message(*cue, *menu, add_mode(*options, *mode), {}, position, object);
    *by_name = acom.selected_by_name;
}
// Takes the cue first and the menu later, while the function it calls wants the menu first.
void b104(const C_MSG_PTR* cue, const int* options, const C_MSG_PTR* menu, int* response, tag_t* object) {
    int mode = 0, by_name;
    double position[3];
    sel_ftn_select_with_menu(menu, cue, options, &mode, &by_name, response, position, object);
}

// ---- With the registered filter ----
void sel_ftn_select_with_menu_x(const C_MSG_PTR* menu, const C_MSG_PTR* cue, const int* options, const int* mode,
                                int* by_name, int* response, double position[3], tag_t* object) {
    *response = 0;
    // Cleared along with the response, so an error before the pick cannot leave the values of an
    // earlier selection.
    acom.selected_by_name = false;
    ERROR_catch("sel_ftn", [&] {
        // The exchange below empties the registered filter before the selection starts, so it
        // serves one selection even if that one fails.
        const int all_options = add_mode(*options, *mode);
        *response = select_by_message(*cue, *menu, all_options, std::exchange(registered_filter, {}), position, object);
        return 0;
    });
    *by_name = acom.selected_by_name;
}
void sel_ftn_select_no_menu_x(const C_MSG_PTR* cue, const int* options, int* response, double position[3],
                              tag_t* object) {
    const C_MSG_PTR no_menu;
    int mode = 0, by_name;
    sel_ftn_select_with_menu_x(&no_menu, cue, options, &mode, &by_name, response, position, object);
}

// ---- Faces and bodies ----
void b1070(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options, const tag_t* required_body, const int*,
           int* response, int* found, tag_t* face, tag_t* body) {
    *face = NULL_TAG;
    // Sets the mask anew for faces, replacing what the caller had set up.
    b120();
    b1271(SEL_faces);
    // Only faces of the required body pass. Both sides go through es7009 so that bodies are
    // compared with bodies. The selection just below uses the filter up, so it must stay the next
    // one to run.
    if (*required_body)
        gt1052x_register_filter([required = es7009(*required_body)](SEL_selected_object_s* candidate, auto*) {
            return OCC_is_same_object(es7009(candidate->tag), required);
        });
    int mode = 0, by_name;
    double position[3];
    sel_ftn_select_with_menu_x(menu, cue, options, &mode, &by_name, response, position, face);
    *found = *response == RESPONSE_GIVEN;
    // The body is left as it was when no face was picked, whereas the face is null by then.
    if (*found) *body = es7009(*face);
}

void b1073(const C_MSG_PTR* cue, const int* options, int* response, tag_t* face) {
    const C_MSG_PTR no_menu;
    const int all_options = *options | GT_existing_mask;
    // A null body means that no filter is registered, so faces of any body can be picked.
    tag_t any_body = NULL_TAG, body;
    int found;
    b1070(cue, &no_menu, &all_options, &any_body, nullptr, response, &found, face, &body);
}

void b1077(const C_MSG_PTR* cue, const int* options, int* response, tag_t* object, tag_t* body) {
    b120();
    // Only solids are opened, which is why the object can be handed back as the body too. Both are
    // null if nothing was picked.
    b123(RM_solid);
    *object = NULL_TAG;
    double position[3];
    sel_ftn_select_no_menu(cue, options, response, position, object);
    *body = *object;
}

void b1078(const C_MSG_PTR* cue, const int* options, int* response, const int* objects, const int* bodies, int* count) {
    std::vector<tag_t> selected;
    *response = SEL_select_bodies(*cue, *options, &selected);
    *count = static_cast<int>(selected.size());
    // On back or cancel both lists keep their contents. Any other response replaces them, even
    // with an empty selection.
    if (*response == RESPONSE_BACK || *response == RESPONSE_CANCEL) return;
    // Both lists receive the same tags.
    for (const int list : {*objects, *bodies}) {
        pxerr(KI_delivl(list), "KI_delivl");
        pxerr(KI_ptinli(list, selected), "KI_ptinli");
    }
}

// ---- By position ----
static tag_t select_nearest(const double position[3], int options, tag_t other_than) {
    QDUI_selection_s selection;
    SEL_set_defaults(&selection, GIT_GCB_SINGLE_SELECTION, options, [other_than](SEL_selected_object_s* object, auto*) {
        // Compares what the tags locate rather than the tags, so another tag for the same thing is
        // left out too.
        return DSS_locate(object->tag) != DSS_locate(other_than);
    });
    // Has to follow SEL_set_defaults, which fills in the same structure.
    SEL_load_filter_from_common(&selection.filter);
    const auto nearest = SEL__nearest(&selection, {position[0], position[1], position[2]});
    // With nothing in reach no object is selected or deselected.
    if (!nearest) return NULL_TAG;
    (options & SEL_DESELECT ? gt310 : gt311)(nearest->tag);
    return nearest->tag;
}
void b223(const double position[3], const int* options, tag_t* object) {
    *object = select_nearest(position, *options, NULL_TAG);
}

// One click gives two curves: the user picks the first, and the second is the nearest other one at
// the same position. If the user leaves, the second is not written.
void b203(const C_MSG_PTR* cue, const int* options, int* response, double position[3], tag_t* first, tag_t* second) {
    for (;;) {
        sel_ftn_select_no_menu(cue, options, response, position, first);
        if (*response != RESPONSE_GIVEN) return;
        *second = select_nearest(position, *options, *first);
        if (*second) return;
        // The first was already selected, so it is released before the user is asked again.
        gt310(*first);
        mtMessage(gt251(*cue).title, {"Cannot find two curves within ", "the selection ball radius."});
    }
}

// ---- By kind ----
void tol102(const C_MSG_PTR* cue, const int* mode, tag_t* object, int* response) {
    b120();
    if (*mode == TOL_anything)
        b126();
    else
        b123(*mode == TOL_line ? RM_line : *mode == TOL_arc ? RM_arc : RM_spline);
    const int options = GT_offer_ok;
    b100(cue, &options, response, object);
}
