// Gives a navigator that is written as a component a window, which lasts and is shown and hidden as its owner asks.
#pragma once
#include "corebase/text.h"
#include "qdutilsint/export.h"
#include "widgetry/trees/uifw_navigator.h"

namespace QDS::Nav {

class QDUTILSINT_EXPORT PersistentDialogAdapterApp : public QDTL_tree_list_application {
public:
    std::string ShortName() override { return m_shortName; }
    std::string LongName() override { return m_longName; }
    std::string Identifier() override { return m_identifier; }

    // The first call that succeeds makes the command and shows the window; all answer its component, or null.
    virtual UICOMP* CreateNavigatorCommand(const char* name, OM::MethodicObject* owner);
    virtual UICOMP* CreateNavigatorCommandWithDialogID(unsigned dialogId, const char* name, OM::MethodicObject* owner);
    UICOMP* GetDialogComp() const;
    void SetDialogVisibility(bool visible);
    bool GetDestroy() const { return m_destroy; }  // it is being deleted

protected:
    friend class PersistentDialogAdapterAppFactory;
    void InitCreate(const std::string& identifier, const UString& shortName, const UString& longName);
    void cascade_destroy() override;  // has the component save its settings first

private:
    OM::String m_identifier{0, "m_identifier"}, m_shortName{1, "m_shortName"}, m_longName{2, "m_longName"};
    std::unique_ptr<QDTL_tree_list_manager> m_treeListMgr;
    OM::Ref<UIFW_navigator_command> m_uifwCommand{4, "m_uifwCommand", OM::not_undoable};
    OM::Value<bool> m_destroy{5, "m_destroy", false, OM::not_undoable};
};

class QDUTILSINT_EXPORT PersistentDialogAdapterAppFactory {
public:
    static PersistentDialogAdapterApp* Create(const std::string& identifier, const UString& shortName,
                                              const UString& longName);
};

}  // namespace QDS::Nav
