// The words that customer defaults have for the values of an assembly's load options.
#pragma once

enum class DEFAULTS_load_option { substitution, search, failure, managed_search };
const char* DEFAULTS_ask_load_text(DEFAULTS_load_option option, int value);  // null when there is none
