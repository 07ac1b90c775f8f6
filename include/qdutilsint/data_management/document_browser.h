// Choosing something that the data management keeps. The browser is not modal: its answer comes later, if at all.
#pragma once
#include <map>
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/export.h"
#include "vaultservice/object_class.h"

struct DLG_cb_data_s;

enum DLOG_BROWSE_QDMGR_filetypes_t {
    DLOG_BROWSE_QDMGR_spreadsheet = 0,
    DLOG_BROWSE_QDMGR_requirement = 1,
    DLOG_BROWSE_QDMGR_validation_rule = 2,
    DLOG_BROWSE_QDMGR_secondary_object = 3,  // of an item revision
    DLOG_BROWSE_QDMGR_math = 4,
    DLOG_BROWSE_QDMGR_image = 5,
    DLOG_BROWSE_QDMGR_guidance = 6,
    DLOG_BROWSE_QDMGR_document = 7,
    DLOG_BROWSE_QDMGR_automation = 8,
    DLOG_BROWSE_QDMGR_configuration = 9,
    DLOG_BROWSE_QDMGR_text = 10,
    DLOG_BROWSE_QDMGR_other_text = 11,
    DLOG_BROWSE_QDMGR_anything = 12
};

// Called with MT_OK and the text that identifies the choice; false keeps the browser open. Not called once the caller's
// dialog is gone.
using DLOG_BROWSE_QDMGR_cb_t = bool (*)(DLG_cb_data_s* caller, int item, const char* name, int response, void* data);

// Answers 0 at once. The caller's dialog may be null. There is one browser: it closes the one before.
QDUTILSINT_EXPORT int DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_filetypes_t kind, DLG_cb_data_s* caller,
                                                       int item, void* data, DLOG_BROWSE_QDMGR_cb_t callback);

// For dialogs of others that ask for such a thing.
QDUTILSINT_EXPORT QDS::UString DLOG_BROWSE_QDMGR_GetCueString(int kind);
QDUTILSINT_EXPORT QDS::UString DLOG_BROWSE_QDMGR_GetDialogTitle(int kind);
// Which objects are meant: their classes, with the names of their types, and what their files are referred to as.
QDUTILSINT_EXPORT void DLOG_BROWSE_QDMGR_GetObjectInformation(
    int kind, std::map<QDS::DataManagement::DatabaseObjectClass::Type, std::vector<QDS::UString>>& types,
    std::vector<QDS::DataManagement::Model::Core::IFileType::Type>& file_types,
    std::vector<QDS::UString>& reference_names);
