#include "spacework/face_span.h"

#include <algorithm>
#include <numbers>
#include <tuple>
#include <unordered_map>

#include "featurecore/frec.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/dirr.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"

using namespace QDS;
using Zelt::Form;

static POINT_made_faces_s made_faces{[](const RM_entity&) { return Zelt::Shape(); },
                                     [](const FEATURE_RECORD*) { return false; }};
bool POINT_hand_over_made_faces(const POINT_made_faces_s& handed_over) {
    made_faces = handed_over;
    return true;
}

// Many places may be on one face. A face that is made anew has another shape.
Zelt::Shape POINT_ask_made_face(tag_t tag) {
    struct Known {
        std::weak_ptr<const Zelt::Kernel> present{};
        Zelt::Shape made{};
    };
    static auto& known = *new std::unordered_map<tag_t, Known>;
    const RM_entity& face = SO_ask_entity(tag);
    const Zelt::Shape& present = face.GetShape();
    Known& its = known[face.tag()];
    if (!its.made || its.present.lock() != present) its = {present, made_faces.ask(face)};
    const Math::Transform place = OCC_ask_transform_of_occurrence(tag);
    return !its.made || place == Math::Transform() ? its.made : SO_checked(Zelt::moved(its.made, to_zelt(place)));
}

constexpr double same_place = 1e-6;

// Where two faces have become one, it may have the parameters of the other.
static bool have_same_parameters(const Zelt::Shape& made, const Zelt::Shape& now, const Form& limits) {
    const auto agree = [&](double share_u, double share_v) {
        const double u = std::lerp(limits.u0, limits.u1, share_u), v = std::lerp(limits.v0, limits.v1, share_v);
        return length(SO_checked(Zelt::evaluate(made, u, v)).point - SO_checked(Zelt::evaluate(now, u, v)).point) <=
               same_place;
    };
    return agree(0, 0.3) && agree(0.3, 0.7) && agree(0.7, 0);  // balls end in poles, and mirrored ones count backwards
}

static double share(double value, double low, double high) {
    constexpr double noise = 1e-9;
    const double share = (value - low) / (high - low), end = std::round(share);
    return std::abs(share - end) <= noise ? end : share;
}

constexpr double full_turn = 2 * std::numbers::pi;

static bool is_round(const Form& face) {
    return face.kind == Zelt::a_cylinder || face.kind == Zelt::a_cone || face.kind == Zelt::a_torus ||
           face.kind == Zelt::a_sphere;
}
static bool goes_round(const Form& face) {
    constexpr double noise = 1e-9;
    return is_round(face) && face.u1 - face.u0 >= full_turn - noise;
}

Zelt::Shape POINT_close(const Zelt::Shape& made, const POINT_span_s& span) {
    if (!made || !span.is_round) return made;
    const Form form = SO_checked(Zelt::form(made));
    if (!is_round(form) || goes_round(form)) return made;
    return SO_checked(Zelt::trimmed(made, 0, full_turn, form.v0, form.v1));
}

POINT_span_t POINT_find_span(const Zelt::Shape& made, const Zelt::Shape& now) {
    const Form whole = SO_checked(Zelt::form(made)), part = SO_checked(Zelt::form(now));
    if (!have_same_parameters(made, now, part)) return {};
    return POINT_span_s{share(part.u0, whole.u0, whole.u1), share(part.u1, whole.u0, whole.u1),
                        share(part.v0, whole.v0, whole.v1), share(part.v1, whole.v0, whole.v1), goes_round(whole)};
}

// The same flat surface, which a mirror leaves where it is.
static Zelt::Shape exchange_u_and_v(const Zelt::Shape& face) {
    const Form form = SO_checked(Zelt::form(face));
    const Zelt::Vec3 across = form.at.x - form.at.y;
    const auto mirrored = [&](Zelt::Vec3 way) { return way - dot(way, across) * across; };
    const Zelt::Frame mirror{form.at.origin - mirrored(form.at.origin), mirrored({1, 0, 0}), mirrored({0, 1, 0}),
                             mirrored({0, 0, 1})};
    return SO_checked(Zelt::moved(SO_checked(Zelt::trimmed(face, form.v0, form.v1, form.u0, form.u1)), mirror));
}

Zelt::Shape POINT_cut_to_span(const Zelt::Shape& made, const POINT_span_s& span) {
    const Zelt::Shape closed = span.is_across ? exchange_u_and_v(made) : POINT_close(made, span);
    if (span == POINT_span_s{.is_round = span.is_round}) return closed;
    const Form whole = SO_checked(Zelt::form(closed));
    const auto u = [&](double share) { return std::lerp(whole.u0, whole.u1, share); };
    const auto v = [&](double share) { return std::lerp(whole.v0, whole.v1, share); };
    return SO_checked(Zelt::trimmed(closed, u(span.u0), u(span.u1), v(span.v0), v(span.v1)));
}

// Where the surface of the face comes to a place, also beyond the face's ends.
static std::optional<std::array<double, 2>> find_beyond(const Zelt::Shape& face, Zelt::Vec3 place) {
    const Form form = SO_checked(Zelt::form(face));
    Zelt::Spot spot = SO_checked(Zelt::project(face, place));
    for (int step = 0; step < 5; ++step) {
        const Zelt::Vec3 way = place - spot.point;
        const auto along = [&](Zelt::Vec3 direction) { return dot(way, direction) / dot(direction, direction); };
        spot = SO_checked(Zelt::evaluate(face, spot.u + along(spot.along_u), spot.v + along(spot.along_v)));
    }
    constexpr double noise = 1e-9;
    if (length(place - spot.point) > noise) return {};
    return std::array{share(spot.u, form.u0, form.u1), share(spot.v, form.v0, form.v1)};
}

// The same where the parameters run alike, perhaps from another place or the other way round, as those of a boss that
// is lengthened by another do.
static POINT_span_t find_span_beside(const Zelt::Shape& made, const Zelt::Shape& now) {
    const Form whole = SO_checked(Zelt::form(made)), part = SO_checked(Zelt::form(now));
    const auto place_at = [](const Zelt::Shape& face, const Form& form, double u, double v) {
        return SO_checked(Zelt::evaluate(face, std::lerp(form.u0, form.u1, u), std::lerp(form.v0, form.v1, v))).point;
    };
    constexpr double low = 0.45, high = 0.55;  // near each other, or the seam of a round face may lie between them
    const auto first = find_beyond(made, place_at(now, part, low, low)),
               last = find_beyond(made, place_at(now, part, high, high));
    if (!first || !last) return {};
    const auto reach = [&](int way, double to) {
        return share(std::lerp((*first)[way], (*last)[way], (to - low) / (high - low)), 0, 1);
    };
    const POINT_span_s span{reach(0, 0), reach(0, 1), reach(1, 0), reach(1, 1), goes_round(whole)};
    for (const auto& [u, v] : {std::pair(0., 0.), {0.3, 1.}, {1., 0.3}}) {
        const auto [of_u, of_v] = span(u, v);
        if (length(place_at(made, whole, of_u, of_v) - place_at(now, part, u, v)) > same_place) return {};
    }
    return span;
}

static POINT_span_t find_span_across(const Zelt::Shape& made, const Zelt::Shape& now) {
    if (SO_checked(Zelt::form(now)).kind != Zelt::a_plane) return {};
    const POINT_span_t span = find_span_beside(made, exchange_u_and_v(now));
    if (!span) return {};
    return POINT_span_s{.u0 = span->v0, .u1 = span->v1, .v0 = span->u0, .v1 = span->u1, .is_across = true};
}

static bool is_drilled(tag_t face) {
    const std::vector<PART_member*> makers = RM_ask_makers(&SO_ask_entity(face));
    const auto* maker = makers.size() == 1 ? dynamic_cast<const FEATURE_RECORD*>(makers.front()) : nullptr;
    return maker && made_faces.are_turned(maker);
}

POINT_span_t POINT_ask_span(tag_t seen) {
    POINT_span_t span;
    SO_try([&] {
        const tag_t face = SO_ask_entity(seen).tag();  // wherever a component stands, it is the same part of its face
        const Zelt::Shape now = SO_ask_shape(face);
        const Zelt::Shape made = POINT_close(POINT_ask_made_face(face), {.is_round = is_drilled(face)});
        if (made && now) span = POINT_find_span(made, now);
        if (made && now && !span) span = find_span_beside(made, now);
        if (made && now && !span) span = find_span_across(made, now);
    });
    return span;
}

static std::array<double, 2> find_shares(const Zelt::Shape& face, Zelt::Vec3 place) {
    const Form form = SO_checked(Zelt::form(face));
    const Zelt::Spot spot = SO_checked(Zelt::project(face, place));
    return {share(spot.u, form.u0, form.u1), share(spot.v, form.v0, form.v1)};
}

template <class Method> static std::array<double, 2> ask_present_shares(const Method& place) {
    const double own[] = {SCALAR_ask_double(place.u), SCALAR_ask_double(place.v)};
    const POINT_span_t now = POINT_ask_span(place.face);
    if (!place.span || place.span == now) return {own[0], own[1]};
    auto [of_u, of_v] = (*place.span)(own[0], own[1]);
    if (now && now->is_round)  // it may begin before the turn's end, and count backwards
        of_u = POINT_find_on_part(of_u, std::min(now->u0, now->u1), std::max(now->u0, now->u1), 1);
    std::array shares =
        now && now->is_round == place.span->is_round
            ? now->invert(of_u, of_v)
            : find_shares(SO_ask_shape(place.face), POINT_spot_on_face(place.face, own[0], own[1], place.span).point);
    for (int i = 0; i < std::ssize(shares); ++i) {
        constexpr double noise = 1e-9;
        shares[i] = std::abs(shares[i] - own[i]) <= noise ? own[i] : std::clamp(shares[i], 0., 1.);
    }
    return shares;
}
std::array<double, 2> POINT_on_surface_parms::ask_present_shares() const { return ::ask_present_shares(*this); }
std::array<double, 2> DIRR_on_surf_parms::ask_present_shares() const { return ::ask_present_shares(*this); }

bool POINT_on_surface_parms::take_over(const POINT_on_surface_parms& other, bool in_u, bool in_v) {
    if (other.face != face) return false;
    if (in_u && in_v) span = other.span;
    if (span && other.span && span->is_across != other.span->is_across) return false;
    if (other.span && !span) {
        if (POINT_ask_made_face(face)) return false;  // the face goes on with another's parameters
        span = other.span;                            // its model waits: it counts as it was
    }
    if (in_u) u = other.u;
    if (in_v) v = other.v;
    if (!other.span) return true;
    if (in_u)
        std::tie(span->u0, span->u1, span->is_round) = std::tie(other.span->u0, other.span->u1, other.span->is_round);
    if (in_v) std::tie(span->v0, span->v1) = std::tie(other.span->v0, other.span->v1);
    return true;
}
