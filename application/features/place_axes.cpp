#include "application/features/place_axes.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "application/start.h"
#include "corebase/text.h"
#include "featureops/hole.h"
#include "featureops/placement.h"
#include "featureops/position.h"
#include "modelaid/px.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_text.h"
#include "numerix/to_zelt.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"

using QDS::EXP_generic, QDS::Math::Transform;

static const MODL_feature* ask_placed(const FEATURE_RECORD* record) {  // by its own numbers
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    if (!feature || !feature->GetStart().scale) return nullptr;
    const MODL_rules_s& rules = MODL_ask_rules(feature);
    const bool is_on_face = rules.stands_on == MODL_on_face && MODL_placement::ask_carrying_feature(feature);
    return is_on_face || rules.is_sketch() ? feature : nullptr;
}
static Transform ask_zero(const MODL_feature* feature) {  // of those numbers
    if (!MODL_ask_rules(feature).is_sketch()) return MODL_placement::ask_zero(feature);
    return MODL_to_transform(RPO_ask_built_plane(feature));
}

// "the corner of Extrude(3)"
static std::string describe_where_it_begins(const MODL_feature& below, bool is_groove) {
    const MODL_rules_s& rules = MODL_ask_rules(&below);
    const std::string& name = below.GetUserObjectName();
    if (is_groove && rules.has_history) return "where " + name + " begins";
    const bool is_given = rules.is_linked || !rules.has_history;
    return (is_given ? "the origin of " : rules.begins_at_corner ? "the corner of " : "the centre of ") + name;
}

// "Y", "-X", or its three parts where it leans.
static std::string describe_direction(const QDS::Math::Vector3& direction) {
    constexpr double finest = 1e3;
    const auto rounded = [](double part) { return std::round(finest * part) / finest + 0.0; };
    const QDS::Math::Vector3 seen{rounded(direction.x), rounded(direction.y), rounded(direction.z)};
    for (const auto& [name, part] : {std::pair{"X", seen.x}, {"Y", seen.y}, {"Z", seen.z}})
        if (part * part == VEC3_dot(seen, seen)) return (part < 0 ? "-" : "") + std::string(name);
    return UI_write_place({seen.x, seen.y, seen.z});
}

// "X and Y from the corner of Extrude(3) at 0,0,12, along X and Y", or "Y from the corner of Extrude(3), along Z"; of a
// sketch "X from 0,0,12, along X". Place and directions are as the user sees them.
static std::string describe_numbers(const FEATURE_RECORD* record, const EXP_generic* only = nullptr) {
    const MODL_feature* feature = ask_placed(record);
    if (!feature) return "";
    const MODL_rules_s& rules = MODL_ask_rules(feature);
    const MODL_feature* below = rules.is_sketch() ? nullptr : MODL_placement::ask_carrying_feature(feature);
    const Transform zero = ask_zero(feature), seen = PX_ask_seen_transform(feature->tag())(zero);
    const QDS::Math::Point3 begin = below ? below->GetStart().origin : zero.origin;
    std::vector<std::string> names, directions;
    bool is_beside = false;  // in parts of a former version
    for (const auto& [role, name, axis, seen_axis] :
         {std::tuple("x", "X", zero.axes.x, seen.axes.x), {"y", "Y", zero.axes.y, seen.axes.y}}) {
        const EXP_generic* number = feature->GetExpression(role);
        if (!number || (only && number != only)) continue;
        constexpr double noise = 5e-7;
        is_beside |= std::abs(VEC3_dot(zero.origin - begin, axis)) > noise;
        names.emplace_back(name);
        directions.push_back(describe_direction(seen_axis));
    }
    if (names.empty()) return "";
    std::string from = UI_write_place(seen.origin);
    if (below)
        from = (is_beside ? "beside " : "") + describe_where_it_begins(*below, rules.positioned == MODL_by_rims) +
               (only ? "" : " at " + from);
    return UI_list(names) + " from " + from + ", along " + UI_list(directions);
}

std::string describe_sizes(const std::string& type, const std::vector<std::string>& sizes,
                           const std::optional<Transform>& seen) {
    if (!seen) return "";
    const bool is_on_face = MODL_ask_rules(type).stands_on == MODL_on_face;
    std::vector<std::string> ways;
    for (const auto& [name, word, axis] : {std::tuple("Width", " along ", seen->axes.x),
                                           {"Depth", " along ", seen->axes.y},
                                           {"Height", " along ", seen->axes.z},
                                           {"Distance", " along ", seen->axes.z},
                                           {"Angle", " round ", seen->axes.z}}) {
        const auto is_it = [&](const std::string& size) { return STR_compare_i(size, name) == 0; };
        const bool is_plain = is_on_face && !is_it("width");  // up from the face, or down into it
        if (!is_plain && std::ranges::any_of(sizes, is_it)) ways.push_back(name + (word + describe_direction(axis)));
    }
    return (ways.size() > 1 ? "From " + UI_write_place(seen->origin) + ", " : "") + UI_list(ways);
}
// As it was built last. Nothing in parts of a former version.
static std::string describe_sizes(const FEATURE_RECORD* record, const EXP_generic* only = nullptr) {
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    if (!feature || !feature->GetStart().scale) return "";
    std::vector<std::string> sizes;
    for (const char* role : {"width", "depth", "height", "distance", "angle"})
        if (const EXP_generic* size = feature->GetExpression(role); size && (!only || size == only))
            sizes.emplace_back(role);
    return describe_sizes(feature->GetType(), sizes, PX_ask_seen_transform(feature->tag())(feature->GetStart()));
}

std::string describe_dimension(const QDS::RPO_dimension& dimension) {
    const std::string text = dimension.GetHeldName() + " from " + dimension.GetTarget()->GetUserObjectName();
    if (dimension.GetMethod() == RPO_parallel) return text + ", in any direction";
    const QDS::Math::Vector3 direction = dimension.GetDirection();
    if (VEC3_dot(direction, direction) == 0) return text;
    return text + (dimension.IsAngle() ? ", round " : ", along ") +
           describe_direction(PX_ask_seen_transform(dimension.GetPositioned()->tag())(direction));
}

std::vector<std::string> describe_place(const FEATURE_RECORD* feature) {
    std::vector lines{describe_sizes(feature), describe_numbers(feature)};
    std::erase(lines, "");
    for (const QDS::RPO_dimension* dimension : RPO_ask_dimensions(feature))
        if (const EXP_generic* expression = dimension->GetExpression())
            lines.push_back(expression->GetVarName() + ": " + describe_dimension(*dimension));
    return lines;
}

// Wherever such an expression is listed or typed.
static std::string describe_expression(const EXP_generic* expression) {
    if (const QDS::RPO_dimension* dimension = RPO_ask_driven_by(expression)) return describe_dimension(*dimension);
    const std::vector<FEATURE_RECORD*> features = EXP_ask_features_of_exp(expression);
    if (features.size() != 1) return "";
    const std::string number = describe_numbers(features.front(), expression);
    return number.empty() ? describe_sizes(features.front(), expression) : number;
}
static const SessionStep step{
    {.name = "where X and Y count from", .start = [] { EXP_set_describer(describe_expression); }}};

PlaceAxes::PlaceAxes(const FEATURE_RECORD* record) {
    const MODL_feature* feature = ask_placed(record);
    if (!feature) return;
    const Transform zero = PX_ask_seen_transform(feature->tag())(ask_zero(feature));
    if (feature->GetExpression("x")) draw("X", zero.origin, zero.axes.x);
    if (feature->GetExpression("y")) draw("Y", zero.origin, zero.axes.y);
}
std::optional<Transform> ask_zero_on(tag_t seen_face, const std::string& type) {
    const auto* face = PART_ask_shown<QDS::RM_entity>(seen_face);
    if (!face) return {};
    const auto on = MODL_ask_plane_on(face, type);
    return on ? std::optional(PX_ask_seen_transform(seen_face)(MODL_to_transform(*on))) : std::nullopt;
}
void PlaceAxes::show(tag_t seen_face, const char* type) const {
    DSS_TEMP_delete_by_label(m_drawn);
    const auto zero = ask_zero_on(seen_face, type);
    if (!zero) return;
    draw("X", zero->origin, zero->axes.x);
    if (MODL_ask_rules(type).positioned == MODL_by_centre) draw("Y", zero->origin, zero->axes.y);
}
void PlaceAxes::draw(const char* name, const QDS::Math::Point3& zero, const QDS::Math::Vector3& axis) const {
    constexpr double inches_on_screen = 0.75;
    const QDS::Math::Point3 end = zero + DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), inches_on_screen) * axis;
    const DSS_TEMP_label label(m_drawn);
    DSS_TEMP_display_polyline({zero, end});
    DSS_TEMP_display_text(name, end);
}
