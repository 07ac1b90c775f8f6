/*
 * Shows on screen what a feature is built from. Hidden parents are drawn temporarily; only if
 * there are none are the visible ones highlighted. Temporary graphics are collected under m_label
 * and highlighted objects in m_lit, and clear, which the destructor also calls, takes both away
 * again.
 */
#include "src/information/shown_parents.h"

#include "featureops/type_rules.h"
#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"

namespace QDS::Features {

// Curves, points and datums; a body is in sight anyway.
static std::vector<const RM_entity*> ask_parents(const FEATURE_RECORD* feature) {
    std::vector<const RM_entity*> parents;
    for (const FEATURE_RECORD* parent : feature->GetParents())
        for (const RM_entity* entity : RM_ask_entities_of_feature(parent->tag()))
            if (entity->GetType() != RM_solid) parents.push_back(entity);
    return parents;
}

bool ShownParents::draw_hidden(const FEATURE_RECORD* feature) {
    // Zero means no label yet. One label serves both the parents and the normal until clear gives
    // it up.
    if (!m_label) m_label = DSS_TEMP_new_label();
    const DSS_TEMP_label label(m_label);
    bool any = false;
    for (const RM_entity* parent : ask_parents(feature)) {
        if (parent->IsVisible()) continue;
        const tag_t object = parent->tag();
        DSS_TEMP_display_objects(1, &object);
        any = true;
    }
    return any;
}

void ShownParents::show(const FEATURE_RECORD* feature) {
    if (draw_hidden(feature)) return;
    for (const RM_entity* parent : ask_parents(feature)) {
        // What is already highlighted stays out of m_lit, so clear does not put out a highlight
        // that was there before.
        if (DSS_HILT_is_highlighted(parent->tag())) continue;
        DSS_HILT_highlight_object(parent->tag());
        m_lit.push_back(parent->tag());
    }
}

// Of the plane as it is in the model, which may wait for an update.
static std::optional<Zelt::Frame> ask_place_of_plane(const FEATURE_RECORD* datum) {
    if (MODL_ask_rules(datum).serves != MODL_as_datum_plane) return {};
    // The first entity with a shape decides; if none has one, there is no place and show_normal
    // draws nothing.
    for (const RM_entity* plane : RM_ask_entities_of_feature(datum->tag()))
        if (plane->GetShape()) return Zelt::form(plane->GetShape())->at;
    return {};
}

void ShownParents::show_normal(const FEATURE_RECORD* datum) {
    const std::optional<Zelt::Frame> place = ask_place_of_plane(datum);
    if (!place) return;
    if (!m_label) m_label = DSS_TEMP_new_label();
    const DSS_TEMP_label label(m_label);
    Math::Point3 origin;
    Math::Vector3 normal;
    CONTEXT_adjust_point(CONTEXT_work_space, Math::to_point(place->origin), CONTEXT_displayed_space, origin);
    CONTEXT_adjust_direction(CONTEXT_work_space, Math::to_vector(place->z), CONTEXT_displayed_space, normal);
    DSS_TEMP_display_cone_head(origin, normal, {});
}

void ShownParents::clear() {
    // Both members are emptied as they are read, so a second clear finds nothing to do.
    if (m_label) DSS_TEMP_delete_by_label(std::exchange(m_label, 0));
    for (const tag_t object : std::exchange(m_lit, {})) DSS_HILT_unhighlight_object(object);
}

}  // namespace QDS::Features
