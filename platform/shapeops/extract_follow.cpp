// The links' turn in the update cycle: which of them a change reaches, and their new copies.
#include <array>
#include <set>

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featureops/feature_types.h"
#include "modelaid/density.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_rounds.h"
#include "modelstore/update_undone.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "shapeops/extract_match.h"
#include "shapeops/extract_source.h"
#include "shapeops/linked_piece.h"
#include "spacework/so_method.h"
#include "zelt/directions.h"

using namespace QDS;
using Roles = std::map<std::string, std::string>;

// ---- Roles ----
// Each face and edge has its role for good. The pieces of a divided one share it, and are told apart as in any body.
// What a linked face or body gets later is called after its source: a number would depend on what has come and gone.
static std::string role_of_late_piece(const std::string& word, tag_t source_part, const std::string& key) {
    std::string role = word + " " + RM_ask_name_of_id(source_part, EXTRACT_whole(key));
    std::erase(role, ')');
    std::ranges::replace(role, '/', '-');
    const auto has_meaning_in_ids = [](char letter) {
        return std::string_view("(@+:").find(letter) != std::string::npos;
    };
    std::ranges::replace_if(role, has_meaning_in_ids, ' ');
    return role;
}
namespace {
// Whether a link's piece is told apart by where it lies: faces of a body are, and edges of a sheet or of linked faces.
class GoesByPlace {
public:
    explicit GoesByPlace(const EXTRACT_link& link)
        : m_faces(link.GetKind() == EXTRACT_kind::body),
          m_edges(link.GetKind() == EXTRACT_kind::faces || (m_faces && is_sheet(link.GetGiven()->body))) {}
    bool operator()(std::string_view role) const {
        return (m_faces && role.starts_with("face")) || (m_edges && role.starts_with("edge"));
    }

private:
    static bool is_sheet(const Zelt::Shape& body) { return body && Zelt::form(body)->kind != Zelt::a_solid; }  // slow
    bool m_faces, m_edges;
};
}  // namespace
static std::vector<MODL_given_s::Piece> ask_former_pieces(const EXTRACT_link& link) {
    const MODL_given_s& given = *link.GetGiven();
    std::vector<MODL_given_s::Piece> former = given.lost;
    std::ranges::copy_if(given.pieces, back_inserter(former), GoesByPlace(link), &MODL_given_s::Piece::role);
    return former;
}
// Another source lists its pieces in its own order. So what lies where a former piece did takes over its role, and what
// stands on that.
static EXTRACT_renewal_s take_over_roles(const EXTRACT_link& link, const std::vector<MODL_given_s::Piece>& former,
                                         const std::vector<EXTRACT_original_s>& pieces, const Zelt::Copy& copy,
                                         Roles& known) {
    if (former.empty()) return {};
    const GoesByPlace goes_by_place(link);
    std::set<std::string> kept;
    std::vector<std::string> keys, roles;
    Zelt::Copy now{copy.whole, {}}, before{link.GetGiven()->body, {}};
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (const auto role = known.find(EXTRACT_whole(pieces[i].key)); role != known.end()) {
            kept.insert(role->second);
        } else if (goes_by_place(pieces[i].word)) {
            keys.push_back(EXTRACT_whole(pieces[i].key));
            now.pieces.push_back(copy.pieces[i]);
        }
    }
    std::size_t lost = 0;
    for (std::size_t i = 0; i < former.size(); ++i)
        if (!kept.contains(former[i].role)) {
            roles.push_back(former[i].role);
            before.pieces.push_back(former[i].shape);
            if (i < link.GetGiven()->lost.size()) ++lost;
        }
    const EXTRACT_match_s match = EXTRACT_match_places(now, before, lost);
    EXTRACT_renewal_s renewal{{}, match.way, match.turns};
    for (const auto& [piece, place] : match.formers)
        if (known.try_emplace(keys[piece], roles[place.number]).second && !place.is_sure)
            renewal.unsure.insert(RM_make_id(link, roles[place.number]));
    return renewal;
}
// The others keep their roles: what stood there is to say so, not to move to whatever comes later. They go along with
// the whole, so that they are found again on the way back.
static std::vector<MODL_given_s::Piece> ask_lost(const EXTRACT_link& link, std::vector<MODL_given_s::Piece> former,
                                                 const std::vector<std::string>& roles, Zelt::Vec3 way) {
    constexpr std::ptrdiff_t most = 1000;  // a link that gets a new file day by day doesn't grow by that
    std::set<std::string> known(roles.begin(), roles.end());
    std::erase_if(former, [&](const MODL_given_s::Piece& piece) { return !known.insert(piece.role).second; });
    if (former.empty()) return {};
    if (std::ssize(former) > most) former.erase(former.begin(), former.end() - most);
    std::vector<Zelt::Shape> shapes;
    for (const MODL_given_s::Piece& piece : former) shapes.push_back(piece.shape);
    shapes = Zelt::as_in(link.GetGiven()->body, shapes);
    for (std::size_t i = 0; i < shapes.size(); ++i) former[i].shape = *Zelt::moved(shapes[i], {way});
    return former;
}
static std::vector<std::string> give_roles(const EXTRACT_link& link, const std::vector<EXTRACT_original_s>& pieces,
                                           Roles& known, bool forget, std::set<std::string> taken) {
    const bool is_late = !forget && !known.empty();
    const GoesByPlace goes_by_place(link);
    Roles away = std::exchange(known, {});
    for (const EXTRACT_original_s& piece : pieces) known.insert(away.extract(EXTRACT_whole(piece.key)));
    if (!forget) known.merge(away);

    for (const auto& [key, role] : known) taken.insert(role);
    std::vector<const EXTRACT_original_s*> without_role;
    for (const EXTRACT_original_s& piece : pieces)
        if (!known.contains(EXTRACT_whole(piece.key))) without_role.push_back(&piece);
    if (link.GetKind() == EXTRACT_kind::body)  // its "face 10" comes after "face 9"
        std::ranges::stable_sort(without_role, UStringAlphanumericCollation(), &EXTRACT_original_s::key);
    std::map<std::string, int> counts;
    for (const EXTRACT_original_s* piece : without_role) {
        const std::string key = EXTRACT_whole(piece->key), word = piece->word;
        if (is_late && !known.contains(key) && goes_by_place(word))
            if (const std::string role = role_of_late_piece(word, link.GetSourcePart(), key); taken.insert(role).second)
                known[key] = role;
        while (!known.contains(key))
            if (const std::string role = word + (" " + std::to_string(++counts[word])); !taken.contains(role))
                known[key] = role;
    }
    std::vector<std::string> roles;
    for (const EXTRACT_original_s& piece : pieces) roles.push_back(known[EXTRACT_whole(piece.key)]);
    return roles;
}

// ---- Copies ----
static Zelt::Frame mirrored(const Zelt::Frame& frame, const Zelt::Frame& plane) {
    const Zelt::Vec3 normal = 1 / Zelt::length(plane.z) * plane.z;
    const auto turned = [&](Zelt::Vec3 vector) { return vector - 2 * dot(vector, normal) * normal; };
    return {plane.origin + turned(frame.origin - plane.origin), turned(frame.x), turned(frame.y), turned(frame.z)};
}

Zelt::Result<Zelt::Frame> EXTRACT_follower::ask_transform(const EXTRACT_link& link) {
    const Zelt::Frame transform = to_zelt(*link.m_xform->GetTransform(link.GetSourcePart()));
    if (!link.IsMirrored()) return {transform};
    const Zelt::Result<Zelt::Frame> mirror = ask_mirror(link);
    if (!mirror) return mirror;
    return {mirrored(transform, *mirror)};
}

Zelt::Result<Zelt::Frame> EXTRACT_follower::ask_mirror(const EXTRACT_link& link) {
    if (!link.m_mirror.size()) return {*link.m_fixed_mirror.get()};
    const tag_t plane = OM_ask_object_tag(PART_resolve(link.m_mirror[0]));
    const Zelt::Form form = *Zelt::form(EXTRACT_ask_shape(plane));
    if (form.kind != Zelt::a_plane) return {{}, {EXTRACT_bad_mirror, ""}};
    const Zelt::Frame from_plane = to_zelt(*link.m_mirror_xform->GetTransform(PART_ask_part_of_object(plane)));
    return {MODL_placed(form.at, from_plane)};
}

static bool has_faces(const EXTRACT_link& link) {
    return link.GetKind() == EXTRACT_kind::faces || link.GetKind() == EXTRACT_kind::body;
}
static Zelt::Result<Zelt::Copy> copy_of(const EXTRACT_originals_s& originals, bool is_body, const Zelt::Frame& to) {
    std::vector<Zelt::Shape> shapes;
    for (const EXTRACT_original_s& piece : originals.pieces) shapes.push_back(piece.shape);
    if (is_body) return Zelt::copy(originals.body, shapes, to);
    for (Zelt::Shape& shape : shapes) {
        const Zelt::Result<Zelt::Shape> moved = Zelt::moved(shape, to);
        if (!moved) return {{}, moved.error};
        shape = *moved;
    }
    return {{nullptr, shapes}};
}

// Nobody knows where a body without features begins. So what stands on a link stays there when that gets such a source,
// and when it has had one and gets another.
static Zelt::Frame ask_kept_start(const Zelt::Frame& start, const MODL_given_s& before) {
    const Math::Transform begin = before.revision ? before.begin() : MODL_to_transform(start);
    return MODL_placed(start, to_zelt(begin.inverse()));
}

// What stands on a sketch or a datum turns with it, and a plane doesn't show which way its X leads.
static bool turns_what_it_carries(const EXTRACT_link& link, const Zelt::Frame& now) {
    constexpr double noise = 1e-7;
    const EXTRACT_kind kind = link.GetKind();
    if (kind != EXTRACT_kind::sketch && kind != EXTRACT_kind::datum_axis && kind != EXTRACT_kind::datum_plane)
        return false;
    const auto differ = [](Zelt::Vec3 a, Zelt::Vec3 b) { return length(Zelt::unit(a) - Zelt::unit(b)) > noise; };
    const Zelt::Frame& before = link.GetGiven()->place;
    return differ(now.x, before.x) || differ(now.z, before.z);
}

static bool alike(const MODL_given_s& a, const MODL_given_s& b) {
    std::multimap<std::string, Zelt::Shape> others;
    for (const auto& [role, shape] : b.pieces) others.emplace(role, shape);
    return a.pieces.size() == b.pieces.size() && std::ranges::all_of(a.pieces, [&](const MODL_given_s::Piece& piece) {
               const auto [begin, end] = others.equal_range(piece.role);
               return std::any_of(begin, end,
                                  [&](const auto& other) { return Zelt::alike(piece.shape, other.second); });
           });
}

// ---- Density ----
static std::optional<double> ask_copys_density(const EXTRACT_link& link) {  // also while the copy is asleep
    for (const RM_entity* entity : OM_ask_referrers<RM_entity>(&link, "feature"))
        if (RM_is_solid(entity, RM_body)) return MEASURE_ask_own_density(entity->tag());
    return {};
}

bool EXTRACT_follower::has_new_density(const EXTRACT_link& link) {
    const std::optional<double> known = link.m_density;
    return known && MEASURE_ask_own_density(link.GetSources().front()).value_or(0) != known &&
           ask_copys_density(link).value_or(*known) == known;
}

void EXTRACT_follower::take_density(EXTRACT_link& link) {
    const std::optional<double> density = MEASURE_ask_own_density(link.GetSources().front()), known = link.m_density;
    double seen = density.value_or(0);
    if (!known || seen == known) return;
    if (has_new_density(link)) {
        RM_entity* body = RM_establish_entity(&link, RM_make_id(link, "body"), {RM_solid, RM_body});
        MEASURE_set_own_density(body->tag(), density);
    } else if (density == ask_copys_density(link)) {
        seen = 0;  // or what the user has typed would pass for the source's from now on
    }
    if (seen != known) link.m_density = seen;
}

// ---- Catching up ----
bool EXTRACT_follower::has_copied(const EXTRACT_link& link, const EXTRACT_original_s& original) {
    return link.m_roles->contains(EXTRACT_whole(original.key));
}

Zelt::Result<EXTRACT_news_s> EXTRACT_follower::read(const EXTRACT_link& link, bool redefined) {
    const Zelt::Result<Zelt::Frame> transform = ask_transform(link);
    if (!transform) return {{}, transform.error};
    EXTRACT_news_s news{.redefined = redefined,
                        .originals = EXTRACT_read_sources(link.m_kind, link.GetSources(), link.ask_timestamp()),
                        .transform = *transform,
                        .roles = link.m_roles};
    const std::vector<EXTRACT_original_s>& pieces = news.originals.pieces;
    const Zelt::Result<Zelt::Copy> copy = copy_of(news.originals, has_faces(link), *transform);
    if (!copy) return {{}, copy.error};

    const std::vector<MODL_given_s::Piece> former = ask_former_pieces(link);
    if (redefined) news.renewal = take_over_roles(link, former, pieces, *copy, news.roles);
    std::set<std::string> taken;
    for (const MODL_given_s::Piece& piece : former) taken.insert(piece.role);
    const std::vector<std::string> roles = give_roles(link, pieces, news.roles, redefined, std::move(taken));

    news.given = {.revision = link.m_given->revision + 1,
                  .body = copy->whole,
                  .place = MODL_placed(news.originals.place, *transform)};
    for (std::size_t i = 0; i < roles.size(); ++i) news.given.pieces.push_back({roles[i], copy->pieces[i]});
    news.given.lost = ask_lost(link, former, roles, news.renewal.way);
    if (redefined && turns_what_it_carries(link, news.given.place)) news.renewal.turns = true;
    find_start(link, news);
    keep_ways_of_edges(link, news);
    return {std::move(news), {}};
}

void EXTRACT_follower::find_start(const EXTRACT_link& link, EXTRACT_news_s& news) {
    const MODL_given_s& before = link.m_given;
    MODL_given_s& given = news.given;
    given.start = before.start;
    given.first_start = before.first_start;
    if (!news.originals.start) return;
    given.start = MODL_placed(*news.originals.start, news.transform);
    const bool is_another =
        news.redefined && std::ranges::none_of(news.originals.pieces, std::bind_front(has_copied, std::cref(link)));
    if (is_another && (given.first_start || !news.originals.has_history))
        given.first_start = ask_kept_start(*given.start, before);
}

// Only a copy that differs is a change: so opening a part, or recolouring a source, modifies nothing.
int EXTRACT_follower::copy(EXTRACT_link& link, bool redefined, EXTRACT_renewal_s* renewal) {
    Zelt::Result<EXTRACT_news_s> news = read(link, redefined);
    if (!news) return news.error.code;
    const bool differs = redefined || news->roles != link.m_roles.get() || !alike(news->given, link.m_given);
    const bool waits =
        (differs || has_new_density(link)) && !redefined && (link.IsSuppressed() || DUC_hold_back(link.tag()));
    if (link.m_out_of_date != waits) link.m_out_of_date = waits;
    if (!waits) take_density(link);
    if (!differs || waits) return 0;
    if (renewal) *renewal = news->renewal;
    return keep(link, *std::move(news));
}

int EXTRACT_follower::keep(EXTRACT_link& link, EXTRACT_news_s news) {
    follow_bores(link, news);
    follow_made_faces(link, news);

    Zelt::Result<Zelt::Adopted> adopted;
    if (has_faces(link)) adopted = Zelt::adopt(link.GetNumber(), news.given.body, news.given.as_curves());
    if (!adopted) return adopted.error.code;
    Roles ids;
    for (std::size_t i = 0; i < news.given.pieces.size(); ++i)
        ids[news.originals.pieces[i].key] =
            has_faces(link) ? adopted->ids[i] : RM_make_id(link, news.given.pieces[i].role);
    link.m_ids = std::move(ids);
    link.m_roles = std::move(news.roles);
    link.m_present = EXTRACT_ask_present(link.GetSources());
    link.m_given = std::move(news.given);
    if (link.m_mirror.size()) link.m_fixed_mirror = *ask_mirror(link);  // for the day when the plane is gone
    UPDATE_allow_another_round(link.tag());
    return 0;
}

// ---- Copies of links ----
int EXTRACT_link::TakeGivenOf(const MODL_feature& original, const Zelt::Frame& to) {
    const auto& link = static_cast<const EXTRACT_link&>(original);
    const MODL_given_s& given = link.m_given;
    EXTRACT_originals_s originals{given.body};
    for (const auto& [role, shape] : given.pieces) originals.pieces.push_back({role, "", shape, NULL_TAG});
    const Zelt::Result<Zelt::Copy> copy = copy_of(originals, given.body != nullptr, to);
    if (!copy) return copy.error.code;
    MODL_given_s moved{given.revision, copy->whole, {}, MODL_placed(given.place, to)};
    if (given.start) moved.start = MODL_placed(*given.start, to);
    moved.first_start = given.first_start;
    for (std::size_t i = 0; i < given.pieces.size(); ++i)
        moved.pieces.push_back({given.pieces[i].role, copy->pieces[i]});
    for (const auto& [role, shape] : given.lost) moved.lost.push_back({role, *Zelt::moved(shape, to)});
    moved.bores = given.bores;
    moved.turned_edges = given.turned_edges;
    moved.made_faces = given.made_faces;
    for (auto& [role, face] : moved.made_faces) face.shape = *Zelt::moved(face.shape, to);
    m_given = std::move(moved);
    m_kind = link.GetKind();
    m_source_file = link.GetSourceFile();
    m_source_name = link.GetSourceName();
    m_roles = link.m_roles.get();
    m_present = link.m_present.get();
    if (const int error = follow_sources_of(link, to)) return error;
    m_density = link.m_density.get();  // the copy gets its body's from the original, too
    if (!link.GetCoordinateSystem()) return 0;
    Roles ids;
    for (const auto& [key, role] : link.m_roles.get()) ids[key] = RM_make_id(*this, role);
    m_ids = std::move(ids);
    if (const int error = MODL_build_now(this)) return error;
    return create_csys(link.GetCoordinateSystem()->tag());
}

// As a component of the original's part sees it; itself where there is none.
static tag_t ask_occurrence(const IP_xform& xform, tag_t source) {
    for (const tag_t own : OCC_ask_occs_of_part_in_assy(xform.GetPart()->tag(), xform.GetContextAssembly()))
        if (const tag_t component = xform.AskSourceComponent(own)) return OCC_find_occurrence(component, source);
    return source;
}

// Whether a copy that the one transform has made lies where the other would have it.
static bool lead_to_same(const Zelt::Frame& a, const Zelt::Frame& b, const Zelt::Frame& after_b) {
    constexpr double noise = 1e-9;
    return std::ranges::all_of(std::array<Zelt::Vec3, 4>{{{}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, [&](Zelt::Vec3 point) {
        return Zelt::length(a(point) - after_b(b(point))) <= noise * (1 + Zelt::length(a(point)));
    });
}

// Leads the copy of a link to other geometry as the original is led there, which lies to the copy as "to" says. Null
// where the copy lies elsewhere.
static IP_xform* copy_way(const IP_xform& original, tag_t source, tag_t part, const Zelt::Frame& to) {
    IP_xform* copy = original.IsPositionIndependent() ? IP_create_pilo_xform(part)
                                                      : IP_create_xform(part, ask_occurrence(original, source));
    const tag_t source_part = PART_ask_part_of_object(source);
    const std::optional<Math::Transform> place = copy->GetTransform(source_part);
    if (place && lead_to_same(to_zelt(*place), to_zelt(*original.GetTransform(source_part)), to)) return copy;
    OM_delete_object(copy);
    return nullptr;
}

// Where the copy lies to the geometry of other parts as the original does, it follows that, too. Else it is fixed.
int EXTRACT_link::follow_sources_of(const EXTRACT_link& original, const Zelt::Frame& to) {
    const tag_t part = GetPart()->tag(), plane = original.GetRequest().mirror_plane;
    const std::vector<tag_t> sources = original.GetSources();
    const auto is_within_reach = [&](tag_t followed) {
        const tag_t home = PART_ask_part_of_object(followed);
        return home != part && home != original.GetPart()->tag() && !EXTRACT_would_close_circle(part, followed);
    };
    if (original.GetTrouble() != EXTRACT_trouble::none || !is_within_reach(sources.front()) ||
        (plane && !is_within_reach(plane)))
        return 0;
    IP_xform* xform = copy_way(*original.m_xform, sources.front(), part, to);
    IP_xform* of_mirror = xform && plane ? copy_way(*original.m_mirror_xform, plane, part, to) : nullptr;
    if (!xform || (plane && !of_mirror)) {
        if (xform) OM_delete_object(xform);
        return 0;
    }
    std::vector<Object*> references;
    for (const tag_t source : sources) references.push_back(PART_refer(GetPart(), TAG_ask_pointer_of_tag(source)));
    m_sources = references;
    m_source_part = dynamic_cast<PART_stub*>(PART_refer(GetPart(), TAG_ask_pointer_of_tag(original.GetSourcePart())));
    m_source_stamp = original.m_source_stamp.get();
    m_oldest_stamp = original.m_oldest_stamp.get();
    m_timestamp = original.m_timestamp.get();
    m_timestamp_features = original.m_timestamp_features.get();
    if (plane) m_mirror = std::vector{PART_refer(GetPart(), TAG_ask_pointer_of_tag(plane))};
    if (const std::optional<Zelt::Frame>& mirror = original.m_fixed_mirror.get())
        m_fixed_mirror = MODL_placed(*mirror, to);
    set_xforms(xform, of_mirror);
    const bool waits_with_part = DUC_ask_part_status(original.GetPart()->tag()) && !DUC_ask_part_status(part);
    m_frozen = original.m_frozen || waits_with_part;
    const bool waits = DUC_is_object_delayed(original.tag());  // it stays as it was, then
    if (const int error = EXTRACT_follower::copy(*this, !waits)) return error;
    if (original.m_out_of_date) m_out_of_date = true;
    IP_note_linked_pieces(*this);
    return 0;
}

// ---- Following ----
static bool has_new_shape(const EXTRACT_link& link) {
    return std::ranges::any_of(link.GetSources(), [&](tag_t source) {
        const bool is_hidden = link.IsAtTimestamp() && EXTRACT_is_asleep(source);
        return UPDATE_ask_new_changed_flags(is_hidden ? ES_solid_ask_body(source) : source)
            .HasAnyOfTheseFlags(OM::ChangedFlags(UPDATE_geometry_change));
    });
}

void EXTRACT_follower::follow(EXTRACT_link& link) {
    link.report_change();                                                    // of its status, if of nothing else
    if (link.LacksData() && has_new_shape(link)) link.m_out_of_date = true;  // only the assembly is away
    if (link.GetTrouble() != EXTRACT_trouble::none) return;
    if (link.m_accepted) link.m_accepted = false;
    if (const int error = copy(link, false)) {
        link.m_out_of_date = true;
        UPDATE_warn(link.tag(), ERROR_decode(error));
    }
}

static void add_users(const OM::Object& used, std::set<tag_t>& links) {
    for (const OM::Link* reference = used.links(); reference; reference = reference->next()) {
        const OM::Object& user = reference->holder->owner();
        if (user.is_being_deleted()) continue;
        if (typeid(user) == typeid(IP_xform) && typeid(used) != typeid(IP_xform)) add_users(user, links);
        if (typeid(user) == typeid(EXTRACT_link)) links.insert(user.tag());
    }
}

// These follow what the body was, which may change while its later features hide that.
static void add_links_at_timestamp(MODL_feature& feature, std::set<tag_t>& links) {
    RM_entity* body = MODL_ask_role(feature.GetType()) == MODL_begins_body ? feature.GetBody() : nullptr;
    if (!body) return;
    std::vector<RM_entity*> sources = OM_ask_referrers<RM_entity>(body, "body");
    sources.push_back(body);
    for (const RM_entity* source : sources)
        for (const EXTRACT_link* link : EXTRACT_ask_links_of_source(source->tag()))
            if (link->IsAtTimestamp()) links.insert(link->tag());
}

static int update_links(const std::vector<tag_t>& changed) {
    std::set<tag_t> links;
    std::vector<const SO_parms*> places;
    for (const tag_t tag : changed) {
        const auto* member = OM_cast_tag<PART_member>(tag);
        if (!member) continue;
        add_users(*member, links);
        if (auto* feature = TAG_ask<MODL_feature>(tag)) add_links_at_timestamp(*feature, links);
        if (const auto* place = OM_cast<SO_parms>(member)) places.push_back(place);
        if (typeid(*member) == typeid(EXTRACT_link) && DUC_is_object_out_of_date(tag)) links.insert(tag);
    }
    for (const tag_t link : links) EXTRACT_follower::follow(*TAG_ask<EXTRACT_link>(link));
    for (const SO_parms* place : places) EXTRACT_follower::note_place(*place);
    return 0;
}

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_links, update_links);
    return true;
}();
