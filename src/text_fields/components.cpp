#include "src/text_fields/components.h"

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/sm.h"

using namespace QDS::GatewayUI::Autocomplete;

bool DLOG_allow_component() {
    static const bool allowed = !QDS::System::EnvironmentVariable("QDUI_DISABLE_DL_COMPONENTS").IsSet();
    return allowed;
}

std::string DLOG__compute_identifier(DLOG_sid_compute_cb_t compute, void* data) {
    QDS::UString text;
    return ERROR_check(compute, DLOG_source, "Cannot invoke sid_compute_cb") ? compute(&text, data)->to_locale() : "";
}

MT_attribute DLOG__make_identifier(const std::string& item, const std::string& computed) {
    return {MT_IDENTIFIER, (computed.empty() ? item : item + "/" + computed).c_str()};
}

char* DLOG__copy_property(const std::string& text) { return text.empty() ? nullptr : SM_string_copy(text.c_str()); }

void DLOG__fill_options(AutocompleteOptions* options, tag_t other_part) {
    for (const DictionaryID id : {EXPRESSION, FUNCTION, UNIT}) {
        auto* option = new AutocompleteOption(id, other_part != NULL_TAG);
        if (other_part && option->GetDictionary()) option->GetDictionary()->SetPartContext(other_part);
        options->insert(option);
    }
}
