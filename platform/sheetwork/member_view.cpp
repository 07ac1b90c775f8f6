#include "sheetwork/member_view.h"

#include <cmath>
#include <unordered_map>

#include "numerix/angles.h"
#include "viewkit/view.h"

using QDS::Math::Vector3;

static auto& known = *new std::unordered_map<tag_t, DMV_settings_s>;

DMV_settings_s& DMV_settings(tag_t view) { return known[view]; }
const DMV_settings_s& DMV_ask_settings(tag_t view) {
    static const DMV_settings_s usual;
    const auto found = known.find(view);
    return found == known.end() ? usual : found->second;
}

bool DMV_is_drawing_view(tag_t view) {
    const int type = VIEW_ask_type(view);
    return type == VIEW_drafting || (type == VIEW_imported && DMV_ask_settings(view).is_drawing_view);
}

// A view that isn't turned has what is level in the model from left to right, and X when it looks along Z.
double DMV_ask_projection_angle(tag_t view) {
    constexpr double straight = 1e-9;
    const auto& [right, up, towards] = DSS_VIEW_ask_3x3(view);
    Vector3 level{-towards.y, towards.x, 0};
    if (VEC3_mag(level) < straight) level = {1, 0, 0};
    const double angle = std::atan2(VEC3_dot(level, up), VEC3_dot(level, right)) / QDS::Math::degree;
    return std::abs(angle) < straight ? 0 : angle;
}
