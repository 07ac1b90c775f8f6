#include "featureops/hole.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <vector>

#include "corebase/text.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "featureops/placement.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "undoledger/undo.h"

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

std::string MODL_create_on_face(const std::string& type, const RM_entity* face, const Math::Point3& place,
                                const std::vector<MODL_size_s>& sizes) {
    MODL_feature* parent = ask_maker(face);
    if (!parent) return "It needs a face of a body.";
    const tag_t part = OM_ask_object_tag(parent->GetPart());
    const std::string number = std::to_string(MODL_feature_names(part).next_number());
    MODL_feature* feature = MODL_create_feature(part, type.c_str(), (type + "(" + number + ")").c_str(), {parent});
    feature->AddFace(face);
    const Zelt::Result<Zelt::Frame> on = MODL_placement::begin(feature, face->GetShape(), place);
    if (!on) return on.error.text;

    std::string stem = type + number + "_";
    stem.front() = static_cast<char>(std::tolower(stem.front()));
    std::erase(stem, ' ');
    const Part::Unit::TypeRef typed = Part::Unit::GetDefaultType(part, MEASURE_LENGTH),
                              own = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    for (const auto& [role, formula] : sizes) {
        const std::string refusal = MODL_add_parameter(feature, stem, role, formula, typed);
        if (!refusal.empty()) return "Its " + std::string(role) + ": " + refusal;
    }
    const Zelt::Vec3 offset = Math::to_zelt(place) - on->origin;
    std::string refusal = MODL_add_parameter(feature, stem, "x", write_place(dot(offset, on->x)), own);
    if (refusal.empty() && MODL_ask_rules(type).positioned != MODL_by_rims)
        refusal = MODL_add_parameter(feature, stem, "y", write_place(dot(offset, on->y)), own);
    return refusal;
}

std::string MODL_create_hole(const MODL_hole_s& hole) {
    if (!ask_maker(hole.face)) return "A hole needs a face of a body.";
    std::vector<MODL_size_s> sizes{{"diameter", hole.diameter}};
    if (hole.depth) sizes.push_back({hole.is_boss ? "height" : "depth", *hole.depth});
    const std::string refusal = MODL_create_on_face(hole.is_boss ? "Boss" : "Hole", hole.face, hole.centre, sizes);
    if (!refusal.empty()) return refusal;
    const tag_t part = PART_ask_part_of_object(hole.face->tag());
    const double radius =
        static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back())->GetParameter("diameter").value_or(0) / 2;
    const Zelt::Frame on = *MODL_ask_face_frame(hole.face->GetShape());
    const Zelt::Vec3 centre = Math::to_zelt(hole.centre), dropped = centre - dot(centre - on.origin, on.z) * on.z;
    return is_beside(hole.face->GetShape(), dropped, radius) ? "Its centre lies beside the face." : "";
}

std::string MODL_create_groove(const MODL_groove_s& groove) {
    if (!ask_maker(groove.face)) return "A groove needs a cylinder of a body.";
    return MODL_create_on_face("Groove", groove.face, groove.place, {{"width", groove.width}, {"depth", groove.depth}});
}

Zelt::Result<Zelt::Frame> MODL_ask_plane_of_next(const RM_entity* face, const Math::Point3& place) {
    const UNDO_change trial("", UNDO_hidden);
    const tag_t part = PART_ask_part_of_object(face->tag());
    MODL_feature* next = MODL_create_feature(part, "Hole", "", {ask_maker(face)});
    next->AddFace(face);
    return MODL_placement::begin(next, face->GetShape(), place);
}

void MODL_count_on_new_body(const std::vector<MODL_feature*>& copies) { MODL_placement::settle(copies); }

void MODL_stay_on_faces(const MODL_feature* maker, const std::map<std::string, Zelt::Shape>& before,
                        const std::map<std::string, Zelt::Shape>& now) {
    MODL_placement::stay(maker, before, now);
}
