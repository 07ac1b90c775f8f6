/*
 * Makes the one manager on first use and never destroys it.
 */
#include "widgetry/selection/ics_manager.h"

QDS::SI::ICSManager& QDS::SI::ICSManager::GetInstance() {
    static auto& manager = *new ICSManager;
    return manager;
}
