// The dialog for choosing a member of a part family.
#pragma once
#include "groupwork/family.h"

// Answers MT_OK, MT_BACK or MT_CANCEL. The template itself is offered too.
int UI_FAM_select_member(const std::string& template_file, KQ_FAM_intent_data_s* intent, bool* template_chosen);
