#include "featureops/missed.h"

#include <algorithm>

using QDS::Zelt::Body, QDS::Zelt::Element;

QDS::Listeners<std::function<void(tag_t)>>& MODL_when_missed() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}

std::set<int> MODL_find_missed(const Body& body, const std::set<int>& features) {
    std::set<int> missed = features;
    const auto maker_of = [&](int face) { return std::stoi(body.faces[face].id); };
    const auto is_missed = [&](int face) { return missed.contains(maker_of(face)); };
    for (std::size_t before = 0; before != missed.size();) {
        before = missed.size();
        for (const Element& edge : body.edges)
            if (!std::ranges::all_of(edge.next, is_missed))
                for (const int face : edge.next) missed.erase(maker_of(face));
    }
    return missed;
}
