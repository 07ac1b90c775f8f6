// What the selection service knows about views.
#pragma once
#include "corebase/om.h"

// ---- Pick maps: the objects of a view, filed by cells of the screen. The console picks by name and keeps none; a
// front end that picks by position enters its own. ----
struct SEL_idmap_statistics_s {
    int max_depth, num_cells, num_tags;
    int memory_used;  // in bytes
};
struct SEL_idmap_cell_s {
    double view_bounds[4];
    SEL_idmap_cell_s* children;
    tag_t* tags;
    int num_tags, listsize;  // used, and allocated
    short status, num_children;
};
struct SEL_arb_bounds_data_s {  // the outline of a view that is no rectangle
    double box[4];
    double* vertices;
    int num_vertices;
};
struct SEL_idmap_s {
    double bounds_in_viewspace[4];
    SEL_idmap_cell_s* top_cell;
    int dss_view_sequence;
    SEL_idmap_statistics_s statistics;
    SEL_arb_bounds_data_s* boundary_data;
};

// The index is the view's sequence number less one. The map stays its maker's; null: there is none.
SEL_idmap_s* SEL_ask_map_of_view(int index);
void SEL_set_map_of_view(int index, SEL_idmap_s* map);

// A command may keep views to itself, unless that is suspended.
namespace QDS::SEL::PrivateViewContext {
bool IsSuspended();
void Suspend(bool on);
}  // namespace QDS::SEL::PrivateViewContext
