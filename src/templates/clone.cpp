#include "qdutilsint/templates/clone.h"

#include <set>

#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/text.h"
#include "defaultset/defaults.h"
#include "groupaid/ui_assy.h"
#include "internal.h"
#include "modelstore/part_confinement.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/explorer.h"
#include "qdutilsint/templates/simulation.h"
#include "qdutilsint/templates/work_part.h"
#include "rules.h"
#include "scriptrec/component_assembly.h"
#include "scriptrec/part.h"
#include "scriptrec/tooling.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/question.h"

using namespace QDS;
constexpr char source[] = "khc_te_rename";

namespace {
struct Session {
    std::unique_ptr<KRU_clone> clone;  // that is prepared
    std::string file;                  // of the template
    std::vector<tag_t> copied;         // parts, the last time
    tag_t result = NULL_TAG;
    bool from_replacement_dialog = false;
};
Session& session() {
    static auto& session = *new Session;
    return session;
}

// What is copied along with the work part. Only looks, and loads what is not loaded yet.
class RelatedParts {
public:
    explicit RelatedParts(KRU_clone& clone) : m_clone(clone) {}
    void collect(tag_t part);  // raises its errors, with the file's name

private:
    void collect_drawings(tag_t part);
    std::string find_drawing(const std::string& name, const std::string& template_file) const;

    KRU_clone& m_clone;
    std::set<tag_t> m_visited;
};
}  // namespace

KRU_clone* KHC_TE_get_clone_object() { return session().clone.get(); }
tag_t KHC_TE_get_cpd_part_tag() { return session().result; }
tag_t KHC_TE_get_original_work_part() { return KHC_TE__ask_original().part; }
void KHC_TE_clean_up_rename_objects() { session().clone.reset(); }
void KHC_TE_set_value_from_replacement_dialog(bool replaces) { session().from_replacement_dialog = replaces; }

std::vector<tag_t> KHC_TE__ask_copied_parts() { return session().copied; }

// ---- Related parts ----
static bool is_marked(tag_t part) {
    const auto value = Attr::GetUserAttribute(part, "MWK_CLONE");
    const auto* text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text && UString(*text).equal_i("true");
}

std::string RelatedParts::find_drawing(const std::string& name, const std::string& template_file) const {
    if (VAULT_service().active) {
        if (VAULT_is_managed_name(name)) return name;
        mtWarningDialog(nat110("Template Explorer"),
                        {nat110("A native drawing cannot be loaded and renamed in managed mode.")}, {{"OK"}});
        ERROR_lprintf("MWK rename: Bad drawing name %s\n", name.c_str());
        return "";
    }
    const std::string beside = PART_add_leaf(CFI_split_filespec(template_file).directory, PART_get_leaf(name));
    for (const std::string& file : {PART_resolve_file_spec(name), beside})
        if (PART_file_exists_already(file) && PART_may_refer(template_file, file)) return file;
    return "";
}

void RelatedParts::collect_drawings(tag_t part) {
    auto* simulation = KHC_TE__ask_cae_utils();
    if (simulation) simulation->StartDrawings(part, true);
    templates::start_rules(part);
    const std::string name = templates::ask_template_class(part);
    if (name.empty()) return;
    ERROR_raise_if(templates::compile(part, name));
    const templates::Rules rules(part, name);
    if (simulation && rules.has(templates::simulation_parts))
        simulation->TakeParts(rules.formula(templates::simulation_parts), part);
    for (const std::string& drawing : rules.unquoted(templates::drafting_parts))
        if (const std::string file = find_drawing(drawing, PART_ask_filename_of_part(part)); !file.empty())
            m_clone.Add(file);
}

void RelatedParts::collect(tag_t part) {
    collect_drawings(part);
    for (const tag_t instance : OCC_ask_instances_of_part(part)) {
        const tag_t child = OCC_ask_child_of_instance(instance);
        if (!child) {  // nobody knows whether it is to be copied
            const std::string file = TAG_ask<OCC_instance>(instance)->GetChildFile();
            ERROR_lprintf("Failed to load component while finding related parts %s: %d\n", PART_get_leaf(file).c_str(),
                          PART_not_found);
            throw Error::Exception(PART_not_found, PART_get_leaf(file) + ": " + ERROR_decode(PART_not_found));
        }
        if (!is_marked(child) || !m_visited.insert(child).second) continue;
        PART_ensure_parts_fully_loaded({child});
        m_clone.Add(PART_ask_filename_of_part(child));
        collect(child);
    }
}

// ---- Preparing ----
static KRU_naming_e ask_naming() {
    static const char* const variable = std::getenv("QDII_REUSE_LIBRARY_CLONE");
    if (variable && UString(variable).equal_i("SaveAs")) return KRU_ask_names;
    int method = KRU_number_names;
    cdUIgetDefault("KRU_Part_Copy_Method", CD_integer, 0, &method);
    return method == KRU_ask_names || method == KRU_number_names ? KRU_naming_e(method) : KRU_keep_names;
}

static std::string ask_name(const std::string& proposal) {
    std::string name = proposal;
    const int response = BUI_create_filebox(BUI_new_part_box, nat110("Name the copy"), nat110("Copy Template"), &name);
    return response == MT_OK ? name : "";
}

// Beside the assembly. The library stays as it is, also for a template that is displayed itself.
static std::string ask_folder() {
    const std::string file = PART_ask_filename_of_part(CONTEXT_ask_root_part());
    return PART_ask_confining_folder(file).empty() ? CFI_split_filespec(file).directory : CFI_get_default_directory();
}

static void check_item_type(tag_t part) {
    const auto value = VAULT_service().active ? Attr::GetUserAttribute(part, "MWK_ITEM_TYPE") : std::nullopt;
    const auto* type = value ? std::get_if<std::string>(&*value) : nullptr;
    if (type && !UString(*type).equal_i(VAULT_part))
        ERROR_lprintf("%s\n", nat110("Invalid item type found in the MWK_ITEM_TYPE part attribute."));
}

static void prepare(KRU_clone& clone, const char* file) {
    clone.naming = ask_naming();
    clone.ask_name = ask_name;
    clone.folder = ask_folder();
    clone.Add(file);
    RelatedParts(clone).collect(CONTEXT_ask_work_part());
    if (auto* simulation = KHC_TE__ask_cae_utils()) {
        simulation->AddParts(&clone);
        simulation->AddFurtherParts(&clone);
    }
    check_item_type(CONTEXT_ask_work_part());
}

int KHC_TE_rename_assembly(const char* file, bool reopen) {
    session().clone = std::make_unique<KRU_clone>();
    session().file = file;
    session().result = CONTEXT_ask_work_part();
    KRU_clone& clone = *session().clone;
    try {
        prepare(clone, file);
    } catch (const Error::Exception& error) {
        KHC_TE_clean_up_rename_objects();
        KHC_TE__error_dialog(error.what());
        return error.GetCode();
    }
    // Nobody may edit the library's own parts meanwhile.
    auto* simulation = KHC_TE__ask_cae_utils();
    if (!clone.in_session || (simulation && simulation->WantsCopyAtOnce()))
        return KHC_TE_execute_rename_assembly(reopen);
    if (session().from_replacement_dialog)
        for (KRU_clone_item_s& item : clone.AskItems()) item.is_retained = false;
    return 0;
}

// ---- Putting the copy in place ----
static int replace_component(tag_t component, const std::string& copy) {
    const tag_t above = OCC_ask_parent_of_part_occ(component);
    KHC_TE_setWorkPart(OCC_ask_prototype_of_occ(above), OCC_ask_parent_of_part_occ(above) ? above : NULL_TAG);
    if (const int error =
            OrvaneOpen::Assemblies::ComponentAssembly.SubstituteComponent.journalled(component, {.file = copy}))
        return error;
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(UNDO_QD_ask_latest_mark())) return error;
    return OrvaneOpen::PartCollection.SetWorkComponent.journalled(component);
}

static int replace_displayed_part(const std::string& copy) {
    return UI_ASSY_open_display_part(copy, {.undo_step = false}) ? 0 : KRU_cancelled;  // the user has been told
}

static int put_in_place(const std::string& copy, bool reopen) {
    if (reopen) return BASE_open_part_quietly(copy, nullptr, nullptr);
    const tag_t component = CONTEXT_ask_work_occ();
    return component ? replace_component(component, copy) : replace_displayed_part(copy);
}

static void tell_simulation(KRU_clone& clone) {
    auto* simulation = KHC_TE__ask_cae_utils();
    if (!simulation) return;
    simulation->StartAfterCopy();
    simulation->TakeWorkPart(CONTEXT_ask_work_part());
    if (clone.in_session) simulation->FinishOwnCopies();
    simulation->EndAfterCopy();
}

// All copies are made and used, or none stays.
static int execute(KRU_clone& clone, bool reopen) {
    if (const int error = OrvaneOpen::Tooling::CloneObject.Execute.journalled(clone)) return error;
    session().copied.clear();
    for (const KRU_clone_item_s& item : clone.AskItems())
        if (const tag_t part = item.is_retained ? NULL_TAG : PART_ask_part_of_filename(item.file))
            session().copied.push_back(part);
    const std::string copy = clone.AskCopy(session().file);
    const int error = clone.in_session ? 0 : ERROR_catch(source, [&] {
        if (auto* simulation = KHC_TE__ask_cae_utils()) simulation->TakeCopies(session().file, &clone);
        return put_in_place(copy, reopen);
    });
    if (error) clone.Discard();
    session().result = PART_ask_part_of_filename(copy);
    return error;
}

int KHC_TE_execute_rename_assembly(bool reopen) {
    const std::unique_ptr<KRU_clone> clone = std::move(session().clone);
    if (!clone) return 0;
    const int error = ERROR_catch(source, [&] { return execute(*clone, reopen); });
    if (!error) {
        tell_simulation(*clone);
        return 0;
    }
    if (clone->AskFailed().empty())
        KHC_TE__report_error(error);
    else
        KHC_TE__error_dialog(PART_get_leaf(clone->AskFailed()) + ": " + ERROR_decode(error));
    return error;
}
