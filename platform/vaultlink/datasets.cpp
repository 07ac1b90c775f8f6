#include "vaultlink/datasets.h"

#include "modelstore/part.h"

static std::string name_of_own_part(const QDMGR_part_id_s& id) { return id.number + "-" + id.revision; }

std::string QDMGR_encode_part_filename(const QDMGR_part_id_s& id, const std::string& type, const std::string& dataset) {
    return QDMGR_encode_part_filename(id.number, id.revision) + (type.empty() ? "" : ";" + type + ";" + dataset);
}

std::vector<std::string> QDMGR_ask_datasets(const QDMGR_part_id_s& id, const std::string& relation,
                                            const std::string& type) {
    std::vector<std::string> names;
    const std::string own_part = QDMGR_encode_part_filename(id, "", "");
    if (relation == "DOXA_specification" && type == "QDMASTER" && VAULT_exists(own_part))
        names.push_back(name_of_own_part(id));
    if (relation != "Rendering" || type != "DirectModel") return names;
    for (const VAULT_document_s& document : VAULT_ask_documents(own_part))
        if (document.type == "multi-CAD") names.push_back(document.name);
    return names;
}

std::string QDMGR_ask_dataset_uid_for_part(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    return VAULT_exists(file) ? "dataset:" + file.substr(VAULT_prefix.size()) : "";
}

std::string QDMGR_ask_dataset_name_for_part(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    const auto id = QDMGR_decode_part_filename(file);
    return id && VAULT_exists(file) ? name_of_own_part(*id) : "";
}
