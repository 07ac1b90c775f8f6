// For the application's automated tests: each searches as a text field would, and writes what it finds to an XML file
// in the folder. The file is named after the dictionaries and the text: "expression_function_unit_m". Where no
// dictionary is left to search, those three are.
#pragma once
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::GatewayUI::Autocomplete {

// Shared dictionaries, by the texts of their identifiers; other texts are skipped.
QDUTILSINT_EXPORT void KQTATSearchDictionary(const UString& text, const char* folder,
                                             std::vector<UString>& dictionaries);
QDUTILSINT_EXPORT void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type);
// The words, in a "USER_DICTIONARY" or a "UNIT_USER_DICTIONARY".
QDUTILSINT_EXPORT void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                                                 std::vector<UString>& words);

}  // namespace QDS::GatewayUI::Autocomplete
