// What the palettes of roles share with the commands on their entries.
#pragma once
#include <string>

#include "corebase/error.h"
#include "corebase/xml.h"
#include "widgetry/menus/amx.h"
#include "widgetry/palettes/thumbnail_menu.h"

std::string PAL__role_folder(const std::string& base);                      // where the roles lie below a folder
std::string PAL__find_role_bitmap(const AMX_workspace_properties_s& role);  // empty: it has none
std::string PAL__ask_role_file(const XERCES_DOM_node* data);  // empty after telling the user that there is none
void PAL__reload_roles();
void PAL__tell_role_error(const std::string& reason);

// Whether the action has succeeded; else the user has been told why it hasn't, and the log what it was.
template <class F> bool PAL__try_with_role(const char* trouble, F action) {
    std::string reason;
    const int error = ERROR_catch("role_pal", [&] {
        try {
            action();
        } catch (const QDS::Error::Exception& thrown) {
            reason = thrown.what();  // which says more than its code
            throw;
        }
        return 0;
    });
    if (!error) return true;
    ERROR_lprintf("%s", trouble);
    PAL__tell_role_error(reason.empty() ? ERROR_decode(error) : reason);
    return false;
}

// ---- Callbacks of the Roles palette ----
bool PAL__roles_popup_menu(int kind, UICOM_thumbnail_popup_menu_s** menu, XERCES_DOM_node* entry);
void PAL__run_roles_command(const char* command, XERCES_DOM_node* entry, const char* folder);
void PAL__role_was_saved(const std::string& file);

// ---- Callbacks of the classes of roles ----
bool PAL__choose_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder);
bool PAL__save_session_as_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder);
bool PAL__edit_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder);
bool PAL__role_popup_menu(unsigned kind, void* menu, XERCES_DOM_node* entry);
bool PAL__run_role_command(const char* command, XERCES_DOM_node* entry, const char* folder);
