// The dialogs of the translators, which are programs of their own, and the batch scripts that start them.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"
#include "qdutilsint/export.h"

enum TRANS_kind_e {
    TRANS_iges = 0,
    TRANS_step_203 = 1,
    TRANS_step_214 = 2,
    TRANS_dxf = 4,
    TRANS_c4x = 5,
    TRANS_2d = 7,    // these two only export
    TRANS_heal = 8,  // runs inside the application
    TRANS_dwg = 9    // what the user may switch TRANS_dxf to
};
QDUTILSINT_EXPORT void TRANS_export_dialog(int kind);
QDUTILSINT_EXPORT void TRANS_import_dialog(int kind);

// Replaces the bodies of the work part that need repair. The tolerance is in its unit.
QDUTILSINT_EXPORT void UI_PART_heal_bodies(double tolerance);

// ---- Scripts ----
// Null lines are skipped. A temporary part is named after the script, which deletes it, and itself. False, with no file
// left, when one can't be written or a line can't be made safe.
QDUTILSINT_EXPORT bool TransWriteScriptFile(char** lines, int count, const char* script, bool temporary_part,
                                            bool data_manager, const char* search_directories);
QDUTILSINT_EXPORT int TransSpawnScriptFile(const char* script, bool wait);  // 0; a failure is an internal error

// ---- Parts ----
QDUTILSINT_EXPORT bool HasTranslatableObjects(tag_t part);
// MT_OK: saved. MT_BACK: not modified, or to be translated as its file has it. MT_CANCEL: not to be translated.
QDUTILSINT_EXPORT int TransPartAskModified(tag_t part);
QDUTILSINT_EXPORT int TransPartSaveOrCancel(tag_t part);
// Frees the former leaf; the new one is for SM_free, and null for an empty path.
QDUTILSINT_EXPORT bool TransGetLeaf(char* path, char** leaf);
// `loaded` says that the part is open only for the caller, and is closed when another takes its place.
QDUTILSINT_EXPORT void TransTempLoadPart(const char* file, tag_t root, tag_t* part, bool* loaded);

struct TRANS_view_s {  // an entry of a list of views
    int kind;          // 0 ends the list
    char name[396];
};
constexpr std::size_t TRANS_name_size = 386;  // of the buffer for a view's name
// Frees the former list; the new one is for SM_free. The name is that of the view to propose.
QDUTILSINT_EXPORT void TransPartGetViews(tag_t part, tag_t root, char* name, TRANS_view_s** views, int* count,
                                         bool* found);
