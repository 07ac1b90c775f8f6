// "Browse Data Management": finds a revision in the vault, and opens its part, or writes its document into a file.
#include "application/command.h"
#include "application/data_management/vault.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "groupaid/ui_assy.h"
#include "modelstore/part_errors.h"
#include "qdutilsint/data_management/document_browser.h"
#include "userwords/user.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/managed_name.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_filebox.h"

constexpr char title[] = "Browse Data Management";

// An item stands for its latest revision.
static std::string find_file(const std::string& name) {
    const std::string file = std::string(VAULT_prefix) + name;
    // A name that is complete already is taken as it stands; anything else is read as an item,
    // which needs a revision to make a file name.
    if (QDMGR_is_managed_file_name_string(file)) return file;
    return QDMGR_encode_part_filename(name, QDMGR_ask_newest_revision(name));
}

static std::string find_part(const std::string& name) {  // empty, once the user knows that there is none
    const std::string file = find_file(name);
    // The name built above may be well formed and still have no part behind it, as for a revision
    // that holds documents alone.
    if (QDMGR_check_file_existence(file) == QDMGR_exists) return file;
    mtErrorDialog(title, {name + " has no part."});
    return "";
}

// Answers whether it is done.
static bool take_out(const std::string& revision, const VAULT_document_s& document) {
    std::string path;
    if (MT_create_filebox("Enter the file to write", title, "*", document.name, &path, MT_for_writing) != MT_OK)
        return false;
    // A thrown vault error, a document that is not found and a failed write come out as one code,
    // so a single test below covers the three.
    const int error = ERROR_catch("vault", [&] {
        // A document's name in the vault has three fields, joined by semicolons: the revision, the
        // type and its own name.
        const auto bytes = VAULT_read(revision + ";" + document.type + ";" + document.name);
        return bytes ? CFI_replace_file(path, *bytes) : PART_not_found;
    });
    if (error)
        mtErrorDialog(title, {document.name + " was not written: " + ERROR_decode(error)});
    else
        UI_print("Wrote " + CFI_split_filespec(path).name + ".");
    return !error;
}

static bool open_part(const std::string& name) {
    const std::string file = find_part(name);
    return !file.empty() && UI_ASSY_open_display_part(file);
}

static bool open_chosen(DLG_cb_data_s*, int, const char* name, int, void*) {
    const std::string file = find_file(name);
    const std::vector<VAULT_document_s> documents = VAULT_ask_documents(file);
    if (documents.empty()) return open_part(name);
    std::vector<std::string> rows;
    for (const VAULT_document_s& document : documents) rows.push_back(document.name + " (" + document.type + ")");
    // The part's row goes last, so that the other row numbers stay indices into documents.
    if (VAULT_exists(file)) rows.emplace_back("The part");
    // Two documents and a part give the rows 0 to 2, with 2 preselected; without the part, row 0
    // is.
    int chosen = VAULT_exists(file) ? static_cast<int>(documents.size()) : 0;
    if (mtDialogExtended("A document is written into a file", title,
                         {{MT_OPTION_MENU, "Open", &chosen, MT_rows(rows)}}) != MT_OK)
        return false;
    const auto number = static_cast<std::size_t>(chosen);
    // A number past the documents can be the part's row alone.
    return number < documents.size() ? take_out(file, documents[number]) : open_part(name);
}

// For a field of a dialog that asks for a file.
static bool take_chosen(DLG_cb_data_s* dialog, int field, const char* name, int, void*) {
    const std::string file = find_part(name);
    // The field is changed for an existing part alone; otherwise it keeps what it had, and
    // find_part has told the user.
    if (!file.empty()) mtSetItemValue(dialog, field, &file, true);
    return !file.empty();
}
// The dialog and field given here come back as the first two arguments of take_chosen.
static void browse_for(DLG_cb_data_s* dialog, int field) {
    DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_anything, dialog, field, nullptr, take_chosen);
}
static const SessionStep names{{.name = "managed names", .start = [] { MT_browse_managed_names_by(browse_for); }}};

// No dialog or field is waiting for a name here, so open_chosen leaves those arguments unused.
static void browse() { DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_anything, nullptr, 0, nullptr, open_chosen); }
static const Command command{
    {.name = title,
     .menu = "File",
     .help = "Finds a part or a document in the vault, the shared database, and opens it or writes it "
             "into a file.",
     .obstacle = needs_vault,
     .run = browse}};
