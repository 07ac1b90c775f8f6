#include "userwords/macro_names.h"

#include <algorithm>

#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "userwords/user.h"
#include "widgetry/session/answer.h"

static bool is_digit(char c) { return c >= '0' && c <= '9'; }
static int ask_type(const PART_member* member) {
    const auto* object = dynamic_cast<const QDS::RM_object*>(member);
    return object ? object->GetEntityKind().type : RM_no_type;
}
static bool is_named_by_user(const PART_member* member) {  // faces go by the names of their features
    if (dynamic_cast<const QDS::EXP_generic*>(member)) return true;
    if (const auto* entity = dynamic_cast<const QDS::RM_entity*>(member))
        return entity->IsListed() && !entity->GetFeature();
    const int type = ask_type(member);
    return type == RM_feature || type == RM_component || type == RM_group;
}

// A component is written as a path, "/BOLT 2": its part goes by the same name, and the first one has no number.
static bool is_component(const std::string& name) { return name.starts_with('/'); }
static std::string ask_spoken(const std::string& name) { return is_component(name) ? name.substr(1) : name; }

MACRO_made::MACRO_made()
    : m_part(CONTEXT_ask_work_part()),
      m_connection(PART_when_member_made().connect([this](const auto* member) { m_made.push_back(member->tag()); })) {}

std::vector<std::string> MACRO_made::take() {
    const tag_t part = std::exchange(m_part, CONTEXT_ask_work_part());
    std::vector<std::string> names;
    for (const tag_t tag : std::exchange(m_made, {})) {
        const auto* member = TAG_ask<PART_member>(tag);
        if (!member || OM_ask_object_tag(member->GetPart()) != part || !is_named_by_user(member)) continue;
        const std::string name = (ask_type(member) == RM_component ? "/" : "") + member->GetUserObjectName();
        if (is_component(name) || std::ranges::any_of(name, is_digit)) names.push_back(name);
    }
    return names;
}

// ---- Names in a line ----
static char fold(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
static bool is_in_word(char c) { return is_digit(c) || (fold(c) >= 'a' && fold(c) <= 'z') || c == '_' || c < 0; }

static bool is_pick(const std::string& line) {
    const UI_words words(line);
    const UI_verb_s* verb = words.empty() ? nullptr : UI_match_verb(words.words().front());
    return verb && (verb->name == "pick" || verb->name == "unpick");
}

static bool stands_at(const std::string& line, std::size_t at, const std::string& name) {
    const std::string spoken = ask_spoken(name);
    const std::size_t end = at + spoken.size();
    if (end > line.size() || !std::ranges::equal(line.substr(at, spoken.size()), spoken, {}, fold, fold)) return false;
    const auto ends_word = [&](std::size_t place) {
        return place == 0 || place == line.size() || !is_in_word(line[place - 1]) || !is_in_word(line[place]);
    };
    if (!ends_word(at) || !ends_word(end)) return false;
    if (!is_component(name)) return true;
    const bool has_number = end + 1 < line.size() && line[end] == ' ' && is_digit(line[end + 1]);
    return is_pick(line) && line[at - 1] != '/' && !has_number;  // one further down, or the next one, is another
}

bool MACRO_names::mentions(const std::string& line, const std::string& name) {
    for (std::size_t at = 0; at < line.size(); ++at)
        if (stands_at(line, at, name)) return true;
    return false;
}

// The first hole is the first hole again, whatever else was made.
void MACRO_names::add(tag_t part, const std::vector<std::string>& recorded, std::vector<std::string> present) {
    const auto without_number = [](std::string name) {
        std::erase_if(name, is_digit);
        return name.ends_with(' ') ? name.substr(0, name.size() - 1) : name;
    };
    for (const std::string& name : recorded) {
        const auto found = std::ranges::find(present, without_number(name), without_number);
        std::erase_if(m_made, [&](const Made& made) { return made.part == part && made.recorded == name; });
        m_made.push_back({part, name, found == present.end() ? "" : *found});
        if (found != present.end()) present.erase(found);
    }
}

// As in "BRACKET 2: Hole(9)".
static bool follows_component_of(tag_t part, const std::string& line, std::size_t at) {
    std::string before = line.substr(0, at - 2);
    const std::size_t end = before.find_last_not_of("0123456789");
    if (end + 1 < before.size() && before[end] == ' ') before.resize(end);
    const std::string name = PART_name_for_display(PART_simple_name, part);
    return before.size() >= name.size() &&
           std::ranges::equal(before.substr(before.size() - name.size()), name, {}, fold, fold);
}

// Each part has a Hole(9) of its own.
const MACRO_names::Made* MACRO_names::find(const std::string& line, std::size_t at) const {
    const bool is_in_component = at > 2 && line.substr(at - 2, 2) == ": ";
    const auto is_meant = [&](const Made& made) {
        const bool is_in_sight = made.part == CONTEXT_ask_work_part() || made.part == CONTEXT_ask_root_part();
        return stands_at(line, at, made.recorded) &&
               (is_in_component ? follows_component_of(made.part, line, at) : is_in_sight);
    };
    const auto found = std::ranges::find_if(m_made, is_meant);
    return found == m_made.end() ? nullptr : &*found;
}

std::string MACRO_names::translate(const std::string& line) const {
    std::string translated;
    for (std::size_t at = 0; at < line.size();) {
        const Made* found = find(line, at);
        if (!found) {
            translated += line[at++];
            continue;
        }
        const auto& [part, recorded, present] = *found;
        const std::string spoken = ask_spoken(recorded);
        if (present.empty()) throw UI_refused("It made " + spoken + " when it was recorded, and hasn't this time.");
        translated += ask_spoken(present);
        at += spoken.size();
    }
    return translated;
}
