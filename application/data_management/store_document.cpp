// "Store Document": puts a file into the vault, as a document of a revision.
#include "application/command.h"
#include "application/data_management/vault.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "userwords/user.h"
#include "vaultlink/objects.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/replace_file.h"

constexpr char title[] = "Store Document";

// Answers whether it is done; the user has been told why not.
static bool store(const std::string& path, const QDMGR_part_id_s& id, const std::string& type) {
    // Lets a failed check end the method in one statement: it shows the complaint and answers
    // false.
    const auto refuse = [](const std::string& complaint) {
        mtErrorDialog(title, {complaint});
        return false;
    };
    if (!QDMGR_is_valid_id(id)) return refuse("Enter a number and a revision, without \";\" or \"/\".");
    std::string bytes;
    // The file is read before the vault is asked, so an unreadable one leaves the vault untouched.
    if (const int error = CFI_read_file(path, &bytes)) return refuse(ERROR_decode(error));
    const std::string name = CFI_split_filespec(path).name;
    bool stored = false;
    // The code returned here is 0 whether or not the document is stored; the outcome travels in
    // stored, and thrown errors become the code.
    const int error = ERROR_catch("vault", [&] {
        // For notes.txt the name ends in ";notes.txt", after the revision and the type. A
        // semicolon inside the number or the revision would blur these fields.
        const std::string revision = VAULT_tidy_name(QDMGR_encode_part_filename(id.number, id.revision)),
                          file = revision + ";" + type + ";" + name;
        const bool replaces = VAULT_exists(file);
        // Declining is no error: stored stays false, and no complaint follows.
        if (replaces && !MT_confirm_replacing(title, {name + " is there already.", "Do you want to replace it?"}, file))
            return 0;
        stored = VAULT_store_document(file, bytes, type, replaces);
        if (!stored) refuse("Another session has locked that revision.");
        return 0;
    });
    return error ? refuse(ERROR_decode(error)) : stored;
}

static void store_document() {
    QDMGR_part_id_s id{"", "A"};
    int type = 0;
    std::string path;
    const std::vector<std::string>& types = QDMGR_ask_document_types();
    // Stores from within the dialog: path, id and type are captured by reference, so they are read
    // when the user confirms and not when the lambda is made.
    const auto check = [&](auto*, auto*) { return store(path, id, types.at(type)); };
    if (mtDialogExtended("Choose a file, and the revision that it belongs to", title,
                         {{MT_TEXT, "File", &path},
                          {MT_OPTION_MENU, "Type", &type, MT_rows(types)},
                          {MT_TEXT, "Number", &id.number},
                          {MT_TEXT, "Revision", &id.revision},
                          {MT_OK_CB, check}}) == MT_OK)
        UI_print("Stored " + CFI_split_filespec(path).name + ".");
}

static const Command command{{.name = title,
                              .menu = "File",
                              .help = "Puts a file into the vault, with a part or by itself.",
                              .obstacle = needs_vault,
                              .run = store_document}};
