#include "userwords/user.h"

#include <algorithm>

#include "corebase/quote.h"
#include "userwords/macro.h"
#include "userwords/names.h"
#include "userwords/steps.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/evt_start.h"

static std::map<std::string, UI_verb_s>& verbs() {
    static auto& verbs = *new std::map<std::string, UI_verb_s>;
    return verbs;
}
const std::map<std::string, UI_verb_s>& UI_ask_verbs() { return verbs(); }

UI_verb::UI_verb(UI_verb_s verb) {
    if (verbs().contains(verb.name)) throw std::logic_error("Two files define the verb " + verb.name);
    verbs()[verb.name] = verb;
}

const UI_verb_s* UI_match_verb(const std::string& word) {
    const std::string folded = UI_fold(word);
    if (const auto exact = verbs().find(folded); exact != verbs().end()) return &exact->second;
    std::vector<const UI_verb_s*> beginning_so;
    for (const auto& [name, verb] : verbs()) {
        if (std::ranges::count(verb.also, folded)) return &verb;
        if (!folded.empty() && name.starts_with(folded)) beginning_so.push_back(&verb);
    }
    return beginning_so.size() == 1 ? beginning_so.front() : nullptr;
}

// Buttons and commands of the menu bar are often said without their verb: "save" for "menu Save".
static std::vector<std::string> find_without_verb(const UI_dialogs& dialogs, const std::string& said) {
    constexpr std::size_t most = 4;
    std::vector<std::string> found;
    for (const char* name : {"press", "menu"}) {
        const auto verb = verbs().find(name);
        if (verb == verbs().end()) continue;
        for (const std::string& offer : verb->second.offers(dialogs)) {
            const std::string folded = UI_fold(offer), suggestion = STR_quote(verb->first + " " + offer);
            if (folded == said) return {suggestion};
            const bool holds_it = (" " + folded).find(" " + said) != folded.npos && folded.find(" > ") == folded.npos;
            if (holds_it && found.size() < most && !std::ranges::count(found, suggestion)) found.push_back(suggestion);
        }
    }
    return found;
}

static const UI_verb_s& find_verb(const UI_dialogs& dialogs, const UI_words& words) {
    const std::string word = words.empty() ? "" : words.words().front();
    if (const UI_verb_s* verb = UI_match_verb(word)) return *verb;
    const auto begins_so = [&](const auto& verb) { return verb.first.starts_with(UI_fold(word)); };
    const bool is_cut_short = std::ranges::any_of(verbs(), begins_so);  // "pre": "press" or "preview"
    for (const std::string& said : {words.all(), word})
        if (const auto found = find_without_verb(dialogs, UI_fold(said)); !is_cut_short && !found.empty())
            throw UI_refused("There is no command " + STR_quote(said) + ". Did you mean " + UI_list(found, " or ") +
                             "?");
    UI_names<const UI_verb_s*> names("command", "\"help\" lists them all.");
    for (const auto& [name, verb] : verbs()) names.add(name, &verb);
    return *names.find(UI_words(word));
}

bool UI_cancel_dialog() {
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    if (dialogs.empty() || !dialogs[0]->modal) return false;
    const MACRO_step recorded(MACRO_cancel);
    MT_press_button(dialogs[0].get(), MT_CANCEL_BUTTON);
    EVT_finish_event();
    return true;
}

void UI_need_no_dialog(const UI_dialogs& dialogs) {
    if (!dialogs.empty() && dialogs[0]->modal) throw UI_refused(UI_say_who_waits(dialogs[0]->title));
}

QDS::Listeners<std::function<void(const std::string&, const UI_words&)>>& UI_before_step() {
    static auto& listeners = *new std::remove_reference_t<decltype(UI_before_step())>;
    return listeners;
}

void UI_do(const std::string& line, const std::string& title) {
    UI_dialogs dialogs = MT_dialogs_in_reach();
    if (!title.empty()) std::erase_if(dialogs, [&](const auto& dialog) { return dialog->title != title; });
    const UI_words words(line);
    const UI_verb_s& verb = find_verb(dialogs, words);
    if (verb.usage.empty() && words.words().size() > 1)
        throw UI_refused(STR_quote(verb.name) + " takes no further words.");
    try {
        EVT_start_event();
        const MACRO_step recorded(line);
        UI_before_step().tell(verb.name, words.rest(1));
        verb.run(dialogs, words.rest(1));
    } catch (const UI_misphrased& refused) {
        EVT_finish_event();
        throw UI_refused(refused.what() + (" " + STR_quote("help " + verb.name)) + " tells more.");
    } catch (...) {  // what was tried may have been undone, and others still have to hear of it
        EVT_finish_event();
        throw;
    }
    EVT_finish_event();
}
