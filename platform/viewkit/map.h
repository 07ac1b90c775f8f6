// The road from a point of the model to the window, and back. In the space of a view, x goes to the right, y up and z
// towards the user, from the middle of the view and in units of the model.
#pragma once
#include "viewkit/dss_view.h"

QDS::Math::Point3 MAP_model_to_view(tag_t view, const QDS::Math::Point3& point);
QDS::Math::Point3 MAP_view_to_model(tag_t view, const QDS::Math::Point3& point);
QDS::Math::Point3 MAP_model_point_to_drawing_view(tag_t view, const QDS::Math::Point3& point);  // on the sheet
