#include "viewkit/wcs_events.h"

#include <cmath>

#include "numerix/angles.h"

using QDS::Math::Vector3;

WCS_move_s WCS_ask_move(const WCS_s& from, const WCS_s& to) {
    constexpr double rounding = 1e-10;
    const auto is_near = [](const Vector3& a, const Vector3& b) { return VEC3_mag(a - b) < rounding; };
    const Vector3 before[] = {from.axes.x, from.axes.y, from.axes.z}, after[] = {to.axes.x, to.axes.y, to.axes.z};
    const bool is_turned = !is_near(before[0], after[0]) || !is_near(before[1], after[1]);
    WCS_move_s move{.vector = to.origin - from.origin};
    const bool is_moved = VEC3_mag(move.vector) > rounding;
    if (!is_turned) move.kind = WCS_move_s::by_vector;
    for (int i = 0; i < 3; ++i) {
        const double along = VEC3_dot(move.vector, before[i]);
        if (!is_turned && is_moved && is_near(move.vector, along * before[i])) {
            move.kind = static_cast<WCS_move_s::Kind>(WCS_move_s::along_x + i);
            move.distance = along;
        }
        if (is_turned && !is_moved && is_near(before[i], after[i])) {
            const Vector3 &next = before[(i + 1) % 3], &last = before[(i + 2) % 3], &turned = after[(i + 1) % 3];
            move.kind = static_cast<WCS_move_s::Kind>(WCS_move_s::about_x + i);
            move.angle = std::atan2(VEC3_dot(turned, last), VEC3_dot(turned, next)) / QDS::Math::degree;
        }
    }
    return move;
}

static int followers = 0;
static void* tell(int, void* move, void* follow) {
    if (move) (*static_cast<std::function<void(const WCS_move_s&)>*>(follow))(*static_cast<const WCS_move_s*>(move));
    return nullptr;
}
WCS_follower::WCS_follower(std::function<void(const WCS_move_s&)> follow)
    : m_follow(std::move(follow)), m_registered(CALLBACK_add_function(WCS_changed_reason(), tell, &m_follow)) {
    ++followers;
}
WCS_follower::~WCS_follower() {
    CALLBACK_remove_function(m_registered);
    --followers;
}
bool WCS_follower::is_there() { return followers > 0; }
