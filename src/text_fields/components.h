// What these component types and the expression field share.
#pragma once
#include "qdutilsint/text_fields/text_fields.h"
#include "widgetry/dialogs/mt_component_type.h"

inline constexpr const char* DLOG_source = "dlog_comp";  // of assertions and translated texts
inline constexpr int DLOG_item_flag = 7;                 // an attribute that is handed on to the text item
inline constexpr int DLOG_most_characters = 1004;
inline constexpr int DLOG_application_without_menus = 67;  // nor does it add to the recent values

void DLOG__register_strings();
void DLOG__register_buttons();

// The name of an item in recorded macros, with what the caller computes to tell its fields apart.
std::string DLOG__compute_identifier(DLOG_sid_compute_cb_t compute, void* data);
MT_attribute DLOG__make_identifier(const std::string& item, const std::string& computed);

char* DLOG__copy_property(const std::string& text);  // for SM_free; null for an empty one

// Expressions, functions and units: of the work part, or of another one.
void DLOG__fill_options(QDS::GatewayUI::Autocomplete::AutocompleteOptions* options, tag_t other_part = NULL_TAG);
