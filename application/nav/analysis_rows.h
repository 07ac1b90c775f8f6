// What the Part Navigator lets the user do with analyses.
#pragma once
#include "corebase/om_set.h"
#include "shapeops/ao.h"

std::vector<QDS::AO*> ask_all_analyses(tag_t part);  // also those whose objects are suppressed, the oldest first
std::vector<QDS::AO*> ask_analyses_of_feature(QDS::OM::TaggedObject* feature);  // of what it makes; each once
QDS::OM::Set ask_analyses_of_woken();   // of what the running update has put to sleep or woken
void edit_analysis(QDS::AO* analysis);  // in the dialog of its kind
bool can_edit_analysis(const QDS::AO& analysis);
void show_parents_of_analyses(const std::vector<tag_t>& analyses, bool show);
