#include "featurecore/update_marks.h"

#include <set>
#include <unordered_set>

#include "corebase/l10n.h"
#include "corebase/om_referrers.h"
#include "featurecore/references.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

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

static tag_t (*ask_body_of_feature)(tag_t feature) = [](tag_t) { return NULL_TAG; };
void FREC_set_ask_body(tag_t (*ask_body)(tag_t feature)) { ask_body_of_feature = ask_body; }

// Its own, not that of what it hangs on.
static DUC_state ask_own_state(const OM::Object* object) {
    const auto* member = OM_cast<PART_member>(object);
    if (!member) return DUC_current;
    if (const auto* stub = OM_cast<PART_stub>(member)) {  // formulas keep its value
        if (stub->IsBroken()) return DUC_out_of_date;
        const bool is_missed = !stub->GetTarget() && !stub->IsForPart();
        return is_missed && !OM_ask_referrers<EXP_generic>(stub, "sources").empty() ? DUC_last_known : DUC_current;
    }
    const FREC_keepers_s* keepers = ask_keepers(*member);
    return keepers ? keepers->ask_state(*member) : DUC_current;
}
static void suspect(const OM::Object* object) {
    if (ask_own_state(object)) suspects.insert(object->tag());
}
void FREC_ask_state_anew(tag_t keeper) { suspect(TAG_ask_pointer_of_tag(keeper)); }

using Members = std::vector<const PART_member*>;

static Members ask_first(DUC_state state) {
    Members found;
    for (const tag_t object : suspects)
        if (ask_own_state(TAG_ask_pointer_of_tag(object)) == state) found.push_back(TAG_ask<PART_member>(object));
    if (state != DUC_out_of_date) return found;
    for (const tag_t part : DUC_ask_waiting_parts())
        for (const tag_t feature : DUC_ask_waiting(part)) found.push_back(TAG_ask<PART_member>(feature));
    for (const tag_t object : DUC_ask_objects_out_of_date()) found.push_back(TAG_ask<PART_member>(object));
    return found;
}

// ---- How it goes on ----
namespace {
class Behind {
public:
    explicit Behind(const Members& first) {
        add_all(first);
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

private:
    void add(const PART_member* member) {
        const auto* expression = OM_cast<EXP_generic>(member);
        if (!member || (expression && expression->IsNoUpdate())) return;  // the user wants it as it is
        if (m_reached.insert(member->tag()).second) m_next.push_back(member);
    }
    void add_all(const auto& members) {
        for (const PART_member* member : members) add(member);
    }

    void go_on_from(const PART_member& member) {
        if (const auto* stub = OM_cast<PART_stub>(&member))
            return add_all(OM_ask_referrers<EXP_generic>(stub, "sources"));
        if (const auto* feature = OM_cast<FEATURE_RECORD>(&member)) return go_on_from_feature(*feature);
        const auto* expression = OM_cast<EXP_generic>(&member);
        if (expression) add_all(EXP_ask_direct_users(expression));
        for (const PART_member* user : CM_ask_users(&member))  // one that overrides an expression doesn't follow it
            if (!expression || !OM_cast<EXP_generic>(user)) add(user);
        if (const auto* helper = dynamic_cast<const CM_helper*>(&member)) add(helper->GetFeature());
        if (const FREC_keepers_s* keepers = ask_keepers(member); keepers && keepers->ask_results)
            add_all(keepers->ask_results(member));
    }

    void go_on_from_feature(const FEATURE_RECORD& feature) {
        m_features[feature.GetPart()->tag()].insert(feature.tag());
        add_all(feature.GetChildren());
        OM_for_each_referrer<RM_entity>(&feature, "feature", [&](const RM_entity* piece) {
            if (piece->IsAsleep()) add_keepers(*piece);  // links may follow what later features have taken away
        });
        const std::vector<RM_entity*> made = RM_ask_referred_of_feature(feature.tag());
        for (const RM_entity* piece : made) {
            add(piece);
            go_on_from_body(piece->GetWhole() ? piece->GetWhole() : piece);
        }
        if (!made.empty() || feature.IsSuppressed()) return;
        // A hole that a larger one has swallowed may come out of it.
        if (const auto* body = TAG_ask<RM_entity>(ask_body_of_feature(feature.tag()))) go_on_from_body(body);
    }

    // Whoever copies or measures any of it sees the whole: a hole changes the face in which it is.
    void go_on_from_body(const RM_entity* body) {
        if (!m_bodies.insert(body->tag()).second) return;
        add_keepers(*body);
        for (const RM_entity* piece : RM_ask_referred_of_body(body->tag()))
            add_keepers(*piece, RM_is_solid(piece, RM_edge) ? FREC_sees_ends : FREC_sees_solids);
        go_on_from_part(body->GetPart()->tag(),
                        ES_solid_is_a_solid_body(body->tag()) ? FREC_sees_solids : FREC_sees_bodies);
    }
    void add_keepers(const OM::Object& object, FREC_sight_e least = FREC_sees_solids, bool in_other_parts = true) {
        for (const OM::Link* link = object.links(); link; link = link->next()) {
            const auto* holder = OM_cast<PART_member>(&link->holder->owner());
            if (!holder || holder->is_being_deleted()) continue;
            const FREC_keepers_s* keepers = ask_keepers(*holder);
            if (keepers && keepers->sight >= least) add(holder);
            if (in_other_parts && (holder->om_class().options & OM::on_demand)) add_keepers(*holder, least);
        }
    }

    // Whoever measures all of the part, or a component that has it.
    void go_on_from_part(tag_t part, FREC_sight_e least) {
        m_parts.insert(part);
        if (!m_seen.emplace(part, least).second) return;
        if (!TAG_ask_pointer_of_tag(part)->is_being_deleted())
            add_keepers(*TAG_ask_pointer_of_tag(OCC_ask_whole_part(part)), least, false);
        for (const tag_t assembly : OCC_ask_assemblies_above(part))
            for (tag_t component : OCC_ask_occs_of_part_in_assy(part, assembly))
                for (; component && m_seen.emplace(component, least).second;
                     component = OCC_ask_parent_of_part_occ(component))
                    add_keepers(*TAG_ask_pointer_of_tag(component), least, false);
    }

    std::unordered_set<tag_t> m_reached, m_bodies, m_parts;
    std::set<std::pair<tag_t, FREC_sight_e>> m_seen;  // parts and components, by who sees that something in them is so
    std::map<tag_t, std::set<tag_t>> m_features;      // by their parts
    Members m_next;
};
}  // namespace

// Each is followed when it is asked for, and known until something changes.
static std::map<DUC_state, Behind> behind;
static tag_t closing = NULL_TAG;  // a part that is still there when its closing is told; nothing is known meanwhile

static void* forget(int, void*, void*) {
    behind.clear();
    return nullptr;
}
static void* follow_update(int, void*, void*) {
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        suspect(TAG_ask_pointer_of_tag(changed));
        if (const auto* expression = TAG_ask<EXP_generic>(changed))  // a parameter table may have kept its formula
            for (const EXP_foreign_source_s& source : EXP_ask_foreign_sources(expression))
                suspect(TAG_ask_pointer_of_tag(source.expression));
    }
    return forget(0, nullptr, nullptr);
}
static void* follow_opening(int, void* part, void*) {
    OM_for_each_referrer<PART_member>(TAG_ask_pointer_of_tag(*static_cast<tag_t*>(part)), "part", suspect);
    return forget(0, nullptr, nullptr);
}
// Nothing is updated then, though what measures the part can't do so any more.
static void* follow_closing(int, void* part, void*) {
    const auto add = [](const PART_member* member) {
        const FREC_keepers_s* keepers = ask_keepers(*member);
        if (keepers && keepers->sight >= FREC_sees_solids) suspects.insert(member->tag());
    };
    closing = *static_cast<tag_t*>(part);
    for (const PART_stub* of_part : PART_stub::Of(TAG_ask<PART_part>(closing)))
        for (const PART_stub* of_member : OM_ask_referrers<PART_stub>(of_part, "target_part")) {
            if (!OM_ask_referrers<EXP_generic>(of_member, "sources").empty()) suspects.insert(of_member->tag());
            std::ranges::for_each(CM_ask_users(of_member), add);
        }
    for (const tag_t assembly : OCC_ask_assemblies_above(closing))
        OM_for_each_referrer<PART_member>(TAG_ask_pointer_of_tag(assembly), "part", add);
    return forget(0, nullptr, nullptr);
}
static int follow_undo(int, void*) {
    forget(0, nullptr, nullptr);
    closing = NULL_TAG;  // it may be there again
    return 0;
}

static const Behind& ask_behind(DUC_state state) {
    [[maybe_unused]] static const bool listens = [] {
        for (const int kind : {UNDO_before_undo, UNDO_after_undo})  // others hear of its end first, and ask
            UNDO_QD_register_misc_cb(kind, UNDO_any_mark, UNDO_any_visibility, follow_undo, nullptr, nullptr);
        return true;
    }();
    if (closing) forget(0, nullptr, nullptr);
    if (!TAG_ask_pointer_of_tag(closing)) closing = NULL_TAG;
    const auto known = behind.find(state);
    return known != behind.end() ? known->second : behind.emplace(state, ask_first(state)).first->second;
}

[[maybe_unused]] static const bool answers = [] {
    UPDATE_add_apply_events_end_cb(follow_update, nullptr);
    PART_add_open_part_cb(follow_opening, nullptr);
    PART_add_delete_part_cb(follow_closing, nullptr);
    DUC_set_answer([](tag_t object, DUC_state state) { return ask_behind(state).has(object); });
    return true;
}();

// ---- Asking ----
bool FREC_is_out_of_date(const FEATURE_RECORD* feature) { return DUC_is_behind(OM_ask_object_tag(feature)); }

std::map<tag_t, DUC_state> FREC_ask_states_of_features(tag_t part) {
    std::map<tag_t, DUC_state> states;
    for (const DUC_state state : DUC_worst_first)
        for (const tag_t feature : ask_behind(state).ask_features(part)) states.emplace(feature, state);
    return states;
}

static bool is_seen_in_state(tag_t object, DUC_state state) {
    const auto is_so = [state](tag_t one) { return DUC_is_in_state(one, state); };
    if (OCC_is_part_occurrence(object)) {
        const tag_t assembly = OCC_ask_part_of_part_occ_tol(object);
        return state == DUC_out_of_date ? !FREC_ask_parts_out_of_date(assembly).empty()
                                        : std::ranges::any_of(OCC_ask_parts_in_assembly(assembly), is_so);
    }
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (const tag_t body = ES_solid_ask_body(OM_ask_object_tag(entity)))
        return std::ranges::any_of(BREF_ask_all_frecs_of_bref(TAG_ask<CM_reference>(body)), is_so, OM_ask_object_tag);
    return is_so(entity ? entity->tag() : object);
}
bool FREC_is_seen_out_of_date(tag_t object) { return is_seen_in_state(object, DUC_out_of_date); }
DUC_state FREC_ask_seen_state(tag_t object) {
    for (const DUC_state state : DUC_worst_first)
        if (is_seen_in_state(object, state)) return state;
    return DUC_current;
}

std::string FREC_ask_doubt(const std::vector<tag_t>& measured) {
    static constexpr std::pair<DUC_state, const char*> doubts[] = {
        {DUC_out_of_date, FREC_measured_out_of_date},
        {DUC_last_known, "Some sizes are the last known ones: a part that they use isn't fully loaded."},
        {DUC_incomplete, "Some sizes use an incomplete measure: something that it measured isn't there."}};
    for (const auto& [state, doubt] : doubts)
        if (std::ranges::any_of(measured, [&](tag_t object) { return is_seen_in_state(object, state); }))
            return nat110(doubt);
    return "";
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
