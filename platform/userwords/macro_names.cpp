#include "userwords/macro_names.h"

#include <algorithm>

#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "widgetry/session/answer.h"

static bool is_digit(char c) { return c >= '0' && c <= '9'; }
static bool is_named_by_user(const PART_member* member) {  // faces go by the names of their features
    if (dynamic_cast<const QDS::EXP_generic*>(member)) return true;
    if (const auto* entity = dynamic_cast<const QDS::RM_entity*>(member))
        return entity->IsListed() && !entity->GetFeature();
    const auto* object = dynamic_cast<const QDS::RM_object*>(member);
    const int type = object ? object->GetEntityKind().type : RM_no_type;
    return type == RM_feature || type == RM_component || type == RM_group;
}

MACRO_made::MACRO_made()
    : m_part(CONTEXT_ask_work_part()),
      m_connection(PART_when_member_made().connect([this](const auto* member) { m_made.push_back(member->tag()); })) {}

std::vector<std::string> MACRO_made::take() {
    const tag_t part = std::exchange(m_part, CONTEXT_ask_work_part());
    std::vector<std::string> names;
    for (const tag_t tag : std::exchange(m_made, {})) {
        const auto* member = TAG_ask<PART_member>(tag);
        if (!member || OM_ask_object_tag(member->GetPart()) != part || !is_named_by_user(member)) continue;
        if (std::string name = member->GetUserObjectName(); std::ranges::any_of(name, is_digit))
            names.push_back(std::move(name));
    }
    return names;
}

// ---- Names in a line ----
static char fold(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
static bool is_in_word(char c) { return is_digit(c) || (fold(c) >= 'a' && fold(c) <= 'z') || c == '_' || c < 0; }

static bool stands_at(const std::string& line, std::size_t at, const std::string& name) {
    const std::size_t end = at + name.size();
    if (end > line.size() || !std::ranges::equal(line.substr(at, name.size()), name, {}, fold, fold)) return false;
    const auto ends_word = [&](std::size_t place) {
        return place == 0 || place == line.size() || !is_in_word(line[place - 1]) || !is_in_word(line[place]);
    };
    return ends_word(at) && ends_word(end);
}

bool MACRO_names::mentions(const std::string& line, const std::string& name) {
    for (std::size_t at = 0; at < line.size(); ++at)
        if (stands_at(line, at, name)) return true;
    return false;
}

// The first hole is the first hole again, whatever else was made.
void MACRO_names::add(const std::vector<std::string>& recorded, std::vector<std::string> present) {
    const auto without_number = [](std::string name) {
        std::erase_if(name, is_digit);
        return name;
    };
    for (const std::string& name : recorded) {
        const auto found = std::ranges::find(present, without_number(name), without_number);
        m_present[name] = found == present.end() ? "" : *found;
        if (found != present.end()) present.erase(found);
    }
}

std::string MACRO_names::translate(const std::string& line) const {
    std::string translated;
    for (std::size_t at = 0; at < line.size();) {
        const auto found =
            std::ranges::find_if(m_present, [&](const auto& names) { return stands_at(line, at, names.first); });
        if (found == m_present.end()) {
            translated += line[at++];
            continue;
        }
        const auto& [recorded, present] = *found;
        if (present.empty()) throw UI_refused("It made " + recorded + " when it was recorded, and hasn't this time.");
        translated += present;
        at += recorded.size();
    }
    return translated;
}
