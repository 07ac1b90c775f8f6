#include "spacework/face_span.h"

#include <algorithm>
#include <unordered_map>

#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "spacework/dirr.h"
#include "spacework/point_methods.h"

using namespace QDS;
using Zelt::Form;

static POINT_made_face_t ask_made_face = nullptr;
bool POINT_hand_over_made_faces(POINT_made_face_t ask) {
    ask_made_face = ask;
    return true;
}

namespace {
struct Ranges {  // of the same parameters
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

static std::optional<Ranges> find_ranges(const Zelt::Shape& made, const Zelt::Shape& now) {
    const Ranges ranges{SO_checked(Zelt::form(made)), SO_checked(Zelt::form(now))};
    return have_same_parameters(made, now, ranges.now) ? std::optional(ranges) : std::nullopt;
}

// Many places may be on one face. A face that is made anew has another shape.
static std::optional<Ranges> ask_ranges(tag_t tag) {
    struct Known {
        std::weak_ptr<const Zelt::Kernel> shape{};
        std::optional<Ranges> ranges{};
    };
    static auto& known = *new std::unordered_map<tag_t, Known>;
    std::optional<Ranges> ranges;
    SO_try([&] {
        const RM_entity& face = SO_ask_entity(tag);
        const Zelt::Shape& now = face.GetShape();
        Known& its = known[face.tag()];
        if (!now || its.shape.lock() != now) {
            const Zelt::Shape made = ask_made_face ? ask_made_face(face) : nullptr;
            if (!made) return;
            its = {now, find_ranges(made, now)};
        }
        ranges = its.ranges;
    });
    return ranges;
}

static POINT_span_s convert(const POINT_span_s& span, const Form& from, const Form& to) {
    const auto share = [](double value, double low, double high) {
        constexpr double noise = 1e-9;
        const double share = (value - low) / (high - low), end = std::round(share);
        return std::abs(share - end) <= noise ? end : share;
    };
    const auto in_u = [&](double value) { return share(std::lerp(from.u0, from.u1, value), to.u0, to.u1); };
    const auto in_v = [&](double value) { return share(std::lerp(from.v0, from.v1, value), to.v0, to.v1); };
    return {in_u(span.u0), in_u(span.u1), in_v(span.v0), in_v(span.v1)};
}

POINT_span_t POINT_ask_span(tag_t face) {
    const auto ranges = ask_ranges(face);
    return ranges ? POINT_span_t(convert({}, ranges->now, ranges->made)) : std::nullopt;
}

POINT_span_s POINT_ask_reach(tag_t face, const POINT_span_t& span) {
    const auto ranges = span ? ask_ranges(face) : std::nullopt;
    return ranges ? convert(*span, ranges->made, ranges->now) : POINT_span_s();
}

template <class Method> static std::array<double, 2> ask_present_shares(const Method& place) {
    const std::array<double, 2> own{SCALAR_ask_double(place.u), SCALAR_ask_double(place.v)};
    const POINT_span_s reach = POINT_ask_reach(place.face, place.span);
    if (reach == POINT_span_s()) return own;
    const auto [u, v] = reach(own[0], own[1]);
    return {std::clamp(u, 0., 1.), std::clamp(v, 0., 1.)};
}
std::array<double, 2> POINT_on_surface_parms::ask_present_shares() const { return ::ask_present_shares(*this); }
std::array<double, 2> DIRR_on_surf_parms::ask_present_shares() const { return ::ask_present_shares(*this); }

bool POINT_complete_span(tag_t face, POINT_span_t& span) {
    if (span) return false;
    span = POINT_ask_span(face);
    return span.has_value();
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
