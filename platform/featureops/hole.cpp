#include "featureops/hole.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "corebase/text.h"
#include "featureops/history.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"

using namespace QDS;

static std::string write_place(double length) {
    constexpr double finest = 1e9;  // of a unit; below that there is only the noise of the pick
    return UString::format("%.15g", std::round(length * finest) / finest + 0.0).to_locale();
}

static std::string find_free_name(tag_t part, std::string name) {
    while (EXP_generic_ask_exp_of_var(part, name)) name += "_";
    return name;
}

// In an opening of the face it may lie, as long as the hole widens that.
static bool is_beside(const Zelt::Shape& face, Zelt::Vec3 centre, double radius) {
    constexpr double tolerance = 1e-6;
    const Zelt::Ruler box = *Zelt::box(face), gap = *Zelt::distance(*Zelt::point(centre), face);
    const Zelt::Vec3 below = box.a - centre, above = centre - box.b;
    return std::max({below.x, below.y, below.z, above.x, above.y, above.z}) > tolerance ||
           Zelt::length(gap.b - gap.a) > std::max(radius - tolerance, tolerance);
}

std::string MODL_create_hole(const MODL_hole_s& hole) {
    auto* parent = hole.face ? dynamic_cast<MODL_feature*>(hole.face->GetFeature()) : nullptr;
    if (!parent) return "A hole needs a face of a body.";
    const Zelt::Result<Zelt::Frame> on = MODL_ask_face_frame(hole.face->GetShape());
    if (!on) return on.error.text;
    const Zelt::Vec3 centre{dot(Math::to_zelt(hole.centre), on->x), dot(Math::to_zelt(hole.centre), on->y)};
    const tag_t part = PART_ask_part_of_object(parent->tag());
    const Part::Unit::TypeRef typed = Part::Unit::GetDefaultType(part, MEASURE_LENGTH),
                              own = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    std::vector<std::tuple<const char*, std::string, Part::Unit::TypeRef>> parameters{
        {"diameter", hole.diameter, typed}};
    if (hole.depth) parameters.emplace_back("depth", *hole.depth, typed);
    parameters.emplace_back("x", write_place(centre.x), own);
    parameters.emplace_back("y", write_place(centre.y), own);

    const std::string number = std::to_string(MODL_history_copy(part).next_number());
    MODL_feature* feature = MODL_create_feature(part, "Hole", ("Hole(" + number + ")").c_str(), {parent});
    feature->SetFace(hole.face);
    std::vector<const EXP_generic*> expressions;
    for (const auto& [role, formula, unit] : parameters) {
        std::string reason;
        EXP_generic* expression = EXP_create(part, find_free_name(part, "hole" + number + "_" + role), formula,
                                             EXP_generic::Number, unit, &reason);
        if (!expression) return "Its " + std::string(role) + ": " + reason;
        expression->SetOrigin(EXP_generic::by_system);
        feature->AddParameter(role, expression);
        expressions.push_back(expression);
    }
    const auto* diameter = std::get_if<Formula::Number>(&expressions.front()->GetValue());
    const double radius = diameter ? Convert(typed, own, diameter->value) / 2 : 0;
    return is_beside(hole.face->GetShape(), (*on)(centre), radius) ? "Its centre lies beside the face." : "";
}
