#include "featureops/body_builder.h"

#include <cmath>

#include "featureops/digest.h"
#include "featureops/missed.h"
#include "featureops/sizes.h"
#include "modelstore/duc.h"
#include "modelstore/solid_pieces.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "zelt/copies.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure;

template <class Work> auto MODL_builder::blaming(MODL_feature* feature, Work work) {
    try {
        return work();
    } catch (const Failure& failure) { throw Failed{feature, failure.text}; }
}

void MODL_builder::forget_what_was_built(MODL_feature* feature) {
    feature->m_step = nullptr;
    feature->m_stage = nullptr;
}

// ---- What tells whether something changes ----
bool MODL_builder::differ(const MODL_place_s& a, const MODL_place_s& b) {
    constexpr double noise = 1e-7;  // of solving anew
    return std::abs(a.x - b.x) > noise || std::abs(a.y - b.y) > noise ||
           std::abs(std::remainder(a.angle - b.angle, 360 * Math::degree)) > noise;
}

MODL_digest_t MODL_builder::digest_of(MODL_feature* feature) const {
    const auto found = m_digests.find(feature);
    return found == m_digests.end() ? feature->m_digest.get() : found->second;
}
MODL_digest_t MODL_builder::digest_inputs(const MODL_feature* feature) const {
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
    if (dynamic_cast<const MODL_follower*>(feature))
        for (const MODL_reference_s& reference : feature->GetReferences()) {
            const auto& base = *static_cast<const RM_entity*>(reference.object);
            digest.add_form(base);
            digest.add_absence(base);
        }
    if (feature->m_moves) digest.add(feature->m_moves.get());
    for (MODL_feature* parent : MODL_ask_parents(feature)) digest.add(digest_of(parent));
    return digest.value();
}

void MODL_builder::note_digest(MODL_feature* feature, MODL_digest_t digest, MODL_features& concerned) {
    m_digests[feature] = digest;
    for (FEATURE_RECORD* record : feature->GetChildren())
        if (auto* child = dynamic_cast<MODL_feature*>(record); child && FREC_earlier()(feature, child))
            concerned.insert(child);
}

// ---- Faces that have gone into others ----
// Whether a feature's face has gone into another one, as do the tops of bosses of one height that meet. What stands on
// the younger one's stands there still.
static bool is_shared(const std::string& id, const MODL_step& step, const Body& body) {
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

// An edge can be shared, too, as the rim of a boss that stands in an older one of its size. The one that lies in both
// of its faces gets its name.
static void name_shared_edge(Body* body, const std::string& id, const Zelt::Shape& face, const Zelt::Shape& other) {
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

// ---- One feature ----
std::map<std::string, double> MODL_builder::lengths_of(const MODL_feature* feature) {
    std::map<std::string, double> lengths;
    for (const auto& [role, tag] : feature->m_parameters.get())
        if (const auto* expression = TAG_ask<EXP_generic>(tag))
            lengths[role] = role == "angle" ? MODL_ask_angle(*expression) : MODL_ask_length(*expression);
    return lengths;
}

// In a part that was just opened, those that it stands on have no steps either.
const MODL_step& MODL_builder::step_of(MODL_feature* feature) {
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
        if (MODL_ask_role(next->GetType()) != MODL_shows && !next->own_body()) throw Failed{next, "It has no body."};
        next->m_step = std::make_shared<const MODL_step>(std::move(step));
        note_made(next);
        base = next;
    }
    return *feature->m_step.get();
}

MODL_source MODL_builder::source_of(MODL_feature* feature, const MODL_feature* base, double reach) {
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
MODL_step MODL_builder::make_step(MODL_feature* feature, const MODL_feature* base, double reach) {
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

MODL_place_s MODL_builder::former_place(MODL_feature* feature) const {
    const auto* past = m_way_back ? m_way_back->find(*feature, digest_of(feature)) : nullptr;
    if (past) return past->place;
    return feature->m_place;
}

// Without its neighbours of the same kind, unless one of them has made the piece: so they can all be cut together. A
// datum finds them all: it mostly comes after them, and has that body in common with the update.
std::optional<Body> MODL_builder::body_before(MODL_feature* body, const MODL_feature* feature,
                                              const std::string& piece) {
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(feature->GetPart()), piece);
    Chain chain = body ? make_chain(body, feature) : Chain();
    const bool is_datum = dynamic_cast<const MODL_follower*>(feature);
    while (!is_datum && chain.size() > 1 && MODL_ask_rules(chain.back().feature).stands_on == MODL_on_face &&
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
Zelt::Shape MODL_builder::face_before(MODL_feature* body, const MODL_feature* feature, const std::string& face) {
    const std::optional<Body> before = body_before(body, feature, face);
    return before ? Zelt::shape_of(*before, face) : nullptr;
}

// ---- One body ----
const MODL_builder::Chain& MODL_builder::chain_of(MODL_feature* body) {
    if (const auto known = m_chains.find(body); known != m_chains.end()) return known->second;
    return m_chains[body] = make_chain(body);
}
MODL_builder::Chain MODL_builder::chain_with(MODL_feature* feature) {
    MODL_feature* body = feature->own_body();
    return body ? chain_of(body) : Chain();
}
// With a limit, those before that feature. Their digests have to be known by then, and no others.
MODL_builder::Chain MODL_builder::make_chain(MODL_feature* body, const MODL_feature* limit) {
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

MODL_digest_t MODL_builder::ask_body_digest(MODL_feature* body) {
    const Chain& chain = chain_of(body);
    return chain.empty() || body->consumer() ? 0 : chain.back().digest;
}
MODL_builder::Chain::const_iterator MODL_builder::find_end_of_neighbours(Chain::const_iterator first,
                                                                         Chain::const_iterator last) {
    const Zelt::Operation operation = step_of(first->feature).operation;
    const auto has_tool = [&](const Link& link) {
        const MODL_step& step = step_of(link.feature);
        return step.body && step.operation == operation;
    };
    return std::max(first + 1, std::find_if_not(first, last, has_tool));
}
bool MODL_builder::may_have_changed(const std::string& face, const Body& body, std::span<const Link> others) {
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

bool MODL_builder::is_built(const Link& link) {
    return link.feature->m_stage.get() && link.feature->m_stage->digest == link.digest;
}
// From the last stage that still holds. Neighbours that cut with tools of their own do it together: a hundred holes
// at once cost a twentieth of one after the other.
const Body& MODL_builder::build(const Chain& chain) {
    auto next = std::find_if(chain.rbegin(), chain.rend(), is_built).base();
    if (next == chain.begin()) remember(*next++, *step_of(chain.front().feature).body);
    while (next != chain.end()) {
        const auto end = find_end_of_neighbours(next, chain.end());
        const auto before = next[-1].feature->m_stage.get();  // held, since building what follows may replace it
        const std::span<const Link> together(next, end);
        for (const Link& link : together) renew(link.feature, before->body, together);
        apply(before->body, together);
        next = end;
    }
    return chain.back().feature->m_stage->body;
}

// What a digest doesn't tell: the body has grown past the reach of a tool that has to go through it or over the
// face that the feature stands on, or has given back or moved what a dimension is measured from.
void MODL_builder::renew(MODL_feature* feature, const Body& before, std::span<const Link> together) {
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

// Whether its face has gone into others. One that is made in the same cut isn't there yet.
bool MODL_builder::is_covered(const MODL_feature* feature, const Body& before, std::span<const Link> together) {
    if (MODL_ask_rules(feature).stands_on != MODL_on_face || feature->m_edges->empty()) return false;
    const std::string face(Zelt::whole(feature->m_edges->front()));
    if (Zelt::find(before, face)) return false;
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(feature->GetPart()), face);
    return std::ranges::none_of(together, [&](const Link& link) { return std::ranges::count(makers, link.feature); });
}

void MODL_builder::apply(const Body& before, std::span<const Link> links) {
    const MODL_step& step = step_of(links.front().feature);
    std::vector<Body> tools;
    for (const Link& link : links) {
        if (step.body) tools.push_back(*step_of(link.feature).body);
        for (MODL_feature* tool : link.feature->m_tools.all()) tools.push_back(build(chain_of(tool)));
    }
    Zelt::Merging merging;
    const tag_t part = OM_ask_object_tag(links.front().feature->GetPart());
    const auto yields = [part](const std::string& wall) { return gives_way(part, wall); };
    Zelt::Result<Body> after =
        step.change ? step.change(before) : combine(step.operation, before, tools, merging, yields);
    if (after) {
        note_missed(before, *after, merging, links);
        return remember(links.back(), *std::move(after));
    }
    if (links.size() == 1) throw Failed{links.front().feature, after.error.text};

    const std::size_t half = links.size() / 2;  // to find the one that is to blame
    apply(before, links.first(half));
    apply(links[half - 1].feature->m_stage->body, links.subspan(half));
}

bool MODL_builder::gives_way(tag_t part, const std::string& wall) {
    const std::vector<PART_member*> makers = RM_ask_makers(part, wall);
    const auto* maker = makers.empty() ? nullptr : dynamic_cast<const MODL_feature*>(makers.front());
    return maker && MODL_ask_role(maker->GetType()) == MODL_changes_body;
}

void MODL_builder::note_missed(const Body& before, const Body& after, const Zelt::Merging& merging,
                               std::span<const Link> links) {
    std::set<int> standing;
    for (const Link& link : links)
        if (MODL_ask_rules(link.feature).stands_on == MODL_on_face) standing.insert(link.feature->GetNumber());
    const bool cuts = step_of(links.front().feature).operation == Zelt::cut;
    const std::set<int> missed = MODL_find_missed(after, merging, standing, cuts);
    const std::set<int> cutting_apart = MODL_find_cutting_apart(before, merging, standing);
    for (const Link& link : links)
        if (const int number = link.feature->GetNumber(); standing.contains(number)) {
            m_misses[link.feature] = missed.contains(number);
            m_cuts_apart[link.feature] = cutting_apart.contains(number);
        }
}

void MODL_builder::remember(const Link& link, Body body) {
    link.feature->m_stage = std::make_shared<const MODL_stage>(MODL_stage{link.digest, std::move(body)});
    note_made(link.feature);
}
// While an update is delayed, a question is answered from values that wait for it. What was built from them must not
// pass for what the stored digest stands for.
void MODL_builder::note_made(MODL_feature* feature) {
    if (!m_waiting) m_waiting = DUC_ask_waiting(OM_ask_object_tag(feature->GetPart()));
    if (m_waiting->empty()) return;
    m_values_wait |= std::ranges::count(*m_waiting, feature->tag()) && !m_digests.contains(feature);
    if (m_values_wait) m_passing.insert(feature);
}
