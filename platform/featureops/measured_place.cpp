#include "featureops/measured_place.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "featureops/placement.h"
#include "featureops/sizes.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "spacework/scalar.h"

using namespace QDS;

// In the part, not in a coordinate system that was picked.
static bool is_coordinates(const SCALAR_so& measure) {
    return measure.GetKind() == SCALAR_extreme_point ||
           (measure.GetKind() == SCALAR_point && !measure.GetDefinition().inputs[1]);
}
// How much more a measured number says where what it measures has gone by that way. None of what is no coordinate: a
// length may lie within the body.
static double ask_coordinate_of(const EXP_generic* measured, const Math::Vector3& way) {
    const SCALAR_so* measure = SCALAR_ask_of_expression(measured);
    if (!measure || !is_coordinates(*measure)) return 0;
    const std::vector<EXP_generic*> results = measure->GetExpressions();
    const auto first = measure->GetFeature() ? 0 : measure->GetDefinition().output;
    const auto output = first + (std::ranges::find(results, measured) - results.begin());
    return output == 0 ? way.x : output == 1 ? way.y : way.z;
}

static bool counts_on(const std::map<const EXP_generic*, double>& coordinates, const EXP_generic& number,
                      double further) try {
    const char* unit = PART_ask_units(number.GetPart()->tag()) == PART_english ? "[in]" : "[mm]";
    EXP_values values;
    for (const auto& [measured, way] : coordinates) {
        const std::string formula = "(" + EXP_remove_comment(measured->GetFormula()) + ") + " +
                                    MODL_placement::write_number(further * way) + unit;
        values[measured] = EXP_ask_value_if_edited(measured, formula, measured->GetUnit());
    }
    constexpr double noise = 1e-6;
    return std::abs(MODL_ask_length(number, EXP_ask_value_with(&number, &values)) - MODL_ask_length(number)) > noise;
} catch (const Zelt::Failure&) { return true; }  // it comes to no length there

bool MODL_is_measured_place(const EXP_generic& number, const std::set<const EXP_generic*>& counted,
                            const Math::Vector3& axis) {
    std::map<const EXP_generic*, double> coordinates;
    for (const EXP_generic* used : counted)
        if (const double way = ask_coordinate_of(used, axis)) coordinates[used] = way;
    if (coordinates.empty()) return false;
    return std::ranges::any_of(std::array{1., 1e4, -1e4}, [&](double further) {  // "min" may hide a short way
        return counts_on(coordinates, number, further);
    });
}

bool MODL_follows_body(const EXP_generic* number, const MODL_feature* feature, bool turns, bool pushes) {
    const SCALAR_so* measure = SCALAR_ask_of_expression(number);
    if (!measure) return false;
    if (is_coordinates(*measure)) return turns;
    const std::vector<MODL_reference_s> on = feature->GetReferences();
    const auto* face = on.empty() ? nullptr : dynamic_cast<const RM_entity*>(on.front().object);
    bool has_own = false, has_other = false;
    for (const OM::Object* used : measure->GetUsed())
        if (const auto* piece = dynamic_cast<const RM_entity*>(used); piece && face)
            (piece->GetWhole() == face->GetWhole() ? has_own : has_other) = true;
    return has_other && (has_own || pushes);
}
