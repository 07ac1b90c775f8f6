// What faces and edges are, as the user sees them in the displayed part.
#pragma once
#include "modelaid/px.h"
#include "modelaid/solid_facts.h"

// A Zelt::Kind or a PX_type_e; 0 for what has no shape.
int PX_face_ask_type(tag_t face);
int PX_curve_ask_type(tag_t curve);

struct PX_face_data_s {
    int type;
    QDS::Math::Point3 point;       // the centre of a sphere or a torus, a point of the axis or of the plane
    QDS::Math::Vector3 direction;  // of the axis, or the plane's normal; either way round
    double radius;
    double second;  // a torus has a minor radius, a cone half an angle
};
PX_face_data_s PX_face_ask_data(tag_t face);
