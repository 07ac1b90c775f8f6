// The datasets of a revision: its own part, and models of other systems ("@DB/number/revision;multi-CAD;name").
#pragma once
#include "vaultlink/qdmgr.h"

// Their names. The service keeps these two kinds: "DOXA_specification" with "QDMASTER", "Rendering" with "DirectModel".
std::vector<std::string> QDMGR_ask_datasets(const QDMGR_part_id_s& id, const std::string& relation,
                                            const std::string& type);
std::string QDMGR_encode_part_filename(const QDMGR_part_id_s& id, const std::string& type, const std::string& dataset);

// Empty for a part that the service doesn't hold.
std::string QDMGR_ask_dataset_uid_for_part(tag_t part);
std::string QDMGR_ask_dataset_name_for_part(tag_t part);
