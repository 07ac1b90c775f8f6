// What the user is told when not all can be exported. Those that answer say whether to go on.
#pragma once
#include <optional>

#include "qdutilsint/part_files/ui_part_export.h"

std::optional<bool> UI_PART_export__report_uncuttable(const std::vector<tag_t>& objects);  // nothing: there are none
bool UI_PART_export__report_briefly(const UI_PART_export_set& staying, const UI_PART_export_set& selected, bool cut);
bool UI_PART_export__report_with_details(const UI_PART_export_set& staying, const UI_PART_export_set& selected,
                                         bool cut);
void UI_PART_export__report_partly_loaded(const UI_PART_export_set& selected, bool cut);
void UI_PART_export__report_nothing_exportable(const std::vector<tag_t>& objects);

tag_t UI_PART_export__ask_part(tag_t object);  // of an occurrence, that of its prototype
void UI_PART_export__build_transfer_set(UI_PART_export_sets_s* sets);
bool UI_PART_export__has_dart(const UI_PART_export_set& set);
