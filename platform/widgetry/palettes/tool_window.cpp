#include "widgetry/palettes/tool_window.h"

namespace QDS::UITools::Services::ToolWindow {

// Not in the header: libraries that hide their symbols would each have one of their own.
AccessController* AccessController::GetInstance() {
    static auto& controller = *new AccessController;
    return &controller;
}

}  // namespace QDS::UITools::Services::ToolWindow
