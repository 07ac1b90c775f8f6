// Shows the sizes of a feature beside it, and what positions it.
#include "src/positioning/feature_dimensions.h"
#include "corebase/sm.h"
#include "dimplacer/rpo.h"
#include "modelaid/px.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "qdutilsint/positioning/positioning.h"
#include "viewkit/dss_temp.h"

using namespace QDS;

// Draws the expressions of a feature as temporary text near it and clears them again. This one
// label, made at the first drawing, is shared by draw_sizes and hide_dimensions_feature, so a new
// text replaces the former one. Measure features go through the DLOG functions instead and get no
// such text.
static int label = 0;

// An object of the feature, or what it has changed.
static tag_t ask_place(FEATURE_RECORD* feature) {
    const std::vector<RM_entity*> made = RM_ask_entities_of_feature(feature->tag());
    if (!made.empty()) return made.front()->tag();
    auto* own = dynamic_cast<MODL_feature*>(feature);
    return own ? OM_ask_object_tag(own->GetBody()) : NULL_TAG;
}

static void draw_sizes(FEATURE_RECORD* feature) {
    if (!label) label = DSS_TEMP_new_label();
    // Comes before the early return below, so a feature without sizes or place still clears the
    // text of the one before.
    DSS_TEMP_delete_by_label(label);
    std::string text;
    for (const PART_member* member : feature->GetExpressions())
        if (const auto* expression = dynamic_cast<const EXP_generic*>(member)) {
            const std::string unit = GetLocalizedSymbol(expression->GetUnit());
            // Two expressions, the second without a unit, give a text such as p0 = 20 mm, p1 = 3.
            text += (text.empty() ? "" : ", ") + expression->GetVarName() + " = " +
                    Formula::to_text(expression->GetValue()) + (unit.empty() ? "" : " " + unit);
        }
    const tag_t place = ask_place(feature);
    if (text.empty() || !place) return;
    const DSS_TEMP_label drawing(label);
    DSS_TEMP_display_text(text, PX_ask_point_on(place));
}

void inquire_dimensions_feature(FEATURE_RECORD* feature, bool show_positioning) {
    if (DLOG__is_measure_feature(feature)) return DLOG__inquire_measure_feature(feature);
    draw_sizes(feature);
    if (show_positioning) blank_rpo_dim(RPO_show, feature);
}

void hide_dimensions_feature(FEATURE_RECORD* feature) {
    hide_measurement_dimensions(feature, false);
    DSS_TEMP_delete_by_label(label);
    blank_rpo_dim(RPO_hide, feature);
}

void hide_measurement_dimensions(FEATURE_RECORD* feature, bool) {
    // hide_dimensions_feature calls this whatever the feature is, so others must pass through
    // without effect.
    if (!DLOG__is_measure_feature(feature)) return;
    if (const int id = DLOG_find_feature(feature); id != DLOG_no_label) DLOG_remove_feedback(id);
}
