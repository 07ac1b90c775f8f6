#include "widgetry/trees/uifw_navigator.h"

#include <map>

namespace QDS {

static const OM::Class<UICOMP, OM::MethodicObject> component_class{"QDS::UICOMP", "QDS::UIFW", 1, OM::window};
static const OM::Class<UIFW_navigator_command, OM::MethodicObject> command_class{"QDS::UIFW_navigator_command",
                                                                                 "QDS::UIFW", 2, OM::window};

static auto& factories() {
    static std::map<std::string, UIFW::Factory> by_name;
    return by_name;
}

void UIFW::RegisterNavigator(const std::string& name, Factory factory) { factories()[name] = std::move(factory); }

UIFW_navigator_command* UIFW::CreateNavigatorCommand(unsigned dialog_id, QDTL_tree_list_manager* window,
                                                     const char* name, OM::MethodicObject* owner) {
    const auto factory = factories().find(name ? name : "");
    UICOMP* component = factory == factories().end() ? nullptr : factory->second(dialog_id, window, owner);
    if (!component) return nullptr;
    auto* command = OM_create_object<UIFW_navigator_command>();
    command->m_component = component;
    return command;
}

}  // namespace QDS

QDS::UIFW* UIFW_ask_uifw() {
    static QDS::UIFW framework;
    return &framework;
}
