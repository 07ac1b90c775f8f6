// The dialog "Vector", which the library's vector constructor starts.
#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "application/links/dialog_links.h"
#include "application/point/constructed.h"
#include "application/point/formula_field.h"
#include "application/point/leftovers.h"
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "corebase/text.h"
#include "modelaid/px.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp.h"
#include "qdutilsint/point/ui_point.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "scriptrec/smart_object.h"
#include "tracer/em.h"
#include "viewkit/dss_temp.h"
#include "viewkit/so_temp.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;

namespace {

using Method = UI_DIRR_base_method_t;

// Runs one dialog over a library frame. An item's callback marks the dialog as touched and goes
// through act(), which carries out the action, catches errors, then refreshes the fields and the
// drawing. The actions put the entries into the frame, and most end in remake(), which builds a
// new temporary vector there. The caller's options are written only by finish(); until then the
// frame works on its own copy of them. The destructor deletes the vectors that were tried and not
// kept.
class VectorDialog {
public:
    VectorDialog(UI_DIRR_options_s& options, int scope);
    ~VectorDialog();
    int run();

private:
    using Action = void (VectorDialog::*)();

    void make_menu();
    MT_items make_items();
    MT_on on(int reason, Action action);
    void act(const std::function<void()>& action);
    void refresh();
    void draw();

    void start();
    void on_gesture(DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick);
    void choose_method();
    void begin_method();
    void remake();
    void reverse();
    void take_numbers();
    void take_expression();
    void take_location();
    void take_place();
    void take_place_of(tag_t vector);
    void ask_for_point();
    void forget_given_point();
    void alternate();
    bool finish();
    std::string describe_loss() const;

    Method method() const { return m_frame.options.method; }
    tag_t object() const { return m_frame.constraint_tag[0]; }
    // Until the user touches something, the edited vector itself is the result. From then on it is
    // what the frame has made, which may be nothing.
    tag_t result() const { return m_touched ? m_frame.vector : m_edited; }
    bool is_on_curve() const;
    bool has_location(int location) const { return is_on_curve() && m_location == location; }

    // The members are initialised in the order in which they stand: the edited tag is read through
    // this reference, the frame's reference comes from its owner, and the formula fields need the
    // text of the place before them.
    UI_DIRR_options_s& m_options;
    const tag_t m_edited = m_options.vector;
    const int m_scope;
    const std::unique_ptr<UI_DIRR_frame_s, void (*)(UI_DIRR_frame_s*)> m_owned{UI_DIRR_new_frame(1), UI_DIRR_free};
    UI_DIRR_frame_s& m_frame = *m_owned;
    bool m_touched = !m_edited;  // else the edited one stays as it is
    int m_last_known = 0;        // of the part's members, before the dialog made any

    // As they are typed; the frame's are of length 1.
    Math::Vector3 m_components;
    double m_phi = 0, m_theta = 0;
    // These values are compared with the frame's curve_location and assigned to it, so their order
    // must match the library's.
    enum { arc_length, percentage, through_point };
    int m_location = arc_length;
    std::string m_place;            // on the curve, in the terms of the location
    std::optional<double> m_share;  // of its length, as it was before a point was asked for; none once that is given
    FormulaField m_length{m_place, MEASURE_LENGTH}, m_percentage{m_place, MEASURE_UNITLESS};
    std::string m_expression;

    const int m_markers = DSS_TEMP_new_label();
    const DSS_TEMP_label m_marking{m_markers};
    tag_t m_drawn = NULL_TAG;
};

VectorDialog::VectorDialog(UI_DIRR_options_s& options, int scope) : m_options(options), m_scope(scope) {
    m_frame.toolkit_mode = UI_DIRR_TOOLKIT_DIALOG;
    m_frame.options = options;
    // The part is settled before the values and the edited vector are loaded, as the later steps
    // read it from the frame.
    if (!options.part) m_frame.options.part = CONTEXT_ask_work_part();
    UI_DIRR__assign_values(&m_frame, options.values);
    if (m_edited) {
        m_frame.options.type = UI_DIRR__type_of(m_edited);
        UI_DIRR__populate_frame_data(&m_frame, &m_frame.options);
    }
    // What the part gains after this number counts as made by the dialog. Without a part the
    // number stays zero, and the destructor deletes nothing.
    if (const auto* part = TAG_ask<PART_part>(m_frame.options.part)) m_last_known = part->GetLastNumber();
    make_menu();
}

// Of all that was tried, only the result stays, and what it stands on.
VectorDialog::~VectorDialog() {
    DSS_TEMP_delete_by_label(m_markers);
    SO_temp_display_delete(m_drawn);
    UI_DIRR_deactivate_selection(&m_frame);
    const tag_t part = m_frame.options.part;
    // On OK, finish() has put the kept vector into the caller's options. After a cancel they still
    // hold the edited one, or null, so the same call then clears away all that was tried.
    if (TAG_ask<PART_part>(part)) delete_leftovers(made_since(part, m_last_known), m_options.vector);
}

// An edited direction whose method is not offered can still be kept or reversed.
void VectorDialog::make_menu() {
    const auto is_offered = [this] {
        const int row = UI_DIRR_ask_index_of_method(&m_frame, method());
        // Row 0 may be a true answer or the answer for a method that isn't in the menu, so the
        // first entry is compared as well.
        return row > 0 || (!m_frame.menu_methods.empty() && m_frame.menu_methods.front() == method());
    };
    UI_DIRR__configure_menu(&m_frame, nullptr);
    if (is_offered()) return;
    // The menu is configured twice because "fixed" can only be offered once the first pass has
    // shown that the wanted method is missing. A new vector that didn't ask for "fixed" takes the
    // method on which the menu stands instead.
    m_frame.fixed_available = m_edited || method() == UI_DIRR_FIXED;
    m_frame.options.method = m_frame.fixed_available ? UI_DIRR_FIXED : UI_DIRR_ask_method(&m_frame);
    UI_DIRR__configure_menu(&m_frame, nullptr);
}

// ---- The items ----
// What it follows that has a name of its own; none for a fixed one.
tag_t find_named(tag_t object) {
    // An internal object is passed over in favour of its parents, searched depth first, and the
    // first one with a name wins. Expressions don't count, so a point that rests on numbers alone
    // comes out as fixed.
    if (!object || RM_ask_entity_type(object) == RM_expression) return NULL_TAG;
    if (!SO_IsSoInternal(object)) return object;
    for (const tag_t parent : SO_ask_parents(object))
        if (const tag_t named = find_named(parent)) return named;
    return NULL_TAG;
}

// A point that has no name is told by what it lies on.
std::string name_object(tag_t object) {
    const tag_t named = find_named(object);
    if (!named) return "a fixed point";
    const bool is_itself = named == object || RM_ask_entity_type(named) == RM_point;  // or a copy, of a component's
    return (is_itself ? "" : "a point of ") + OM_ask_user_name(named);
}

std::string write_objects(const UI_DIRR_frame_s& frame) {
    const auto [first, second] = frame.occ_constraint_tag;
    // Of a coordinate system only the numbers are taken, and so it is in another component that isn't to be linked.
    const std::string how = frame.vector && !SO_is_so(frame.vector) ? " as it is now, and fixed" : "";
    // A first object that is a point, with a second one, is read as a pair: "From A to B".
    // Otherwise the second is a place on the first: "From E at P".
    if (second && RM_ask_entity_type(first) == RM_point)
        return "From " + name_object(first) + " to " + name_object(second) + how;
    const std::string place = second && !SO_IsSoInternal(second) ? name_object(second) : "";  // a fixed one has none
    return "From " + name_object(first) + (place.empty() ? "" : " at " + place) + how;
}

// For example, -0.0000002 is scaled to -0.2 and rounded to -0; adding 0.0 turns that into a plain
// 0, so no "-0" is shown.
double rounded(double value) { return std::round(value * 1e6) / 1e6 + 0.0; }  // and never a negative zero

std::string write_components(const UI_DIRR_frame_s& frame) {
    return UString::format("Direction: %g, %g, %g", rounded(frame.i), rounded(frame.j), rounded(frame.k)).to_locale();
}

MT_on VectorDialog::on(int reason, Action action) {
    return {reason, [this, action](auto*, auto*) {
                // It is set before the action runs, since begin_method() and result() depend on
                // it. An action that fails leaves it set, and then there is no result until
                // another succeeds.
                m_touched = true;
                act([&] { (this->*action)(); });
            }};
}

MT_items VectorDialog::make_items() {
    const auto changed = [this](Action action) { return on(MT_CHANGED, action); };
    const auto pressed = [this](Action action) { return on(MT_ACTIVATED, action); };
    // These conditions are functions, not values, because the method, the object and the location
    // change while the dialog is open.
    const auto with = [this](Method wanted) { return MT_shown_if([=, this] { return method() == wanted; }); };
    const auto typed_as = [this](int form) {
        return MT_shown_if(
            [=, this] { return method() == UI_DIRR_BY_COEFFICIENTS && m_frame.options.coord_form == form; });
    };
    const auto at = [this](int location) { return MT_shown_if([=, this] { return has_location(location); }); };
    const MT_shown_if on_surface([this] { return method() == UI_DIRR_ON_SURFACE && object(); });
    const auto on_face = [this] { return method() != UI_DIRR_ON_SURFACE && object() && !is_on_curve(); };
    const auto takes_point = [=, this] {
        return has_location(through_point) || (on_face() && UI_DIRR__can_specify_point_on_face(&m_frame, object()));
    };
    const auto has_alternate = [=, this] {
        return on_face() && UI_DIRR__can_have_alternate_solution(object(), NULL_TAG);
    };
    const auto has_normals = [this] {
        return is_on_curve() && (m_frame.curve_index || UI_DIRR_HasOnCurveAlternateSolutions(&m_frame));
    };
    // Reversing builds the vector again from what it stands on, which can't be done while that is
    // out of date.
    const auto can_be_made_anew = [this] { return result() && !SO_is_out_of_date(result()); };
    // Both fields write the same text, m_place. That works because each is shown for its own
    // location only, so one at most is visible.
    const auto place_field = [=, this](FormulaField& field, const char* label, int location) {
        MT_item_s item = field.item(label, [this] {
            m_touched = true;
            act([this] { take_place(); });
        });
        item.shown_if = at(location);
        return item;
    };
    const auto name_angle = [this](const char* name) {
        return QDS::Part::Unit::NameWithOwnUnit(m_frame.options.part, MEASURE_ANGLE, name);
    };
    const MT_on remakes = changed(&VectorDialog::remake), numbers = changed(&VectorDialog::take_numbers);

    MT_items items{
        {MT_OPTION_MENU, "Type", &m_frame.menu_option, m_frame.menu_labels, changed(&VectorDialog::choose_method)},
        {MT_LABEL, MT_text_of([this] { return write_objects(m_frame); }),
         MT_shown_if([this] { return object() != NULL_TAG; })},

        {MT_REAL, name_angle("Angle"), &m_frame.options.angle, remakes, with(UI_DIRR_AT_ANGLE)},
        {MT_OPTION_MENU, "Axis", &m_frame.csys_axis, MT_rows{"X", "Y", "Z"}, remakes,
         MT_shown_if([this] { return RM_ask_entity_type(object()) == RM_csys; })},
        {MT_OPTION_MENU, "Location", &m_location, MT_rows{"Arc Length", "% Arc Length", "Through Point"},
         changed(&VectorDialog::take_location), MT_shown_if([this] { return is_on_curve(); })},
        place_field(m_length, "Curve Length", arc_length),
        place_field(m_percentage, "Curve Percentage", percentage),
        {MT_OPTION_MENU, "Orientation", &m_frame.curve_index, MT_rows{"Tangent", "Normal", "Binormal"}, remakes,
         MT_shown_if(has_normals)},
        {MT_REAL, "U Parameter", &m_frame.u, remakes, on_surface},
        {MT_REAL, "V Parameter", &m_frame.v, remakes, on_surface},
        {MT_BUTTON, "Point Constructor", pressed(&VectorDialog::ask_for_point), MT_shown_if(takes_point)},
        {MT_BUTTON, "Alternate Solution", pressed(&VectorDialog::alternate), MT_shown_if(has_alternate)},

        {MT_OPTION_MENU, "Coordinates", &m_frame.options.coord_form, MT_rows{"Cartesian", "Spherical"},
         changed(&VectorDialog::begin_method), with(UI_DIRR_BY_COEFFICIENTS)},
        {MT_REAL, "I", &m_components.x, numbers, typed_as(UI_DIRR_CARTESIAN)},
        {MT_REAL, "J", &m_components.y, numbers, typed_as(UI_DIRR_CARTESIAN)},
        {MT_REAL, "K", &m_components.z, numbers, typed_as(UI_DIRR_CARTESIAN)},
        {MT_REAL, name_angle("Phi"), &m_phi, numbers, typed_as(UI_DIRR_SPHERICAL)},
        {MT_REAL, name_angle("Theta"), &m_theta, numbers, typed_as(UI_DIRR_SPHERICAL)},
        {MT_TEXT, "Expression", &m_expression, pressed(&VectorDialog::take_expression), with(UI_DIRR_BY_EXPRESSION)},

        {MT_LABEL, MT_text_of([this] { return write_components(m_frame); }),
         MT_shown_if([this] { return result() != NULL_TAG; })},
        {MT_BUTTON, "Reverse Direction", pressed(&VectorDialog::reverse), MT_shown_if(can_be_made_anew)}};
    // The icons belong to the rows of "Type", which must therefore stay the first item.
    items.front().row_bitmaps = m_frame.menu_icons;
    return items;
}

int VectorDialog::run() {
    MT_items items = make_items();
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) {
                         // The handle has to be in the frame before act() runs, because refresh()
                         // shows the values through it. This callback doesn't go through on(), so
                         // opening the dialog doesn't count as a touch.
                         m_frame.dialog_data = dialog;
                         act([this] { start(); });
                     }});
    items.push_back({MT_OK_CB, [this](auto*, auto*) { return finish(); }});
    const int response = mtDialogExtended("", "Vector", items);
    m_frame.dialog_data = nullptr;
    return response;
}

// ---- What the dialog shows ----
bool VectorDialog::is_on_curve() const {
    if (!object()) return false;
    if (method() == UI_DIRR_ON_CURVE) return true;
    const auto* entity = PART_ask_shown<RM_entity>(object());  // the other methods take a tangent of a free curve
    const Zelt::Kind kind = entity ? Zelt::form(entity->GetShape())->kind : Zelt::no_kind;
    // A free curve counts only when there is a second object, the place on it; without one there
    // is no location to show or change.
    return (kind == Zelt::a_spline || kind == Zelt::other_curve) && m_frame.constraint_tag[1];
}

void VectorDialog::act(const std::function<void()>& action) {
    try {
        action();
    } catch (const Error::Exception& error) {
        // The former vector no longer fits the entries, so it is dropped. The refresh and the
        // drawing below still run, and OK finds no result until an entry succeeds.
        m_frame.vector = NULL_TAG;
        UIFW_show_message(std::string("Unable to create vector due to error: ") + error.what());
    }
    if (method() == UI_DIRR_TWO_POINTS && !m_frame.point_active) {  // the next point begins another pair
        // Setting the mode anew may replace the status text, perhaps the very error just shown, so
        // the text is saved and put back.
        const std::string status = MT_ask_status_area();
        UI_DIRR__set_base_mode(&m_frame, UI_DIRR_TWO_POINTS);
        MT_show_state(status);
    }
    refresh();
    draw();
}

void VectorDialog::refresh() {
    // The library may have locations beyond the three rows of the menu; they are shown as "Through
    // Point".
    m_location = std::min<int>(m_frame.curve_location, through_point);
    const bool by_length = m_location == arc_length;
    // The frame holds a length or a share of 1, the field a length or a percentage: a share of
    // 0.25 is written as 25, a length of 12.5 stays 12.5.
    m_place = write_formula(rounded(m_frame.curve_parameter * (by_length ? 1 : 100)),
                            by_length ? MEASURE_LENGTH : MEASURE_UNITLESS, m_frame.options.part);
    MT_show_values(m_frame.dialog_data);
    for (FormulaField* field : {&m_length, &m_percentage}) field->show(m_frame.dialog_data);
    // While a point is being taken, the prompt is left to that, so that the cue of the vector
    // doesn't overwrite it.
    if (!m_frame.point_active && !m_frame.options.no_cue) mtPromptArea(m_frame.cue);
}

void VectorDialog::draw() {
    // Both former drawings go first, so that calling this after each action never piles up
    // markers. Only the objects of a pair of points are marked; the vector is drawn in any case,
    // unless the options forbid it.
    DSS_TEMP_delete_by_label(m_markers);
    SO_temp_display_delete(m_drawn);
    if (RM_ask_entity_type(object()) == RM_point)
        for (const tag_t point : m_frame.occ_constraint_tag)
            if (point) UI_DIRR_display_temp_point(point);
    m_drawn = m_frame.options.no_temp_display ? NULL_TAG : result();
    if (m_drawn)
        AXIS_is_axis(m_drawn) ? AXIS_temp_display(m_drawn) : UI_DIRR_display_temp_dirr(m_drawn, m_frame.selection_view);
}

// ---- Methods ----
void VectorDialog::start() {
    // The method and the prompt are copied before the activation, which works on the same frame
    // and could change them while they are still needed.
    const Method first = method();
    const std::string prompt = m_frame.options.prompt;
    // The library has already done the work when it reports a point. The empty action serves to
    // have act() refresh and draw.
    m_frame.point_taken_cb = [this] {
        m_touched = true;
        act([] {});
    };
    UI_DIRR_activate_selection(m_frame.dialog_data, &m_frame, prompt.c_str(), nullptr);
    // The scope and the callback are set after the activation, on the selection that it leaves in
    // the frame; from here on gestures come to on_gesture() first.
    m_frame.selection->scope = m_scope;
    m_frame.selection->callback = [this](auto* dialog, auto* pick) { on_gesture(dialog, pick); };
    if (const int mode = m_frame.options.allowAssociativeInterpart;
        mode >= UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE)
        DialogLinks::link_gestures(*m_frame.selection, mode == UI_DIRR_INTERPART_ASSOCIATIVE);
    // The edited vector's data is loaded again after the activation. For a fixed one
    // begin_method() does this itself.
    if (m_edited && first != UI_DIRR_FIXED) UI_DIRR__populate_frame_data(&m_frame, &m_frame.options);
    if (m_frame.expression) m_expression = OM_ask_user_name(m_frame.expression);
    begin_method();
    if (m_edited && SO_is_out_of_date(m_edited))
        mtStatusAreaImmediate("The vector stays as it was. " + describe_loss());
}

// It may lie with what the vector was taken from.
int find_cause(tag_t vector) {
    const int error = SO_ask_error(vector);
    // The vector's own error may only say that a parent is out of date. The first parent with an
    // error then gives the cause, one level up and no further; if none has one, the vector's own
    // error stands.
    if (error == SO_parent_out_of_date)
        for (const tag_t parent : SO_ask_parents(vector))
            if (const int its = SO_ask_error(parent)) return its;
    return error;
}

std::string VectorDialog::describe_loss() const {
    const int cause = find_cause(m_edited);
    if (cause == SO_degenerate && method() == UI_DIRR_TWO_POINTS) return "Its two points coincide.";
    if (cause == SO_degenerate && method() == UI_DIRR_BY_EXPRESSION) return "Its expression has no length.";
    return ERROR_decode(cause);
}

void VectorDialog::choose_method() {
    // What belongs to the former method goes first, in this order: the given point, then the
    // frame's data. Only then is the mode set from the row that the menu shows.
    m_frame.options.existing_csys = 0;
    forget_given_point();
    UI_DIRR__reinitialize_data(&m_frame, true);
    {
        const Meanwhile none_is_loaded(m_frame.fixed_available, false);  // whose solution would have to be kept
        UI_DIRR__set_base_mode(&m_frame, UI_DIRR_ask_method(&m_frame));
    }
    begin_method();
}

// What the library leaves to the dialog: the methods that take numbers or a name.
void VectorDialog::begin_method() {
    // This relies on the order of the enumeration: the methods after UI_DIRR_ON_SURFACE take typed
    // entries, so nothing may be picked for them.
    if (method() > UI_DIRR_ON_SURFACE) {
        m_frame.pick_handler = nullptr;
        SEL_disable_all_types(&m_frame.selection->filter);
        UI_DIRR__set_prompt(&m_frame, method());
    }
    if (method() == UI_DIRR_TWO_POINTS) {  // nothing of a part lies on its sheets
        m_frame.own_point_options.map_cursor_to_dwg = false;
        UI_POINT_set_map_cursor_to_dwg(m_frame.point_frame, false);
    }
    // Choosing "fixed" for an edited vector goes back to it as it was. With m_touched cleared,
    // result() is the edited vector again and OK replaces nothing; a later reversal counts as a
    // touch.
    if (method() == UI_DIRR_FIXED && m_edited) {
        UI_DIRR_options_s edited;
        UI_DIRR__populate_frame_data(&m_frame, &edited);
        UI_DIRR__reinitialize_data(&m_frame, true);
        m_touched = false;
    }
    UI_DIRR__convert_cartesian_coords(&m_frame);
    // The typed values start from the frame's, converted just before, so that changing the method
    // or the form of the coordinates carries the direction over.
    m_components = {m_frame.i, m_frame.j, m_frame.k};
    m_phi = m_frame.phi;
    m_theta = m_frame.theta;
    // Merely opening an edited vector must not build a new one in its place.
    if (!m_touched) return;
    if (method() == UI_DIRR_BY_COEFFICIENTS) take_numbers();
    // These methods can make a vector at once from what the frame holds; the others wait for a
    // pick. An expression counts only if one has been named.
    if (method() == UI_DIRR_AT_ANGLE || method() == UI_DIRR_FIXED ||
        (method() == UI_DIRR_BY_EXPRESSION && m_frame.expression))
        remake();
}

// The library ends the picking after one object; here the user may think again.
void VectorDialog::on_gesture(DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick) {
    // Gestures other than a selection go straight to the library and neither touch the dialog nor
    // forget anything.
    if (pick->selection->gesture.code != SEL_SELECTED) return void(UI_DIRR__select_cb(dialog, &m_frame, pick));
    const int mask = pick->selection->mask;
    m_touched = true;
    forget_given_point();
    // The place on the former curve means nothing on the next one. It is cleared before the
    // library handles the pick, so that a place the library takes from the pick survives.
    m_frame.curve_parameter = m_frame.curve_index = 0;
    m_share.reset();
    act([&] { UI_DIRR__select_cb(dialog, &m_frame, pick); });
    // Emptying the list and putting back the mask from before the call keeps the selection open
    // for another pick.
    SEL_free_list(&pick->selection->selected);
    pick->selection->mask = mask;
}

// ---- The user's entries ----
void VectorDialog::remake() {
    if (is_on_curve() && m_frame.curve_location != UI_DIRR_THROUGH_POINT) {
        const double whole = m_frame.curve_location == percentage ? 1 : UI_DIRR__ask_curve_length(object());
        const double place = m_frame.curve_parameter, tiny = 1e-6;  // to which places are rounded
        // With a percentage the whole is 1, so a typed 120 arrives as 1.2 and is refused, while
        // 1.0000005 passes as rounding. On a curve of length 50, 60 is refused likewise. A closed
        // curve may be passed round more than once or backwards, and a length of zero is not
        // checked against.
        if (whole > 0 && (place < -tiny || place > whole + tiny) && em05(object()) != EM_closed)
            refuse("The curve doesn't reach that far.");
    }
    UI_DIRR__create_vector(&m_frame);
}

void VectorDialog::reverse() {
    // These methods lie side by side in the enumeration and take their direction from an axis or
    // the view. Setting the mode again with the other sense does the work, so remake() is not
    // called.
    if (method() >= UI_DIRR_XC && method() <= UI_DIRR_VIEW_DIRECTION) {
        m_frame.options.reverse_axis = !m_frame.reverse;
        return UI_DIRR__set_base_mode(&m_frame, method());
    }
    if (method() == UI_DIRR_AT_ANGLE) {
        // The half turn goes up or down so that an angle from 0 to below 360 stays in that range:
        // 30 becomes 210, and 210 becomes 30.
        m_frame.options.angle += m_frame.options.angle < 180 ? 180 : -180;
    } else if (object() || method() == UI_DIRR_BY_EXPRESSION) {
        // A vector that follows something keeps its source, and only the flag turns. Without a
        // source, the numbers themselves are negated below.
        m_frame.reverse = !m_frame.reverse;
    } else {
        const bool typed = method() == UI_DIRR_BY_COEFFICIENTS && m_frame.options.coord_form == UI_DIRR_CARTESIAN;
        // Typed Cartesian numbers keep their size: 0, 0, 5 becomes 0, 0, -5. In the other cases
        // the frame's direction of length 1 is turned.
        m_components = Math::Vector3() - (typed ? m_components : Math::Vector3{m_frame.i, m_frame.j, m_frame.k});
        UI_DIRR__assign_values(&m_frame, m_components);
        m_phi = m_frame.phi;
        m_theta = m_frame.theta;
        m_frame.text_entry = true;
    }
    remake();
}

// On the way to other numbers, all three may be zero for a moment: only OK minds that.
void VectorDialog::take_numbers() {
    UI_DIRR__assign_values(&m_frame, m_components);
    // The angles are set after the components, because assigning those also sets the frame's
    // angles, which would replace the typed ones.
    m_frame.phi = m_phi;
    m_frame.theta = m_theta;
    m_frame.text_entry = true;
    if (m_frame.options.coord_form == UI_DIRR_CARTESIAN && VEC3_mag(m_components) <= VEC3_length_tolerance)
        m_frame.vector = NULL_TAG;
    else
        remake();
}

void VectorDialog::take_expression() {
    const EXP_generic* expression = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), m_expression);
    // A name that exists but belongs to another type of expression is treated like an unknown one:
    // the vector is dropped, so OK can't keep the one from the former name.
    m_frame.expression = expression && expression->GetType() == EXP_generic::Vector ? expression->tag() : NULL_TAG;
    if (m_frame.expression) return remake();
    m_frame.vector = NULL_TAG;
    UIFW_show_message("The work part has no vector expression \"" + m_expression + "\".");
}

// The place stays, as far as the other terms can say it.
void VectorDialog::take_location() {
    const int former = m_frame.curve_location;
    const double length = UI_DIRR__ask_curve_length(object());
    // The place is remembered as a share, which both other terms can express: 20 along a curve of
    // 80 gives 0.25, and that is shown as 25 percent. Coming from "Through Point", nothing is
    // stored here, so an earlier share still holds if no point was given since.
    if (former == percentage)
        m_share = m_frame.curve_parameter;
    else if (former == arc_length && length > 0)
        m_share = m_frame.curve_parameter / length;
    if (m_location == through_point) {  // which is yet to be given
        // The vector is made with the former place before the location moves on, so there is one
        // to see and keep while no point is given. The parameter is then held as a length.
        remake();
        m_frame.curve_location = UI_DIRR_THROUGH_POINT;
        m_frame.curve_parameter = m_share.value_or(0) * length;
        return;
    }
    // This may set the location back to arc length, so the chosen one is assigned after it.
    forget_given_point();
    m_frame.curve_location = m_location;
    if (m_share)
        m_frame.curve_parameter = *m_share * (m_location == percentage ? 1 : length);
    else
        take_place_of(result());
    remake();
}

// On the curve, as if it had been picked there.
void VectorDialog::take_place_of(tag_t vector) {
    if (!vector) return;
    // The library works from a pick, so the vector's own point, moved to where it is seen, stands
    // in for one. The curve location must be set by then. Without a vector the parameter stays as
    // it is.
    m_frame.pick_point = PX_ask_seen_transform(vector)(UI_DIRR__ask_point(UI_DIRR__type_of(vector), vector));
    UI_DIRR__take_curve_parameter_from_pick(&m_frame);
}

void VectorDialog::take_place() {
    const bool by_share = m_location == percentage;
    const auto read = [&] {
        const double place = evaluate(m_place, by_share ? MEASURE_UNITLESS : MEASURE_LENGTH, m_frame.options.part);
        // A typed 30 percent is stored as 0.3, a length as it is. If the formula can't be read,
        // the assignment isn't reached, and the former vector and place remain.
        m_frame.curve_parameter = place / (by_share ? 100 : 1);
    };
    if (tell_failure("Vector", read)) remake();
}

// The point dialog carries out the deletions that wait, which would take along what is in use here.
tag_t ask_point(UI_POINT_options_s& options, tag_t in_use) {
    // The former hold state is put back however the function is left, so an object that was held
    // before stays held.
    const AtEnd released([=, held = SO_set_hold_state(in_use, true)] { SO_set_hold_state(in_use, held); });
    bool reset = true;
    int response = MT_CANCEL;
    return UI_POINT_construct(&reset, &options, &response);
}

void VectorDialog::ask_for_point() {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.part = m_frame.options.part;
    options.update_option = m_frame.options.update_option;
    options.keep_journalling = true;  // it is paused already, or wanted
    const tag_t point = ask_point(options, m_frame.constraint_tag[1]);
    if (point) {
        m_frame.given_point = point;
        // These fields go together: forget_given_point() sets the first three back. The share goes
        // too, since the point now decides the place.
        m_frame.point_given = true;
        m_frame.not_given_point = 0;
        m_frame.solution = UI_DIRR_NORMAL_AT_POINT;
        m_share.reset();
    }
    // Leaving the point dialog without a point keeps the vector that is there. It is made again
    // only if there is none.
    if (point || !m_frame.vector) remake();
}

void VectorDialog::forget_given_point() {
    m_frame.given_point = NULL_TAG;
    m_frame.point_given = false;
    m_frame.not_given_point = 1;
    // Without its point the location "Through Point" has nothing to rest on, so it falls back to
    // arc length.
    if (m_frame.curve_location == UI_DIRR_THROUGH_POINT) m_frame.curve_location = UI_DIRR_ARC_LENGTH;
}

void VectorDialog::alternate() {
    m_frame.num_solutions = 2;  // a loaded normal doesn't know of the axis
    UI_DIRR__set_next_solution(&m_frame);
    remake();
}

bool VectorDialog::finish() {
    if (!result()) {
        const bool zero = method() == UI_DIRR_BY_COEFFICIENTS;
        // With typed numbers, a missing vector usually means that all are zero. Making it after
        // all lets the library's own complaint come up, which take_numbers() had held back.
        zero ? remake() : UIFW_show_message("There is no vector yet. " + m_frame.cue);
        return false;
    }
    if (m_touched && m_edited)
        if (const int error = OrvaneOpen::SmartObject.ReplaceParameters.journalled(m_edited, m_frame.vector)) {
            UIFW_show_message(ERROR_decode(error));
            return false;
        }
    const UI_DIRR_options_s& last = m_frame.options;
    // This tag also tells the destructor what to spare, so it must be set before the dialog object
    // goes.
    m_options.vector = m_edited ? m_edited : m_frame.vector;
    m_options.values = {m_frame.i, m_frame.j, m_frame.k};
    m_options.origin = last.origin;
    m_options.angle = last.angle;
    m_options.first_object = last.first_object;
    m_options.second_object = last.second_object;
    return true;
}

int run_dialog(const UIFW_start_s& start) {
    if (!has_open_part(CONTEXT_ask_work_part(), "Vector")) return MT_CANCEL;
    // The dialog is a temporary that is destroyed within the return statement, so the links are
    // still there when its destructor runs.
    const DialogLinks links;
    // The start data carries the caller's own options, so what finish() writes reaches the caller
    // directly.
    return VectorDialog(*static_cast<UI_DIRR_options_s*>(start.object), start.scope).run();
}

const SessionStep step{{.name = "vector constructor", .start = [] {
                            // The module is initialised before the command is registered, so that
                            // the dialog can't be started ahead of it.
                            UI_DIRR_init_module();
                            UIFW_register_command(UI_DIRR_command_name, run_dialog);
                        }}};

}  // namespace
