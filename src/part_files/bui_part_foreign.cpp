/*
 * Prepares the translators for a foreign file and cleans up after them, choosing both steps by
 * file type. CATIA V4 goes through functions called in translator libraries, STEP has calls of its
 * own that depend on direction and flags, and the other types find a matching pair in a table of
 * hooks. Preparation and clean-up belong together, so callers pass the same type to both. The
 * CATIA V4 import runs its whole sequence of prepare, read and finish by itself.
 */
#include "qdutilsint/part_files/bui_part_foreign.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "modelstore/part_foreign.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "src/part_files/translator.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;

constexpr char source[] = "bui_part_foreign";

// The three 242 types are matched as a range, so their constants must stay next to one another
// with CFI_step_242 first and CFI_step_242_packed last.
bool bui_Part__IsStepFileType(int type) {
    return type == CFI_step_203 || type == CFI_step_214 || (type >= CFI_step_242 && type <= CFI_step_242_packed);
}

// ---- Hooks ----
namespace {
struct Hooks {
    int type, other_type;
    void (*prep)(const char* file);
    void (*post)();
};
}  // namespace

// Each row serves two types, with CFI_obj given twice as it has no partner. The lambdas adapt
// functions whose parameters differ from those of prep.
constexpr Hooks hooks[] = {
    {CFI_catia_v5_part, CFI_catia_v5_product,
     [](const char* file) { UI_PART_foreign_catiav5_prep(file, TRANCATV5_saveas_operation); },
     UI_PART_foreign_catiav5_post},
    {CFI_iges, CFI_iges_long, [](const char*) { UI_PART_foreign_iges_prep(); }, UI_PART_foreign_iges_post},
    {CFI_acis_text, CFI_acis_binary, UI_PART_foreign_acis_prep, UI_PART_foreign_acis_post},
    {CFI_dxf, CFI_dwg, UI_PART_foreign_dxfdwg_prep, UI_PART_foreign_dxfdwg_post},
    {CFI_obj, CFI_obj, [](const char*) { UI_PART_foreign_wavefront_obj_prep(); }, UI_PART_foreign_wavefront_obj_post}};

static const Hooks* find_hooks(int type) {
    for (const Hooks& pair : hooks)
        if (pair.type == type || pair.other_type == type) return &pair;
    return nullptr;
}

// A type that names a later protocol than the customer's default gets what it names.
static int protocol_to_write(int type) {
    // With 203 as the default, a 214 file is written as 214. A 203 file with 214 as the default is
    // written as 214 too, since the default wins in all other cases.
    const int preferred = PART_foreign_settings().step_translator_type;
    return type == CFI_step_214 && preferred == UI_PART_step_203 ? UI_PART_step_214 : preferred;
}

// Only CATIA V4 can return a failure; it leaves at once with its translator's result. A STEP
// export gets the chosen protocol, a STEP import with step_hooks gets 203, and a type without
// hooks passes through with 0.
int bui_Part__ForeignPrep(const char* file, int type, bool exporting, bool step_hooks) {
    if (type == CFI_catia_v4_model) return bui_Part__trans_catia_prep(file, TRANCAT_export_operation);
    if (bui_Part__IsStepFileType(type) && (exporting || step_hooks))
        UI_PART_foreign_step_prep(exporting ? protocol_to_write(type) : UI_PART_step_203);
    if (const Hooks* pair = find_hooks(type)) pair->prep(file);
    return 0;
}

// Clean-up for STEP depends on step_hooks alone, whichever way the file went.
void bui_Part__ForeignPost(const char*, int type, bool step_hooks) {
    if (type == CFI_catia_v4_model) bui_Part__trans_catia_post();
    if (bui_Part__IsStepFileType(type) && step_hooks) UI_PART_foreign_step_post();
    if (const Hooks* pair = find_hooks(type)) pair->post();
}

// ---- CATIA V4 ----
static const ERROR_texts errors{{TRANCAT_not_installed, "The CATIA V4 translator is not installed."},
                                {TRANCAT_no_entry, "The CATIA V4 translator is incomplete."},
                                {TRANCAT_not_prepared, "The CATIA V4 translator could not be prepared."}};

int bui_Part__trans_catia_prep(const char* file, TRANCAT_op_type_e_t op) {
    ERROR_check(op == TRANCAT_import_operation || op == TRANCAT_export_operation, source,
                "TRANCAT_import_operation == op || TRANCAT_export_operation == op");
    return bui_Part__CallTranslator<TRANCAT_prep_t>(PART_format::catia_v4, "TRANCAT_prep", nullptr, [&](auto& prepare) {
        return prepare(file, nat110("Converting CATIA solids.\nClick Stop to interrupt."), nat110("Converting solids"),
                       op);
    });
}

// The library is unloaded last, after the call into it has returned.
void bui_Part__trans_catia_post() {
    bui_Part__CallTranslator<void(int)>(PART_format::catia_v4, "TRANCAT_post", "\n\nFatal error in TRANCAT_post.\n\n",
                                        [](auto& finish) { finish(0); });
    PART_unload_library(PART_format::catia_v4);
}

// Bad arguments end with TRANCAT_not_prepared before a library is used. After that the clean-up
// runs whatever happens, and an error of the import is returned in preference to one of the
// clean-up.
int bui_Part__ImportCatiaV4File(const char* file, int layer_mode, const Math::Matrix3* matrix,
                                const Math::Point3* point, double scale) {
    const bool is_sound =
        ERROR_check(file && matrix && point, source, "NULL != filename && NULL != matrix && NULL != point") &&
        ERROR_check(layer_mode == TRANCAT_work_layer || layer_mode == TRANCAT_source_layers, source,
                    "0 == layer_mode || 1 == layer_mode") &&
        ERROR_check(scale > 0, source, "scale > 0.0");
    if (!is_sound) return TRANCAT_not_prepared;
    const int error = ERROR_catch(source, [&] {
        if (bui_Part__trans_catia_prep(file, TRANCAT_import_operation) != MT_OK)
            ERROR_raise(TRANCAT_not_prepared, source, __LINE__, "\n\ntrans_catia_prep returned a non-zero result.\n\n");
        using Import = void(const char*, int, const Math::Matrix3*, const Math::Point3*, double,
                            const TRANCAT_import_settings_s*, int);
        bui_Part__CallTranslator<Import>(PART_format::catia_v4_import, "TRANCAT_import", nullptr, [&](auto& read) {
            read(file, layer_mode, matrix, point, scale, &PART_foreign_settings().catia_v4_import, 0);
        });
        PART_unload_library(PART_format::catia_v4_import);
        return 0;
    });
    // Caught separately, so that the translator is finished and unloaded even when preparing or
    // reading has raised an error.
    const int post_error = ERROR_catch(source, [] {
        bui_Part__trans_catia_post();
        return 0;
    });
    return error ? error : post_error;
}

void bui_Export_RapidProto() { UIFW_create_command("QDS::DexUI::STLExport"); }
