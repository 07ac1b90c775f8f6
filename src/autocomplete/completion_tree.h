// The words of dictionaries and fields: putting them in, taking them out, finding them.
#pragma once
#include <string_view>

#include "qdutilsint/autocomplete/dictionary.h"

std::string_view DLOG__first_name_part(std::string_view name);   // "assy" of "assy.rim.width"
std::string_view DLOG__other_name_parts(std::string_view name);  // "rim.width"

// The rest of a name goes below the word. Answers the node of the last part, which may have been there before; null
// when a part is empty.
DLOG__completion_tree* DLOG__insert_completion_word(DLOG__completion_tree** tree, std::string_view word,
                                                    std::string_view rest, bool is_function, tag_t tag);
// With all that only led to it. Answers the tag it had.
tag_t DLOG__remove_completion_name(DLOG__completion_tree** tree, std::string_view name);

DLOG__completion_tree* DLOG__find_completion_word(DLOG__completion_tree* tree, std::string_view word);
DLOG__completion_tree* DLOG__find_qualifier_node(DLOG__completion_tree* tree,
                                                 std::string_view qualifier);  // what is below

long DLOG__count_freed_words();  // for those who keep pointers to nodes: they hold as long as this stays the same
