#include <algorithm>
#include <iterator>
#include <sstream>

#include "application/console/menu.h"
#include "application/help/search.h"
#include "userwords/names.h"

namespace {

std::string usage_of(const UI_verb_s& verb) { return verb.name + (verb.usage.empty() ? "" : " ") + verb.usage; }

void list_verbs() {
    std::vector<std::pair<std::string, std::string>> lines;
    for (const auto& [name, verb] : UI_ask_verbs()) lines.emplace_back(usage_of(verb), verb.help);
    print_columns(lines);
    print_folded("Name things as you see them, in any letter case; Tab completes. \"help WORD\" tells more.", 0);
}

void explain(const UI_verb_s& verb) {
    print_folded(usage_of(verb), 4);
    print_folded("  " + verb.help, 2);
    std::istringstream more(verb.more);
    for (std::string line; std::getline(more, line);) print_folded("    " + line, 8);
}

std::vector<std::string> offer_topics(const UI_dialogs&) {
    std::vector<std::string> topics = offer_menus();
    for (const auto& [name, verb] : UI_ask_verbs()) topics.push_back(name);
    return topics;
}

std::vector<std::pair<std::string, std::string>> find_verbs(const std::string& word) {
    std::vector<std::pair<std::string, std::string>> lines;
    for (const auto& [name, verb] : UI_ask_verbs())
        if (tells_of(name + " " + verb.help + " " + verb.more, word)) lines.emplace_back(usage_of(verb), verb.help);
    return lines;
}

// A word may be both a verb and a menu, or stand in the help of others. Where neither verb nor command tells of it, the
// pages may.
void help(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) return list_verbs();
    const UI_verb_s* verb = words.words().size() == 1 ? UI_match_verb(words.all()) : nullptr;
    if (verb) explain(*verb);
    if (explain_menu(words)) return;
    if (verb) return print_columns(find_commands(words.all(), true));
    auto lines = find_verbs(words.all());
    std::ranges::move(find_commands(words.all()), std::back_inserter(lines));
    if (lines.empty()) {
        lines = read_help_pages();
        std::erase_if(lines, [&](auto& sentence) { return !tells_of(sentence.second, words.all()); });
    }
    std::ranges::stable_partition(lines, [&](auto& line) { return tells_of(line.first, words.all()); });
    if (!lines.empty()) return print_columns(lines);
    UI_names<int> topics("help on", "\"help\" lists the verbs, \"menu\" the menus.");
    for (const std::string& topic : offer_topics(dialogs)) topics.add(topic, 0);
    topics.refuse(words);
}

const UI_verb verb{{.name = "help",
                    .usage = "[WORD]",
                    .help = "Lists the verbs, or tells more of a verb or a menu.",
                    .run = help,
                    .offers = offer_topics,
                    .also = {"?"}}};

}  // namespace
