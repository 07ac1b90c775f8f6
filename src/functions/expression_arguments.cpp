// "Function Arguments" for an expression: a control that suits each argument, and the call with its value as it grows.
#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "corebase/trim.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/value_formulas.h"
#include "qdutilsint/point/ui_point.h"
#include "spacework/so.h"
#include "spacework/so_values.h"
#include "src/functions/argument_dialog.h"
#include "src/functions/picked_arguments.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/gestures/git.h"

using QDS::Formula;

// ---- The value of the call ----
static bool reads_file(const std::string& call) {  // which is too slow for each keystroke
    static constexpr std::string_view readers[] = {"qd_cell_read",       "qd_excel_read",  "qd_cell_vlookup",
                                                   "qd_cell_hlookup",    "qd_read_list",   "qd_list_hlookup",
                                                   "qd_read_fixed_list", "qd_list_vlookup"};
    return std::ranges::any_of(readers, [&](auto name) { return STR_ncompare_i(call, name, name.size()) == 0; });
}

static std::string evaluate(const std::string& call, const std::string& return_type) {  // empty: it has no value
    if (reads_file(call)) return "";
    const Formula::Value value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), call);
    if (std::holds_alternative<Formula::Error>(value)) return "";
    if (STR_compare_i(return_type, "Number") != 0) return Formula::to_text(value);
    const auto* number = std::get_if<Formula::Number>(&value);
    return number ? EXP_format_value(number->value) : "";
}

// ---- Points ----
static std::string write_point(const QDS::Math::Point3& place) {
    const auto write = [unit = GetSymbol(FUNC_ask_unit_of_points())](double coordinate) {
        constexpr double finest = 1e-9;  // what is less comes from calculating
        const double rounded = std::round(coordinate / finest) * finest + 0.0;
        return QDS::UString::format("%.12g[%s]", rounded, unit).to_locale();
    };
    return "Point(" + write(place.x) + "," + write(place.y) + "," + write(place.z) + ")";
}

namespace {

class ExpressionArguments final : public FUNC_argument_dialog {
public:
    explicit ExpressionArguments(DLOG_func_call_t* call);
    static inline MT_remembered<bool> add_quotes{true};
    static inline bool options_shown = false;  // as the user has left them

private:
    void add_items() override;
    void add_headings(int argument);
    int add_control(int argument);
    void add_options();
    void start() override;
    bool adds_quotes() const override { return add_quotes; }
    void take_value(int argument, const std::string& value) override;
    void finish_input() override { end_picking(); }

    void typed(int argument);
    void show_options();
    void show_result();

    void act(int argument);
    void start_picking(int argument);
    void start_next_picking(int after);
    void picked();
    void point_given(tag_t point);
    void end_picking();
    void switch_off();
    void set_toggle(int argument, bool on);

    std::vector<int> m_controls;  // the item of each argument
    int m_options_item = 0, m_call_item = 0, m_value_item = 0;
    std::vector<int> m_optional_items;

    std::optional<int> m_picking;  // the argument that the selection belongs to
    QDUI_selection_s m_selection;
    std::unique_ptr<UI_POINT_frame_s, decltype(&UI_POINT_free)> m_point{nullptr, UI_POINT_free};
};

ExpressionArguments::ExpressionArguments(DLOG_func_call_t* call) : FUNC_argument_dialog(call) {
    DLOG_set_reference_dialog(DLOG_arguments_dialog);
    GIT_init_context(&m_selection, this);
    m_selection.callback = [this](auto*, auto*) { picked(); };

    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.allow_nested_constructor = true;  // else the toolbar's button would end this dialog
    UI_POINT_frame_s* frame = nullptr;
    UI_POINT_show_toolbar(0, nullptr, &options, &frame);
    m_point.reset(frame);
    UI_POINT_set_point_type(frame, UI_POINT_ASSOCIATIVE_WANTED);
    UI_POINT_set_client_data(frame, this);
    UI_POINT_set_method(frame, UI_POINT_INFERRED_PT);
}

// ---- Items ----
void ExpressionArguments::add_items() {
    const KBL_function_info_s& function = m_call.function;
    m_items = {
        {MT_LABEL, function.name, MT_attribute(MT_BESIDE, true)},
        {MT_LABEL, "Construct call for: "},
        {MT_FRAME},
        {MT_LABEL, function.brief.empty() ? "No description available" : std::string(STR_trim(function.description))},
        {MT_FRAME_END}};
    if (std::ranges::any_of(m_call.arguments, [](auto& each) { return each.control == FUNCPARM_SELECT; }))
        add({MT_SELECTION, "", &m_selection});
    for (int i = 0; i < count(); ++i) {
        add_headings(i);
        add_unit_label(i);
        m_controls.push_back(add_control(i));
    }
    add_options();
    add({MT_DESTROY_CB, [this](auto*, auto*) {
             UI_POINT_deactivate_selection(m_point.get());
             SEL_free_list(&m_selection.selected);
         }});
}

void ExpressionArguments::add_headings(int argument) {
    const bool required = at(argument).kind == KBL_required;
    if (argument == 0) {
        add({MT_LABEL, required ? "Required" : "Optional"});
        add_file_system();
    } else if (!required && at(argument - 1).kind == KBL_required) {
        add({MT_SEPARATOR});
        add({MT_LABEL, "Optional"});
    }
}

int ExpressionArguments::add_control(int argument) {
    FUNC_argument_s& given = at(argument);
    const std::string label = given.description.empty() ? given.type : given.description;
    if (given.control == FUNCPARM_TEXT || given.control == FUNCPARM_NONE) {
        const auto read = [this, argument](auto*, auto*) { typed(argument); };
        return add_field(argument, label,
                         {MT_on(MT_ENTERED, [this](auto*, auto*) { end_picking(); }), MT_on(MT_CHANGED, read),
                          MT_on(MT_ACTIVATED, read), MT_on(MT_LEFT, read)});
    }
    const auto used = [this, argument](auto*, auto*) { act(argument); };
    const bool is_toggle = given.control == FUNCPARM_SELECT || given.control == FUNCPARM_BOOLEAN;
    MT_item_s control = is_toggle ? MT_item_s{MT_TOGGLE, label, &given.toggle, MT_on(MT_CHANGED, used)}
                                  : MT_item_s{MT_BUTTON, label, MT_on(MT_ACTIVATED, used)};
    if (given.control == FUNCPARM_BOOLEAN) return add(control);
    control.bitmap = FUNC_ask_type(row_of(argument)).image;
    control.tooltip = FUNC_ask_control_label(row_of(argument), false);
    return add(control);
}

void ExpressionArguments::add_options() {
    const auto add_framed = [this](const std::string& title) {
        m_optional_items.insert(m_optional_items.end(),
                                {add({MT_LABEL, title}), add({MT_FRAME}), add({MT_LABEL}), add({MT_FRAME_END})});
        return m_optional_items.back() - 1;
    };
    const auto switched = [this](auto*, auto*) {
        options_shown = !options_shown;
        show_options();
    };
    add({MT_SEPARATOR});
    m_options_item = add({MT_BUTTON, "", MT_on(MT_ACTIVATED, switched)});
    m_call_item = add_framed("Resulting Function Call");
    m_value_item = add_framed(QDS::System::L10N::Localize("dlog_funcparm", "ResultingFuncValueTitle",
                                                          "Resulting Function Value", "Dlog_funcparm->CreateDialg")
                                  .to_locale());
    m_optional_items.push_back(add({MT_TOGGLE, "Add Quotes to String Arguments", &add_quotes.value, add_quotes.note(),
                                    MT_on(MT_CHANGED, [this](auto*, auto*) { show_result(); })}));
}

void ExpressionArguments::show_options() {
    mtChangeItemLabel(m_dialog, m_options_item, options_shown ? "Less Options" : "More Options");
    MT_change_pixmap(m_dialog, m_options_item, options_shown ? "options_less_small" : "options_more_small");
    for (const int item : m_optional_items) mtChangeItemVisibility(m_dialog, item, options_shown);
}

// ---- Values ----
void ExpressionArguments::start() {
    for (int i = 0; i < count(); ++i) {
        FUNC_argument_s& argument = at(i);
        argument.value = ask_first_value(i);
        if (argument.control == FUNCPARM_BOOLEAN) {
            if (argument.value.empty()) argument.set("False");
            set_toggle(i, STR_compare_i(argument.value, "True") == 0);
        } else if (argument.control == FUNCPARM_SELECT) {
            argument.objects = FUNC_read_objects(argument.value);
        } else if (argument.control == FUNCPARM_TEXT || argument.control == FUNCPARM_NONE) {
            const std::string bare = DLOG_FUNCBLD__unquote_string(argument.value);
            const bool gets_quotes_back =
                add_quotes && argument.is("String") && DLOG_FUNCBLD__quote_string(bare, false) == argument.value;
            set_field(i, gets_quotes_back ? bare : argument.value);
        }
    }
    show_options();
    start_next_picking(-1);
    show_result();
}

void ExpressionArguments::take_value(int argument, const std::string& value) {
    at(argument).set(value);
    show_result();
}

void ExpressionArguments::typed(int argument) {
    if (const std::string text = ask_field(argument).shown; text != at(argument).value) take_value(argument, text);
}

void ExpressionArguments::show_result() {
    const std::string call = DLOG_FUNCBLD__compose_call(m_call, true, add_quotes);
    const std::string value = evaluate(call, m_call.function.return_type);
    mtChangeItemLabel(m_dialog, m_call_item, call);
    mtChangeItemLabel(m_dialog, m_value_item, value.empty() ? "???" : value);
}

void ExpressionArguments::act(int argument) {
    const FUNC_argument_s& used = at(argument);
    if (used.control == FUNCPARM_BOOLEAN) return take_value(argument, used.toggle ? "True" : "False");
    if (used.is_file()) return browse(argument);
    if (used.control == FUNCPARM_SELECT) return used.toggle ? start_picking(argument) : switch_off();
    end_picking();
    construct_frame(argument);
    start_next_picking(argument);
}

// ---- Picking ----
void ExpressionArguments::set_toggle(int argument, bool on) { mtSetItemValue(m_dialog, m_controls[argument], &on); }

void ExpressionArguments::start_picking(int argument) {
    end_picking();
    m_picking = argument;
    set_toggle(argument, true);
    if (row_of(argument) == FUNC_point_row) {
        UI_POINT_set_reset_frame(m_point.get(), false);
        UI_POINT_ask_options_ptr(m_point.get())->point =
            FUNC_read_point(at(argument).value).value_or(QDS::Math::Point3{});
        const auto given = [](void* self, tag_t point) { static_cast<ExpressionArguments*>(self)->point_given(point); };
        UI_POINT_activate_selection(m_dialog, m_point.get(), "Select a point", given);
        return;
    }
    m_selection.selected = std::exchange(at(argument).objects, {});
    SEL_highlight_list(&m_selection.selected);
    GIT_set_gesture_mask(&m_selection, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION | GIT_GCB_ALL_DESELECTION);
    FUNC_set_filter(&m_selection, at(argument).selectable);
}

void ExpressionArguments::start_next_picking(int after) {
    for (int next = after + 1; next < count(); ++next) {
        if (at(next).control == FUNCPARM_SELECT) return start_picking(next);
        if (at(next).control == FUNCPARM_FRAME) return act(next);
    }
}

void ExpressionArguments::picked() {
    if (!m_picking || at(*m_picking).is("List")) return;
    if (m_selection.selected.size() > 1) {
        const tag_t former = m_selection.selected.front().tag;
        DSS_HILT_unhighlight_object(former);
        m_selection.selected.remove(former);
    }
    const int argument = *m_picking;
    end_picking();
    start_next_picking(argument);
}

void ExpressionArguments::point_given(tag_t point) {
    const int argument = m_picking.value();
    const QDS::Math::Point3 place = point ? ES_ask_coordinates_of_point(point) : m_point->point;
    take_value(argument, write_point(place));
    end_picking();
    if (point) SO_delete_if_unused(point);
    start_next_picking(argument);
}

void ExpressionArguments::end_picking() {
    if (!m_picking) return;
    FUNC_argument_s& argument = at(*m_picking);
    SEL_unhighlight_list(&m_selection.selected);
    argument.objects = std::exchange(m_selection.selected, {});
    if (const std::string value = FUNC_write_objects(argument); value != argument.value) argument.set(value);
    switch_off();
    m_picking.reset();
    show_result();
}

// What has been picked stays in the selection, until the picking is ended.
void ExpressionArguments::switch_off() {
    GIT_set_gesture_mask(&m_selection, 0);
    UI_POINT_deactivate_selection(m_point.get());
    if (m_picking) set_toggle(*m_picking, false);
}

}  // namespace

int FUNC_ask_expression_arguments(DLOG_func_call_t* call) {
    const int response = ExpressionArguments(call).run();
    if (response == MT_OK) FUNC_complete_values(call, ExpressionArguments::add_quotes);
    return response;
}
