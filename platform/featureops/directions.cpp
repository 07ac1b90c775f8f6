#include "featureops/directions.h"

#include "corebase/error_texts.h"
#include "featureops/given.h"
#include "modelaid/neighbours.h"
#include "numerix/to_zelt.h"
#include "zelt/lineage.h"

using namespace QDS;
using Math::Vector3;

static const ERROR_texts texts{{MODL_reference_is_later, "The reference is later than the feature."}};

constexpr double parallel = 1e-10;

// ---- References ----
static const RM_entity* entity_of(const CM_reference* reference) {
    return TAG_ask<RM_entity>(MOD_UI_disp_entity_of_ref(reference));
}

static int take(const Zelt::Failure& error, Zelt::Kind kind, const Vector3& direction, MODL_ref_data_s* data) {
    *data = {kind, direction};
    if (error.code) return error.code;
    return VEC3_unitize(data->direction) ? 0 : Zelt::unsuitable;
}

int get_face_ref_data(const CM_reference* face, MODL_ref_data_s* data) {
    const RM_entity* entity = entity_of(face);
    if (!entity) return Zelt::nothing_there;
    const Zelt::Result<Zelt::Form> form = Zelt::form(entity->GetShape());
    if (!form || form->endless || MODL_has_axis(form->kind))
        return take(form.error, form->kind, Math::to_vector(form->at.z), data);
    const auto middle = Zelt::evaluate(entity->GetShape(), (form->u0 + form->u1) / 2, (form->v0 + form->v1) / 2);
    return take(middle.error, form->kind, Math::to_vector(middle->normal), data);
}

int get_edge_ref_data(const CM_reference* edge, MODL_ref_data_s* data) {
    const RM_entity* entity = entity_of(edge);
    if (!entity) return Zelt::nothing_there;
    const Zelt::Shape& shape = entity->GetShape();
    const Zelt::Result<Zelt::Form> form = Zelt::form(shape);
    if (!form || form->endless) return take(form.error, Zelt::a_line, Math::to_vector(form->at.z), data);
    const auto start = Zelt::evaluate(shape, form->u0), end = Zelt::evaluate(shape, form->u1);
    const Vector3 chord = Math::to_vector(end->point - start->point);
    const bool straight = form->kind == Zelt::a_line ||
                          (form->kind == Zelt::a_spline && Zelt::mass(shape)->amount <= VEC3_mag(chord) * (1 + 1e-9));
    if (straight) return take(end.error, Zelt::a_line, chord, data);
    *data = {form->kind};  // it has no direction
    return 0;
}

bool MODL_is_axis_turned(const RM_entity* face) {
    const auto* maker = dynamic_cast<const MODL_feature*>(face->GetFeature());
    const MODL_given_s* given = maker ? maker->GetGiven() : nullptr;
    if (!given || given->bores.empty()) return false;
    const std::string id(Zelt::whole(face->GetId()));
    const auto bore = given->bores.find(id.substr(id.find(':') + 1));
    if (bore == given->bores.end() || !bore->second.is_turned()) return false;
    const Zelt::Result<Zelt::Form> form = Zelt::form(face->GetShape());
    return form && MODL_has_axis(form->kind);  // not an edge beside it
}

bool MODL_check_ref_time_stamp(const FEATURE_RECORD* feature, const CM_reference* reference) {
    std::vector<FEATURE_RECORD*> makers{FREF_ask_frec_of_fref(reference)};
    const RM_entity* entity = entity_of(reference);
    if (entity && entity->GetWhole() && entity->GetSubtype() == RM_edge) makers = EREF_ask_frecs_of_eref(reference);
    return std::ranges::all_of(makers, [feature](const FEATURE_RECORD* maker) {
        return !feature || !maker || (maker != feature && FREC_earlier()(maker, feature));
    });
}

// ---- The target body ----
static tag_t target_body = NULL_TAG;
tag_t BREF_ask_current_target() { return PART_ask_shown<RM_entity>(target_body) ? target_body : NULL_TAG; }
void BREF_set_current_target(tag_t body) { target_body = body; }

tag_t DATUM_ask_top_target_of_frec(const FEATURE_RECORD* feature) {
    const auto* datum = dynamic_cast<const MODL_feature*>(feature);
    if (!datum) return NULL_TAG;
    for (const MODL_reference_s& reference : datum->GetReferences())
        if (const tag_t body = es7009(OM_ask_object_tag(reference.object))) return body;
    for (const FEATURE_RECORD* parent : datum->GetParents())
        if (const tag_t body = DATUM_ask_top_target_of_frec(parent)) return body;
    return NULL_TAG;
}

// ---- What is horizontal ----
namespace {
struct Slots {
    tag_t horizontal = NULL_TAG, vertical = NULL_TAG;
};
}  // namespace
static Slots slots;

static void set_slots(const Slots& now) {
    OM::add_follower([former = std::exchange(slots, now)]() mutable { std::swap(slots, former); });
}
CM_horz_vert_refs_s CM_ask_horz_vert_refs() {
    return {TAG_ask<CM_reference>(slots.horizontal), TAG_ask<CM_reference>(slots.vertical)};
}
void CM_set_horz_vert_ref(const CM_reference* reference, bool is_vertical) {
    const tag_t tag = OM_ask_object_tag(reference);
    set_slots(is_vertical ? Slots{.vertical = tag} : Slots{.horizontal = tag});
}
void null_horz_vert_refs() { set_slots({}); }

static bool serves(const RM_entity* entity, const Vector3& tool_direction) {
    MODL_ref_data_s data;
    const bool is_face = entity->GetType() == RM_datum_plane || entity->GetSubtype() == RM_face;
    if (is_face ? get_face_ref_data(entity, &data) : get_edge_ref_data(entity, &data)) return false;
    const bool has_direction =
        is_face ? data.kind == Zelt::a_plane || MODL_has_axis(data.kind) : data.kind == Zelt::a_line;
    return has_direction && !VEC3_is_parallel(data.direction, tool_direction, parallel);
}
bool ask_any_horizontal_axis(tag_t body, const Vector3& tool_direction) {
    const auto* whole = PART_ask_shown<RM_entity>(body);
    return whole && std::ranges::any_of(RM_ask_entities_of_body(whole->tag()),
                                        [&](const RM_entity* piece) { return serves(piece, tool_direction); });
}
bool datum_as_horz_ref(tag_t part, const Vector3& tool_direction) {
    return std::ranges::any_of(RM_ask_entities_of_part(part), [&](const RM_entity* entity) {
        const int type = entity->GetType();
        return (type == RM_datum_plane || type == RM_datum_axis) && serves(entity, tool_direction);
    });
}

Vector3 MODL_ask_usual_horz_dir(const Vector3& tool_direction) {
    for (const Vector3& axis : {Vector3{1, 0, 0}, Vector3{0, 1, 0}}) {
        Vector3 flat = axis - VEC3_dot(axis, tool_direction) * tool_direction;
        if (VEC3_unitize(flat, 1e-6)) return flat;
    }
    return {1, 0, 0};
}
