/*
 * Starts commands that were registered under a name. The various start functions differ in the
 * UIFW_start_s they fill in; all of them end in start(), which adds the pending selection scope,
 * looks the name up and passes on the command's response. Block scope, current class and current
 * object are process-wide and have to be set before the call that uses them.
 */
#include "widgetry/menus/uifw.h"

#include <map>
#include <utility>

#include "corebase/error.h"
#include "undoledger/undo.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/session/evt.h"

std::map<std::string, UIFW_command_t>& UIFW_ask_commands() {
    static auto& commands = *new std::map<std::string, UIFW_command_t>;
    return commands;
}
void UIFW_register_command(const std::string& name, UIFW_command_t command) {
    UIFW_ask_commands()[name] = std::move(command);
}
bool UIFW_has_command(const std::string& name) { return UIFW_ask_commands().contains(name); }

static int block_scope = SEL_SCOPE_DEFAULT;
void UIFW_set_block_scope(int scope, const std::vector<int>& list) {
    // The list goes to the selection code at once; just the scope waits here for start().
    SEL_set_scope_and_list(scope, list);
    block_scope = scope;
}

static int start(const std::string& name, UIFW_start_s how) {
    // Taken and reset before the lookup: a scope serves one start, even one that fails for an
    // unknown name, and a command started from inside this one gets the default again.
    how.scope = std::exchange(block_scope, SEL_SCOPE_DEFAULT);
    const auto found = UIFW_ask_commands().find(name);
    if (found != UIFW_ask_commands().end()) return found->second(how);
    ERROR_lprintf("There is no command %s\n", name.c_str());
    return MT_CANCEL;
}
int UIFW_create_command(const std::string& name) { return start(name, {}); }
int UIFW_edit_command(const std::string& name, FEATURE_RECORD* feature) { return start(name, {true, feature}); }
int UIFW_choose_by_command(const std::string& name, tag_t* chosen) { return start(name, {true, nullptr, chosen}); }
int UIFW_create_command(const std::string& name, void* object, UIFW_panic_s* panic) {
    return start(name, {.object = object, .panic = panic});
}
int UIFW_edit_command(const std::string& name, void* object, UIFW_panic_s* panic) {
    return start(name, {.edits = true, .object = object, .panic = panic});
}
int UIFW_edit_with_undo_command(const std::string& name, void* object, UIFW_panic_s* panic) {
    UNDO_change change("Edit Object");
    const int response = UIFW_edit_command(name, object, panic);
    // An unknown name answers MT_CANCEL, so it keeps nothing either.
    if (response == MT_OK) change.keep();
    return response;
}
int UIFW_open_block(const std::string& name, void* object, bool flagged) {
    return start(name, {.object = object, .flagged = flagged});
}

void UIFW_show_message(const std::string& text) { mtMessage("Message", {text}); }

bool MT_ask_da2_dialog_exist() { return EVT_loop_ask_modal_level() > 0; }

static std::string current_class;
static void* current_object = nullptr;
void UIFW_set_current_class(const std::string& name) { current_class = name; }
void UIFW_set_current_object(void* object) { current_object = object; }
// The class name stays set, so a second launch starts the same command again.
void UIFW_launch_command() { UIFW_create_command(current_class); }
void UIFW_launch_edit_command() { UIFW_edit_command(current_class, current_object, nullptr); }

void QDUI_enter_global_da2(void (*)(), void (*run)(), const std::function<int()>& enter,
                           const std::function<void()>& leave) {
    // A null `enter` counts as consent.
    if (enter && !enter()) return;
    if (run) run();
    if (leave) leave();
}
