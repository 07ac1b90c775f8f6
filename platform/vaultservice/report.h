// What the data management tells about its object types and their properties.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "corebase/text.h"

namespace QDS::DataManagement {

namespace Application::Gateway::PropertyValue {
enum Type : int { String = 0, Integer = 1, Real = 2, Boolean = 3, Date = 4, Any = 7 };
}
namespace Model::Gateway {
enum CondFormatPropertyType : int { PlainProperty = 0, CriteriaTargetProperty = 3010, CriteriaProperty = 3012 };
}

enum { ReportsUnavailable = 940098, UnknownToReports = 940099 };  // error codes

struct OperationError {      // operations add to it when they fail
    std::vector<int> codes;  // each ends the operation
    bool HasAnyErrors() const { return !codes.empty(); }
    bool HasAnyErrors(int code) const;
};

namespace Services {

// Its server is these tables, by internal names.
struct ReportService {
    struct ObjectType {
        UString display_name;
        std::vector<UString> properties;
    };
    struct Property {
        UString type_display_name, display_name;  // either may be empty
        Application::Gateway::PropertyValue::Type value_type{};
        Model::Gateway::CondFormatPropertyType server_type{};
    };
    std::map<UString, ObjectType> types;
    std::map<UString, Property> properties;
    bool reachable = true;

    std::map<UString, UString> GetTypeToTypeDisplayNameMap(OperationError& error) const;
    std::vector<UString> GetTypeAndPropertyIntNameList(const UString& type, OperationError& error) const;
    void GetTypeAndPropertyDisplayName(const UString& property, UString& type_display_name, UString& display_name,
                                       OperationError& error) const;
    Application::Gateway::PropertyValue::Type GetPropertyValueType(const UString& property,
                                                                   OperationError& error) const;
    int GetServerPropertyType(const UString& property, OperationError& error) const;
};

namespace ServiceFactory {
ReportService* GetReportService();  // null outside managed mode
}

}  // namespace Services
}  // namespace QDS::DataManagement
