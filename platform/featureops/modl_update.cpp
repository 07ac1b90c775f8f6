// The features' turn in the update cycle: which of them a change reaches, and what their bodies come to.
#include <cmath>
#include <set>
#include <span>

#include "corebase/clock.h"
#include "corebase/machine.h"
#include "corebase/om_cast.h"
#include "featurecore/update_marks.h"
#include "featureops/digest.h"
#include "featureops/missed.h"
#include "featureops/placement.h"
#include "featureops/sizes.h"
#include "featureops/way_back.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/stub.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_rounds.h"
#include "modelstore/update_undone.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "spacework/face_span.h"
#include "zelt/copies.h"
#include "zelt/lineage.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure;

namespace {

using Features = std::set<MODL_feature*, FREC_earlier>;

struct Failed {
    MODL_feature* feature;
    std::string reason;
};
template <class Work> auto blaming(MODL_feature* feature, Work work) {
    try {
        return work();
    } catch (const Failure& failure) { throw Failed{feature, failure.text}; }
}

bool differ(const MODL_place_s& a, const MODL_place_s& b) {
    constexpr double noise = 1e-7;  // of solving anew
    return std::abs(a.x - b.x) > noise || std::abs(a.y - b.y) > noise ||
           std::abs(std::remainder(a.angle - b.angle, 360 * Math::degree)) > noise;
}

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

// Whether a feature's face has gone into another one, as do the tops of bosses of one height that meet. What stands on
// the younger one's stands there still.
bool is_shared(const std::string& id, const MODL_step& step, const Body& body) {
    if (!step.body) return false;
    const auto own = std::ranges::find(step.body->faces, id, &Zelt::Element::id);
    if (own == step.body->faces.end()) return false;
    const auto holds = [&](const Zelt::Vec3& spot) {
        const Zelt::Vec3 out = (step.operation == Zelt::cut ? -1 : 1) * Zelt::project(own->shape, spot)->normal;
        return std::ranges::any_of(body.faces, [&](const Zelt::Element& face) {
            constexpr double tolerance = 1e-6;
            const Zelt::Result<Zelt::Spot> there = Zelt::project(face.shape, spot);
            return there && Zelt::length(there->point - spot) < tolerance &&
                   Zelt::angle(there->normal, out) < tolerance;
        });
    };
    return std::ranges::any_of(own->next, [&](int edge) {
        const Zelt::Shape& rim = step.body->edges[edge].shape;
        const Zelt::Result<Zelt::Form> form = Zelt::form(rim);
        constexpr int spots = 8;  // a taller one may cover some
        for (int i = 0; form && i < spots; ++i)
            if (holds(Zelt::evaluate(rim, std::lerp(form->u0, form->u1, (i + 0.5) / spots))->point)) return true;
        return false;
    });
}

// So has an edge whose faces are there or shared, as the rim of a boss that stands in an older one of its size.
void name_shared_edge(Body* body, const std::string& id, const Zelt::Shape& face, const Zelt::Shape& other) {
    const auto lies_in_both = [&](const Zelt::Element& edge) {
        const Zelt::Result<Zelt::Form> form = Zelt::form(edge.shape);
        const auto holds = [&](double part, const Zelt::Shape& either) {
            constexpr double tolerance = 1e-6;
            const Zelt::Vec3 spot = Zelt::evaluate(edge.shape, std::lerp(form->u0, form->u1, part))->point;
            const Zelt::Result<Zelt::Spot> there = Zelt::project(either, spot);
            return there && Zelt::length(there->point - spot) < tolerance;
        };
        return form && holds(0.25, face) && holds(0.25, other) && holds(0.5, face) && holds(0.5, other);
    };
    const auto shared = std::ranges::find_if(body->edges, lies_in_both);
    if (shared != body->edges.end()) shared->id = id;
}

}  // namespace

static auto& postponed = *new std::set<tag_t>;  // features, to the next round

// Works beside the part until all is built, so that a failure leaves it as it is.
class MODL_update : MODL_placement::Model {
public:
    MODL_update() = default;
    MODL_update(const MODL_update&) = delete;
    ~MODL_update() { std::ranges::for_each(m_passing, forget_what_was_built); }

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

    std::optional<Body> body_at(MODL_feature* body, int timestamp) try {
        Chain chain = chain_of(body);
        const auto is_later = [&](const Link& link) { return link.feature->GetTimestamp() > timestamp; };
        if (!std::erase_if(chain, is_later) || chain.empty()) return {};
        return build(chain);
    } catch (const Failed&) { return {}; }

    std::optional<Body> body_before(MODL_feature* body, const FEATURE_RECORD* feature) try {
        Chain chain = chain_of(body);
        if (feature) std::erase_if(chain, [&](const Link& link) { return !FREC_earlier()(link.feature, feature); });
        return chain.empty() ? std::nullopt : std::optional(build(chain));
    } catch (const Failed&) { return {}; }

    // Of a piece that it has made. Null where the body isn't built yet, and would be that of the values that wait.
    Zelt::Shape shape_after(MODL_feature* feature, const std::string& id) try {
        const Chain chain = feature->own_body() ? chain_of(feature->own_body()) : Chain();
        const auto link = std::ranges::find(chain, feature, &Link::feature);
        if (link == chain.end()) return nullptr;
        const auto next = link + 1, end = link == chain.begin() ? next : find_end_of_neighbours(link, chain.end());
        if (!is_built(end[-1]) && !DUC_ask_waiting(OM_ask_object_tag(feature->GetPart())).empty()) return nullptr;
        const Body& together = build({chain.begin(), end});  // which the update has done
        const bool may_differ = may_have_changed(id, together, {next, end});
        return Zelt::shape_of(may_differ ? build({chain.begin(), next}) : together, id);
    } catch (const Failed&) { return nullptr; } catch (const Failure&) {
        return nullptr;
    }

    void take_trial(MODL_feature* feature, Body body) {
        m_digests[feature] = digest_inputs(feature);
        const Chain& chain = chain_of(feature->own_body());
        const auto link = std::ranges::find(chain, feature, &Link::feature);
        if (link != chain.end()) remember(*link, std::move(body));
    }

    // Their numbers have another meaning than when they were built, and nothing is to be built for that. Changed values
    // that wait still differ.
    void keep_as_built(Features features, const std::vector<tag_t>& waiting) try {
        while (!features.empty()) {
            MODL_feature* feature = features.extract(features.begin()).value();
            if (feature->m_digest && std::ranges::find(waiting, feature->tag()) == waiting.end())
                note_digest(feature, digest_inputs(feature), features);
        }
        for (const auto& [feature, digest] : m_digests) touch_bodies(feature);
        for (MODL_feature* body : m_bodies) body->m_body_digest = ask_body_digest(body);
        for (const auto& [feature, digest] : m_digests) feature->m_digest = digest;
    } catch (const Failed&) {}  // the next update tells the user

    // An older file doesn't say it. What was saved stands as the part's axes had it then.
    void find_carrier(MODL_feature* feature) try {
        if (feature->m_carrier->scale || feature->IsSuppressed() || !feature->m_digest) return;
        if (const auto carrier = m_placement.ask_carrier(feature))
            feature->m_carrier = MODL_placement::seen_from_origin(feature, carrier->at);
    } catch (const Failed&) {}
    void find_start(MODL_feature* feature) try {
        if (!feature->m_start->scale && feature->m_built) feature->m_start = MODL_to_transform(step_of(feature).start);
    } catch (const Failed&) {}

    Zelt::Result<Zelt::Frame> frame_on(const MODL_feature* feature, const Zelt::Shape& face) try {
        return MODL_ask_frame_on(feature->GetType(), face, m_placement.ask_carried(feature));
    } catch (const Failed& failed) { return {{}, {Zelt::unsuitable, failed.reason}}; }

    // A sketch is in no body that would be built again together with what it is measured from. What has got that back
    // may stand right already, and isn't built for it.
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

    // Who writes a value hears again that it holds nothing.
    static void tell_what_it_lacks(const MODL_feature* feature, const EXP_generic* written) {
        if (!feature->m_built) return;
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature))
            if (dimension->GetExpression() == written && dimension->LacksTarget())
                MODL_note_lost_target(feature->tag(), true);
    }

    static void find_sense(RPO_dimension* dimension) { dimension->find_sense(); }

    // Built from the present values, which aren't those of its digest where an update was delayed.
    static void forget_what_was_built(MODL_feature* feature) {
        feature->m_step = nullptr;
        feature->m_stage = nullptr;
    }

    Zelt::Frame place_of(MODL_feature* feature) try { return step_of(feature).place; } catch (const Failed&) {
        return {};
    }
    std::optional<Zelt::Frame> start_of(MODL_feature* feature) try {
        return feature->m_start->scale ? to_zelt(feature->m_start) : step_of(feature).start;
    } catch (const Failed&) { return {}; }

    // While an update is delayed, it is that of the values that wait.
    MODL_situation_s situation_of(MODL_feature* feature, RPO_dimension* alone) try {
        Features waiting;
        for (const tag_t tag : DUC_ask_waiting(OM_ask_object_tag(feature->GetPart())))
            if (auto* one = TAG_ask<MODL_feature>(tag)) waiting.insert(one);
        while (!waiting.empty()) note_change(waiting.extract(waiting.begin()).value(), waiting);
        MODL_feature* base = MODL_ask_base(feature);
        if (base) (void)step_of(base);
        return m_placement.ask_situation(feature, source_of(feature, base), alone);
    } catch (const Failed& failed) { throw Failure{Zelt::unsuitable, failed.reason}; }

private:
    struct Link {  // a feature that has a hand in a body
        MODL_feature* feature;
        MODL_digest_t digest;  // of the body after it
    };
    using Chain = std::vector<Link>;

    void build_all(const Features& changed) {
        for (Features waiting = changed; !waiting.empty();) examine(waiting.extract(waiting.begin()).value(), waiting);
        for (MODL_feature* body : m_bodies) rebuild(body);
        keep();
    }

    // Where a body has changed, the cause of a failure that was accepted may be gone. If it isn't, nobody is asked
    // again.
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
        // The copy of one that has failed waits, as that does, for its first change.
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
    // All that stands on it is concerned.
    void note_digest(MODL_feature* feature, MODL_digest_t digest, Features& concerned) {
        m_digests[feature] = digest;
        for (FEATURE_RECORD* record : feature->GetChildren())
            if (auto* child = dynamic_cast<MODL_feature*>(record); child && FREC_earlier()(feature, child))
                concerned.insert(child);
    }
    void note_change(MODL_feature* feature, Features& concerned) {
        const MODL_digest_t digest = digest_inputs(feature);
        if (digest != feature->m_digest) note_digest(feature, digest, concerned);
    }

    // Whatever the values are: a feature is new, suppressed or back, or a body has lost or moved one.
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

    MODL_digest_t digest_of(MODL_feature* feature) const {
        const auto found = m_digests.find(feature);
        return found == m_digests.end() ? feature->m_digest.get() : found->second;
    }
    MODL_digest_t digest_inputs(const MODL_feature* feature) const {
        MODL_digest digest;
        digest.add(feature->GetNumber());
        try {
            for (const auto& [role, length] : lengths_of(feature)) {
                digest.add(role);
                digest.add(length);
            }
        } catch (const Failure&) { digest.add("unreadable"); }  // it fails when it is built, if it is
        for (const std::string& edge : feature->m_edges.get()) digest.add(edge);
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature)) dimension->add_to(&digest);
        if (!feature->m_kept->empty())
            for (const SIMPL_del_faces_parms::Ids* ids : feature->m_kept->all()) {
                for (const std::string& id : *ids) digest.add(id);
                digest.add(ids->size());
            }
        if (const MODL_given_s* given = feature->GetGiven()) digest.add(given->revision);
        if (feature->m_moves) digest.add(feature->m_moves.get());
        for (MODL_feature* parent : MODL_ask_parents(feature)) digest.add(digest_of(parent));
        return digest.value();
    }

    // ---- One feature ----
    static std::map<std::string, double> lengths_of(const MODL_feature* feature) {
        std::map<std::string, double> lengths;
        for (const auto& [role, tag] : feature->m_parameters.get())
            if (const auto* expression = TAG_ask<EXP_generic>(tag))
                lengths[role] = role == "angle" ? MODL_ask_angle(*expression) : MODL_ask_length(*expression);
        return lengths;
    }

    // In a part that was just opened, those that it stands on have no steps either.
    const MODL_step& step_of(MODL_feature* feature) override {
        std::vector<MODL_feature*> missing;
        MODL_feature* base = feature;
        while (base && !(base->m_step.get() && base->m_step->digest == digest_of(base))) {
            missing.push_back(base);
            base = MODL_ask_base(base);
        }
        for (; !missing.empty(); missing.pop_back()) {
            MODL_feature* next = missing.back();
            MODL_step step = blaming(next, [&] { return make_step(next, base); });
            step.digest = digest_of(next);
            if (MODL_ask_role(next->GetType()) != MODL_shows && !next->own_body())
                throw Failed{next, "It has no body."};
            next->m_step = std::make_shared<const MODL_step>(std::move(step));
            note_made(next);
            base = next;
        }
        return *feature->m_step.get();
    }

    // A tool that goes through the body has at least that reach.
    MODL_source source_of(MODL_feature* feature, const MODL_feature* base, double reach = 0) {
        MODL_source source{feature->GetNumber(),
                           lengths_of(feature),
                           feature->m_edges,
                           feature->m_shape,
                           base ? base->m_step.get() : nullptr,
                           to_zelt(feature->m_origin.get()),
                           feature->GetGiven(),
                           &feature->m_kept.get()};
        source.carried = m_placement.ask_carried(feature);
        source.reach = reach;
        m_placement.find_ground(feature, &source);
        return source;
    }
    MODL_step make_step(MODL_feature* feature, const MODL_feature* base, double reach = 0) {
        MODL_source source = source_of(feature, base, reach);
        const MODL_placement::Found found = m_placement.find_place(feature, &source, former_place(feature));
        MODL_step step = MODL_build_step(feature->GetType(), source);
        step.carrier = m_placement.ask_carrier(feature);
        step.found = found.place;
        step.turn = found.turn;
        step.lacks_target = found.lacks_target;
        step.is_held_by_end = found.is_held_by_end;
        return step;
    }

    MODL_place_s former_place(MODL_feature* feature) const {
        const auto* past = m_way_back ? m_way_back->find(*feature, digest_of(feature)) : nullptr;
        if (past) return past->place;
        return feature->m_place;
    }

    // Its neighbours of the same kind don't matter to it, unless it is measured from them: so they are cut together.
    std::optional<Body> body_before(MODL_feature* body, const MODL_feature* feature,
                                    const std::string& piece) override {
        const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(feature->GetPart()), piece);
        Chain chain = body ? make_chain(body, feature) : Chain();
        while (chain.size() > 1 && MODL_ask_rules(chain.back().feature).stands_on == MODL_on_face &&
               !std::ranges::count(makers, chain.back().feature))
            chain.pop_back();
        if (chain.empty()) return {};
        Body before = build(chain);
        if (Zelt::find(before, piece)) return before;
        for (const Link& link : chain)
            if (std::ranges::count(makers, link.feature) && is_shared(piece, step_of(link.feature), before)) {
                const MODL_step& step = step_of(link.feature);
                return step.operation == Zelt::cut ? Zelt::inside_out(*step.body) : *step.body;
            }
        if (const std::size_t end = piece.find('/'); end != std::string::npos) {
            const Zelt::Shape face = face_before(body, feature, piece.substr(0, end)),
                              other = face_before(body, feature, piece.substr(end + 1));
            if (face && other) name_shared_edge(&before, piece, face, other);
        }
        return before;
    }
    Zelt::Shape face_before(MODL_feature* body, const MODL_feature* feature, const std::string& face) {
        const std::optional<Body> before = body_before(body, feature, face);
        return before ? Zelt::shape_of(*before, face) : nullptr;
    }

    bool has_moved(MODL_feature* sketch) try {
        MODL_feature* base = MODL_ask_base(sketch);
        if (base) (void)step_of(base);
        const std::optional<MODL_place_s> found = make_step(sketch, base).found;
        return found && differ(*found, sketch->m_place);
    } catch (const Failure&) {
        return true;  // the user hears of it when it is built
    } catch (const Failed&) { return false; }

    // ---- One body ----
    const Chain& chain_of(MODL_feature* body) {  // empty when the body is suppressed
        if (const auto known = m_chains.find(body); known != m_chains.end()) return known->second;
        return m_chains[body] = make_chain(body);
    }
    // Up to the limit it can be asked for as soon as all before that are examined.
    Chain make_chain(MODL_feature* body, const MODL_feature* limit = nullptr) {
        auto features = OM_ask_referrers<MODL_feature>(body, "target");
        std::ranges::sort(features, FREC_earlier());
        features.insert(features.begin(), body);
        const MODL_feature* consumer = body->consumer();

        Chain chain;
        MODL_digest digest;
        for (MODL_feature* feature : features) {
            if (limit && !FREC_earlier()(feature, limit)) break;
            if (body->IsSuppressed() || feature->IsSuppressed()) continue;
            if (consumer && !FREC_earlier()(feature, consumer))  // which also rules out booleans in a circle
                throw Failed{feature, "Its body is used up by " + consumer->GetUserObjectName() + "."};
            digest.add(digest_of(feature));
            for (MODL_feature* tool : feature->m_tools.all()) {
                if (chain_of(tool).empty()) throw Failed{feature, "One of its bodies is missing."};
                digest.add(chain_of(tool).back().digest);
            }
            chain.push_back({feature, digest.value()});
        }
        return chain;
    }

    MODL_digest_t ask_body_digest(MODL_feature* body) {  // 0 while none is seen
        const Chain& chain = chain_of(body);
        return chain.empty() || body->consumer() ? 0 : chain.back().digest;
    }
    void rebuild(MODL_feature* body) {
        const MODL_digest_t digest = ask_body_digest(body);
        if (digest == body->m_body_digest) return;
        m_body_digests[body] = digest;
        const Body* known = m_way_back && digest ? m_way_back->find_body(*body, digest) : nullptr;
        m_outputs.push_back({body, known || !digest ? known : &build(chain_of(body))});
    }

    Chain::const_iterator find_end_of_neighbours(Chain::const_iterator first, Chain::const_iterator last) {
        const Zelt::Operation operation = step_of(first->feature).operation;
        const auto has_tool = [&](const Link& link) {
            const MODL_step& step = step_of(link.feature);
            return step.body && step.operation == operation;
        };
        return std::max(first + 1, std::find_if_not(first, last, has_tool));
    }
    // Whether one of these has cut the face, or may have gone into it.
    static bool may_have_changed(const std::string& face, const Body& body, std::span<const Link> others) {
        const auto maker_of = [&](int of) { return std::atoi(body.faces[of].id.c_str()); };
        std::set<int> numbers;
        for (const Link& link : others) numbers.insert(link.feature->GetNumber());
        std::set<int> gone = numbers;
        for (int i = 0; i < std::ssize(body.faces); ++i) gone.erase(maker_of(i));
        const std::vector<const Zelt::Element*> pieces = Zelt::present(body, face);
        if (!gone.empty() || pieces.empty()) return true;
        for (const Zelt::Element* piece : pieces)
            for (const int edge : piece->next)
                for (const int beside : body.edges[edge].next)
                    if (numbers.contains(maker_of(beside))) return true;
        return false;
    }

    static bool is_built(const Link& link) {
        return link.feature->m_stage.get() && link.feature->m_stage->digest == link.digest;
    }
    // From the last stage that still holds. Neighbours that cut with tools of their own do it together: a hundred holes
    // at once cost a twentieth of one after the other.
    const Body& build(const Chain& chain) {
        auto next = std::find_if(chain.rbegin(), chain.rend(), is_built).base();
        if (next == chain.begin()) remember(*next++, *step_of(chain.front().feature).body);
        while (next != chain.end()) {
            const auto end = find_end_of_neighbours(next, chain.end());
            const auto before = next[-1].feature->m_stage.get();  // which may be built anew meanwhile
            const std::span<const Link> together(next, end);
            for (const Link& link : together) renew(link.feature, before->body, together);
            apply(before->body, together);
            next = end;
        }
        return chain.back().feature->m_stage->body;
    }

    // What a digest doesn't tell: the body has grown past the reach of a tool that has to go through it or over the
    // face that the feature stands on, or has given back or moved what a dimension is measured from.
    void renew(MODL_feature* feature, const Body& before, std::span<const Link> together) {
        const MODL_step& known = step_of(feature);
        const double reach = known.reach ? m_placement.ask_reach(before.shape) : 0;
        const bool holds = known.reach >= reach && !known.lacks_target && !is_covered(feature, before, together);
        if (holds && !known.is_held_by_end) return;
        MODL_step step = blaming(feature, [&] { return make_step(feature, MODL_ask_base(feature), reach); });
        step.digest = known.digest;
        if (step.found && differ(*step.found, feature->m_place) && m_digests.try_emplace(feature, step.digest).second &&
            !feature->GetChildren().empty())
            m_moved.insert(feature);
        if (holds && !differ(*step.found, *known.found)) return;
        feature->m_step = std::make_shared<const MODL_step>(std::move(step));
    }

    // Not while its face is made together with it.
    static bool is_covered(const MODL_feature* feature, const Body& before, std::span<const Link> together) {
        if (MODL_ask_rules(feature).stands_on != MODL_on_face || feature->m_edges->empty()) return false;
        const std::string face(Zelt::whole(feature->m_edges->front()));
        if (Zelt::find(before, face)) return false;
        const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(feature->GetPart()), face);
        return std::ranges::none_of(together,
                                    [&](const Link& link) { return std::ranges::count(makers, link.feature); });
    }

    void apply(const Body& before, std::span<const Link> links) {
        const MODL_step& step = step_of(links.front().feature);
        std::vector<Body> tools;
        for (const Link& link : links) {
            if (step.body) tools.push_back(*step_of(link.feature).body);
            for (MODL_feature* tool : link.feature->m_tools.all()) tools.push_back(build(chain_of(tool)));
        }
        std::vector<std::string> merged_faces;
        const tag_t part = OM_ask_object_tag(links.front().feature->GetPart());
        const auto yields = [part](const std::string& wall) { return gives_way(part, wall); };
        Zelt::Result<Body> after =
            step.change ? step.change(before) : combine(step.operation, before, tools, merged_faces, yields);
        if (after) {
            note_missed(before, *after, merged_faces, links);
            return remember(links.back(), *std::move(after));
        }
        if (links.size() == 1) throw Failed{links.front().feature, after.error.text};

        const std::size_t half = links.size() / 2;  // to find the one that is to blame
        apply(before, links.first(half));
        apply(links[half - 1].feature->m_stage->body, links.subspan(half));
    }

    static bool gives_way(tag_t part, const std::string& wall) {
        const std::vector<PART_member*> makers = RM_ask_makers(part, wall);
        const auto* maker = makers.empty() ? nullptr : dynamic_cast<const MODL_feature*>(makers.front());
        return maker && maker->m_gives_way;
    }

    void note_missed(const Body& before, const Body& after, const std::vector<std::string>& merged_faces,
                     std::span<const Link> links) {
        std::set<int> standing;
        for (const Link& link : links)
            if (MODL_ask_rules(link.feature).stands_on == MODL_on_face) standing.insert(link.feature->GetNumber());
        const bool cuts = step_of(links.front().feature).operation == Zelt::cut;
        const std::set<int> missed = MODL_find_missed(after, merged_faces, standing, cuts);
        const std::set<int> cutting_apart = MODL_find_cutting_apart(before, after, standing);
        for (const Link& link : links)
            if (const int number = link.feature->GetNumber(); standing.contains(number)) {
                m_misses[link.feature] = missed.contains(number);
                m_cuts_apart[link.feature] = cutting_apart.contains(number);
            }
    }

    void remember(const Link& link, Body body) {
        link.feature->m_stage = std::make_shared<const MODL_stage>(MODL_stage{link.digest, std::move(body)});
        note_made(link.feature);
    }
    // For a question, it is made of the present values. Where those wait for an update, they aren't of its digest.
    void note_made(MODL_feature* feature) {
        if (!m_waiting) m_waiting = DUC_ask_waiting(OM_ask_object_tag(feature->GetPart()));
        if (m_waiting->empty()) return;
        m_values_wait |= std::ranges::count(*m_waiting, feature->tag()) && !m_digests.contains(feature);
        if (m_values_wait) m_passing.insert(feature);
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
        for (const auto& [feature, cuts] : m_cuts_apart)
            if (!cuts || m_digests.contains(feature)) MODL_note_cut_apart(feature->tag(), cuts);
        for (const RM_output_s& output : m_outputs)
            if (output.body) MODL_note_hollows(output.feature->tag());
        Features news = ask_no_longer_joined();
        for (const auto& [feature, digest] : m_digests) news.insert(feature);
        RM_update_entities(m_outputs);
        for (const auto& [feature, digest] : m_digests) feature->find_pieces();
        for (const auto& [feature, misses] : m_misses)
            if (!misses || news.contains(feature)) MODL_note_missed(feature->tag(), misses);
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
            feature->m_carrier = MODL_placement::seen_from_origin(feature, step.carrier->before);
    }

    template <class T> using ByFeature = std::map<MODL_feature*, T, FREC_earlier>;
    ByFeature<MODL_digest_t> m_digests, m_body_digests;  // those that change
    Features m_bodies;                                   // that may change, by the features that began them
    ByFeature<bool> m_misses;                            // whether those on faces that were built miss their body
    ByFeature<bool> m_cuts_apart;                        // and whether they leave it in more pieces
    Features m_moved;                             // untold by their digests: what stands on them has to be built again
    Features m_passing;                           // what was built of them is forgotten at the end
    bool m_values_wait = false;                   // something was built from values that wait
    std::optional<std::vector<tag_t>> m_waiting;  // features, once that was asked
    ByFeature<Chain> m_chains;
    std::vector<RM_output_s> m_outputs;
    MODL_placement m_placement{*this};
    MODL_way_back* const m_way_back = MODL_way_back::ask_present();
};

int MODL_build_now(MODL_feature* feature) { return MODL_update().run({feature}); }
Zelt::Frame MODL_ask_place(MODL_feature* feature) { return MODL_update().place_of(feature); }
std::optional<Zelt::Frame> MODL_ask_own_start(MODL_feature* feature) { return MODL_update().start_of(feature); }
MODL_situation_s MODL_ask_situation(MODL_feature* feature, RPO_dimension* alone) {
    return MODL_update().situation_of(feature, alone);
}
std::optional<Body> MODL_ask_earlier_body(const RM_entity* body, int timestamp) {
    auto* first = dynamic_cast<MODL_feature*>(body->GetFeature());
    return first ? MODL_update().body_at(first, timestamp) : std::nullopt;
}

std::optional<Body> MODL_ask_body_before(const RM_entity* body, const FEATURE_RECORD* feature) {
    auto* first = dynamic_cast<MODL_feature*>(body->GetFeature());
    return first ? MODL_update().body_before(first, feature) : std::nullopt;
}
static Zelt::Shape ask_made_face(const RM_entity& face) {
    const std::string id(Zelt::whole(face.GetId()));
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(face.GetPart()), id);
    auto* maker = makers.size() == 1 ? dynamic_cast<MODL_feature*>(makers.front()) : nullptr;
    if (!maker) return nullptr;
    if (const MODL_given_s* given = maker->GetGiven())
        if (const auto made = given->made_faces.find(id.substr(id.find(':') + 1)); made != given->made_faces.end())
            return made->second.shape;
    return MODL_update().shape_after(maker, id);
}
[[maybe_unused]] static const bool hands_over = POINT_hand_over_made_faces(ask_made_face);

void MODL_take_trial(MODL_feature* feature, Body body) { MODL_update().take_trial(feature, std::move(body)); }

static std::vector<RPO_dimension*> ask_dimensions_from(const RM_entity* piece) {
    std::vector<RPO_dimension*> dimensions = OM_ask_referrers<RPO_dimension>(piece, "position_target");
    std::ranges::copy(OM_ask_referrers<RPO_dimension>(piece, "horizontal_reference"), std::back_inserter(dimensions));
    return dimensions;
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

static int update_features(const std::vector<tag_t>& changed) {
    std::map<tag_t, Features> parts;
    const auto add = [&](OM::Object* object) {
        if (auto* feature = OM_cast<MODL_feature>(object))
            parts[OM_ask_object_tag(feature->GetPart())].insert(feature);
        else if (auto* dimension = OM_cast<RPO_dimension>(object); dimension && dimension->GetPositioned())
            parts[OM_ask_object_tag(dimension->GetPart())].insert(dimension->GetPositioned());
    };
    for (const tag_t tag : changed) {
        add(TAG_ask_pointer_of_tag(tag));
        if (const auto* entity = OM_cast_tag<RM_entity>(tag); entity && !entity->GetFeature())
            std::ranges::for_each(ask_dimensions_from(entity), add);
        const auto* expression = OM_cast_tag<EXP_generic>(tag);
        const bool is_written = expression && UPDATE_ask_new_changed_flags(tag).ToInt() & UPDATE_formula_change;
        for (FEATURE_RECORD* owner : EXP_ask_features_of_exp(expression)) {
            auto* feature = is_written ? dynamic_cast<MODL_feature*>(owner) : nullptr;
            if (feature) MODL_update::tell_what_it_lacks(feature, expression);
            if (feature) MODL_placement::take_typed(feature, expression);
            add(owner);
        }
    }
    const std::set<tag_t> later = ask_parts_that_follow_others(parts);
    for (auto& [part, features] : parts) {
        if (MODL_update::waits(part, features)) continue;
        if (later.contains(part)) {
            UPDATE_allow_another_round(part);
            for (const MODL_feature* feature : features) {
                postponed.insert(feature->tag());
                UPDATE_log_entity_to_update(feature->tag(), 0);  // for the later turns, which bring it back
            }
            continue;
        }
        for (const tag_t waiting : DUC_ask_waiting(part)) add(TAG_ask_pointer_of_tag(waiting));
        if (const int error = MODL_update().run(features)) return error;
        DUC_set_waiting(part, {});
        for (const MODL_feature* feature : features) FREC_SetVersionCompatiblePmarks(feature, true);
    }
    return 0;
}

Zelt::Result<Zelt::Frame> MODL_ask_present_frame_on(const MODL_feature* feature, const Zelt::Shape& face) {
    return MODL_update().frame_on(feature, face);
}

// While all values are those that were saved.
static void* complete_older_part(int, void* data, void*) {
    auto* part = TAG_ask<PART_part>(*static_cast<const tag_t*>(data));
    const bool was_modified = PART_ask_modified(part->tag());
    std::vector<MODL_feature*> features;
    for (FEATURE_RECORD* record : FREC_ask_features_of_part(part->tag()))
        if (auto* feature = dynamic_cast<MODL_feature*>(record)) features.push_back(feature);
    const std::vector<tag_t> waiting = DUC_ask_waiting(part->tag());
    Features adopted;
    MODL_update present;
    for (MODL_feature* feature : features) {
        present.find_carrier(feature);
        for (RPO_dimension* dimension : RPO_ask_dimensions(feature)) MODL_update::find_sense(dimension);
        if (waiting.empty()) present.find_start(feature);  // else the values say where it will stand
        if (MODL_placement::adopt_older(feature)) adopted.insert(feature);
        MODL_placement::tell_older_formulas(feature);
    }
    MODL_update().keep_as_built(adopted, waiting);
    std::ranges::for_each(features, MODL_update::forget_what_was_built);
    if (!was_modified) part->SetSaved(true);  // opening is no change
    return nullptr;
}
[[maybe_unused]] static const bool completes = (PART_add_open_part_cb(complete_older_part, nullptr), true);

[[maybe_unused]] static const bool registered = (UPDATE_register_evaluator(UPDATE_features, update_features), true);

static int follow_targets(const std::vector<tag_t>& changed) {
    Features followers;
    for (const tag_t tag : changed)
        if (const auto* target = OM_cast_tag<RM_entity>(tag); target && target->GetFeature())
            for (const RPO_dimension* dimension : ask_dimensions_from(target))
                if (MODL_feature* positioned = dimension->GetPositioned();
                    dimension->GetExpression() && positioned &&
                    (MODL_ask_rules(positioned).is_sketch() || dimension->LacksTarget()))
                    followers.insert(positioned);
    for (MODL_feature* follower : followers) MODL_update().follow_targets(follower);
    return 0;
}
[[maybe_unused]] static const bool follows = (UPDATE_register_evaluator(UPDATE_datums, follow_targets), true);
