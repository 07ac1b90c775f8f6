// What the drafting application knows about the views and curves of a drawing, and this one only asks. They hold for
// the session.
#pragma once
#include <vector>

#include "corebase/om.h"

struct DWG_facts_s {
    // ---- Views ----
    int member_state = 0;         // 0: it takes picks
    std::vector<tag_t> breaks{};  // the views that a broken one is shown in
    bool broken = false, associative_detail = false, snapshot = false, locked = false;
    bool drops_edges = false;  // its silhouettes may have lost their faces

    // ---- What lies in a view ----
    tag_t view = NULL_TAG;    // the first that it belongs to; none for an object of the model
    tag_t master = NULL_TAG;  // of a decoration or a slave of a broken view
    bool decoration = false, slave = false;
    tag_t bounded_view = NULL_TAG;   // of a segment of a view's boundary
    tag_t abstract_line = NULL_TAG;  // the section line that a curve draws
    bool silhouette = false, section_edge = false, drafting_section_edge = false, drafting_edge = false;
    tag_t group = NULL_TAG;                  // of a silhouette
    tag_t simplified_group = NULL_TAG;       // of a curve
    tag_t face = NULL_TAG, body = NULL_TAG;  // that a silhouette or a drafting edge stands for

    // ---- Annotations ----
    bool weld_seam_hatch = false, lightweight_section_hatch = false;
    tag_t callout = NULL_TAG;     // of an annotation
    tag_t annotation = NULL_TAG;  // of a callout: its own
};
DWG_facts_s& DWG_facts(tag_t object);  // to set them
const DWG_facts_s& DWG_ask_facts(tag_t object);

bool DMV_is_view_expanded();  // any member of the current drawing
bool DSS_VIEW_is_unexpanded_member_view(tag_t view);
bool DSS_VIEW_is_on_screen(tag_t view);  // a break is when its view is

extern bool SKET_uses_new_interface;  // and its solver
