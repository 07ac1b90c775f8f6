#include "qdutilsint/services/logic_editor.h"

#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "rulebase/logic_editor.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/mb.h"
#include "widgetry/session/ui_app.h"

using namespace QDS::Rule;

void RuleUI_initialize_setup_data(RuleUI_setup_data* setup) {
    setup->kind = 0;
    setup->application[0] = '\0';
    setup->rule = nullptr;
}

void RuleUI_set_application(RuleUI_setup_data* setup, QDS::UString name) {
    constexpr std::size_t most_characters = 32;
    STR_copy_nchars(setup->application, name, sizeof setup->application, most_characters);
}

void RuleUI_start_task_environment(RuleUI_setup_data* setup) {
    if (MB_ask_button_id_by_name(logic_editor_application) && APP_get_id(logic_editor_application) >= 0)
        UI_APP_enter_task_environment(logic_editor_application, setup);
    else
        mtErrorDialog(nat110("Logic Editor"), {nat110("The logic editor is not installed.")});
}

void RuleUI_create_rule_from_XML(RuleUI_setup_data* setup) {
    if (auto* editor = QDS::System::GetInterface<LogicEditorInterface>(logic_editor_library)) editor->CreateRule(setup);
}
