/*
 * Loads parts in full before their features are read, turns typed text into the name of a new
 * part, and traces links to the features they come from in other parts. Features are looked up
 * only once UI_PLEXA_ensure_part_loaded has succeeded. The name check works on two string slots of
 * the caller, the leaf and the default directory, and replaces their contents through store. When
 * the finished name is refused, the directory goes back to what it was.
 */
#include "qdutilsint/links/ui_plexa_utils.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "featurecore/parent_frec.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_facts.h"
#include "modelstore/stub.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/part.h"
#include "shapeops/ip.h"
#include "shapeops/link_facts.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/trees/uifw_navigator.h"

static const char source[] = "ui_plexa_utils";

// ---- Parts ----
bool UI_PLEXA_ensure_part_loaded(tag_t part) {
    if (!PART_is_partially_loaded(part)) return true;
    KQ_PART_load_status_s status;
    const int error = OrvaneOpen::BasePart.LoadFully(part, &status);
    // A bad managed name is logged and the status still decides the result; other errors leave the
    // function here.
    if (error && error != PART_bad_managed_name) ERROR_raise(error, source, __LINE__);
    JAM_log_failure(error);
    // Loading can succeed as a call and still list trouble with single parts, so both the flag and
    // the entries must be clear.
    if (!status.failed && status.entries.empty()) return true;
    bui_Part_OpenError(PART_ask_filename_of_part(part).c_str(), 0, &status);
    return false;
}

bool UI_PLEXA__exclude_work_part(bool, tag_t part, void*) {
    // True for a part that is neither the root nor the work part nor a UDF file.
    return part != CONTEXT_ask_root_part() && part != CONTEXT_ask_work_part() && !IP_ask_facts(part).udf_file;
}

void UI_PLEXA_set_uicomp_invisible_if_edit_in_cpd_parts(tag_t object, QDS::UICOMP* component) {
    const tag_t part = PART_ask_part_of_object(object);
    // Hides the component but does not show it again for other objects.
    if (component && (PART_ask_facts(part).workset || IP_ask_facts(part).shape_design)) component->SetVisible(false);
}

// ---- The name of a new part ----
static void store(char** slot, const char* text) { SM_free(std::exchange(*slot, SM_string_copy_persistent(text))); }

void ui_plexa_store_part_name(const char* name, char** leaf_name, char** default_dir) {
    if (!name || !*name) return;
    // With the manager active the whole name is the leaf, since it is not a path. A name without a
    // directory keeps the stored default_dir.
    const auto [directory, leaf] = RTENV_ask_qdmanager_active() ? CFI_filespec_s{"", name} : CFI_split_filespec(name);
    store(leaf_name, leaf.c_str());
    if (!directory.empty()) store(default_dir, directory.c_str());
}

static int ask_status_of_name(const std::string& name) {
    constexpr std::size_t longest = 3469;
    std::string full;
    // The length is tested first, so a name of 3470 characters is refused without being expanded,
    // while 3469 still goes on.
    if (name.size() > longest || PART_create_full_filename(name, &full)) return CFI_bad_name;
    return PART_validate_part_for_creation(name);
}

static void tell_what_is_wrong(int status) {
    if (status == PART_no_cloud_access) {
        const QDS::UString title =
            QDS::System::L10N::Localize(source, "UIPlexaCheckPartNameNoCloudWriteAccess", "No write access",
                                        "Assembly Navigator:Plexa->Create New Level");
        mtErrorDialog(title.to_locale(), {ERROR_decode(status)});
        return;
    }
    mtErrorDialog(nat110("Invalid Part Name"),
                  {nat110(status == PART_name_taken ? "A part file with the given name already exists in the directory."
                          : status == CFI_not_found ? "The directory does not exist."
                                                    : "The part name given is invalid.")});
}

char* ui_plexa_check_new_part_name(char* textData, char** leaf_name, char** default_dir) {
    // Missing text is reported and then treated like an empty name; a missing slot ends the call,
    // because the results could not be stored.
    ERROR_check(textData, source, "textData != NULL");
    if (!ERROR_check(leaf_name, source, "leaf_name != NULL") ||
        !ERROR_check(default_dir, source, "default_dir != NULL"))
        return nullptr;
    const std::string text = textData ? textData : "";
    if (text.empty()) {
        store(leaf_name, nullptr);
        mtErrorDialog(nat110("No Name Given"), {nat110("You have not specified a part name.")});
        return nullptr;
    }
    const auto validate = [&] {
        PART_validate_part_for_creation(text);  // its answer counts once the directory is known
        // Returning 0 drops the status, so the message below appears just for an error that is
        // raised. The check then goes on with the full name.
        return 0;
    };
    if (ERROR_catch(source, validate)) mtMessage("", {text, nat110("Invalid file name.")});

    // Has to be a copy, because storing the new name may free the string in the slot.
    const std::string former = *default_dir ? *default_dir : "";
    ui_plexa_store_part_name(text.c_str(), leaf_name, default_dir);
    // A leaf without a directory, or a managed name, is already the full name.
    const bool stands_alone = !*default_dir || !**default_dir || RTENV_ask_qdmanager_active();
    const std::string full = stands_alone ? *leaf_name : PART_add_leaf(*default_dir, *leaf_name);
    const int status = ask_status_of_name(full);
    if (!status) return SM_string_copy(full.c_str());
    tell_what_is_wrong(status);
    store(default_dir, former.empty() ? nullptr : former.c_str());  // else the next plain name would go there
    return nullptr;
}

// ---- Links ----
FEATURE_RECORD* ui_plexa_ask_parent_feature(tag_t object) {
    // Null also when the part could not be loaded in full.
    return UI_PLEXA_ensure_part_loaded(PART_ask_part_of_object(object)) ? MODL_ask_parent_frec(object) : nullptr;
}

// Returns the count and, if sources is given, an array allocated for the caller. With nothing
// found, or with a feature that is no extraction link, the array stays null and the count is 0.
int ui_plexa_ask_interpart_sources(FEATURE_RECORD* feature, tag_t** sources) {
    if (sources) *sources = nullptr;
    const auto* link = dynamic_cast<EXTRACT_link*>(feature);
    if (!link) return 0;
    // A set, so two parents made by the same feature count as one source.
    QDS::OM::Set found;
    for (const tag_t parent : IP_ask_interpart_parents(link->tag())) {
        // A parent that is not loaded, or has no feature to be found, stands for itself by its own
        // tag.
        const FEATURE_RECORD* maker = TAG_ask_tag_loaded(parent) ? ui_plexa_ask_parent_feature(parent) : nullptr;
        found.insert(maker ? maker->tag() : parent);
    }
    if (sources && !found.empty()) std::ranges::copy(found, *sources = SM_alloc_array<tag_t>(found.size()));
    return static_cast<int>(found.size());
}

int ui_plexa_ask_object_interpart_sources(tag_t object, tag_t** sources) {
    // An object without a feature gives 0, since the cast of a null feature fails too.
    return ui_plexa_ask_interpart_sources(ui_plexa_ask_parent_feature(object), sources);
}

void UI_PLEXA__collect_extractions(tag_t part, QDS::OM::Set* features) {
    if (!part || !UI_PLEXA_ensure_part_loaded(part)) return;
    for (EXTRACT_link* link : IP_ask_links_of_part(part)) {
        if (!FREC_is_browseable(link) && FREC_facts(link).owner) continue;  // hidden inside another feature
        const IP_status_e status = IP_ask_status_of_tag(link->tag());
        // Broken links are collected without asking for their sources; the others must have at
        // least one.
        if (status == IP_broken || status == IP_newly_broken || ui_plexa_ask_interpart_sources(link, nullptr))
            features->insert(link->tag());
    }
}
