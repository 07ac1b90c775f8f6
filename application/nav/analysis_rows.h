// What the Part Navigator lets the user do with analyses.
#pragma once
#include "shapeops/ao.h"

std::vector<QDS::AO*> ask_all_analyses(tag_t part);  // also those whose objects are suppressed, the oldest first
std::vector<QDS::AO*> ask_analyses_of_feature(QDS::OM::TaggedObject* feature);  // of what it makes; each once
void edit_analysis(QDS::AO* analysis);                                          // in the dialog of its kind
bool can_edit_analysis(const QDS::AO& analysis);
void show_parents_of_analyses(const std::vector<tag_t>& analyses, bool show);
