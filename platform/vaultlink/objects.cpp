#include "vaultlink/objects.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"
#include "defaultset/defaults.h"

static constexpr char source[] = "vaultlink";
static const ERROR_texts texts{{QDMGR_no_such_folder, "There is no such folder any more."}};

int QDMGR_ask_folder_name(VAULT_id folder, std::string* name) {
    return ERROR_catch(source, [&] {
        *name = VAULT_ask_folder_name(folder);
        return name->empty() ? QDMGR_no_such_folder : 0;
    });
}

int QDMGR_list_folder_contents(VAULT_id folder, std::vector<QDMGR_object_s>* contents) {
    return ERROR_catch(source, [&] {
        contents->clear();
        for (const VAULT_folder_s& inner : VAULT_ask_folders(folder)) contents->push_back({inner.id, inner.name});
        for (const VAULT_item_s& item : VAULT_ask_items(folder))
            contents->push_back({0, item.name, item.number, item.type, item.revisions});
        return 0;
    });
}

const std::vector<std::string>& QDMGR_ask_document_types() {
    static const std::vector<std::string> types{"Document", "Spreadsheet", QDMGR_math_type};
    return types;
}
bool QDMGR_is_document_type(const std::string& type) {
    return std::ranges::any_of(QDMGR_ask_document_types(),
                               [&](const std::string& known) { return STR_compare_i(type, known) == 0; });
}

int QDMGR_REQ_which_requirement_type(const std::string& type) {
    const char* const types[] = {"Requirement Specification", "Requirement", "Validation Requirement"};
    const auto* found = std::ranges::find(types, type);
    return found == std::end(types) ? QDMGR_no_requirement : static_cast<int>(found - types) + QDMGR_specification;
}

bool QDMGR_ask_show_item_names() { return CD_ask_default("QDMGR_showItemNames") == "1"; }

std::string QDMGR__ask_customer_default(int piece) {
    const char* const usual[] = {"", "", "/", ""};
    return CD_ask_default("QDMGR_revisionName" + std::to_string(piece)).value_or(usual[piece]);
}
