#include "application/console/object_names.h"

static auto& kinds() {
    static auto& kinds = *new std::vector<std::function<void(UI_names<tag_t>&, const std::string&)>>;
    return kinds;
}
ObjectNames::ObjectNames(std::function<void(UI_names<tag_t>&)> add)
    : ObjectNames([add](UI_names<tag_t>& names, const std::string&) { add(names); }) {}
ObjectNames::ObjectNames(std::function<void(UI_names<tag_t>&, const std::string&)> add) {
    kinds().push_back(std::move(add));
}

UI_names<tag_t> name_objects(const std::string& said) {
    UI_names<tag_t> names("object", "\"objects\" lists them.");
    for (const auto& add : kinds()) add(names, said);
    return names;
}

std::vector<tag_t> find_objects(const UI_words& words) {
    std::vector<tag_t> objects;
    if (words.empty()) return objects;
    const UI_names<tag_t> names = name_objects(words.all());
    for (std::size_t from = 0; from < words.words().size();) {
        const auto [object, length] = names.take(words, from);
        objects.push_back(object);
        from += length;
    }
    return objects;
}

std::vector<std::string> offer_objects(const UI_dialogs&) { return name_objects().all(); }

std::string list_names(const std::vector<tag_t>& objects) {
    std::vector<std::string> names;
    for (const tag_t object : objects) names.push_back(OM_ask_user_name(object));
    return UI_list(names);
}
