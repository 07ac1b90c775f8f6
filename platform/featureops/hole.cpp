#include "featureops/hole.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <vector>

#include "corebase/text.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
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

namespace {
struct Size {
    const char* role;
    std::string formula;
    Part::Unit::TypeRef unit;
};
}  // namespace

// Answers what is wrong with a size, or nothing.
static std::string add_feature(const std::string& type, const RM_entity* face, const std::vector<Size>& sizes) {
    auto* parent = static_cast<MODL_feature*>(face->GetFeature());
    const tag_t part = OM_ask_object_tag(parent->GetPart());
    const std::string number = std::to_string(MODL_history_copy(part).next_number());
    MODL_feature* feature = MODL_create_feature(part, type.c_str(), (type + "(" + number + ")").c_str(), {parent});
    feature->AddFace(face);
    std::string stem = type + number + "_";
    stem.front() = static_cast<char>(std::tolower(stem.front()));
    for (const auto& [role, formula, unit] : sizes) {
        const std::string refusal = MODL_add_parameter(feature, stem, role, formula, unit);
        if (!refusal.empty()) return "Its " + std::string(role) + ": " + refusal;
    }
    return "";
}

std::string MODL_create_hole(const MODL_hole_s& hole) {
    if (!hole.face || !dynamic_cast<MODL_feature*>(hole.face->GetFeature())) return "A hole needs a face of a body.";
    const Zelt::Result<Zelt::Frame> on = MODL_ask_face_frame(hole.face->GetShape());
    if (!on) return on.error.text;
    const Zelt::Vec3 centre{dot(Math::to_zelt(hole.centre), on->x), dot(Math::to_zelt(hole.centre), on->y)};
    const tag_t part = PART_ask_part_of_object(hole.face->tag());
    const Part::Unit::TypeRef typed = Part::Unit::GetDefaultType(part, MEASURE_LENGTH),
                              own = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    std::vector<Size> sizes{{"diameter", hole.diameter, typed}};
    if (hole.depth) sizes.push_back({hole.is_boss ? "height" : "depth", *hole.depth, typed});
    sizes.push_back({"x", write_place(centre.x), own});
    sizes.push_back({"y", write_place(centre.y), own});
    const std::string refusal = add_feature(hole.is_boss ? "Boss" : "Hole", hole.face, sizes);
    if (!refusal.empty()) return refusal;
    const double radius =
        static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back())->GetParameter("diameter").value_or(0) / 2;
    return is_beside(hole.face->GetShape(), (*on)(centre), radius) ? "Its centre lies beside the face." : "";
}

std::string MODL_create_groove(const MODL_groove_s& groove) {
    if (!groove.face || !dynamic_cast<MODL_feature*>(groove.face->GetFeature()))
        return "A groove needs a cylinder of a body.";
    const Zelt::Result<Zelt::Frame> on = MODL_ask_frame_on("Groove", groove.face->GetShape());
    if (!on) return on.error.text;
    const tag_t part = PART_ask_part_of_object(groove.face->tag());
    const Part::Unit::TypeRef typed = Part::Unit::GetDefaultType(part, MEASURE_LENGTH),
                              own = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    const std::string place = write_place(dot(Math::to_zelt(groove.place) - on->origin, on->x));
    return add_feature("Groove", groove.face,
                       {{"width", groove.width, typed}, {"depth", groove.depth, typed}, {"x", place, own}});
}
