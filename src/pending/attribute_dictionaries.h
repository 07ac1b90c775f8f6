/*
 * Declares three dictionary searches for autocompletion; two report through a vector, the third
 * has neither a vector nor a return value.
 */
#pragma once
#include "qdutilsint/services/library_interfaces.h"

namespace QDS::GatewayUI::Autocomplete {
void KQTATSearchDictionary(const UString& text, const char* folder, std::vector<UString>& dictionaries);
void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                               std::vector<UString>& words);
void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type);
}  // namespace QDS::GatewayUI::Autocomplete
