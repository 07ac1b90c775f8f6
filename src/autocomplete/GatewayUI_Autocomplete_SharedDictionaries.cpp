// What other libraries do with the shared dictionaries, which they know by identifier only.
#include "qdutilsint/autocomplete/attribute_dictionaries.h"

namespace QDS::GatewayUI::Autocomplete {

static Dictionary* shared(DictionaryID id) {
    return DictionaryManager::IsShared(id) ? DictionaryManager::GetInstance()->GetDictionary(id, false) : nullptr;
}

void LoadDictionary(DictionaryID id) {
    if (Dictionary* dictionary = shared(id)) dictionary->LoadDictionary();
}
void ClearDictionary(DictionaryID id) {
    if (Dictionary* dictionary = shared(id)) dictionary->ClearDictionary();
}
bool IsDictionaryInvalid(DictionaryID id) {
    const Dictionary* dictionary = shared(id);
    return !dictionary || dictionary->IsInvalid();
}
void SetDictionaryInvalid(DictionaryID id, bool invalid) {
    if (Dictionary* dictionary = shared(id)) dictionary->SetInvalid(invalid);
}

// ---- Attributes ----
static AttributeDictionary* GetAttributeDictionary(DictionaryID id) {
    const auto find = [](DictionaryID one) { return dynamic_cast<AttributeDictionary*>(shared(one)); };
    AttributeDictionary* found = nullptr;
    if (id == OBJECT_ATTRIBUTE) found = find(OBJECT_ATTRIBUTE);
    if (id == PART_ATTRIBUTE || id == WORK_PART_ATTRIBUTE) {
        found = find(PART_ATTRIBUTE);  // of the whole assembly; loaded only when the user wants it
        if (!found || found->IsInvalid()) found = find(WORK_PART_ATTRIBUTE);
        if (found) found->LoadDictionary();
    }
    return found && !found->IsInvalid() ? found : nullptr;
}

UString AskAttributeTitle(DictionaryID id, UString name) {
    UString title = name;
    if (AttributeDictionary* dictionary = GetAttributeDictionary(id)) dictionary->GetAttributeTitle(name, title);
    return title;
}
UString AskAttributeAlias(DictionaryID id, UString title) {
    UString alias;
    if (AttributeDictionary* dictionary = GetAttributeDictionary(id)) dictionary->GetAttributeAlias(title, alias);
    return alias;
}
UString AskAttributeAliasWithSuffix(DictionaryID id, UString title) {
    UString alias;
    if (AttributeDictionary* dictionary = GetAttributeDictionary(id))
        dictionary->GetAttributeAliasWithSuffix(title, alias);
    return alias;
}
Attr::Type AskAttributeDataType(DictionaryID id, const UString& title) {
    Attr::Type type{};
    if (AttributeDictionary* dictionary = GetAttributeDictionary(id)) dictionary->GetAttributeDataType(title, type);
    return type;
}
bool IsAttributeAlias(DictionaryID id, UString word) {
    UString title;
    AttributeDictionary* dictionary = GetAttributeDictionary(id);
    return dictionary && dictionary->GetAttributeTitle(word, title);
}

}  // namespace QDS::GatewayUI::Autocomplete
