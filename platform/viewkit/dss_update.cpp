/*
 * Serves the display while a model is updated: it passes on requests to regenerate, and shows the
 * user where a feature has failed. Highlighting and centring share ask_failure_area, so both point
 * at the same entities.
 */
#include "viewkit/dss_update.h"

#include "featurecore/frec.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"

using QDS::RM_entity, QDS::Math::Point3;

int DSS_ask_regeneration_reason() { return CALLBACK_add_reason("Regenerate display"); }
void DSS_regenerate_display(int cause) { CALLBACK_call_list(DSS_ask_regeneration_reason(), &cause); }

static std::vector<RM_entity*> ask_failure_area(tag_t failed) {
    std::vector<RM_entity*> area = RM_ask_entities_of_feature(failed);
    const auto* feature = TAG_ask<FEATURE_RECORD>(failed);
    // The parents' entities stand in only when the feature has none of its own.
    if (!area.empty() || !feature) return area;
    for (const FEATURE_RECORD* parent : feature->GetParents())
        for (RM_entity* entity : RM_ask_entities_of_feature(parent->tag())) area.push_back(entity);
    return area;
}

std::vector<tag_t> UPDATE_hilite_failed_entity(tag_t failed) {
    std::vector<tag_t> lit{failed};
    for (const RM_entity* entity : ask_failure_area(failed)) lit.push_back(entity->tag());
    // This must come before the highlighting, so that the answer holds just what is newly lit and
    // a caller can undo that without touching earlier highlights.
    std::erase_if(lit, DSS_HILT_is_highlighted);
    std::ranges::for_each(lit, DSS_HILT_highlight_object);
    return lit;
}

void UPDATE_display_failed_entity(tag_t failed) {
    if (PART_ask_part_of_object(failed) != CONTEXT_ask_work_part()) return;  // its place is unknown
    Point3 sum{};
    double count = 0;
    for (const RM_entity* entity : ask_failure_area(failed))
        DSS_for_all_points(*entity, [&](const Point3& point) {
            sum = {sum.x + point.x, sum.y + point.y, sum.z + point.z};
            ++count;
        });
    DSS_view_s sight = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    // Without any points there is no average to take, and a view on a drawing stays where it is.
    if (count == 0 || sight.on_drawing) return;
    // The centre is the plain average of the points, taken from work part to displayed part space:
    // points at x 0 and 10 give 5. Axes and scale are kept.
    CONTEXT_adjust_point(CONTEXT_work_space, {sum.x / count, sum.y / count, sum.z / count}, CONTEXT_displayed_space,
                         sight.centre);
    DSS_VIEW_change(DSS_VIEW_ask_work_view(), sight);
}

static bool fit_after_hide_or_show = false;
bool DISPLAY_IsDoFitAfterHideOrShow() { return fit_after_hide_or_show; }
void DISPLAY_SetDoFitAfterHideOrShow(bool on) { fit_after_hide_or_show = on; }
