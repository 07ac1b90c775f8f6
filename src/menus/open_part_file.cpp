/*
 * Opens part files, CATIA files among them, and deals with the part file that an earlier
 * translation has left. MENU__open_part_file takes the full path: it looks for an open part, asks
 * about replacing the old file and puts it aside, opens the new one, restores the context, and
 * lets the old file go once a part is there. MENU__load_part goes straight to opening. Both share
 * open_and_report, which cleans up after the v4 translator and reports problems, so callers just
 * see null or false.
 */
#include <optional>

#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/part_foreign.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/part.h"
#include "src/menus/part_file.h"
#include "src/part_files/translator.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

static constexpr const char* source = "menu_select_part";

// ---- The translator library ----
void MENU__trans_catia_prep(const std::string& file) {
    const auto use = [&](auto& prepare) {
        if (prepare(file.c_str(), "Converting CATIA solids.\nClick Stop to interrupt.", "Converting solids",
                    TRANCAT_import_operation) != MT_OK)
            ERROR_raise(TRANCAT_not_prepared, source, __LINE__, "\n\ntrans_catia_prep returned a non-zero result.\n\n");
    };
    bui_Part__CallTranslator<TRANCAT_prep_t>(PART_format::catia_v4, "TRANCAT_prep",
                                             "\n\nFatal error in TRANCAT_prep.\n\n", use);
}

void MENU__trans_catia_post() { bui_Part__trans_catia_post(); }

static bool is_v4_file(const std::string& file) {
    return CFI_get_file_type(file) == CFI_catia_v4_model || CFI_get_file_type(file) == CFI_catia_v4_export;
}
static bool is_v5_file(const std::string& file) {
    return CFI_get_file_type(file) == CFI_catia_v5_part || CFI_get_file_type(file) == CFI_catia_v5_product;
}

// ---- The part that an earlier translation has left ----
namespace {
// answer is MT_OK, the user's reply, or 0 where there was nothing to ask. file is empty when
// nothing has to be removed.
struct Replacement {
    int answer;
    std::string file{};  // that has to go for it
};

// Undo brings no file back, so it is only put aside until the new part is there.
class FileAside {
public:
    explicit FileAside(std::string file)
        : m_file(std::move(file)), m_aside(m_file + "." + CFI_create_unique_filename()) {
        ERROR_raise_if(CFI_rename_file(m_file, m_aside));
    }
    FileAside(const FileAside&) = delete;
    // Unless discard was called, the old file gets its name back, so every early return restores
    // it. A failure is just logged, as a destructor must not raise an error.
    ~FileAside() {
        if (const int error = m_discarded ? CFI_delete_file(m_aside) : CFI_rename_file(m_aside, m_file))
            ERROR_lprintf("%s is left over: %s\n", m_aside.c_str(), ERROR_decode(error).c_str());
    }
    void discard() { m_discarded = true; }

private:
    // m_file must stay declared before m_aside, whose initial value is built from it. The name put
    // aside is the old one plus a dot and a unique name, and so stays in the same folder.
    const std::string m_file, m_aside;
    bool m_discarded = false;
};
}  // namespace

static bool is_translated(const std::string& file) {
    static constexpr int other_types[] = {
        CFI_step_203,  CFI_step_214, CFI_step_242, CFI_step_242_xml, CFI_step_242_packed, CFI_iges,
        CFI_iges_long, CFI_dxf,      CFI_dwg,      CFI_acis_text,    CFI_acis_binary};
    return is_v4_file(file) || is_v5_file(file) || std::ranges::count(other_types, CFI_get_file_type(file));
}

// Gives MT_OK at once for a file that needs no translation, and 0 if no translated file exists or
// a part of that name is open. Otherwise the user decides, and just MT_OK names a file to remove.
// A v5 file under interop is updated in place, so its translated part has to stay.
static Replacement ask_to_replace(const std::string& file) {
    if (!is_translated(file)) return {MT_OK};
    std::string mapped;
    if (const int error = PART_map_foreign_name(file, &mapped))
        ERROR_raise(error, source, __LINE__, "Error returned from PART_map_foreign_name call.");
    // Beside an open part of that name the new one gets another.
    if (CFI_ask_file_exist(mapped) != 0 || PART_ask_part_of_filename(mapped)) return {0};
    const std::string exists = QDS::UString::format(nat110("%s already exists."), mapped.c_str()).to_locale();
    const int answer = MT_user_controlled_question("Assemblies_ReplaceTranslatedPart", "Open Part",
                                                   {exists, nat110("Do you want to replace it?")});
    const bool is_updated_in_place = is_v5_file(file) && PART_is_catv5_interop();
    return {answer, answer == MT_OK && !is_updated_in_place ? mapped : ""};
}

// Deletes the old file at once, without the way back that FileAside gives. A null filename counts
// as nothing to overwrite and gives MT_OK.
int MENU_check_translated_file_for_overwrite(const char* filename) {
    if (!ERROR_check(filename, source, "NULL != filename")) return MT_OK;
    const auto [answer, former] = ask_to_replace(filename);
    ERROR_raise_if(former.empty() ? 0 : CFI_delete_file(former));
    return answer;
}

// ---- Opening ----
static int (*delete_preview)(bool) = nullptr;
// Null is accepted and means no callback; MENU__open_part_file tests for it before it opens a v5
// file.
void MENU_register_delete_preview_callback(int (*callback)(bool)) { delete_preview = callback; }

// False means that the name could not be mapped, which has then been reported. True with a null
// *part means that no fully loaded part comes from this file.
bool MENU__find_open_part(const std::string& file, tag_t* part) {
    std::string mapped;
    const int error = PART_map_foreign_name(file, &mapped);
    // Starts out as failed, since it is used just for the report of a mapping error.
    KQ_PART_load_status_s status{.failed = true, .entries = {}};
    if (error) bui_Part_OpenError(file.c_str(), error, &status);
    const tag_t open = error ? NULL_TAG : PART_ask_part_opened_from(file);
    *part = PART_is_part_fully_loaded(open) ? open : NULL_TAG;
    return !error;
}

// before_report runs after the opening and before any message, so the caller can put its state in
// order first. Load entries without a failure are reported too, but the part is still returned.
static tag_t open_and_report(const std::string& file, const std::function<void()>& before_report) {
    tag_t part = NULL_TAG;
    KQ_PART_load_status_s status;
    const int error = OrvaneOpen::PartCollection.OpenBase.journalled(file, &part, &status);
    if (is_v4_file(file)) MENU__trans_catia_post();
    before_report();
    if (error || status.failed || !status.entries.empty()) bui_Part_OpenError(file.c_str(), error, &status);
    return error || status.failed ? NULL_TAG : part;
}

// Neither looks for an open part nor asks about an old translation; the caller has to do so
// beforehand if it matters.
tag_t MENU__load_part(const std::string& file) {
    if (is_v4_file(file)) MENU__trans_catia_prep(file);
    return open_and_report(file, [] {});
}

static std::string describe(const CONTEXT_s& context) {
    return OM_ask_user_name(context.root_part) + ", working in " + OM_ask_user_name(context.work_part);
}

static void restore_context(const CONTEXT_s& original) {
    static bool has_complained = false;
    // The complaint appears once per session, as the flag is static and is set just when the
    // contexts differ. The restoring below happens each time.
    if (const CONTEXT_s current = CONTEXT_ask_user_root_part_context();
        current != original && !std::exchange(has_complained, true)) {
        ERROR_lprintf("original RootPartContext: \n%s\n", describe(original).c_str());
        ERROR_lprintf("current  RootPartContext: \n%s\n", describe(current).c_str());
        ERROR_assertion_failed(source, __LINE__,
                               "User root part context has not been restored below JA_PART_open_base");
    }
    CONTEXT_restore(original);
}

bool MENU__open_part_file(const std::string& file, std::string* opened) {
    tag_t open = NULL_TAG;
    if (!MENU__find_open_part(file, &open)) return false;
    if (open) {
        *opened = PART_ask_filename_of_part(open);
        return true;
    }
    const auto [answer, former] = ask_to_replace(file);
    // Any other answer goes on to the opening, with nothing put aside unless it was MT_OK.
    if (answer == MT_CANCEL) return false;
    // Declared before change and therefore destroyed after it: if the opening fails, the undo step
    // ends first and then the old file gets its name back.
    std::optional<FileAside> aside;
    if (!former.empty()) aside.emplace(former);

    if (is_v4_file(file)) MENU__trans_catia_prep(file);
    // Must be noted before the opening, which may change the displayed and the work part.
    const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
    if (is_v5_file(file) && delete_preview) delete_preview(false);
    UNDO_change change("load selected part", UNDO_hidden);
    const tag_t part = open_and_report(file, [&] { restore_context(context); });
    if (!part) return false;
    // From here on the new part stands: the undo step is kept and the old file is deleted on
    // return. Doing either before the test of part would lose the old state on a failure.
    change.keep();
    if (aside) aside->discard();
    *opened = PART_ask_filename_of_part(part);
    return true;
}
