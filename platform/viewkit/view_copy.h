// For those who make one view follow another. Nothing here tells the lists of qd_reason.h.
#pragma once
#include "numerix/transform.h"
#include "viewkit/dss_view.h"

// From the part's space to the view's. As a 4x4 matrix it holds the view's axes by rows, and its translation.
QDS::Math::Transform DSS_VIEW_ask_transform(tag_t view);
// A view's clip follows from its scale and its rectangle. Only modelling views take these, and only what is sound.
void DSS_VIEW_set_transform(tag_t view, const QDS::Math::Transform& transform, double scale);
void DSS_VIEW_copy_cache(tag_t from, tag_t to);  // rotation, translation and scale

double DSS_VIEW_ask_width(tag_t layout, tag_t view);  // of its clip, in units of its part
