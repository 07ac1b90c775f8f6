#include "src/analysis/section_outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "widgetry/git_handles.h"
#include "widgetry/message.h"
#include "widgetry/uipos_grid.h"

namespace QDS::ModlAOUI {

using SectionGrid::Parms;
using Pair = Parms::Pair;
using Math::Point3;

static constexpr int owner = 15;
static constexpr double degree = std::numbers::pi / 180;

static bool is_circle(const Parms& parms) { return SectionGrid::method_of(parms) == SectionGrid::circular; }

// ---- Places, in the axes of the plane from the anchor on ----
static Pair on_circle(double radius, double angle) {
    return {radius * std::cos(angle * degree), radius * std::sin(angle * degree)};
}
static std::vector<Pair> ask_handles(const Parms& parms) {
    const auto& [inner, outer] = parms.radii;
    const auto& [start, end] = parms.angles;
    if (is_circle(parms)) {
        const double between = (inner + outer) / 2, halfway = (start + end) / 2;
        return {on_circle(between, start), on_circle(outer, halfway), on_circle(between, end),
                on_circle(inner, halfway)};
    }
    const int corners = SectionGrid::ask_corner_count(parms);
    std::vector<Pair> handles(parms.vertices, parms.vertices + corners);
    for (int i = 0; i < corners; ++i) {
        const Pair &from = handles[i], &to = handles[(i + 1) % corners];
        handles.push_back({(from.u + to.u) / 2, (from.v + to.v) / 2});
    }
    return handles;
}
static std::vector<Pair> ask_outline(const Parms& parms) {  // closed
    if (!is_circle(parms)) return {parms.vertices, parms.vertices + SectionGrid::ask_corner_count(parms)};
    constexpr int steps = 24;
    std::vector<Pair> outline;
    const auto& [start, end] = parms.angles;
    for (int i = 0; i <= steps; ++i) outline.push_back(on_circle(parms.radii[1], start + i * (end - start) / steps));
    for (int i = steps; i >= 0; --i) outline.push_back(on_circle(parms.radii[0], start + i * (end - start) / steps));
    return outline;
}

static void move_handle(int index, const Pair& to, Parms* parms) {
    if (!is_circle(*parms)) {
        const int corners = SectionGrid::ask_corner_count(*parms);
        if (index >= corners) return SectionGrid::move_side(index - corners, to, parms);
        parms->vertices[index] = to;
        return SectionGrid::keep_type(index, parms);
    }
    constexpr int start_handle = 0, outer_handle = 1, end_handle = 2;
    constexpr double full_turn = 360;
    const double angle = std::atan2(to.v, to.u) / degree;
    const auto turn_to = [&](double* former) { *former += std::remainder(angle - *former, full_turn); };
    if (index == start_handle)
        turn_to(&parms->angles[0]);
    else if (index == end_handle)
        turn_to(&parms->angles[1]);
    else
        parms->radii[index == outer_handle ? 1 : 0] = std::hypot(to.u, to.v);
    SectionGrid::keep_type(index, parms);
}

static std::string name_handle(int index, const Parms& parms) {
    constexpr const char* on_circles[] = {"Start angle", "Radius 2", "End angle", "Radius 1"};
    if (is_circle(parms)) return nat110(on_circles[index]);
    const int corners = SectionGrid::ask_corner_count(parms);
    return nat110(index < corners ? "Vertex" : "Midpoint") + (" " + std::to_string(index % corners + 1));
}

// ---- Display ----
SectionOutline::SectionOutline(DLG_cb_data_s* dialog, const Parms& parms, Moved moved)
    : m_parms(parms),
      m_moved(std::move(moved)),
      m_side(dialog,
             [this](const SEL_gesture_s& gesture) { return std::ranges::count(m_handles, gesture.object.tag); }),
      m_root(DISP_OBJ_create_object(owner, CONTEXT_ask_root_part(), {})) {
    place();
    for (std::size_t i = 0; i < m_places.size(); ++i)
        m_handles.push_back(DISP_OBJ_create_object(owner, m_root,
                                                   {.colour = DISPLAY_ask_handle_color(),
                                                    .type = DISP_OBJ_HANDLE_TYPE,
                                                    .subtype = DISP_OBJ_dot,
                                                    .type_name = name_handle(static_cast<int>(i), parms),
                                                    .location = &m_places[i]}));
    for (DISP_OBJ_line_s& line : m_lines)
        DISP_OBJ_create_object(owner, m_root,
                               {.data = &line, .colour = DISPLAY_ask_handle_color(), .type = DISP_OBJ_LINE_TYPE});

    QDUI_selection_s* selection = m_side.get();
    selection->mask = GIT_GCB_HANDLE_DRAG | GIT_GCB_PRESEL_NOTIFY;
    selection->objects = SEL_SELECT_DISPLAY_OBJECTS_ONLY;
    selection->drag_filter = [this](SEL_selected_object_s* handle, auto*) { return !is_tied(handle->tag); };
    selection->callback = [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { follow(pick->selection->gesture); };
}
SectionOutline::~SectionOutline() {
    DISP_OBJ_delete_objects(1, &m_root);
    DISP_OBJ_make_display_current();
}

bool SectionOutline::is_tied(tag_t handle) const {
    constexpr int first_corner = 2;
    const auto corner = std::ranges::find(m_handles, handle) - m_handles.begin();
    return !is_circle(m_parms) && corner == m_parms.anchor_location - first_corner;
}

void SectionOutline::place() {
    const auto see = [this](const Pair& at) {
        Parms shifted = m_parms;
        shifted.anchor = {m_parms.anchor.u + at.u, m_parms.anchor.v + at.v};
        Point3 seen;
        CONTEXT_adjust_point(CONTEXT_work_space, SectionGrid::ask_anchor(shifted), CONTEXT_displayed_space, seen);
        return seen;
    };
    const std::vector<Pair> handles = ask_handles(m_parms), outline = ask_outline(m_parms);
    m_places.resize(handles.size());
    std::ranges::transform(handles, m_places.begin(), see);
    m_lines.resize(outline.size());
    for (std::size_t i = 0; i < outline.size(); ++i)
        m_lines[i] = {see(outline[i]), see(outline[(i + 1) % outline.size()])};
}

void SectionOutline::show(const Parms& parms) {
    m_parms = parms;
    place();
    DISP_OBJ_update_object_geometry(m_root);
}

void SectionOutline::follow(const SEL_gesture_s& gesture) {
    const auto handle = std::ranges::find(m_handles, gesture.object.tag);
    const bool is_drag = gesture.code == SEL_DRAG_MOVE || gesture.code == SEL_DRAG_END;
    if (handle == m_handles.end() || !is_drag) return;
    const auto& [origin, x, y] = m_parms.plane;
    Point3 on_plane, point;
    Math::Matrix3 axes;
    CONTEXT_adjust_point(CONTEXT_work_space, origin, CONTEXT_displayed_space, on_plane);
    CONTEXT_adjust_matrix(CONTEXT_work_space, {x, y, SectionGrid::ask_normal(m_parms.plane)}, CONTEXT_displayed_space,
                          axes);
    CONTEXT_adjust_point(CONTEXT_displayed_space,
                         UIPOS_in_plane_with_snap(gesture.position, gesture.vseq, on_plane, axes), CONTEXT_work_space,
                         point);
    const Math::Vector3 way = point - SectionGrid::ask_anchor(m_parms);
    Parms parms = m_parms;
    const int index = static_cast<int>(handle - m_handles.begin());
    move_handle(index, {VEC3_dot(way, x), VEC3_dot(way, y)}, &parms);
    m_moved(parms);
}

}  // namespace QDS::ModlAOUI
