// What others ask of features and bodies. The answer is built from the present values, unless the update has done that.
#include "featureops/body_builder.h"
#include "modelstore/duc.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "spacework/face_span.h"
#include "zelt/lineage.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure, Zelt::Frame;

namespace {

class Question : MODL_builder {
public:
    Frame place_of(MODL_feature* feature) try { return step_of(feature).place; } catch (const Failed&) {
        return {};
    }

    std::optional<Frame> start_of(MODL_feature* feature) try {
        return feature->GetStart().scale ? to_zelt(feature->GetStart()) : step_of(feature).start;
    } catch (const Failed&) { return {}; }

    Zelt::Shape shape_to_follow(const MODL_feature* datum, const RM_entity* piece) try {
        return m_placement.shape_to_follow(piece, datum);
    } catch (const Failed&) { return nullptr; } catch (const Failure&) {
        return nullptr;
    }

    Zelt::Shape target_of(MODL_feature* feature, const RM_entity* target) try {
        (void)prepare(feature);
        return m_placement.shape_before(target, feature);
    } catch (const Failed&) { return nullptr; } catch (const Failure&) {
        return nullptr;
    }
    MODL_situation_s situation_of(MODL_feature* feature, RPO_dimension* alone) try {
        const MODL_feature* base = prepare(feature);
        return m_placement.ask_situation(feature, source_of(feature, base), alone);
    } catch (const Failed& failed) { throw Failure{Zelt::unsuitable, failed.reason}; }
    MODL_step coming_step_of(MODL_feature* feature) try {
        return make_step(feature, prepare(feature));
    } catch (const Failed& failed) { throw Failure{Zelt::unsuitable, failed.reason}; }

    std::optional<Body> body_at(MODL_feature* body, int timestamp) try {
        Chain chain = chain_of(body);
        const auto is_later = [&](const Link& link) { return link.feature->GetTimestamp() > timestamp; };
        if (!std::erase_if(chain, is_later) || chain.empty()) return {};
        return build(chain);
    } catch (const Failed&) { return {}; }

    std::optional<Body> body_until(MODL_feature* body, const FEATURE_RECORD* feature) try {
        Chain chain = chain_of(body);
        if (feature) std::erase_if(chain, [&](const Link& link) { return !FREC_earlier()(link.feature, feature); });
        return chain.empty() ? std::nullopt : std::optional(build(chain));
    } catch (const Failed&) { return {}; }

    // Of a piece that it has made. Null where the body isn't built yet, and would be that of the values that wait.
    Zelt::Shape shape_after(MODL_feature* feature, const std::string& id) try {
        const Chain chain = chain_with(feature);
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

private:
    // While an update is delayed, the values count that wait for it. Returns what the feature stands on, built.
    const MODL_feature* prepare(MODL_feature* feature) {
        MODL_features waiting;
        for (const tag_t tag : DUC_ask_waiting(OM_ask_object_tag(feature->GetPart())))
            if (auto* one = TAG_ask<MODL_feature>(tag)) waiting.insert(one);
        while (!waiting.empty()) {
            MODL_feature* changed = waiting.extract(waiting.begin()).value();
            const MODL_digest_t digest = digest_inputs(changed);
            if (digest != digest_of(changed)) note_digest(changed, digest, waiting);
        }
        MODL_feature* base = MODL_ask_base(feature);
        if (base) (void)step_of(base);
        return base;
    }
};

}  // namespace

Frame MODL_ask_place(MODL_feature* feature) { return Question().place_of(feature); }
std::optional<Frame> MODL_ask_own_start(MODL_feature* feature) { return Question().start_of(feature); }
Zelt::Shape MODL_ask_followed(const MODL_feature& datum, const RM_entity* piece) {
    return piece ? Question().shape_to_follow(&datum, piece) : nullptr;
}
Frame MODL_ask_last_place(const MODL_feature& datum) {
    return datum.GetStart().scale ? to_zelt(datum.GetStart()) : datum.GetGiven()->place;
}
MODL_situation_s MODL_ask_situation(MODL_feature* feature, RPO_dimension* alone) {
    return Question().situation_of(feature, alone);
}
Zelt::Shape MODL_ask_target(MODL_feature* feature, const RM_entity* target) {
    return Question().target_of(feature, target);
}
MODL_step MODL_ask_coming_step(MODL_feature* feature) { return Question().coming_step_of(feature); }

std::optional<Body> MODL_ask_earlier_body(const RM_entity* body, int timestamp) {
    auto* first = dynamic_cast<MODL_feature*>(body->GetFeature());
    return first ? Question().body_at(first, timestamp) : std::nullopt;
}
std::optional<Body> MODL_ask_body_before(const RM_entity* body, const FEATURE_RECORD* feature) {
    auto* first = dynamic_cast<MODL_feature*>(body->GetFeature());
    return first ? Question().body_until(first, feature) : std::nullopt;
}

static Zelt::Shape ask_made_face(const RM_entity& face) {
    const std::string id(Zelt::whole(face.GetId()));
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(face.GetPart()), id);
    auto* maker = makers.size() == 1 ? dynamic_cast<MODL_feature*>(makers.front()) : nullptr;
    if (!maker) return nullptr;
    if (const MODL_given_s* given = maker->GetGiven())
        if (const auto made = given->made_faces.find(id.substr(id.find(':') + 1)); made != given->made_faces.end())
            return made->second.shape;
    return Question().shape_after(maker, id);
}
static bool is_drilled(const FEATURE_RECORD* maker) { return MODL_ask_rules(maker).stands_on == MODL_on_face; }
[[maybe_unused]] static const bool hands_over = POINT_hand_over_made_faces({ask_made_face, is_drilled});
