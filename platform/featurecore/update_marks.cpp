#include "featurecore/update_marks.h"

#include <map>
#include <optional>
#include <set>
#include <unordered_set>

#include "corebase/om_attributes.h"
#include "corebase/om_log.h"
#include "corebase/om_referrers.h"
#include "featurecore/references.h"
#include "featurecore/stand_ins.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"
#include "undoledger/undo_marks.h"

using namespace QDS;

// ---- Where it begins ----
// Undo brings back what was mended, so nothing is taken out of this: whoever looks something up checks it.
static auto& suspects = *new std::set<tag_t>;

static std::vector<FREC_keepers_s>& all_keepers() {
    static auto& all = *new std::vector<FREC_keepers_s>;
    return all;
}
bool FREC_register_keepers(const FREC_keepers_s& keepers) {
    all_keepers().push_back(keepers);
    return true;
}
static const FREC_keepers_s* ask_keepers(const PART_member& member) {
    const auto found = std::ranges::find_if(all_keepers(), [&](const auto& one) { return one.are(member); });
    return found == all_keepers().end() ? nullptr : &*found;
}

static bool keeps_former(const OM::Object* object) {
    const auto* member = dynamic_cast<const PART_member*>(object);
    if (!member) return false;
    if (const auto* stub = dynamic_cast<const PART_stub*>(member)) return stub->IsBroken();  // formulas keep its value
    const FREC_keepers_s* keepers = ask_keepers(*member);
    return keepers && keepers->keep_former(*member);
}
static void suspect(const OM::Object* object) {
    static const OM::ClassInfo* never = nullptr;  // do objects of this class: most that change are of a few
    if (!object || &object->om_class() == never) return;
    const auto* member = dynamic_cast<const PART_member*>(object);
    if (!member || !(dynamic_cast<const PART_stub*>(member) || ask_keepers(*member)))
        never = &object->om_class();
    else if (keeps_former(object))
        suspects.insert(object->tag());
}

static std::vector<tag_t> ask_sources() {
    std::vector<tag_t> sources = DUC_ask_objects_out_of_date();
    for (const tag_t part : DUC_ask_waiting_parts()) std::ranges::copy(DUC_ask_waiting(part), back_inserter(sources));
    std::ranges::copy_if(suspects, back_inserter(sources),
                         [](tag_t object) { return keeps_former(TAG_ask_pointer_of_tag(object)); });
    return sources;
}

// ---- How it goes on ----
static std::set<tag_t> ask_assemblies_with(tag_t part) {
    std::set<tag_t> assemblies;
    for (std::vector next{part}; !next.empty();) {
        const std::vector<tag_t> parents = OCC_ask_parents_of_part(next.back());
        next.pop_back();
        for (const tag_t parent : parents)
            if (assemblies.insert(parent).second) next.push_back(parent);
    }
    return assemblies;
}

namespace {
class Behind {
public:
    explicit Behind(std::vector<tag_t> sources) : m_sources(std::move(sources)) {
        for (const tag_t source : m_sources) add(TAG_ask<PART_member>(source));
        while (!m_next.empty()) {
            const PART_member* next = m_next.back();
            m_next.pop_back();
            go_on_from(*next);
        }
    }
    bool has(tag_t object) const {
        return m_reached.contains(object) || m_bodies.contains(object) || m_parts.contains(object);
    }
    std::set<tag_t> ask_features(tag_t part) const {
        const auto found = m_features.find(part);
        return found == m_features.end() ? std::set<tag_t>() : found->second;
    }

    // A change leaves all this as it is unless it touches something that was passed, or something that refers to that.
    bool began_at(const std::vector<tag_t>& sources) const { return sources == m_sources; }
    bool is_touched_by(const std::vector<tag_t>& changed) const {
        if (m_sources.empty()) return false;
        return std::ranges::any_of(
            changed, [this](tag_t object) { return has_passed(object) || leads_here(object) || led_here(object); });
    }
    // Undo takes objects away from the latest on.
    bool is_still_there() const { return !m_latest || TAG_ask_pointer_of_tag(m_latest); }

private:
    bool has_passed(tag_t object) const {
        return has(object) || m_components.contains(object) || m_others.contains(object);
    }
    bool leads_here(tag_t changed) const {
        std::unordered_set<tag_t> seen{changed};
        for (std::vector next{changed}; !next.empty();) {
            OM::Object* object = TAG_ask_pointer_of_tag(next.back());
            next.pop_back();
            if (!object) continue;
            for (const tag_t reference : OM_ask_references(object)) {
                if (reference == PART_ask_part_of_object(object->tag())) continue;
                if (has_passed(reference)) return true;
                const auto* member = TAG_ask<PART_member>(reference);
                const bool goes_on = member && (CM_stands_in(member) || dynamic_cast<const RM_entity*>(member));
                if (goes_on && seen.insert(reference).second) next.push_back(reference);
            }
        }
        return false;
    }

    // What stood in for something that was passed may do so for something else now.
    bool led_here(tag_t changed) const {
        const auto* member = TAG_ask<PART_member>(changed);
        return member && CM_stands_in(member) &&
               std::ranges::any_of(CM_ask_users(member), [this](const auto* user) { return has_passed(user->tag()); });
    }

    void add(const PART_member* member) {
        if (!member) return;
        const auto* expression = dynamic_cast<const EXP_generic*>(member);
        if (expression && expression->IsNoUpdate()) return void(m_others.insert(member->tag()));  // wanted as it is
        if (!m_reached.insert(member->tag()).second) return;
        m_next.push_back(member);
        if (!(member->om_class().options & OM::on_demand)) m_latest = std::max(m_latest, member->tag());
    }
    void add_all(const auto& members) {
        for (const PART_member* member : members) add(member);
    }

    void go_on_from(const PART_member& member) {
        if (const auto* stub = dynamic_cast<const PART_stub*>(&member))
            return add_all(OM_ask_referrers<EXP_generic>(stub, "sources"));
        if (const auto* feature = dynamic_cast<const FEATURE_RECORD*>(&member)) return go_on_from_feature(*feature);
        if (const auto* entity = dynamic_cast<const RM_entity*>(&member))  // features may refer to it by that one
            m_others.insert(OM_ask_object_tag(entity->GetFeature()));
        const auto* expression = dynamic_cast<const EXP_generic*>(&member);
        if (expression) add_all(EXP_ask_all_users(expression));
        for (const PART_member* user : CM_ask_users(&member))  // one that overrides an expression doesn't follow it
            if (!expression || !dynamic_cast<const EXP_generic*>(user)) add(user);
        if (const auto* helper = dynamic_cast<const CM_helper*>(&member)) add(helper->GetFeature());
        if (const FREC_keepers_s* keepers = ask_keepers(member); keepers && keepers->ask_results)
            add_all(keepers->ask_results(member));
    }

    void go_on_from_feature(const FEATURE_RECORD& feature) {
        m_features[feature.GetPart()->tag()].insert(feature.tag());
        add_all(feature.GetChildren());
        for (const RM_entity* piece : RM_ask_entities_of_feature(feature.tag())) {
            add(piece);
            go_on_from_body(piece->GetWhole() ? piece->GetWhole() : piece);
        }
    }

    // Whoever copies or measures any of it sees the whole: a hole changes the face in which it is.
    void go_on_from_body(const RM_entity* body) {
        if (!m_bodies.insert(body->tag()).second) return;
        add_keepers(*body);
        for (const RM_entity* piece : RM_ask_entities_of_body(body->tag())) add_keepers(*piece);
        go_on_from_part(body->GetPart()->tag());
    }
    void add_keepers(const OM::Object& object, bool in_other_parts = true) {
        for (const OM::Link* link = object.links(); link; link = link->next()) {
            const auto* holder = dynamic_cast<const PART_member*>(&link->holder->owner());
            if (!holder || holder->is_being_deleted()) continue;
            const FREC_keepers_s* keepers = ask_keepers(*holder);
            if (keepers && keepers->see_whole_bodies) add(holder);
            if (in_other_parts && (holder->om_class().options & OM::on_demand)) add_keepers(*holder);
        }
    }

    // Whoever measures a component that has it.
    void go_on_from_part(tag_t part) {
        if (!m_parts.insert(part).second) return;
        for (const tag_t assembly : ask_assemblies_with(part)) {
            m_others.insert(assembly);
            for (tag_t component : OCC_ask_occs_of_part_in_assy(part, assembly))
                for (; component && m_components.insert(component).second;
                     component = OCC_ask_parent_of_part_occ(component))
                    add_keepers(*TAG_ask_pointer_of_tag(component), false);
        }
    }

    std::vector<tag_t> m_sources;
    std::unordered_set<tag_t> m_reached, m_bodies, m_parts, m_components;
    std::unordered_set<tag_t> m_others;           // that aren't out of date, but on which the ways depend
    tag_t m_latest = NULL_TAG;                    // of what is reached
    std::map<tag_t, std::set<tag_t>> m_features;  // by their parts
    std::vector<const PART_member*> m_next;
};
}  // namespace

static std::optional<Behind> known;  // until a change touches it
static bool is_checked = false;      // since the latest change
static tag_t closing = NULL_TAG;     // a part that is still there when its closing is told; nothing is known meanwhile

static void* forget(int, void*, void*) {
    known.reset();
    return nullptr;
}
static void follow(const std::vector<tag_t>& changed) {
    if (known && known->is_touched_by(changed)) known.reset();
    is_checked = false;
}
static void* follow_update(int, void*, void*) {
    const std::vector<tag_t> changed = UPDATE_ask_logged_objects();
    for (const tag_t object : changed) suspect(TAG_ask_pointer_of_tag(object));
    follow(changed);
    follow(UPDATE_ask_logged_event_objects(UPDATE_deleted));
    return nullptr;
}
static void* follow_opening(int, void* part, void*) {
    OM_for_each_referrer<PART_member>(TAG_ask_pointer_of_tag(*static_cast<tag_t*>(part)), "part", suspect);
    return forget(0, nullptr, nullptr);
}
// Nothing is updated then, though what measures the part can't do so any more.
static void* follow_closing(int, void* part, void*) {
    const auto add = [](const PART_member* member) {
        const FREC_keepers_s* keepers = ask_keepers(*member);
        if (keepers && keepers->see_whole_bodies) suspects.insert(member->tag());
    };
    closing = *static_cast<tag_t*>(part);
    for (const tag_t assembly : ask_assemblies_with(closing))
        OM_for_each_referrer<PART_member>(TAG_ask_pointer_of_tag(assembly), "part", add);
    return forget(0, nullptr, nullptr);
}
static int follow_undo(int mark, void*) {
    const bool is_redo = UNDO_QD_has_changes(mark);  // that need not list what it has changed
    if (is_redo || closing) known.reset();
    closing = NULL_TAG;  // it may be there again
    is_checked = false;
    return 0;
}
// What no update has seen yet: an undo's changes, and those that have followed the latest update.
static void follow_waiting_changes() {
    if (known && !known->is_still_there()) known.reset();
    const OM::Changes& changes = OM::ask_changes();
    for (const auto* changed : {&changes.changed, &changes.created, &changes.deleted}) follow(*changed);
}

static const Behind& ask_behind() {
    [[maybe_unused]] static const int listens =
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, follow_undo, nullptr, nullptr);
    if (!is_checked) follow_waiting_changes();
    if (!known || closing || !is_checked) {
        std::vector<tag_t> sources = ask_sources();
        if (!known || closing || !known->began_at(sources)) known.emplace(std::move(sources));
        is_checked = true;
    }
    if (!TAG_ask_pointer_of_tag(closing)) closing = NULL_TAG;
    return *known;
}

[[maybe_unused]] static const bool answers = [] {
    UPDATE_add_apply_events_end_cb(follow_update, nullptr);
    PART_add_open_part_cb(follow_opening, nullptr);
    PART_add_delete_part_cb(follow_closing, nullptr);
    DUC_set_answer_to_is_behind([](tag_t object) { return ask_behind().has(object); });
    return true;
}();

// ---- Asking ----
bool FREC_is_out_of_date(const FEATURE_RECORD* feature) { return DUC_is_behind(OM_ask_object_tag(feature)); }

std::set<tag_t> FREC_ask_features_out_of_date(tag_t part) { return ask_behind().ask_features(part); }

bool FREC_is_seen_out_of_date(tag_t object) {
    if (OCC_is_part_occurrence(object))
        return !FREC_ask_parts_out_of_date(OCC_ask_part_of_part_occ_tol(object)).empty();
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (const tag_t body = ES_solid_ask_body(OM_ask_object_tag(entity)))
        return std::ranges::any_of(BREF_ask_all_frecs_of_bref(TAG_ask<CM_reference>(body)), FREC_is_out_of_date);
    return DUC_is_behind(OM_ask_object_tag(entity));
}

std::vector<tag_t> FREC_ask_parts_out_of_date(tag_t assembly) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(assembly);
    std::erase_if(parts, [](tag_t part) {
        return !DUC_is_behind(part) && DUC_ask_waiting(part).empty() && !DUC_is_part_out_of_date(part);
    });
    return parts;
}

static auto& without_marks = *new std::set<tag_t>;
bool FREC_HasVersionCompatiblePmarks(const FEATURE_RECORD* feature) { return !without_marks.contains(feature->tag()); }
void FREC_SetVersionCompatiblePmarks(const FEATURE_RECORD* feature, bool has_them) {
    if (has_them)
        without_marks.erase(feature->tag());
    else
        without_marks.insert(feature->tag());
}

static bool changed_bodies = false;
bool CM_has_feature_changed_bodies_during_edit() { return changed_bodies; }
void CM_set_feature_changed_bodies_during_edit(bool changed) { changed_bodies = changed; }
