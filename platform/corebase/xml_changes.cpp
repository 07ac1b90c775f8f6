#include "corebase/xml_changes.h"

#include <array>
#include <map>
#include <pugixml.hpp>
#include <tuple>
#include <vector>

#include "corebase/free_number.h"

static pugi::xml_node at(const XERCES_DOM_node* node) { return pugi::xml_node(const_cast<XERCES_DOM_node*>(node)); }

namespace {
using Key = std::tuple<std::string, std::string, int>;  // name, id, and the place among those that share both
struct Children {
    explicit Children(pugi::xml_node parent) {
        std::map<std::pair<std::string, std::string>, int> counts;
        for (const pugi::xml_node child : parent.children()) {
            if (child.type() == pugi::node_comment || child.type() == pugi::node_pi) continue;
            const std::string name = child.name(), id = child.attribute("id").value();
            order.emplace_back(name, id, counts[{name, id}]++);
            nodes[order.back()] = child;
        }
    }
    pugi::xml_node find(const Key& key) const {
        const auto found = nodes.find(key);
        return found == nodes.end() ? pugi::xml_node() : found->second;
    }
    std::vector<Key> order;
    std::map<Key, pugi::xml_node> nodes;
};
}  // namespace

static bool are_equal(pugi::xml_node a, pugi::xml_node b) {
    return pvtbl_qdxml::write_text(a.internal_object()) == pvtbl_qdxml::write_text(b.internal_object());
}

static void carry_values(pugi::xml_node before, pugi::xml_node after, pugi::xml_node present) {
    if (std::string_view(before.value()) != after.value()) present.set_value(after.value());
    for (const pugi::xml_attribute wanted : after.attributes()) {
        const pugi::xml_attribute former = before.attribute(wanted.name());
        if (former && std::string_view(former.value()) == wanted.value()) continue;
        pugi::xml_attribute attribute = present.attribute(wanted.name());
        if (!attribute) attribute = present.append_attribute(wanted.name());
        attribute.set_value(wanted.value());
    }
    for (const pugi::xml_attribute former : before.attributes())
        if (!after.attribute(former.name())) present.remove_attribute(former.name());
}

static std::string find_free_id(const std::string& id, pugi::xml_node after, pugi::xml_node present) {
    const std::string stem = id.substr(0, id.find_last_not_of("0123456789") + 1);
    return stem + std::to_string(QDS::find_free_number(1, [&](int number) {
               const std::string one = stem + std::to_string(number);
               const auto has_it = [&](pugi::xml_node child) { return one == child.attribute("id").value(); };
               return after.find_child(has_it) || present.find_child(has_it);
           }));
}

void pvtbl_qdxml::carry_changes(const XERCES_DOM_node* given_before, const XERCES_DOM_node* given_after,
                                XERCES_DOM_node* given_present) {
    std::vector<std::array<pugi::xml_node, 3>> open{{at(given_before), at(given_after), at(given_present)}};
    while (!open.empty()) {  // files from outside may be nested deeply: no recursion
        auto [before, after, present] = open.back();
        open.pop_back();
        carry_values(before, after, present);
        const Children former(before), wanted(after), others(present);
        for (const Key& key : wanted.order) {
            const auto& [name, id, place] = key;
            const pugi::xml_node child = wanted.find(key), seen = former.find(key), there = others.find(key);
            const bool is_one_value = seen || (id.empty() && place == 0);  // also where each has added it
            if (there && is_one_value)
                open.push_back({seen, child, there});
            else if (there && !id.empty())
                present.append_copy(child).attribute("id").set_value(find_free_id(id, after, present).c_str());
            else if (!seen || !are_equal(seen, child))
                present.append_copy(child);
        }
        for (const Key& key : former.order)
            if (const pugi::xml_node there = others.find(key);
                there && !wanted.find(key) && are_equal(there, former.find(key)))
                present.remove_child(there);
    }
}
