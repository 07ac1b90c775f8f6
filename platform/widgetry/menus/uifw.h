// Commands that other libraries start by the name of their class.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "corebase/archive.h"

class FEATURE_RECORD;

struct UIFW_panic_s {  // a command that has to stop says so here
    bool panic = false;
    int m_panicErrorCode = 0;
};

struct UIFW_start_s {
    bool edits = false;                 // else it creates something new
    FEATURE_RECORD* feature = nullptr;  // what it edits, if there is anything yet
    tag_t* chosen = nullptr;            // where a command that asks for an object puts it
    void* object = nullptr;             // the record that it works on; its name tells of which type
    bool flagged = false;               // its caller's to set, and its own to read
    int scope = 0;                      // for its selections, if one was handed over
    UIFW_panic_s* panic = nullptr;      // null where its caller doesn't ask
};
using UIFW_command_t = std::function<int(const UIFW_start_s&)>;  // answers how the user left it: MT_OK, MT_CANCEL
void UIFW_register_command(const std::string& name, UIFW_command_t command);
bool UIFW_has_command(const std::string& name);
std::map<std::string, UIFW_command_t>& UIFW_ask_commands();  // by their names

int UIFW_create_command(const std::string& name);  // MT_CANCEL when there is no such command
int UIFW_edit_command(const std::string& name, FEATURE_RECORD* feature);
int UIFW_choose_by_command(const std::string& name, tag_t* chosen);
int UIFW_create_command(const std::string& name, void* object, UIFW_panic_s* panic);
int UIFW_edit_command(const std::string& name, void* object, UIFW_panic_s* panic);
// The same as a step of its own for the user's undo. Any other response than MT_OK takes the changes back.
int UIFW_edit_with_undo_command(const std::string& name, void* object, UIFW_panic_s* panic);
int UIFW_open_block(const std::string& name, void* object, bool flagged);  // as a part of the running command
void UIFW_set_block_scope(int scope, const std::vector<int>& list);        // for the next command that starts

void UIFW_show_message(const std::string& text);  // the running command tells the user something

bool MT_ask_da2_dialog_exist();  // another command's dialog waits, so that the next one runs inside of that

// A command that takes the place of the present one names its class first, and is then launched in the dialog area: to
// make something new, or to edit the object that was named too.
void UIFW_set_current_class(const std::string& name);
void UIFW_set_current_object(void* object);
void UIFW_launch_command();
void UIFW_launch_edit_command();
// Unless `enter` answers 0, `run` and then `leave`; those two may be null. The loop is the one that is running anyway.
void QDUI_enter_global_da2(void (*loop)(), void (*run)(), const std::function<int()>& enter,
                           const std::function<void()>& leave);
