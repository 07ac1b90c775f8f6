#include "vaultlink/external_changes.h"

#include <map>

namespace QDS::DataManagement::Application::ExternalChangesService {

Changes& QueryPart(tag_t part) {
    static std::map<tag_t, Changes> changes;
    return changes[part];
}

}  // namespace QDS::DataManagement::Application::ExternalChangesService
