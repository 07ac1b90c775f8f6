// Completion in text fields: which words fit what is typed, and what happens when the user takes one.
#include "qdutilsint/autocomplete/dlog_tools.h"

#include <algorithm>
#include <ctime>

#include "completion_token.h"
#include "completion_tree.h"
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "featurecore/frec.h"
#include "gaugework/measure.h"
#include "prefstore/pman.h"
#include "rulebase/kbl.h"
#include "widgetry/selection/sel.h"

using namespace QDS::GatewayUI::Autocomplete;
using Node = DLOG__completion_tree;
using Token = DLOG__completion_token_s;

// Registered in DLOG_initialize_completion_data; find_matches prints its timing line only while
// this flag reads 1.
static const char timing_flag[] = "TYPING_COMPLETION_PERFORMANCE";

// ---- The object that an entry stands for lights up while the user points at the entry ----
static void DLOG__highlight_completion_object(tag_t object) {
    // One object is remembered for all fields together, so lighting a new one first puts out the
    // last. NULL_TAG therefore serves as "put out whatever is lit".
    static SEL_selected_object_s highlighted;
    if (highlighted.tag) SEL_set_superhilite(&highlighted, false);
    highlighted = {};
    if (!TAG_ask_pointer_of_tag(object) || SCALAR_ask(object)) return;  // measures and their features stay dark
    // The tag is stored before the light goes on, because the next call can put out only what is
    // stored here.
    highlighted.tag = object;
    SEL_set_superhilite(&highlighted, true);
}

static tag_t DLOG__feature_of_expression(tag_t expression) {
    const auto features = EXP_ask_features_of_exp(TAG_ask<QDS::EXP_generic>(expression));
    // The maximum under FREC_earlier is the feature that no other one follows, so an expression
    // used by several features stands for the last of them.
    return features.empty() ? NULL_TAG : std::ranges::max(features, FREC_earlier())->tag();
}

// ---- A field's record ----
DLOG__completion_data_t::~DLOG__completion_data_t() { DLOG__highlight_completion_object(NULL_TAG); }

// Assigning a fresh record drops all results of earlier searches. The temporary it is assigned
// from is destroyed at once, and its destructor puts out any lit object. The trees and the options
// are kept as plain pointers, so they must outlive the record.
void DLOG_initialize_record_structure(DLOG__completion_data_t* data, bool list_functions, bool highlight_objects,
                                      bool activate, Node* extra_words, Node* extra_unit_words,
                                      AutocompleteOptions* options) {
    *data = {};
    data->extra_words = extra_words;
    data->extra_unit_words = extra_unit_words;
    data->options = options;
    data->list_functions = list_functions;
    data->highlight_objects = highlight_objects;
    data->activate = activate;
}

// Turns a flag's number into its place in the record. An unknown number gives null, which callers
// have to test.
bool* DLOG__completion_flag_address(DLOG__completion_data_t* data, int which) {
    switch (which) {
        case DLOG_list_functions:
            return &data->list_functions;
        case DLOG_highlight_objects:
            return &data->highlight_objects;
        case DLOG_activate:
            return &data->activate;
        default:
            return nullptr;
    }
}
void DLOG__set_completion_flag(DLOG__completion_data_t* data, int which, const bool* value) {
    // An unknown number changes nothing, and then the value is not read either.
    if (bool* flag = DLOG__completion_flag_address(data, which)) *flag = *value;
}

namespace {
// Recent values are those of one work part.
class DlogToolsContextEventListener final : public QDS::Part::Context::IContextEventListener {
public:
    // Runs once, when the static listener in DLOG_initialize_completion_data is made. The reset
    // lets the records start empty for the present work part.
    DlogToolsContextEventListener() {
        AddContextEventListener(this, 4, 12);
        DLOG__reset_saved_values();
    }
    const char* GetContextEventListenerName() override { return "DLOG_TOOLS_Context_Event_Listener"; }
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        // Acts only on the notice that comes after the change of work part; other context events
        // leave the values alone.
        if (event->IsPostNotificationEvent() && event->IsWorkPartChangeEvent()) DLOG__reset_saved_values();
    }
};
}  // namespace

// The listener, the timing flag and the highlight are dealt with before the test for options, so a
// record without options still gets them.
void DLOG_initialize_completion_data(DLOG__completion_data_t* data) {
    [[maybe_unused]] static const auto* const listener = new DlogToolsContextEventListener;  // at the first call
    RDEBUG_register_token(timing_flag);
    DLOG__highlight_completion_object(NULL_TAG);
    if (!data->options) return;
    // The comparison of styles runs only at a checking level above zero. In other sessions
    // find_token makes the same test and falls back to the whole text as the token.
    if (ERROR_ask_checking_level() > 0 &&
        !DictionaryManager::GetInstance()->ValidateTokenProcessingStyle(*data->options))
        ERROR_internal("dlog_tools", __LINE__,
                       "Autocomplete dictionaries in set have different token processing styles.\n");
    // Dictionaries that ask for a delay are passed over here; the first search loads them, since
    // it calls LoadDictionary on each one.
    for (const AutocompleteOption* option : *data->options)
        if (option->GetDictionary() && !option->GetDelayDictionaryLoading()) option->GetDictionary()->LoadDictionary();
}

// Marks three dictionaries as out of date. Searches call LoadDictionary before they read a tree,
// so nothing has to be searched again here.
void DLOG_invalidate_typing_completion_tree() {
    for (const DictionaryID id : {EXPRESSION, FUNCTION, UNIT}) SetDictionaryInvalid(id, true);
}

// ---- The list under the field ----
static std::vector<QDS::UString> DLOG_match_string;
std::vector<QDS::UString>& DLOG_get_match_string() { return DLOG_match_string; }
// A count of zero empties the list, while any other count adds to its end: 2 texts and then 3
// leave 5 in it until a zero comes.
void DLOG_update_match_string(int count, TEXT_s** texts) {
    if (!count) DLOG_match_string.clear();
    for (TEXT_s* text : std::span(texts, count)) DLOG_match_string.push_back(*text);
}

static void DLOG__show_completion_list(DLG_cb_data_s* dialog, int item, const MT_rows& texts) {
    // Only a real dialog outside Corvid gets a list under its field. Otherwise the rows go to the
    // match string, where DLOG_get_match_string finds them.
    if (dialog && !Dictionary::IsCorvidRunning()) {
        if (!texts.empty()) MT_set_text_tooltip(dialog, item, "");
        return MT_show_autocomplete_options(dialog, item, texts);
    }
    // The receiver wants pointers to texts it could change, so the rows are copied. Pointers are
    // taken only when the copies are complete, as a growing vector would move them. No rows means
    // a count of zero, which empties the match string.
    std::vector<TEXT_s> copies(texts.begin(), texts.end());
    std::vector<TEXT_s*> pointers;
    for (TEXT_s& copy : copies) pointers.push_back(&copy);
    DLOG_update_match_string(static_cast<int>(pointers.size()), pointers.data());
}

// The words with the descriptions of their expressions.
static MT_rows describe(DLOG__completion_data_t* data, std::span<Node* const> matches) {
    MT_rows texts;
    for (const Node* match : matches) {
        // A copy of the bare word, because the row itself gets the description added below.
        const std::string word = texts.emplace_back(match->word->to_locale());
        auto* expression = TAG_ask<QDS::EXP_generic>(match->tag);
        const QDS::UString description = expression ? DLOG_get_exp_description(expression) : "";
        if (description.empty()) continue;
        texts.back() += "  " + description.to_locale();
        // Maps the row as shown back to its word. For "width" described as "Plate width" the row
        // is "width  Plate width", and DLOG__completion_chosen_cb needs "width" from it.
        data->described_words[texts.back()] = word;
    }
    return texts;
}

// ---- Searching ----
namespace {
// A tree goes with the option it came through, because that option's filter decides which of its
// words count.
struct Source {
    AutocompleteOption* option;
    Node* tree;
};
}  // namespace

// The trees that may have words for a token. Each option gives those of its dictionary, the first one the field's own.
static std::vector<Source> find_sources(DLOG__completion_data_t* data, const Token& token) {
    std::vector<Source> sources;
    // The field's own words are handed out once: std::exchange leaves null behind, so later
    // options do not offer them again.
    Node* own = token.mode == Token::unit ? data->extra_unit_words : data->extra_words;
    for (AutocompleteOption* option : *data->options) {
        const Dictionary* dictionary = option->GetDictionary();
        if (!dictionary) continue;
        const DictionaryID id = dictionary->GetDictionaryID();
        if (token.mode == Token::qualified) {
            if (id != EXPRESSION && id != FUNCTION) continue;
            // For a qualified name the field's own words replace those of the dictionaries. The
            // first expression or function option takes them, and the following ones get null and
            // add nothing. Only a field without own words searches the dictionaries' trees.
            Node* names = data->extra_words ? std::exchange(own, nullptr) : dictionary->GetDictionaryTree();
            if (names) data->qualified = DLOG__find_qualifier_node(names, token.qualifier);
            if (names) sources.push_back({option, data->qualified});
        } else if (token.mode == Token::ordinary || id == UNIT || id == UNIT_USER_DICTIONARY) {
            // A unit token takes words from the two unit dictionaries only. An ordinary token
            // takes them from all but UNIT, though an option for UNIT can still bring in the
            // field's own words.
            if (token.mode == Token::unit || id != UNIT) sources.push_back({option, dictionary->GetDictionaryTree()});
            // From the second time on this adds a null tree, which DLOG__collect_matches skips.
            sources.push_back({option, std::exchange(own, nullptr)});
        }
    }
    return sources;
}

static void DLOG__collect_matches(DLOG__completion_data_t* data, std::string_view token, const Source& source) {
    Node* const node = source.tree;
    if (!node || data->match_count == data->most_matches) return;
    // Only as many characters as the token has are compared, without regard to case, so zero means
    // that the word begins with the token.
    const int order = STR_ncompare_i(token, *node->word, token.size());
    // Words with the same beginning can lie on both sides of a match, so zero goes down both ways
    // and other results down one. For "wi", the node "width" opens both sides, while "angle" leads
    // only to the greater one.
    if (order <= 0) DLOG__collect_matches(data, token, {source.option, node->lesser});
    // The count is tested again because the lesser side may just have filled the array.
    if (order == 0 && data->match_count < data->most_matches && (!node->is_function || data->list_functions) &&
        source.option->Filter(*node->word))
        data->matches[data->match_count++] = node;
    if (order >= 0) DLOG__collect_matches(data, token, {source.option, node->greater});
}

// Gives the part of the text to complete. The options must not be empty, since the first one is
// read at once; DLOG__search_completion_cb sees to that.
static Token find_token(const DLOG__completion_data_t* data, std::string_view text, std::size_t cursor) {
    const Dictionary* first = (*data->options->begin())->GetDictionary();
    // Without token processing, or with styles that differ, the whole text is one ordinary token
    // from 0 to its size, and no function hint is updated.
    if (!first || !first->HasTokenProcessing() ||
        !DictionaryManager::GetInstance()->ValidateTokenProcessingStyle(*data->options))
        return {text, "", 0, text.size(), Token::ordinary};
    const Token token = DLOG__find_completion_token(text, cursor);
    DLOG__show_function_hint(text.substr(0, token.end));
    return token;
}

static void find_matches(DLOG__completion_data_t* data, const std::string& text, std::size_t cursor,
                         bool initial_list) {
    const Token token = find_token(data, text, cursor);
    // The range is kept because taking an entry or a common prefix later replaces or extends just
    // this part of the field.
    data->token_start = static_cast<int>(token.start);
    data->token_end = static_cast<int>(token.end);
    // Stamped after the dictionaries were loaded. If the count has moved on when an entry is
    // taken, current_matches gives no nodes, as the stored pointers may be stale.
    data->words_freed = DLOG__count_freed_words();
    const std::clock_t start = std::clock();
    // An empty token would fit too much, so it is searched only for an initial list or behind a
    // qualifier: "assy." offers what is below "assy".
    if (!token.text.empty() || initial_list || token.mode == Token::qualified)
        for (const Source& source : find_sources(data, token)) DLOG__collect_matches(data, token.text, source);
    // With "width" typed and "width" the only match, the list stays away. Units and qualified
    // names keep even a single equal match.
    if (token.mode == Token::ordinary && data->match_count == 1 && data->matches[0]->word->equal_i(token.text))
        data->match_count = 0;  // there is nothing left to complete
    if (RDEBUG_ask_flag(timing_flag) == 1)
        ERROR_lprintf("####### AUTO-COMPLETE: Searching matches for text : %s costs %f seconds\n", text.c_str(),
                      static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

// Order matters here: old results are cleared, dictionaries loaded, nodes collected, and only then
// is the list built. Loading may free nodes, so it must not come after the collecting.
void DLOG__search_completion_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value,
                                bool initial_list) {
    if (!data->options || data->options->empty())
        return ERROR_lprintf("Dlog: No dictionary was registered for Dlog UI control!\n");
    DLOG__highlight_completion_object(NULL_TAG);
    // Reset before the early return for empty text, so that nothing from the last search can be
    // taken afterwards.
    data->dialog = dialog;
    data->match_count = 0;
    data->list_shown = false;
    const std::string& text = value->text;
    if (text.empty() && !initial_list) return DLOG__show_completion_list(dialog, value->item, {});

    data->described_words.clear();
    for (const AutocompleteOption* option : *data->options)
        if (option->GetDictionary()) option->GetDictionary()->LoadDictionary();
    // Without a dialog there is no cursor to ask for, so the end of the text stands in for it.
    const bool at_end = !dialog || Dictionary::IsCorvidRunning();
    find_matches(data, text, at_end ? text.size() : MT_ask_text_insert_position(dialog, value->item), initial_list);

    // Read from the preferences at the first search that gets this far and kept for the session.
    static const int too_many = PMAN_ask_int("QD_autocompleteMaxDisplayItems");
    const std::span<Node*> matches(data->matches, data->match_count);
    MT_rows texts;
    // Too many matches are only counted for the user. list_shown then stays false, which makes
    // DLOG__completion_chosen_cb ignore a click on that line. No match at all also comes this way
    // and gives an empty list.
    if (data->match_count < too_many) {
        data->list_shown = !matches.empty();
        // Sorts the record's own array in place, so the stored matches follow the order of the
        // list. Equal words keep the order of their sources.
        std::ranges::stable_sort(matches, QDS::UStringAlphanumericCollation(),
                                 [](const Node* node) { return *node->word; });
        texts = describe(data, matches);
    } else if (!text.empty()) {
        // Exactly 250 matches read "Found 250 matches"; from 251 on it is "Found over 250
        // matches", whatever the true count.
        constexpr int most_counted = 250;
        const char* format = data->match_count > most_counted ? "Found over %d matches" : "Found %d matches";
        texts = {QDS::UString::format(nat110(format), std::min(data->match_count, most_counted)).to_locale()};
    }
    DLOG__show_completion_list(dialog, value->item, texts);
}

void DLOG_search_dictionary(DLOG__completion_data_t* data, QDUI_value_cb_s* value) {
    // With no dialog the search takes the end of the text as the cursor and leaves its rows in the
    // match string.
    DLOG__search_completion_cb(nullptr, data, value, false);
}

// ---- Taking an entry ----
// None when a dictionary has been brought up to date since the search: nodes may have gone.
static std::span<Node* const> current_matches(const DLOG__completion_data_t* data) {
    return {data->matches, data->words_freed == DLOG__count_freed_words() ? data->match_count : 0u};
}

static void insert_completion(DLG_cb_data_s* dialog, const DLOG__completion_data_t* data, int item, std::string text) {
    KBL_function_info_s function;
    // A function with arguments loses its closing bracket, so "f()" goes in as "f(". One without
    // arguments, or one the rule base reports an error for, keeps both. The size test demands a
    // name before the brackets.
    if (text.size() > 2 && text.ends_with("()") && !KBL_ask_function_info(text.substr(0, text.size() - 2), &function) &&
        !function.arguments.empty())
        text.pop_back();  // the user goes on with the arguments
    std::string field;
    mtAskItemValue(dialog, item, &field);
    // The range comes from the last search, while the field is read now and may be shorter, so the
    // end is held within it.
    const std::size_t start = data->token_start, end = std::min<std::size_t>(data->token_end, field.size());
    // Closes a unit bracket the user has opened: in "5[m" the range starts at 2, and "mm" becomes
    // "mm]". In "5[m]" the bracket is there already. At the end of the text field[end] is the
    // terminating null, so this read is valid.
    if (field.substr(0, start).ends_with('[') && field[end] != ']') text += ']';
    // The insertion replaces the selection, so the typed part of the word is not left in front of
    // the full one.
    MT_text_set_selection(dialog, item, start, end);
    MT_insert_text(dialog, item, text);
}

void DLOG__completion_chosen_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value) {
    if (!data->list_shown) return;  // but how many words there are
    // Rows with a description are turned back into words; a row without one is the word itself.
    const auto described = data->described_words.find(value->text);
    const std::string text = described == data->described_words.end() ? value->text : described->second;
    if (value->reason == MT_COMPLETION_CHOSEN) {
        DLOG__highlight_completion_object(NULL_TAG);
        insert_completion(dialog, data, value->item, text);
    } else if (data->highlight_objects) {
        const auto matches = current_matches(data);
        // Rows carry no pointer to their node, so the node is found again by its text. With
        // outdated matches none is found, and the light goes out.
        const auto found = std::ranges::find(matches, text, [](const Node* node) { return node->word->to_locale(); });
        const Node* entry = found == matches.end() ? nullptr : *found;
        // For a pending entry the tag is that of an expression, and its feature is looked up only
        // now that the user points at it.
        DLOG__highlight_completion_object(!entry               ? NULL_TAG
                                          : entry->tag_pending ? DLOG__feature_of_expression(entry->tag)
                                                               : entry->tag);
    }
}

static std::string common_prefix(std::span<Node* const> matches) {
    // A full array may lack further words, and a prefix of only some of them could be too long.
    if (matches.empty() || matches.size() == DLOG__completion_data_t::most_matches) return "";  // there may be more
    std::string_view prefix = *matches[0]->word;
    // Shortens the prefix with each word: "width_a" and "width_b" leave "width_". Unlike the
    // search, this comparison minds case.
    for (const Node* match : matches)
        prefix = prefix.substr(0, std::ranges::mismatch(prefix, match->word->to_locale()).in1 - prefix.begin());
    // Bytes are compared, so the common part may stop inside a UTF-8 character; that is why its
    // length goes through STR_cut.
    return std::string(STR_cut(*matches[0]->word, prefix.size()));
}

void DLOG__complete_common_prefix_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value) {
    enum { handled = 2, nothing_to_complete = 4 };
    // The backquote is the key that asks for the common prefix; other input passes untouched.
    // Refusing it below keeps the character out of the field.
    if (value->text != "`") return;
    value->accept = false;
    value->result = handled;
    const std::size_t typed = data->token_end - data->token_start;
    const std::string prefix = common_prefix(current_matches(data));
    // Covers outdated or missing matches too, as their prefix is empty.
    if (prefix.size() <= typed) {
        value->result = nothing_to_complete;
        return;
    }
    MT_text_set_selection(dialog, value->item, data->token_end, data->token_end);  // the cursor may be inside the word
    // Only the rest is added: with "wi" typed and "width_" common, "dth_" goes in. What was typed
    // keeps its case.
    MT_insert_text(dialog, value->item, prefix.substr(typed));
}

// ---- The same for fields of international text: all texts are UTF-8 ----
void DLOG__search_completion_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value,
                                    bool initial_list) {
    DLOG__search_completion_cb(dialog, data, value, initial_list);
}
void DLOG__completion_chosen_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value) {
    DLOG__completion_chosen_cb(dialog, data, value);
}
void DLOG__complete_common_prefix_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data, QDUI_value_cb_s* value) {
    DLOG__complete_common_prefix_cb(dialog, data, value);
}
