// The facets that bodies are painted with, laid open for developers.
#include <cstdio>

#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/solid_kinds.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "src/manipulator/manip_private.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "viewkit/scene_env.h"
#include "zelt/mesh.h"

using namespace QDS;
using Math::Point3, Math::to_point, Math::to_vector;

// Draws the facets of the work part's bodies in the work view, filled or as edges, with normals
// and surface parameters at the vertices when asked. The entry point clears the earlier temporary
// drawing, then meshes one body after another and hands each piece with its own facets to the
// drawing helpers. Before a body is meshed, the view's scene gets the usual values if it has none;
// its floor follows the axes of the WCS either way.
static void set_up_scene(tag_t view) {
    constexpr double room_in_inches = 96, room_in_millimetres = 2500;
    const bool inches = PART_ask_units(CONTEXT_ask_root_part()) == PART_english;
    const SH_environment_s usual{inches ? room_in_inches : room_in_millimetres, true};
    SH_environments().try_emplace(view, usual).first->second.floor = wcs.axes;
}

static void show_uv(const Zelt::Shape& face, const Zelt::Vec3& vertex, const Point3& seen) {
    constexpr int digits = 15;
    constexpr double text_size = 0.125;
    const auto spot = Zelt::project(face, vertex);
    if (!spot) return;
    char text[80];
    // Fifteen digits make at most 22 characters a number, as in -1.23456789012345e-300, so the
    // text takes 51 and its end mark and fits into 80.
    std::snprintf(text, sizeof text, "U:%.*g, V: %.*g", digits, spot->u, digits, spot->v);
    Display::Text::DrawText(text, {seen, text_size}, {});
}

static void show_face(const RM_entity& face, const Zelt::Facets& facets, const MANIP__facet_review_s& review) {
    constexpr double normal_in_inches = 0.25;
    const Math::Transform seen = PX_ask_seen_transform(face.tag());
    for (const std::array<int, 3>& triangle : facets.triangles) {
        Point3 corners[3];
        for (int i = 0; i < 3; ++i) corners[i] = seen(to_point(facets.points[triangle[i]]));
        if (review.shaded) DSS_FACET_triangle(corners, {});
        for (int i = 0; !review.shaded && i < 3; ++i) DSS_PRIM_draw_line(corners[i], corners[(i + 1) % 3], {});
    }
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), normal_in_inches);
    // Normals and points run in parallel: normals[i] belongs to points[i]. The labels hang on this
    // loop too, so facets without normals get no U and V.
    for (std::size_t i = 0; i < facets.normals.size(); ++i) {
        const Point3 vertex = seen(to_point(facets.points[i]));
        if (review.normals) DSS_PRIM_draw_conehead(vertex, length * seen(to_vector(facets.normals[i])), {});
        // The projection needs the vertex as it was meshed, because the shape is untransformed;
        // only the label goes to the seen place.
        if (review.uv) show_uv(face.GetShape(), facets.points[i], vertex);
    }
}

void MANIP__review_facets(const MANIP__facet_review_s& review) {
    const tag_t view = DSS_VIEW_ask_work_view();
    DSS_TEMP_erase();
    const DSS_canvas temporary(view, NULL_TAG);
    for (const RM_entity* body : RM_ask_entities_of_part(CONTEXT_ask_work_part())) {
        const bool is_solid = RM_is_solid(body, RM_body);
        if (!is_solid && body->GetType() != RM_facet_body) continue;
        set_up_scene(view);
        const auto mesh = Zelt::mesh(body->GetShape());
        if (!mesh) continue;
        for (const RM_entity* piece : RM_ask_entities_of_body(body->tag()))
            show_face(*piece, mesh.value->of(piece->GetShape()), review);
    }
}
