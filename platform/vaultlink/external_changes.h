// What others have done to a managed part since it was opened, as the service tells.
#pragma once
#include <optional>
#include <string>

#include "corebase/om.h"

namespace QDS::DataManagement::Application::ExternalChangesService {

struct Changes {
    bool out_of_date = false;
    std::optional<std::string> newer_revision, newer_version, newer_structure;  // the user who made it
};
Changes& QueryPart(tag_t part);

}  // namespace QDS::DataManagement::Application::ExternalChangesService
