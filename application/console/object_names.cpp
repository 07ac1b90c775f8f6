#include "application/console/object_names.h"

#include "modelstore/part.h"
#include "sheetwork/dwg.h"
#include "widgetry/selection/sel.h"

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

static std::vector<std::uint64_t> ask_state() {
    const QDUI_selection_s* selection = SEL_ask_current_selection_context();
    std::vector<std::uint64_t> state{CONTEXT_ask_root_part(), CONTEXT_ask_work_part(), CONTEXT_ask_work_occ(),
                                     DWG_ask_current_drawing(), selection && selection->takes_whole_part};
    for (const tag_t part : PART_ask_parts())
        state.insert(state.end(), {part, TAG_ask<PART_part>(part)->GetRevision()});
    return state;
}
// The words from here up to a colon, which may be the name of a component; nothing when there is none close by.
static std::string ask_prefix(const UI_words& words, std::size_t from) {
    constexpr std::size_t longest = 16;
    std::string prefix;
    for (std::size_t at = from; at < std::min(from + longest, words.words().size()); ++at) {
        prefix += (at == from ? "" : " ") + words.words()[at];
        if (const std::size_t colon = prefix.find(':'); colon != prefix.npos) return prefix.substr(0, colon + 1);
    }
    return "";
}

static const UI_names<tag_t>& ask_index(const UI_words& words, std::size_t from, bool anew = false) {
    static auto& index = *new UI_names<tag_t>("");
    static std::vector<std::uint64_t> state;
    static std::string said;  // when it was made
    if (!anew && state == ask_state() && said.find(ask_prefix(words, from)) != said.npos) return index;
    said.clear();
    for (const std::string& word : words.words()) said += word + " ";
    index = name_objects(said);
    state = ask_state();
    return index;
}

std::optional<UI_names<tag_t>::Found> match_object(const UI_words& words, std::size_t from) {
    const auto found = ask_index(words, from).match(words, from);
    return found && TAG_ask_pointer_of_tag(found->thing) ? found : std::nullopt;
}
std::size_t ask_length_of_name(const UI_words& words) { return ask_index(words, 0).ask_length(words); }
// An edge is named as "top / side 4": the first of its faces isn't what the user means.
static bool names_edge(const UI_words& words, std::size_t end) {
    return end < words.words().size() && words.words()[end] == "/";
}
UI_names<tag_t>::Found take_object(const UI_words& words, std::size_t from,
                                   const std::function<bool(const tag_t&)>& wanted) {
    std::optional found = match_object(words, from);
    if (found && !names_edge(words, from + found->length)) return *found;
    const UI_names<tag_t>& names = ask_index(words, from, true);  // some come and go without modifying a part
    found = names.match(words, from);
    if (!found || names_edge(words, from + found->length)) names.refuse_among(wanted, words, from);
    return *found;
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

std::string name_with_part(tag_t object) {
    const tag_t part = PART_ask_part_of_object(object);
    return OM_ask_user_name(object) + (part == CONTEXT_ask_work_part() ? "" : " of " + PART_name_for_display(part));
}
std::string list_names(const std::vector<tag_t>& objects) {
    std::vector<std::string> names;
    for (const tag_t object : objects) names.push_back(OM_ask_user_name(object));
    return UI_list(names);
}
