// After the curves of sections were replaced: which new curve takes the place of which old one. What is plain is paired
// without a word; for the rest the user gets the Replacement Assistant.
#pragma once
#include "qdutilsint/export.h"
#include "spacework/section_mapping.h"

enum UI_SC_section_mapping_status_t {
    UI_SC_MAPPING_NONE = 0,
    UI_SC_MAPPING_CANCELLED = 1,
    UI_SC_MAPPING_PARTIAL = 2,  // some curves have no partner
    UI_SC_MAPPING_COMPLETE = 3
};

// The sections were prepared before their curves were replaced. Question and callback may be null, for the standard
// ones. With ask_user, the user is asked before the assistant opens, and told of curves that are needed no more.
// Failures are raised; the caller undoes them, and a cancelled run, to its own mark.
QDUTILSINT_EXPORT UI_SC_section_mapping_status_t UI_SC_section_mapping(int num_sections, const tag_t* sections,
                                                                       const char* question,
                                                                       SC_replace_references_t callback,
                                                                       void* client_data, bool clean_mapping_data,
                                                                       bool ask_user);
// The assistant for any two lists of curves. The user's pairs are written into the mapping, whose other entries stay.
QDUTILSINT_EXPORT UI_SC_section_mapping_status_t UICurveMapping(std::vector<tag_t>& old_curves,
                                                                std::vector<tag_t>& new_curves,
                                                                std::map<tag_t, tag_t>& mapping, const char* question,
                                                                bool ask_user);

QDUTILSINT_EXPORT void UI_SC_section_prepare_mapping_data(int n, const tag_t* sections);  // they remember their curves
QDUTILSINT_EXPORT void UI_SC_section_clean_mapping_data(int n, const tag_t* sections);    // they forget them

namespace QDS::SI {
// Ends the sketcher's record of sections with errors; with the flag, those of features forget their old curves.
QDUTILSINT_EXPORT void DestroySectionErrorCodeMap(bool clean_mapping_data);
QDUTILSINT_EXPORT void CleanSectionsMappingData();
// In its place, the edited sections that the running update has seen forget theirs.
QDUTILSINT_EXPORT void CleanSectionsMappingDataInSuperSectionEdit();
}  // namespace QDS::SI
