// Layouts: the views that a window shows, each in a rectangle. They belong to their part, and their changes are undone.
// A drawing is a layout too: its first view is the sheet, and the others lie on that.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int LAYOUT_edge = 32000;  // a window reaches from minus this to this, to the right and up
struct LAYOUT_rectangle_s {
    int left = -LAYOUT_edge, right = LAYOUT_edge, bottom = -LAYOUT_edge, top = LAYOUT_edge;
    bool operator==(const LAYOUT_rectangle_s&) const = default;
    void fields(auto& archive) { archive(left, right, bottom, top); }
};

// In the part of the views, which share the window evenly, by rows; the first is its work view. A name that the part
// has already gets "#1", "#2". None without a view.
tag_t LAYOUT_create_layout(const std::vector<tag_t>& views, const std::string& name = "L1", bool persistent = true);
void LAYOUT_delete_with_views(tag_t layout);  // those that are no standard ones
bool LAYOUT_is_persistent(tag_t layout);
void LAYOUT_set_persistent(tag_t layout, bool persistent);

// Later views lie on top of earlier ones. These answer false, and change nothing, for a view of another part, for one
// that is or isn't in the layout against expectation, and for its last view.
bool LAYOUT_add_view_to_layout(tag_t layout, tag_t view, const LAYOUT_rectangle_s& rectangle = {});
bool LAYOUT_remove_view_from_layout(tag_t layout, tag_t view);
bool LAYOUT_replace_view(tag_t layout, tag_t view, tag_t by);
bool LAYOUT_set_work_view(tag_t layout, tag_t view);
bool LAYOUT_set_views(tag_t layout, const std::vector<tag_t>& views);  // only these, as in a new layout

std::vector<tag_t> DSS_LYT_ask_list_of_views(tag_t layout);
LAYOUT_rectangle_s LAYOUT_ask_rectangle(tag_t layout, tag_t view);
tag_t LAYOUT_ask_current_work_view(tag_t layout);
std::vector<tag_t> LAYOUT_ask_layouts_containing_view(tag_t view);
bool LAYOUT_is_drawing(tag_t layout);

// ---- What the main window shows of a part ----
tag_t LAYOUT_ask_main_layout(tag_t part);   // none for what is no part
tag_t LAYOUT_ask_model_layout(tag_t part);  // the last main one that was no drawing
void LAYOUT_set_main_layout(tag_t layout);  // of its part
