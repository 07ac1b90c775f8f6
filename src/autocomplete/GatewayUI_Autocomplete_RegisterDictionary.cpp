#include <algorithm>

#include "corebase/error.h"
#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

// ---- Identifiers ----
static std::map<UString, DictionaryID>& identifiers() {
    static auto& identifiers = *new std::map<UString, DictionaryID>{{"EXPRESSION", EXPRESSION},
                                                                    {"FUNCTION", FUNCTION},
                                                                    {"UNIT", UNIT},
                                                                    {"PART_ATTRIBUTE", PART_ATTRIBUTE},
                                                                    {"WX_PROPERTY", WX_PROPERTY},
                                                                    {"USER_DICTIONARY", USER_DICTIONARY},
                                                                    {"HQ_BITMAP", HQ_BITMAP},
                                                                    {"WORK_PART_ATTRIBUTE", WORK_PART_ATTRIBUTE},
                                                                    {"UNIT_USER_DICTIONARY", UNIT_USER_DICTIONARY},
                                                                    {"OBJECT_ATTRIBUTE", OBJECT_ATTRIBUTE}};
    return identifiers;
}

const std::map<UString, DictionaryID>& DictionaryIDEnumString::GetMap() { return identifiers(); }
void DictionaryIDEnumString::RegisterEnumerator(DictionaryID id, const char* text) { identifiers()[text] = id; }

bool DictionaryIDEnumString::To(const UString& text, DictionaryID& id) {
    const auto found = GetMap().find(text);
    if (found == GetMap().end()) return false;
    id = found->second;
    return true;
}
UString DictionaryIDEnumString::From(const DictionaryID& id) {
    const auto names_it = [id](const auto& entry) { return entry.second == id; };
    return std::ranges::count_if(GetMap(), names_it) == 1 ? std::ranges::find_if(GetMap(), names_it)->first : "";
}

// ---- Making ----
static std::map<DictionaryID, Dictionary* (*)()>& classes() {
    static auto& classes = *new std::map<DictionaryID, Dictionary* (*)()>;
    return classes;
}
DictionaryRegistrant::DictionaryRegistrant(DictionaryID id, Dictionary* (*create)()) { classes()[id] = create; }

Dictionary* CreateDictionary(DictionaryID id) {
    if (id < EXPRESSION || id > OBJECT_ATTRIBUTE) {
        ERROR_assertion_failed("GatewayUI_Autocomplete_RegisterDictionary", __LINE__, "Dictionary ID out of range!");
        return nullptr;
    }
    const auto found = classes().find(id);
    if (found != classes().end()) return found->second();
    ERROR_lprintf("Autocomplete: there is no dictionary %s.\n", DictionaryIDEnumString::From(id).c_str());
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
