// The dialog "Point", which the library's point constructor starts: its items, and when each shows.
#include <deque>

#include "application/console/object_names.h"
#include "application/links/dialog_links.h"
#include "application/point/constructed.h"
#include "application/point/formula_field.h"
#include "application/point/frame_texts.h"
#include "application/point/point_definition.h"
#include "application/start.h"
#include "corebase/raise_if.h"
#include "modelstore/update.h"
#include "qdutilsint/point/creators.h"
#include "spacework/so_values.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"

namespace {

// Binds the dialog's items directly to the frame's fields and sends what the user does to m_point.
// An item writes its value first, then its callback runs a method of PointDefinition through act,
// and refresh shows what has become of it. Callbacks and conditions capture this, so the object
// must live until run returns.
class PointDialog {
public:
    PointDialog(UI_POINT_frame_s& frame, int scope);
    int run();

private:
    using Action = void (PointDefinition::*)();

    void add_method();
    void add_parameters();
    void add_coordinates();
    void add_offset();
    void add_options();
    void add(MT_item_s item) { m_items.push_back(std::move(item)); }
    using AskPart = std::function<tag_t()>;  // in whose unit a field's numbers are typed
    void add_field(const char* label, std::string& text, KQ_UNIT_MEASURE_TYPE_e measure, Action action,
                   const MT_shown_if& shown_if = {}, const AskPart& ask_part = CONTEXT_ask_work_part);
    MT_on on(int reason, Action action);
    MT_shown_if with(UI_POINT_base_method_t method);
    MT_shown_if with(UI_POINT_offset_method_t method);
    void act(const std::function<void()>& action);
    void refresh();
    void finish();

    UI_POINT_frame_s& m_frame;
    const AskPart m_ask_reference_part = [this] { return UI_POINT__ask_reference_part(&m_frame); };
    PointDefinition m_point;
    MT_items m_items;
    // A deque, because adding a field at its end leaves the earlier ones at their addresses, where
    // a vector could move them.
    std::deque<FormulaField> m_fields;
    std::string m_expression;
    // The toggle writes here and refresh sets it anew, so it falls back when the point can't
    // follow.
    bool m_will_follow = false;  // as far as the point so far can
    bool m_links = SEL__ask_associative_interpart_toggle();
};

PointDialog::PointDialog(UI_POINT_frame_s& frame, int scope) : m_frame(frame), m_point(frame, scope) {
    m_point.on_change = [this] { refresh(); };
    // Asked from m_point and not from the frame, as its constructor may have replaced a method
    // that the menu lacks.
    frame.menu_option = UI_POINT_ask_index_of_method(&frame, m_point.method());
    if (frame.point_exp) m_expression = OM_ask_user_name(frame.point_exp);
    add_method();
    add_parameters();
    add_coordinates();
    add_offset();
    add_options();
}

// ---- The items ----
void PointDialog::add_method() {
    // The menu has only changed its row number by now; UI_POINT_ask_method turns that into the
    // method.
    const auto choose = [this](auto*, auto*) { act([this] { m_point.choose_method(UI_POINT_ask_method(&m_frame)); }); };
    MT_item_s menu{MT_OPTION_MENU, "Type", &m_frame.menu_option, m_frame.menu_labels, MT_on(MT_CHANGED, choose)};
    menu.row_bitmaps = m_frame.menu_bitmaps;
    // Where an object is required, a free cursor position can't do, so its row is greyed out.
    if (m_frame.object_required) menu.insensitive_rows = {UI_POINT_ask_index_of_method(&m_frame, UI_POINT_CURSOR_PT)};
    add(menu);
    add({MT_SELECTION, "", &m_point.selection()});
    add({MT_LABEL, MT_text_of([this] { return "From " + list_names(m_point.parents()); }),
         MT_shown_if([this] { return !m_point.parents().empty(); })});
}

void PointDialog::add_parameters() {
    constexpr Action take = &PointDefinition::take_parameters;
    // The condition is asked long after this function has returned, so by_length is captured by
    // value.
    const auto on_curve = [this](bool by_length) {
        return MT_shown_if([=, this] {
            return m_point.method() == UI_POINT_ON_CURVE_PT && (m_frame.parm_mode == UI_POINT_ARC_LENGTH) == by_length;
        });
    };
    // Angle, both curve fields, U Parameter and % Location share parm_text. That works because
    // their conditions exclude each other: at most one of them shows, and it reads the text with
    // its own measure.
    add_field("Angle", m_frame.parm_text, MEASURE_ANGLE, take, with(UI_POINT_ANGLE_PT));
    add({MT_OPTION_MENU, "Location", &m_frame.parm_mode, MT_rows{"Arc Length", "% Arc Length", "% Parameter"},
         on(MT_CHANGED, &PointDefinition::take_parm_mode), with(UI_POINT_ON_CURVE_PT)});
    add_field("Curve Length", m_frame.parm_text, MEASURE_LENGTH, take, on_curve(true));
    add_field("Curve Percentage", m_frame.parm_text, MEASURE_UNITLESS, take, on_curve(false));
    add_field("U Parameter", m_frame.parm_text, MEASURE_UNITLESS, take, with(UI_POINT_ON_SURFACE_PT));
    add_field("V Parameter", m_frame.v_text, MEASURE_UNITLESS, take, with(UI_POINT_ON_SURFACE_PT));
    add_field("% Location", m_frame.parm_text, MEASURE_UNITLESS, take, with(UI_POINT_BETWEEN_PT));
    // The name is taken when the user confirms it, not at each letter, since an unknown name
    // discards the point so far.
    const auto take_name = [this](auto*, auto*) { act([this] { m_point.take_expression(m_expression); }); };
    add({MT_TEXT, "Expression", &m_expression, MT_on(MT_ACTIVATED, take_name), with(UI_POINT_EXPRESSION_PT)});
}

void PointDialog::add_coordinates() {
    MT_rows references{"WCS", "Absolute - Work Part", "Absolute - Displayed Part"};
    // The row number is the value of coord_reference, so the optional row stands last and doesn't
    // shift the others. It is also there if the frame already uses that reference, which would
    // otherwise have no row.
    if (m_frame.map_view || m_frame.coord_reference == UI_POINT_IN_MAP_VIEW) references.push_back("Drafting View");
    add({MT_OPTION_MENU, "Reference", &m_frame.coord_reference, references,
         on(MT_CHANGED, &PointDefinition::take_reference),
         MT_shown_if([this] { return m_point.method() != UI_POINT_OFFSET_CSYS_PT; })});
    std::string* text = m_frame.coord_texts;
    // The pointer runs along with the labels, so X, Y and Z get the texts 0, 1 and 2. They have no
    // condition and show with every method, as they also tell where a picked point lies.
    for (const char* label : {"X", "Y", "Z"})
        add_field(label, *text++, MEASURE_LENGTH, &PointDefinition::take_coordinates, {}, m_ask_reference_part);
}

void PointDialog::add_offset() {
    const MT_shown_if along_vector = with(UI_POINT_VECTOR_OFFSET), along_curve = with(UI_POINT_CURVE_OFFSET);
    const MT_on ask_for_guide = on(MT_ACTIVATED, &PointDefinition::ask_for_guide);
    const auto describe_guide = [this] {
        const std::vector<tag_t> guides = m_point.guides();
        // The label shows whenever there is a guide, but an internal one may stand on nothing that
        // has a name. It is then called a fixed vector.
        return "Along " + (guides.empty() ? "a fixed vector" : list_names(guides));
    };
    add({MT_OPTION_MENU, "Offset", &m_frame.offset_method,
         MT_rows{"None", "Rectangular", "Cylindrical", "Spherical", "Along Vector", "Along Curve"},
         on(MT_CHANGED, &PointDefinition::take_offset_method)});
    add({MT_BUTTON, "Select Vector", ask_for_guide, along_vector});
    add({MT_BUTTON, "Vector Dialog", on(MT_ACTIVATED, &PointDefinition::construct_guide), along_vector});
    add({MT_BUTTON, "Select Curve", ask_for_guide, along_curve});
    add({MT_LABEL, MT_text_of(describe_guide), MT_shown_if([this] { return m_frame.offset_guide != NULL_TAG; })});
    add({MT_OPTION_MENU, "Measured As", &m_frame.curve_offset_kind, MT_rows{"Arc Length", "Percentage"},
         on(MT_CHANGED, &PointDefinition::take_curve_offset_kind), along_curve});

    const auto measured_as = [this](UI_POINT_curve_offset_t kind) {
        return MT_shown_if(
            [=, this] { return m_frame.offset_method == UI_POINT_CURVE_OFFSET && m_frame.curve_offset_kind == kind; });
    };
    const MT_shown_if rectangular = with(UI_POINT_RECTANGULAR_OFFSET), cylindrical = with(UI_POINT_CYLINDRICAL_OFFSET),
                      spherical = with(UI_POINT_SPHERICAL_OFFSET);
    // In the order of the frame's offset_fields, because the loop below pairs the two by position.
    // Fields with the same label, such as the two for Radius, still have a text each.
    const std::pair<const char*, MT_shown_if> fields[UI_POINT_NUM_OFFSET_FIELDS] = {
        {"Delta X", rectangular},
        {"Delta Y", rectangular},
        {"Delta Z", rectangular},
        {"Radius", cylindrical},
        {"Offset Angle", cylindrical},
        {"Delta Z", cylindrical},
        {"Radius", spherical},
        {"Angle 1", spherical},
        {"Angle 2", spherical},
        {"Distance", along_vector},
        {"Arc Length", measured_as(UI_POINT_OFFSET_BY_LENGTH)},
        {"Percentage", measured_as(UI_POINT_OFFSET_BY_PERCENT)}};
    UI_POINT_offset_field_s* field = m_frame.offset_fields;
    for (const auto& [label, shown_if] : fields) {
        // Typing an arc length has its own method, since until then an offset along a curve takes
        // the whole of it. The other eleven fields share take_offset.
        const bool is_length = field == &m_frame.offset_fields[UI_POINT_ARC_LENGTH_FIELD];
        // The nine fields before Distance are typed in the unit of the reference part, which
        // changes with the Reference menu. Distance and the two along a curve use the work part.
        add_field(label, field->text, field->measure,
                  is_length ? &PointDefinition::take_curve_length : &PointDefinition::take_offset, shown_if,
                  field < &m_frame.offset_fields[UI_POINT_DISTANCE_FIELD] ? m_ask_reference_part
                                                                          : AskPart(CONTEXT_ask_work_part));
        ++field;
    }
}

void PointDialog::add_options() {
    // This doesn't go through act: it sets only the session's toggle, and the point so far is
    // neither made anew nor redrawn.
    const auto turn_links = [this](auto*, auto*) { SEL_set_associative_interpart_toggle(m_links); };
    const auto choose = [this](auto*, auto*) { act([this] { m_point.take_associative(m_will_follow); }); };
    add({MT_TOGGLE, "Associative", &m_will_follow, MT_on(MT_CHANGED, choose),
         MT_enabled_if([this] { return m_point.can_follow(); }),
         MT_shown_if([this] { return m_frame.show_options && !UI_POINT_requires_associative(m_frame.point_type); })});
    add({MT_TOGGLE, "Create Interpart Link", &m_links, MT_on(MT_CHANGED, turn_links), MT_shown_if([this] {
             return m_frame.interpart_mode == UI_POINT_INTERPART_BY_TOGGLE && CONTEXT_ask_in_context();
         })});
}

void PointDialog::add_field(const char* label, std::string& text, KQ_UNIT_MEASURE_TYPE_e measure, Action action,
                            const MT_shown_if& shown_if, const AskPart& ask_part) {
    // The outer callback copies the action because it runs later; the inner one may use references
    // because act runs it at once. The item must be added before its condition is set, which goes
    // to the last item.
    add(m_fields.emplace_back(text, measure, ask_part).item(label, [=, this] { act([&] { (m_point.*action)(); }); }));
    m_items.back().shown_if = shown_if;
}
MT_on PointDialog::on(int reason, Action action) {
    return {reason, [=, this](auto*, auto*) { act([&] { (m_point.*action)(); }); }};
}
MT_shown_if PointDialog::with(UI_POINT_base_method_t method) {
    // Asks m_point and not the frame, whose method the library's steps may change while the user's
    // choice stays.
    return {[=, this] { return m_point.method() == method; }};
}
MT_shown_if PointDialog::with(UI_POINT_offset_method_t method) {
    return {[=, this] { return m_frame.offset_method == method; }};
}

// ---- Running ----
void PointDialog::act(const std::function<void()>& action) {
    // The edited point may have been deleted since the last action, so this comes before anything
    // that would use it.
    m_point.leave_deleted_point();
    tell_failure("Point", action);
    // Also after a failure, since the action may have dropped the old point before it was refused,
    // and the dialog has to show that.
    refresh();
}

void PointDialog::refresh() {
    // Set before MT_show_values, which brings the bound variables into the dialog. The marker
    // comes last, for the point that the fields now describe.
    m_will_follow = !m_frame.will_be_fixed && m_point.can_follow();
    MT_show_values(m_frame.dialog_data);
    for (FormulaField& field : m_fields) field.show(m_frame.dialog_data);
    m_point.draw();
}

// A text that was refused stays in its field, and the point so far is still the one from before it.
void PointDialog::finish() {
    for (const FormulaField& field : m_fields) field.check(m_frame.dialog_data);
    m_point.finish();
}

int PointDialog::run() {
    const auto start = [this](DLG_cb_data_s* dialog, auto*) { act([&] { m_point.start(dialog); }); };
    // The outcome goes back to the dialog as the answer to OK. There is no act around it:
    // PointDefinition::finish looks for a deleted point itself.
    const auto ok = [this](auto*, auto*) { return tell_failure("Point", [this] { finish(); }); };
    m_items.insert(m_items.end(), {{MT_START_CB, start}, {MT_OK_CB, ok}});
    if (m_frame.from_wrapper)  // the older commands ask step by step, and so can go back
        m_items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, true, false, true, true)});
    return mtDialogExtended("", "Point", m_items);
}

// Whatever was made or changed on the way goes again unless the user says OK.
int run_dialog(const UIFW_start_s& start) {
    auto& frame = *static_cast<UI_POINT_frame_s*>(start.object);
    if (!has_open_part(frame.part, "Point")) return MT_CANCEL;
    // Remembered before the dialog replaces the tag by those of its trial points.
    const tag_t loaded = frame.pt_tag;
    int response = MT_CANCEL;
    {
        // The blocks set the order of the ends: first the dialog with its graphics and selection,
        // then the links, and the undo change last, so that it covers what the others do.
        UNDO_change change("Point", UNDO_hidden);
        {
            DialogLinks links;
            // The PointDialog is a temporary and is gone at the end of this line, so
            // frame.selection is null again before the links are dealt with.
            response = PointDialog(frame, start.scope).run();
            links.keep_link_of(frame.pt_tag);
        }
        // Without this call the change takes everything back when its block ends.
        if (response == MT_OK) change.keep();
    }
    mtClearPromptArea();
    if (response == MT_OK) return response;
    // After a cancel these tags may name objects that no longer exist, so they are cleared before
    // the frame is used again.
    frame.picked_object = frame.offset_base = frame.result_tag = NULL_TAG;
    // Of the point that the frame came with, only an internal one is put back; for others the
    // frame names none.
    frame.pt_tag = loaded && SO_IsSoInternal(loaded) ? loaded : NULL_TAG;
    POINT_delete_old_point(&frame);
    // Carries out pending deletions before returning, and raises an error if that fails.
    ERROR_raise_if(UPDATE_do_delete_no_update());
    return response;
}

// The comma gives the variable a value, so that the command is registered during static
// initialization, without anybody calling for it.
[[maybe_unused]] const bool registered = (UIFW_register_command(UI_POINT_dialog_command, run_dialog), true);
const SessionStep step{{.name = "point constructor", .start = UI_POINT_init_module}};

}  // namespace
