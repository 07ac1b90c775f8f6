#include "vaultservice/report.h"

#include <algorithm>

#include "corebase/error_texts.h"
#include "vaultservice/vault.h"

namespace QDS::DataManagement {

static const ERROR_texts texts{{ReportsUnavailable, "The data management's reports are not available."},
                               {UnknownToReports, "The data management has no such type or property."}};

bool OperationError::HasAnyErrors(int code) const { return std::ranges::count(codes, code); }

namespace Services {

template <class Entry>
static Entry look_up(bool reachable, const std::map<UString, Entry>& table, const UString& name,
                     OperationError& error) {
    const auto found = table.find(name);
    if (reachable && found != table.end()) return found->second;
    error.codes.push_back(reachable ? UnknownToReports : ReportsUnavailable);
    return {};
}

std::map<UString, UString> ReportService::GetTypeToTypeDisplayNameMap(OperationError& error) const {
    std::map<UString, UString> names;
    if (!reachable)
        error.codes.push_back(ReportsUnavailable);
    else
        for (const auto& [name, type] : types) names[name] = type.display_name;
    return names;
}
std::vector<UString> ReportService::GetTypeAndPropertyIntNameList(const UString& type, OperationError& error) const {
    return look_up(reachable, types, type, error).properties;
}
void ReportService::GetTypeAndPropertyDisplayName(const UString& property, UString& type_display_name,
                                                  UString& display_name, OperationError& error) const {
    const Property found = look_up(reachable, properties, property, error);
    type_display_name = found.type_display_name;
    display_name = found.display_name;
}
Application::Gateway::PropertyValue::Type ReportService::GetPropertyValueType(const UString& property,
                                                                              OperationError& error) const {
    return look_up(reachable, properties, property, error).value_type;
}
int ReportService::GetServerPropertyType(const UString& property, OperationError& error) const {
    return look_up(reachable, properties, property, error).server_type;
}

ReportService* ServiceFactory::GetReportService() {
    static auto* const service = new ReportService;
    return VAULT_service().active ? service : nullptr;
}

}  // namespace Services
}  // namespace QDS::DataManagement
