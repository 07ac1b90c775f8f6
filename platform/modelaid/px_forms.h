// What faces and edges are, as the user sees them in the displayed part.
#pragma once
#include "modelaid/px.h"
#include "numerix/to_zelt.h"

// Zelt::no_kind for what has no shape.
inline QDS::Zelt::Kind PX_face_ask_type(tag_t face) { return QDS::Zelt::form(PX_ask_seen_shape(face))->kind; }
inline QDS::Zelt::Kind PX_curve_ask_type(tag_t curve) { return PX_face_ask_type(curve); }

struct PX_face_data_s {
    QDS::Zelt::Kind kind;
    QDS::Math::Point3 point;       // the centre of a sphere or a torus, a point of the axis or of the plane
    QDS::Math::Vector3 direction;  // that axis, or the plane's normal; either way round
    double radius;
};
inline PX_face_data_s PX_face_ask_data(tag_t face) {
    const QDS::Zelt::Form form = *QDS::Zelt::form(PX_ask_seen_shape(face));
    return {form.kind, QDS::Math::to_point(form.at.origin), QDS::Math::to_vector(form.at.z), form.radius};
}
