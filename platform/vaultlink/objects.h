// What the user finds when he browses the data management: folders, items in them, revisions of these, and what belongs
// to a revision.
#pragma once
#include "vaultlink/qdmgr.h"

struct QDMGR_object_s {
    VAULT_id folder = 0;  // 0: it is an item
    std::string name, number{}, type{};
    std::vector<VAULT_revision_s> revisions{};
};
constexpr int QDMGR_no_such_folder = 943012;
constexpr VAULT_id QDMGR_ask_root_folder() { return VAULT_root; }
int QDMGR_ask_folder_name(VAULT_id folder, std::string* name);                           // an error code, or 0
int QDMGR_list_folder_contents(VAULT_id folder, std::vector<QDMGR_object_s>* contents);  // an error code, or 0

// ---- Types of items ----
// Those that are no parts have their documents' type. An item of requirements has one of its own.
constexpr char QDMGR_math_type[] = "Math Worksheet", QDMGR_math_reference[] = "Math_Reference";
const std::vector<std::string>& QDMGR_ask_document_types();  // that the user may store
inline bool QDMGR_JQ_is_excel_type(const std::string& type) { return type == "Spreadsheet"; }
bool QDMGR_is_document_type(const std::string& type);
enum { QDMGR_no_requirement = 0, QDMGR_specification = 1, QDMGR_requirement = 2, QDMGR_validation_rule = 3 };
int QDMGR_REQ_which_requirement_type(const std::string& type);
inline bool QDMGR_is_validationrule_type(const std::string& type) {
    return QDMGR_REQ_which_requirement_type(type) == QDMGR_validation_rule;
}
inline bool QDMGR_is_requirement_type(const std::string& type) {
    return QDMGR_REQ_which_requirement_type(type) && !QDMGR_is_validationrule_type(type);
}

// ---- Texts that identify objects ----
inline std::string QDMGR_ask_item_uid(const std::string& number) { return "item:" + number; }
inline std::string QDMGR_ask_revision_uid(const QDMGR_part_id_s& id) {
    return "revision:" + id.number + "/" + id.revision;
}

// How the site writes the name of a revision in a formula: what stands before the number, behind it, before the
// revision and behind that. Only where item names are shown.
bool QDMGR_ask_show_item_names();
std::string QDMGR__ask_customer_default(int piece);
