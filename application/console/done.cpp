// Says what a step has made, deleted, left out and written, once that is there to stay. It costs what the step did.
#include "application/console/done.h"

#include <algorithm>
#include <map>
#include <set>

#include "application/console/object_names.h"
#include "application/console/warnings.h"
#include "application/links/unseen.h"
#include "application/measure/measure_name.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "featurecore/suppression.h"
#include "featureops/exchange.h"
#include "featureops/position.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/formula.h"
#include "modelstore/members.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "proofline/check.h"
#include "scriptrec/importer.h"
#include "shapeops/ip.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

namespace {
struct Named {
    tag_t part;
    std::string name;
    bool is_component, is_requirement;
};
using Names = std::map<std::string, std::vector<std::string>>;  // by which they can be picked; elsewhere, by their part

struct Step {
    std::set<tag_t> made;
    std::map<tag_t, Named> gone;
    std::set<std::pair<tag_t, tag_t>> gone_components;     // their parts, and the assemblies that had them
    std::map<tag_t, bool> turned;                          // features, and whether they were left out before
    std::set<tag_t> edited;                                // features whose sizes or places have changed
    std::set<tag_t> new_parts;                             // a sample's or an import's features are no news one by one
    std::vector<tag_t> made_parts;                         // of these, those that weren't opened
    std::vector<std::pair<tag_t, std::string>> written;    // parts, with their files
    std::map<tag_t, std::string> renamed;                  // by Save As, unless it failed; with their former files
    std::map<std::string, std::set<std::string>> outside;  // the vault's saved parts, and files that they use
    std::set<std::string> left_out, left_attributes;       // of written ones, since their formats lack it
};
}  // namespace

static auto& step = *new Step;                                      // what has come since it was told last
static tag_t displayed_part = NULL_TAG;                             // then
static std::set<std::pair<std::string, std::string>> told_outside;  // once is enough

// What features make and own is told with them, but an expression that goes before its feature was meant itself.
static bool stands_by_itself(const PART_member* member) {
    if (const auto* expression = dynamic_cast<const QDS::EXP_generic*>(member))
        return expression->GetOrigin() == QDS::EXP_generic::by_user &&
               std::ranges::all_of(EXP_ask_features_of_exp(expression), [=](auto* owner) {
                   return expression->is_being_deleted() && !owner->is_being_deleted();
               });
    if (const auto* entity = dynamic_cast<const QDS::RM_entity*>(member))
        return entity->IsListed() && !entity->GetFeature();
    const auto* object = dynamic_cast<const QDS::RM_object*>(member);
    const int type = object ? object->GetEntityKind().type : RM_no_type;
    return type == RM_feature || type == RM_component || type == RM_group || type == RM_drawing;
}

// Nobody sees it go with what it was made on.
static bool is_requirement(const PART_member* member) { return dynamic_cast<const QDS::VALIDATION*>(member); }

static Named ask_name(const PART_member* member) {
    const auto* object = dynamic_cast<const QDS::RM_object*>(member);
    const int type = object ? object->GetEntityKind().type : RM_no_type;
    const auto* requirement = dynamic_cast<const QDS::VALIDATION*>(member);
    std::string name =
        requirement ? name_requirement(requirement) : (type == RM_group ? "Group " : "") + member->GetUserObjectName();
    if (const auto* dimension = dynamic_cast<const QDS::RPO_dimension*>(member);
        dimension && dimension->GetPositioned())
        name += " of " + dimension->GetPositioned()->GetUserObjectName();  // which may have to be placed anew
    return {OM_ask_object_tag(member->GetPart()), name, type == RM_component, requirement != nullptr};
}

// The components that show a part: the one in which the user works, or else all, since what is made or deleted in one
// comes or goes in each.
static std::vector<tag_t> ask_places(tag_t part) {
    if (part == CONTEXT_ask_work_part() && CONTEXT_ask_work_occ()) return {CONTEXT_ask_work_occ()};
    return OCC_ask_occs_of_part_in_assy(part, CONTEXT_ask_root_part());
}

static void add(Names& names, const Named& one) {
    const bool is_displayed = one.part == CONTEXT_ask_root_part();
    const std::vector<tag_t> places = one.is_component && !is_displayed ? ask_places(one.part) : std::vector<tag_t>();
    for (const tag_t place : places) names[""].push_back(OM_ask_user_name(place) + "/" + one.name);
    if (!places.empty()) return;
    const bool is_here = one.part == CONTEXT_ask_work_part() || (one.is_component && is_displayed);
    names[is_here ? "" : PART_name_for_display(one.part)].push_back(one.name);
}

// One that has failed was told of then, and one after the current feature only waits.
static bool is_left_out(const FEATURE_RECORD* feature) {
    return feature->IsSuppressed(SUP_by_user | SUP_by_dependency) && !feature->IsSuppressed(SUP_by_failure);
}

static void note_made(const PART_member* member) { step.made.insert(member->tag()); }
static void note_gone(const PART_member* member) {
    const PART_part* part = member->GetPart();
    if (!part || part->is_being_deleted() || step.made.contains(member->tag())) return;
    if (!stands_by_itself(member) && !is_requirement(member)) return;
    step.gone.try_emplace(member->tag(), ask_name(member));
    if (const auto* component = dynamic_cast<const QDS::OCC_instance*>(member))
        step.gone_components.emplace(OM_ask_object_tag(component->GetChild()), part->tag());
}
static void note_suppression(const FEATURE_RECORD* feature) {
    step.turned.try_emplace(feature->tag(), is_left_out(feature));
}

// A formula elsewhere may have changed them.
static void* note_edited(int, void*, void*) {
    for (const tag_t changed : UPDATE_ask_logged_objects())
        if (const auto* expression = TAG_ask<QDS::EXP_generic>(changed))
            for (const FEATURE_RECORD* feature : EXP_ask_features_of_exp(expression))
                step.edited.insert(feature->tag());
    return nullptr;
}

static void* note_part(int, void* part, void*) {
    step.new_parts.insert(*static_cast<tag_t*>(part));
    return nullptr;
}
static void* note_made_part(int reason, void* part, void* client) {
    step.made_parts.push_back(*static_cast<tag_t*>(part));
    return note_part(reason, part, client);
}
// A colleague who opens the vault's part may not have them. Save As tells of them itself. An assembly refers to all
// files that its components refer to. The part may be closed as soon as it is saved.
static void note_what_stays_outside(tag_t part, const std::string& saved) {
    if (!QDMGR_is_managed_file_name_string(saved) || step.renamed.contains(part)) return;
    for (const std::string& file : PART_ask_files_in_use(part))
        if (!QDMGR_is_managed_file_name_string(file) && told_outside.emplace(saved, file).second)
            step.outside[PART_name_for_display(part)].insert(PART_name_for_display(PART_simple_name, file));
}
static void* note_file(int, void* part, void*) {
    const tag_t tag = *static_cast<tag_t*>(part);
    step.written.emplace_back(tag, PART_ask_filename_of_part(tag));
    note_what_stays_outside(tag, step.written.back().second);
    return nullptr;
}
static void* note_former_file(int, void* part, void*) {
    const tag_t tag = *static_cast<tag_t*>(part);
    step.renamed.emplace(tag, PART_ask_filename_of_part(tag));
    return nullptr;
}
// Their own geometry counts, not a body from before that they have changed.
static bool is_picked(const PART_member* member, const std::set<tag_t>& made) {
    const auto is_new_pick = [&](const auto* object) {
        return object && made.contains(object->tag()) && PSCM_is_on_list(object->tag());
    };
    return is_new_pick(member) ||
           std::ranges::any_of(RM_ask_entities_of_feature(member->tag()), [=](const auto* entity) {
               return is_new_pick(entity) || is_new_pick(entity->GetWhole());
           });
}

static void tell_of(const char* done, const std::vector<std::string>& names, const std::string& part = "") {
    if (!names.empty()) UI_print(std::string(done) + " " + UI_list(names) + (part.empty() ? "" : " in " + part) + ".");
}
static void tell_of(const char* done, const Names& all) {
    for (const auto& [part, names] : all) tell_of(done, names, part);
}

static void tell_what_is_made(const std::set<tag_t>& made, const std::set<tag_t>& new_parts) {
    Names names;
    bool are_picked = true;  // as after Paste: then the next command takes them
    for (const tag_t tag : made) {
        const auto* member = TAG_ask<PART_member>(tag);
        if (!member || new_parts.contains(OM_ask_object_tag(member->GetPart())) || !stands_by_itself(member)) continue;
        add(names, ask_name(member));
        are_picked = are_picked && is_picked(member, made);
    }
    tell_of(are_picked ? "Made and picked" : "Made", names);
}

// Only copies of what had failed come like that. Of opened parts it is said elsewhere.
static void tell_what_has_failed(const std::set<tag_t>& made, const std::set<tag_t>& opened) {
    std::map<std::string, std::vector<std::string>> formulas;  // by their reasons
    std::vector<std::string> features;
    for (const tag_t tag : made) {
        const auto* member = TAG_ask<PART_member>(tag);
        if (!member || opened.contains(OM_ask_object_tag(member->GetPart()))) continue;
        const auto* expression = dynamic_cast<const QDS::EXP_generic*>(member);
        const auto* error = expression ? std::get_if<QDS::Formula::Error>(&expression->GetValue()) : nullptr;
        if (error) formulas[error->text].push_back(name_with_part(tag));
        const auto* feature = dynamic_cast<const FEATURE_RECORD*>(member);
        if (feature && feature->IsSuppressed(SUP_by_failure)) features.push_back(name_with_part(tag));
    }
    for (const auto& [reason, names] : formulas)
        UI_print(UI_list(names) + (names.size() > 1 ? " have failed: " : " has failed: ") + reason);
    if (!features.empty())
        UI_print(UI_list(features) +
                 (features.size() > 1 ? " have failed and are left out." : " has failed and is left out."));
}

static void tell_who_leaves_it_out(const std::set<tag_t>& changed, const std::set<tag_t>& opened) {
    std::set<tag_t> parts;
    for (const tag_t tag : changed)
        if (const auto* feature = TAG_ask<MODL_feature>(tag)) parts.insert(feature->GetPart()->tag());
    for (const tag_t part : parts)
        if (!opened.contains(part)) tell_of_unseen(IP_ask_links_to_part(part), &changed);
}

static void tell_what_is_gone(const std::map<tag_t, Named>& gone) {
    Names names, requirements;  // apart, or a long list would leave these out
    for (const auto& [tag, one] : gone)
        if (!TAG_ask_pointer_of_tag(tag) && TAG_ask_pointer_of_tag(one.part))
            add(one.is_requirement ? requirements : names, one);
    tell_of("Deleted", names);
    for (const auto& [part, all] : requirements)
        tell_of(all.size() > 1 ? "Deleted the requirements" : "Deleted the requirement", all, part);
}

static bool has_links(tag_t user, tag_t part) {  // that aren't marked as broken
    return std::ranges::any_of(IP_ask_links_to_part(part), [=](const EXTRACT_link* link) {
        return link->GetPart()->tag() == user && link->GetTrouble() <= EXTRACT_trouble::file_missing;
    });
}

using Referring = std::map<std::vector<std::string>, std::vector<std::string>>;  // by the parts to which they refer
static void tell_who_refers(const char* by, const Referring& users, const char* what_helps = "") {
    for (const auto& [names, all] : users)
        if (!names.empty())
            UI_print(std::string(by) + " of " + UI_list(all) + " still refer to " + UI_list(names) + "." + what_helps);
}

// It stands in an assembly that has lost the part, or in none that has it, as a list of parts may.
static bool is_left_without(tag_t user, tag_t part, tag_t changed) {
    std::vector<tag_t> assemblies = OCC_ask_assemblies_above(user);
    assemblies.push_back(user);
    bool has_it = false;
    for (const tag_t assembly : assemblies)
        if (OCC_is_descendant(part, assembly))
            has_it = true;
        else if (OCC_is_descendant(changed, assembly))
            return true;
    return !has_it;
}

// Measures, and links by a component, are marked when that goes. Formulas and other links, as those of a mirrored part,
// still have the part: whoever has put another component in its place would keep the former one's sizes, shape, mass or
// price.
static void tell_who_refers_to_gone_parts(const std::set<std::pair<tag_t, tag_t>>& gone_components) {
    std::multimap<tag_t, tag_t> gone;  // parts, also from below those components, and the assemblies without them
    for (const auto& [component, assembly] : gone_components)
        for (const tag_t part : OCC_ask_parts_in_assembly(component))
            if (!OCC_is_descendant(part, assembly)) gone.emplace(part, assembly);

    std::map<tag_t, std::set<tag_t>> lost;  // by the parts that refer to them
    for (const auto& [part, assembly] : gone)
        for (const tag_t user : PART_ask_users(part))
            if (!gone.contains(user) && is_left_without(user, part, assembly)) lost[user].insert(part);

    Referring by_formulas, by_links;
    for (const auto& [user, its_parts] : lost) {
        std::vector<std::string> counted_on, linked;
        for (const EXP_referenced_part_s& other : EXP_ask_referenced_parts(user))
            if (its_parts.contains(other.part)) counted_on.push_back(other.display_name);
        for (const tag_t part : its_parts)
            if (has_links(user, part)) linked.push_back(PART_name_for_display(part));
        by_formulas[counted_on].push_back(PART_name_for_display(user));
        by_links[linked].push_back(PART_name_for_display(user));
    }
    tell_who_refers("Formulas", by_formulas);
    tell_who_refers(
        "Links", by_links,
        " If they are to follow another part, double-click them in the Link Browser of an assembly that has both.");
}

static void tell_what_is_suppressed(const Step& done) {
    Names left_out, back;
    for (const auto& [tag, was_left_out] : done.turned) {
        const auto* feature = TAG_ask<FEATURE_RECORD>(tag);
        if (!feature || done.made.contains(tag) || done.new_parts.contains(OM_ask_object_tag(feature->GetPart())))
            continue;
        if (is_left_out(feature) != was_left_out) add(was_left_out ? back : left_out, ask_name(feature));
    }
    tell_of("Suppressed", left_out);
    tell_of("Unsuppressed", back);
}

// Those that a command displays, or brings along with one that it displays, need no word.
static void tell_what_parts_are_made(const std::vector<tag_t>& parts) {
    const tag_t displayed = CONTEXT_ask_root_part();
    if (displayed != std::exchange(displayed_part, displayed)) return;
    std::vector<std::string> names;
    for (const tag_t part : parts) {
        const bool is_component = !OCC_ask_occs_of_part_in_assy(part, displayed).empty();  // and told as such
        if (TAG_ask_pointer_of_tag(part) && !is_component) names.push_back(OM_ask_user_name(part));
    }
    tell_of("Made", names);
}

// As seen from the folder in which the user works.
static std::string name_file(const std::string& file) {
    const std::string folder = CFI_append_delimiter(CFI_get_default_directory());
    if (file.starts_with(folder)) return file.substr(folder.size());
    return CFI_ask_path(file).is_absolute() ? file : PART_get_leaf(file);
}

// Saved under their own names, they have lost the former part. Of assemblies that have it, Save As tells itself.
static void tell_who_goes_along(const std::map<tag_t, std::string>& renamed, const std::set<tag_t>& saved) {
    std::map<std::vector<std::string>, std::vector<std::string>> parts_by_users;
    for (const auto& [part, former] : renamed) {
        const bool is_copy = TAG_ask_pointer_of_tag(part) && PART_ask_filename_of_part(part) != former;
        if (!is_copy || !PART_file_exists_already(former)) continue;
        const std::vector<tag_t> assemblies = OCC_ask_parents_of_part(part);
        const std::string file = PART_ask_filename_of_part(part);
        std::set<std::string> users;
        for (const tag_t user : PART_ask_users(part))
            if (!saved.contains(user) && !std::ranges::count(assemblies, user) &&
                std::ranges::count(PART_ask_files_in_use(user), file))
                users.insert(PART_name_for_display(user));
        if (!users.empty()) parts_by_users[{users.begin(), users.end()}].push_back(PART_name_for_display(part));
    }
    for (const auto& [users, parts] : parts_by_users)
        UI_print(UI_list(users) + (users.size() > 1 ? " refer to " : " refers to ") + UI_list(parts) +
                 " now: for good, if saved under the same name.");
}

static void tell_what_stays_outside(const std::map<std::string, std::set<std::string>>& outside) {
    std::map<std::set<std::string>, std::vector<std::string>> parts_by_files;
    for (const auto& [part, files] : outside) parts_by_files[files].push_back(part);
    for (const auto& [files, parts] : parts_by_files)
        UI_print(UI_list(parts) + (parts.size() > 1 ? " refer to " : " refers to ") +
                 UI_list({files.begin(), files.end()}) + " from outside the database. Save As puts " +
                 (files.size() > 1 ? "them" : "it") + " there.");
}

static void tell_what_is_written(const Step& done) {
    std::vector<std::string> files;
    std::set<tag_t> saved;
    for (const auto& [part, file] : done.written) saved.insert(part);
    for (const auto& [part, file] : done.written)
        if ((TAG_ask_pointer_of_tag(part) ||
             !file.starts_with(CFI_ask_temporary_directory())) &&  // else it was for us only
            PART_file_exists_already(file) &&                      // what has failed later is taken back
            !std::ranges::count(files, name_file(file)))
            files.push_back(name_file(file));
    tell_of("Wrote", files);
    tell_what_stays_outside(done.outside);
    tell_who_goes_along(done.renamed, saved);
}

static void tell_what_is_left_out(const char* kinds, const std::set<std::string>& names) {
    if (!names.empty())
        UI_print(std::string("Such a file has no ") + kinds + ". " + UI_list({names.begin(), names.end()}) +
                 (names.size() > 1 ? " were left out." : " was left out."));
}

static void tell_all() {
    const Step done = std::exchange(step, {});
    std::set<tag_t> opened = done.new_parts;
    for (const tag_t part : done.made_parts) opened.erase(part);
    tell_what_is_gone(done.gone);
    tell_who_refers_to_gone_parts(done.gone_components);
    tell_what_is_suppressed(done);
    tell_what_parts_are_made(done.made_parts);
    tell_what_is_made(done.made, done.new_parts);
    tell_what_has_failed(done.made, opened);
    std::set<tag_t> changed = done.made;
    changed.insert(done.edited.begin(), done.edited.end());
    tell_who_leaves_it_out(changed, opened);
    tell_warnings();
    tell_what_is_written(done);
    tell_what_is_left_out("datums or analyses", done.left_out);
    tell_what_is_left_out("attributes", done.left_attributes);
}

void tell_what_is_done() {
    if (!EVT_loop_ask_modal_level()) tell_all();  // a dialog may still take back what it has made
}
// But an import stays, though its dialog goes on and asks where the next copy goes.
static void tell_of_import() {
    if (EVT_loop_ask_modal_level()) tell_all();
}

static void note_export(tag_t part, const std::string& file) {
    step.written.emplace_back(part, file);
    step.left_out.merge(MODL_ask_left_out(part));
    step.left_attributes.merge(MODL_ask_left_attributes(part));
}

static const SessionStep session_step{{.name = "what was done", .phase = Phase::panels, .start = [] {
                                           PART_when_member_made().add(note_made);
                                           PART_when_member_goes().add(note_gone);
                                           FREC_when_suppression_changes().add(note_suppression);
                                           UPDATE_add_end_cb(note_edited, nullptr);
                                           PART_add_create_part_cb(note_made_part, nullptr);
                                           PART_add_open_part_cb(note_part, nullptr);
                                           PART_add_save_part_cb(note_file, nullptr);
                                           PART_add_save_as_part_cb(note_file, nullptr);
                                           CALLBACK_add_function(PART_pre_save_as_reason(), note_former_file, nullptr);
                                           MODL_when_exported().add(note_export);
                                           JA_when_imported().add(tell_of_import);
                                           EVT_add_event_cb(tell_what_is_done);
                                       }}};
