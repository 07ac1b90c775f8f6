// Asking for references, each menu as a command that tells what came of it.
#include "qdutilsint/legacy/references.h"
#include "application/legacy/pick_command.h"
#include "corebase/error.h"
#include "qdutilsint/legacy/datum_reference.h"
#include "undoledger/ki.h"

static void list_references() {
    const C_MSG_PTR cue = C_MSG_make("Reference List*Select references");
    constexpr int kinds[] = {MODL_ref_mid_point, MODL_ref_end_point,  MODL_ref_edge,
                             MODL_ref_face,      MODL_ref_datum_axis, MODL_ref_datum_plane};
    const int count = std::size(kinds), no = 0, any_number = 0;
    int kind_list, face_list, edge_list, response;
    tag_t body = NULL_TAG;
    UI_MODL_mrpo_refs_sel_menu(&cue, 0, &no, &no, &any_number, &body, &count, kinds, &kind_list, &face_list, &edge_list,
                               &response);
    std::vector<tag_t> references = KI_gtinli(face_list);
    references.insert(references.end(), KI_gtinli(edge_list).begin(), KI_gtinli(edge_list).end());
    tell_listed(references);
    for (const int list : {kind_list, face_list, edge_list}) KI_dellis(list);
}

static void list_reference_faces() {
    const C_MSG_PTR cue = C_MSG_make("Reference Faces*Select faces"), menu;
    const int no = 0, options = GT_offer_ok;
    tag_t body = NULL_TAG;
    KI_scratch_list faces;
    int response;
    UI_MODL_frefs_sel_menu(&cue, &menu, &no, &no, &options, &body, &faces.number, &response);
    tell_listed(faces.values());
}

static void ask_horizontal_direction() {
    double up[3] = {0, 0, 1}, direction[3];
    int response, error;
    UI_MODL_dref_sel_menu(MODL_dref_of_feature, up, direction, &response, &error);
    if (error) throw UI_refused(ERROR_decode(error));
    if (response == RESPONSE_GIVEN)
        UI_print("Horizontal is " + UI_write_point({direction[0], direction[1], direction[2]}) + ".");
}

static void name_datum_references() {
    constexpr int most = 3;
    const C_MSG_PTR cue = C_MSG_make("Datum References*Select what the datum stands on");
    int count = 0, point_state = 0, options = GT_offer_ok;
    int face_types[most]{}, types[most]{}, point_kinds[most]{};
    tag_t objects[most]{}, body = NULL_TAG;
    double points[3 * most]{}, parameter = 0;
    QDS::CM_reference* references[most]{};
    char message[UI_DATUM_text_size], texts[most][UI_DATUM_text_size]{};
    char* methods[] = {texts[0], texts[1], texts[2]};
    QDS::UString percentage;
    b126();
    b1261(SEL_edges);
    b1261(SEL_faces);
    while (count < most) {
        double pick[3];
        int response, error;
        const int no = 0;
        tag_t object;
        b109(&cue, &options, &response, pick, &object);
        if (response != RESPONSE_GIVEN) break;
        gt310(object);
        objects[count] = object;
        const int before = count;
        ui_get_datum_reference(object, &count, &body, pick, 0, 0, &point_state, face_types, objects, points, types,
                               references, point_kinds, message, methods, &parameter, percentage, &error, &no);
        if (error)
            UI_print(ERROR_decode(error));
        else if (count > before)
            UI_print(std::string(message) + ": " + methods[before] + ".");
        else
            UI_print(OM_ask_user_name(object) + " is no reference for a datum.");
    }
}

static const Command commands[] = {
    make_pick_command("Reference List", "Lists points of edges, edges, faces and datums, each once.", list_references),
    make_pick_command("Reference Faces", "Lists faces, each once.", list_reference_faces),
    make_pick_command("Horizontal Reference", "Tells which way a feature on top of the part would have for horizontal.",
                      ask_horizontal_direction),
    make_pick_command("Datum References", "Tells what up to three picked objects mean to a datum.",
                      name_datum_references)};
