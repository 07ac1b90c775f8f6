// The road from a point of the model to the window, and back. In the space of a view, x goes to the right, y up and z
// towards the user, from the middle of the view and in units of the model.
#pragma once
#include "numerix/transform.h"
#include "viewkit/dss_view.h"

QDS::Math::Transform MAP_ask_view_space(tag_t view);  // from the view's space to the part's
QDS::Math::Point3 MAP_model_to_view(tag_t view, const QDS::Math::Point3& point);
QDS::Math::Point3 MAP_view_to_model(tag_t view, const QDS::Math::Point3& point);

// Between the model and the sheet that a member view lies on. The way back ends at the depth of the view's centre.
QDS::Math::Point3 MAP_model_point_to_drawing_view(tag_t view, const QDS::Math::Point3& point);
QDS::Math::Point3 MAP_drawing_to_model(tag_t view, const QDS::Math::Point3& point);
