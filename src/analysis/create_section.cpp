/*
 * Runs the dialog for section analyses. The entry point at the end creates an analysis with the
 * remembered settings and hands its tag to CreateSection, whose run() opens an undo change, loads
 * the analysis into m_parms and starts the dialog. From then on the callbacks change m_parms,
 * store() writes them to the analysis, and show() derives the menu choices and slider ranges from
 * them again. OK and Apply keep the undo change and remember the settings; any other answer lets
 * the change end without that.
 */
#include "qdutilsint/analysis/create_section.h"

#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "modelaid/px_line.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "numerix/angles.h"
#include "numerix/rotation.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/point/ui_point.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/named_planes.h"
#include "shapeaid/pickers.h"
#include "shapeaid/show_through.h"
#include "shapeaid/smrt_sld.h"
#include "shapeaid/unit_label.h"
#include "shapeops/ao.h"
#include "shapeops/ao_lengths.h"
#include "src/analysis/section_picks.h"
#include "undoledger/undo.h"
#include "viewkit/dss_attr.h"
#include "viewkit/dss_view.h"
#include "viewkit/wcs_events.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_class.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using namespace ModlAOUI;
using Math::Point3, Math::Transform, Math::Vector3;
using Parms = SSAO_PARM_s;

namespace {

struct Remembered {  // as it was last accepted
    Parms parms;
    int unit = PART_metric;  // of its lengths
    bool is_axis_on_face = false;
};
// Allocated once and never deleted, so it stays valid while other statics are destroyed at exit.
Remembered& remembered() {
    static auto& settings = *new Remembered;
    return settings;
}
Parms ask_remembered_parms() {
    // A copy is converted, so that the remembered numbers and their unit stay a matching pair.
    Parms parms = remembered().parms;
    AO_take_to_work_part(&parms, remembered().unit);
    return parms;
}

// One run of the dialog. Its items and callbacks hold pointers to the members, so the object must
// stay where it is and cannot be copied. The functions that begin with take or choose put the
// user's input into the members, and most of them end in store(), show() or both.
class CreateSection {
public:
    explicit CreateSection(tag_t analysis);
    CreateSection(const CreateSection&) = delete;
    ~CreateSection();
    int run();
    bool has_applied() const { return m_has_applied; }

private:
    // Values 0 to 2 are the x, y and z axes. The 3 with which find_axis() says "none" falls on the
    // general choice in both enums, and the values are also the rows of the menus in items().
    enum Plane { general_plane = 3 };  // before them, those across the axes of the work coordinate system
    enum Axis { general_line = 3, face_normal };

    MT_items items();
    MT_on on(int reason, void (CreateSection::*act)()) {
        return {reason, [=, this](auto*, auto*) { (this->*act)(); }};
    }

    // ---- What the user does ----
    void choose_type();
    void choose_plane();
    void choose_axis();
    void take_base_point();
    void take_point_on_face();
    bool take_profile();
    void take_position();
    void drag_position();
    void release_position();
    void take_density();
    void drag_density();
    void take_picks();
    void follow(const WCS_move_s& move);
    void apply();
    void keep();

    // ---- The analysis ----
    AO* analysis() const { return TAG_ask<AO>(m_analysis); }
    void take_analysis(tag_t analysis);
    void put_base_at_point();
    void store();
    void change() { store(), show(); }
    void show();
    void show_through() const {
        DSS_ATTR_set_show_through_by_entity_type(RM_analysis, AO_old_section, AO_ask_show_through_state());
    }

    // The analysis is kept as a tag and looked up at each use; when it is gone, store() and show()
    // do nothing.
    tag_t m_analysis, m_ground = NULL_TAG;  // the face or plane on which the user has put the sections
    Parms m_parms;
    std::optional<UNDO_change> m_change;  // since the last Apply
    bool m_has_applied = false;
    // Null outside the event loop, which makes show() return at once.
    DLG_cb_data_s* m_dialog = nullptr;

    QDUI_selection_s m_faces;
    // What the menus point at. A choose function finds the user's new choice here while m_parms
    // still holds the old one; show() overwrites them from m_parms.
    int m_type = 0, m_plane = 0, m_axis = 0;
    // Point and direction of the axis do not tell that it came from a face, so this is kept apart.
    bool m_is_axis_on_face = remembered().is_axis_on_face;
    double m_other_position = 0;         // an angle while the present one is a length, and the other way round
    std::optional<Point3> m_base_point;  // through which the user wants a section, wherever the plane turns
    SMRT_SLD_s m_position, m_density;
};

constexpr const char *title = "Create Section", *mark_name = "SSAO_ui_undo_mark";

// ---- The work coordinate system ----
Vector3 axis_of(const Transform& system, int axis) {
    // The index must be 0, 1 or 2; callers deal with the general choices beforehand.
    const Vector3 axes[] = {system.axes.x, system.axes.y, system.axes.z};
    return axes[axis];
}
// Its axis that lies there; 3: none. One that points the other way is another.
int find_axis(const Point3& point, const Vector3& direction) {
    const Transform system = UI_ask_work_system();
    int axis = 0;
    const auto lies_there = [&] {
        // Both point and direction must agree. A plane across z but 5 away from the origin is a
        // general one, and so is one with the normal (0, 0, -1), which differs from z by 2.
        return VEC3_mag(point - system.origin) <= VEC3_length_tolerance &&
               VEC3_mag(direction - axis_of(system, axis)) <= VEC3_length_tolerance;
    };
    while (axis < 3 && !lies_there()) ++axis;
    return axis;
}

// Takes a point and a direction along with a move of the work coordinate system that has already
// happened: the system asked for here is the new one.
void move_along(const WCS_move_s& move, Point3* point, Vector3* direction) {
    const Transform system = UI_ask_work_system();
    if (move.kind < WCS_move_s::about_x || move.kind > WCS_move_s::about_z) {
        Point3 before;
        // The vector belongs to the displayed part's space. So the former origin is worked out
        // there and then taken to the work part, where the difference of the two origins is the
        // shift. If both spaces agree, an origin now at x = 7 after a move by 2 was at 5, and the
        // point moves by 2.
        CONTEXT_adjust_point(CONTEXT_displayed_space, wcs.origin - move.vector, CONTEXT_work_space, before);
        *point = *point + (system.origin - before);
        return;
    }
    // The system turns about one of its own axes, which stays in place, so the axis after the move
    // serves as well as the one before.
    const Math::Matrix3 turn =
        MTX3_rot_about_axis(axis_of(system, move.kind - WCS_move_s::about_x), move.angle * Math::degree);
    *point = system.origin + turn * (*point - system.origin);
    *direction = turn * *direction;
}

// ---- A run ----
CreateSection::CreateSection(tag_t analysis) : m_analysis(analysis) {
    m_faces.mask = GIT_GCB_CLASS_LIKE_SELECTION;
    m_faces.scope = SEL_SCOPE_WORK_PART;
    // Analyses pass the filter along with faces, so that a pick can switch the dialog to another
    // analysis.
    m_faces.filter = UI_filter_for_faces({{RM_analysis, AO_old_section}});
    m_faces.filter_procedure = UI_unpick_faces;
    m_faces.callback = [this](auto*, auto*) { take_picks(); };
}

CreateSection::~CreateSection() {
    SEL_free_list(&m_faces.selected);
    // Answers the last gt311 of take_analysis().
    gt310(m_analysis);
    show_through();
    HELP_pop_context();
}

int CreateSection::run() {
    // These three last until run() returns, so the system is followed only while the dialog is up.
    const UNDO_button_lock lock;
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    const WCS_follower follower([this](const WCS_move_s& move) { follow(move); });
    PSCM_remove_all_objects(-1);
    m_change.emplace(mark_name, UNDO_hidden);
    // It must come before the dialog starts, whose start callback sets up the sliders from
    // m_parms.
    take_analysis(m_analysis);
    const int response = mtDialogExtended(nat110("Select face"), nat110(title), items());
    m_dialog = nullptr;
    if (response == MT_OK) keep();
    // After OK the change has been kept; otherwise it ends here without that, before the caller
    // decides what becomes of the analysis.
    m_change.reset();
    return response;
}

void CreateSection::keep() {
    m_change->keep();
    // The lengths are in the units of the work part, which may be another at the next run, so the
    // unit is stored with them.
    remembered() = {m_parms, PART_ask_units(CONTEXT_ask_work_part()), m_is_axis_on_face};
    if (m_parms.type == Parms::across_profile) remembered().parms.type = Parms::parallel;  // the next has no profile
}

void CreateSection::apply() {
    // The caller reads this after a Cancel, and then leaves the analysis in place.
    m_has_applied = true;
    keep();
    // A new change starts here, so a later Cancel reaches back only to this Apply.
    m_change.emplace(mark_name, UNDO_hidden);
    show_through();
}

// ---- The analysis ----
void CreateSection::take_analysis(tag_t object) {
    gt310(m_analysis);
    // The tag must be that of an analysis, since the result is used untested; take_picks() makes
    // sure of it first.
    AO* taken = PART_ask_shown<AO>(object);
    taken->ForgetGone();
    m_analysis = taken->tag();
    m_parms = taken->GetParms<Parms>();
    // The number set aside belonged to the former analysis.
    m_other_position = 0;
    m_ground = OM_ask_object_tag(taken->GetGround());
    select(taken->GetTargets(), true, &m_faces);
    gt311(m_analysis);
}

void CreateSection::store() {
    // The ground is written along with the numbers each time, so one that no longer fits has to be
    // cleared before the next store.
    if (AO* changed = analysis()) changed->SetParms(m_parms, m_ground);
}

void CreateSection::show() {
    const AO* shown = analysis();
    if (!m_dialog || !shown) return;
    // These come before MT_show_values(), as the menus point at them.
    m_type = m_parms.type;
    m_plane = find_axis(m_parms.plane_point, m_parms.plane_normal);
    m_axis = m_is_axis_on_face ? face_normal : find_axis(m_parms.axis_point, m_parms.axis_direction);
    MT_show_values(m_dialog);
    // Looking at an analysis changes nothing, so its own numbers are always within reach.
    constexpr int least_density = 10, most_density = 400;
    const SSAO_spread_s spread = SSAO_ask_spread(*shown);
    // The range is widened to take in the present number: a spread of 0 to 50 with the position at
    // 60 gives 0 to 60.
    SMRT_SLD_set_allowedRange(&m_position,
                              {std::min(spread.low, m_parms.position), std::max(spread.high, m_parms.position)});
    SMRT_SLD_set_allowedRange(&m_density, {double(std::min(least_density, m_parms.density)),
                                           double(std::max(most_density, m_parms.density))});
}

// ---- Where the sections stand ----
void CreateSection::choose_type() {
    // A copy is needed: take_profile() calls show(), which sets m_type back to the old type.
    const int chosen = m_type;
    // Without a profile the old type stays, and show() puts the radio box back to it.
    if (chosen == Parms::across_profile && analysis()->GetGuides().empty() && !take_profile()) return show();
    // Only a change to or from radial exchanges length and angle. From parallel at 12 to radial,
    // 12 is set aside and the angle starts at 0; on the way back the 12 returns. Parallel planes
    // and those across a profile share the length.
    if ((chosen == Parms::radial) != (m_parms.type == Parms::radial)) std::swap(m_parms.position, m_other_position);
    m_parms.type = chosen;
    m_ground = NULL_TAG;
    change();
}

void CreateSection::choose_plane() {
    Transform plane = UI_ask_work_system();
    tag_t ground = NULL_TAG;
    // For a plane across an axis only z is replaced, since just the origin and z are used below.
    if (m_plane != general_plane)
        plane.axes.z = axis_of(plane, m_plane);
    else if (UI_DPLANE_CONSTR_ask_plane(nat110("Select a Plane"), nat110("General Plane"), &plane, &ground) != MT_OK)
        return show();
    m_ground = ground;
    m_parms.plane_point = plane.origin;
    m_parms.plane_normal = plane.axes.z;
    // The plane has changed, so the distance to the base point must be measured anew, or the
    // section would leave that point.
    if (m_parms.type == Parms::parallel) put_base_at_point();
    change();
}

void CreateSection::choose_axis() {
    // Choosing the face normal moves nothing yet. The flag makes show() bring up the button for
    // the point, and take_point_on_face() sets the axis.
    m_is_axis_on_face = m_axis == face_normal;
    if (m_is_axis_on_face) {
        mtPromptArea(nat110("Select point on surface"));
        return show();
    }
    if (m_axis == general_line) {
        Point3 from, to;
        if (UI_ask_line(nat110("Select a Line"), nat110("General Line"), &from, &to) != MT_OK) return show();
        m_parms.axis_point = from;
        m_parms.axis_direction = to - from;
    } else {
        const Transform system = UI_ask_work_system();
        m_parms.axis_point = system.origin;
        m_parms.axis_direction = axis_of(system, m_axis);
    }
    change();
}

void CreateSection::put_base_at_point() {
    // The signed distance from the plane along its normal, which is a true length only for a
    // normal of length 1. A base point at z = 7 over a plane at z = 2 gives 5. Without a base
    // point the position stays.
    if (m_base_point) m_parms.position = VEC3_dot(*m_base_point - m_parms.plane_point, m_parms.plane_normal);
}

void CreateSection::take_base_point() {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    bool reset = true;
    int response = MT_CANCEL;
    UI_POINT_construct(&reset, &options, &response);
    if (response != MT_OK) return;
    m_base_point = options.point;
    put_base_at_point();
    change();
}

struct Spot {  // of a face, in the displayed part
    Point3 point;
    Vector3 normal;
};
// Sends a line through the picked point along the line of sight and takes the first hit on the
// face, then projects this hit onto the shape to get the normal. Gives nothing when the line
// misses or the projection fails.
std::optional<Spot> ask_spot(const SEL_selected_object_s& picked) {
    const Vector3 sight = -DSS_VIEW_ask_3x3(picked.view).z;
    const std::vector<PX_face_hit_s> hits = PX_int_face_srf_and_line(picked.tag, picked.point, sight);
    if (hits.empty()) return {};
    const auto spot = Zelt::project(PX_ask_seen_shape(picked.tag), Math::to_zelt(hits[0].point));
    if (!spot) return {};
    return Spot{hits[0].point, Math::to_vector(spot->normal)};
}

void CreateSection::take_point_on_face() {
    std::optional<Spot> spot;
    QDUI_selection_s picks;
    picks.scope = SEL_SCOPE_WORK_PART;
    picks.filter = {{RM_solid, RM_any_subtype, SEL_any_face}};
    picks.callback = [&](DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s*) {
        // Deselecting calls this too, and must not set a spot.
        if (picks.gesture.code != SEL_SELECTED) return;
        spot = ask_spot(picks.selected.back());
        // The first good spot closes the dialog as if by OK; after a miss it stays open for
        // another pick.
        if (spot) mtEndEventLoop(dialog, MT_OK);
    };
    const int response =
        mtDialogExtended(nat110("Select faces"), nat110("Point on Surface"), {{MT_SELECTION, "Face", &picks}});
    SEL_free_list(&picks.selected);
    SEL_highlight_list(&m_faces.selected);  // it may have been one of them
    // OK can also be pressed before there is a spot, and then the axis stays as it was.
    if (response != MT_OK || !spot) return;
    // The spot is in the displayed part's space, while the parameters are in that of the work
    // part.
    CONTEXT_adjust_point(CONTEXT_displayed_space, spot->point, CONTEXT_work_space, m_parms.axis_point);
    CONTEXT_adjust_direction(CONTEXT_displayed_space, spot->normal, CONTEXT_work_space, m_parms.axis_direction);
    change();
}

// Lets the user pick the curves, starting from the present guides. False means that the guides
// have not changed, either because the user gave up or because the curves form no single profile.
bool CreateSection::take_profile() {
    QDUI_selection_s curves;
    curves.scope = SEL_SCOPE_WORK_PART;
    curves.filter = UI_filter_for_curves();
    SEL_unhighlight_list(&m_faces.selected);
    select(analysis()->GetGuides(), true, &curves);
    const int response = SEL_select_class(nat110("Chose curves or edges for the profile"), &curves);
    // The tags are copied out before the list is freed.
    const std::vector<tag_t> profile = SEL_ask_tags_in_list(&curves.selected);
    SEL_free_list(&curves.selected);
    // Done before the returns below, so that the faces are highlighted again on each way out.
    SEL_highlight_list(&m_faces.selected);
    if (response != SEL_class_ok) return false;
    if (!AO_is_profile(profile)) {
        mtErrorDialog(nat110(title), {nat110("Unable to create a single profile with the selected curves")});
        return false;
    }
    analysis()->SetGuides(profile);
    show();
    return true;
}

// ---- Numbers ----
void CreateSection::take_position() {
    SMRT_SLD_update_from_numeric(&m_position);
    store();
}
void CreateSection::drag_position() {
    SMRT_SLD_update_from_slider(&m_position);
    // There is no show() here, as it would set the slider's range anew in the middle of a drag.
    store();
}
void CreateSection::release_position() {
    constexpr double rounding = 0.0001;  // of the scale, which must not round the number
    // If 12.34567 was typed and the scale stands at 12.3457, they differ by 0.00003 and the typed
    // number stays. Only a larger difference counts as a move of the slider.
    if (std::abs(m_position.on_scale - m_parms.position) >= rounding) drag_position();
}
void CreateSection::take_density() {
    SMRT_SLD_update_from_numeric(&m_density);
    store();
}
void CreateSection::drag_density() {
    SMRT_SLD_update_from_slider(&m_density);
    store();
}

// ---- Faces ----
void CreateSection::take_picks() {
    for (const SEL_selected_object_s& object : m_faces.selected)
        if (PART_ask_shown<AO>(object.tag)) {
            // The loop has to end right after this, because take_analysis() refills the list it
            // runs over.
            take_analysis(object.tag);
            return show();
        }
    UI_replace_by_faces(&m_faces.selected);
    // An analysis needs a face, so when the last one is deselected it is put back and highlighted
    // again.
    if (m_faces.selected.empty() && !m_faces.deselected.empty()) {
        SEL_add_tag_to_list(&m_faces.selected, m_faces.deselected.back().tag);
        SEL_highlight_list(&m_faces.selected);
        mtStatusAreaImmediate(nat110("At least one face should be selected"));
    }
    if (AO* changed = analysis()) changed->SetTargets(SEL_ask_tags_in_list(&m_faces.selected));
    show();
}

// ---- The work coordinate system moves ----
void CreateSection::follow(const WCS_move_s& move) {
    // The system has moved, but m_plane and m_axis still tell what lay on it before, as show() has
    // not run since. What lay on one of its axes is placed on that axis again, and general choices
    // are carried along by the move.
    const Transform system = UI_ask_work_system();
    if (m_parms.type == Parms::parallel) {
        if (m_plane == general_plane) {
            move_along(move, &m_parms.plane_point, &m_parms.plane_normal);
        } else {
            m_parms.plane_point = system.origin;
            m_parms.plane_normal = axis_of(system, m_plane);
        }
    } else if (m_parms.type == Parms::radial && !m_is_axis_on_face) {
        if (m_axis == general_line) {
            move_along(move, &m_parms.axis_point, &m_parms.axis_direction);
        } else {
            m_parms.axis_point = system.origin;
            m_parms.axis_direction = axis_of(system, m_axis);
        }
        constexpr double half_turn = 180;
        // Planes through an axis look the same after half a turn, so the angle is brought to
        // between -90 and 90: 80 turned by 30 gives 110, which becomes -70.
        m_parms.position = std::remainder(m_parms.position + move.angle, half_turn);
    }
    change();
}

// ---- Items ----
MT_item_s with_bitmaps(MT_item_s item, MT_rows bitmaps) {
    item.row_bitmaps = std::move(bitmaps);
    return item;
}

MT_items CreateSection::items() {
    const MT_shown_if is_parallel([this] { return m_parms.type == Parms::parallel; });
    const MT_shown_if is_radial([this] { return m_parms.type == Parms::radial; });
    const MT_shown_if is_on_face([this] { return m_parms.type == Parms::radial && m_is_axis_on_face; });
    const MT_shown_if is_across([this] { return m_parms.type == Parms::across_profile; });
    // The conditions are captured by value, since the items are used after this function has
    // returned.
    const MT_shown_if has_base([=] { return is_parallel.holds() || is_on_face.holds(); });
    const MT_text_of position([=] { return UI_label_length("##43Position", is_parallel.holds()); });
    // The order of the rows is part of the code: m_type is compared with the types of Parms, and
    // m_plane and m_axis with the enums of the class.
    return {with_bitmaps({MT_RADIO_BOX, "Section Type", &m_type,
                          MT_rows{"Parallel Planes", "Radial Planes", "Perpendicular to Curve"},
                          on(MT_CHANGED, &CreateSection::choose_type)},
                         {"planes_parallel", "planes_radial", "planes_thru_curve"}),
            with_bitmaps({MT_OPTION_MENU, "Specify Parallel Plane", &m_plane,
                          MT_rows{"XC Constant", "YC Constant", "ZC Constant", "General Plane"},
                          on(MT_ACTIVATED, &CreateSection::choose_plane), is_parallel},
                         {"plane_xc_constant", "plane_yc_constant", "plane_zc_constant", "plane"}),
            with_bitmaps({MT_OPTION_MENU, "Specify Rotation Axis", &m_axis,
                          MT_rows{"X-axis", "Y-axis", "Z-axis", "General Line", "Surface Face"},
                          on(MT_ACTIVATED, &CreateSection::choose_axis), is_radial},
                         {"xaxis_csys", "yaxis_csys", "zaxis_csys", "paralleltoline", "facenormal"}),
            {MT_LABEL, "Redefine Base Point", has_base},
            {MT_BUTTON, "Point Constructor", MT_attribute(MT_BITMAP, "topointdialog"),
             on(MT_ACTIVATED, &CreateSection::take_base_point), is_parallel},
            {MT_BUTTON, "Point on Surface", MT_attribute(MT_BITMAP, "pointonsurface"),
             on(MT_ACTIVATED, &CreateSection::take_point_on_face), is_on_face},
            {MT_LABEL, "Specify Curve", is_across},
            {MT_BUTTON, "Specify Curve", MT_attribute(MT_BITMAP, "planes_thru_curve"),
             MT_on(MT_ACTIVATED, [this](auto*, auto*) { take_profile(); }), is_across},
            {MT_REAL, position, &m_parms.position, on(MT_ACTIVATED, &CreateSection::take_position),
             on(MT_LEFT, &CreateSection::take_position)},
            {MT_SCALE, "Position Slider", &m_position.on_scale, MT_scale_options_s{0, 5, 1},
             on(MT_CHANGED, &CreateSection::release_position), on(MT_DRAGGED, &CreateSection::drag_position)},
            {MT_INTEGER, "Density", &m_parms.density, on(MT_ACTIVATED, &CreateSection::take_density),
             on(MT_LEFT, &CreateSection::take_density)},
            {MT_SCALE, "Density Slider", &m_density.on_scale, on(MT_CHANGED, &CreateSection::drag_density),
             on(MT_DRAGGED, &CreateSection::drag_density)},
            {MT_SELECTION, "Faces", &m_faces},
            {MT_APPLY_CB, [this](auto*, auto*) { apply(); }},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) {
                 m_dialog = dialog;
                 const auto item = [dialog](const void* data) { return MT_find_item(dialog, data); };
                 // Only now do the items exist that the slider ties together. Its range starts as
                 // the present number alone, and show() below sets the real one.
                 SMRT_SLD_init(&m_position, dialog, item(&m_parms.position), item(&m_position.on_scale),
                               &m_parms.position, {m_parms.position, m_parms.position});
                 SMRT_SLD_init(&m_density, dialog, item(&m_parms.density), item(&m_density.on_scale), &m_parms.density,
                               {double(m_parms.density), double(m_parms.density)});
                 show();
             }}};
}

}  // namespace

void ssao_ui_int_set_minrad_flag(bool) {}

// True means that the new analysis remains. The response must be read together with this result:
// it is MT_OK even when there were no faces or nothing could be created. Its pointer must not be
// null, while that for the analysis may be.
bool ssao_create_one_ssao_dlg(int count, const tag_t* faces, AO** created, int* response) try {
    *response = MT_OK;
    if (created) *created = nullptr;
    if (count <= 0 || !faces) return false;
    const AO* analysis = AO::Create({faces, faces + count}, ask_remembered_parms());
    if (!analysis) return false;
    const tag_t object = analysis->tag();
    CreateSection dialog(object);
    *response = dialog.run();
    // The analysis was made before run() opened its undo change, so it is no part of that and has
    // to be deleted here. After an Apply it stays, even on Cancel.
    if (*response == MT_CANCEL && !dialog.has_applied()) {
        UPDATE_log_entity_to_delete(object);
        return false;
    }
    // Looked up by the tag from before the dialog, so this is the analysis created here even if
    // the user has since switched to another.
    if (created) *created = TAG_ask<AO>(object);
    return true;
} catch (...) { ERROR_rethrow_severe("ssao_ui_int"); }
