/*
 * Opens or updates foreign parts, turns functions away from scenario parts, and widens a deletion
 * before it is carried out. A foreign file name is mapped to a part name first; a part already
 * found under that name is updated, and otherwise the file is opened and displayed. For a
 * deletion, the members that go with their group are added to the objects, the whole set is put on
 * the update's delete list, and then balloons are released from the parts list.
 */
#include "qdutilsint/menus/part_utilities.h"

#include <set>
#include <span>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/scope.h"
#include "defaultset/ferrox.h"
#include "featurecore/frec.h"
#include "featurecore/fset.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_interop.h"
#include "notework/plist.h"
#include "occtree/prom.h"
#include "planecurve/sketch_utils.h"
#include "qdutilsint/help/welcome.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/feature_set.h"
#include "scriptrec/part.h"
#include "scriptrec/parts_list.h"
#include "scriptrec/update.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/message.h"

// ---- Foreign parts ----
// The customer's defaults go before the session's preferences.
static void apply_defaults(CCD_ferrox_options_s& preferences) {
    // A default can only switch these first two options on, while construction geometry stays on
    // only if both sides want it. With a session value of 1 and a default of 0,
    // manufacturing_information stays 1 but construction_geometry becomes 0.
    preferences.manufacturing_information |= CCD_ferrox_defaults().manufacturing_information;
    preferences.only_design_parts |= CCD_ferrox_defaults().only_design_parts;
    preferences.construction_geometry &= CCD_ferrox_defaults().construction_geometry;
}

static int open_foreign_part(QDUTILSINT_foreign_part_t kind, const std::string& file, const std::string& mapped) {
    const QDS::Meanwhile preferences(CCD_ferrox_preferences());
    // The defaults are written into the session's own structure, which is passed by reference, and
    // for this kind of part only.
    if (kind == QDUTILSINT_ferrox_part) apply_defaults(CCD_ferrox_preferences());
    tag_t part = NULL_TAG;
    KQ_PART_load_status_s status;
    const int error = OrvaneOpen::PartCollection.OpenDisplay.journalled(file, &part, &status);
    // The dialog also appears for a part that did open but left entries in the load status. It
    // doesn't change the result: the caller gets the error of the open call alone.
    if (!part || status.failed || !status.entries.empty()) bui_Part_OpenError(mapped.c_str(), error, &status);
    return error;
}

int QDUTILSINT_connect_foreign_part(QDUTILSINT_foreign_part_t kind, const char* file_name) {
    std::string file = RTENV_ask_qdmanager_active() ? QDMGR_decode_cli_part_file(file_name) : "", mapped;
    // The name stays as it was given if there is no manager or the decoding comes back empty, so
    // file_name must not be null.
    if (file.empty()) file = file_name;
    if (const int error = PART_map_foreign_name(file, &mapped)) return error;
    const tag_t part = PART_ask_part_of_filename(mapped);  // the work part, or another
    const int error = part ? PART_interop_update_part(part, file) : open_foreign_part(kind, file, mapped);
    // Reached after a failed update or opening too; only a name that can't be mapped returns
    // before it.
    if (QDUTILSINT_is_millrush_mode()) QDUTILSINT_activate_welcome_screen();
    return error;
}

// ---- Scenarios ----
bool QDUTILSINT_error_if_scenario_part(tag_t part) {
    // True means that the user has already been told and the caller has to stop.
    if (!PART_is_scenario_part(part)) return false;
    mtErrorDialog("Error", {"This function cannot apply to a scenario part."});
    return true;
}

bool QDUTILSINT_is_scenario_app() {
    constexpr int scenario_application = 68;
    return AP_ask_application() == scenario_application;
}

// ---- Deleting ----
static bool takes_members_along(tag_t object) {
    // Objects of neither kind keep the answer false. A failed query is logged and doesn't hold up
    // the deletion.
    const auto* feature = TAG_ask<FEATURE_RECORD>(object);
    bool answer = false;
    if (FrecIsFeatureGroupOnly(feature))
        JAM_log_failure(OrvaneOpen::Features::FeatureGroup.GetDeleteMembers(object, &answer));
    else if (FSET_IsPartModuleFeature(feature))
        JAM_log_failure(OrvaneOpen::Features::PartModule.GetDeleteMembers(object, &answer));
    return answer;
}

static int log_for_deletion(std::span<const tag_t> objects) {
    // A set, so that an object which is both selected and a member of a selected group is logged
    // once.
    std::set<tag_t> all(objects.begin(), objects.end());
    for (const tag_t object : objects) {
        if (!takes_members_along(object)) continue;
        QDS::OM::Set members;
        FSET_GetAllMembersOfFeatureSet(TAG_ask<FEATURE_RECORD>(object), &members);
        // Instances are left out unless they are masters: of an ordinary feature, a plain instance
        // and a master instance, the first and the last are added.
        for (const FEATURE_RECORD* member : members.all<FEATURE_RECORD>())
            if (!ISET_is_an_instance_frec(member) || ISET_is_a_master_frec(member)) all.insert(member->tag());
    }
    // The sketcher gets the widened set, and gets it before anything is logged. Without that
    // interface the step is skipped.
    if (auto* sketcher = QDS::System::GetInterface<QDS::SketchUI::ISketchUtils>())
        sketcher->ReplacingDimsWithAutoDimWarning({all.begin(), all.end()});
    // The first error ends the loop, and what was logged before it stays on the list. The order is
    // that of the tags, not of the selection.
    for (const tag_t object : all)
        if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(object)) return error;
    return 0;
}

static void release_balloons(std::span<const tag_t> selected) {
    const PLIST_s& parts_list = PLIST_get_single_plist(CONTEXT_ask_work_part());
    if (!parts_list.list) return;
    std::vector<tag_t> balloons;
    for (const tag_t object : selected) {
        // Leaves the function, not just the loop, so balloons gathered from earlier objects are
        // dropped as well.
        if (object == parts_list.list || parts_list.sections.contains(object)) return;  // the whole list goes
        const auto callout = parts_list.callouts.find(object);
        if (callout != parts_list.callouts.end() && parts_list.in_balloon_groups.contains(callout->second))
            balloons.push_back(callout->second);
    }
    if (!balloons.empty())
        JAM_log_failure(
            OrvaneOpen::Annotations::PartsList.RemoveFromBalloonGroups.journalled(parts_list.list, balloons));
}

void QDUTILSINT_process_delete_list(int selected_count, int object_count, tag_t* selected, tag_t* objects, int* error,
                                    bool*) {
    *error = log_for_deletion({objects, objects + object_count});
    release_balloons({selected, selected + selected_count});
}

int QDUTILSINT_promote_body(tag_t body, tag_t* promoted) {
    const int error = PROM_promote_body(body, promoted);
    if (error) mtErrorDialog("Error", {ERROR_decode(error)});
    return error;
}
