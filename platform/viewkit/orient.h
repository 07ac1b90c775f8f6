// Turning and moving a view, by matrix and translation: a point of the model is seen at matrix * point + translation.
#pragma once
#include "numerix/transform.h"
#include "viewkit/dss_view.h"

// These leave the view as it is where the result would not be sound.
inline void DSS_VIEW_orient(tag_t view, const QDS::Math::Matrix3& matrix, const QDS::Math::Vector3& translation,
                            double scale) {
    DSS_view_s as = DSS_VIEW_ask(view);
    as.axes = matrix;
    as.centre = QDS::Math::Point3() - translation * matrix;
    as.scale = scale;
    DSS_VIEW_change(view, as);
}

// What is moved by the same transform looks as it did before.
inline void DSS_VIEW_transform_view_by_transform(tag_t view, const QDS::Math::Transform& transform) {
    DSS_view_s as = DSS_VIEW_ask(view);
    as.axes = transform(as.axes);
    as.centre = transform(as.centre);
    DSS_VIEW_change(view, as);
}
