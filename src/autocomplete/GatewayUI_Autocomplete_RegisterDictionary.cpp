#include <algorithm>

#include "corebase/error.h"
#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

// ---- Identifiers ----
static constexpr const char* texts[] = {"EXPRESSION",           "FUNCTION",        "UNIT",      "PART_ATTRIBUTE",
                                        "WX_PROPERTY",          "USER_DICTIONARY", "HQ_BITMAP", "WORK_PART_ATTRIBUTE",
                                        "UNIT_USER_DICTIONARY", "OBJECT_ATTRIBUTE"};

bool DictionaryIDEnumString::To(const UString& text, DictionaryID& id) {
    const auto found = std::ranges::find(texts, text, [](const char* one) { return UString(one); });
    if (found == std::end(texts)) return false;
    id = static_cast<DictionaryID>(found - texts);
    return true;
}
UString DictionaryIDEnumString::From(const DictionaryID& id) {
    return static_cast<std::size_t>(id) < std::size(texts) ? texts[id] : "";
}

// ---- Making ----
static std::map<DictionaryID, Dictionary* (*)()>& classes() {
    static auto& classes = *new std::map<DictionaryID, Dictionary* (*)()>;
    return classes;
}
DictionaryRegistrant::DictionaryRegistrant(DictionaryID id, Dictionary* (*create)()) { classes()[id] = create; }

Dictionary* CreateDictionary(DictionaryID id) {
    const UString text = DictionaryIDEnumString::From(id);
    if (text.empty()) {
        ERROR_assertion_failed("GatewayUI_Autocomplete_RegisterDictionary", __LINE__, "Dictionary ID out of range!");
        return nullptr;
    }
    const auto found = classes().find(id);
    if (found != classes().end()) return found->second();
    ERROR_lprintf("Autocomplete: there is no dictionary %s.\n", text.c_str());
    return nullptr;
}

// ---- Sharing ----
DictionaryManager* DictionaryManager::GetInstance() {
    static auto* const manager = new DictionaryManager;
    return manager;
}
bool DictionaryManager::IsShared(DictionaryID id) { return id != USER_DICTIONARY && id != UNIT_USER_DICTIONARY; }

Dictionary* DictionaryManager::GetDictionary(DictionaryID id, bool private_dictionary) {
    if (private_dictionary || !IsShared(id)) return CreateDictionary(id);
    const auto [place, is_new] = m_dictionaries.try_emplace(id);
    if (is_new) place->second.reset(CreateDictionary(id));
    return place->second.get();
}

bool DictionaryManager::ValidateTokenProcessingStyle(const AutocompleteOptions& options) const {
    std::set<bool> styles;
    for (const AutocompleteOption* option : options)
        if (const Dictionary* dictionary = option->GetDictionary()) styles.insert(dictionary->HasTokenProcessing());
    return styles.size() < 2;
}

}  // namespace QDS::GatewayUI::Autocomplete
