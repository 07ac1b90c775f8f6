// The names by which the user means objects. Whoever brings a kind of object says so in a file of its own:
//
//   const ObjectNames names{[](UI_names<tag_t>& names) { for (…) names.add(layer.name(), layer.tag()); }};
#pragma once
#include "userwords/names.h"
#include "userwords/user.h"

struct ObjectNames {
    explicit ObjectNames(std::function<void(UI_names<tag_t>&)> add);
    // For objects that are too many to name them all: what the user has said tells which may be meant.
    explicit ObjectNames(std::function<void(UI_names<tag_t>&, const std::string& said)> add);
};

UI_names<tag_t> name_objects(const std::string& said = "");  // ask once for a command: it walks the part
// From an index that is kept while the parts stay as they are. The last one refuses words that name nothing, and then
// suggests only what is wanted.
std::optional<UI_names<tag_t>::Found> match_object(const UI_words& words, std::size_t from);
std::size_t ask_length_of_name(const UI_words& words);  // in words, also where several objects bear it; 0 for none
UI_names<tag_t>::Found take_object(const UI_words& words, std::size_t from,
                                   const std::function<bool(const tag_t&)>& wanted = {});
// Names may have blanks, so each takes as many words as make an object's name. Refuses words that name nothing.
std::vector<tag_t> find_objects(const UI_words& words);
std::vector<std::string> offer_objects(const UI_dialogs&);
std::string list_names(const std::vector<tag_t>& objects);  // "Hole(4) and Hole(5)"
std::string name_with_part(tag_t object);                   // "Hole(4) of bracket", unless the user works there
