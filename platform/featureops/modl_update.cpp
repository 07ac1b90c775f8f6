// The features' turn in the update cycle: which of them a change reaches, and what their bodies come to.
#include "corebase/clock.h"
#include "corebase/machine.h"
#include "corebase/om_cast.h"
#include "featurecore/update_marks.h"
#include "featureops/body_builder.h"
#include "featureops/missed.h"
#include "modelstore/duc.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/stub.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_rounds.h"
#include "modelstore/update_undone.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure;

namespace {

using Features = MODL_features;

// What the user has suppressed or rolled back is no step of a playback, and so stays as it is.
std::vector<tag_t> ask_history(tag_t part) {
    std::vector<tag_t> history;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (!feature->IsSuppressed(SUP_by_user | SUP_by_insert_mode)) history.push_back(feature->tag());
    return history;
}
void hold_back(tag_t tag, bool held) {
    if (auto* feature = TAG_ask<FEATURE_RECORD>(tag)) feature->SetSuppressed(held);
}

MODL_change_s change_now() {
    static const std::string& user = *new std::string(SYS_ask_machine().user);
    const date_s now = CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time());
    return {user, CLOCK_format_date_time(now, CLOCK_date_with_month_name, CLOCK_time_in_minutes)};
}

}  // namespace

static auto& postponed = *new std::set<tag_t>;  // features, to the next round

// Works beside the part until all is built, so that a failure leaves it as it is.
class MODL_update : MODL_builder {
public:
    // The features are those of one part that have changed, or whose expressions have.
    int run(const Features& changed) try {
        build_all(changed);
        retry_failures();
        for (MODL_feature* feature : m_moved) feature->m_moves = feature->m_moves + 1;
        return m_moved.empty() ? 0 : MODL_update().run(m_moved);
    } catch (const Failed& failed) {
        MODL_feature* feature = failed.feature;
        const auto accept = [feature, digest = digest_of(feature)] {
            feature->m_digest = digest;  // not to be tried again with this one
            feature->SetSuppressed(true, SUP_by_failure);
        };
        return UPDATE_fail({feature->tag(), failed.reason, [feature] { feature->SetSuppressed(true); }, accept,
                            [part = feature->GetPart()] { return ask_history(part->tag()); }, hold_back});
    }

    // While a model is delayed, features wait with changed values. True when that is all there is; they are noted.
    static bool waits(tag_t part, const Features& features) {
        MODL_update present;
        if (!DUC_is_model_delayed(part) || present.must_build(features)) return false;
        const std::vector<tag_t> before = DUC_ask_waiting(part);
        std::set<tag_t> waiting(before.begin(), before.end());
        for (MODL_feature* feature : features)
            if (present.digest_inputs(feature) == feature->m_digest)
                waiting.erase(feature->tag());
            else
                waiting.insert(feature->tag());
        DUC_set_waiting(part, waiting);
        return true;
    }

    void take_trial(MODL_feature* feature, Body body) {
        m_digests[feature] = digest_inputs(feature);
        const Chain chain = chain_with(feature);
        const auto link = std::ranges::find(chain, feature, &Link::feature);
        if (link != chain.end()) remember(*link, std::move(body));
    }

    // Of features that no rebuilt body brings along: a sketch whose target has moved or a datum whose base has, untold
    // by its digest, or one that has its target back. If that makes no difference to its place, it isn't built again.
    void follow_targets(MODL_feature* feature) try {
        if (feature->IsSuppressed() || digest_inputs(feature) != feature->m_digest) return;
        if (has_moved(feature)) {
            feature->m_moves = feature->m_moves + 1;  // which builds it again, with all that stands on it
            UPDATE_allow_another_round(feature->tag());
        } else if (RPO_lacks_target(feature)) {
            (void)step_of(feature);
            note_targets(feature);
        }
    } catch (const Failure&) {  // it stays noted
    } catch (const Failed&) {}

    // Whoever writes the value of a dimension that has lost its target is told again that it has no effect.
    static void tell_what_it_lacks(const MODL_feature* feature, const EXP_generic* written) {
        if (!feature->m_built) return;
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature))
            if (dimension->GetExpression() == written && dimension->LacksTarget())
                MODL_note_lost_target(feature->tag(), true);
    }

private:
    void build_all(const Features& changed) {
        for (Features waiting = changed; !waiting.empty();) examine(waiting.extract(waiting.begin()).value(), waiting);
        for (MODL_feature* body : m_bodies) rebuild(body);
        keep();
    }

    // A feature whose failure was accepted is tried again whenever its body has changed. If it fails again, the user
    // isn't asked a second time.
    void retry_failures() const {
        if (m_digests.empty() && m_body_digests.empty()) return;
        const auto is_left_out = [this](MODL_feature* feature) {
            return feature->IsSuppressed(SUP_by_failure) && !feature->IsSuppressed(SUP_by_any & ~SUP_by_failure) &&
                   !m_digests.contains(feature);  // else it has only just failed
        };
        Features left_out;
        for (const MODL_feature* body : m_bodies)
            std::ranges::copy_if(OM_ask_referrers<MODL_feature>(body, "target"),
                                 std::inserter(left_out, left_out.end()), is_left_out);
        for (MODL_feature* feature : left_out)
            if (is_left_out(feature)) retry(feature);
    }
    static void retry(MODL_feature* left_out) try {
        left_out->SetSuppressed(false, SUP_by_failure);
        MODL_update again;
        again.build_all({left_out});
        again.retry_failures();
    } catch (const Failed&) { left_out->SetSuppressed(true, SUP_by_failure); }

    // ---- What a change reaches ----
    void examine(MODL_feature* feature, Features& waiting) {
        const OM::ChangedFlags reshaped(UPDATE_geometry_change | UPDATE_order_change);
        if (UPDATE_ask_changed_flags(feature->tag()).HasAnyOfTheseFlags(reshaped)) touch_bodies(feature);

        const MODL_digest_t digest = digest_inputs(feature);
        // A failed feature is tried again once its inputs change. Its copy has no digest yet, and stays failed till
        // then.
        if (digest != feature->m_digest && feature->m_digest) feature->SetSuppressed(false, SUP_by_failure);
        const bool wanted = !feature->IsSuppressed();
        if (digest == feature->m_digest && wanted == feature->m_built) return;

        note_digest(feature, digest, waiting);
        touch_bodies(feature);
        const MODL_step* step = wanted ? &step_of(feature) : nullptr;
        if (MODL_ask_role(feature->GetType()) == MODL_shows) {
            const auto* past = step && m_way_back ? m_way_back->find(*feature, digest) : nullptr;
            const bool was_shown = past && !past->shown.empty();
            m_outputs.push_back({feature, nullptr, was_shown ? past->shown : step ? step->shown : Zelt::Profile()});
        }
    }
    // What isn't delayed: a feature is new, suppressed or back, or a body has lost or moved one.
    bool must_build(const Features& features) try {
        for (MODL_feature* feature : features) {
            if (!feature->m_digest || feature->m_built == feature->IsSuppressed()) return true;
            if (!FREC_HasVersionCompatiblePmarks(feature)) return true;
            touch_bodies(feature);
        }
        const auto differs = [this](MODL_feature* body) { return ask_body_digest(body) != body->m_body_digest; };
        return std::ranges::any_of(m_bodies, differs);
    } catch (const Failed&) { return true; }

    void touch_bodies(MODL_feature* feature) {
        for (MODL_feature* tool : feature->m_tools.all()) touch(tool);
        touch(feature->own_body());
    }
    void touch(MODL_feature* body) {
        if (!body || !m_bodies.insert(body).second) return;
        for (const MODL_feature* boolean : OM_ask_referrers<MODL_feature>(body, "tools")) touch(boolean->m_target);
    }

    bool has_moved(MODL_feature* feature) try {
        MODL_feature* base = MODL_ask_base(feature);
        if (base) (void)step_of(base);
        constexpr double noise = 1e-7;  // of solving anew
        const Math::Transform now = MODL_to_transform(make_step(feature, base).start), &before = feature->m_start;
        return VEC3_mag(now.origin - before.origin) > noise || VEC3_mag(now.axes.x - before.axes.x) > noise ||
               VEC3_mag(now.axes.z - before.axes.z) > noise;
    } catch (const Failure&) {
        return true;  // the user hears of it when it is built
    } catch (const Failed&) { return false; }

    void rebuild(MODL_feature* body) {
        const MODL_digest_t digest = ask_body_digest(body);
        if (digest == body->m_body_digest) return;
        m_body_digests[body] = digest;
        const Body* known = m_way_back && digest ? m_way_back->find_body(*body, digest) : nullptr;
        m_outputs.push_back({body, known || !digest ? known : &build(chain_of(body))});
    }

    void keep() {
        const MODL_change_s now = m_digests.empty() ? MODL_change_s() : change_now();
        for (const auto& [feature, digest] : m_digests) {
            if (m_way_back) m_way_back->note(*feature, feature->m_digest);
            const auto* past = m_way_back ? m_way_back->find(*feature, digest) : nullptr;
            feature->m_last_change = past ? past->last_change : now;
            feature->m_digest = digest;
            feature->m_built = !feature->IsSuppressed();
            if (feature->m_built && feature->m_step.get()) {
                keep_place(feature, past);
                note_targets(feature);
            }
        }
        for (const auto& [body, digest] : m_body_digests) {
            if (m_way_back) m_way_back->note_body(*body, body->m_body_digest);
            body->m_body_digest = digest;
        }
        note_cut_apart();
        for (const RM_output_s& output : m_outputs)
            if (output.body) MODL_note_hollows(output.feature->tag());
        Features news = ask_no_longer_joined();
        for (const auto& [feature, digest] : m_digests) news.insert(feature);
        RM_update_entities(m_outputs);
        for (const auto& [feature, digest] : m_digests) feature->find_pieces();
        for (const auto& [feature, misses] : m_misses)
            if (!misses || news.contains(feature)) MODL_note_missed(feature->tag(), misses);
    }
    // One that hasn't changed is to blame only where no other that has cuts the same body apart.
    void note_cut_apart() const {
        Features explained;  // bodies
        for (const auto& [feature, cuts] : m_cuts_apart)
            if (cuts && m_digests.contains(feature)) explained.insert(feature->own_body());
        for (const auto& [feature, cuts] : m_cuts_apart)
            if (!cuts || m_digests.contains(feature) || !explained.contains(feature->own_body()))
                MODL_note_cut_apart(feature->tag(), cuts);
    }
    // As a boss that another one has taken in. Asked while the former faces and edges are there.
    Features ask_no_longer_joined() const {
        Features features;
        for (const auto& [feature, misses] : m_misses) {
            const auto is_joint = [feature](const RM_entity* piece) {
                return std::ranges::any_of(RM_ask_makers(piece), [&](PART_member* maker) { return maker != feature; });
            };
            if (misses && std::ranges::any_of(RM_ask_entities_of_feature(feature->tag()), is_joint))
                features.insert(feature);
        }
        return features;
    }

    void note_targets(const MODL_feature* feature) {
        if (m_placement.note_targets(feature))
            MODL_note_lost_target(feature->tag(), true);
        else if (!RPO_lacks_target(feature))
            MODL_note_lost_target(feature->tag(), false);
    }

    static void keep_place(MODL_feature* feature, const MODL_way_back::Past* past) {
        const MODL_step& step = *feature->m_step.get();
        const bool is_back = past && !(step.found && differ(past->place, *step.found));
        feature->m_start = is_back ? past->start : MODL_to_transform(step.start);
        if (step.found) feature->m_place = is_back ? past->place : *step.found;
        if (step.turn)
            for (RPO_dimension* dimension : MODL_placement::ask_driving(feature))
                if (dimension->GetReference()) dimension->m_turn = *step.turn;
        if (!feature->m_carrier->scale && step.carrier)
            feature->m_carrier = MODL_placement::seen_from_origin(feature, *step.carrier);
    }

    ByFeature<MODL_digest_t> m_body_digests;  // those that change
    Features m_bodies;                        // that may change, by the features that began them
    std::vector<RM_output_s> m_outputs;
};

int MODL_build_now(MODL_feature* feature) { return MODL_update().run({feature}); }
void MODL_take_trial(MODL_feature* feature, Body body) { MODL_update().take_trial(feature, std::move(body)); }

static std::vector<RPO_dimension*> ask_dimensions_from(const RM_entity* piece) {
    std::vector<RPO_dimension*> dimensions = OM_ask_referrers<RPO_dimension>(piece, "position_target");
    std::ranges::copy(OM_ask_referrers<RPO_dimension>(piece, "horizontal_reference"), std::back_inserter(dimensions));
    return dimensions;
}
static std::vector<MODL_feature*> ask_datums_on(const RM_entity* piece) {
    std::vector<MODL_feature*> datums;
    for (const char* attribute : {"datum_base", "axis_base", "axis_target"})
        std::ranges::copy(OM_ask_referrers<MODL_feature>(piece, attribute), std::back_inserter(datums));
    return datums;
}

// Links follow another part only after the features' turn. What is built on them waits for that, or it would be refused
// for what no longer holds.
static std::set<tag_t> ask_parts_that_follow_others(const std::map<tag_t, Features>& changing) {
    std::set<tag_t> followers;
    if (changing.size() < 2) return followers;
    const auto is_link = [](const PART_stub* stub) {
        return stub->links() && dynamic_cast<const RM_entity*>(stub->GetTarget());
    };
    for (const auto& [source, features] : changing)
        for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(source)))
            if (const tag_t part = OM_ask_object_tag(stub->GetPart());
                changing.contains(part) &&
                std::ranges::any_of(OM_ask_referrers<PART_stub>(stub, "target_part"), is_link))
                followers.insert(part);
    if (followers.size() == changing.size()) followers.clear();  // they follow each other
    return followers;
}
static int bring_back_postponed(const std::vector<tag_t>&) {
    for (const tag_t feature : std::exchange(postponed, {})) UPDATE_log_entity_to_update(feature, 0);
    return 0;
}
static void* forget_postponed(int, void*, void*) {  // of an update that was given up
    postponed.clear();
    return nullptr;
}
[[maybe_unused]] static const bool brings_back = (UPDATE_register_evaluator(UPDATE_links, bring_back_postponed),
                                                  UPDATE_add_start_cb(forget_postponed, nullptr), true);

using ByPart = std::map<tag_t, Features>;
static void add(ByPart& parts, OM::Object* object) {
    if (auto* feature = OM_cast<MODL_feature>(object))
        parts[OM_ask_object_tag(feature->GetPart())].insert(feature);
    else if (auto* dimension = OM_cast<RPO_dimension>(object); dimension && dimension->GetPositioned())
        parts[OM_ask_object_tag(dimension->GetPart())].insert(dimension->GetPositioned());
}
static void add_owners(ByPart& parts, const EXP_generic* expression) {
    const bool is_written = UPDATE_ask_new_changed_flags(expression->tag()).ToInt() & UPDATE_formula_change;
    for (FEATURE_RECORD* owner : EXP_ask_features_of_exp(expression)) {
        if (const auto* feature = is_written ? dynamic_cast<MODL_feature*>(owner) : nullptr)
            MODL_update::tell_what_it_lacks(feature, expression);
        add(parts, owner);
    }
}
static ByPart ask_concerned(const std::vector<tag_t>& changed) {
    ByPart parts;
    for (const tag_t tag : changed) {
        add(parts, TAG_ask_pointer_of_tag(tag));
        if (const auto* entity = OM_cast_tag<RM_entity>(tag); entity && !entity->GetFeature()) {
            for (RPO_dimension* dimension : ask_dimensions_from(entity)) add(parts, dimension);
            for (MODL_feature* datum : ask_datums_on(entity)) add(parts, datum);
        }
        if (const auto* expression = OM_cast_tag<EXP_generic>(tag)) add_owners(parts, expression);
    }
    return parts;
}

static void postpone(tag_t part, const Features& features) {
    UPDATE_allow_another_round(part);
    for (const MODL_feature* feature : features) {
        postponed.insert(feature->tag());
        UPDATE_log_entity_to_update(feature->tag(), 0);  // for the later turns, which bring it back
    }
}

static int update_features(const std::vector<tag_t>& changed) {
    ByPart parts = ask_concerned(changed);
    const std::set<tag_t> later = ask_parts_that_follow_others(parts);
    for (auto& [part, features] : parts) {
        if (MODL_update::waits(part, features)) continue;
        if (later.contains(part)) {
            postpone(part, features);
            continue;
        }
        for (const tag_t waiting : DUC_ask_waiting(part)) add(parts, TAG_ask_pointer_of_tag(waiting));
        if (const int error = MODL_update().run(features)) return error;
        DUC_set_waiting(part, {});
        for (const MODL_feature* feature : features) FREC_SetVersionCompatiblePmarks(feature, true);
    }
    return 0;
}

[[maybe_unused]] static const bool registered = (UPDATE_register_evaluator(UPDATE_features, update_features), true);

static int follow_targets(const std::vector<tag_t>& changed) {
    Features followers;
    for (const tag_t tag : changed) {
        const auto* target = OM_cast_tag<RM_entity>(tag);
        if (!target || !target->GetFeature()) continue;
        const std::vector<MODL_feature*> datums = ask_datums_on(target);
        followers.insert(datums.begin(), datums.end());
        for (const RPO_dimension* dimension : ask_dimensions_from(target))
            if (MODL_feature* positioned = dimension->GetPositioned();
                dimension->GetExpression() && positioned &&
                (MODL_ask_rules(positioned).is_sketch() || dimension->LacksTarget()))
                followers.insert(positioned);
    }
    for (MODL_feature* follower : followers) MODL_update().follow_targets(follower);
    return 0;
}
[[maybe_unused]] static const bool follows = (UPDATE_register_evaluator(UPDATE_datums, follow_targets), true);
