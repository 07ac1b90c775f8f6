#include "application/console/object_names.h"

#include "modelstore/part.h"

static auto& kinds() {
    static auto& kinds = *new std::vector<std::function<void(UI_names<tag_t>&)>>;
    return kinds;
}
ObjectNames::ObjectNames(std::function<void(UI_names<tag_t>&)> add) { kinds().push_back(std::move(add)); }

UI_names<tag_t> name_objects() {
    UI_names<tag_t> names("object", "\"objects\" lists them.");
    for (const auto& add : kinds()) add(names);
    return names;
}

static std::vector<std::uint64_t> ask_state() {
    std::vector<std::uint64_t> state{CONTEXT_ask_root_part(), CONTEXT_ask_work_part(), CONTEXT_ask_work_occ()};
    for (const tag_t part : PART_ask_parts())
        state.insert(state.end(), {part, TAG_ask<PART_part>(part)->GetRevision()});
    return state;
}
static const UI_names<tag_t>& ask_index(bool anew = false) {
    static auto& index = *new UI_names<tag_t>("");
    static std::vector<std::uint64_t> state;
    if (anew || state != ask_state()) {
        index = name_objects();
        state = ask_state();
    }
    return index;
}

std::optional<UI_names<tag_t>::Found> match_object(const UI_words& words, std::size_t from) {
    const auto found = ask_index().match(words, from);
    return found && TAG_ask_pointer_of_tag(found->thing) ? found : std::nullopt;
}
UI_names<tag_t>::Found take_object(const UI_words& words, std::size_t from) {
    const auto found = match_object(words, from);
    return found ? *found : ask_index(true).take(words, from);  // some objects come and go without modifying a part
}

std::vector<tag_t> find_objects(const UI_words& words) {
    std::vector<tag_t> objects;
    for (std::size_t from = 0; from < words.words().size();) {
        const auto [object, length] = take_object(words, from);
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
