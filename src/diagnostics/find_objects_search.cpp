#include <algorithm>
#include <charconv>
#include <unordered_map>

#include "corebase/text.h"
#include "modelstore/part_objects.h"
#include "src/diagnostics/find_objects.h"
#include "src/menus/part_list.h"

using namespace QDS;
using namespace QDS::FindObjects;

std::string FindObjects::cut_name(std::string name) {
    constexpr std::size_t most_bytes = 400;
    if (name.size() > most_bytes) name = STR_cut(name, most_bytes);
    return name;
}

// ---- Locations ----
std::vector<Location> FindObjects::ask_locations() {
    MENU_part_list_s parts{.names = {}, .tags = PART_ask_parts()};
    for (const tag_t part : parts.tags) {
        const std::string name = OM_ask_user_name(part);
        parts.names.push_back(name.empty() ? PART_ask_filename_of_part(part) : name);
    }
    const std::vector<std::string> labels = MENU__label_entries(parts);
    std::vector<Location> locations{{NULL_TAG, "Entire Session"}};
    for (std::size_t i = 0; i < labels.size(); ++i) locations.push_back({parts.tags[i], labels[i]});
    const auto order = [](const Location& location) {
        return std::pair(location.name.find(".prt ") == std::string::npos, location.name);
    };
    std::ranges::sort(locations.begin() + 1, locations.end(), {}, order);
    return locations;
}

// ---- Objects ----
static Found name_object(const OM::Object& object) {
    constexpr int hexadecimal = 16;
    char address[sizeof(void*) * 2];
    char* const end =
        std::to_chars(address, std::end(address), reinterpret_cast<std::uintptr_t>(&object), hexadecimal).ptr;
    std::string name = "&0x";
    name.append(address, end).append(" - ").append(object.om_class().name);
    if (const std::string own = OM_ask_debug_object_name(object); !own.empty())
        name.append(" - \"").append(own).append("\"");
    return {object.tag(), cut_name(std::move(name))};
}

// By class and name, and only then by address. The names stay where they are meanwhile, since there may be millions.
static void sort_by_name(std::vector<Found>& objects) {
    struct Place {
        std::string_view key;
        Found* found;
    };
    std::vector<Place> places;
    places.reserve(objects.size());
    for (Found& found : objects) places.push_back({std::string_view(found.name).substr(found.name.find('-')), &found});
    std::ranges::sort(places, [](const Place& one, const Place& other) {
        const int order = one.key.compare(other.key);
        return order ? order < 0 : one.found->name < other.found->name;
    });
    std::vector<Found> sorted;
    sorted.reserve(objects.size());
    for (const Place& place : places) sorted.push_back(std::move(*place.found));
    objects = std::move(sorted);
}

void UI_DEBUG_find_object_data_s::search() {
    std::unordered_map<const OM::ClassInfo*, bool> suits{{of_class, true}};
    const auto suits_class = [&](const OM::ClassInfo& info) {
        const auto known = suits.find(&info);
        if (known != suits.end()) return known->second;
        return suits[&info] = !exactly && IsSubClass(info, *of_class);
    };
    const auto meets = [](OM::Object* object) {
        return [object](const AttributeEntry& entry) { return entry.is_met_by(object); };
    };
    std::vector<AttributeEntry> wanted;
    std::ranges::copy_if(attributes, std::back_inserter(wanted), [](auto& entry) { return !entry.criteria.empty(); });

    objects.clear();
    const auto look_at = [&](OM::Object* object) {
        if (suits_class(object->om_class()) && std::ranges::all_of(wanted, meets(object)))
            objects.push_back(name_object(*object));
    };
    if (location == 0) {
        OM_object_walk walk;
        while (OM::Object* object = walk.next()) look_at(object);
    } else {
        PART_for_all_objects(locations.at(location).part, look_at);
    }
    sort_by_name(objects);
}
