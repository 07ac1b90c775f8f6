// Save As of the work part alone.
#include <algorithm>
#include <set>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/localize.h"
#include "modelstore/part_close.h"
#include "modelstore/part_container.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "part_files.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "scriptrec/part.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

using namespace QDS;

constexpr char source[] = "bui_part_save_as";
constexpr System::L10N::Localizer localize{source};
constexpr int not_accepted = -1;

// ---- Saving ----
// Whoever goes on with the copy would lose what others have saved since.
bool bui_Part__MaySaveOlderState(tag_t part) {
    if (RTENV_is_under_automation() || !PART_is_overtaken(part)) return true;
    return mtWarningDialog(nat110("Save As"),
                           {UString::format(nat110("%s has changed on disk since you opened it."),
                                            PART_name_for_display(PART_leaf_name, part))
                                .to_locale(),
                            nat110("Do you want to save the state that you have? It lacks the changes made there.")},
                           MT_yes_or_no()) == MT_OK;
}

int bui_Part__SaveAsFile(tag_t part, const std::string& name) {
    CALLBACK_call_list(PART_pre_save_as_reason(), &part);
    Part::SaveFailure components;
    const int error =
        ERROR_catch(source, [&] { return OrvaneOpen::BasePart.SaveAs.journalled(part, name, &components); });
    CALLBACK_call_list(PART_post_save_as_reason(), &part);
    bui_Part__TellFailures(nat110("Save As"), components);
    return bui_Part__ShortenError(error);
}

// Another name may help against an error of the file system.
static std::optional<int> report(int error) {
    bui_Part__ReportOperationResult(false, bui_Part_save_as, error);
    if (!error) mtStatusAreaImmediate(nat110("Part file saved"));
    return error < 0 ? std::nullopt : std::optional(error);
}

// A foreign file holds the components' geometry itself, and so lacks that of the unloaded ones.
static void tell_of_unloaded_components(tag_t part) {
    std::vector<std::string> lines{nat110("These components are not loaded, and were left out of the file:")};
    if (const tag_t root = OCC_ask_root_of_occ_part(part))
        OCC_apply_to_part_occ_tree(root, [&](tag_t component) {
            const bool is_loaded = OCC_is_part_of_part_occ_loaded(component);
            if (!is_loaded) lines.push_back(OCC_ask_full_name(component));
            return is_loaded;
        });
    if (lines.size() > 1 && !RTENV_is_under_automation())
        bui_Part__ShowLines(MT_warning_notice, nat110("Save As"), lines);
}

std::optional<int> bui_Part__SaveAsForeign(tag_t part, const std::string& name, int file_type) {
    if (PART_is_hidden_name(name)) {
        bui_Part__RefuseSaveAsName(bui_Part_name_empty, {});
        return std::nullopt;
    }
    if (mod_file_test("Save As")) return MT_CANCEL;  // the file would have the geometry as it was
    if (!PART_ask_translator(name).write) {          // the user may choose another type
        MT_notice(MT_error_notice, nat110("Save As"), {ERROR_decode(PART_no_translator)});
        return std::nullopt;
    }
    if (bui_Part__ConfirmReplaceFile(name.c_str(), CFI_get_file_type(name)) != MT_OK) return std::nullopt;
    return report(ERROR_catch(source, [&] {
        bui_Part__ForeignPrep(name.c_str(), file_type, true, true);
        const int error = bui_Part__SaveAsFile(part, name);
        bui_Part__ForeignPost(name.c_str(), file_type, true);
        if (!error) tell_of_unloaded_components(part);
        return error;
    }));
}

// ---- Managed mode ----
static std::set<std::string> ask_native_references(tag_t part) {
    std::set<std::string> files;
    for (const tag_t user : OCC_ask_parts_in_assembly(part))
        for (const std::string& file : PART_ask_files_in_use(user))
            if (!QDMGR_is_managed_file_name_string(file)) files.insert(file);
    files.erase(PART_ask_filename_of_part(part));
    return files;
}

// A component may follow its assembly, which then can't go first.
static bool depends_on(tag_t part, const std::string& file) {
    std::vector<tag_t> users{part};
    for (std::size_t i = 0; i < users.size(); ++i)
        for (const tag_t user : PART_ask_users(users[i]))
            if (!std::ranges::count(users, user)) users.push_back(user);
    return std::ranges::count(users, PART_ask_part_of_filename(file));
}

static std::set<std::string> ask_assemblies(tag_t part) {
    std::set<std::string> files;
    for (const tag_t assembly : OCC_ask_parents_of_part(part)) files.insert(PART_ask_filename_of_part(assembly));
    return files;
}

static std::string list(const std::set<std::string>& files) {
    std::string names;
    for (const std::string& file : files)
        names += (names.empty() ? "" : ", ") + PART_name_for_display(PART_simple_name, file);
    return names;
}

static bool refuse_native_references(tag_t part) {
    std::set<std::string> first = ask_native_references(part);
    std::erase_if(first, [&](const std::string& file) { return depends_on(part, file); });
    if (first.empty()) return false;
    MT_notice(MT_information_notice, localize("FileSaveErrorMessageLine2", "Save", "File->Save"),
              {UString::format(nat110("%s refers to parts from outside the database: %s."),
                               PART_name_for_display(PART_simple_name, part), list(first))
                   .to_locale(),
               nat110("Make each of them the work part, and save that there first by Save As.")});
    return true;
}

static void tell_simulation(tag_t part) {
    constexpr int idealised_model = 3, simulation = 89, design_simulation = 68;
    const std::vector<tag_t> users = PART_ask_referencing_fem_parts(part);
    if (PART_ask_facts(part).cae_data_set == idealised_model && !users.empty() &&
        PART_ask_facts(users[0]).cae_data_set) {
        std::pair user_and_file{users[0], PART_ask_filename_of_part(part)};
        CALLBACK_call_list(CALLBACK_add_reason("SFEM: set fem cad filename"), &user_and_file);
    }
    if (AP_ask_application() == simulation || AP_ask_application() == design_simulation)
        CALLBACK_call_list(CALLBACK_add_reason("SFEM update navigator reason"), &part);
}

static std::optional<int> save_managed(tag_t part, std::string name) {
    if (name.empty()) name = PART_ask_filename_of_part(part);  // most often only the revision changes
    if (bui_Part__SaveAsFileBox(nat110("Enter new file name"), nat110("Save As"), &name, bui_Part__SaveAsFilter(part),
                                part) != MT_OK)
        return not_accepted;
    const bool was_new = PART_is_new(part);
    const int error = bui_Part__SaveAsFile(part, name);
    if (!error) tell_simulation(part);
    const std::optional<int> result = report(error);
    if (const std::set<std::string> assemblies = ask_assemblies(part); !error && !was_new && !assemblies.empty())
        mtStatusAreaImmediate(UString::format(nat110("Part file saved. It has replaced the former one in %s: for good, "
                                                     "if saved under the same name."),
                                              list(assemblies))
                                  .to_locale());
    if (const std::set<std::string> next = ask_native_references(part); !error && !next.empty())
        mtStatusAreaImmediate(
            UString::format(nat110("Part file saved. It refers to %s, which has to go there next."), list(next))
                .to_locale());
    return result;
}

// ---- Files ----
static int ask_name(tag_t part, int filter, std::string* name) {
    constexpr int manufacturing = 16;
    const auto ask = [&](const char* cue, const char* title) {
        return bui_Part__SaveAsFileBox(nat110(cue), nat110(title), name, filter, part);
    };
    if (AP_ask_application() == manufacturing)
        return OCC_ask_root_of_occ_part(part)
                   ? ask("Enter new CAM setup assembly part file name", "Save CAM Setup Assembly Part As")
                   : ask("Enter new CAM setup part file name", "Save CAM Setup Part As");
    if (const std::string folder = bui_Part__MotionFolder(part); !folder.empty())
        *name = PART_add_leaf(folder, PART_name_for_display(PART_simple_name, part));
    else if (name->empty())
        *name = PART_ask_filename_of_part(part);  // with its folder, or the copy lands where the user saved last
    return ask("Enter new file name", "Save As");
}

static std::vector<std::string> texts_for_existing(tag_t part) {
    if (PART_is_cae_part(part))
        return {nat110("A file with the same base name already exists."),
                nat110("Please enter a different base file name.")};
    return {nat110("This file already exists."), nat110("Enter a different name.")};
}

static std::optional<int> save_file(tag_t part, std::string& name) {
    const int filter = bui_Part__SaveAsFilter(part);
    if (ask_name(part, filter, &name) != MT_OK) {
        const bool was_refused = PART_ask_facts(part).encrypted && PART_is_foreign_file_type(name);
        return was_refused ? MT_CANCEL : not_accepted;
    }
    const int foreign_type = bui_Part__ForeignTarget(filter, &name);
    if (const int problem = foreign_type ? 0 : bui_Part__CheckSaveAsName(PART_ask_filename_of_part(part), name)) {
        bui_Part__RefuseSaveAsName(problem, texts_for_existing(part));
        return std::nullopt;
    }
    if (!bui_Part__CheckMotionFolder(part, name, "MotionSaveAsErrorTitle", "MotionSaveAsErrorMsg")) return std::nullopt;
    return foreign_type ? bui_Part__SaveAsForeign(part, name, foreign_type) : report(bui_Part__SaveAsFile(part, name));
}

int bui_Part__SaveAsWorkPart() {
    const tag_t part = CONTEXT_ask_work_part();
    if (!part) ERROR_internal(source, __LINE__, "No work part");
    const bool managed = RTENV_ask_qdmanager_active();
    if (managed && refuse_native_references(part)) return not_accepted;
    if (!bui_Part__MaySaveOlderState(part)) return not_accepted;
    std::string tried;
    while (true) {
        FSPEC name = PART_ask_filename_of_part(part);
        if (bui_Part__fileUI(&name, bui_Part_exit_save_as) > 0) {
            if (TAG_ask<PART_part>(part)) PART_add_to_ruf_list(part);
            return 0;
        }
        if (const int error = name.empty() ? 0 : PART_create_full_filename(FSPEC(name), &name)) {
            MT_notice(MT_error_notice, nat110("Save As"), {ERROR_decode(error)});
            return error;
        }
        if (!PART_is_foreign_file_type(tried)) tried = name;  // else the box comes back with the type that was chosen
        if (const std::optional<int> result = managed ? save_managed(part, name) : save_file(part, tried))
            return *result;
    }
}

int bui_Part_SaveAs() {
    if (RTENV_ask_qdmanager_active()) return bui_Part__SaveAsWorkPart();
    constexpr int least_width = 32;
    int count = 0, width = least_width;
    bui_Part_save_as_list list = bui_Part__CollectSaveAsParts(&count, &width);
    if (count < 0) return 0;
    if (count == 0) return bui_Part__SaveAsWorkPart();
    const bui_Part_outcome outcome = bui_Part__SaveAsWithDependents(std::move(list), width);
    if (outcome == bui_Part_outcome::saved) bui_Part__ListSessionWhereUsed();
    return outcome == bui_Part_outcome::not_saved;
}
