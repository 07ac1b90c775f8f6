#include "featureops/missed.h"

#include <algorithm>
#include <map>

#include "featureops/modl.h"
#include "featureops/type_rules.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update_outcome.h"
#include "zelt/topology.h"

using QDS::Zelt::Body, QDS::Zelt::Element, QDS::Zelt::Merging;

using Listeners = QDS::Listeners<std::function<void(tag_t)>>;

Listeners& MODL_when_missed() {
    static auto& listeners = *new Listeners;
    return listeners;
}

Listeners& MODL_when_cut_apart() {
    static auto& listeners = *new Listeners;
    return listeners;
}

Listeners& MODL_when_closed() {
    static auto& listeners = *new Listeners;
    return listeners;
}

Listeners& MODL_when_target_lost() {
    static auto& listeners = *new Listeners;
    return listeners;
}

static void note(tag_t feature, bool holds, std::string_view matter, Listeners& listeners) {
    if (!holds) return UPDATE_withdraw_outcome(feature, matter);
    const auto tell = [feature, &listeners] {
        if (TAG_ask_pointer_of_tag(feature)) listeners.tell(feature);
    };
    UPDATE_tell_outcome(feature, tell, matter);
}

void MODL_note_missed(tag_t feature, bool misses) { note(feature, misses, "misses its body", MODL_when_missed()); }

void MODL_note_lost_target(tag_t feature, bool lacks_target) {
    note(feature, lacks_target, "lacks what it is measured from", MODL_when_target_lost());
}

static int count_solids_of(tag_t tag) {  // 0 while it has no body
    auto* feature = TAG_ask<MODL_feature>(tag);
    const QDS::RM_entity* body = feature ? feature->GetBody() : nullptr;
    return body ? *QDS::Zelt::count_solids(body->GetShape()) : 0;
}

void MODL_note_cut_apart(tag_t feature, bool cuts_apart) {
    constexpr std::string_view matter = "cuts its body apart";
    if (!cuts_apart) return UPDATE_withdraw_outcome(feature, matter);
    const auto tell = [feature, known = count_solids_of(feature)] {
        if (known && count_solids_of(feature) > known) MODL_when_cut_apart().tell(feature);
    };
    UPDATE_tell_outcome(feature, tell, matter);
}

// Only bores count: a hollow that was imported or subtracted is meant.
static std::set<tag_t> ask_closed_bores(tag_t first) {
    auto* feature = TAG_ask<MODL_feature>(first);
    const QDS::RM_entity* body = feature ? feature->GetBody() : nullptr;
    if (!body) return {};
    const std::vector<QDS::RM_entity*> pieces = RM_ask_entities_of_body(body->tag());
    std::vector<QDS::Zelt::Shape> shapes;
    for (const QDS::RM_entity* piece : pieces) shapes.push_back(piece->GetShape());
    const std::vector<int> closed = *QDS::Zelt::faces_in_hollows(body->GetShape(), shapes);
    std::set<tag_t> bores;
    for (const int number : closed)
        for (PART_member* maker : RM_ask_makers(pieces[number]))
            if (const auto* bore = dynamic_cast<MODL_feature*>(maker); bore && MODL_ask_rules(bore).cuts)
                bores.insert(bore->tag());
    return bores;
}

void MODL_note_hollows(tag_t feature) {
    const auto tell = [feature, known = ask_closed_bores(feature)] {
        for (const tag_t bore : ask_closed_bores(feature))
            if (!known.contains(bore)) MODL_when_closed().tell(bore);
    };
    UPDATE_tell_outcome(feature, tell, "has hollows");
}

std::set<int> MODL_find_missed(const Body& body, const Merging& merging, const std::set<int>& features, bool cuts) {
    std::set<int> missed = features;
    const auto maker_of = [&](int face) { return std::stoi(body.faces[face].id); };
    const auto is_missed = [&](int face) { return missed.contains(maker_of(face)); };
    for (std::size_t before = 0; before != missed.size();) {
        before = missed.size();
        for (const Element& edge : body.edges)
            if (cuts || !std::ranges::all_of(edge.next, is_missed))
                for (const int face : edge.next) missed.erase(maker_of(face));
    }
    // One whose faces have all gone into others has changed the body all the same.
    const auto has_no_face = [&](int feature) {
        return std::ranges::none_of(body.faces, [&](const Element& face) { return std::stoi(face.id) == feature; });
    };
    for (const std::string& face : merging.gone)
        if (const int feature = std::stoi(face); missed.contains(feature) && has_no_face(feature))
            missed.erase(feature);
    return missed;
}

std::set<int> MODL_find_cutting_apart(const Body& before, const Merging& merging, const std::set<int>& features) {
    if (std::ssize(merging.solids) <= *QDS::Zelt::count_solids(before.shape)) return {};
    std::map<int, int> counts;  // of the pieces, by the features that have left faces there
    for (const std::set<std::string>& faces : merging.solids) {
        std::set<int> makers;
        for (const std::string& face : faces) makers.insert(std::stoi(face));
        for (const int maker : makers) ++counts[maker];
    }
    std::set<int> cutting;
    for (const int feature : features)
        if (counts[feature] > 1) cutting.insert(feature);
    return cutting;
}
