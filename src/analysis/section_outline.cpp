/*
 * Draws the outline of a section grid with handles on it, and turns drags, snapped positions and
 * typed numbers into new settings. Gestures pass from take to take_hold, follow and finish; follow
 * asks the ground for a spot, move changes the settings, and the owner is told. The owner may come
 * back through show, which places everything anew and may end the drag. Corners are stored
 * relative to the anchor, while ask_spot and move deal in spots on the ground. Display objects and
 * fields point into m_handles, m_lines and m_numbers, so these must not be reallocated while in
 * use.
 */
#include "src/analysis/section_outline.h"

#include <algorithm>
#include <cmath>

#include "corebase/l10n.h"
#include "corebase/text.h"
#include "modelstore/context.h"
#include "numerix/angles.h"
#include "shapeaid/unit_label.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/windows/gwif.h"

namespace QDS::ModlAOUI {

using SectionGrid::Parms;
using Pair = Parms::Pair;
using Math::degree, Math::Point3;

static constexpr int owner = 15;
static constexpr double whole = 100;
// The tables of spots, names, prompts and numbers below all follow this order. Angles have even
// and radii odd indices, which ask_labels and take rely on.
enum { start_angle, outer_radius, end_angle, inner_radius };  // of the arcs

static Pair operator+(const Pair& a, const Pair& b) { return {a.u + b.u, a.v + b.v}; }
static Pair operator-(const Pair& a, const Pair& b) { return {a.u - b.u, a.v - b.v}; }

// ---- Places ----
static Pair on_circle(double radius, double angle) {
    return {radius * std::cos(angle * degree), radius * std::sin(angle * degree)};
}

// The anchor comes first wherever it has a handle, because is_anchor looks only at the first
// entry. The constructor makes the list once and show does not renew it, so another method or
// number of corners needs a new SectionOutline. An isoparametric grid with four corners gets 1 + 4
// + 4 = 9 handles.
std::vector<SectionOutline::Handle> SectionOutline::make_handles(const Parms& parms) {
    std::vector<Handle> handles;
    const auto add = [&](Kind kind, int count) {
        for (int i = 0; i < count; ++i) handles.push_back({kind, i});
    };
    const SectionGrid::Method method = parms.ask_method();
    if (method == SectionGrid::circular) {
        add(arc, 4);
    } else if (method == SectionGrid::across_curve) {
        add(anchor, 1), add(vertex, 2);
    } else {
        if (method == SectionGrid::isoparametric) add(anchor, 1);
        add(vertex, SectionGrid::ask_corner_count(parms)), add(midpoint, SectionGrid::ask_corner_count(parms));
    }
    return handles;
}

Pair SectionOutline::ask_spot(const Handle& handle) const {
    if (handle.kind == anchor) return m_parms.anchor;
    if (handle.kind == arc) {
        const auto& [inner, outer] = m_parms.radii;
        const auto& [from, to] = m_parms.angles;
        // Handles of angles sit midway between the radii, those of radii midway between the
        // angles. With radii 10 and 20 and angles 0 and 90, the start angle is at (15, 0) from the
        // anchor and the outer radius at a distance of 20 in the direction of 45 degrees.
        const double between = (inner + outer) / 2, halfway = (from + to) / 2;
        const Pair spots[] = {on_circle(between, from), on_circle(outer, halfway), on_circle(between, to),
                              on_circle(inner, halfway)};
        return m_parms.anchor + spots[handle.index];
    }
    if (m_parms.ask_method() == SectionGrid::across_curve) {
        // The ends are positions on the profile itself, so the anchor is not added as it is for
        // corners.
        const auto [from, to] = SectionGrid::ask_ends(m_parms);
        return {handle.index ? to : from, 0};
    }
    const Pair& corner = m_parms.vertices[handle.index];
    if (handle.kind == vertex) return m_parms.anchor + corner;
    // Side i runs from corner i to the next one, and the last side back to corner 0: of four
    // corners, side 3 lies between 3 and 0.
    const Pair& next = m_parms.vertices[(handle.index + 1) % SectionGrid::ask_corner_count(m_parms)];
    return m_parms.anchor + Pair{(corner.u + next.u) / 2, (corner.v + next.v) / 2};
}

// The number of spots depends on the method and the corners, not on where they lie. It has to stay
// that of m_lines, whose size is set once.
std::vector<Pair> SectionOutline::ask_outline() const {
    const auto method = m_parms.ask_method();
    std::vector<Pair> outline;
    if (method == SectionGrid::across_curve) return outline;
    if (method == SectionGrid::circular) {
        constexpr int steps = 24;
        const auto& [from, to] = m_parms.angles;
        const auto add = [&](double radius, int i) {
            outline.push_back(m_parms.anchor + on_circle(radius, from + i * (to - from) / steps));
        };
        // The outer arc runs forwards and the inner one back, so that the lines joining them are
        // the straight ends at the two angles. That makes 25 + 25 = 50 spots.
        for (int i = 0; i <= steps; ++i) add(m_parms.radii[1], i);
        for (int i = steps; i >= 0; --i) add(m_parms.radii[0], i);
        return outline;
    }
    const int corners = SectionGrid::ask_corner_count(m_parms);
    const bool is_on_face = method == SectionGrid::isoparametric;
    // A side that is straight in U and V can be curved in space, so on a face it is cut into 29
    // pieces, while elsewhere one line per side is enough.
    const int steps = is_on_face ? 29 : 1;
    for (int i = 0; i < corners; ++i) {
        const Pair from = m_parms.anchor + m_parms.vertices[i],
                   to = m_parms.anchor + m_parms.vertices[(i + 1) % corners];
        for (int step = 0; step < steps; ++step) {
            Pair spot{std::lerp(from.u, to.u, double(step) / steps), std::lerp(from.v, to.v, double(step) / steps)};
            // Clamping follows the interpolation, so that the side keeps its direction up to the
            // edge of the face. From u = 80 to 138 each step adds 2: step 10 gives 100, and step
            // 11 gives 102, which is drawn at 100.
            if (is_on_face) spot = {std::clamp(spot.u, 0., whole), std::clamp(spot.v, 0., whole)};
            outline.push_back(spot);
        }
    }
    return outline;
}

// Takes the spot to go to, not the way there. Arcs are passed on to put_numbers, which for the
// other kinds ends in a call of move, so the two never send a handle round in circles.
void SectionOutline::move(const Handle& handle, const Pair& to) {
    const Pair from_anchor = to - m_parms.anchor;
    const bool is_on_profile = m_parms.ask_method() == SectionGrid::across_curve;
    if (handle.kind == anchor) {
        m_parms.anchor = is_on_profile ? Pair{std::clamp(to.u, 0., whole), to.v} : to;  // beyond, it couldn't be seen
    } else if (is_on_profile) {
        auto [first, last] = SectionGrid::ask_ends(m_parms);
        (handle.index ? last : first) = to.u;
        first = std::max(first, 0.), last = std::min(last, whole);  // the anchor may have taken the other end too far
        // An end that would meet or pass the other is ignored: with ends at 20 and 60, dragging
        // the first to 70 changes neither.
        if (first < last) SectionGrid::put_ends(first, last, &m_parms);
    } else if (handle.kind == midpoint) {
        SectionGrid::move_side(handle.index, from_anchor, &m_parms);
    } else if (handle.kind == vertex) {
        m_parms.vertices[handle.index] = from_anchor;
        SectionGrid::keep_type(handle.index, &m_parms);
    } else if (handle.index == outer_radius || handle.index == inner_radius) {
        put_numbers(handle, {std::hypot(from_anchor.u, from_anchor.v)});
    } else {  // the shortest way
        constexpr double full_turn = 360;
        // atan2 only gives -180 to 180 degrees, so the difference is brought to at most half a
        // turn and added to the former angle. From 350 to a pointer at 10, the remainder of -340
        // is 20, and 370 is passed on instead of a leap back to 10.
        const double former = ask_numbers(handle)[0], angle = std::atan2(from_anchor.v, from_anchor.u) / degree;
        put_numbers(handle, {former + std::remainder(angle - former, full_turn)});
    }
}

// ---- Words ----
std::string SectionOutline::Handle::name() const {
    constexpr const char* arcs[] = {"Start angle", "Radius 2", "End angle", "Radius 1"};
    if (kind == anchor) return nat110("Anchor");
    if (kind == arc) return nat110(arcs[index]);
    return nat110(kind == vertex ? "Vertex" : "Midpoint") + (" " + std::to_string(index + 1));
}
std::string SectionOutline::Handle::prompt() const {
    constexpr const char* arcs[] = {"Drag MB1 to change start angle of arc", "Drag MB1 to change radius of arc",
                                    "Drag MB1 to change end angle of arc", "Drag MB1 to change radius of arc"};
    if (kind == anchor) return nat110("Drag MB1 to reposition anchor on reference plane");
    if (kind == arc) return nat110(arcs[index]);
    return UString::format(nat110("Drag MB1 to reposition %s %d on reference plane"),
                           nat110(kind == vertex ? "vertex" : "midpoint"), index + 1)
        .to_locale();
}
std::string SectionOutline::describe(const Handle& handle) const {
    if (handle.kind == arc) return UString::format("%s = %4.4f", handle.name(), ask_numbers(handle)[0]).to_locale();
    // Where the ground shows nothing there is no place to tell, and the empty text clears the
    // status line.
    const auto seen = m_ground.see(ask_spot(handle));
    if (!seen) return "";
    Point3 place;
    CONTEXT_adjust_point(CONTEXT_displayed_space, *seen, CONTEXT_work_space, place);
    return tell_place(handle.name(), place);
}

// ---- The numbers beside a handle ----
MT_rows SectionOutline::ask_labels(const Handle& handle) const {
    // The labels also decide which coordinates ask_numbers reads and put_numbers writes: V stands
    // for v, and the others for u. A side with a single label can be moved by its field in that
    // direction only.
    const int index = handle.index;
    const bool is_side = handle.kind == midpoint, is_level = index % 2 == 0;
    switch (m_parms.ask_method()) {
        case SectionGrid::circular:
            return {is_level ? "Angle" : handle.name()};  // "Radius" is a switch of the dialog
        case SectionGrid::across_curve:
            return {"U"};
        case SectionGrid::isoparametric:
            return is_side ? MT_rows{is_level ? "V" : "U"} : MT_rows{"U", "V"};
        default:
            if (is_side && SectionGrid::is_upright(m_parms)) return {is_level ? "V" : "H"};
            // With this type side 0 gets V alone and side 2 gets H alone, while side 1 falls
            // through to both.
            if (is_side && m_parms.grid_type == Parms::right_angled && index != 1) return {index ? "H" : "V"};
            return {"H", "V"};
    }
}

// Corners are shown as they lie on the ground, the sides of a plane's outline as seen from the anchor.
SectionOutline::Numbers SectionOutline::ask_numbers(const Handle& handle) const {
    if (handle.kind == arc) {
        const double numbers[] = {m_parms.angles[0], m_parms.radii[1], m_parms.angles[1], m_parms.radii[0]};
        return {SectionGrid::rounded(numbers[handle.index])};
    }
    // With the anchor at (10, 5), the middle of a side at v = 25 shows V = 20, but a corner at v =
    // 25 shows 25. put_numbers has to use the same condition to undo this.
    const bool is_from_anchor = handle.kind == midpoint && m_parms.ask_method() != SectionGrid::isoparametric;
    const Pair spot = is_from_anchor ? ask_spot(handle) - m_parms.anchor : ask_spot(handle);
    Numbers numbers;
    for (const std::string& label : ask_labels(handle))
        numbers.push_back(SectionGrid::rounded(label == "V" ? spot.v : spot.u));
    return numbers;
}

void SectionOutline::put_numbers(const Handle& handle, const Numbers& numbers) {
    if (handle.kind == arc) {
        double* const places[] = {&m_parms.angles[0], &m_parms.radii[1], &m_parms.angles[1], &m_parms.radii[0]};
        *places[handle.index] = numbers[0];
        return SectionGrid::keep_type(handle.index, &m_parms);
    }
    const bool is_from_anchor = handle.kind == midpoint && m_parms.ask_method() != SectionGrid::isoparametric;
    const MT_rows labels = ask_labels(handle);
    // Starting from the present spot keeps the coordinate that has no field, so typing V for a
    // side leaves its u alone.
    Pair spot = ask_spot(handle);
    for (std::size_t i = 0; i < labels.size(); ++i) {
        const bool is_v = labels[i] == "V";
        const double from = !is_from_anchor ? 0 : is_v ? m_parms.anchor.v : m_parms.anchor.u;
        (is_v ? spot.v : spot.u) = from + numbers[i];
    }
    move(handle, spot);
}

static MT_gwif_position_s beside(const Point3& place) {
    constexpr int offset = 10;
    MT_gwif_position_s position;
    MT_gwif_init_pos_for_absolute(&position, place, NULL_TAG, offset, offset);
    return position;
}
// The fields write into m_numbers and act on m_current, not on the handle given here, so m_current
// must already be that handle.
void SectionOutline::open_fields(Handle* handle) {
    close_fields();
    m_labels = ask_labels(*handle);
    m_numbers = ask_numbers(*handle);
    const auto take = [this](auto*, const QDUI_value_cb_s* event) {
        // Activating a field always counts, leaving it only if a number has changed. The fields
        // were filled with the rounded values of ask_numbers, so an untouched one compares equal.
        if (event->reason != MT_ACTIVATED && (event->reason != MT_LEFT || m_numbers == ask_numbers(*m_current))) return;
        put_numbers(*m_current, m_numbers);
        m_owner.moved(m_parms);
    };
    const auto method = m_parms.ask_method();
    // Only lengths get a unit. Positions on faces and along curves are on a scale from 0 to 100,
    // and angles are in degrees.
    const bool has_lengths = method != SectionGrid::isoparametric && method != SectionGrid::across_curve;
    MT_items items;
    for (std::size_t i = 0; i < m_labels.size(); ++i)
        items.push_back({MT_REAL, UI_label_length(m_labels[i], has_lengths && m_labels[i] != "Angle"), &m_numbers[i],
                         MT_on(MT_ANY_REASON, take)});
    constexpr int first_id = 143000;
    // The index in m_handles gives each handle an id of its own: the third one gets 143002.
    m_fields =
        MT_gwif_create(items, {first_id + static_cast<int>(handle - m_handles.data())}, beside(handle->place), true);
    MT_gwif_set_title(m_fields, handle->name());
}
void SectionOutline::fill_fields() {
    if (!m_fields) return;
    if (m_labels != ask_labels(*m_current)) return open_fields(m_current);  // the outline is of another type now
    std::ranges::copy(ask_numbers(*m_current), m_numbers.begin());          // the fields point to them
    MT_show_values(m_fields);
    MT_gwif_set_position(m_fields, beside(m_current->place));
}
void SectionOutline::close_fields() {
    // m_fields is null before the deletion starts, so anything called from within it finds no
    // fields open.
    if (m_fields) MT_gwif_delete(std::exchange(m_fields, nullptr));
}

// ---- Display ----
SectionOutline::SectionOutline(DLG_cb_data_s* dialog, const Parms& parms, SectionGround ground,
                               SectionHandlesOwner its_owner)
    : m_parms(parms),
      m_ground(std::move(ground)),
      m_owner(std::move(its_owner)),
      m_side(dialog,
             [this](const SEL_gesture_s& gesture) {
                 // Besides its own handles it takes only snapped positions, and these only while a
                 // handle is held. This lets a picked handle go somewhere without being dragged.
                 return find(gesture.object.tag) || (m_current && gesture.code == SEL_POSITION && gesture.snap.type);
             }),
      m_root(DISP_OBJ_create_object(owner, CONTEXT_ask_root_part(), {})),
      m_handles(make_handles(parms)) {
    // The objects created below keep addresses of these elements, so the size has to be final
    // first.
    m_lines.resize(ask_outline().size());
    for (Handle& handle : m_handles)
        handle.object = DISP_OBJ_create_object(owner, m_root,
                                               {.colour = DISPLAY_ask_handle_color(),
                                                .type = DISP_OBJ_HANDLE_TYPE,
                                                .subtype = handle.kind == anchor ? DISP_OBJ_origin : DISP_OBJ_dot,
                                                .type_name = handle.name(),
                                                .location = &handle.place});
    for (DISP_OBJ_line_s& line : m_lines)
        DISP_OBJ_create_object(owner, m_root,
                               {.data = &line, .colour = DISPLAY_ask_handle_color(), .type = DISP_OBJ_LINE_TYPE});
    place();
    listen();
}
// The handles and lines were created under m_root, so only that is deleted. It happens before the
// members go, whose points the objects refer to.
SectionOutline::~SectionOutline() {
    finish();
    DISP_OBJ_delete_objects(1, &m_root);
    DISP_OBJ_make_display_current();
}

void SectionOutline::place() {
    for (Handle& handle : m_handles) {
        const auto seen = m_ground.see(ask_spot(handle));
        // A handle whose spot the ground does not show keeps its last place and is hidden. The
        // attribute is set only when this changes.
        if (seen) handle.place = *seen;
        if (handle.is_shown != seen.has_value())
            DISP_OBJ_set_object_attr(handle.object, DISP_OBJ_hidden_attr, {.hidden = !seen.has_value()});
        handle.is_shown = seen.has_value();
    }
    const std::vector<Pair> outline = ask_outline();
    for (std::size_t i = 0; i < outline.size(); ++i)
        m_lines[i] = {m_ground.see(outline[i]).value_or(Point3()),
                      m_ground.see(outline[(i + 1) % outline.size()]).value_or(Point3())};
}

// The points are changed in place before the geometry is updated from them. A held handle that is
// now hidden, or tied to the anchor, is released; any other gets its new numbers in the fields.
void SectionOutline::show(const Parms& parms, SectionGround ground) {
    m_parms = parms;
    m_ground = std::move(ground);
    place();
    DISP_OBJ_update_object_geometry(m_root);
    if (m_current && (!m_current->is_shown || is_tied(*m_current))) return finish();
    fill_fields();
}

// ---- Gestures ----
SectionOutline::Handle* SectionOutline::find(tag_t object) {
    const auto found = std::ranges::find(m_handles, object, &Handle::object);
    // A null tag finds nothing, even if a handle had no object of its own.
    return object && found != m_handles.end() ? &*found : nullptr;
}
bool SectionOutline::is_anchor(tag_t object) const {
    return !m_handles.empty() && m_handles[0].kind == anchor && m_handles[0].object == object;
}
bool SectionOutline::is_tied(const Handle& handle) const {
    constexpr int first_corner = 2;
    // Locations from 2 on mean corners: 2 ties vertex 0 and 5 ties vertex 3, while lower ones tie
    // none.
    return handle.kind == vertex && handle.index == m_parms.anchor_location - first_corner;
}

void SectionOutline::listen() {
    QDUI_selection_s* selection = m_side.get();
    selection->mask = GIT_GCB_HANDLE_DRAG | GIT_GCB_DRAG_SNAP | GIT_GCB_SNAP | GIT_GCB_PRESEL_NOTIFY |
                      GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION;
    selection->objects = SEL_SELECT_DISPLAY_OBJECTS_ONLY;
    selection->drag_filter = [this](SEL_selected_object_s* object, auto*) {
        const Handle* handle = find(object->tag);
        return handle && !is_tied(*handle);
    };
    // Sharing the filter means that a tied corner can be neither dragged nor picked.
    selection->filter_procedure = selection->drag_filter;
    selection->callback = [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { take(pick->selection->gesture); };
}

void SectionOutline::take(const SEL_gesture_s& gesture) {
    constexpr int angle_tip = 18, radius_tip = 17, anchor_tip = 20;
    Handle* handle = find(gesture.object.tag);
    const auto explain = [&] {
        const int tip = handle->kind == anchor ? anchor_tip
                        : handle->kind != arc  ? GIT_point_tip
                        : handle->index % 2    ? radius_tip
                                               : angle_tip;
        mtPromptArea(handle->prompt());
        mtStatusAreaImmediate(handle->name());
        GIT_set_cursor_tip(m_side.get(), tip);
    };
    switch (gesture.code) {
        case SEL_OVER_OBJECT:
        case SEL_OVER_SELECTED:
            return explain();
        case SEL_SELECTED:
        case SEL_DRAG_BEGIN:
            take_hold(handle, gesture.modifier);
            return explain();
        case SEL_DRAG_MOVE:
        case SEL_SNAPPED_DRAG_MOVE:
        // A picked handle comes here without a drag, and stays held with its fields open.
        case SEL_SNAPPED_POSITION:
            return follow(gesture);
        case SEL_DRAG_END:
        case SEL_SNAPPED_DRAG_END:
            // The last position still counts, so it is followed before m_current is cleared.
            follow(gesture);
            return finish();
        case SEL_DESELECTED:
            return finish();
        default:
            return;
    }
}

void SectionOutline::take_hold(Handle* handle, int modifier) {
    SEL_list_s& picked = m_side.get()->selected;
    for (const tag_t object : SEL_ask_tags_in_list(&picked)) {
        if (object == handle->object) continue;
        DSS_HILT_unhighlight_object(object);
        picked.remove(object);
    }
    // The owner is told before m_current changes, so a let_go that comes back from there concerns
    // the former handle, not the new one.
    m_owner.took_hold();
    m_current = handle;
    m_start = ask_spot(*handle);
    m_drag = {m_owner.ask_scale(modifier), modifier};
    open_fields(handle);
}

void SectionOutline::let_go() {
    if (!m_current) return;
    m_current = nullptr;
    close_fields();
    SEL_free_list(&m_side.get()->selected);
}
// Without a held handle nothing happens, so that texts which others have put into the prompt and
// status areas stay.
void SectionOutline::finish() {
    if (!m_current) return;
    let_go();
    mtClearPromptArea();
    mtStatusAreaImmediate("");
}

void SectionOutline::follow(const SEL_gesture_s& gesture) {
    if (!m_current) return;
    const auto found = m_ground.find(gesture);
    if (!found) return;
    // On squares and faces Control does not hold the direction: a modifier of 0 leaves only the
    // scale.
    const bool goes_any_way = m_parms.grid_type == Parms::square || m_parms.ask_method() == SectionGrid::isoparametric;
    const SectionDrag drag = goes_any_way ? SectionDrag(m_drag.scale(), 0) : m_drag;
    // A snapped point is taken exactly. Otherwise the whole way since m_start is shortened, not
    // the last step: at a scale of 0.1, a pointer going from (10, 10) to (30, 10) takes the handle
    // to (12, 10).
    move(*m_current, is_snapped(gesture) ? *found : m_start + drag(*found - m_start));
    m_owner.moved(m_parms);
    // The owner may have called show from moved, and that can release the handle.
    if (m_current) mtStatusAreaImmediate(describe(*m_current));
}

}  // namespace QDS::ModlAOUI
