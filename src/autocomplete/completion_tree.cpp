#include "completion_tree.h"

#include <algorithm>
#include <functional>

using Node = DLOG__completion_tree;
using std::string_view;

static long freed_words = 0;
long DLOG__count_freed_words() { return freed_words; }

string_view DLOG__first_name_part(string_view name) { return name.substr(0, name.find('.')); }
string_view DLOG__other_name_parts(string_view name) {
    return name.substr(std::min(DLOG__first_name_part(name).size() + 1, name.size()));
}

// ---- Balance ----
// Each node stands above those of a lower rank. Ranks are as good as random, which keeps the tree shallow in whatever
// order words come and go. (Addresses would not do: memory that is used again has an order.)
static std::size_t rank(const Node* node) { return std::hash<string_view>()(*node->word); }

static Node* join(Node* lesser, Node* greater) {
    if (!lesser || !greater) return lesser ? lesser : greater;
    const bool lesser_above = rank(lesser) > rank(greater);
    if (lesser_above)
        lesser->greater = join(lesser->greater, greater);
    else
        greater->lesser = join(lesser, greater->lesser);
    return lesser_above ? lesser : greater;
}

// ---- Finding ----
static Node** find(Node** slot, string_view word) {  // where the word is, or would be
    while (*slot) {
        const int order = STR_compare_i(word, *(*slot)->word);
        if (!order) break;
        slot = order < 0 ? &(*slot)->lesser : &(*slot)->greater;
    }
    return slot;
}
Node* DLOG__find_completion_word(Node* tree, string_view word) { return *find(&tree, word); }

Node* DLOG__find_qualifier_node(Node* tree, string_view qualifier) {
    const Node* node = DLOG__find_completion_word(tree, DLOG__first_name_part(qualifier));
    if (!node) return nullptr;
    const bool is_last_part = qualifier.find('.') == string_view::npos;
    return is_last_part ? node->qualified
                        : DLOG__find_qualifier_node(node->qualified, DLOG__other_name_parts(qualifier));
}

// ---- Putting in ----
static Node* insert(Node*& tree, string_view word, bool is_function, tag_t tag) {
    if (!tree) return tree = new Node{new TEXT_s(word), tag, is_function, tag != NULL_TAG, nullptr, nullptr, nullptr};
    const int order = STR_compare_i(word, *tree->word);
    if (!order) return tree;
    Node* Node::*const side = order < 0 ? &Node::lesser : &Node::greater;
    Node* Node::*const other_side = order < 0 ? &Node::greater : &Node::lesser;
    Node* const found = insert(tree->*side, word, is_function, tag);
    Node* const below = tree->*side;
    if (below == found && rank(below) > rank(tree)) {  // it rises
        tree->*side = below->*other_side;
        below->*other_side = tree;
        tree = below;
    }
    return found;
}

Node* DLOG__insert_completion_word(Node** tree, string_view word, string_view rest, bool is_function, tag_t tag) {
    if (word.empty()) return nullptr;
    if (rest.empty()) return insert(*tree, word, is_function, tag);
    Node* const node = insert(*tree, word, is_function, NULL_TAG);
    return DLOG__insert_completion_word(&node->qualified, DLOG__first_name_part(rest), DLOG__other_name_parts(rest),
                                        is_function, tag);
}

void DLOG_insert_string(Node** tree, const char* name) {
    const string_view text = name ? name : "";
    DLOG__insert_completion_word(tree, DLOG__first_name_part(text), DLOG__other_name_parts(text), false, NULL_TAG);
}
void DLOG__insert_whole_word(Node** tree, const TEXT_s* word) {
    if (word) DLOG__insert_completion_word(tree, *word, "", false, NULL_TAG);
}

// ---- Taking out ----
void DLOG__free_completion_tree(Node** tree) {
    Node* const node = std::exchange(*tree, nullptr);
    if (!node) return;
    for (Node** below : {&node->lesser, &node->greater, &node->qualified}) DLOG__free_completion_tree(below);
    delete node->word;
    delete node;
    ++freed_words;
}

tag_t DLOG__remove_completion_name(Node** tree, string_view name) {
    Node** const slot = find(tree, DLOG__first_name_part(name));
    Node* node = *slot;
    if (!node) return NULL_TAG;
    const string_view rest = DLOG__other_name_parts(name);
    const tag_t tag =
        rest.empty() ? std::exchange(node->tag, NULL_TAG) : DLOG__remove_completion_name(&node->qualified, rest);
    if (node->tag || node->qualified) return tag;
    *slot = join(std::exchange(node->lesser, nullptr), std::exchange(node->greater, nullptr));
    DLOG__free_completion_tree(&node);
    return tag;
}
