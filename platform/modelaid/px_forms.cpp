#include "modelaid/px_forms.h"

#include "numerix/to_zelt.h"
#include "zelt/face_facts.h"

using namespace QDS;

int PX_face_ask_type(tag_t face) {
    const int known = PX_ask_facts(face).type;
    return known ? known : Zelt::form(PX_ask_seen_shape(face))->kind;
}

static bool is_loose(const Zelt::Shape& edge) {
    constexpr double precise = 1e-5;
    return *Zelt::edge_tolerance(edge) > precise;
}

int PX_curve_ask_type(tag_t curve) {
    if (const int known = PX_ask_facts(curve).type) return known;
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    const Zelt::Kind kind = Zelt::form(shape)->kind;
    if (kind == Zelt::a_spline && is_loose(shape)) return PX_tolerant_curve;
    return kind;
}

PX_face_data_s PX_face_ask_data(tag_t face) {
    const Zelt::Form form = *Zelt::form(PX_ask_seen_shape(face));
    const PX_facts_s& facts = PX_ask_facts(face);
    const Zelt::Frame at = Zelt::place_on_axis(form).value_or(form.at);
    return {facts.type ? facts.type : form.kind, Math::to_point(at.origin), Math::to_vector(at.z),
            facts.blend_radius ? PX_ask_seen_transform(face).scale * facts.blend_radius : form.radius, form.second};
}
