#include "featureops/hole.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "corebase/text.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "featureops/placement.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"

using namespace QDS;

static std::string write_place(double length) {
    constexpr double finest = 1e9;  // of a unit; below that there is only the noise of the pick
    return UString::format("%.15g", std::round(length * finest) / finest + 0.0).to_locale();
}

// In an opening of the face it may lie, as long as the hole widens that.
static bool is_beside(const Zelt::Shape& face, Zelt::Vec3 centre, double radius) {
    constexpr double tolerance = 1e-6;
    const Zelt::Ruler box = *Zelt::box(face), gap = *Zelt::distance(*Zelt::point(centre), face);
    const Zelt::Vec3 below = box.a - centre, above = centre - box.b;
    return std::max({below.x, below.y, below.z, above.x, above.y, above.z}) > tolerance ||
           Zelt::length(gap.b - gap.a) > std::max(radius - tolerance, tolerance);
}

static MODL_feature* ask_maker(const RM_entity* face) {
    return face ? dynamic_cast<MODL_feature*>(face->GetFeature()) : nullptr;
}

Zelt::Result<Zelt::Frame> MODL_ask_plane_on(const RM_entity* face, const std::string& type) {
    return MODL_ask_frame_on(type, face->GetShape(), MODL_placement::ask_footing(face, type).zero);
}

static Zelt::Result<MODL_feature*> refuse(const std::string& why) { return {nullptr, {Zelt::unsuitable, why}}; }

Zelt::Result<MODL_feature*> MODL_create_on_face(const std::string& type, const RM_entity* face,
                                                const Math::Point3& place, const std::vector<MODL_size_s>& sizes) {
    MODL_feature* parent = ask_maker(face);
    if (!parent) return refuse("It needs a face of a body.");
    const MODL_placement::Footing footing = MODL_placement::ask_footing(face, type);
    const Zelt::Result<Zelt::Frame> on = MODL_ask_frame_on(type, face->GetShape(), footing.zero);
    if (!on) return {nullptr, on.error};
    const tag_t part = OM_ask_object_tag(parent->GetPart());
    const std::string name = MODL_feature_names(part).next_name(type);
    MODL_feature* feature = MODL_create_feature(part, type.c_str(), name.c_str(), {parent});
    MODL_placement::stand_on(feature, face, footing);

    const std::string stem = MODL_ask_stem(feature);
    const Part::Unit::TypeRef typed = Part::Unit::GetDefaultType(part, MEASURE_LENGTH),
                              own = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    for (const auto& [role, formula] : sizes) {
        const std::string refusal = MODL_add_parameter(feature, stem, role, formula, typed);
        if (!refusal.empty()) return refuse("Its " + std::string(role) + ": " + refusal);
    }
    const Zelt::Vec3 offset = Math::to_zelt(place) - on->origin;
    std::string refusal = MODL_add_parameter(feature, stem, "x", write_place(dot(offset, on->x)), own);
    if (refusal.empty() && MODL_ask_rules(type).positioned != MODL_by_rims)
        refusal = MODL_add_parameter(feature, stem, "y", write_place(dot(offset, on->y)), own);
    return refusal.empty() ? Zelt::Result<MODL_feature*>{feature} : refuse(refusal);
}

Zelt::Result<MODL_feature*> MODL_create_hole(const MODL_hole_s& hole) {
    if (!ask_maker(hole.face)) return refuse("A hole needs a face of a body.");
    std::vector<MODL_size_s> sizes{{"diameter", hole.diameter}};
    if (hole.depth) sizes.push_back({hole.is_boss ? "height" : "depth", *hole.depth});
    const auto made = MODL_create_on_face(hole.is_boss ? "Boss" : "Hole", hole.face, hole.centre, sizes);
    if (!made) return made;
    const double radius = (*made)->GetParameter("diameter").value_or(0) / 2;
    const Zelt::Frame on = *MODL_ask_face_frame(hole.face->GetShape());
    const Zelt::Vec3 centre = Math::to_zelt(hole.centre), dropped = centre - dot(centre - on.origin, on.z) * on.z;
    return is_beside(hole.face->GetShape(), dropped, radius) ? refuse("Its centre lies beside the face.") : made;
}

Zelt::Result<MODL_feature*> MODL_create_groove(const MODL_groove_s& groove) {
    if (!ask_maker(groove.face)) return refuse("A groove needs a cylinder of a body.");
    return MODL_create_on_face("Groove", groove.face, groove.place, {{"width", groove.width}, {"depth", groove.depth}});
}

void MODL_write_places(const std::vector<MODL_feature*>& copies) {
    std::map<MODL_feature*, Math::Transform> starts;  // all of them, since others may count on a number that changes
    for (MODL_feature* copy : copies) {
        if (MODL_ask_rules(copy).stands_on != MODL_on_face || !MODL_placement::ask_carrying_feature(copy)) continue;
        const std::optional<Zelt::Frame> start = MODL_ask_own_start(copy);
        if (!start) return;  // it is suppressed with what it stands on, and the others' numbers may be in its formulas
        starts[copy] = MODL_to_transform(*start);
    }
    for (const auto& [role, along] : {std::pair("x", &Math::Matrix3::x), {"y", &Math::Matrix3::y}}) {
        const auto by_formula = [&](const auto& one) { return EXP_is_formula(one.first->GetExpression(role)); };
        const bool may_turn = std::ranges::none_of(starts, by_formula);  // which may count on the others' numbers
        for (auto& [copy, start] : starts) {
            EXP_generic* number = copy->GetExpression(role);  // none where dimensions hold it
            if (!number || EXP_is_formula(number)) continue;
            const Math::Transform begin = MODL_placement::ask_begin(copy);
            Math::Vector3& axis = start.axes.*along;
            if (may_turn && MODL_runs_back(Math::to_zelt(begin.inverse()(axis)))) axis = -1 * axis;
            const tag_t part = OM_ask_object_tag(copy->GetPart());
            const Part::Unit::TypeRef own = Part::Unit::GetBaseType(part, MEASURE_LENGTH), unit = number->GetUnit();
            const double length = VEC3_dot(start.origin - begin.origin, axis);
            const std::string text = write_place(unit.IsValid() ? Convert(own, unit, length) : length);
            if (EXP_edit_exp(part, number, text)) EXP_edit(number, text);  // a lock is for users
        }
    }
    for (const auto& [copy, start] : starts)
        MODL_placement::stay_there(copy, start,
                                   {.x = copy->GetParameter("x").value_or(copy->GetPlace().x),
                                    .y = copy->GetParameter("y").value_or(copy->GetPlace().y)});
}
