// What other applications and an import or a paste have to know of each other. It holds for the session.
#pragma once
#include <string>

#include "corebase/callback.h"
#include "corebase/om.h"

struct IMPORT_state_s {
    bool part_symbols = false;  // the annotations' symbols may be imported
    bool pasted = false;        // the last paste has inserted something
    bool collaborative_design = false;
    int collaborative_design_error = 0;  // why that can't have worksets
    bool database_has_worksets = true;

    // User-defined features
    int udf_status = 0;
    tag_t udf_definition_part = NULL_TAG;  // the one that is being written
};
IMPORT_state_s& IMPORT_state();

constexpr int UDF_not_imported = 7;                            // a status
constexpr char UDF_definition_attribute[] = "UDF_DEFINITION";  // of a feature: the file that it came from

struct PART_udf_complete_s {  // the data of the reason below
    int reason;
    tag_t part;
    std::string definition;
};
inline int PART_udf_complete_reason() { return CALLBACK_add_reason("PART_udf_complete_reason"); }
