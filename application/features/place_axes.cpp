#include "application/features/place_axes.h"

#include <cmath>

#include "featureops/hole.h"
#include "featureops/placement.h"
#include "modelaid/px.h"
#include "modelstore/entry_unit.h"
#include "numerix/to_zelt.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"

using QDS::Math::Transform, QDS::Math::Vector3;

static const MODL_feature* ask_placed(const FEATURE_RECORD* record) {  // by its own numbers
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    const bool is_placed = feature && feature->GetExpression("x") && feature->GetStart().scale &&
                           MODL_ask_rules(feature).stands_on == MODL_on_face;
    return is_placed && MODL_placement::ask_carrying_feature(feature) ? feature : nullptr;
}

std::string describe_beginning(const FEATURE_RECORD* record) {
    const MODL_feature* feature = ask_placed(record);
    if (!feature) return "";
    const MODL_feature* below = MODL_placement::ask_carrying_feature(feature);
    const bool has_corner = below->GetType() == "Extrude" || below->GetType() == "Block",
               is_given = MODL_ask_rules(below).is_linked || !MODL_ask_rules(below).has_history,
               has_y = feature->GetExpression("y");
    const Transform zero = MODL_placement::ask_zero(feature);
    const auto write_beside = [&](const Vector3& axis) {
        constexpr double finest = 1e6;  // below that there is only noise
        const double length = QDS::Part::Unit::ToEntryUnit(feature->GetPart()->tag(), MEASURE_LENGTH,
                                                           VEC3_dot(zero.origin - below->GetStart().origin, axis));
        return UI_write_number(std::round(finest * length) / finest + 0.0);
    };
    const std::string x = write_beside(zero.axes.x), &name = below->GetUserObjectName();
    if (!has_y) return "X from " + (x == "0" ? "" : x + " beside ") + "where " + name + " begins";
    const std::string y = write_beside(zero.axes.y);
    return "X and Y from " + (x == "0" && y == "0" ? "" : x + ", " + y + " beside ") + "the " +
           (has_corner ? "corner"
            : is_given ? "origin"
                       : "centre") +
           " of " + name;
}

PlaceAxes::PlaceAxes(const FEATURE_RECORD* record) {
    if (const MODL_feature* feature = ask_placed(record))
        draw(PX_ask_seen_transform(feature->tag())(MODL_placement::ask_zero(feature)), feature->GetExpression("y"));
}
void PlaceAxes::show(tag_t seen_face, const char* type) const {
    DSS_TEMP_delete_by_label(m_drawn);
    const auto* face = PART_ask_shown<QDS::RM_entity>(seen_face);
    if (const auto on = face ? MODL_ask_plane_on(face, type) : QDS::Zelt::Result<QDS::Zelt::Frame>{}; face && on)
        draw(PX_ask_seen_transform(seen_face)(MODL_to_transform(*on)),
             MODL_ask_rules(type).positioned == MODL_by_centre);
}
void PlaceAxes::draw(const Transform& place, bool has_y) const {
    constexpr double inches_on_screen = 0.75;
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), inches_on_screen);
    const DSS_TEMP_label label(m_drawn);
    for (const auto& [name, axis] : {std::pair{"X", place.axes.x}, {"Y", place.axes.y}}) {
        DSS_TEMP_display_polyline({place.origin, place.origin + length * axis});
        DSS_TEMP_display_text(name, place.origin + length * axis);
        if (!has_y) break;
    }
}
