#include "modelstore/piece_follower.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "modelstore/solid_pieces.h"

using namespace QDS;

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
        if (!object->GetWhole()) continue;
        const auto family = m_families.find(Zelt::whole(object->GetId()));
        if (family == m_families.end()) continue;
        if (object->IsListed()) family->second.former.push_back({object->GetId(), object->GetShape(), {}});
    }
    std::ranges::copy_if(objects, back_inserter(m_listed), &RM_entity::IsListed);
}

void RM_piece_follower::add(const Zelt::Body& body, std::size_t first) {
    if (m_families.empty()) return;
    for (const auto* elements : {&body.faces, &body.edges})
        for (const Zelt::Element& element : *elements) {
            const std::size_t number = first++;
            const auto found = m_families.find(Zelt::whole(element.id));
            if (found == m_families.end()) continue;
            Family& family = found->second;
            family.present.push_back({element.id, element.shape, {}});
            family.numbers.push_back(number);
            if (!family.body) family.body = &body;
            family.are_edges = elements == &body.edges;
            if (family.body == &body) family.places.push_back(std::size_t(&element - elements->data()));
        }
}

// ---- By the cuts between them ----
const Zelt::Body& RM_piece_follower::ask_former_body() {
    if (m_former_body) return *m_former_body;
    std::vector<Zelt::Element> faces, edges;
    std::vector<Zelt::Shape> bodies;
    for (const RM_entity* object : m_listed)
        if (!object->GetWhole())
            bodies.push_back(object->GetShape());
        else
            (object->GetSubtype() == RM_edge ? edges : faces).push_back({object->GetId(), object->GetShape(), {}});
    return m_former_body.emplace(*Zelt::assemble(faces, edges, bodies));
}

void RM_piece_follower::divide(Family& family) {
    if (!family.body || family.places.size() < family.present.size()) return;  // gone, or in several bodies
    family.now = *Zelt::divide(*family.body, family.places, family.are_edges);
    if (!family.now || family.former.empty()) return;
    const Zelt::Body& body = ask_former_body();
    const auto& before = family.are_edges ? body.edges : body.faces;
    Zelt::Places places;
    for (const Zelt::Element& former : family.former)
        places.push_back(std::size_t(std::ranges::find(before, former.id, &Zelt::Element::id) - before.begin()));
    family.before = *Zelt::divide(body, places, family.are_edges);
}

// False where the cuts beside it don't tell what it is.
bool RM_piece_follower::follow_cuts(Followed& followed, const Family& family) {
    std::vector<Zelt::Border>& borders = followed.before.borders;
    if (!family.now || borders.empty()) return false;
    const Zelt::Division::Part part = family.now->find_between(borders, family.before.get());
    for (const std::size_t place : part.pieces) followed.now.push_back(family.numbers[place]);
    followed.way = part.cuts_missing;
    followed.is_one = part.pieces.size() == 1 && !part.is_joined && family.is_piece(part.pieces.front());
    return true;
}

// ---- By names and places, where cuts don't tell, as between closed curves ----
static std::vector<Zelt::Shape> shapes_of(const std::vector<Zelt::Element>& pieces) {
    std::vector<Zelt::Shape> shapes;
    for (const Zelt::Element& piece : pieces) shapes.push_back(piece.shape);
    return shapes;
}
static bool is_among(const std::vector<Zelt::Shape>& pieces, const Zelt::Shape& shape) {
    return std::ranges::any_of(pieces, [&](const Zelt::Shape& piece) { return Zelt::same(piece, shape); });
}

bool RM_piece_follower::Family::is_piece(std::size_t place) const {
    return Zelt::whole(present[place].id) != present[place].id;
}
bool RM_piece_follower::Family::has_changed() const {
    return !std::ranges::is_permutation(former, present, Zelt::same, &Zelt::Element::shape, &Zelt::Element::shape);
}
// As when somebody first referred to one of them, but for at most one, which then has all the rest.
bool RM_piece_follower::Family::is_there_again() const {
    Zelt::Shape asked;  // most have the same
    return std::ranges::any_of(needed, [&](const RM_entity* piece) {
        const Zelt::Shape& before = piece->GetBefore().all;
        if (!before || (asked && Zelt::same(asked, before))) return false;
        asked = before;
        return std::ranges::count_if(*Zelt::find_unchanged(Zelt::members(before), shapes_of(present)),
                                     &Zelt::Places::empty) <= 1;
    });
}
// While each piece has an object, and all keep their names, these decide, unless places do so beyond doubt.
bool RM_piece_follower::Family::is_told_by_names() const {
    return std::ranges::is_permutation(former, present, {}, &Zelt::Element::id, &Zelt::Element::id) &&
           (!has_changed() || (std::ranges::all_of(needed, &RM_entity::IsListed) && !is_there_again() &&
                               !*Zelt::have_several_lines(shapes_of(present))));
}

static bool is_as_then(const RM_entity* piece) {
    if (!piece->GetBefore().itself) return true;
    const std::vector<Zelt::Shape> then = Zelt::members(piece->GetBefore().itself);
    return then.size() == 1 &&
           std::ranges::none_of(*Zelt::find_unchanged(then, {piece->GetShape()}), &Zelt::Places::empty);
}

// What somebody refers to is remembered as it was before anything changed.
RM_piece_before_s RM_piece_follower::remember(const RM_entity* piece, const Family& family) {
    const RM_piece_before_s& before = piece->GetBefore();
    if (!before.borders.empty() || !family.all || piece->IsAsleep()) return before;
    std::vector<Zelt::Border> borders;  // where cuts didn't tell then, they may once it is as it was
    if (family.before && piece->IsListed() && is_as_then(piece)) {
        const auto itself = std::ranges::find(family.former, piece->GetId(), &Zelt::Element::id);
        borders = family.before->ask_borders(std::size_t(itself - family.former.begin()));
    }
    return before.itself && borders.empty() ? before : RM_piece_before_s{piece->GetShape(), family.all, borders};
}

std::vector<RM_piece_follower::Followed> RM_piece_follower::follow() {
    std::vector<Followed> all;
    for (auto& [name, family] : m_families) {
        std::ranges::stable_sort(family.needed, std::greater(),
                                 [](const RM_entity* piece) { return Zelt::members(piece->GetShape()).size(); });
        const bool do_names_tell = family.is_told_by_names();
        const std::vector<Zelt::Shape> former = shapes_of(family.former);
        if (!do_names_tell) family.unchanged = *Zelt::find_unchanged(former, shapes_of(family.present));
        const auto is_new = [](const RM_entity* piece) { return !piece->GetBefore().itself; };
        if (!do_names_tell || (std::ranges::any_of(family.needed, is_new) && family.has_changed()))
            family.all = *Zelt::group(former);
        if (!do_names_tell || family.has_changed()) divide(family);
        for (RM_entity* piece : family.needed) {
            if (Followed followed{piece, remember(piece, family)}; follow_cuts(followed, family))
                all.push_back(std::move(followed));
            else if (!do_names_tell)
                all.push_back(follow_place(piece, family));
            else if (!piece->IsListed() || (family.all && is_new(piece)))
                all.push_back(follow_name(piece, family));
        }
    }
    std::ranges::stable_sort(all, {}, [](const Followed& followed) { return std::round(1e6 * followed.way); });
    return all;
}

RM_piece_follower::Followed RM_piece_follower::follow_name(RM_entity* piece, const Family& family) {
    Followed followed{piece, remember(piece, family)};
    if (piece->IsAsleep()) return followed;
    const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
    for (const Zelt::Element& former : family.former) {
        if (!is_among(pieces, former.shape)) continue;
        const auto now = std::ranges::find(family.present, former.id, &Zelt::Element::id);
        followed.now.push_back(family.numbers[now - family.present.begin()]);
    }
    followed.is_one = piece->IsListed();
    return followed;
}

Zelt::Kept RM_piece_follower::ask_kept(const RM_entity* piece, const Family& family) {
    if (piece->IsAsleep()) return {};
    Zelt::Kept kept;
    const std::vector<Zelt::Shape> its = Zelt::members(piece->GetShape());
    for (std::size_t i = 0; i < family.former.size(); ++i) {
        if (!is_among(its, family.former[i].shape)) continue;
        std::ranges::copy(family.unchanged[i], back_inserter(kept.pieces));
        if (family.unchanged[i].empty()) kept.lost.push_back(family.former[i].shape);
    }
    return kept;
}

// It is what it was when it was first referred to, whatever has happened in between.
RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, Family& family) {
    Followed followed{piece, remember(piece, family)};
    const Time& then = ask_time(followed.before, family);
    const std::vector<Zelt::Shape> own = Zelt::members(followed.before.itself);
    std::set<std::size_t> its, others;
    for (std::size_t i = 0; i < then.now.size(); ++i) {
        const bool is_own = is_among(own, then.pieces[i]);
        (is_own ? its : others).insert(then.now[i].pieces.begin(), then.now[i].pieces.end());
        if (is_own) followed.way = std::max(followed.way, then.now[i].way);
    }
    for (const std::size_t place : its) followed.now.push_back(family.numbers[place]);
    if (its.size() != 1 || others.contains(*its.begin())) return followed;
    followed.is_one = family.is_piece(*its.begin());
    return followed;
}

const RM_piece_follower::Time& RM_piece_follower::ask_time(const RM_piece_before_s& before, Family& family) {
    const auto known =
        std::ranges::find_if(family.times, [&](const Time& time) { return Zelt::same(time.all, before.all); });
    if (known != family.times.end()) return *known;
    Time time{before.all, Zelt::members(before.all), {}};
    std::vector<Zelt::Kept> kept(time.pieces.size());
    for (const RM_entity* piece : family.needed) {
        const RM_piece_before_s& its = piece->GetBefore();
        if (!its.itself || !Zelt::same(its.all, before.all)) continue;
        const Zelt::Shape first = Zelt::members(its.itself).front();
        const auto itself =
            std::ranges::find_if(time.pieces, [&](const Zelt::Shape& one) { return Zelt::same(one, first); });
        if (itself != time.pieces.end()) kept[itself - time.pieces.begin()] = ask_kept(piece, family);
    }
    time.now = *Zelt::follow_pieces(time.pieces, shapes_of(family.present), kept);
    return family.times.emplace_back(std::move(time));
}
