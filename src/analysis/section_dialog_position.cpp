// Where the sections stand: the plane, its anchor, and the handles that move them.
#include <algorithm>

#include "modelstore/entry_unit.h"
#include "numerix/to_zelt.h"
#include "shapeaid/named_planes.h"
#include "shapeaid/unit_label.h"
#include "shapeops/ao_draw.h"
#include "src/analysis/section_dialog.h"
#include "widgetry/gestures/git.h"
#include "widgetry/menus/dyn_pop.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

// These texts are labels and values at once: ask_drag_scale() reads the chosen one as a number, so
// each must stay a plain decimal.
static const MT_rows micro_steps{"0.5", "0.2", "0.1", "0.01", "0.001", "0.0001", "0.00001"};

// ---- The plane ----
void SectionDialog::add_planes(MT_items* items) {
    items->push_back(
        {MT_OPTION_MENU, "Plane", &m_plane, MT_rows(UI_ask_plane_names()), on_change(&SectionDialog::choose_plane),
         MT_shown_if([this] { return method() != across_curve; }),
         MT_enabled_if([this] { return method() != isoparametric && m_parms.grid_type != along_all_axes; })});
    // The row number has two uses in choose_projection(): the first five name the plane to ask
    // for, and the last is its across_curve_entry.
    items->push_back({MT_OPTION_MENU, "Projection", &m_projection,
                      MT_rows{"Parallel to YC-ZC Plane", "Parallel to XC-ZC Plane", "Parallel to XC-YC Plane",
                              "Parallel to General Plane", "Parallel to View Plane", "Perpendicular To Curve"},
                      on_change(&SectionDialog::choose_projection),
                      MT_shown_if([this] { return method() == across_curve; })});
}

void SectionDialog::choose_family(int family) {
    // Turns just the given family on and drops any chosen plane, since the planes now follow the
    // work axes. It does not call change(); that is left to the callers.
    align_with_work_axes(&m_parms);
    for (int i = 0; i < 3; ++i) m_parms.families[i] = i == family;
    forget_plane();
}

void SectionDialog::choose_plane() {
    // Up to UI_z_plane the entry number serves as the family number too, so no plane has to be
    // asked for.
    if (is_one_family() && m_plane <= UI_z_plane) {
        choose_family(m_plane);
        return change();
    }
    const auto chosen = UI_ask_named_plane(m_plane, &m_ground);
    // No plane came back, so m_parms is untouched and show() sets the menu back to the plane that
    // still holds.
    if (!chosen) return show();
    m_fits_targets = false;
    // The name is kept with the plane because put_plane() treats the view plane and the general
    // plane in ways of their own.
    const ChosenPlane plane{m_plane, *chosen};
    put_plane(plane);
    if (!has_targets()) m_chosen_plane = plane;
    change();
}

void SectionDialog::put_plane(const ChosenPlane& chosen) {
    const Math::Point3& origin = chosen.plane.origin;
    const auto& [x, y, normal] = chosen.plane.axes;
    if (method() == parallel) {
        // The family that stands for the normal's work axis is the one that stays on.
        const int named = UI_name_plane(normal), family = chosen.name == UI_view_plane ? 1 : std::min(named, 2);
        // A normal that is named beyond the third work plane counts as family 2, and the view
        // plane takes family 1.
        for (int i = 0; i < 3; ++i) m_parms.families[i] = i == family;
        // A view plane gives a direction only, so the planes go on passing through the present
        // anchor. That has to be read before the plane and the anchor offset are overwritten
        // below.
        const Math::Point3 through = chosen.name == UI_view_plane ? ask_anchor(m_parms) : origin;
        // The three axes are turned in a cycle so that the normal lands in the place of its
        // family: first for 0, second for 1, third for 2. The system stays right-handed, and
        // ask_axis() for that family yields the chosen normal.
        m_parms.plane = {through,
                         family == 0   ? normal
                         : family == 1 ? y
                                       : x,
                         family == 0   ? x
                         : family == 1 ? normal
                                       : y};
        m_parms.anchor = {};
    } else {  // the outline stays before the targets
        // Only a general plane moves the origin, and then just along the normal until it lies in
        // that plane. With the origin at (0, 0, 0) and a plane through (3, 4, 5) whose normal is
        // Z, the distance is 5 and the new origin (0, 0, 5).
        const Math::Vector3 way = origin - m_parms.plane.origin;
        const double distance = chosen.name == UI_general_plane ? VEC3_dot(way, normal) : 0;
        m_parms.plane = {m_parms.plane.origin + distance * normal, x, y};
    }
}

void SectionDialog::choose_projection() {
    constexpr int across_curve_entry = 5;
    // The last entry needs no plane, so the former one stays in m_parms.
    if (m_projection != across_curve_entry) {
        const auto chosen = UI_ask_named_plane(m_projection, &m_ground);
        if (!chosen) return show();
        m_parms.plane = {chosen->origin, chosen->axes.x, chosen->axes.y};
    }
    // Rows 0 to 4 follow across_curve_itself in order: row 2 gives that value plus 3, which
    // read_position() turns back into 2.
    m_parms.grid_type =
        m_projection == across_curve_entry ? across_curve_itself : across_curve_itself + 1 + m_projection;
    change();
}

// ---- The anchor ----
void SectionDialog::add_anchor(MT_items* items) {
    // The anchor fields and the slider never show together, and an isoparametric grid has neither.
    const MT_shown_if has_point([this] { return !has_slider() && method() != isoparametric; });
    const MT_shown_if has_scale([this] { return has_slider(); });
    const auto in_work_system = [](const char* name) {  // which lies in the displayed part
        return Part::Unit::NameWithOwnUnit(CONTEXT_ask_root_part(), MEASURE_LENGTH, name);
    };
    items->push_back({MT_FRAME, "Anchor Point", has_point});
    items->push_back({MT_REAL, in_work_system("Xc"), &m_anchor.x, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_REAL, in_work_system("Yc"), &m_anchor.y, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_REAL, in_work_system("Zc"), &m_anchor.z, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_FRAME_END});
    // The label is worked out each time, because the position is a length for planes along an axis
    // but runs from 0 to 100 along a curve.
    items->push_back({MT_REAL, MT_text_of([this] { return UI_label_length("##37Position", method() != across_curve); }),
                      &m_position, on_change(&SectionDialog::slide_to_typed), has_scale});
    items->push_back({MT_SCALE, "Anchor Slider", &m_slider.on_scale, MT_scale_options_s{-100, 100, 1},
                      on_change(&SectionDialog::slide), has_scale});
}

void SectionDialog::place_anchor() {
    // The typed coordinates must be used before change(), whose show() fills m_anchor anew.
    put_anchor(from_work_coordinates(m_anchor), &m_parms);
    hold_planes();
    change();
}

// Without an outline, there is nothing else to fit.
void SectionDialog::hold_planes() {
    // Later targets no longer move the plane. For parallel planes the placed anchor also counts as
    // their fit, so choose_method() will not fit them again.
    m_fits_targets = false;
    if (method() == parallel) m_is_fitted[parallel] = true;
}

void SectionDialog::slide_to_typed() {
    SMRT_SLD_update_from_numeric(&m_slider);
    slide();
}

void SectionDialog::slide() {
    SMRT_SLD_update_from_slider(&m_slider);
    if (method() == across_curve) {
        // Along a curve the position has fixed ends, so a typed 120 becomes 100.
        m_parms.anchor.u = std::clamp(m_position, 0., 100.);
    } else {
        const Math::Vector3 axis = ask_axis(m_parms.plane, ask_family(m_parms));
        const Math::Point3 anchor = ask_anchor(m_parms);
        // Moves the anchor along the axis alone, by the difference between the wanted and the
        // present distance from the work origin. At 30 with 50 typed it goes 20 further, and its
        // place across the axis stays.
        put_anchor(anchor + (m_position - VEC3_dot(anchor - UI_ask_work_system().origin, axis)) * axis, &m_parms);
        hold_planes();
    }
    change();
}

void SectionDialog::read_position() {
    const int family = ask_family(m_parms);
    // For a single family the menu names the plane across that family's axis, which need not be
    // the normal of the grid's own plane.
    m_plane = UI_name_plane(is_one_family() ? ask_axis(m_parms.plane, family) : ask_normal(m_parms.plane));
    m_projection = m_parms.grid_type == across_curve_itself ? 5 : m_parms.grid_type - across_curve_itself - 1;
    m_anchor = to_work_coordinates(ask_anchor(m_parms));
    // Rounded for display; m_parms keeps the exact anchor.
    for (double* coordinate : {&m_anchor.x, &m_anchor.y, &m_anchor.z}) *coordinate = rounded(*coordinate);
    // Has the same two cases as has_slider(). For other methods m_position keeps its old value, as
    // its items are hidden.
    if (method() == across_curve)
        m_position = rounded(m_parms.anchor.u);
    else if (is_one_family())
        m_position =
            rounded(VEC3_dot(ask_anchor(m_parms) - UI_ask_work_system().origin, ask_axis(m_parms.plane, family)));
}

SMRT_SLD_range_s SectionDialog::ask_slider_range() const {
    if (!is_one_family()) return {0, 100};
    // Without targets there is no size to go by, so this is the range that start() gave the
    // slider.
    if (m_targets.selected.empty()) return {-100, 100};
    const Math::Vector3 axis = ask_axis(m_parms.plane, ask_family(m_parms));
    const auto& [width, height, lower, upper] = m_size;
    const double along[] = {axis.x, axis.y, axis.z};
    // Ends are measured from the work origin, as m_position is, so its own distance along the axis
    // is taken off.
    const double start = VEC3_dot(UI_ask_work_system().origin - Math::Point3(), axis);
    SMRT_SLD_range_s range{-start, -start};
    // Projects the targets' box on the axis. A negative component swaps the ends, hence the
    // smaller and the greater product: for Y from 0 to 20 and the axis (0, -1, 0), the range is
    // -20 to 0.
    for (int i = 0; i < 3; ++i) {
        range.low += std::min(along[i] * lower[i], along[i] * upper[i]);
        range.high += std::max(along[i] * lower[i], along[i] * upper[i]);
    }
    // Targets that are flat across the axis give a range without length, on which a slider could
    // not move. A box from (0, 0, 5) to (10, 20, 5) seen along Z then gets 0 to 20, less the
    // start.
    if (range.high - range.low > VEC3_length_tolerance) return range;
    return {std::ranges::min(lower) - start, std::ranges::max(upper) - start};  // across a flat face
}

// ---- Handles ----
void SectionDialog::add_micro_position(MT_items* items) {
    items->push_back(
        {MT_OPTION_MENU, "Micro Step", &m_micro_step, micro_steps, MT_enabled_if([this] { return m_is_micro; })});
    items->push_back({MT_TOGGLE, "Micro Position", &m_is_micro});
}

void SectionDialog::show_handles() {
    // Handles made for one method do not suit another, so a change of method removes them and the
    // code below makes new ones.
    if (!has_targets() || m_handled != method()) remove_handles();
    m_handled = method();
    if (!has_targets()) return;
    // The outline and the handles report to the dialog in the same way; they differ only in how
    // the other of them is made to give way.
    const auto owner = [this](auto let_others_go) {
        return SectionHandlesOwner{[this](const Parms& parms) { follow_handles(parms); },
                                   [this](int modifier) { return ask_drag_scale(modifier); },
                                   [=, this] {
                                       let_others_go();
                                       share_snap_toolbar();
                                   }};
    };
    // Parallel planes get handles without an outline, isoparametric grids and those across a curve
    // an outline without handles, and the remaining methods both.
    if (m_outline)
        m_outline->show(m_parms, ask_ground());
    else if (method() != parallel)
        m_outline.emplace(m_dialog, m_parms, ask_ground(), owner([this] {
                              if (m_handles) m_handles->show(m_parms);
                          }));
    if (m_handles)
        m_handles->show(m_parms);
    else if (method() != isoparametric && method() != across_curve)
        m_handles.emplace(m_dialog, m_parms, m_snaps, owner([this] {
                              if (m_outline) m_outline->let_go();
                          }));
    // Repeated here because handles made just now bring selections that do not have the toolbar
    // yet.
    share_snap_toolbar();
}

// Whichever handle the user holds, the toolbar and its switches are those of the dialog.
void SectionDialog::share_snap_toolbar() {
    std::vector<QDUI_selection_s*> selections{&m_targets, &m_curves};
    if (m_outline) selections.push_back(m_outline->ask_selection());
    if (m_handles) selections.push_back(m_handles->ask_selection());
    for (QDUI_selection_s* selection : selections) {
        GIT_set_snap_toolbar(selection, true);
        selection->snap_methods = m_snap_methods;
        // A switch flipped in one selection is stored in the dialog and then handed to all of
        // them. With 5 set, turning on bit 2 gives 7, and turning it off gives 5 again.
        selection->toggle_callback = [this](int bit, bool on) {
            m_snap_methods = on ? m_snap_methods | bit : m_snap_methods & ~bit;
            share_snap_toolbar();
        };
    }
}

void SectionDialog::remove_handles() {
    // Must come before the reset, since ask_snaps() reads the handles while they exist. The next
    // handles start with these snaps.
    m_snaps = ask_snaps();
    m_handles.reset();
    m_outline.reset();
}

SectionGround SectionDialog::ask_ground() const {
    // Needs an analysis and at least one target, both of which show_handles() has checked before
    // it asks.
    if (method() == across_curve) {
        const auto profile = AO_ask_profile(*analysis());
        return profile ? SectionGround::profile(*profile) : SectionGround();
    }
    return method() == isoparametric ? SectionGround::face(m_targets.selected.front().tag)
                                     : SectionGround::plane(m_parms);
}

double SectionDialog::ask_drag_scale(int modifier) const {
    double scale = 1;
    // Shift shortens a drag just as the toggle does, and both together do so once. With the row
    // "0.1" the scale is 0.1.
    if (m_is_micro || modifier == GIT_shift) MT_write(&scale, micro_steps[m_micro_step]);
    return scale;
}

void SectionDialog::follow_handles(const Parms& parms) {
    // The handles give back a whole Parms, display settings included, so they must hold the latest
    // one; show_handles() passes it to them after each change.
    m_parms = parms;
    m_fits_targets = false;
    change();
}

DYN_POP_manager_list_s* SectionDialog::make_anchor_menu(tag_t handle) {
    // Only anchors have this menu. The one on the plane can be aligned to the faces, and both
    // kinds offer the locations if the grid has corners.
    const bool is_on_plane = m_handles && m_handles->is_anchor(handle);
    if (!is_on_plane && !(m_outline && m_outline->is_anchor(handle))) return nullptr;
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    if (is_on_plane)
        DYN_POP_add_item(menu, {.label = "Allign Surface Normal", .callback = [this](int) { align_to_faces(); }});
    const int corners = ask_corner_count(m_parms);
    if (!corners) return menu;
    if (is_on_plane) DYN_POP_add_item(menu, {.kind = DYN_POP_separator});
    const char* const locations[] = {"Center", "Vertex 1", "Vertex 2", "Vertex 3", "Vertex 4"};
    // Location 1 is the center and the corners follow from 2, so a grid with three corners offers
    // 1 to 4. The table has room for four corners.
    for (int location = 1; location <= 1 + corners; ++location)
        DYN_POP_add_item(menu, {.flags = location == m_parms.anchor_location ? DYN_POP_checked : DYN_POP_unchecked,
                                .id = location,
                                .label = locations[location - 1],
                                .callback = [this](int chosen) {
                                    tie_anchor(chosen, &m_parms);
                                    change();
                                }});
    return menu;
}

void SectionDialog::align_to_faces() {
    Math::Vector3 normal;
    // Adds up the normals at the spots where the plane's origin projects onto the faces; a face
    // without such a spot adds nothing. Normals along X and Y give the direction halfway between
    // them.
    for (const RM_entity* face : analysis()->GetTargets())
        if (const auto spot = Zelt::project(face->GetShape(), Math::to_zelt(m_parms.plane.origin)))
            normal = normal + Math::to_vector(spot->normal);
    // Fails on a sum of zero, as when no face was hit or opposite normals cancel out; the plane
    // then stays as it is.
    if (!VEC3_unitize(normal)) return;
    turn_to(normal, &m_parms);
    m_fits_targets = false;
    change();
}

}  // namespace QDS::ModlAOUI
