#include "modelstore/piece_follower.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "modelstore/solid_pieces.h"

using namespace QDS;

static const OM::Class<RM_piece, RM_entity> piece_class{"QDS::RM_piece", "QDS::RM", 5};

bool RM_is_needed(const RM_entity* entity) {
    const auto is_member = [](const OM::Referrer& user) { return dynamic_cast<PART_member*>(user.object); };
    return entity->IsCustomized() || std::ranges::any_of(entity->referrers(), is_member);
}

// ---- Following ----
RM_piece_follower::RM_piece_follower(const std::vector<RM_entity*>& objects) {
    for (RM_entity* object : objects) {
        if (!object->IsPiece()) continue;
        const bool has_before = object->GetBefore().itself != nullptr;
        if (RM_is_needed(object)) {
            if (has_before || !object->IsAsleep()) m_families[Zelt::whole(object->GetId())].needed.push_back(object);
        } else if (has_before) {
            m_forgotten.push_back(object);
        }
    }
    if (m_families.empty()) return;
    for (const RM_entity* object : objects) {
        if (!object->GetWhole() || !object->IsListed()) continue;
        const auto family = m_families.find(Zelt::whole(object->GetId()));
        if (family != m_families.end()) family->second.former.push_back({object->GetId(), object->GetShape(), {}});
    }
}

void RM_piece_follower::add(const Zelt::Body& body, std::size_t first) {
    if (m_families.empty()) return;
    for (const auto* elements : {&body.faces, &body.edges})
        for (const Zelt::Element& element : *elements) {
            const std::size_t number = first++;
            const auto found = m_families.find(Zelt::whole(element.id));
            if (found == m_families.end()) continue;
            found->second.present.push_back({element.id, element.shape, {}});
            found->second.numbers.push_back(number);
        }
}

std::vector<RM_piece_follower::Followed> RM_piece_follower::follow() {
    std::vector<Followed> all;
    for (auto& [name, family] : m_families) {
        std::vector<RM_entity*> pieces = family.needed;
        std::ranges::stable_sort(pieces, std::greater(),
                                 [](const RM_entity* piece) { return Zelt::members(piece->GetShape()).size(); });
        const bool has_same_names =
            std::ranges::is_permutation(family.former, family.present, {}, &Zelt::Element::id, &Zelt::Element::id);
        for (RM_entity* piece : pieces) {
            if (!has_same_names)
                all.push_back(follow_place(piece, family));
            else if (!piece->IsListed())
                all.push_back(piece->IsAsleep() ? follow_place(piece, family) : follow_name(piece, family));
            if (has_same_names && !piece->IsListed()) all.back().is_one = false;  // each has its object
        }
    }
    std::ranges::stable_sort(all, {}, [](const Followed& followed) { return std::round(1e6 * followed.way); });
    return all;
}

static bool is_among(const std::vector<Zelt::Shape>& pieces, const Zelt::Shape& shape) {
    return std::ranges::any_of(pieces, [&](const Zelt::Shape& piece) { return Zelt::same(piece, shape); });
}

// While the pieces of a face keep their names, these decide.
RM_piece_follower::Followed RM_piece_follower::follow_name(RM_entity* piece, const Family& family) {
    Followed followed{piece, piece->GetBefore()};
    const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
    for (const Zelt::Element& former : family.former) {
        if (!is_among(pieces, former.shape)) continue;
        const auto now = std::ranges::find(family.present, former.id, &Zelt::Element::id);
        followed.now.push_back(family.numbers[now - family.present.begin()]);
    }
    return followed;
}

static std::vector<Zelt::Shape> shapes_of(const std::vector<Zelt::Element>& pieces) {
    std::vector<Zelt::Shape> shapes;
    for (const Zelt::Element& piece : pieces) shapes.push_back(piece.shape);
    return shapes;
}
static std::set<std::string> faces_around(tag_t face) {
    std::set<std::string> around;
    for (const tag_t edge : ES_ask_edges_of_face(face))
        for (const tag_t next : ES_ask_faces_of_edge(edge))
            if (const auto* other = TAG_ask<RM_entity>(next); other && next != face)  // else just deleted
                around.emplace(Zelt::whole(other->GetId()));
    return around;
}
// The faces at which it ends.
static std::vector<std::string> border_of(const RM_entity* piece) {
    if (piece->GetSubtype() == RM_face) {
        const auto around = faces_around(piece->tag());
        return {around.begin(), around.end()};
    }
    std::vector<std::string> border;
    const std::vector<tag_t> faces = ES_ask_faces_of_edge(piece->tag());
    if (!faces.empty())
        std::ranges::set_intersection(faces_around(faces.front()), faces_around(faces.back()), back_inserter(border));
    return border;
}

bool RM_piece_follower::Time::has_left_alone_all_but(const Zelt::Shape& piece) const {
    constexpr double slack = 1e-9;
    for (std::size_t i = 0; i < now.size(); ++i)
        if ((now[i].pieces.size() != 1 || now[i].way > slack) && !Zelt::same(pieces[i], piece)) return false;
    return true;
}

// Otherwise it is what it was when it was first referred to, whatever has happened in between. That keeps up with the
// sizes while the same pieces are there.
RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, Family& family) {
    Followed followed{piece, piece->GetBefore()};
    RM_piece_before_s& before = followed.before;
    if (!family.all) family.all = *Zelt::group(shapes_of(family.former));
    RM_piece_before_s from{piece->GetShape(), family.all, {}};
    if (piece->IsListed()) from.border = border_of(piece);
    const std::size_t count = before.itself ? Zelt::members(before.others).size() : 0;
    const bool is_itself = piece->IsListed() && std::ranges::includes(from.border, before.border);
    if (!count || (is_itself && count == family.former.size())) before = from;
    const bool is_alone_in_changing =
        is_itself && count < family.former.size() && ask_time(from, family).has_left_alone_all_but(piece->GetShape());
    if (!is_alone_in_changing) from = before;

    const Time& then = ask_time(from, family);
    const std::vector<Zelt::Shape> own = Zelt::members(from.itself);
    std::set<std::size_t> its, others;
    for (std::size_t i = 0; i < then.now.size(); ++i) {
        const bool is_own = is_among(own, then.pieces[i]);
        (is_own ? its : others).insert(then.now[i].pieces.begin(), then.now[i].pieces.end());
        if (is_own) followed.way = std::max(followed.way, then.now[i].way);
    }
    for (const std::size_t place : its) followed.now.push_back(family.numbers[place]);
    if (its.size() != 1 || others.contains(*its.begin())) return followed;
    const std::string& id = family.present[*its.begin()].id;
    followed.is_one = Zelt::whole(id) != id;  // a piece never becomes the whole
    return followed;
}

const RM_piece_follower::Time& RM_piece_follower::ask_time(const RM_piece_before_s& before, Family& family) {
    const auto known =
        std::ranges::find_if(family.times, [&](const Time& time) { return Zelt::same(time.all, before.others); });
    if (known != family.times.end()) return *known;
    Time time{before.others, Zelt::members(before.others), {}};
    for (const Zelt::Shape& own : Zelt::members(before.itself))  // parts from before have only the others there
        if (!is_among(time.pieces, own)) time.pieces.push_back(own);
    time.now = *Zelt::follow_pieces(time.pieces, shapes_of(family.present));
    return family.times.emplace_back(std::move(time));
}
