#include "src/dlog_comp/components.h"

#include "corebase/env.h"
#include "corebase/error.h"

using namespace QDS::GatewayUI::Autocomplete;

void DLOG_register_ui_component() {
    DLOG__register_expression();
    DLOG__register_strings();
    DLOG__register_buttons();
}

bool DLOG_allow_component() {
    static const bool allowed = !QDS::System::EnvironmentVariable("QDUI_DISABLE_DL_COMPONENTS").IsSet();
    return allowed;
}

MT_attribute DLOG__make_identifier(const char* item, DLOG_sid_compute_cb_t compute, void* data) {
    std::string identifier = item;
    if (MT_is_macro_in_action() && ERROR_check(compute && data, DLOG_source, "Cannot invoke sid_compute_cb")) {
        QDS::UString text;
        identifier += "/" + compute(&text, data)->to_locale();
    }
    return {MT_IDENTIFIER, identifier.c_str()};
}

void DLOG__fill_options(AutocompleteOptions* options, tag_t other_part) {
    for (const DictionaryID id : {EXPRESSION, FUNCTION, UNIT}) {
        auto* option = new AutocompleteOption(id, other_part != NULL_TAG);
        if (other_part && option->GetDictionary()) option->GetDictionary()->SetPartContext(other_part);
        options->insert(option);
    }
}
