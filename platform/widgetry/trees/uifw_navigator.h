// Commands whose component lives in a navigator's window, for as long as that does.
#pragma once
#include "widgetry/trees/qdtl.h"

namespace QDS {

class UICOMP : public OM::MethodicObject {  // a dialog, or a block of one
public:
    virtual void SaveDialogMemory() {}  // what the user is to find again the next time
    bool IsVisible() const { return m_visible; }
    virtual void SetVisible(bool visible) { m_visible = visible; }

private:
    bool m_visible = true;
};

class UIFW_navigator_command final : public OM::MethodicObject {
public:
    UICOMP* GetComponent() const { return m_component; }  // null once someone has deleted it

private:
    friend class UIFW;
    void cascade_destroy() override { OM_delete_object(m_component); }
    OM::Ref<UICOMP> m_component{0, "m_component", OM::not_undoable};
};

class UIFW {
public:
    using Factory =
        std::function<UICOMP*(unsigned dialog_id, QDTL_tree_list_manager* window, OM::MethodicObject* owner)>;
    void RegisterNavigator(const std::string& name, Factory factory);
    // The caller deletes it, before the window. Null when no component of that name comes about.
    UIFW_navigator_command* CreateNavigatorCommand(unsigned dialog_id, QDTL_tree_list_manager* window, const char* name,
                                                   OM::MethodicObject* owner);

    int own_commands = 1;  // 0: what the user starts now belongs to the running command
};

}  // namespace QDS

QDS::UIFW* UIFW_ask_uifw();
