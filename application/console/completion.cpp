#include "application/console/completion.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <map>

#include "application/console/object_names.h"
#include "corebase/text.h"
#include "userwords/items.h"
#include "userwords/names.h"
#include "userwords/popups.h"

// Those that begin so. "Extrude(3)" stands for "Extrude(3) top" too, until it has been typed.
static std::vector<std::string> select_offers(const std::vector<std::string>& offers, std::string typed) {
    std::erase(typed, '"');
    std::string beginning = UI_fold(typed);
    if (!beginning.empty() && typed.ends_with(' ')) beginning += ' ';
    std::map<std::string, std::string> fitting;
    for (const std::string& offer : offers)
        if (const std::string folded = UI_fold(offer); folded.starts_with(beginning)) fitting.emplace(folded, offer);
    std::vector<std::string> selected;
    std::string stem;
    for (const auto& [folded, offer] : fitting) {
        if (!stem.empty() && folded.starts_with(stem)) continue;
        stem = folded + " ";
        selected.push_back(offer);
    }
    return selected;
}

static std::string common_beginning(const std::vector<std::string>& names) {
    const auto begin = [](const std::string& name, std::size_t letters) { return STR_cut(name, name.size(), letters); };
    const std::string &first = names.front(), &last = names.back();  // they are sorted
    std::size_t letters = 0;
    while (begin(first, letters) != first && STR_compare_i(begin(first, letters + 1), begin(last, letters + 1)) == 0)
        ++letters;
    return std::string(begin(first, letters));
}

static Completion complete_from(const std::string& typed, std::size_t start, const std::vector<std::string>& offers) {
    const std::vector<std::string> names = select_offers(offers, typed.substr(start));
    if (names.empty()) return {typed};
    if (names.size() == 1) return {typed.substr(0, start) + names.front() + (names.front().ends_with('/') ? "" : " ")};
    const std::string line = typed.substr(0, start) + common_beginning(names);
    return {line.size() > typed.size() ? line : typed, names};
}

// Below the folder that is typed already, which may lie in another.
static std::vector<std::string> offer_files(const std::string& typed, const std::string& inside) {
    const std::string folder = typed.substr(0, typed.rfind('/') + 1);
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator("." / std::filesystem::path(inside) / folder, error))
        if (const std::string name = entry.path().filename(); !name.starts_with('.'))
            names.push_back(folder + name + (entry.is_directory(error) ? "/" : ""));
    return names;
}

// A file box takes names from the folder of its filter.
static std::string ask_folder_of_box(const UI_dialogs& dialogs) {
    for (const UI_spot& spot : UI_find_spots(dialogs))
        if (UI_name_of(spot.item()) == "Filter") return spot.item().shown.substr(0, spot.item().shown.rfind('/') + 1);
    return "";
}

// Where the name of a file begins: after the verb, the word that says what is done with it, or the field that takes it.
static std::size_t find_file_name(const UI_verb_s& verb, const std::string& typed, std::size_t verb_end) {
    const std::size_t start = std::min(typed.find_first_not_of(' ', verb_end), typed.size());
    if (verb.usage.starts_with("FILE")) return start;
    const auto find_next = [&](std::size_t from) {
        const std::size_t blank = typed.find(' ', from);
        return blank == typed.npos ? blank : blank + 1;
    };
    if (verb.usage.find(" FILE") != typed.npos) return find_next(start);
    constexpr std::string_view field = "file name";  // in quotes or without
    const std::size_t named = verb.name == "set" ? QDS::UString(typed).to_lower().to_locale().find(field) : typed.npos;
    return named == typed.npos ? named : find_next(named + field.size());
}

// What comes and goes with the words: the objects of a component have names only while the user speaks of it.
static std::vector<std::string> offer_for_words(const UI_verb_s& verb, const UI_dialogs& dialogs,
                                                const std::string& typed) {
    if (verb.name == "popup") return UI_offer_entries(dialogs, UI_words(typed.substr(0, typed.rfind(' '))));
    const bool names_objects = verb.usage.find("OBJECT") != typed.npos || verb.usage.find("COMPONENT") != typed.npos;
    return names_objects && typed.find(':') != typed.npos ? name_objects(typed).all() : std::vector<std::string>();
}

Completion complete(const std::string& typed) {
    const std::size_t verb_start = std::min(typed.find_first_not_of(' '), typed.size());
    const std::size_t verb_end = typed.find(' ', verb_start);
    if (verb_end == typed.npos) {
        std::vector<std::string> verbs;
        for (const auto& [name, verb] : UI_ask_verbs()) verbs.push_back(name);
        return complete_from(typed, verb_start, verbs);
    }
    const UI_verb_s* verb = UI_match_verb(typed.substr(verb_start, verb_end - verb_start));
    if (!verb) return {typed};
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    if (const std::size_t start = find_file_name(*verb, typed, verb_end); start != typed.npos) {
        const std::string folder = verb->name == "set" ? ask_folder_of_box(dialogs) : "";
        return complete_from(typed, start, offer_files(typed.substr(start), folder));
    }
    std::vector<std::string> offers = verb->offers ? verb->offers(dialogs) : std::vector<std::string>();
    std::ranges::move(offer_for_words(*verb, dialogs, typed.substr(verb_end)), std::back_inserter(offers));
    const bool takes_several = verb->usage.find("...") != typed.npos;
    // Names have blanks, so the one that is being typed begins at the earliest word that fits any.
    for (std::size_t blank = verb_end; blank != typed.npos; blank = typed.find(' ', blank + 1)) {
        const Completion completion = complete_from(typed, blank + 1, offers);
        if (completion.line != typed || !completion.candidates.empty() || !takes_several) return completion;
    }
    return {typed};
}

std::string write_in_columns(const std::vector<std::string>& names, std::size_t width) {
    constexpr std::size_t most = 120, gap = 2;
    const std::size_t count = std::min(names.size(), most);
    std::size_t column = 1;
    for (std::size_t i = 0; i < count; ++i) column = std::max(column, QDS::UString(names[i]).size() + gap);
    const std::size_t columns = std::max<std::size_t>(width / column, 1);
    std::string text;
    for (std::size_t i = 0; i < count; ++i) {
        const bool ends_line = i % columns == columns - 1 || i + 1 == count;
        text += names[i] + (ends_line ? "\n" : std::string(column - QDS::UString(names[i]).size(), ' '));
    }
    return count < names.size() ? text + "and " + std::to_string(names.size() - count) + " more\n" : text;
}
