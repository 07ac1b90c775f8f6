// The numbered routines, each as a command that tells what came of it.
#include "application/legacy/pick_command.h"
#include "numerix/acom.h"
#include "qdutilsint/legacy/indicate.h"
#include "qdutilsint/legacy/lists.h"
#include "qdutilsint/legacy/points.h"
#include "undoledger/ki.h"

static void list(decltype(&b1071) routine, const char* title) {
    const C_MSG_PTR cue = C_MSG_make(title);
    KI_scratch_list objects, bodies;
    tag_t body = NULL_TAG;
    int options = 0, same_body = 0, response, count, body_count;
    routine(&cue, &options, &same_body, &body, &response, &objects.number, &count, &bodies.number, &body_count);
    tell_listed(objects.values());
}

static void indicate() {
    const C_MSG_PTR cue = C_MSG_make("Indicate Objects");
    int options = 0, response;
    b120();
    b102(&cue, &options, &acom_most_objects, &response);
    tell_listed(acom.objects);
}

static void orient_normal() {
    const bool extra_type = false;
    tag_t surface = NULL_TAG;
    int direction, response;
    sla104(&extra_type, &surface, &direction, &response);
    b609();
    if (response == RESPONSE_OK) UI_print(direction > 0 ? "The normal is the sheet's own." : "The normal is reversed.");
}

static void pick_control_points() {
    const C_MSG_PTR cue = C_MSG_make("Control Point*Select a curve near a control point");
    b126();
    b1271(SEL_edges);
    for (int options = GT_offer_ok | GT_no_name_field, response, status;;) {
        double pick[3], point[3];
        tag_t object;
        b109(&cue, &options, &response, pick, &object);
        gt319();
        if (response != RESPONSE_GIVEN) return;
        gt310(object);
        b405z(&object, pick, point, &status);
        UI_print("Its point is " + UI_write_point({point[0], point[1], point[2]}) + ".");
    }
}

static const Command commands[] = {
    make_pick_command("Face List", "Lists faces: one by one, by neighbour, body or name.",
                      [] { list(b1071, "Face List"); }),
    make_pick_command("Edge List", "Lists edges: one by one, by face, body, name or chain.",
                      [] { list(b1076, "Edge List"); }),
    make_pick_command("Indicate Objects", "Lists objects and chains of curves.", indicate),
    make_pick_command("Normal Orientation", "Shows the normal of a sheet, and offers the other one.", orient_normal),
    make_pick_command("Control Point", "Shows the control points of curves, and takes the nearest.",
                      pick_control_points)};
