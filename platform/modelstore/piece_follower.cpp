#include "modelstore/piece_follower.h"

#include <algorithm>

#include "zelt/lineage.h"

using namespace QDS;

static const OM::Class<RM_piece, RM_entity> piece_class{"QDS::RM_piece", "QDS::RM", 5};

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
static std::vector<Zelt::Element> without_names(const Zelt::Shape& group) {
    std::vector<Zelt::Element> pieces;
    for (const Zelt::Shape& piece : Zelt::members(group)) pieces.push_back({"", piece, {}});
    return pieces;
}
static std::size_t count_pieces(const RM_piece_before_s& before) {
    return before.itself ? Zelt::members(before.itself).size() + Zelt::members(before.others).size() : 0;
}
static std::uint64_t number_of(const std::vector<Zelt::Element>& pieces) {  // the same in every session and any order
    std::uint64_t sum = 0;
    for (const Zelt::Element& piece : pieces) {
        std::uint64_t number = 0xcbf29ce484222325;
        for (const unsigned char letter : piece.id) number = (number ^ letter) * 0x100000001b3;
        sum += number;
    }
    return sum;
}

RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, const Family& family) {
    const RM_piece_before_s& before = piece->GetBefore();
    Followed followed{piece};
    followed.before = before;
    std::vector<Zelt::Element> own, others;
    const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
    for (const Zelt::Element& former : family.former) (is_among(pieces, former.shape) ? own : others).push_back(former);
    if (!own.empty()) {
        RM_piece::Then then{{}, piece->IsListed() || !before.itself};
        for (const Zelt::Element& one : own) then.ids.push_back(one.id);
        followed.left.emplace(number_of(family.former), std::move(then));
    }
    if (!piece->IsListed() && before.itself) {
        own = without_names(before.itself), others = without_names(before.others);
        if (own.size() == 1) own.front().id = piece->GetId();
    }
    if (count_pieces(before) < own.size() + others.size()) followed.before = {group_of(own), group_of(others)};

    const bool are_all = find_again(followed, own, others, family);
    followed.is_one = are_all && followed.now.size() == 1;
    // Where there were more pieces, these tell best what it is when they are back.
    if (are_all && count_pieces(followed.before) <= family.present.size()) followed.before = {};
    return followed;
}

// Answers whether what it finds is all of it and nothing else. When all pieces of a time are back, it is what it was.
bool RM_piece_follower::find_again(Followed& followed, const std::vector<Zelt::Element>& own,
                                   const std::vector<Zelt::Element>& others, const Family& family) {
    static const RM_piece::History none;
    const auto* piece = dynamic_cast<const RM_piece*>(followed.piece);
    const RM_piece::History& history = piece ? piece->GetHistory() : none;
    if (const auto then = history.find(number_of(family.present)); then != history.end()) {
        for (std::size_t i = 0; i < family.present.size(); ++i)
            if (std::ranges::count(then->second.ids, family.present[i].id)) followed.now.push_back(family.numbers[i]);
        return then->second.are_all;
    }
    const auto remains = Zelt::find_remains(own, others, family.present);
    if (!remains || remains->pieces.empty()) return false;
    for (const std::size_t place : remains->pieces) followed.now.push_back(family.numbers[place]);
    const std::string& id = family.present[remains->pieces.front()].id;
    return remains->are_all && Zelt::whole(id) != id;  // a piece never becomes the whole
}
