#include "spacework/face_span.h"

#include <cmath>

#include "corebase/om_cast.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "spacework/dirr.h"
#include "spacework/point_methods.h"
#include "spacework/so_update.h"

using namespace QDS;
using Zelt::Form;

static POINT_made_face_t ask_made_face = nullptr;
bool POINT_hand_over_made_faces(POINT_made_face_t ask) {
    ask_made_face = ask;
    return true;
}

// ---- A face as it was made, and as it is ----
namespace {
struct Ranges {
    Form made, now;
};
}  // namespace

// Where two faces have become one, it may have the parameters of the other.
static bool have_same_parameters(const Zelt::Shape& made, const Zelt::Shape& now, const Form& limits) {
    const auto agree = [&](double u, double v) {
        constexpr double same_place = 1e-6;
        return length(SO_checked(Zelt::evaluate(made, u, v)).point - SO_checked(Zelt::evaluate(now, u, v)).point) <=
               same_place;
    };
    return agree(limits.u0, limits.v0) && agree((limits.u0 + limits.u1) / 2, limits.v1);
}

static std::optional<Ranges> ask_ranges(const RM_entity& face) {
    std::optional<Ranges> ranges;
    SO_try([&] {
        const Zelt::Shape made = ask_made_face ? ask_made_face(face) : nullptr;
        if (!made) return;
        const Ranges both{SO_checked(Zelt::form(made)), SO_checked(Zelt::form(face.GetShape()))};
        if (have_same_parameters(made, face.GetShape(), both.now)) ranges = both;
    });
    return ranges;
}

static double share(double value, double from, double to) { return from == to ? 0 : (value - from) / (to - from); }

// A part of one, by shares of the other.
static POINT_span_s convert(const POINT_span_s& span, const Form& from, const Form& to) {
    const auto in_u = [&](double value) { return share(std::lerp(from.u0, from.u1, value), to.u0, to.u1); };
    const auto in_v = [&](double value) { return share(std::lerp(from.v0, from.v1, value), to.v0, to.v1); };
    return {in_u(span.u0), in_u(span.u1), in_v(span.v0), in_v(span.v1)};
}

POINT_span_s POINT_ask_reach(tag_t face, const POINT_span_t& span) {
    const auto ranges = span ? ask_ranges(SO_ask_entity(face)) : std::nullopt;
    return ranges ? convert(*span, ranges->made, ranges->now) : POINT_span_s();
}

// ---- Places that are on it ----
static POINT_span_t span_of(const SO_parms& method) {
    const tag_t object = method.GetObject()->tag();
    if (const auto point = SO_ask_parms<POINT_on_surface_parms>(object)) return point->span;
    if (const auto direction = SO_ask_parms<DIRR_on_surf_parms>(object)) return direction->span;
    return {};
}

static bool covers_all(const POINT_span_s& reach) {
    constexpr double tiny = 1e-9;
    return reach.u0 <= tiny && reach.v0 <= tiny && reach.u1 >= 1 - tiny && reach.v1 >= 1 - tiny;
}

POINT_span_t POINT_ask_span(tag_t face) {
    POINT_span_t span;
    SO_try([&] {
        const RM_entity& entity = SO_ask_entity(face);
        const auto ranges = ask_ranges(entity);
        if (!ranges) return;
        for (const SO_parms* user : SO_ask_users(entity))
            if ((span = span_of(*user)) && covers_all(convert(*span, ranges->made, ranges->now))) return;
        span = convert({}, ranges->now, ranges->made);
    });
    return span;
}

bool POINT_complete_span(tag_t face, POINT_span_t& span) {
    if (span) return false;
    span = POINT_ask_span(face);
    return span.has_value();
}

std::array<double, 2> POINT_convert_shares(tag_t face, const POINT_span_t& span, std::array<double, 2> shares) {
    const POINT_span_s from = POINT_ask_reach(face, span), to = POINT_ask_reach(face, POINT_ask_span(face));
    if (from == to) return shares;
    return {share(std::lerp(from.u0, from.u1, shares[0]), to.u0, to.u1),
            share(std::lerp(from.v0, from.v1, shares[1]), to.v0, to.v1)};
}

static void* complete_older_part(int, void* data, void*) {
    auto* part = TAG_ask<PART_part>(*static_cast<const tag_t*>(data));
    if (!DUC_ask_waiting(part->tag()).empty()) return nullptr;  // the faces aren't those of the values
    const bool was_modified = PART_ask_modified(part->tag());
    for (SO_parms* method : OM_ask_referrers<SO_parms>(part, "part")) method->Complete();
    if (!was_modified) part->SetSaved(true);  // opening is no change
    return nullptr;
}
[[maybe_unused]] static const bool completes = (PART_add_open_part_cb(complete_older_part, nullptr), true);
