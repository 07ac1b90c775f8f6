// Places on a copied face stay where they are when the source is cut, or comes from another file: the link keeps what
// they count on, and the links that follow it learn that from it.
#include <algorithm>
#include <array>
#include <numbers>
#include <set>

#include "featureops/directions.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/stub.h"
#include "modelstore/unmodified.h"
#include "shapeops/extract_source.h"
#include "spacework/dirr.h"
#include "spacework/point_methods.h"
#include "zelt/lineage.h"
#include "zelt/snaps.h"

using namespace QDS;

static std::string role_of(const RM_entity& face) {
    const std::string id(Zelt::whole(face.GetId()));
    return id.substr(id.find(':') + 1);
}

// That later features have taken away, as its own one made it. It may have no object.
static Zelt::Shape ask_hidden_face(const RM_entity& body, const std::string& id) {
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(body.GetPart()), id);
    const auto* maker = makers.size() == 1 ? dynamic_cast<const MODL_feature*>(makers.front()) : nullptr;
    if (!maker || maker->GetGiven()) return nullptr;
    const auto then = MODL_ask_earlier_body(&body, maker->GetTimestamp());
    return then ? Zelt::shape_of(*then, std::string(Zelt::whole(id))) : nullptr;
}

// As its own feature made it, which may be in a part from where it was linked on and on. Null while that can't be told.
Zelt::Shape EXTRACT_follower::ask_made_face(tag_t source, const Zelt::Frame& transform) {
    const auto* entity = TAG_ask<RM_entity>(source);
    if (!entity) return nullptr;
    const auto* link = dynamic_cast<const EXTRACT_link*>(entity->GetFeature());
    Zelt::Shape made;
    SO_try([&] {
        if (!link || !link->IsAssociative())
            made = entity->IsAsleep() ? ask_hidden_face(*entity->GetWhole(), entity->GetId())
                                      : POINT_ask_made_face(source);
        else if (link->GetTrouble() == EXTRACT_trouble::none && !link->IsOutOfDate())
            made = ask_made_face(link->GetSource(source), SO_checked(ask_transform(*link)));
        if (made) made = SO_checked(Zelt::moved(made, transform));
    });
    return made;
}

// ---- From where faces count ----
static const Zelt::Shape* find_piece(const MODL_given_s& given, std::string_view role) {
    for (const auto* pieces : {&given.pieces, &given.lost})
        if (const auto piece = std::ranges::find(*pieces, role, &MODL_given_s::Piece::role); piece != pieces->end())
            return &piece->shape;
    return nullptr;
}
static void forget_gone(auto& known_by_role, const MODL_given_s& given) {
    std::erase_if(known_by_role, [&](const auto& known) { return !find_piece(given, known.first); });
}
static std::optional<Zelt::Frame> find_axes(const MODL_given_s& given, std::string_view role) {
    const Zelt::Shape* piece = find_piece(given, role);
    const Zelt::Form form = piece ? *Zelt::form(*piece) : Zelt::Form();
    if (form.kind == Zelt::a_circle) {  // a rim that was linked alone still knows its wall
        const auto beside = Zelt::axes_beside(*piece);
        return beside ? std::optional(*beside) : std::nullopt;
    }
    if (!MODL_has_axis(form.kind) && form.kind != Zelt::a_sphere && form.kind != Zelt::a_plane) return {};
    return Zelt::Frame{form.at.origin, form.at.x, form.at.y, cross(form.at.x, form.at.y)};
}

using FlatFace = std::array<Zelt::Form, 2>;  // as it was, and as it is
static std::optional<FlatFace> find_flat(const MODL_given_s& before, const MODL_given_s& now, std::string_view role) {
    const Zelt::Shape *former = find_piece(before, role), *present = find_piece(now, role);
    if (!former || !present) return {};
    const FlatFace face{*Zelt::form(*former), *Zelt::form(*present)};
    return face[0].kind == Zelt::a_plane && face[1].kind == Zelt::a_plane ? std::optional(face) : std::nullopt;
}
constexpr double parallel = 0.999;

// A face may be linked in place of one that lies otherwise. Places count there as on any new face, and so they are back
// where they were once the link is.
static bool is_on_another_side(const MODL_given_s& before, const MODL_given_s& now, std::string_view role) {
    const auto face = find_flat(before, now, role);
    return face && std::abs(dot(face->front().at.z, face->back().at.z)) < parallel;
}

// Another file may have a flat face as it was, and its axes turned by a quarter. One that is put there turned has its
// sides along its axes as before, and takes along what counts on these. A side that has kept its length tells which it
// is.
static bool has_turned(const MODL_given_s& before, const MODL_given_s& now, std::string_view role) {
    const auto face = find_flat(before, now, role);
    if (!face) return false;
    const auto& [from, to] = *face;
    if (std::abs(dot(from.at.x, to.at.y)) < parallel) return false;
    const double u = from.u1 - from.u0, v = from.v1 - from.v0, now_u = to.u1 - to.u0, now_v = to.v1 - to.v0;
    constexpr double noise = 1e-6;
    const auto is_kept = [](double length, double now) { return std::abs(now - length) <= noise; };
    const bool along_axes = is_kept(u, now_u) || is_kept(v, now_v), in_place = is_kept(u, now_v) || is_kept(v, now_u);
    return along_axes && !in_place;
}

static bool has_turned_axis(const MODL_given_s& before, const MODL_given_s& now, std::string_view role) {
    const Zelt::Shape *former = find_piece(before, role), *present = find_piece(now, role);
    if (!former || !present) return false;
    const Zelt::Form from = *Zelt::form(*former), to = *Zelt::form(*present);
    return MODL_has_axis(from.kind) && MODL_has_axis(to.kind) && dot(from.at.z, to.at.z) < 0;
}

static POINT_bore_s ask_bore(const MODL_given_s& given, const std::string& role) {
    const auto bore = given.bores.find(role);
    return bore == given.bores.end() ? POINT_bore_s() : bore->second;
}
// Of a linked face, or an edge. Those of a linked body go by the cylinder beside them.
static POINT_bore_s ask_bore_of(const RM_entity& piece) {
    if (const auto* link = dynamic_cast<const EXTRACT_link*>(piece.GetFeature()))
        if (link->GetGiven()->bores.contains(role_of(piece))) return ask_bore(*link->GetGiven(), role_of(piece));
    const auto knows_more = [](const PART_member* maker) {
        const auto* link = dynamic_cast<const EXTRACT_link*>(maker);
        return link && !link->GetGiven()->bores.empty();
    };
    if (std::ranges::none_of(RM_ask_makers(&piece), knows_more)) return {};
    for (const tag_t face : ES_ask_faces_of_edge(piece.tag())) {
        const auto* wall = TAG_ask<RM_entity>(face);
        if (Zelt::form(wall->GetShape())->kind == Zelt::a_cylinder) return ask_bore_of(*wall);
    }
    return {};
}
[[maybe_unused]] static const bool hands_over = POINT_hand_over_bores(ask_bore_of);

// A mirror turns the axis of a circle round.
static std::optional<bool> leads_into_wall(const EXTRACT_original_s& original, const Zelt::Shape& copy,
                                           const Zelt::Frame& transform) {
    const std::optional<bool> leads = POINT_leads_into_wall(original.entity);
    if (!leads) return {};
    const Zelt::Vec3 axis = Zelt::form(EXTRACT_ask_shape(original.entity))->at.z;
    const bool is_turned = dot(transform(axis) - transform.origin, Zelt::form(copy)->at.z) < 0;
    return *leads != is_turned;
}

void EXTRACT_follower::follow_bores(const EXTRACT_link& link, EXTRACT_news_s& news) {
    MODL_given_s& given = news.given;
    given.bores = link.m_given->bores;
    std::set<std::string_view> seen;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) {
        const auto& [role, copy] = given.pieces[i];
        const EXTRACT_original_s& piece = news.originals.pieces[i];
        const auto* original = TAG_ask<RM_entity>(piece.entity);
        const bool has_wall = link.GetKind() == EXTRACT_kind::body && !role.starts_with("face");
        if (has_wall || !original || original->IsAsleep() || !seen.insert(role).second) continue;
        POINT_bore_s bore = ask_bore(given, role);
        const POINT_count_s former = bore.first_count();
        const bool was_turned = bore.is_turned();
        const POINT_bore_s at_source = ask_bore_of(*original);
        bore.source = at_source.first_count();
        bore.source_turned = at_source.is_turned();
        const bool is_another = news.redefined && !has_copied(link, piece);
        const bool turned = is_another && has_turned(link.m_given, given, role);
        const auto before = is_another ? find_axes(turned ? given : link.m_given, role) : std::nullopt,
                   now = before ? find_axes(given, role) : std::nullopt;
        if (is_another && is_on_another_side(link.m_given, given, role))
            bore.own = bore.source.inverse();
        else if (now)
            bore.own = bore.source.inverse().then(POINT_count_on(*now, POINT_axes_of(former, *before)));
        if (now) bore.own_turned = bore.source_turned != (was_turned != has_turned_axis(link.m_given, given, role));
        constexpr double noise = 1e-9;
        if (std::abs(std::remainder(bore.own.from, 2 * std::numbers::pi)) <= noise) bore.own.from = 0;
        bore.into_wall = leads_into_wall(piece, copy, news.transform);
        if (bore == POINT_bore_s())
            given.bores.erase(role);
        else
            given.bores[role] = bore;
    }
    if (news.redefined) forget_gone(given.bores, given);
}

// ---- Places on faces ----
// Files begin to count round a bore on any side and from either end, and may have it in pieces. So what reaches half
// the way round goes by the former angles: places keep to their side of it, likewise on balls. Rounded corners count as
// they are now. Flat faces may count backwards, or along the other side first.
static POINT_span_s count_as_before(const Zelt::Form& before, const Zelt::Shape& made, POINT_span_s part) {
    const Zelt::Form now = SO_checked(Zelt::form(made));
    if (now.kind != before.kind) return part;
    if (now.kind == Zelt::a_plane) {
        constexpr double backwards = -parallel;
        const bool is_across = std::abs(dot(before.at.x, now.at.y)) > parallel;
        if (part.is_across != is_across) std::swap(part.u0, part.v0), std::swap(part.u1, part.v1);
        part.is_across = is_across;
        if (dot(before.at.x, is_across ? now.at.y : now.at.x) < backwards) std::swap(part.u0, part.u1);
        if (dot(before.at.y, is_across ? now.at.x : now.at.y) < backwards) std::swap(part.v0, part.v1);
        return part;
    }
    if (!MODL_has_axis(now.kind) && now.kind != Zelt::a_sphere) return part;
    const double sense = dot(cross(before.at.x, before.at.y), cross(now.at.x, now.at.y)) < 0 ? -1 : 1;
    if (sense < 0) std::swap(part.u0, part.u1);
    if (dot(before.at.z, now.at.z) < 0) std::swap(part.v0, part.v1);
    constexpr double half_round = std::numbers::pi - 1e-6;
    const double range = now.u1 - now.u0, former_range = before.u1 - before.u0;
    if (std::max(range, former_range) < half_round) return part;
    const Zelt::Vec3 start = std::cos(before.u0) * before.at.x + std::sin(before.u0) * before.at.y;
    part.u0 = (std::atan2(dot(start, now.at.y), dot(start, now.at.x)) - now.u0) / range;
    part.u1 = part.u0 + sense * former_range / range;
    return part;
}

static bool is_whole_bore(const Zelt::Shape& face) {
    const Zelt::Form form = *Zelt::form(face);
    constexpr double full_turn = 2 * std::numbers::pi - 1e-9;
    return MODL_has_axis(form.kind) && form.u1 - form.u0 >= full_turn;
}

// As the former face would lie now, where its source has come from another file meanwhile, or it has turned with its
// own.
static Zelt::Frame turn_along(const Zelt::Frame& at, const MODL_given_s& before, const MODL_given_s& now,
                              const std::string& role, bool is_another) {
    const auto from = find_axes(before, role), present = find_axes(now, role);
    if (!from || !present || (is_another && !has_turned(before, now, role))) return at;
    const POINT_count_s former_count = ask_bore(before, role).source, count = ask_bore(now, role).source;
    const Zelt::Frame to = is_another ? *present : POINT_axes_of(count.then(former_count.inverse()), *present);
    const auto turned = [&](const Zelt::Vec3& axis) {
        return dot(axis, from->x) * to.x + dot(axis, from->y) * to.y + dot(axis, from->z) * to.z;
    };
    return {at.origin, turned(at.x), turned(at.y), turned(at.z)};
}

void EXTRACT_follower::follow_made_faces(const EXTRACT_link& link, EXTRACT_news_s& news) {
    MODL_given_s& given = news.given;
    given.made_faces = link.m_given->made_faces;
    if (news.redefined) forget_gone(given.made_faces, given);
    MODL_made_faces_t former_faces = given.made_faces;
    for (const auto& [role, bore] : given.bores) {  // other parts may have places there, too
        const Zelt::Shape* piece = role.starts_with("face") ? find_piece(link.m_given, role) : nullptr;
        if (piece && bore != ask_bore(link.m_given, role))
            former_faces.try_emplace(role, MODL_made_face_s{{.is_round = is_whole_bore(*piece)}, *piece});
    }
    for (const auto& [role, before] : former_faces) {
        const auto piece = std::ranges::find(given.pieces, role, &MODL_given_s::Piece::role);
        if (piece == given.pieces.end()) continue;  // it is away
        const EXTRACT_original_s& original = news.originals.pieces[piece - given.pieces.begin()];
        const bool is_another = news.redefined && !has_copied(link, original),
                   source_has_another = ask_bore(link.m_given, role).source != ask_bore(given, role).source;
        Zelt::Shape made = ask_made_face(original.entity, news.transform);
        if (!original.entity && link.GetKind() == EXTRACT_kind::body)
            if (const auto hidden = ask_hidden_face(*TAG_ask<RM_entity>(link.GetSources().front()), original.key))
                made = *Zelt::moved(hidden, news.transform);
        if (!made && news.redefined) given.made_faces.erase(role);
        if (!made) continue;
        SO_try([&] {
            made = POINT_close(made, before.part);
            POINT_span_t part = before.part;
            if (is_another || source_has_another) part = POINT_find_span(made, before.shape);  // places stay
            if (!part) {                                                                       // it lies elsewhere
                part = POINT_find_span(made, piece->shape).value_or(before.part);
                Zelt::Form form = SO_checked(Zelt::form(before.shape));
                form.at = turn_along(form.at, link.m_given, given, role, is_another);
                if (!is_another || !is_on_another_side(link.m_given, given, role))
                    part = count_as_before(form, made, *part);
            }
            given.made_faces[role] = {*part, POINT_cut_to_span(made, *part)};
        });
    }
}

// From where it was linked on and on.
static tag_t ask_original(tag_t face) {
    const auto* entity = TAG_ask<RM_entity>(face);
    const auto* link = entity ? dynamic_cast<const EXTRACT_link*>(entity->GetFeature()) : nullptr;
    return link && link->IsAssociative() ? ask_original(link->GetSource(face)) : face;
}

// The first one on a face finds out what that is of its source.
static tag_t ask_face_under(const SO_parms& place) {
    const tag_t object = OM_ask_object_tag(place.GetObject());
    if (const auto point = SO_ask_parms<POINT_on_surface_parms>(object)) return point->face;
    if (const auto direction = SO_ask_parms<DIRR_on_surf_parms>(object)) return direction->face;
    return NULL_TAG;
}
void EXTRACT_follower::note_place(const SO_parms& place) {
    const auto* face = PART_ask_shown<RM_entity>(ask_face_under(place));
    if (!face) return;
    auto* link = dynamic_cast<EXTRACT_link*>(face->GetFeature());
    const std::string role = role_of(*face);
    if (!link || link->m_given->made_faces.contains(role)) return;
    if (link->IsOutOfDate() || link->GetTrouble() != EXTRACT_trouble::none) return;
    SO_try([&] {
        const tag_t source = link->GetSource(face->tag());
        const Zelt::Shape made = POINT_close(ask_made_face(source, SO_checked(ask_transform(*link))),
                                             POINT_ask_span(ask_original(source)).value_or(POINT_span_s()));
        const Zelt::Shape copy = made ? POINT_ask_made_face(face->tag()) : nullptr;
        const POINT_span_t part = copy ? POINT_find_span(made, copy) : std::nullopt;
        if (!part) return;
        MODL_given_s given = link->m_given;
        given.made_faces[role] = {*part, POINT_cut_to_span(made, *part)};
        const tag_t part_of_link = PART_ask_part_of_object(face->tag());
        const PART_unmodified only_noted(part_of_link);
        link->m_given = std::move(given);
        if (face->GetPart() != place.GetPart()) PART_note_lacking(part_of_link, part_of_link, true);
    });
}

// The part's own, and those that an assembly, open before it, has on its faces. Of these the link's file may know
// nothing, as where others keep that from being written.
static void* note_places(int, void* data, void*) {
    const auto* part = TAG_ask<PART_part>(*static_cast<const tag_t*>(data));
    for (const SO_parms* place : OM_ask_referrers<SO_parms>(part, "part")) EXTRACT_follower::note_place(*place);
    for (const PART_stub* of_part : PART_stub::Of(part))
        for (const PART_stub* of_face : OM_ask_referrers<PART_stub>(of_part, "target_part"))
            for (const PART_occurrence* face : OM_ask_referrers<PART_occurrence>(of_face, "prototype"))
                for (const SO_parms* place : OM_ask_referrers<SO_parms>(face, "smart_parents"))
                    EXTRACT_follower::note_place(*place);
    return nullptr;
}
[[maybe_unused]] static const bool notes = (PART_add_open_part_cb(note_places, nullptr), true);
