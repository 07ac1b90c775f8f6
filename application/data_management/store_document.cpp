// "Store Document": puts a file into the vault, as a document of a revision.
#include "application/command.h"
#include "application/data_management/vault.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "userwords/user.h"
#include "vaultlink/objects.h"
#include "widgetry/mt.h"

static std::string store(const std::string& path, const QDMGR_part_id_s& id, const std::string& type) {
    const std::string revision = QDMGR_encode_part_filename(id.number, id.revision);
    if (!QDMGR_decode_part_filename(revision)) return "Enter a number and a revision.";
    std::string bytes;
    int error = CFI_read_file(path, &bytes);
    if (!error)
        error = ERROR_catch("vault", [&] {
            VAULT_store_document(revision + ";" + type + ";" + CFI_split_filespec(path).name, bytes, type);
            return 0;
        });
    return error ? ERROR_decode(error) : "";
}

static void store_document() {
    QDMGR_part_id_s id{"", "A"};
    int type = 0;
    std::string path;
    const std::vector<std::string>& types = QDMGR_ask_document_types();
    const auto check = [&](auto*, auto*) {
        const std::string complaint = store(path, id, types.at(type));
        if (!complaint.empty()) mtErrorDialog("Store Document", {complaint});
        return complaint.empty();
    };
    if (mtDialogExtended("Choose a file, and the revision that it belongs to", "Store Document",
                         {{MT_TEXT, "File", &path},
                          {MT_OPTION_MENU, "Type", &type, MT_rows(types)},
                          {MT_TEXT, "Number", &id.number},
                          {MT_TEXT, "Revision", &id.revision},
                          {MT_OK_CB, check}}) == MT_OK)
        UI_print("Stored " + CFI_split_filespec(path).name + ".");
}

static const Command command{{.name = "Store Document",
                              .menu = "File",
                              .help = "Puts a file into the vault, with a part or by itself.",
                              .obstacle = needs_vault,
                              .run = store_document}};
