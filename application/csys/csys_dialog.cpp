// The dialog of the coordinate-system constructor. The library decides what the picks mean; this hands them in.
#include <algorithm>
#include <deque>

#include "application/csys/formula.h"
#include "application/csys/picker.h"
#include "application/links/dialog_links.h"
#include "application/point/constructed.h"
#include "application/point/formula_field.h"
#include "application/start.h"
#include "corebase/raise_if.h"
#include "modelaid/px.h"
#include "modelstore/entry_unit.h"
#include "modelstore/update.h"
#include "numerix/wcs.h"
#include "qdutilsint/csys/run.h"
#include "scriptrec/smart_object.h"
#include "spacework/scalar_methods.h"
#include "spacework/xform_methods.h"
#include "undoledger/undo.h"
#include "userwords/names.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/menus/uifw.h"

using QDS::Math::Point3, QDS::Math::Transform, QDS::Math::Vector3;
using Type = UI_XFORM_constraint_t;
using State = UI_XFORM_csys_cond_t;

namespace {

// Runs the constructor's dialog over a frame that the caller owns and the library works on. What
// the user does passes through act(), which runs the step, reports a failure and calls show() to
// bring items, picker and drawing in line with the frame again. Most steps change constraints in
// the frame's slots, have the transform made anew and move on to the first step still open. OK and
// Apply both go through finish(), which makes or redefines the object, and keep(), which updates
// the part and keeps the undo change. An edited object that was loaded and not touched skips all
// this and retains its definition.
constexpr char title[] = "Coordinate System";
// The order is that of the rows in the "Kind" menu: m_kind is an index into both, and finish()
// turns it back into the type.
constexpr int kinds[] = {UI_XFORM_cartesian, UI_XFORM_cylindrical, UI_XFORM_spherical};

// Holds the frame by reference and puts pointers to its own fields into it, so the frame has to
// outlive the dialog, and the destructor takes the pointers out again.
class CsysDialog {
public:
    CsysDialog(UI_XFORM_frame_s& frame, int scope);
    ~CsysDialog();
    int run();

private:
    // Indices into m_fields, to which the axis is added: Angle Z of an offset is angles + 2 = 5,
    // Angle 1 of Euler is euler_angles + 0 = 6. The constructor has to append the fields in this
    // order.
    static constexpr int deltas = 0, angles = 3, euler_angles = 6;  // the first of three fields

    MT_items make_items();
    void add_method(MT_items& items);
    void add_steps(MT_items& items);
    void add_options(MT_items& items);
    void add_fields(MT_items& items);
    MT_on on(int reason, const std::function<void(CsysDialog*)>& action);
    MT_shown_if with(UI_XFORM_base_method_t method) {
        return {[=, this] { return is(method); }};
    }
    bool is(UI_XFORM_base_method_t method) const { return m_frame.options.method == method; }
    bool has_deltas() const { return is(UI_XFORM_METHOD_OffsetCSYS) && !m_frame.offset_by_point; }
    // Offsets typed from the WCS have nothing to follow. Those from another reference, or given by
    // a point, do not rule it out.
    bool can_follow() const { return !has_deltas() || m_frame.offset_reference != UI_XFORM_FROM_WCS; }
    // Null when m_step has no entry, as with a method that has no steps. Code that uses the result
    // without a test relies on being reached from an item or a pick of an existing step.
    const CsysStep* ask_step() const { return m_step < std::ssize(m_steps) ? &m_steps[m_step] : nullptr; }
    int ask_slot() const;
    bool is_defined() const { return m_frame.xform && m_frame.creation_state != State::incomplete; }
    // False for an empty slot and for an object internal to a smart one, which the user could not
    // recognize by a name or highlight.
    bool is_seen(int slot) const { return m_picked[slot] && !SO_IsSoInternal(m_picked[slot]); }
    std::vector<std::string> ask_given() const;
    std::string describe_result() const;
    Transform ask_seen_result() const;

    // What the user does; `act` runs each.
    void act(const std::function<void()>& action);
    std::vector<std::string> ask_texts() const;  // of the fields
    // True just while an edited object is as load() left it. The texts are compared too, since
    // something may have been typed into a field that has not yet reported it.
    bool is_as_loaded() const { return !m_has_new_kind && m_loaded && *m_loaded == ask_texts(); }
    void start();
    void load();
    void change_method();
    void change_reference();
    void change_by_point();
    void choose_step();
    void take_point(tag_t point);
    void take_vector(tag_t vector);
    void take_object(SEL_selected_object_s object);
    void drop_object(tag_t object);
    void clear_step();
    void take_origin();
    void move_origin(const Point3& seen);
    bool finish();
    bool apply();

    void store_formulas();
    void make_anew();
    void go_to_open_step();
    Transform ask_dynamic_reference() const;
    void redefine_edited();
    void keep();

    void show();
    void show_origin();
    void begin_step();
    void draw_result();

    // Stays the first member: the initializers of m_edited, m_part and m_shall_follow read it, and
    // members are initialized in the order of their declaration.
    UI_XFORM_frame_s& m_frame;
    // Taken once at the start, because m_frame.csys is overwritten while a definition is built and
    // has to be put back from here. NULL_TAG means that a new one is being made.
    const tag_t m_edited = m_frame.csys;
    const tag_t m_part = m_frame.options.part ? PART_ask_part_of_object(m_frame.options.part) : CONTEXT_ask_work_part();
    // Open from the start, so that whatever the picks create falls into it. It is optional because
    // Apply replaces it by a fresh one.
    std::optional<UNDO_change> m_change{std::in_place, title, UNDO_hidden};
    CsysPicker m_picker;
    // A deque, because the frame keeps pointers to the elements: appending to it leaves them where
    // they are, while a vector could move them.
    std::deque<CsysFormula> m_fields;
    std::optional<std::vector<std::string>> m_loaded;  // the fields of an edited one, until the user does something
    bool m_has_new_kind = false;                       // or follows now, or no longer: with whatever type
    bool m_shall_follow = m_frame.associative;         // once it is defined by something that can be followed
    std::vector<CsysStep> m_steps;
    // Has the same index as the frame's constraint_objects, which may instead hold something
    // derived from the pick, such as a plane made from a face.
    std::array<tag_t, UI_XFORM_NUM_SLOTS> m_picked{};  // what a slot's object was made from
    const int m_drawn = DSS_TEMP_new_label();

    // What the items are bound to, where the frame has it in another form.
    int m_row = 0, m_kind = 0, m_step = 0, m_r_axis = 0;
    bool m_will_follow = false;  // where the method allows what `associative` asks for
    UI_XFORM_reference_t m_reference = UI_XFORM_FROM_WCS;
    std::string m_origin[3];  // in the terms of the reference
    FormulaField m_origin_fields[3]{
        {m_origin[0], MEASURE_LENGTH}, {m_origin[1], MEASURE_LENGTH}, {m_origin[2], MEASURE_LENGTH}};
};

// ---- Opening and closing ----
CsysDialog::CsysDialog(UI_XFORM_frame_s& frame, int scope)
    : m_frame(frame),
      m_picker(frame, scope,
               {[this](tag_t point) { act([&] { take_point(point); }); },
                [this](tag_t vector) { act([&] { take_vector(vector); }); },
                [this](const SEL_selected_object_s& object) { act([&] { take_object(object); }); },
                [this](tag_t object) { act([&] { drop_object(object); }); }}) {
    // The offset and angle fields start with the texts from the options, the Euler fields with 0.
    // load() later puts an edited object's angles into the set that its method uses.
    const UI_XFORM_options_s& options = frame.options;
    m_fields.emplace_back("X Offset", MEASURE_LENGTH, m_part, options.delta_x);
    m_fields.emplace_back("Y Offset", MEASURE_LENGTH, m_part, options.delta_y);
    m_fields.emplace_back("Z Offset", MEASURE_LENGTH, m_part, options.delta_z);
    m_fields.emplace_back("Angle X", MEASURE_ANGLE, m_part, options.angle_x);
    m_fields.emplace_back("Angle Y", MEASURE_ANGLE, m_part, options.angle_y);
    m_fields.emplace_back("Angle Z", MEASURE_ANGLE, m_part, options.angle_z);
    for (const char* label : {"Angle 1", "Angle 2", "Angle 3"})
        m_fields.emplace_back(label, MEASURE_ANGLE, m_part, "0");
    for (int axis = 0; axis < 3; ++axis) frame.delta_fields[axis] = &m_fields[deltas + axis];
    frame.edits_in_place = frame.editing;
    m_kind = std::ranges::find(kinds, frame.csys_type) - kinds;
}

// The frame lives on after the dialog, so nothing in it may still point to the fields, and the
// handles, whose callback captures this object, have to go as well.
CsysDialog::~CsysDialog() {
    DSS_TEMP_delete_by_label(m_drawn);
    m_frame.dialog = nullptr;
    m_frame.delta_fields = m_frame.angle_fields = {};
    m_frame.positioning.reset();
}

// ---- The items ----
MT_on CsysDialog::on(int reason, const std::function<void(CsysDialog*)>& action) {
    // Wraps a member function in act(), for items whose change touches the definition. Items that
    // use MT_on directly skip the error handling and the refresh, and leave m_loaded as it is.
    return {reason, [=, this](auto*, auto*) { act([&] { action(this); }); }};
}

MT_items CsysDialog::make_items() {
    MT_items items;
    add_method(items);
    add_steps(items);
    add_options(items);
    add_fields(items);

    const bool is_one_of_several = m_frame.options.associativity == UI_XFORM_coordinates_only;
    items.insert(
        items.end(),
        {{MT_TOGGLE, "Associative", &m_will_follow, MT_attribute(MT_VISIBLE, !is_one_of_several),
          MT_enabled_if([this] { return can_follow(); }),
          MT_on(MT_CHANGED,
                [this](auto*, auto*) {
                    // This callback does not go through act(), so m_loaded stays set. Without the
                    // flag, OK would take an edited object for untouched and drop the change.
                    m_has_new_kind = true;
                    // The frame gets the choice for the present method, m_shall_follow remembers
                    // it for methods chosen later.
                    m_frame.associative = m_shall_follow = m_will_follow;
                })},
         {MT_LABEL, MT_text_of([this] { return describe_result(); }), MT_shown_if([this] { return is_defined(); })},
         {MT_NAV_BUTTONS, "",
          MT_attribute(MT_SENSITIVE, true, m_frame.options.point_callback != nullptr, is_one_of_several, true)},
         {MT_START_CB,
          [this](DLG_cb_data_s* dialog, auto*) {
              // The handle has to be in the frame before start(), which shows the fields in that
              // dialog and ends in show().
              m_frame.dialog = dialog;
              act([this] { start(); });
          }},
         {MT_OK_CB, [this](auto*, auto*) { return finish(); }},
         {MT_APPLY_CB, [this](auto*, auto*) { return apply(); }},
         {MT_DESTROY_CB, [this](auto*, auto*) { m_picker.end(); }}});
    return items;
}

void CsysDialog::add_method(MT_items& items) {
    MT_item_s type{MT_OPTION_MENU, "Type", &m_row, m_frame.menu_names, on(MT_CHANGED, &CsysDialog::change_method)};
    type.row_bitmaps = m_frame.menu_bitmaps;
    MT_item_s kind{MT_OPTION_MENU, "Kind", &m_kind, MT_rows{"Cartesian", "Cylindrical", "Spherical"},
                   MT_on(MT_CHANGED, [this](auto*, auto*) { m_has_new_kind = true; })};
    // Hides the kinds that the caller does not allow, but not the one the object has now, so that
    // the menu can display it.
    for (int row = 0; row < std::ssize(kinds); ++row)
        if (!(m_frame.options.csys_types & kinds[row]) && row != m_kind) kind.hidden_rows.insert(row);
    // A menu with one row left offers no choice. With Cartesian alone allowed and set, two rows
    // are hidden, 2 < 2 fails and the menu goes. If the object is cylindrical, just Spherical is
    // hidden and the menu stays.
    kind.visible = std::ssize(kind.hidden_rows) < std::ssize(kinds) - 1;
    items.insert(items.end(), {type, kind});
}

void CsysDialog::add_steps(MT_items& items) {
    // Builds the callback of a button that opens a further dialog: `ask` makes the object there,
    // `take` puts it into the current step.
    const auto construct = [this](auto ask, auto take) {
        return MT_on(MT_ACTIVATED, [=, this](auto*, auto*) {
            // Picking stops while the other dialog is open. Both ways out start it again, through
            // begin_step() or through show() at the end of act().
            m_picker.end();
            tag_t made = NULL_TAG;
            tell_failure(title, [&] { made = (m_picker.*ask)(ask_step()->name); });
            // Returning before act() matters for an edited object: a cancelled dialog leaves
            // m_loaded set, so OK still counts it as untouched.
            if (!made) return begin_step();  // all is as before
            act([=, this] { (this->*take)(made); });
        });
    };
    const auto at = [this](CsysStep::Kind kind) {
        const CsysStep* step = ask_step();
        return step && step->kind == kind;
    };
    // Inferred takes points and vectors alike at whatever step it is, so both buttons are shown
    // there. Other methods show the one that fits the step.
    const auto takes = [=, this](CsysStep::Kind kind) {
        return MT_shown_if([=, this] { return at(kind) || (ask_step() && is(UI_XFORM_METHOD_Inferred)); });
    };
    const MT_shown_if has_given([this] { return !ask_given().empty(); });

    // "Specify" is created with one blank row as a placeholder, which show() replaces by the names
    // in m_steps.
    items.insert(items.end(), {{MT_OPTION_MENU, "From", &m_reference, MT_rows{"WCS", "Absolute", "Selected CSYS"},
                                on(MT_CHANGED, &CsysDialog::change_reference),
                                MT_shown_if([this] { return ask_reference_choice(m_frame) != nullptr; })},
                               {MT_TOGGLE, "Offset by Point", &m_frame.offset_by_point,
                                on(MT_CHANGED, &CsysDialog::change_by_point), with(UI_XFORM_METHOD_OffsetCSYS)},
                               {MT_RADIO_BOX, "Specify", &m_step, MT_rows{""},
                                MT_on(MT_CHANGED, [this](auto*, auto*) { choose_step(); }),
                                MT_shown_if([this] { return ask_step() != nullptr; })},
                               {MT_LABEL, MT_text_of([this] { return "Given: " + UI_list(ask_given()); }), has_given}});
    m_picker.add_point_menu(items);
    // Applies to the item appended last, so it has to follow add_point_menu() directly, before
    // further items are inserted.
    items.back().shown_if = {[=] { return at(CsysStep::point); }};
    items.insert(items.end(), {{MT_BUTTON, "Point Dialog", construct(&CsysPicker::ask_point, &CsysDialog::take_point),
                                takes(CsysStep::point)},
                               {MT_BUTTON, "Vector Dialog",
                                construct(&CsysPicker::ask_vector, &CsysDialog::take_vector), takes(CsysStep::vector)},
                               {MT_BUTTON, "Clear", on(MT_ACTIVATED, &CsysDialog::clear_step), has_given}});
}

void CsysDialog::add_options(MT_items& items) {
    const MT_on anew = on(MT_CHANGED, &CsysDialog::make_anew);
    const auto choose_r = [](CsysDialog* self) {
        // The frame remembers one R choice for each Q axis. m_r_axis is a row among the two axes
        // left: with Q on Y the rows are X and Z, so 1 stands for Z.
        self->m_frame.pqr_r_axis[self->m_frame.pqr_q_axis] = self->m_r_axis;
        self->make_anew();
    };
    const auto has_plane = [this] { return is(UI_XFORM_METHOD_PlaneXPoint) || is(UI_XFORM_METHOD_PlaneYaxisPoint); };
    const MT_shown_if pqr = with(UI_XFORM_METHOD_PQR), dynamic = with(UI_XFORM_METHOD_Dynamic);
    items.insert(items.end(),
                 {{MT_TOGGLE, "Reverse Normal", &m_frame.reverse_normal, anew, MT_shown_if(has_plane)},
                  {MT_OPTION_MENU, "Q on", &m_frame.pqr_q_axis, MT_rows{"X", "Y", "Z"}, anew, pqr},
                  {MT_OPTION_MENU, "R towards", &m_r_axis, MT_rows{"Y", "Z"}, on(MT_CHANGED, choose_r), pqr},
                  {MT_OPTION_MENU, "Sequence", &m_frame.euler_sequence,
                   MT_rows(std::begin(XFORM_euler_sequences), std::end(XFORM_euler_sequences)), anew,
                   with(UI_XFORM_METHOD_EulerTaitBryanAngles)},
                  {MT_OPTION_MENU, "Order", &m_frame.options.offset_rotation_option,
                   MT_rows{"Translate First", "Rotate First"}, anew, MT_shown_if([this] { return has_deltas(); })}});
    const char* const labels[] = {"X", "Y", "Z"};
    // These three are bound to m_origin, texts relative to the reference. take_origin() converts
    // them into the place that the frame holds.
    for (int axis = 0; axis < std::ssize(labels); ++axis) {
        items.push_back(m_origin_fields[axis].item(labels[axis], [this] { act([this] { take_origin(); }); }));
        items.back().shown_if = dynamic;
    }
}

void CsysDialog::add_fields(MT_items& items) {
    // One rule for each group of three fields, picked by field / 3: field 4, Angle Y, gives 1 and
    // shows for each offset, by point or not. Fields 0 to 2 give 0 and disappear when a point sets
    // the offset.
    const MT_shown_if rules[] = {{[this] { return has_deltas(); }},
                                 with(UI_XFORM_METHOD_OffsetCSYS),
                                 with(UI_XFORM_METHOD_EulerTaitBryanAngles)};
    for (int field = 0; field < std::ssize(m_fields); ++field) {
        items.push_back(m_fields[field].item([this] { act([this] { make_anew(); }); }));
        items.back().shown_if = rules[field / 3];
    }
}

int CsysDialog::run() {
    const int response = mtDialogExtended(m_frame.options.cue, title, make_items());
    m_picker.end();
    // By now finish() has built the object in the OK callback, and what remains is to keep it. OK
    // on an untouched object takes the other branch, like Cancel, and gives the frame back its
    // former object and transform.
    if (response == MT_OK && !is_as_loaded()) {
        keep();
    } else {
        UI_XFORM__release_objects(&m_frame);
        m_frame.csys = m_edited;
        m_frame.xform = m_frame.edited_xform;
    }
    return response;
}

// Runs inside act(), after the dialog handle has been stored.
void CsysDialog::start() {
    for (CsysFormula& field : m_fields) field.show_in(m_frame.dialog);
    m_row = m_frame.menu_option;
    m_frame.editing ? load() : change_method();
}

void CsysDialog::load() {
    // A failure here does not end the dialog. The message tells the user that OK without a change
    // leaves the object alone, which is_as_loaded() sees to.
    if (const int error = UI_XFORM__set_from_parms(&m_frame))
        mtStatusAreaImmediate(ERROR_decode(error) + " OK alone keeps its definition.");
    // An object that is not smart follows nothing now, so a method chosen later should not start
    // out associative either.
    if (!SO_is_so(m_frame.edited_xform)) m_shall_follow = false;
    // A method that the menu does not list has no row to show, so the dialog begins with the one
    // of m_row instead.
    if (UI_XFORM_ask_index_of_method(&m_frame, m_frame.options.method) < 0) return change_method();
    m_row = m_frame.menu_option;
    // The original picks are not known here, so the constraint objects stand in for them.
    // is_seen() leaves out the internal ones.
    m_picked = m_frame.constraint_objects;
    m_frame.reverse_normal = std::exchange(m_frame.plane_flipped, false);
    // The toggle is not read as such but recognized by the type of the constraint in slot 1.
    m_frame.offset_by_point = m_frame.constraint_types[1] == Type::offset_point;
    const Transform place = UI_XFORM__ask_seen_place(m_edited);
    m_frame.placement_origin = place.origin;
    m_frame.placement_matrix = place.axes;
    UI_XFORM__ShowHideHiddenCsys(&m_frame, true);

    const UI_XFORM_options_s& options = m_frame.options;
    // The options have one set of angles for both methods. They go into fields 6 to 8 for Euler
    // and 3 to 5 otherwise.
    const std::string* texts[] = {&options.angle_x, &options.angle_y, &options.angle_z};
    for (int axis = 0; axis < 3; ++axis) {
        CsysFormula& angle = m_fields[(is(UI_XFORM_METHOD_EulerTaitBryanAngles) ? euler_angles : angles) + axis];
        angle.SetText(*texts[axis]);
        // Ties the field to the expression behind the loaded scalar, beyond the mere text set
        // above.
        angle.adopt(SCALAR_ask_exp(options.angle_scalars[axis]));
        m_fields[deltas + axis].adopt(SCALAR_ask_exp(options.delta_scalars[axis]));
    }
    go_to_open_step();
    // Has to come last, after the fields are filled. act() clears m_loaded before it runs an
    // action, so the value set here survives the act() around load().
    m_loaded = ask_texts();
}

// Gives nine texts when the offsets are typed and six otherwise. A change of method or of "Offset
// by Point" goes through act(), which drops the old list, so lists of different make-up are not
// taken for one another.
std::vector<std::string> CsysDialog::ask_texts() const {
    std::vector<std::string> texts;
    const int first = has_deltas() ? deltas : angles;  // those that are hidden show where the offset point is
    for (int field = first; field < std::ssize(m_fields); ++field) texts.push_back(m_fields[field].AskText());
    return texts;
}

// ---- What the user does ----
void CsysDialog::act(const std::function<void()>& action) {
    // Done before the action, not after, because the action may be load(), which sets it again.
    m_loaded.reset();
    // The library asks anew for what it still needs, some of it straight in the prompt area.
    const std::string former = std::exchange(m_frame.prompt, "");
    mtClearPromptArea();
    try {
        action();
    } catch (const QDS::Error::Exception& error) {
        // A step that failed halfway must not leave a result behind. Without a transform and with
        // the state incomplete, the description and the drawn axes disappear, and the user can go
        // on in the open dialog.
        UI_XFORM__delete_xform(&m_frame);
        m_frame.creation_state = State::incomplete;
        mtErrorDialog(title, {error.what()});
    }
    // A text the action left in the frame wins. Otherwise a finished definition retains the prompt
    // from before, and an unfinished one takes what the library wrote into the prompt area.
    if (m_frame.prompt.empty())
        m_frame.prompt = m_frame.creation_state == State::created ? former : MT_ask_prompt_area();
    // Reached after a failure too, so the items show what the frame really holds.
    show();
}

void CsysDialog::change_method() {
    // Constraints of the former method mean nothing to the next one, so the frame is cleared
    // before the new method is set.
    UI_XFORM__reinit_block_data(&m_frame);
    UI_XFORM__ShowHideHiddenCsys(&m_frame, false);
    m_frame.csys = m_edited;
    m_picked = {};
    const UI_XFORM_base_method_t method = m_frame.menu_methods[m_row];
    // The user edits an object, tried other methods and has come back to the original one: its
    // definition is loaded again instead of starting empty. After a load error there is nothing to
    // return to.
    const bool has_only_looked = m_edited && method == m_frame.start_method && !m_frame.load_error;
    if (has_only_looked) return load();
    // Restores what the user asked for, over whatever the former method left in the frame.
    m_frame.associative = m_shall_follow;
    UI_XFORM__set_base_mode(&m_frame, method);
    if (is(UI_XFORM_METHOD_AbsoluteCSYS)) UI_XFORM__absolute_csys_option(&m_frame);
    if (is(UI_XFORM_METHOD_CSYSView)) UI_XFORM__csys_of_curview_option(&m_frame);
    // Null for a method that has no reference. Otherwise change_reference() fills slot 0 and
    // builds a first result where one is possible.
    if (const UI_XFORM_reference_t* choice = ask_reference_choice(m_frame)) {
        m_reference = *choice;
        change_reference();
    }
    // Comes after change_reference(), which puts a Dynamic one at its reference; here the edited
    // object's own place has to win.
    if (m_edited && is(UI_XFORM_METHOD_Dynamic)) {  // starts where it is
        const Transform place = UI_XFORM__ask_seen_place(m_edited);
        m_frame.placement_origin = place.origin;
        m_frame.placement_matrix = place.axes;
        make_anew();
    }
    go_to_open_step();
}

void CsysDialog::change_reference() {
    m_frame.associative = m_shall_follow;
    *ask_reference_choice(m_frame) = m_reference;
    // Slot 0 belongs to the reference, so the old one is removed before another is added.
    UI_XFORM__remove_constraint(&m_frame, 0);
    UI_XFORM__ShowHideHiddenCsys(&m_frame, false);
    m_frame.reference_csys = m_picked[0] = NULL_TAG;
    const bool dynamic = is(UI_XFORM_METHOD_Dynamic);
    // WCS and Absolute need no pick and fill the slot with a constraint without an object.
    // "Selected CSYS" leaves it empty, so go_to_open_step() finds it as the step to do.
    if (m_reference != UI_XFORM_FROM_SELECTED)
        UI_XFORM__add_constraint(&m_frame, dynamic ? Type::dynamic_csys : Type::reference_csys, NULL_TAG, 0);
    // A point that is still in slot 1 has to count as an offset point, the type by which load()
    // recognizes this way of giving the offset.
    if (m_frame.constraint_types[1] == Type::point) m_frame.constraint_types[1] = Type::offset_point;
    if (dynamic && m_reference != UI_XFORM_FROM_SELECTED) {
        const Transform place = ask_dynamic_reference();
        m_frame.placement_origin = place.origin;
        m_frame.placement_matrix = place.axes;
    }
    make_anew();
    go_to_open_step();
}

void CsysDialog::change_by_point() {
    // Slot 1 is where the offset point is. It is emptied both when the toggle goes on and when it
    // goes off.
    UI_XFORM__remove_constraint(&m_frame, 1);
    m_frame.options.offset_rotation_option = XFORM_translate_first;  // as a point's offsets are measured
    make_anew();
    go_to_open_step();
}

// What the next pick is for. Nothing else changes.
void CsysDialog::choose_step() {
    // The prompt of an unfinished definition spoke of the former step, and begin_step() would
    // prefer it to the text of the new one. Since act() is not involved, moving between steps does
    // not count as an edit.
    if (m_frame.creation_state != State::created) m_frame.prompt.clear();
    begin_step();
}

// Inferred adds to what it has, unless that is an object which stands alone.
int CsysDialog::ask_slot() const {
    // Needs a current step unless the method is Inferred.
    if (!is(UI_XFORM_METHOD_Inferred)) return ask_step()->slot;
    const auto& types = m_frame.constraint_types;
    if (types[0] == Type::csys_object) return 0;
    // The first free slot, or the last one if none is free, whose content is then replaced: with
    // slots 0 and 1 filled the next pick goes to 2.
    return std::min<int>(std::ranges::find(types, Type::none) - types.begin(), UI_XFORM_NUM_SLOTS - 1);
}

void CsysDialog::take_point(tag_t point) {
    // Dynamic needs the coordinates alone. They are read before the point is deleted, and no
    // constraint is added.
    if (is(UI_XFORM_METHOD_Dynamic)) {
        const Point3 seen = PX_ask_point_on(point);
        SO_delete_if_unused(point);
        return move_origin(seen);
    }
    // The fields are stored first, so that the library works with what they hold now when it
    // processes the pick.
    store_formulas();
    const int slot = ask_slot();
    // The point comes from a menu or a dialog, so there is no picked object to name or highlight
    // for this slot.
    m_picked[slot] = NULL_TAG;
    // The library refused the point, so the result is computed again from the constraints that
    // remain.
    if (!UI_XFORM__process_point_block(&m_frame, point, slot)) return make_anew();  // of what is left
    go_to_open_step();
}

void CsysDialog::take_vector(tag_t vector) {
    const int slot = ask_slot();
    m_picked[slot] = NULL_TAG;
    if (!UI_XFORM__process_vector_block(&m_frame, vector, slot)) return make_anew();
    go_to_open_step();
}

void CsysDialog::take_object(SEL_selected_object_s object) {
    store_formulas();
    const int slot = ask_slot();
    // A plane step first turns the object into a plane. For other steps the library decides what
    // the object means for the slot.
    const bool taken = ask_step()->kind == CsysStep::plane
                           ? UI_XFORM_ProcessPlaneBlock(&m_frame, UI_XFORM__make_plane(&m_frame, object.tag, false),
                                                        slot, m_frame.options.method)
                           : UI_XFORM__process_selection(&m_frame, SEL_ask_current_selection_context(), &object, slot);
    if (!taken) return make_anew();
    // Recorded after acceptance, and as the object the user picked rather than the constraint made
    // from it, because drop_object() looks it up by this tag.
    m_picked[slot] = object.tag;
    go_to_open_step();
}

void CsysDialog::drop_object(tag_t object) {
    // Searches the picks, since a deselection names the picked object. One that fills no slot
    // gives the end index and is ignored. The entry itself is cleared by begin_step() once its
    // constraint is gone.
    const auto slot = std::ranges::find(m_picked, object) - m_picked.begin();
    if (slot < UI_XFORM_NUM_SLOTS) UI_XFORM__process_deselection(&m_frame, m_frame.constraint_objects[slot]);
}

void CsysDialog::clear_step() {
    // Inferred has no step of its own to clear, so it loses all its slots; other methods lose the
    // slot of the current step.
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot)
        if (is(UI_XFORM_METHOD_Inferred) || slot == ask_step()->slot) UI_XFORM__remove_constraint(&m_frame, slot);
    if (ask_step()->kind == CsysStep::csys) m_frame.reference_csys = NULL_TAG;
}

void CsysDialog::take_origin() {
    // Each text is evaluated as a length in the work part. The reference then carries the three
    // values to the displayed part, the reverse of what show_origin() does.
    const auto value = [this](int axis) { return evaluate(m_origin[axis], MEASURE_LENGTH, CONTEXT_ask_work_part()); };
    move_origin(ask_dynamic_reference()(Point3{value(0), value(1), value(2)}));
}

void CsysDialog::move_origin(const Point3& seen) {
    m_frame.placement_origin = seen;
    make_anew();
}

// ---- Keeping the frame in step ----
// The library makes scalars of the expressions. Those of Euler it doesn't compute again, so they are made anew.
void CsysDialog::store_formulas() {
    // Hands the fields to the frame as expressions. It has to run before the constraints are
    // evaluated, which is why make_anew() begins with it.
    const bool euler = is(UI_XFORM_METHOD_EulerTaitBryanAngles), offset = is(UI_XFORM_METHOD_OffsetCSYS);
    const auto store = [this](CsysFormula& field) {
        field.AskValue();  // says what is wrong with it
        // Where just the coordinates are wanted, no expression is stored for a field.
        return m_frame.options.associativity == UI_XFORM_coordinates_only ? NULL_TAG : field.store();
    };
    // Offsets from the WCS cannot be followed, so the offset and angle fields, 0 to 5, are reduced
    // to their values before they are stored below.
    if (!can_follow())
        for (int field = deltas; field < euler_angles; ++field) m_fields[field].keep_value();
    for (int axis = 0; axis < 3; ++axis) {
        // The frame has one set of angle fields, so it is pointed at the three that belong to the
        // present method. A method that uses neither set gets NULL_TAG for the expressions.
        CsysFormula& angle = m_fields[(euler ? euler_angles : angles) + axis];
        m_frame.angle_fields[axis] = &angle;
        m_frame.angle_expressions[axis] = euler || offset ? store(angle) : NULL_TAG;
        m_frame.delta_expressions[axis] =
            offset && !m_frame.offset_by_point ? store(m_fields[deltas + axis]) : NULL_TAG;
    }
    if (euler) m_frame.options.angle_scalars = {};
    // Has to follow the loop, which puts the expressions for the angles into the frame.
    if (offset) UI_XFORM__get_rotation_scalars(&m_frame);
}

// Builds the result from the fields and constraints as they are now. The old transform goes first,
// so if the constraints do not suffice none is left, and finish() can tell by that.
void CsysDialog::make_anew() {
    store_formulas();
    UI_XFORM__delete_xform(&m_frame);
    m_frame.creation_state = UI_XFORM__evaluate_block_constraints(&m_frame);
    if (m_frame.creation_state == State::complete) UI_XFORM__construct_xform_elem(&m_frame);
}

void CsysDialog::go_to_open_step() {
    // The list depends on the frame, so it is asked for anew before the search.
    m_steps = ask_csys_steps(m_frame);
    // A step without a slot of its own counts as open each time, because nothing in the frame
    // marks it as done.
    const auto open = std::ranges::find_if(m_steps, [&](const CsysStep& step) {
        return step.slot == CsysStep_no_slot || m_frame.constraint_types[step.slot] == Type::none;
    });
    // With slot 0 filled and slot 1 empty this moves to the step of slot 1. If no step is open the
    // present one stays, so the user can replace its pick.
    if (open != m_steps.end()) m_step = open - m_steps.begin();
    // The new list may be shorter than the old one, which would leave m_step past its end.
    if (!ask_step()) m_step = 0;
}

// In the displayed part; its scale is the work part's unit there.
Transform CsysDialog::ask_dynamic_reference() const {
    // Stays as constructed for Absolute. A selected coordinate system is tested last and so wins
    // over the WCS.
    Transform place;
    if (m_frame.dynamic_reference == UI_XFORM_FROM_WCS) place = {wcs.origin, wcs.axes};
    if (m_frame.reference_csys) place = UI_XFORM__ask_seen_place(m_frame.reference_csys);
    place.scale = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space).scale;
    return place;
}

// ---- OK and Apply ----
bool CsysDialog::finish() try {
    // Lets the dialog close without work. run() makes the same test and then restores the frame.
    if (is_as_loaded()) return true;
    make_anew();  // a field may have been typed into and not left
    // The constraints suffice, yet no transform could be made of them, so the dialog stays open.
    if (m_frame.creation_state == State::incomplete &&
        UI_XFORM__evaluate_block_constraints(&m_frame) == State::complete)
        return false;  // the library has told why
    if (!m_frame.xform) {
        go_to_open_step();
        mtErrorDialog(title, {"The coordinate system is not defined yet. Specify: " +
                              std::string(ask_step() ? ask_step()->name : "Type")});
        // finish() does not run inside act(), so it has to refresh the dialog itself after
        // changing the step.
        show();
        return false;
    }
    m_frame.csys_type = kinds[m_kind];
    UI_XFORM__process_okay_apply(&m_frame);
    if (!m_frame.xform) return false;
    if (m_edited) redefine_edited();
    // Raised inside the function's try block, so it ends in the handler below, as a message and an
    // open dialog.
    if (!m_frame.csys) ERROR_raise(SO_degenerate);
    // Done once the object exists: without its parameters it stays where it is and follows
    // nothing.
    if (!m_frame.associative) UI_XFORM__delete_parms(m_frame.csys);
    mtClearPromptArea();
    return true;
} catch (const QDS::Error::Exception& error) {
    // The frame may hold a half-made object at this point, so the edited one, or NULL_TAG, is put
    // back before the user tries again.
    m_frame.csys = m_edited;
    mtErrorDialog(title, {error.what()});
    return false;
}

// It keeps its tag, its name and all that hangs on it.
void CsysDialog::redefine_edited() {
    // The creation below replaces this value by the temporary object, so it is saved here and
    // restored afterwards.
    const tag_t last = m_frame.options.last_csys;
    // With the tag cleared the library makes a separate object, whose definition is then moved
    // into the edited one.
    m_frame.csys = NULL_TAG;
    UI_XFORM__create_csystem(&m_frame);
    const tag_t definition = std::exchange(m_frame.csys, m_edited);
    m_frame.options.last_csys = last;
    if (const int error = OrvaneOpen::SmartObject.ReplaceParameters.journalled(m_edited, definition)) {
        // On failure the temporary object would stay in the part, so it is removed before the
        // error goes to the handler in finish().
        SO_delete_if_unused(definition);
        ERROR_raise(error);
    }
}

void CsysDialog::keep() {
    UI_XFORM__release_objects(&m_frame);
    for (CsysFormula& field : m_fields) field.drop_if_unused();
    // The update covers what has happened since the change began. It comes before keep(), so that
    // a failed update raises while the change is not yet kept.
    ERROR_raise_if(UPDATE_do_update(m_change->mark()));
    m_change->keep();
}

bool CsysDialog::apply() {
    // For an untouched object there is nothing to apply, though finish() would report success.
    if (is_as_loaded() || !finish()) return false;
    keep();
    m_has_new_kind = false;
    // The applied result is kept already. With a new change, a later Cancel takes back just what
    // follows.
    m_change.emplace(title, UNDO_hidden);
    // An edited object is read again, so it counts as untouched once more; otherwise the same
    // method starts over for the next one.
    act([this] { m_edited ? load() : change_method(); });
    return true;
}

// ---- Showing ----
void CsysDialog::show() {
    // From here on the variables bound to items are derived from the frame, which has the final
    // say after each action.
    if (const UI_XFORM_reference_t* reference = ask_reference_choice(m_frame)) m_reference = *reference;
    m_will_follow = m_frame.associative && can_follow();
    show_origin();
    m_r_axis = m_frame.pqr_r_axis[m_frame.pqr_q_axis];
    MT_rows others{"X", "Y", "Z"}, steps;
    // Q cannot be R as well, so its name is taken out: with Q on Y, index 1, X and Z remain.
    others.erase(others.begin() + m_frame.pqr_q_axis);
    for (const CsysStep& step : m_steps) steps.push_back(step.name);
    // The rows are replaced before the values are shown, so that m_r_axis and m_step point to rows
    // that exist.
    mtChangeItemRows(m_frame.dialog, MT_find_item(m_frame.dialog, &m_r_axis), others);
    mtChangeItemRows(m_frame.dialog, MT_find_item(m_frame.dialog, &m_step), steps);
    MT_show_values(m_frame.dialog);

    // Handles belong to Dynamic alone. They are made once, then moved along, and dragging them
    // comes back through act() to make_anew().
    if (!is(UI_XFORM_METHOD_Dynamic))
        m_frame.positioning.reset();
    else if (m_frame.positioning)
        m_frame.positioning->UpdateHandles();
    else
        m_frame.positioning = UI_XFORM__create_positioning(&m_frame, [this] { act([this] { make_anew(); }); });
    // Precedes the drawing, and both rely on the handles being settled above, since draw_result()
    // leaves the axes to them.
    begin_step();
    draw_result();
}

// An axis that has no object to follow: the user gave numbers, or picked in another component and wants no link.
static bool is_fixed(tag_t axis) {
    return RM_ask_entity_type(axis) == RM_direction && SO_IsSoInternal(axis) && !SO_is_so(axis);
}

// In words. Inferred has no steps that could be named, only what was picked.
std::vector<std::string> CsysDialog::ask_given() const {
    std::vector<std::string> given;
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot) {
        const auto step = std::ranges::find(m_steps, slot, &CsysStep::slot);
        if (!m_frame.constraint_objects[slot]) continue;
        // An object made in a further dialog has no name the user knows, so it is described by how
        // it came about.
        if (is(UI_XFORM_METHOD_Inferred))
            given.push_back(is_seen(slot) ? OM_ask_user_name(m_picked[slot]) : "one by a dialog");
        else if (step != m_steps.end())
            given.push_back(std::string(step->name) + (is_fixed(m_frame.constraint_objects[slot]) ? " (fixed)" : ""));
    }
    return given;
}

void CsysDialog::show_origin() {
    // The inverse of the reference gives the numbers that take_origin() would read back: with an
    // unturned reference at (10, 0, 0) and scale 1, a place at (12, 5, 0) shows as 2, 5, 0.
    const Point3 origin = ask_dynamic_reference().inverse()(m_frame.placement_origin);
    std::ranges::transform(std::array{origin.x, origin.y, origin.z}, m_origin,
                           [](double value) { return write_formula(value, MEASURE_LENGTH, CONTEXT_ask_work_part()); });
    for (FormulaField& field : m_origin_fields) field.show(m_frame.dialog);
}

void CsysDialog::begin_step() {
    const CsysStep* step = ask_step();
    const bool inferred = is(UI_XFORM_METHOD_Inferred);
    std::vector<tag_t> picked;
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot) {
        // Catches up with constraints that were removed or dropped, so that the list below has no
        // object that is no longer used.
        if (!m_frame.constraint_objects[slot]) m_picked[slot] = NULL_TAG;
        const bool is_end =
            m_frame.constraint_types[slot] == Type::point && RM_ask_entity_type(m_picked[slot]) != RM_point;
        if (is_end) continue;  // of an edge, which can be picked again for its other end
        // Inferred shows what it was given as selected; other methods show just the pick of the
        // current step, so a pick for another step is not taken for a deselection.
        if (is_seen(slot) && (inferred || (step && slot == step->slot))) picked.push_back(m_picked[slot]);
    }
    if (step)
        m_picker.begin(m_frame.dialog, *step, step->prompt ? step->prompt : step->name, picked);
    else
        m_picker.end();

    // What the library asks for next may be the part of a step that has been done.
    const bool is_made = m_frame.creation_state == State::created;
    const bool is_only_one = step && (step->kind == CsysStep::object || step->kind == CsysStep::csys);
    // The library's text is used when the result is made, or when the step is a single pick and
    // the text must therefore be about it. Otherwise it could describe something other than the
    // chosen step.
    if (!m_frame.prompt.empty() && (is_made || is_only_one))
        mtPromptArea(m_frame.prompt);
    else if (is_only_one || (step && step->kind == CsysStep::plane))
        mtPromptArea(step->prompt ? step->prompt : qdUIbuildCue(m_frame.options.cue, step->name));
}

// As all else that the user sees: in the space and unit of the displayed part, also when he works in a component.
Transform CsysDialog::ask_seen_result() const {
    // Needs a transform, so draw_result() tests is_defined() before it calls this.
    return PX_ask_seen_transform(m_frame.xform)(XFORM_ask_value(m_frame.xform));
}

static std::string write_place(const Point3& origin) {
    using namespace QDS::Part::Unit;
    const tag_t part = CONTEXT_ask_root_part();
    // Lengths are converted to the unit in which the user types them, not left in the unit the
    // part is stored in.
    const auto typed = [part](double length) { return ToEntryUnit(part, MEASURE_LENGTH, length); };
    const std::string place = UI_write_point({typed(origin.x), typed(origin.y), typed(origin.z)});
    const TypeRef unit = GetDefaultType(part, MEASURE_LENGTH);
    // The symbol is added where a bare number could mislead: if the unit is an unusual one or the
    // part prefers another.
    return IsUsualType(unit) && !PrefersAnotherType(part, MEASURE_LENGTH) ? place
                                                                          : place + " " + GetLocalizedSymbol(unit);
}

std::string CsysDialog::describe_result() const {
    const Transform seen = ask_seen_result();
    // Adding the axis to the zero point turns it into the type that the writer takes. Z is not
    // written, as it follows from X and Y.
    const auto write = [](const Vector3& axis) { return UI_write_point(Point3() + axis); };
    return "At " + write_place(seen.origin) + ", X " + write(seen.axes.x) + ", Y " + write(seen.axes.y);
}

void CsysDialog::draw_result() {
    constexpr double inches_on_screen = 0.75;
    // Comes before the return, so that the old axes also vanish when there is no result any more.
    DSS_TEMP_delete_by_label(m_drawn);
    if (!is_defined() || m_frame.positioning) return;  // whose handles show the axes

    const Transform seen = ask_seen_result();
    // Converts the length on the screen into one in the model for the present view, so the axes
    // look equally long in small and large parts.
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), inches_on_screen);
    // Puts what is drawn below under the dialog's own label, by which the next call and the
    // destructor delete it.
    const DSS_TEMP_label label(m_drawn);
    for (const auto& [name, axis] : {std::pair{"X", seen.axes.x}, {"Y", seen.axes.y}, {"Z", seen.axes.z}}) {
        DSS_TEMP_display_cone_head(seen.origin, length * axis, {});
        DSS_TEMP_display_text(name, seen.origin + length * axis);
    }
}

int run_dialog(const UIFW_start_s& start) {
    if (!has_open_part(CONTEXT_ask_work_part(), title)) return MT_CANCEL;
    // Declared before the dialog object, so it is in place while the dialog runs and is released
    // after it.
    const DialogLinks links;
    // The start data has an untyped pointer, so whoever starts this command has to pass a
    // UI_XFORM_frame_s there.
    return CsysDialog(*static_cast<UI_XFORM_frame_s*>(start.object), start.scope).run();
}

// The comma expression makes the registration part of a constant's initialization, so it happens
// before the program uses the dialog. The value itself is not needed.
[[maybe_unused]] const bool registered = (UIFW_register_command(UI_XFORM_dialog_command, run_dialog), true);
const SessionStep step{{.name = "coordinate-system constructor", .start = UI_XFORM_init_module}};

}  // namespace
