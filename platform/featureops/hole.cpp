#include "featureops/hole.h"

#include <cmath>

#include "corebase/text.h"
#include "featureops/modl.h"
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

std::string MODL_create_hole(const MODL_hole_s& hole) {
    auto* parent = dynamic_cast<MODL_feature*>(hole.face->GetFeature());
    const Zelt::Result<Zelt::Frame> on = MODL_ask_face_frame(hole.face->GetShape());
    if (!parent || !on) return "A hole needs a flat face of a body.";
    const Zelt::Vec3 centre = Math::to_zelt(hole.centre);
    std::vector<std::pair<const char*, std::string>> parameters{{"diameter", hole.diameter}};
    if (hole.depth) parameters.emplace_back("depth", *hole.depth);
    parameters.emplace_back("x", write_place(dot(centre, on->x)));
    parameters.emplace_back("y", write_place(dot(centre, on->y)));

    const tag_t part = PART_ask_part_of_object(parent->tag());
    const std::string number = std::to_string(FREC_ask_features_of_part(part).size() + 1);
    MODL_feature* feature = MODL_create_feature(part, "Hole", ("Hole(" + number + ")").c_str(), {parent});
    feature->SetFace(hole.face);
    const auto unit = Part::Unit::GetDefaultType(part, Part::Unit::MeasureRef(MEASURE_LENGTH));
    for (const auto& [role, formula] : parameters) {
        std::string reason;
        EXP_generic* expression = EXP_create(part, find_free_name(part, "hole" + number + "_" + role), formula,
                                             EXP_generic::Number, unit, &reason);
        if (!expression) return "Its " + std::string(role) + ": " + reason;
        feature->AddParameter(role, expression);
    }
    return "";
}
