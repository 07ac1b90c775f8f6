// For those who make one view follow another, and who name views. Nothing here tells the lists of qd_reason.h.
#pragma once
#include "numerix/transform.h"
#include "viewkit/dss_view.h"

// From the part's space to the view's. As a 4x4 matrix it holds the view's axes by rows, and its translation.
QDS::Math::Transform DSS_VIEW_ask_transform(tag_t view);
// A view's clip follows from its scale and its rectangle. Only modelling views take these, and only what is sound.
void DSS_VIEW_set_transform(tag_t view, const QDS::Math::Transform& transform, double scale);
void DSS_VIEW_copy_cache(tag_t from, tag_t to);  // rotation, translation and scale

double DSS_VIEW_ask_width(tag_t layout, tag_t view);  // of its clip, in units of its part

// ---- Names ----
constexpr int VIEW_name_in_use = 580200;
void VIEW_set_name(tag_t view, const std::string& name);  // raises that
// The name, or where another view of the part has it, "name#1".
std::string DSS_increment_name(tag_t view, const std::string& name, char separator);
bool DSS_is_canned_view_name(const std::string& name);

// What a part's views show of themselves. Kept for those who ask, for the session.
struct VIEW_names_borders_s {
    bool names = false, borders = false;
};
VIEW_names_borders_s& VIEW_names_borders(tag_t part);

void LAYOUT_delete_with_views(tag_t layout);
