// "Insert Function": the dialog in which a function is found, and the way from there to its arguments and back.
#include <algorithm>
#include <memory>

#include "corebase/error.h"
#include "corebase/trim.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/function_builder.h"
#include "qdutilsint/help/help.h"
#include "src/functions/call.h"
#include "src/functions/categories.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/trees/easytl_app.h"

using QDS::UString;

namespace {

constexpr int double_clicked = 4;  // a response
constexpr int name_width = 200, return_width = 80;

class Builder {
public:
    Builder(bool for_rules, DLOG_func_interface_t* data, const std::string& instance_class)
        : m_for_rules(for_rules),
          m_data(data),
          m_formula(data->text ? data->text->to_locale() : ""),
          m_categories(for_rules, m_formula, instance_class) {}
    void run();

private:
    bool recognise_call();
    int ask_arguments();

    int choose();
    MT_items make_items();
    void start(DLG_cb_data_s* dialog);
    void choose_category();
    void find();
    void show(FUNC_place_s place);
    void fill_list();
    void show_function(const std::string& name);
    void enable_confirming(bool on);
    void row_selected();
    bool choose_row(int id);
    std::string ask_tooltip(int id) const;
    void offer_related();
    void remember_place() const;

    const DLOG_func_category_t& category() const { return m_categories.all().at(m_place.category); }
    // The rows count from 1.
    const std::string& function_of_row(int id) const { return category().functions.at(id - 1); }

    struct Shown {  // by name, since the next run may have other categories
        std::string category, function;
    };
    static inline Shown shown_last;

    const bool m_for_rules;
    DLOG_func_interface_t* const m_data;
    const std::string m_formula;
    FUNC_categories m_categories;
    FUNC_place_s m_place{FUNC_categories::recent, ""};
    std::string m_held_arguments;  // of the call that is edited

    std::string m_keywords;
    std::optional<KBL_function_info_s> m_described;  // in the dialog
    DLG_cb_data_s* m_dialog = nullptr;
    QDS::EASYTL_app* m_list = nullptr;
    int m_mark = 0, m_undo_callback = 0;
};

// ---- The run ----
void Builder::run() {
    bool chosen = recognise_call();
    while (true) {
        const int response = std::exchange(chosen, false) ? MT_OK : choose();
        m_data->sel_start = m_data->sel_end = 0;
        if (response == MT_CANCEL || response == MT_BACK) break;
        if (!ERROR_check(response == MT_OK || response == double_clicked, FUNC_source, "FALSE")) continue;
        if (ask_arguments() != MT_BACK) break;
        m_keywords.clear();
    }
    m_categories.store_recent();
}

bool Builder::recognise_call() {
    if (m_data->sel_start < 0 || m_data->sel_end <= m_data->sel_start) return false;
    const auto up_to = [this](int characters) { return STR_cut(m_formula, m_formula.size(), characters); };
    std::string text(STR_trim(up_to(m_data->sel_end).substr(up_to(m_data->sel_start).size())));
    if (text.ends_with(';')) text.pop_back();
    const std::size_t bracket = std::min(text.find('('), text.size());
    if (!DLOG_FUNCBLD__closes_at_end(STR_trim(text.substr(bracket)))) return false;  // "sin(30) + cos(40)"
    const auto place = m_categories.look_up(std::string(STR_trim(text.substr(0, bracket))), m_place.category);
    if (!place || !m_categories.describe(*place)) return false;
    m_place = *place;
    remember_place();
    m_held_arguments = STR_trim(text.substr(bracket));
    return true;
}

int Builder::ask_arguments() {
    m_categories.remember_recent(m_place.function);
    DLOG_func_call_t call(m_categories.describe(m_place).value(), m_categories.has_methods(m_place.category),
                          m_for_rules);
    if (!call.arguments.empty()) {
        DLOG_FUNCBLD__parse_call_arguments(&call, m_held_arguments);
        DLOG_set_subdialog_active(DLOG_arguments_dialog);
        const int response = m_for_rules ? FUNC_ask_rule_arguments(&call) : FUNC_ask_expression_arguments(&call);
        if (response != MT_OK) return response;
    }
    delete std::exchange(m_data->result, TEXT_create_string(DLOG_FUNCBLD__compose_call(call, false, false)));
    return MT_OK;
}

// ---- The dialog ----
int Builder::choose() {
    const HELP_context help("JQ_function_builder");
    return mtDialogExtended("Enter keywords and press the Find button or select a category", "Insert Function",
                            make_items());
}

MT_items Builder::make_items() {
    const auto on = [this](int reason, void (Builder::*action)()) {
        return MT_on(reason, [this, action](auto*, auto*) { (this->*action)(); });
    };
    const MT_enabled_if has_keywords([this] { return !m_keywords.empty(); });
    const MT_enabled_if has_help([this] { return m_described && m_described->system; });
    const MT_enabled_if has_related([this] { return m_described && !m_described->related.empty(); });
    const auto describe = [this] { return m_described ? DLOG_FUNCBLD__describe_function(*m_described) : ""; };
    MT_rows categories;
    for (const DLOG_func_category_t& each : m_categories.all()) categories.push_back(each.display_name);
    return {{MT_LABEL, "Enter Keywords to Search for a Function"},
            {MT_BUTTON, "Find", has_keywords, on(MT_ACTIVATED, &Builder::find)},
            {MT_TEXT, "Keywords", &m_keywords, on(MT_ACTIVATED, &Builder::find)},
            {MT_OPTION_MENU, nat110("Or Choose a Category"), &m_place.category, categories,
             on(MT_CHANGED, &Builder::choose_category)},
            {MT_TREE},
            {MT_LABEL, "Information about the Selected Function:"},
            {MT_BUTTON, "Help about Selected Function", has_help, MT_attribute(MT_BITMAP, "help"),
             MT_on(MT_ACTIVATED, [](auto*, auto*) { HELP_display_current_context(); })},
            {MT_FRAME},
            {MT_LABEL, MT_text_of(describe)},
            {MT_FRAME_END},
            {MT_PULLDOWN, "Related Functions >>", has_related, on(MT_ACTIVATED, &Builder::offer_related)},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
            {MT_DESTROY_CB, [this](auto*, auto*) { UNDO_QD_unregister_misc_cb(m_undo_callback); }}};
}

void Builder::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    m_mark = UNDO_QD_ask_latest_mark();
    const auto undone = [](int mark, void* data) {
        const auto* builder = static_cast<Builder*>(data);
        if (mark <= builder->m_mark) mtEndEventLoop(builder->m_dialog, MT_CANCEL);
        return 0;
    };
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, undone, this, &m_undo_callback);

    m_list = QDS::EASYTL_appFactory::Create(MT_find_tree(dialog), nat110("Function Name"),
                                            {.column_width = name_width,
                                             .layout_name = "InsFunc",
                                             .on_selection = [this] { row_selected(); },
                                             .on_activation =
                                                 [this](int id) {
                                                     if (choose_row(id)) mtEndEventLoop(m_dialog, double_clicked);
                                                 },
                                             .tooltip = [this](int id) { return ask_tooltip(id); }});
    m_list->AddColumn(nat110("Return"), return_width);

    const auto& all = m_categories.all();
    const auto last = std::ranges::find(all, shown_last.category, &DLOG_func_category_t::name);
    const int index = static_cast<int>(last - all.begin());
    if (last == all.end() || index == FUNC_categories::found || m_categories.has_methods(index))
        show({FUNC_categories::recent, ""});
    else
        show({index, shown_last.function});
}

void Builder::choose_category() { show({m_place.category, ""}); }

void Builder::find() {
    if (m_categories.find(m_keywords)) show({FUNC_categories::found, ""});
}

void Builder::show(FUNC_place_s place) {
    if (place.function != m_place.function) m_held_arguments.clear();
    m_place = {place.category, ""};
    remember_place();
    mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_place.category), nullptr);
    fill_list();
    m_described.reset();
    enable_confirming(false);

    const std::vector<std::string>& names = category().functions;
    const auto wanted = names.size() == 1 ? names.begin() : std::ranges::find(names, place.function);
    if (wanted == names.end() || *wanted == FUNC_nothing_found) return;
    m_list->SelectRows({static_cast<int>(wanted - names.begin()) + 1});
    show_function(*wanted);
}

void Builder::fill_list() {
    m_list->DeleteAllRows();
    int id = 0;
    for (const std::string& name : category().functions) {
        ++id;
        const auto function = m_categories.describe({m_place.category, name});
        if (!function && name != FUNC_nothing_found) continue;
        TL_item_s* row = m_list->AddRow(QDS::EASYTL_app::top, id, function ? name : nat110(FUNC_nothing_found));
        if (function) m_list->GetTree()->SetCellText(row, 1, function->return_type);
    }
}

void Builder::show_function(const std::string& name) {
    const auto function = m_categories.describe({m_place.category, name});
    if (!function) return;
    m_described = function;
    m_place.function = name;
    remember_place();
    HELP_pop_context();
    HELP_push_context(UString(name).to_lower().c_str());
    enable_confirming(true);
}

void Builder::enable_confirming(bool on) { mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, on); }

void Builder::remember_place() const { shown_last = {category().name, m_place.function}; }

void Builder::row_selected() {
    if (const std::vector<int> rows = m_list->AskSelectedRows(); !rows.empty()) choose_row(rows.back());
}

bool Builder::choose_row(int id) {
    const std::string& name = function_of_row(id);
    if (name == FUNC_nothing_found) return false;
    show_function(name);
    m_held_arguments.clear();
    return m_place.function == name;
}

std::string Builder::ask_tooltip(int id) const {
    if (function_of_row(id) == FUNC_nothing_found) return "";
    const auto function = m_categories.describe({m_place.category, function_of_row(id)});
    std::string brief(function ? STR_trim(function->brief) : "");
    std::ranges::replace(brief, '\n', ' ');
    return nat110(brief.empty() ? "No description available" : brief.c_str());
}

void Builder::offer_related() {
    const KBL_function_info_s function = m_categories.describe(m_place).value();
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    for (const std::string& name : function.related) {
        const auto go_there = [this, name](int) {
            if (const auto place = m_categories.look_up(name, m_place.category)) show(*place);
        };
        DYN_POP_add_item(menu, {.flags = DYN_POP_translated, .label = name, .callback = go_there});
    }
    MT_show_popup_menu(menu);
}

}  // namespace

// ---- For callers ----
void DLOG_init_func_interface(DLOG_func_interface_t* data) { *data = {}; }

void DLOG_free_func_interface(DLOG_func_interface_t* data) {
    delete data->text;
    delete data->result;
    DLOG_init_func_interface(data);
}

void DLOG_FUNCBLD__create_dialog(bool for_rules, DLOG_func_interface_t* data, TEXT_s* instance_class) {
    const std::unique_ptr<TEXT_s> owned(instance_class);
    Builder(for_rules, data, owned ? owned->to_locale() : "").run();
}

std::string DLOG_ask_function_call(bool for_rules, const std::string& formula, std::size_t start, std::size_t end) {
    const auto in_characters = [&](std::size_t bytes) {
        return static_cast<int>(UString(formula.substr(0, bytes)).size());
    };
    DLOG_func_interface_t data{TEXT_create_string(formula), in_characters(start), in_characters(end), nullptr};
    const std::unique_ptr<DLOG_func_interface_t, decltype(&DLOG_free_func_interface)> freed(&data,
                                                                                            DLOG_free_func_interface);
    DLOG_FUNCBLD__create_dialog(for_rules, &data, nullptr);
    return data.result ? data.result->to_locale() : "";
}
