#include "featureops/missed.h"

#include <algorithm>

#include "modelstore/update.h"

using QDS::Zelt::Body, QDS::Zelt::Element;

QDS::Listeners<std::function<void(tag_t)>>& MODL_when_missed() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}

static auto& missed = *new std::set<tag_t>;  // as the running update has them so far

static void* tell_missed(int, void*, void*) {
    for (const tag_t feature : std::exchange(missed, {}))
        if (TAG_ask_pointer_of_tag(feature)) MODL_when_missed().tell(feature);
    return nullptr;
}

void MODL_note_missed(tag_t feature, bool misses) {
    [[maybe_unused]] static const auto* told = UPDATE_add_apply_events_end_cb(tell_missed, nullptr);
    if (!misses)
        missed.erase(feature);
    else
        missed.insert(feature);
    if (!UPDATE_is_update_in_progress()) tell_missed(0, nullptr, nullptr);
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
