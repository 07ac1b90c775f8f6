// A surface animation, by parameters from 0 to 1.
#pragma once
#include "qdutilsint/manipulator/anim_obj.h"
#include "zelt/bsurface.h"

using ANIM_polyline = std::vector<QDS::Math::Point3>;
using ANIM_lines = std::vector<ANIM_polyline>;

QDS::Math::Point3 ANIM__clean(const QDS::Zelt::Vec3& point);                     // tiny coordinates become 0
const QDS::Zelt::Facets* ANIM__ask_facets(const ANIM_OBJ_animation& animation);  // null where it is shown as a grid

struct ANIM_surface {
    explicit ANIM_surface(const ANIM_OBJ_animation& animation);

    QDS::Math::Point3 at(double u, double v) const;
    ANIM_lines ask_grid(int in_u, int in_v) const;  // for each u, the points in v; empty without a face

    const SURF geometry;
    const QDS::Zelt::Result<QDS::Zelt::Form> form;
    const QDS::Zelt::Result<QDS::Zelt::BSurface> spline;  // an error for any other surface
};

bool ANIM__draw_surface(const ANIM_OBJ_animation& animation, const DISP_OBJ_context_s& context);
