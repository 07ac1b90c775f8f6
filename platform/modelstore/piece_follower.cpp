#include "modelstore/piece_follower.h"

#include <algorithm>
#include <span>

#include "modelstore/solid_pieces.h"
#include "zelt/lineage.h"

using namespace QDS;

static const OM::Class<RM_piece, RM_entity> piece_class{"QDS::RM_piece", "QDS::RM", 5};

bool RM_is_needed(const RM_entity* entity) {
    const auto is_member = [](const OM::Referrer& user) { return dynamic_cast<PART_member*>(user.object); };
    return entity->IsCustomized() || std::ranges::any_of(entity->referrers(), is_member);
}

// ---- States ----
static std::uint64_t number_of(std::string_view id) {  // the same in every session
    std::uint64_t number = 0xcbf29ce484222325;
    for (const unsigned char letter : id) number = (number ^ letter) * 0x100000001b3;
    return number;
}
static unsigned youngest_in(std::string_view id) {  // the feature 9 of "3:top/9:wall"
    unsigned youngest = 0, number = 0;
    for (const char letter : Zelt::whole(id)) {
        if (letter == ':') youngest = std::max(youngest, number);
        number = letter >= '0' && letter <= '9' ? 10 * number + letter - '0' : 0;
    }
    return youngest;
}
// Names alone don't say which cut a piece ends at. What was there before it comes and goes as it is moved about.
static std::uint64_t number_of(std::string_view id, const std::vector<std::string_view>& edges_around) {
    const unsigned youngest = youngest_in(id);
    std::uint64_t around = 1;
    for (const std::string_view edge : edges_around)
        if (youngest_in(edge) > youngest) around += number_of(edge);
    return number_of(id) * around;
}
static std::uint64_t number_of(const RM_entity* piece) {
    std::vector<std::string_view> around;
    const bool is_face = piece->GetSubtype() == RM_face;
    for (const tag_t face : is_face ? std::vector{piece->tag()} : ES_ask_faces_of_edge(piece->tag()))
        for (const tag_t edge : ES_ask_edges_of_face(face))
            if (const auto* object = TAG_ask<RM_entity>(edge)) around.push_back(object->GetId());  // else just deleted
    return number_of(piece->GetId(), around);
}
static std::uint64_t number_of(const Zelt::Body& body, const Zelt::Element& piece, bool is_face) {
    std::vector<std::string_view> around;
    const auto add = [&](const Zelt::Element& face) {
        for (const int edge : face.next) around.push_back(body.edges[edge].id);
    };
    if (is_face) add(piece);
    if (!is_face)
        for (const int face : piece.next) add(body.faces[face]);
    return number_of(piece.id, around);
}

// ---- Following ----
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
        if (family == m_families.end()) continue;
        family->second.former.push_back({object->GetId(), object->GetShape(), {}});
        family->second.former_objects.push_back(object);
    }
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
            family.places.push_back({&body, &element, elements == &body.faces});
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
        if (!has_same_names)
            for (const RM_entity* former : family.former_objects) family.former_state += number_of(former);
        if (!has_same_names || std::ranges::any_of(pieces, &RM_entity::IsAsleep))
            for (const auto& [body, element, is_face] : family.places)
                family.present_state += number_of(*body, *element, is_face);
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

static RM_piece_follower::Followed begin_with(RM_entity* piece) {
    RM_piece_follower::Followed followed{piece};
    followed.before = piece->GetBefore();
    if (const auto* own = dynamic_cast<const RM_piece*>(piece)) followed.names_before = own->GetNamesBefore();
    return followed;
}

// While the pieces of a face keep their names, these decide.
RM_piece_follower::Followed RM_piece_follower::follow_name(RM_entity* piece, const Family& family) {
    Followed followed = begin_with(piece);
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
static std::vector<Zelt::Element> pieces_in(const Zelt::Shape& group, std::span<const std::string> names) {
    std::vector<Zelt::Element> pieces;
    for (const Zelt::Shape& piece : Zelt::members(group))
        pieces.push_back({pieces.size() < names.size() ? names[pieces.size()] : "", piece, {}});
    return pieces;
}
static std::size_t count_pieces(const RM_piece_before_s& before) {
    return before.itself ? Zelt::members(before.itself).size() + Zelt::members(before.others).size() : 0;
}
RM_piece_follower::Followed RM_piece_follower::follow_place(RM_entity* piece, const Family& family) {
    const RM_piece_before_s& before = piece->GetBefore();
    Followed followed = begin_with(piece);
    std::vector<Zelt::Element> own, others;
    const std::vector<Zelt::Shape> pieces = Zelt::members(piece->GetShape());
    for (const Zelt::Element& former : family.former) (is_among(pieces, former.shape) ? own : others).push_back(former);
    if (!own.empty()) {
        RM_piece::Then then{{}, piece->IsListed() || !before.itself};
        for (const Zelt::Element& one : own) then.ids.push_back(one.id);
        followed.left.emplace(family.former_state, std::move(then));
    }
    if (!piece->IsListed() && before.itself) {
        const std::span<const std::string> names = followed.names_before;
        own = pieces_in(before.itself, names);
        others = pieces_in(before.others, names.subspan(std::min(own.size(), names.size())));
        if (own.size() == 1) own.front().id = piece->GetId();
    }
    if (count_pieces(before) < own.size() + others.size()) {
        followed.before = {group_of(own), group_of(others)};
        followed.names_before.clear();
        for (const auto* all : {&own, &others})
            for (const Zelt::Element& one : *all) followed.names_before.push_back(one.id);
    }

    const bool are_all = find_again(followed, own, others, family);
    followed.is_one = are_all && followed.now.size() == 1;
    // Where there were more pieces, these tell best what it is when they are back.
    if (are_all && count_pieces(followed.before) <= family.present.size())
        followed.before = {}, followed.names_before = {};
    return followed;
}

// Answers whether what it finds is all of it and nothing else. When all pieces of a time are back, it is what it was.
bool RM_piece_follower::find_again(Followed& followed, const std::vector<Zelt::Element>& own,
                                   const std::vector<Zelt::Element>& others, const Family& family) {
    static const RM_piece::History none;
    const auto* piece = dynamic_cast<const RM_piece*>(followed.piece);
    const RM_piece::History& history = piece ? piece->GetHistory() : none;
    if (const auto then = history.find(family.present_state); then != history.end()) {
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
