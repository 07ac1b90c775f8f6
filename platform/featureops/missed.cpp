#include "featureops/missed.h"

#include <algorithm>

#include "modelstore/update_outcome.h"

using QDS::Zelt::Body, QDS::Zelt::Element;

QDS::Listeners<std::function<void(tag_t)>>& MODL_when_missed() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}

void MODL_note_missed(tag_t feature, bool misses) {
    constexpr std::string_view matter = "misses its body";
    if (!misses) return UPDATE_withdraw_outcome(feature, matter);
    const auto tell = [feature] {
        if (TAG_ask_pointer_of_tag(feature)) MODL_when_missed().tell(feature);
    };
    UPDATE_tell_outcome(feature, tell, matter);
}

std::set<int> MODL_find_missed(const Body& body, const std::vector<std::string>& merged_faces,
                               const std::set<int>& features) {
    std::set<int> missed = features;
    const auto maker_of = [&](int face) { return std::stoi(body.faces[face].id); };
    const auto is_missed = [&](int face) { return missed.contains(maker_of(face)); };
    for (std::size_t before = 0; before != missed.size();) {
        before = missed.size();
        for (const Element& edge : body.edges)
            if (!std::ranges::all_of(edge.next, is_missed))
                for (const int face : edge.next) missed.erase(maker_of(face));
    }
    // What others have taken in whole has changed the body all the same.
    const auto has_no_face = [&](int feature) {
        return std::ranges::none_of(body.faces, [&](const Element& face) { return std::stoi(face.id) == feature; });
    };
    for (const std::string& face : merged_faces)
        if (const int feature = std::stoi(face); missed.contains(feature) && has_no_face(feature))
            missed.erase(feature);
    return missed;
}
