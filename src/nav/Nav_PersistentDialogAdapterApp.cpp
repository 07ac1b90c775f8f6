/*
 * Lets a dialog with a tree list act as a navigator under an identifier and two names. The factory
 * creates the adapter and InitCreate gives it its tree manager, which must exist before a
 * navigator command is created on it. The adapter keeps that one command until it is destroyed.
 */
#include "qdutilsint/nav/Nav_PersistentDialogAdapterApp.h"

#include "corebase/error.h"

namespace QDS::Nav {

static constexpr char class_name[] = "QDS::Nav::PersistentDialogAdapterApp";
static const OM::Class<PersistentDialogAdapterApp, QDTL_tree_list_application> adapter_class{class_name, class_name, 6,
                                                                                             OM::window};

PersistentDialogAdapterApp* PersistentDialogAdapterAppFactory::Create(const std::string& identifier,
                                                                      const UString& shortName,
                                                                      const UString& longName) {
    auto* adapter = OM_create_object<PersistentDialogAdapterApp>();
    adapter->InitCreate(identifier, shortName, longName);
    return adapter;
}

void PersistentDialogAdapterApp::InitCreate(const std::string& identifier, const UString& shortName,
                                            const UString& longName) {
    m_identifier = identifier;
    m_shortName = shortName.to_locale();
    m_longName = longName.to_locale();
    // The manager gets this adapter as its application, and the adapter owns it.
    m_treeListMgr.reset(QDTL_create_tree_manager(this));
    m_treeListMgr->SetTitle(m_longName);
}

UICOMP* PersistentDialogAdapterApp::CreateNavigatorCommand(const char* name, OM::MethodicObject* owner) {
    return CreateNavigatorCommandWithDialogID(0, name, owner);
}

UICOMP* PersistentDialogAdapterApp::CreateNavigatorCommandWithDialogID(unsigned dialogId, const char* name,
                                                                       OM::MethodicObject* owner) {
    // A second call makes no new command and ignores its arguments, returning the present
    // component.
    if (m_uifwCommand) return GetDialogComp();
    m_uifwCommand = UIFW_ask_uifw()->CreateNavigatorCommand(dialogId, m_treeListMgr.get(), name, owner);
    if (m_uifwCommand) SetDialogVisibility(true);
    return GetDialogComp();
}

UICOMP* PersistentDialogAdapterApp::GetDialogComp() const {
    return m_uifwCommand ? m_uifwCommand->GetComponent() : nullptr;
}

void PersistentDialogAdapterApp::SetDialogVisibility(bool visible) {
    if (m_treeListMgr) m_treeListMgr->Show(visible);
}

void PersistentDialogAdapterApp::cascade_destroy() {
    // The dialog's memory is saved while the command still exists, and only on the first pass,
    // before m_destroy is set. An error in saving must not stop the destruction.
    if (UICOMP* component = m_destroy ? nullptr : GetDialogComp())
        ERROR_contain([component] { component->SaveDialogMemory(); });
    m_destroy = true;
    // The command was created with the tree manager's pointer, so it goes before the manager does.
    OM_delete_object(m_uifwCommand);
    m_treeListMgr.reset();
    QDTL_tree_list_application::cascade_destroy();
}

}  // namespace QDS::Nav
