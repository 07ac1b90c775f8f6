// Views: how the graphics window looks at the model of the displayed part.
#pragma once
#include <vector>

#include "corebase/om.h"
#include "numerix/mtx3.h"

struct DSS_view_s {
    QDS::Math::Matrix3 axes;   // to the right, up, and towards the user
    QDS::Math::Point3 centre;  // in the middle of the view
    double scale = 1;          // how many times larger than life
    bool on_drawing = false;
    QDS::Math::Point3 place{};  // of its middle on the sheet
};
tag_t DSS_VIEW_create(const DSS_view_s& view);
void DSS_VIEW_change(tag_t view, const DSS_view_s& as);
const DSS_view_s& DSS_VIEW_ask(tag_t view);  // as the work view when there is no such view

tag_t DSS_VIEW_ask_work_view();  // the one that the user works in
inline const QDS::Math::Matrix3& DSS_VIEW_ask_3x3(tag_t view) { return DSS_VIEW_ask(view).axes; }
int DSS_VIEW_ask_active_vseq_of_tag(tag_t view);         // the number of the view in the session, from 1
double DSS_ask_length_in_view(int vseq, double inches);  // of the model, for a length on the screen

// ---- What the graphics window shows: a view of the model, or a drawing, whose first view is its sheet ----
void DSS_LYT_show(const std::vector<tag_t>& views);
const std::vector<tag_t>& DSS_LYT_ask_views();
bool DSS_LYT_is_drawing();
