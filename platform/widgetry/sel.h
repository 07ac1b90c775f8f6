// Selection: what a dialog lets the user pick in the graphics window, and who has a say in it.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "widgetry/mt.h"

struct SEL_selected_object_s {
    long client = 0;  // who reported it to the session's selection
    tag_t tag = NULL_TAG;
    int type = 0, subtype = 0, detail = 0;
    QDS::Math::Point3 point{};  // where it was picked, in the displayed part
    tag_t view = NULL_TAG;      // and in which view
};
struct SEL_triple_s {  // -1: any
    int type, subtype = -1, detail = -1;
};
struct QDUI_DIALOG_PICK_CB_s {
    int reason;
    QDUI_selection_s* selection;
};
enum { SEL_SELECTED = 1, SEL_DESELECTED = 3 };  // gestures

struct QDUI_selection_s {
    std::vector<SEL_selected_object_s> selected{}, deselected{};              // the newest last
    std::vector<SEL_triple_s> filter{};                                       // empty: everything can be picked
    MT_function<SEL_selected_object_s, QDUI_selection_s> filter_procedure{};  // 1 accepts; it may replace the object
    MT_function<DLG_cb_data_s, QDUI_DIALOG_PICK_CB_s> callback{};             // may edit the lists and end the dialog
    int gesture = 0;
};

// Objects that were picked one by one, each with the place where it was picked.
struct SEL_list_s : std::vector<SEL_selected_object_s> {
    using vector::vector;
};

bool SEL_takes_picks(DLG_cb_data_s* dialog);

// The whole road of a gesture, as if the user had made it. Answers why nothing came of it, or nothing.
std::string SEL_user_picks(DLG_cb_data_s* dialog, SEL_selected_object_s object, int gesture);

// What the graphics window lights up because the user points at it elsewhere.
void SEL_set_superhilite(const SEL_selected_object_s* object, bool on);
const std::vector<tag_t>& SEL_ask_superhilited();  // the latest last
