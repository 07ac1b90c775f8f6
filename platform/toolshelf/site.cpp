/*
 * Holds the site's settings and calls its exit, with response and status at 0 if there is none.
 */
#include "toolshelf/site.h"

#include "widgetry/dialogs/mt_filebox.h"

SITE_files_s& SITE_files() {
    // Never destroyed, so it can still be used while the program shuts down.
    static auto& site = *new SITE_files_s{{}, BUI_save_box, {}};
    return site;
}

void ufexit(int code, std::string* name, int* response, int* status) {
    *response = *status = 0;
    if (SITE_files().user_exit) SITE_files().user_exit(code, name, response, status);
}
