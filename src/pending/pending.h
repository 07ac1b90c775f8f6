// Functions that are called already and not built yet stand in this folder, one pair of files for each subject. Whoever
// builds one declares it in its own header and takes it out here.
#pragma once
#include <source_location>

#include "corebase/error.h"

// Logs the function that calls this, and gives back its answer: "cancelled", "none" or an error, never a success.
template <class Answer = int>
Answer pending(Answer answer = {}, std::source_location place = std::source_location::current()) {
    ERROR_lprintf("Not available yet: %s\n", place.function_name());
    return answer;
}
