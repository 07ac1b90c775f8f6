/*
 * Offers picks through functions that take and return their values by pointer. They meet in
 * select_by_message, which runs the pick and records its outcome in the shared acom as well as in
 * the arguments. A registered filter waits in this file until the next selection with a menu uses
 * it up.
 */
#include "qdutilsint/selection/sel_ftn.h"

#include <utility>

#include "modelaid/neighbours.h"
#include "numerix/acom.h"
#include "undoledger/ki.h"

// Allocated and not deleted, so no destructor runs for it at exit.
static auto& registered_filter = *new SEL_filter_procedure_t;
void gt1052x_register_filter(SEL_filter_procedure_t filter) { registered_filter = std::move(filter); }

static int select_by_message(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int options, SEL_filter_procedure_t filter,
                             double position[3], tag_t* object) {
    const SEL_pick_s pick = gt1052(cue, C_MSG_ask_entries(menu), options, std::move(filter));
    // Recorded for every response, before the early return. The position and object are written
    // only when something was given.
    acom.selected_by_name = pick.by_name;
    if (pick.response != RESPONSE_GIVEN) return pick.response;
    *object = pick.object.tag;
    // A pick by name has no place on the screen, so the caller's position gets the undefined point
    // too.
    acom.pick_point = pick.by_name ? acom.undefined_point : pick.object.point;
    position[0] = acom.pick_point.x;
    position[1] = acom.pick_point.y;
    position[2] = acom.pick_point.z;
    return RESPONSE_GIVEN;
}

// Passes an empty filter and leaves a registered one waiting.
void sel_ftn_select_no_menu(const C_MSG_PTR* cue, const int* options, int* response, double position[3],
                            tag_t* object) {
    *response = select_by_message(*cue, {}, *options, {}, position, object);
}
void b109(const C_MSG_PTR* cue, const int* options, int* response, double position[3], tag_t* object) {
    sel_ftn_select_no_menu(cue, options, response, position, object);
}
void sel_ftn_select_with_menu_x(const C_MSG_PTR* menu, const C_MSG_PTR* cue, const int* options, const int* mode,
                                int* by_name, int* response, double position[3], tag_t* object) {
    // The registered filter is taken out before the pick starts, so it holds for one selection,
    // whatever the response.
    const int all_options = *options | (*mode ? GT_offer_ok : 0);
    *response = select_by_message(*cue, *menu, all_options, std::exchange(registered_filter, {}), position, object);
    *by_name = acom.selected_by_name;
}

void b1070(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options, const tag_t* required_body, const int*,
           int* response, int* found, tag_t* face, tag_t* body) {
    *face = NULL_TAG;
    b120();
    b1271(SEL_faces);
    if (*required_body)
        gt1052x_register_filter([required = es7009(*required_body)](SEL_selected_object_s* candidate, auto*) {
            return es7009(candidate->tag) == required;
        });
    int mode = 0, by_name;
    double position[3];
    sel_ftn_select_with_menu_x(menu, cue, options, &mode, &by_name, response, position, face);
    *found = *response == RESPONSE_GIVEN;
    // The body is written only when a face was found, while the face is null otherwise.
    if (*found) *body = es7009(*face);
}

void b1077(const C_MSG_PTR* cue, const int* options, int* response, tag_t* object, tag_t* body) {
    b120();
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
    // The count is already written by now, but the lists stay as they were.
    if (*response == RESPONSE_BACK || *response == RESPONSE_CANCEL) return;
    // Both lists receive the same tags.
    for (const int list : {*objects, *bodies}) {
        pxerr(KI_delivl(list), "KI_delivl");
        pxerr(KI_ptinli(list, selected), "KI_ptinli");
    }
}
