#include "modelstore/piece_follower.h"

#include <algorithm>

#include "zelt/lineage.h"

using namespace QDS;

bool RM_is_needed(const RM_entity* entity) {
    const auto is_member = [](const OM::Referrer& user) { return dynamic_cast<PART_member*>(user.object); };
    return entity->IsCustomized() || std::ranges::any_of(entity->referrers(), is_member);
}

RM_piece_follower::RM_piece_follower(const std::vector<RM_entity*>& objects) {
    for (RM_entity* object : objects) {
        const bool is_known = !object->IsAsleep() || object->GetBefore().itself;
        if (object->IsPiece() && is_known && RM_is_needed(object))
            m_families[Zelt::whole(object->GetId())].needed.push_back(object);
    }
    if (m_families.empty()) return;
    for (const RM_entity* object : objects) {
        if (!object->GetWhole() || !object->IsListed()) continue;
        const auto family = m_families.find(Zelt::whole(object->GetId()));
        if (family != m_families.end()) family->second.former.push_back({object->GetId(), object->GetShape(), {}});
    }
}

void RM_piece_follower::add(const std::string& id, const Zelt::Shape& shape, std::size_t number) {
    if (m_families.empty()) return;
    const auto family = m_families.find(Zelt::whole(id));
    if (family == m_families.end()) return;
    family->second.present.push_back({id, shape, {}});
    family->second.numbers.push_back(number);
}

std::vector<RM_piece_follower::Followed> RM_piece_follower::follow() const {
    std::vector<Followed> all;
    for (const auto& [name, family] : m_families) {
        std::vector<RM_entity*> pieces = family.needed;
        std::ranges::stable_sort(pieces, std::greater(),
                                 [](const RM_entity* piece) { return Zelt::members(piece->GetShape()).size(); });
        const bool has_same_names =
            std::ranges::is_permutation(family.former, family.present, {}, &Zelt::Element::id, &Zelt::Element::id);
        for (RM_entity* piece : pieces) {
            if (!has_same_names || piece->IsAsleep())
                all.push_back(follow_place(piece, family));
            else if (!piece->IsListed())
                all.push_back(follow_name(piece, family));
        }
    }
    return all;
}

static bool is_among(const std::vector<Zelt::Shape>& pieces, const Zelt::Shape& shape) {
    return std::ranges::any_of(pieces, [&](const Zelt::Shape& piece) { return Zelt::same(piece, shape); });
}

// While the pieces of a face keep their names, these decide.
RM_piece_follower::Followed RM_piece_follower::follow_name(RM_entity* piece, const Family& family) {
    Followed followed{piece};
    followed.before = piece->GetBefore();
    const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
    for (const Zelt::Element& former : family.former) {
        if (!is_among(pieces, former.shape)) continue;
        const auto now = std::ranges::find(family.present, former.id, &Zelt::Element::id);
        followed.now.push_back(family.numbers[now - family.present.begin()]);
    }
    return followed;
}

static Zelt::Shape group_of(const std::vector<Zelt::Element>& pieces) {
    std::vector<Zelt::Shape> shapes;
    for (const Zelt::Element& piece : pieces) shapes.push_back(piece.shape);
    return *Zelt::group(shapes);
}
static std::size_t count_pieces(const RM_piece_before_s& before) {
    return before.itself ? Zelt::members(before.itself).size() + Zelt::members(before.others).size() : 0;
}

RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, const Family& family) {
    std::vector<Zelt::Element> own, others;
    const RM_piece_before_s& before = piece->GetBefore();
    if (!piece->IsListed() && before.itself) {
        const std::vector<Zelt::Shape> pieces = Zelt::members(before.itself);
        for (const Zelt::Shape& one : pieces) own.push_back({pieces.size() == 1 ? piece->GetId() : "", one, {}});
        for (const Zelt::Shape& other : Zelt::members(before.others)) others.push_back({"", other, {}});
    } else {
        const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
        for (const Zelt::Element& former : family.former)
            (is_among(pieces, former.shape) ? own : others).push_back(former);
    }

    Followed followed{piece};
    followed.before = before;
    if (count_pieces(before) < own.size() + others.size()) followed.before = {group_of(own), group_of(others)};
    const auto remains = Zelt::find_remains(own, others, family.present);
    if (!remains || remains->pieces.empty()) return followed;
    for (const std::size_t place : remains->pieces) followed.now.push_back(family.numbers[place]);
    const std::string& id = family.present[remains->pieces.front()].id;
    const bool is_all = remains->are_all && Zelt::whole(id) != id;  // a piece never becomes the whole
    followed.is_one = is_all && followed.now.size() == 1;
    // Where there were more pieces, these tell best what it is when they are back.
    if (is_all && count_pieces(followed.before) <= family.present.size()) followed.before = {};
    return followed;
}
