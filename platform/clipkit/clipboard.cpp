#include "clipkit/clipboard.h"

#include <algorithm>
#include <map>

#include "clipkit/followers.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/scope.h"
#include "featureops/history.h"
#include "groupwork/copied.h"
#include "groupwork/copy.h"
#include "modelstore/context.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/part_storage.h"
#include "modelstore/update_trial.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

using namespace QDS;

static const ERROR_texts texts{{CLIP_cannot_write, "The objects could not be written."},
                               {CLIP_cannot_copy, "The objects could not be copied."},
                               {CLIP_partly_loaded, "Some of the objects are in partially loaded parts."},
                               {CLIP_nothing_exportable, "None of the objects can leave its part."},
                               {CLIP_no_objects, "There are no objects to export."},
                               {CLIP_cannot_cut, "The objects could not be deleted."},
                               {CLIP_wrong_environment, "The objects cannot be pasted into this kind of part."},
                               {CLIP_empty, "The clipboard is empty."}};

namespace {
struct Contents {
    PART_bytes_s stored;
    std::string source;
    int serial;
    tag_t seen_in;  // the assembly in whose space it is, since some of it came from components; none: in the part's own
    // What a cut has left in its part, by the numbers of the copies: in that part these aren't needed.
    std::uint64_t cut_from = 0;
    std::map<int, PART_identity> left{};
    std::map<int, tag_t> gone{};  // what it has taken, by the same numbers
    CLIP_followers followers{};   // of that
    // What was cut, and what has been pasted for it: while any of that is there, the next is a copy of all.
    std::vector<PART_identity> returned{};
};
auto& clipboard = *new std::optional<Contents>;
}  // namespace

// ---- What goes ----
static const RM_entity* as_body(tag_t object) {
    return ES_solid_ask_body(object) == object ? TAG_ask<RM_entity>(object) : nullptr;
}

static MODL_features ask_features_beside(MODL_feature* feature) {  // that shape the same body
    const RM_entity* body = feature->GetBody();
    return body ? MODL_ask_features_of_body(body) : MODL_features();
}

// Those that can go by themselves, with all that they take along. Who gets a file wants the finished body.
static MODL_features ask_history(const CLIP_export_s& what) {
    MODL_features features;
    for (const tag_t object : what.objects) {
        if (PART_ask_part_of_object(object) != what.part) continue;
        if (const RM_entity* body = as_body(object)) features.merge(MODL_ask_features_of_body(body));
        auto* feature = TAG_ask<MODL_feature>(object);
        if (!feature || MODL_changes_a_body(feature)) continue;
        features.insert(feature);
        if (!what.to_clipboard) features.merge(ask_features_beside(feature));
    }
    if (what.cut) MODL_add_descendants(features);
    const MODL_ancestors_e which = what.cut ? MODL_all_ancestors : MODL_needed_ancestors;
    MODL_add_ancestors(features, which);
    for (const tag_t object : what.objects)
        if (auto* feature = TAG_ask<MODL_feature>(object))
            if (const RM_entity* body = feature->GetBody();
                body && features.contains(static_cast<MODL_feature*>(body->GetFeature())))
                features.insert(feature);
    MODL_add_ancestors(features, which);
    return features;
}

// What a cut deletes for the object; none when there is no such thing.
static tag_t ask_deletable(tag_t object, tag_t part) {
    const auto* entity = TAG_ask<RM_entity>(object);
    if (PART_ask_part_of_object(object) != part || OCC_is_occurrence(object)) return NULL_TAG;
    if (entity && entity->GetFeature()) object = as_body(object) ? entity->GetFeature()->tag() : NULL_TAG;
    return object && !RM_ask_facts(object).undeletable ? object : NULL_TAG;
}

static bool may_go(tag_t object, const CLIP_export_s& what, const MODL_features& history) {
    if (what.cut && !ask_deletable(object, what.part)) return false;
    if (auto* feature = TAG_ask<MODL_feature>(object)) return history.contains(feature);
    const auto goes_too = [&](tag_t other) { return std::ranges::count(what.objects, other) > 0; };
    return ASSY_is_transferable(object) && RM_ask_entity_type(object) != RM_component &&
           std::ranges::all_of(RM_ask_facts(object).annotated, goes_too);
}

std::vector<tag_t> CLIP_ask_non_exportable(const CLIP_export_s& what) {
    std::vector<tag_t> staying = what.objects;
    std::erase_if(staying, [&, history = ask_history(what)](tag_t object) { return may_go(object, what, history); });
    return staying;
}

std::vector<tag_t> CLIP_ask_cut(const CLIP_export_s& what) {
    const MODL_features history = ask_history(what);
    std::vector<tag_t> gone;
    MODL_features features;
    for (const tag_t object : what.objects) {
        if (!may_go(object, what, history)) continue;
        if (const RM_entity* body = as_body(object)) features.merge(MODL_ask_features_of_body(body));
        const tag_t own = ask_deletable(object, what.part);
        if (auto* feature = TAG_ask<MODL_feature>(own))
            features.insert(feature);
        else
            gone.push_back(own);
    }
    std::ranges::transform(features, back_inserter(gone), &MODL_feature::tag);
    return gone;
}

// ---- Exporting ----
static int cut(const std::vector<tag_t>& objects, tag_t part) {
    for (const tag_t object : objects) UPDATE_log_entity_to_delete(ask_deletable(object, part));
    return UPDATE_do_update();
}

static Math::Transform from_displayed_to_work_space() {
    Math::Transform place = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
    place.scale = 1;  // copying converts the lengths
    return place;
}

// Beside something of a component, the part's own objects go as the assembly shows them, too: all keep their places.
static int copy_to(tag_t target, const std::vector<tag_t>& going, const CLIP_export_s& what,
                   std::map<tag_t, tag_t>* pairs) {
    const Meanwhile tells(UPDATE_tells_outcomes, !what.to_clipboard);  // nobody sees the features there
    ASSY_copy_options_s options{.place{Math::Point3() + (Math::Point3() - what.point)},
                                .original_layers = true,
                                .only_shapes = !what.parameters};
    std::vector<tag_t> of_components, own;
    std::ranges::partition_copy(going, back_inserter(of_components), back_inserter(own), OCC_is_occurrence);
    if (of_components.empty()) {
        options.pairs = pairs;
        return ASSY_copy_objects(own, target, options);
    }
    if (const int error = ASSY_copy_objects(of_components, target, options)) return error;
    options.place = options.place(from_displayed_to_work_space().inverse());
    return own.empty() ? 0 : ASSY_copy_objects(own, target, options);
}

// Those that the cut has left where they were.
static std::map<int, PART_identity> find_left(const std::map<tag_t, tag_t>& pairs) {
    std::map<int, PART_identity> left;
    for (const auto& [original, copy] : pairs)
        if (const auto* member = TAG_ask<PART_member>(original))
            if (const auto* own = TAG_ask<PART_member>(copy)) left[own->GetNumber()] = member->GetIdentity();
    return left;
}

static std::map<int, tag_t> find_gone(const std::map<tag_t, tag_t>& pairs) {
    std::map<int, tag_t> gone;
    for (const auto& [original, copy] : pairs)
        if (const auto* own = TAG_ask<PART_member>(copy); own && !TAG_ask_pointer_of_tag(original))
            gone[own->GetNumber()] = original;
    return gone;
}

static CLIP_followers find_followers(const std::map<tag_t, tag_t>& pairs) {
    std::vector<tag_t> originals;
    for (const auto& [original, copy] : pairs) originals.push_back(original);
    return CLIP_followers(originals);
}

static std::vector<PART_identity> identify(const std::vector<tag_t>& objects) {
    std::vector<PART_identity> identities;
    for (const tag_t object : objects)
        if (const auto* member = TAG_ask<PART_member>(object)) identities.push_back(member->GetIdentity());
    return identities;
}

static void tell_what_is_left(const std::vector<tag_t>& chosen, const MODL_features& going) {
    MODL_features left;
    for (const tag_t object : chosen)
        if (auto* feature = TAG_ask<MODL_feature>(object))
            for (MODL_feature* beside : ask_features_beside(feature))
                if (FREC_earlier()(feature, beside) && !beside->IsSuppressed() && !going.contains(beside))
                    left.insert(beside);
    std::vector<std::string> names;
    for (const MODL_feature* feature : left) names.push_back(feature->GetUserObjectName());
    if (!names.empty()) ASSY_when_left_behind().tell(names);
}

static int export_objects(const CLIP_export_s& what) {
    const MODL_features history = ask_history(what);
    std::vector<tag_t> chosen = what.objects;
    std::erase_if(chosen, [&](tag_t object) { return !may_go(object, what, history); });
    if (chosen.empty()) return CLIP_nothing_exportable;
    std::vector<tag_t> going = chosen;
    if (what.parameters) std::ranges::transform(history, back_inserter(going), &MODL_feature::tag);

    std::string file;
    if (const int error = what.to_clipboard ? 0 : PART_create_full_filename(what.file, &file)) return error;
    if (!file.empty() && PART_ask_part_of_filename(file)) return PART_already_open;
    const auto units = static_cast<PART_units_t>(PART_ask_units(what.part));
    PART_part* part = PART_create_quietly(PART_get_stripped_leaf(file).c_str(), file.c_str(), units);
    // Pasted into their part again, links wait with that, and not by themselves.
    if (what.to_clipboard && DUC_ask_part_status(what.part) && std::ranges::none_of(chosen, OCC_is_occurrence))
        DUC_freeze_part(part->tag());
    std::map<tag_t, tag_t> pairs;
    if (const int error = copy_to(part->tag(), going, what, &pairs))
        return error == UPDATE_failed ? CLIP_cannot_copy : error;  // nobody has told of it: no part was updated
    if (what.to_clipboard) tell_what_is_left(chosen, history);
    const std::vector<PART_identity> leaving = identify(chosen);
    const CLIP_followers followers = what.cut ? find_followers(pairs) : CLIP_followers();
    if (const int error = what.cut ? cut(chosen, what.part) : 0) return error;
    if (what.to_clipboard)
        clipboard = {PART_storage::write(part, file),
                     PART_name_for_display(what.part),
                     CLIP_ask_serial() + 1,
                     std::ranges::any_of(chosen, OCC_is_occurrence) ? CONTEXT_ask_root_part() : NULL_TAG,
                     TAG_ask<PART_part>(what.part)->GetId(),
                     what.cut ? find_left(pairs) : std::map<int, PART_identity>(),
                     what.cut ? find_gone(pairs) : std::map<int, tag_t>(),
                     followers,
                     leaving};
    else if (const int error = PART_save(part->tag()))
        return error;
    PART_close(part->tag());
    return 0;
}

int CLIP_export(const CLIP_export_s& what) {
    UNDO_change change("Export Objects", UNDO_hidden);
    const int error = ERROR_catch("clipboard", [&] { return export_objects(what); });
    if (!error) change.keep();
    return error;
}

// ---- Pasting ----
// To where it was cut, for the first time.
static bool returns_to(const PART_part& part) {
    return part.GetId() == clipboard->cut_from &&
           std::ranges::none_of(clipboard->returned, [&](const auto& one) { return CLIP_find_member(part, one); });
}

static bool may_return(const PART_stub* lost) {
    return clipboard && clipboard->followers.follow(lost) &&
           returns_to(static_cast<const PART_part&>(*lost->GetTargetPart()->GetTarget()));
}
[[maybe_unused]] static const bool declared = (EXP_declare_may_return_fn(may_return), true);

// What is still there in the part from which the rest was cut.
static std::map<tag_t, tag_t> find_present(const PART_part& pasted, const PART_part& target) {
    std::map<tag_t, tag_t> present;
    for (const auto& [number, identity] : clipboard->left)
        if (const PART_member* own = CLIP_find_member(target, identity))
            if (const PART_member* copy = pasted.GetMember(number)) present[copy->tag()] = own->tag();
    return present;
}

static std::map<tag_t, tag_t> find_successors(const PART_part& pasted, const std::map<tag_t, tag_t>& pairs) {
    std::map<tag_t, tag_t> successors;
    for (const auto& [number, original] : clipboard->gone)
        if (const auto pair = pairs.find(OM_ask_object_tag(pasted.GetMember(number))); pair != pairs.end())
            successors[original] = pair->second;
    return successors;
}

int CLIP_paste(tag_t target, std::vector<tag_t>* pasted) {
    if (!clipboard) return CLIP_empty;
    if (PART_is_cae_part(target)) return CLIP_wrong_environment;
    const bool is_seen = clipboard->seen_in && clipboard->seen_in == CONTEXT_ask_root_part();
    const Math::Transform place =
        is_seen && target == CONTEXT_ask_work_part() ? from_displayed_to_work_space() : Math::Transform();
    return ERROR_catch("clipboard", [&] {
        UNDO_change change("Paste Objects", UNDO_hidden);
        PART_part* part = PART_create_quietly("Clipboard", "", PART_metric);
        PART_storage::read(part, clipboard->stored,
                           [](const PART_reference_s& other, const std::string&) { return other; });
        OM::forget_changes_since(part->tag());
        const auto* own = TAG_ask<PART_part>(target);
        const bool returns = own && returns_to(*own);
        ASSY_copy_options_s options{.place = place, .original_layers = returns};
        if (returns) options.present = find_present(*part, *own);
        std::map<tag_t, tag_t> pairs;
        options.pairs = &pairs;
        options.returning = returns;
        std::vector<tag_t> made;
        if (const int error = ASSY_copy_objects(ASSY_ask_contents_of_part(part->tag()), target, options, &made))
            return error;
        if (const int error = returns ? clipboard->followers.restore(target, find_successors(*part, pairs)) : 0)
            return error;
        std::ranges::copy(identify(made), back_inserter(clipboard->returned));
        if (pasted) *pasted = made;
        PART_close(part->tag());
        change.keep();
        return 0;
    });
}

std::string CLIP_ask_source_name() { return clipboard ? clipboard->source : ""; }
int CLIP_ask_serial() { return clipboard ? clipboard->serial : 0; }
