// The side of a surface.
#include "modelaid/neighbours.h"
#include "modelstore/solid.h"
#include "qdutilsint/legacy/indicate.h"
#include "qdutilsint/legacy/sel_ftn.h"

static bool is_surface(tag_t object) {
    const int type = RM_ask_entity_type(object);
    if (type == RM_surface || (type == RM_solid && ES_solid_is_a_sheet_body(es7009(object)))) return true;
    gt112(C_MSG_make(type == RM_solid ? "Object Must Be a Sheet" : "Object Must Be a Surface"));
    return false;
}

static bool evaluate(tag_t surface, EM_normal_s* normal) {
    const int error = sp314(surface, normal);
    pxerr(error, "sla104");
    return !error;
}

static int obtain_surface(tag_t* surface, EM_normal_s* normal) {
    const C_MSG_PTR cue = C_MSG_make("Select Surface*For Normal Orientation");
    for (;;) {
        int options = 0, response = RESPONSE_GIVEN;
        double position[3];
        if (!*surface) b109(&cue, &options, &response, position, surface);
        if (response != RESPONSE_GIVEN || (is_surface(*surface) && evaluate(*surface, normal))) return response;
        gt310(*surface);
        *surface = NULL_TAG;
    }
}

static int choose_side(tag_t surface, EM_normal_s* normal) {  // OK shows it again
    enum { yes = RESPONSE_GIVEN, no };
    constexpr int entry_of_no = 2;
    for (;;) {
        b601(normal->point, normal->normal);
        int response;
        gt101(C_MSG_make("Reverse Direction of Normal*Choose Option*Redisplay Normal"), C_MSG_make_menu("Yes*No*"),
              entry_of_no, GT_offer_extra, &response);
        if (response == no) return RESPONSE_OK;
        if (response == RESPONSE_BACK || response == RESPONSE_CANCEL) return response;
        if (response != yes) continue;
        *normal = {normal->point, -normal->normal, -normal->sense};
        if (RM_ask_entity_type(surface) == RM_surface) es1619(surface);  // a sheet stays as it is
    }
}

void sla104(const bool* extra_type, tag_t* surface, int* direction, int* response) {
    do {
        *direction = 0;
        b120();
        b1271(SEL_faces);
        if (*extra_type) b1271(SEL_extra_surfaces);
        EM_normal_s normal;
        *response = obtain_surface(surface, &normal);
        if (*response != RESPONSE_GIVEN) return;
        *response = choose_side(*surface, &normal);
        *direction = normal.sense;
        gt310(*surface);
    } while (*response == RESPONSE_BACK);
}
