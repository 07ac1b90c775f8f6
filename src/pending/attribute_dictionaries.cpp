/*
 * Each dictionary search logs its name and leaves the vectors alone, so pass them empty if old
 * contents mustn't be taken for results.
 */
#include "src/pending/attribute_dictionaries.h"

#include "src/pending/pending.h"

namespace QDS::GatewayUI::Autocomplete {
void KQTATSearchDictionary(const UString&, const char*, std::vector<UString>&) { pending(); }
void KQTATSearchUserDictionary(const UString&, const char*, const UString&, std::vector<UString>&) { pending(); }
void KQTATSearchWXDictionary(const UString&, const char*, const UString&) { pending(); }
}  // namespace QDS::GatewayUI::Autocomplete
