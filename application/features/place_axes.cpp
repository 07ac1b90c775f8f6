#include "application/features/place_axes.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "application/start.h"
#include "dimplacer/rpo.h"
#include "featureops/hole.h"
#include "featureops/placement.h"
#include "featureops/position.h"
#include "modelaid/px.h"
#include "modelstore/exp_text.h"
#include "numerix/to_zelt.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"

using QDS::EXP_generic, QDS::Math::Transform;

// Null for what isn't built.
static const MODL_feature* ask_built(const FEATURE_RECORD* record) {
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    return feature && feature->GetStart().scale ? feature : nullptr;
}

// Where its own "x" and "y" are 0, with the axes along which they grow. None for what can't have any.
static std::optional<Transform> ask_zero(const MODL_feature& feature) {
    const MODL_rules_s& rules = MODL_ask_rules(&feature);
    if (rules.is_sketch()) return MODL_to_transform(RPO_ask_built_plane(&feature));
    const bool is_placed = rules.stands_on == MODL_on_face && MODL_placement::ask_carrying_feature(&feature);
    return is_placed ? std::optional(MODL_placement::ask_zero(&feature)) : std::nullopt;
}

// "the corner of Extrude(3)"
static std::string describe_where_it_begins(const MODL_feature& below, bool is_groove) {
    const MODL_rules_s& rules = MODL_ask_rules(&below);
    const std::string& name = below.GetUserObjectName();
    if (is_groove && rules.has_history) return "where " + name + " begins";
    const bool is_given = rules.is_linked || !rules.has_history;
    return (is_given ? "the origin of " : rules.begins_at_corner ? "the corner of " : "the centre of ") + name;
}

std::string describe_direction(const QDS::Math::Vector3& direction) {
    constexpr double finest = 1e3;
    const auto rounded = [](double part) { return std::round(finest * part) / finest + 0.0; };
    const QDS::Math::Vector3 seen{rounded(direction.x), rounded(direction.y), rounded(direction.z)};
    for (const auto& [name, part] : {std::pair{"X", seen.x}, {"Y", seen.y}, {"Z", seen.z}})
        if (part * part == VEC3_dot(seen, seen)) return (part < 0 ? "-" : "") + std::string(name);
    return UI_write_place({seen.x, seen.y, seen.z});
}

// "X and Y from the corner of Extrude(3) at 0,0,12, along X and Y", or "Y from the corner of Extrude(3), along Z"; of a
// sketch "X from 0,0,12, along X". Place and directions are as the user sees them.
static std::string describe_numbers(const MODL_feature& feature, const EXP_generic* only = nullptr) {
    const std::optional<Transform> zero = ask_zero(feature);
    if (!zero) return "";
    const MODL_feature* below = MODL_placement::ask_carrying_feature(&feature);  // none of a sketch
    const Transform seen = PX_ask_seen_transform(feature.tag())(*zero);
    std::vector<std::string> names, directions;
    bool is_beside = false;  // as that of a hole from the library
    for (const auto& [role, name, axis, seen_axis] :
         {std::tuple("x", "X", zero->axes.x, seen.axes.x), {"y", "Y", zero->axes.y, seen.axes.y}}) {
        const EXP_generic* number = feature.GetExpression(role);
        if (!number || (only && number != only)) continue;
        constexpr double noise = 5e-7;
        is_beside |= below && std::abs(VEC3_dot(zero->origin - below->GetStart().origin, axis)) > noise;
        names.emplace_back(name);
        directions.push_back(describe_direction(seen_axis));
    }
    if (names.empty()) return "";
    std::string from = UI_write_place(seen.origin);
    if (below) {
        const bool is_groove = MODL_ask_rules(&feature).positioned == MODL_by_rims;
        from = (is_beside ? "beside " : "") + describe_where_it_begins(*below, is_groove) + (only ? "" : " at " + from);
    }
    return UI_list(names) + " from " + from + ", along " + UI_list(directions);
}

// As the user sees them. Once other dimensions hold the sketch, it turns about what they leave in its place.
static std::string describe_turn(const MODL_feature& sketch, const QDS::Math::Vector3& axis,
                                 const QDS::Math::Vector3& width_at_zero) {
    const bool is_held = std::ranges::any_of(RPO_ask_dimensions(&sketch),
                                             [](const auto* one) { return one->GetExpression() && !one->IsAngle(); });
    const QDS::Math::Point3 begin = PX_ask_seen_transform(sketch.tag())(sketch.GetStart().origin);
    return "round " + describe_direction(axis) + (is_held ? "" : " through " + UI_write_place(begin)) +
           ", with its Width along " + describe_direction(width_at_zero) + " at 0";
}
static std::string describe_angle(const MODL_feature& feature) {
    const std::optional<Transform> zero = feature.GetExpression("angle") ? ask_zero(feature) : std::nullopt;
    if (!zero) return "";
    const Transform seen = PX_ask_seen_transform(feature.tag())(*zero);
    return "Angle " + describe_turn(feature, seen.axes.z, seen.axes.x);
}

std::string describe_beginning(const std::string& type, const std::optional<Transform>& seen) {
    if (!seen) return "";
    const MODL_rules_s& rules = MODL_ask_rules(type);
    if (rules.stands_on == MODL_on_sketch) return "Height along " + describe_direction(seen->axes.z);
    if (!rules.is_sketch()) return "";
    return "From " + UI_write_place(seen->origin) + ", Width along " + describe_direction(seen->axes.x) +
           " and Depth along " + describe_direction(seen->axes.y);
}
static std::string describe_sizes(const MODL_feature& feature) {
    const Transform seen = PX_ask_seen_transform(feature.tag())(feature.GetStart());
    if (feature.GetExpression("distance"))
        return "Distance along " + describe_direction(seen.axes.z) + " from " + UI_write_place(seen.origin);
    return describe_beginning(feature.GetType(), seen);
}

std::string describe_dimension(const QDS::RPO_dimension& dimension, bool in_list) {
    const Transform to_seen = PX_ask_seen_transform(dimension.GetPositioned()->tag());
    const auto at = [&](auto ask_end) {
        const auto end = in_list ? std::nullopt : (dimension.*ask_end)();
        return end ? " at " + UI_write_place(to_seen(*end)) : "";
    };
    const std::string text = dimension.GetHeldName() + at(&QDS::RPO_dimension::GetToolEnd) + " from " +
                             dimension.GetTarget()->GetUserObjectName() + at(&QDS::RPO_dimension::GetTargetEnd);
    const bool is_straight = dimension.GetMethod() == RPO_parallel || dimension.GetMethod() == RPO_point_onto_point;
    if (is_straight) return text + ", in any direction";
    const QDS::Math::Vector3 direction = dimension.GetDirection();
    if (VEC3_dot(direction, direction) == 0) return text;
    if (!dimension.IsAngle()) {
        const QDS::RM_entity* reference = in_list ? nullptr : dimension.GetReference();  // of what is horizontal
        return text + ", along " + describe_direction(to_seen(direction)) +
               (reference ? ", which turns with " + reference->GetUserObjectName() : "");
    }
    const QDS::Math::Vector3 width = in_list ? QDS::Math::Vector3() : dimension.GetXAxisAtZero();
    if (VEC3_dot(width, width) == 0) return text + ", round " + describe_direction(to_seen(direction));
    return text + ", " + describe_turn(*dimension.GetPositioned(), to_seen(direction), to_seen(width));
}

std::vector<std::string> describe_place(const FEATURE_RECORD* record) {
    std::vector<std::string> lines;
    if (const MODL_feature* feature = ask_built(record))
        lines = {describe_sizes(*feature), describe_numbers(*feature), describe_angle(*feature)};
    std::erase(lines, "");
    for (const QDS::RPO_dimension* dimension : RPO_ask_dimensions(record))
        if (const EXP_generic* expression = dimension->GetExpression())
            lines.push_back(expression->GetVarName() + ": " + describe_dimension(*dimension));
    return lines;
}

// Wherever such an expression is listed or typed.
static std::string describe_expression(const EXP_generic* expression) {
    if (const QDS::RPO_dimension* dimension = RPO_ask_driven_by(expression))
        return describe_dimension(*dimension, true);
    const std::vector<FEATURE_RECORD*> features = EXP_ask_features_of_exp(expression);
    const MODL_feature* feature = features.size() == 1 ? ask_built(features.front()) : nullptr;
    return feature ? describe_numbers(*feature, expression) : "";
}
// While it is positioned.
static std::string describe_start(const MODL_feature& feature, const QDS::Zelt::Frame& start) {
    const Transform seen = PX_ask_seen_transform(feature.tag())(MODL_to_transform(start));
    switch (MODL_ask_rules(&feature).positioned) {
        case MODL_by_centre:
            return "Centre at " + UI_write_place(seen.origin);
        case MODL_by_rims:
            return "From " + UI_write_place(seen.origin) + ", Width along " + describe_direction(seen.axes.x);
        default:
            return describe_beginning(feature.GetType(), seen);
    }
}
static const SessionStep step{{.name = "what says where features stand", .start = [] {
                                   EXP_set_describer(describe_expression);
                                   RPO_set_describer(describe_start);
                               }}};

PlaceAxes::PlaceAxes(const FEATURE_RECORD* record) {
    const MODL_feature* feature = ask_built(record);
    const std::optional<Transform> zero = feature ? ask_zero(*feature) : std::nullopt;
    if (!zero) return;
    const Transform seen = PX_ask_seen_transform(feature->tag())(*zero);
    if (feature->GetExpression("x")) draw("X", seen.origin, seen.axes.x);
    if (feature->GetExpression("y")) draw("Y", seen.origin, seen.axes.y);
}
void PlaceAxes::show(tag_t seen_face, const char* type) const {
    DSS_TEMP_delete_by_label(m_drawn);
    const auto* face = PART_ask_shown<QDS::RM_entity>(seen_face);
    if (!face) return;
    const auto on = MODL_ask_plane_on(face, type);
    if (!on) return;
    const Transform zero = PX_ask_seen_transform(seen_face)(MODL_to_transform(*on));
    draw("X", zero.origin, zero.axes.x);
    if (MODL_ask_rules(type).positioned == MODL_by_centre) draw("Y", zero.origin, zero.axes.y);
}
void PlaceAxes::draw(const char* name, const QDS::Math::Point3& zero, const QDS::Math::Vector3& axis) const {
    constexpr double inches_on_screen = 0.75;
    const QDS::Math::Point3 end = zero + DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), inches_on_screen) * axis;
    const DSS_TEMP_label label(m_drawn);
    DSS_TEMP_display_polyline({zero, end});
    DSS_TEMP_display_text(name, end);
}
