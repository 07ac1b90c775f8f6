#include <algorithm>

#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

static long options_made = 0;

AutocompleteOption::AutocompleteOption(DictionaryID id, bool private_dictionary)
    : m_dictionary(DictionaryManager::GetInstance()->GetDictionary(id, private_dictionary)),
      m_private_dictionary(private_dictionary || !DictionaryManager::IsShared(id)),
      m_number(++options_made) {}
AutocompleteOption::~AutocompleteOption() {
    if (m_private_dictionary) delete m_dictionary;
}

bool AutocompleteOption::Filter(const UString& word) {
    return std::ranges::all_of(m_filters, [&](const auto& filter) { return filter->FilterNode(word); });
}
void AutocompleteOption::AddFilter(IDictionaryFilter* filter) { m_filters.emplace_back(filter); }
void AutocompleteOption::ClearFilter() { m_filters.clear(); }

void ClearAutocompleteOptions(AutocompleteOptions& options) {
    for (const AutocompleteOption* option : std::exchange(options, {})) delete option;
}
bool IsInitialListEnabled(const AutocompleteOptions& options) {
    return std::ranges::all_of(options, &AutocompleteOption::GetInitialList);
}

}  // namespace QDS::GatewayUI::Autocomplete
