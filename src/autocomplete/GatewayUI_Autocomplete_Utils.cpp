
#include "corebase/cfi.h"
#include "corebase/clock.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/installation.h"
#include "corebase/xml.h"
#include "qdutilsint/autocomplete/GatewayUI_configured_bitmaps.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/autocomplete/property_dictionary.h"
#include "qdutilsint/autocomplete/test_hooks.h"

namespace QDS::GatewayUI::Autocomplete {

namespace {
class Search {
public:
    Search() = default;
    Search(const Search&) = delete;
    ~Search() { ClearAutocompleteOptions(m_options); }
    Dictionary* Add(DictionaryID id) {
        return (*m_options.insert(new AutocompleteOption(id, false)).first)->GetDictionary();
    }
    void Dump(const UString& text, const std::string& folder);

private:
    std::string FileName(const UString& text) const;
    std::vector<UString> Find(const UString& text);

    AutocompleteOptions m_options;
};
}  // namespace

std::string Search::FileName(const UString& text) const {
    std::multiset<UString> dictionaries;
    for (const AutocompleteOption* option : m_options)
        dictionaries.insert(DictionaryIDEnumString::From(option->GetDictionary()->GetDictionaryID()).to_lower());
    UString name;
    for (const UString& dictionary : dictionaries) name += dictionary + "_";
    return CFI_make_filename((name + text).to_locale());  // "m/s" names no folder
}

std::vector<UString> Search::Find(const UString& text) {
    DLOG__completion_data_t data;
    DLOG_initialize_record_structure(&data, true, false, false, nullptr, nullptr, &m_options);
    DLOG_initialize_completion_data(&data);
    QDUI_value_cb_s value{.reason = MT_CHANGED, .text = text.to_locale()};
    DLOG_search_dictionary(&data, &value);
    const std::vector<UString> matches = DLOG_get_match_string();
    DLOG_update_match_string(0, nullptr);
    return matches;
}

void Search::Dump(const UString& text, const std::string& folder) {
    using namespace pvtbl_qdxml;
    if (m_options.empty())
        for (const DictionaryID id : {EXPRESSION, FUNCTION, UNIT}) Add(id);

    XERCES_DOM_ctx document;
    XERCES_DOM_node* list = create_document(&document, "AutocompleteList");
    const date_s now = CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time());
    set_attribute(list, "author", SYS_ask_build_display_name().c_str());
    set_attribute(list, "date", CLOCK_format_date_time(now, CLOCK_date_with_month_name, CLOCK_no_time).c_str());
    set_attribute(list, "time", CLOCK_format_date_time(now, CLOCK_no_date, CLOCK_time).c_str());
    for (const UString& word : Find(text)) {
        XERCES_DOM_node* match = create_element(&document, "Match");
        set_attribute(match, "value", word.c_str());
        append_child(list, match);
    }

    const std::string file = CFI_merge_filespec(folder, FileName(text), CFI_completion_dump);
    if (CFI_create_directory(folder) || write_file(&document, file))
        ERROR_lprintf("Autocomplete: the matches could not be written to %s.\n", file.c_str());
}

static void load_sample_bitmaps(Dictionary* dictionary) {
    Gateway::ConfigurationBitmap* configured = Gateway::CondFormat::AskConfiguredBitmaps();
    if (!configured->GetCategories().empty()) return;
    dictionary->SetInvalid(false);  // or the search would empty it
    const std::string delimiter = CFI_append_delimiter();
    const UString file = UString::format("%s%sparts%sautocomplete%sbitmap_config.xml",
                                         ENV_translate_variable("CORVID_GROUP_ROOT"), delimiter, delimiter, delimiter);
    GatewayUI_loadConfiguredBitmaps(file, configured, dictionary);
}

static void prepare(Dictionary* dictionary) {
    if (dictionary->GetDictionaryID() == HQ_BITMAP)
        load_sample_bitmaps(dictionary);
    else if (dictionary->GetDictionaryID() == PART_ATTRIBUTE)
        static_cast<PartAttributeDictionary*>(dictionary)->ForceLoadDictionary(false);
    else
        dictionary->LoadDictionary();
}

void KQTATSearchDictionary(const UString& text, const char* folder, std::vector<UString>& dictionaries) {
    Search search;
    for (const UString& name : dictionaries)
        if (DictionaryID id{}; DictionaryIDEnumString::To(name, id) && DictionaryManager::IsShared(id))
            prepare(search.Add(id));
    search.Dump(text, folder);
}

void KQTATSearchWXDictionary(const UString& text, const char* folder, const UString& object_type) {
    Search search;
    auto* properties = static_cast<WXPropertyDictionary*>(search.Add(WX_PROPERTY));
    prepare(properties);
    properties->SetWXPropertyDictionaryType(object_type);
    search.Dump(text, folder);
}

void KQTATSearchUserDictionary(const UString& text, const char* folder, const UString& dictionary,
                               std::vector<UString>& words) {
    Search search;
    if (DictionaryID id{}; DictionaryIDEnumString::To(dictionary, id) && !DictionaryManager::IsShared(id)) {
        Dictionary* own = search.Add(id);
        for (const UString& word : words) own->AddString(word);
    }
    search.Dump(text, folder);
}

}  // namespace QDS::GatewayUI::Autocomplete
