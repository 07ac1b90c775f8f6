#include "src/functions/argument_dialog.h"

#include "corebase/error.h"
#include "corebase/localize.h"
#include "corebase/scope.h"
#include "modelaid/embedded_files.h"
#include "qdutilsint/data_management/document_browser.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/value_formulas.h"
#include "qdutilsint/help/help.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/menus/uifw.h"

namespace {
enum { native_files, managed_files, embedded_files };
constexpr int file_box = 139, spreadsheet_box = 245;
}  // namespace

static std::map<std::uintptr_t, FUNC_argument_dialog*> open_dialogs;  // by serial number
static std::uintptr_t last_serial = 0;

// ---- Its life ----
FUNC_argument_dialog::FUNC_argument_dialog(DLOG_func_call_t* call) : m_call(*call), m_serial(++last_serial) {
    open_dialogs[m_serial] = this;
    for (FUNC_argument_s& argument : m_call.arguments) {
        if (!argument.prefilled.starts_with('<') && !argument.prefilled.starts_with("\"<")) continue;
        argument.prefilled.clear();  // a placeholder
        argument.given = false;
    }
}

FUNC_argument_dialog::~FUNC_argument_dialog() {
    open_dialogs.erase(m_serial);
    DLOG_set_reference_dialog(DLOG_function_dialog);
}

int FUNC_argument_dialog::run() {
    add_items();
    add({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) {
             m_dialog = dialog;
             start();
         }});
    add({MT_BACK_CB, [](auto*, auto*) {}});
    add({MT_OK_CB, [this](auto*, auto*) { return check(); }});
    const HELP_context help("JQ_function_arguments");
    const int response = mtDialogExtended("Enter arguments for function", "Function Arguments", m_items);
    const bool expected = response == MT_OK || response == MT_CANCEL || response == MT_BACK;
    return ERROR_check(expected, FUNC_source, "FALSE") ? response : MT_CANCEL;
}

bool FUNC_argument_dialog::check() {
    finish_input();
    int several = 0, wrong = 0;
    for (int i = 0; i < count(); ++i) {
        if (m_fields.contains(i)) at(i).value = ask_field(i).shown;
        at(i).given |= !at(i).value.empty();
        if (has_several_values(at(i)))
            several = i + 1;
        else if (!FUNC_has_fitting_unit(at(i)))
            wrong = i + 1;
    }
    if (several) return refuse(nat110("Argument %s takes one value. A decimal has a point, as in 1.5."), several);
    return !wrong || refuse(nat110("The unit of argument %s is incorrect"), wrong);
}

bool FUNC_argument_dialog::has_several_values(const FUNC_argument_s& argument) const {
    const bool takes_several = argument.kind == KBL_rest || argument.is("List");
    const bool gets_quotes = argument.is("String") && (adds_quotes() || argument.is_file());
    return !takes_several && !gets_quotes && !FUNC_is_one_value(argument.value);
}

bool FUNC_argument_dialog::refuse(const char* reason, int argument) {
    const auto warning = QDS::UString::format(reason, std::to_string(argument));
    mtWarningDialog(nat110("JQ Function Builder"), {warning.to_locale()}, {{"OK"}});
    return false;
}

const std::string& FUNC_argument_dialog::ask_first_value(int argument) {
    return at(argument).prefilled.empty() ? at(argument).default_value : at(argument).prefilled;
}

// ---- Items ----
int FUNC_argument_dialog::add(MT_item_s item) {
    m_items.push_back(std::move(item));
    return static_cast<int>(m_items.size()) - 1;
}

void FUNC_argument_dialog::add_file_system() {
    const bool managed = RTENV_ask_qdmanager_active(), spreadsheet = at(0).control == FUNCPARM_SPREADSHEET;
    if (!spreadsheet && !(managed && at(0).control == FUNCPARM_FILE_NAME)) return;
    constexpr QDS::System::L10N::Localizer localize{"dlog_funcparm", "Dlog_funcparm->CreateDialg"};
    MT_item_s menu{
        MT_OPTION_MENU, "File System", &m_file_system,
        MT_rows{localize("fileChoicesText1", "Native"), localize("fileChoicesText2", "Wexa Integration for Orvane")}};
    if (spreadsheet) menu.rows.push_back(localize("fileChoicesText3", "Embedded"));
    if (!managed) menu.hidden_rows = {managed_files};
    add(menu);
}

void FUNC_argument_dialog::add_unit_label(int argument) {
    const auto unit = FUNC_ask_default_unit(at(argument));
    if (unit.IsValid()) add({MT_LABEL, GetLocalizedSymbol(unit), MT_attribute(MT_BESIDE, true)});
}

int FUNC_argument_dialog::add_field(int argument, const std::string& label, const std::vector<MT_on>& callbacks) {
    Field& field = m_fields[argument];
    field.data.text = &field.text;
    DLOG_name_owner(&field.data, "FUNCTION_ARGUMENT");
    const bool completes = DLOG_STRING_ITI && DLOG_allow_component();
    MT_item_s item =
        completes ? MT_item_s{DLOG_STRING_ITI, label, &field.data} : MT_item_s{MT_TEXT, label, &field.plain};
    item.callbacks = callbacks;
    field.item = add(item);
    return field.item;
}

std::pair<DLG_cb_data_s*, int> FUNC_argument_dialog::find_text_box(int argument) {
    const int item = m_fields.at(argument).item;
    DLG_cb_data_s* part = m_dialog->item(item).part.get();
    return part ? std::pair(part, 0) : std::pair(m_dialog, item);
}

const MT_item_s& FUNC_argument_dialog::ask_field(int argument) {
    const auto [dialog, item] = find_text_box(argument);
    return dialog->item(item);
}

void FUNC_argument_dialog::set_field(int argument, const std::string& text) {
    const auto [dialog, item] = find_text_box(argument);
    mtSetItemValue(dialog, item, &text);
}

// ---- Values that have a dialog of their own ----
void FUNC_argument_dialog::edit_formula(int argument, const std::function<int(TEXT_s**)>& dialog) {
    TEXT_s* formula = TEXT_create_string(at(argument).value);
    const QDS::AtEnd freed([&] { delete formula; });
    if (dialog(&formula)) take_value(argument, formula->to_locale());
}

void FUNC_argument_dialog::construct_frame(int argument) { edit_formula(argument, DLOG_get_csys_formula); }

void FUNC_argument_dialog::browse(int argument) {
    const bool spreadsheet = at(argument).control == FUNCPARM_SPREADSHEET;
    const std::string title = spreadsheet ? "Specify Spreadsheet Name" : "Specify File Name";
    std::string name = DLOG_FUNCBLD__unquote_string(at(argument).value);
    if (m_file_system == managed_files) return browse_managed(argument);
    if (m_file_system == embedded_files && spreadsheet) return browse_embedded(argument, title, name);
    const char* cue = spreadsheet ? "Specify a spreadsheet name" : "Specify a file name";
    if (BUI_create_filebox(spreadsheet ? spreadsheet_box : file_box, cue, title, &name) == MT_OK)
        take_value(argument, name);
}

void FUNC_argument_dialog::browse_managed(int argument) {
    const auto answered = [](DLG_cb_data_s*, int item, const char* name, int response, void* serial) {
        const auto asker = open_dialogs.find(reinterpret_cast<std::uintptr_t>(serial));
        if (response == MT_OK && name && asker != open_dialogs.end()) asker->second->take_value(item, name);
        return true;
    };
    DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_spreadsheet, m_dialog, argument,
                                     reinterpret_cast<void*>(m_serial), answered);
}

void FUNC_argument_dialog::browse_embedded(int argument, const std::string& title, const std::string& name) try {
    using Client = QDS::PartUtils::EmbeddedFilesClient;
    Client client{title, {Client::spreadsheets}, {spreadsheet_box}, name};
    if (UIFW_create_command(Client::command, &client, nullptr) == MT_OK) take_value(argument, client.selected);
} catch (...) { ERROR_rethrow_severe(FUNC_source); }
