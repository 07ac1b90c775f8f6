#include <algorithm>
#include <sstream>

#include "completion_tree.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/autocomplete/property_dictionary.h"
#include "widgetry/dialogs/message.h"

namespace QDS::GatewayUI::Autocomplete {

using namespace DataManagement::Model::Gateway;
using DataManagement::OperationError;
using DataManagement::ReportsUnavailable;
using DataManagement::Services::ReportService;
using DataManagement::Services::ServiceFactory::GetReportService;

// ---- The sample that stands in for the service under automated test ----
//   BEGIN_TYPE
//   type$display name
//   property$unused$display name$True
static std::vector<UString> split_fields(const std::string& line, std::size_t count) {
    std::vector<UString> fields;
    std::istringstream text(line);
    for (std::string field; std::getline(text, field, '$');) fields.emplace_back(field);
    fields.resize(count);
    return fields;
}

static ReportService LoadPropDescAndTypeDispNameFromFile() {
    const char* root = ENV_translate_variable("CORVID_GROUP_ROOT");
    std::ifstream file =
        CFI_open_file(UString::format(R"(%s\parts\autocomplete\wx_property_sample.txt)", root).to_locale());
    ReportService sample;
    std::optional<UString> type;
    bool is_first_list = false;  // a type keeps the first list that it gets
    for (std::string line; CFI_read_line(file, &line);) {
        if (line.starts_with("BEGIN_TYPE")) {
            if (!CFI_read_line(file, &line)) break;
            const std::vector<UString> names = split_fields(line, 2);
            type = names[0];
            sample.types[*type].display_name = names[1];
            is_first_list = sample.types[*type].properties.empty();
        } else if (type && !line.starts_with('#')) {
            enum { internal_name, unused, display_name, taken, field_count };
            const std::vector<UString> fields = split_fields(line, field_count);
            if (!fields[taken].equal_i("True")) continue;
            if (is_first_list) sample.types[*type].properties.push_back(fields[internal_name]);
            sample.properties.insert({fields[internal_name], {*type, fields[display_name]}});
        }
    }
    return sample;
}

// ---- Asking ----
static const ReportService& service() {
    static const ReportService missing{.types = {}, .properties = {}, .reachable = false};
    return GetReportService() ? *GetReportService() : missing;
}

static const ReportService& source_of_words() {
    if (!Dictionary::IsCorvidRunning()) return service();
    static const ReportService sample = LoadPropDescAndTypeDispNameFromFile();
    return sample;
}

static void tell_if_unavailable(const OperationError& error) {
    if (error.HasAnyErrors(ReportsUnavailable)) mtErrorDialog(VISTEL_ask_title(), {ERROR_decode(ReportsUnavailable)});
}

// Reports the error, if there is one.
static bool failed(const OperationError& error, const char* operation) {
    for (const int code : error.codes) ERROR_lprintf("%s failed: %s\n", operation, ERROR_decode(code).c_str());
    tell_if_unavailable(error);
    return error.HasAnyErrors();
}

namespace {
struct DisplayNames {
    UString type, property;
    bool complete() const { return !type.empty() && !property.empty(); }
    UString joined() const { return UString::format("%s (%s)", property, type); }
};
}  // namespace

static std::optional<DisplayNames> ask_display_names(const ReportService& source, const UString& property) {
    DisplayNames names;
    OperationError error;
    source.GetTypeAndPropertyDisplayName(property, names.type, names.property, error);
    return failed(error, "GetTypeAndPropertyDisplayName") ? std::nullopt : std::optional(names);
}

// ---- Words ----
void WXPropertyDictionary::LoadDictionary() {
    if (!IsInvalid()) return;
    OperationError error;
    m_type_display_names = source_of_words().GetTypeToTypeDisplayNameMap(error);
    if (failed(error, "GetTypeToTypeDisplayNameMap")) return m_type_display_names.clear();
    for (const auto& [internal_name, display_name] : m_type_display_names)
        if (!LoadType(internal_name, display_name)) return;
    if (!m_words.empty()) SetWXPropertyDictionaryType(m_words.begin()->first);
    SetInvalid(false);
}

bool WXPropertyDictionary::LoadType(const UString& internal_name, const UString& display_name) {
    OperationError error;
    const std::vector<UString> properties = source_of_words().GetTypeAndPropertyIntNameList(internal_name, error);
    if (failed(error, "GetTypeAndPropertyIntNameList")) return false;
    std::vector<UString> words;
    for (const UString& property : properties) {
        const std::optional<DisplayNames> names = ask_display_names(source_of_words(), property);
        if (!names) return false;
        if (!names->complete()) continue;
        words.push_back(names->property);
        m_internal_names.try_emplace(names->joined().to_lower(), property);
    }
    if (const auto [list, is_new] = m_words.try_emplace(display_name); is_new)
        for (const UString& word : words) DLOG__insert_completion_word(&list->second, word, "", false, NULL_TAG);
    return true;
}

void WXPropertyDictionary::ClearDictionary() {
    Dictionary::ClearDictionary();
    for (auto& [type, words] : m_words) DLOG__free_completion_tree(&words);
    m_words.clear();
    m_lent = nullptr;
}

void WXPropertyDictionary::SetWXPropertyDictionaryType(const UString& type_display_name) {
    const auto found = m_words.find(type_display_name);
    if (found == m_words.end())
        return ERROR_assertion_failed("GatewayUI_Autocomplete_WXPropertyDictionary", __LINE__,
                                      "WX Property  invalid object type!");
    if (m_lent) std::swap(*m_lent, m_tree);
    DLOG__free_completion_tree(&m_tree);  // words that were added while there was no type
    m_lent = &found->second;
    std::swap(*m_lent, m_tree);
    m_current_type = type_display_name;
}

static const DictionaryRegistrant registrant{WX_PROPERTY, []() -> Dictionary* { return new WXPropertyDictionary; }};

// ---- Names ----
UString WXPropertyDictionary::GetWXPropertyDisplayName(const UString& internal_name) const {
    const std::optional<DisplayNames> names = ask_display_names(service(), internal_name);
    if (!names) return internal_name;
    OperationError error;
    const int type = service().GetServerPropertyType(internal_name, error);
    if (failed(error, "GetServerPropertyType")) return internal_name;
    if (!names->complete()) return "";
    return type == CriteriaTargetProperty || type == CriteriaProperty ? names->property : names->joined();
}

UString WXPropertyDictionary::GetWXPropertyInternalName(const UString& display_name) {
    for (const UString& name : {display_name, DisplayNames{m_current_type, display_name}.joined()})
        if (const auto found = m_internal_names.find(name.to_lower()); found != m_internal_names.end())
            return found->second;
    return "";
}

UString WXPropertyDictionary::GetTypeDisplayName(const UString& internal_name) const {
    const auto found = m_type_display_names.find(internal_name);
    return found == m_type_display_names.end() ? "" : found->second;
}

UString WXPropertyDictionary::GetTypeInternalName(const UString& display_name) const {
    for (const auto& [internal_name, shown] : m_type_display_names)
        if (shown.equal_i(display_name)) return internal_name;
    return "";
}

bool WXPropertyDictionary::ValidateWXPropertyDisplayName(UString display_name) {
    return m_internal_names.contains(display_name.to_lower());
}

bool WXPropertyDictionary::ValidateWXPropertyInternalName(UString internal_name) const {
    const std::optional<DisplayNames> names = ask_display_names(service(), internal_name);
    return names && names->complete();
}

// ---- Filters ----
bool WXPropertyDataTypeFilter::FilterNode(const UString& word) {
    if (m_type == ValueType::Any) return true;
    if (!m_dictionary) return false;
    OperationError error;
    const ValueType type = service().GetPropertyValueType(m_dictionary->GetWXPropertyInternalName(word), error);
    return !failed(error, "GetPropertyValueType") && type == m_type;
}

bool CriteriaPropertiesFilter::FilterNode(const UString& word) {
    return TestNode(m_dictionary ? m_dictionary->GetWXPropertyInternalName(word) : word);
}

bool CriteriaPropertiesFilter::TestNode(const UString& internal_name) {
    if (m_accept_all) return true;
    const auto is_it = [&](const UString& name) { return name.equal_i(internal_name); };
    if (m_target && m_target->type == CriteriaTargetProperty && std::ranges::any_of(m_target->criteria, is_it))
        return true;
    return !IsCriteriaProperties(internal_name);
}

bool CriteriaPropertiesFilter::IsCriteriaProperties(const UString& internal_name) const {
    if (!GetReportService()) return false;
    OperationError error;
    const int type = service().GetServerPropertyType(internal_name, error);
    if (!error.HasAnyErrors()) return type == CriteriaProperty;
    std::vector<std::string> messages;
    for (const int code : error.codes) messages.push_back(ERROR_decode(code));
    mtErrorDialog(nat110("Fail to execute server side reports"), messages);
    tell_if_unavailable(error);
    return false;
}

}  // namespace QDS::GatewayUI::Autocomplete
