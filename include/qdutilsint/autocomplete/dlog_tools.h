// What the text fields of dialogs share: completion while the user types, recent values, descriptions of expressions.
//
// A component holds a DLOG__completion_data_t and hands the events of its text item on to the handlers:
//   {MT_TEXT, "Width", &text, MT_on(MT_CHANGED, changed, this), MT_on(MT_KEY, DLOG__complete_common_prefix_cb, &data),
//    MT_on(MT_COMPLETION_CHOSEN, DLOG__completion_chosen_cb, &data),
//    MT_on(MT_COMPLETION_HIGHLIGHTED, DLOG__completion_chosen_cb, &data)}
// where "changed" calls DLOG__search_completion_cb.
#pragma once
#include <map>

#include "modelstore/exp.h"
#include "qdutilsint/autocomplete/dictionary.h"
#include "widgetry/dialogs/mt.h"

// ---- Completion ----
struct DLOG__completion_data_t {
    static constexpr int most_matches = 255;
    QDUTILSINT_EXPORT ~DLOG__completion_data_t();  // no object stays lit when the field goes

    DLOG__completion_tree* qualified;    // where the last name with a "." was looked up
    DLOG__completion_tree* extra_words;  // the field's own, beside those of the dictionaries; may be null
    DLOG__completion_tree* extra_unit_words;
    QDS::GatewayUI::Autocomplete::AutocompleteOptions* options;  // the component's
    bool list_shown;                                             // rather than how many words there are
    bool list_functions, highlight_objects;
    bool activate;               // a choice activates the field; for the component
    int token_start, token_end;  // what a choice replaces, in bytes
    DLOG__completion_tree* matches[most_matches];
    int match_count;
    DLG_cb_data_s* dialog;                               // of the last search
    long words_freed;                                    // when the matches were found; nodes may have gone since
    std::map<std::string, std::string> described_words;  // by their texts in the list, which hold a description
};
QDUTILSINT_EXPORT void DLOG_initialize_record_structure(DLOG__completion_data_t* data, bool list_functions,
                                                        bool highlight_objects, bool activate,
                                                        DLOG__completion_tree* extra_words,
                                                        DLOG__completion_tree* extra_unit_words,
                                                        QDS::GatewayUI::Autocomplete::AutocompleteOptions* options);
QDUTILSINT_EXPORT void DLOG_initialize_completion_data(DLOG__completion_data_t* data);  // loads the dictionaries

enum { DLOG_list_functions = 1, DLOG_highlight_objects = 2, DLOG_activate = 3 };
QDUTILSINT_EXPORT void DLOG__set_completion_flag(DLOG__completion_data_t* data, int which, const bool* value);
QDUTILSINT_EXPORT bool* DLOG__completion_flag_address(DLOG__completion_data_t* data, int which);

// Handlers, for fields of 8-bit and of international text.
QDUTILSINT_EXPORT void DLOG__search_completion_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                  QDUI_value_cb_s* value, bool initial_list);
QDUTILSINT_EXPORT void DLOG__search_completion_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                      QDUI_value_cb_s* value, bool initial_list);
QDUTILSINT_EXPORT void DLOG__completion_chosen_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                  QDUI_value_cb_s* value);  // or highlighted
QDUTILSINT_EXPORT void DLOG__completion_chosen_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                      QDUI_value_cb_s* value);
QDUTILSINT_EXPORT void DLOG__complete_common_prefix_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                       QDUI_value_cb_s* value);  // a backquote asks for it
QDUTILSINT_EXPORT void DLOG__complete_common_prefix_iti_cb(DLG_cb_data_s* dialog, DLOG__completion_data_t* data,
                                                           QDUI_value_cb_s* value);
QDUTILSINT_EXPORT void DLOG_search_dictionary(DLOG__completion_data_t* data, QDUI_value_cb_s* value);  // no dialog

QDUTILSINT_EXPORT void DLOG_invalidate_typing_completion_tree();

// Under automated test lists are kept here and not shown. No texts empty it, others are added.
QDUTILSINT_EXPORT void DLOG_update_match_string(int count, TEXT_s** texts);
QDUTILSINT_EXPORT std::vector<QDS::UString>& DLOG_get_match_string();

// ---- Kept for whoever asks ----
QDUTILSINT_EXPORT void DLOG_register_exp_select_function(void (*function)(QDS::EXP_generic*));
QDUTILSINT_EXPORT void DLOG_call_exp_select_function(QDS::EXP_generic* expression);
QDUTILSINT_EXPORT void DLOG_set_req_drop_exp(const char* name);
QDUTILSINT_EXPORT const char* DLOG_get_req_drop_exp();  // null before the first was set

// ---- Descriptions ----
QDUTILSINT_EXPORT QDS::UString DLOG_get_exp_description(QDS::EXP_generic* expression);
// Of the expressions that a formula uses, a line for each. The error is 0, or why the formula can't be read.
QDUTILSINT_EXPORT QDS::UString DLOG_format_exp_description_list(const QDS::UString& formula, int* error);
QDUTILSINT_EXPORT char* DLOG_format_exp_description_list(const char* formula);  // null for none; SM_free frees it

// ---- Recent values ----
// The type is "Number", "String", "Integer" or "Boolean"; numbers are kept for each measure. Of the six values, the
// first two were inserted into formulas, the others committed by fields.
constexpr int DLOG_saved_value_count = 6;
QDUTILSINT_EXPORT const char* DLOG__ask_saved_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure, int index);
QDUTILSINT_EXPORT const char* DLOG__ask_saved_value_label(const char* type, QDS::Part::Unit::MeasureRef measure,
                                                          int index);  // short enough for a menu
QDUTILSINT_EXPORT void DLOG__save_committed_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure,
                                                  const char* value, int unit_id, const char* formula);
QDUTILSINT_EXPORT void DLOG__save_inserted_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure,
                                                 const char* text);
QDUTILSINT_EXPORT void DLOG__reset_saved_values();
