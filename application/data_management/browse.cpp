// "Browse Data Management": finds a revision in the vault, and opens its part.
#include "application/command.h"
#include "application/data_management/vault.h"
#include "application/start.h"
#include "groupaid/ui_assy.h"
#include "qdutilsint/data_management/document_browser.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/managed_name.h"
#include "widgetry/dialogs/mt.h"

// An item stands for its latest revision.
static std::string find_file(const std::string& name) {
    const std::string file = std::string(VAULT_prefix) + name;
    if (QDMGR_is_managed_file_name_string(file)) return file;
    const std::vector<VAULT_revision_s> revisions = VAULT_find_item(name).revisions;
    return revisions.empty() ? "" : QDMGR_encode_part_filename(name, revisions.back().name);
}

static std::string find_part(const std::string& name) {  // empty, once the user knows that there is none
    const std::string file = find_file(name);
    if (QDMGR_check_file_existence(file) == QDMGR_exists) return file;
    mtErrorDialog("Browse Data Management", {name + " has no part."});
    return "";
}

static bool open_chosen(DLG_cb_data_s*, int, const char* name, int, void*) {
    const std::string file = find_part(name);
    return !file.empty() && UI_ASSY_open_display_part(file);
}

// For a field of a dialog that asks for a file.
static bool take_chosen(DLG_cb_data_s* dialog, int field, const char* name, int, void*) {
    const std::string file = find_part(name);
    if (!file.empty()) mtSetItemValue(dialog, field, &file, true);
    return !file.empty();
}
static void browse_for(DLG_cb_data_s* dialog, int field) {
    DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_anything, dialog, field, nullptr, take_chosen);
}
static const SessionStep names{{.name = "managed names", .start = [] { MT_browse_managed_names_by(browse_for); }}};

static void browse() { DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_anything, nullptr, 0, nullptr, open_chosen); }
static const Command command{{.name = "Browse Data Management",
                              .menu = "File",
                              .help = "Finds a part in the vault's folders, and opens it.",
                              .obstacle = needs_vault,
                              .run = browse}};
