// For what lasts only until the user turns to something else.
#pragma once
#include <functional>

#include "corebase/listeners.h"
#include "userwords/words.h"

// Told of each step before it is carried out: its verb, and the words behind that.
QDS::Listeners<std::function<void(const std::string&, const UI_words&)>>& UI_before_step();
