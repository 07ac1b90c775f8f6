// Questions that the user may answer once and for all.
#pragma once
#include <string>
#include <vector>

// MT_OK for yes, MT_CANCEL for no.
int MT_user_controlled_question(const std::string& identifier, const std::string& title,
                                const std::vector<std::string>& lines);
