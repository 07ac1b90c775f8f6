/*
 * Asks for upper size limits on holes, blends and chamfers, and tests features against them. The
 * dialog writes flags and limits into a structure of the caller's, which the test then reads. A
 * feature passes if one of the kinds switched on matches its type and its size is below the limit.
 */
#include "qdutilsint/selection/criteria.h"

#include "featureops/modl.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "widgetry/dialogs/mt.h"

int sel_selection_criteria_dialog(SEL_selection_criteria_s* criteria) {
    // The dialog edits the local on and value, so criteria stays untouched unless the answer is
    // OK.
    struct {
        const char *kind, *size;
        int* flag;
        double* limit;
        bool on = false;
        double value = 0;
    } rows[] = {{"Hole", "Diameter", &criteria->hole_on, &criteria->hole_diameter},
                {"##26Blend", "Radius", &criteria->blend_on, &criteria->blend_radius},
                {"Chamfer", "Offset Length", &criteria->chamfer_on, &criteria->chamfer_offset}};

    using namespace QDS::Part::Unit;
    const std::string unit = GetLocalizedSymbol(GetBaseType(CONTEXT_ask_work_part(), MeasureRef(MEASURE_LENGTH)));
    MT_items items{{MT_LABEL, "Select Objects"}, {MT_LABEL, "Less Than"}};
    for (auto& row : rows) {
        items.emplace_back(MT_TOGGLE, row.kind, &row.on);
        items.emplace_back(MT_LABEL, unit, MT_attribute(MT_BESIDE, true));
        items.emplace_back(MT_REAL, row.size, &row.value, MT_enabled_if([&row] { return row.on; }));
    }
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 1, 1));

    const int response = mtDialogExtended("Choose a toggle and enter value", "Selection Criteria", items);
    for (const auto& row : rows) {
        // Flags are set but never cleared: a row left off keeps what the caller put there.
        if (response != MT_OK || !row.on) continue;
        *row.flag = 1;
        *row.limit = row.value;
    }
    return response;
}

bool SEL_meets_criteria(const FEATURE_RECORD* record, const SEL_selection_criteria_s& criteria) {
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    const auto is_small = [&](const char* type, const char* role, double limit) {
        // A missing parameter counts as the limit itself and so fails: with a limit of 5, 4.9
        // passes, while 5 or no value does not.
        return feature && feature->GetType() == type && feature->GetParameter(role).value_or(limit) < limit;
    };
    return (criteria.hole_on && is_small("Hole", "diameter", criteria.hole_diameter)) ||
           (criteria.blend_on && is_small("Edge Blend", "radius", criteria.blend_radius)) ||
           (criteria.chamfer_on && is_small("Chamfer", "offset", criteria.chamfer_offset));
}
