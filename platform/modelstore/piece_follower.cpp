#include "modelstore/piece_follower.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "modelstore/solid_pieces.h"

using namespace QDS;

static const OM::Class<RM_piece, RM_entity> piece_class{"QDS::RM_piece", "QDS::RM", 5};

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
        family->second.has_whole |= !object->IsPiece();
        if (object->IsListed()) family->second.former.push_back({object->GetId(), object->GetShape(), {}});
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

static std::vector<Zelt::Shape> shapes_of(const std::vector<Zelt::Element>& pieces) {
    std::vector<Zelt::Shape> shapes;
    for (const Zelt::Element& piece : pieces) shapes.push_back(piece.shape);
    return shapes;
}
static bool is_among(const std::vector<Zelt::Shape>& pieces, const Zelt::Shape& shape) {
    return std::ranges::any_of(pieces, [&](const Zelt::Shape& piece) { return Zelt::same(piece, shape); });
}

bool RM_piece_follower::Family::has_changed() const {
    return !std::ranges::is_permutation(former, present, Zelt::same, &Zelt::Element::shape, &Zelt::Element::shape);
}
// As when somebody first referred to one of them, but for at most one, which then has all the rest.
bool RM_piece_follower::Family::is_there_again() const {
    Zelt::Shape asked;  // most have the same
    return std::ranges::any_of(needed, [&](const RM_entity* piece) {
        const Zelt::Shape& before = piece->GetBefore().others;
        if (!before || (asked && Zelt::same(asked, before))) return false;
        asked = before;
        return std::ranges::count_if(*Zelt::find_unchanged(Zelt::members(before), shapes_of(present)),
                                     &Zelt::Places::empty) <= 1;
    });
}
// While each piece has an object, and all keep their names, these decide, unless places do so beyond doubt.
bool RM_piece_follower::Family::is_told_by_names() const {
    return std::ranges::is_permutation(former, present, {}, &Zelt::Element::id, &Zelt::Element::id) &&
           (!has_changed() || (std::ranges::all_of(needed, &RM_entity::IsListed) && !is_there_again()));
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
        if (!do_names_tell || (family.has_whole && std::ranges::any_of(family.needed, is_new) && family.has_changed()))
            family.all = *Zelt::group(former);
        for (RM_entity* piece : family.needed) {
            if (!do_names_tell)
                all.push_back(follow_place(piece, family));
            else if (!piece->IsListed() || (family.all && is_new(piece)))
                all.push_back(follow_name(piece, family));
        }
    }
    std::ranges::stable_sort(all, {}, [](const Followed& followed) { return std::round(1e6 * followed.way); });
    return all;
}

// What somebody refers to is remembered as it was before anything changed.
static RM_piece_before_s remember(const RM_entity* piece, const Zelt::Shape& all) {
    const bool is_known = piece->GetBefore().itself || !all || piece->IsAsleep();
    return is_known ? piece->GetBefore() : RM_piece_before_s{piece->GetShape(), all};
}

RM_piece_follower::Followed RM_piece_follower::follow_name(RM_entity* piece, const Family& family) {
    Followed followed{piece, remember(piece, family.all)};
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

const RM_piece_follower::Region& RM_piece_follower::ask_region(const Zelt::Shape& all, Family& family) {
    const auto known =
        std::ranges::find_if(family.regions, [&](const Region& one) { return Zelt::same(one.all, all); });
    if (known != family.regions.end()) return *known;
    Region region{all, Zelt::members(all), {}};
    region.now = *Zelt::find_shared(region.pieces, shapes_of(family.present));
    region.now.places.resize(region.pieces.size());  // the kernel may have failed
    return family.regions.emplace_back(std::move(region));
}

// While nothing moves it has what lies where it was, or where it was before it was joined with others: so it doesn't
// matter in which order cuts come and go. False where that doesn't tell.
bool RM_piece_follower::follow_region(const RM_entity* piece, Family& family, Followed& followed) {
    RM_piece_before_s& before = followed.before;
    Zelt::Shape apart = std::exchange(before.apart, nullptr), beside = std::exchange(before.beside, nullptr);
    const Time& first = ask_time(before, family);
    const std::vector<Zelt::Shape> itself = Zelt::members(before.itself);
    bool is_itself_again = true;
    for (std::size_t i = 0; i < first.pieces.size(); ++i)
        is_itself_again &= !first.unchanged[i].empty() || !is_among(itself, first.pieces[i]);
    if (is_itself_again) return false;
    const bool is_lost_in_another = !apart && piece->StandsIn() && Zelt::members(piece->GetShape()).size() == 1;
    if (is_lost_in_another || (!apart && piece->IsAsleep())) return false;  // by a cut that has moved

    if (apart && !ask_region(beside, family).now.is_told) {
        // As many cuts as then, but elsewhere, have been moved while they were away. If not, those may come back.
        const bool have_cuts_moved = Zelt::members(beside).size() == family.present.size();
        if (have_cuts_moved) before.apart = apart, before.beside = beside;
        if (have_cuts_moved) return false;
        if (piece->IsListed()) apart = nullptr;  // it has been by itself since
    }
    const Zelt::Shape own = apart ? apart : piece->GetShape();
    const Region& region = ask_region(apart ? beside : family.all, family);
    if (!apart && !region.now.is_told) return false;
    const std::vector<Zelt::Shape> pieces = Zelt::members(own);
    std::set<std::size_t> its, others;
    for (std::size_t i = 0; i < region.pieces.size(); ++i)
        (is_among(pieces, region.pieces[i]) ? its : others)
            .insert(region.now.places[i].begin(), region.now.places[i].end());
    if (its.empty()) return false;

    const bool is_joined = std::ranges::any_of(its, [&](std::size_t place) { return others.contains(place); });
    if (is_joined) before.apart = own, before.beside = region.all;
    for (const std::size_t place : its) followed.now.push_back(family.numbers[place]);
    const std::string& id = family.present[*its.begin()].id;
    followed.is_one = its.size() == 1 && !is_joined && Zelt::whole(id) != id;
    return true;
}

// It is what it was when it was first referred to, whatever has happened in between.
RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, Family& family) {
    Followed followed{piece, remember(piece, family.all)};
    if (follow_region(piece, family, followed)) return followed;
    Time& then = ask_time(followed.before, family);
    if (then.now.empty()) find_successors(then, family);
    const std::vector<Zelt::Shape> own = Zelt::members(followed.before.itself);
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

RM_piece_follower::Time& RM_piece_follower::ask_time(const RM_piece_before_s& before, Family& family) {
    const auto known =
        std::ranges::find_if(family.times, [&](const Time& time) { return Zelt::same(time.all, before.others); });
    if (known != family.times.end()) return *known;
    Time time{before.others, Zelt::members(before.others), {}};
    for (const Zelt::Shape& own : Zelt::members(before.itself))  // parts from before have only the others there
        if (!is_among(time.pieces, own)) time.pieces.push_back(own);
    time.unchanged = *Zelt::find_unchanged(time.pieces, shapes_of(family.present));
    time.unchanged.resize(time.pieces.size());  // the kernel may have failed
    return family.times.emplace_back(std::move(time));
}

void RM_piece_follower::find_successors(Time& time, const Family& family) {
    std::vector<Zelt::Kept> kept(time.pieces.size());
    for (const RM_entity* piece : family.needed) {
        const RM_piece_before_s& its = piece->GetBefore();
        if (!its.itself || !Zelt::same(its.others, time.all)) continue;
        const Zelt::Shape first = Zelt::members(its.itself).front();
        const auto itself =
            std::ranges::find_if(time.pieces, [&](const Zelt::Shape& one) { return Zelt::same(one, first); });
        if (itself != time.pieces.end()) kept[itself - time.pieces.begin()] = ask_kept(piece, family);
    }
    time.now = *Zelt::follow_pieces(time.pieces, shapes_of(family.present), kept);
}
