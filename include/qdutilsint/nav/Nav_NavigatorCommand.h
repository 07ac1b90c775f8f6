// The commands behind a navigator's menu entries. A derived command supplies DoExecute.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

using UI_CAMM_button_id_t = int;

namespace QDS::Nav {

class INavigatorItem;
class NavigatorColumn;
class NavigatorView;

class QDUTILSINT_EXPORT NavigatorCommand : public OM::MethodicObject {
public:
    // How its entry looks: with a check mark, there at all, sensitive. The column may be null.
    virtual bool IsChecked(NavigatorView* view, NavigatorColumn* column);
    virtual bool IsAvailable(NavigatorView* view, NavigatorColumn* column);
    virtual bool CanExecute(NavigatorView* view, NavigatorColumn* column);
    // DoExecute under an undo mark, which stays after a success. A failure is undone; an error is shown to the user.
    virtual bool Execute(NavigatorView* view, NavigatorColumn* column, INavigatorItem* item);

    int GetCommandID() const { return m_nCommandID; }  // that of its menu entries
    UString GetCommandName() const { return m_strCommandName.get(); }
    void SetCommandName(const UString& name) { m_strCommandName = name.to_locale(); }
    NavigatorView* GetView() const;                                 // null: it is for every view
    INavigatorItem* GetTargetItem() const { return m_targetItem; }  // the row it was called on; may be null
    void* GetUserData() const { return m_userdata; }                // of the chosen menu entry
    void SetUserData(void* data) { m_userdata = data; }
    bool GetIsUndoable() const { return m_bCanUndo; }
    void SetIsUndoable(bool undoable) { m_bCanUndo = undoable; }

protected:
    void InitCreate(NavigatorView* view, int commandId, const UString& name);
    void SetUndoName(const UString& name) { m_strUndoName = name.to_locale(); }
    virtual bool DoExecute(NavigatorView* view, NavigatorColumn* column);  // abstract; true for success
    void cascade_destroy() override;

private:
    bool ExecuteAndReport(NavigatorView* view, NavigatorColumn* column, INavigatorItem* item);

    OM::String m_strCommandName{50, "m_strCommandName"};
    OM::Value<int> m_nCommandID{51, "m_nCommandID"};
    OM::Ref<NavigatorView> m_view{52, "m_view"};
    OM::Value<INavigatorItem*> m_targetItem{53, "m_targetItem", nullptr, OM::not_undoable};
    OM::Value<void*> m_userdata{54, "m_userdata", nullptr, OM::not_undoable};
    OM::Value<bool> m_bCanUndo{55, "m_bCanUndo"};
    OM::String m_strUndoName{56, "m_strUndoName"};
};

// ---- Keeping the columns up to the chosen one from scrolling, and letting them go again ----
class QDUTILSINT_EXPORT FreezeColumns : public NavigatorCommand {
public:
    bool IsAvailable(NavigatorView* view, NavigatorColumn* column) override;
    bool CanExecute(NavigatorView* view, NavigatorColumn* column) override;

protected:
    friend class FreezeColumnsFactory;
    using NavigatorCommand::InitCreate;
    bool DoExecute(NavigatorView* view, NavigatorColumn* column) override;
};

class QDUTILSINT_EXPORT UnFreezeColumns : public NavigatorCommand {
public:
    bool IsAvailable(NavigatorView* view, NavigatorColumn* column) override;
    bool CanExecute(NavigatorView* view, NavigatorColumn* column) override;

protected:
    friend class UnFreezeColumnsFactory;
    using NavigatorCommand::InitCreate;
    bool DoExecute(NavigatorView* view, NavigatorColumn* column) override;
};

class QDUTILSINT_EXPORT FreezeColumnsFactory {
public:
    static FreezeColumns* Create(NavigatorView* view, UI_CAMM_button_id_t commandId, const UString& name);
};
class QDUTILSINT_EXPORT UnFreezeColumnsFactory {
public:
    static UnFreezeColumns* Create(NavigatorView* view, UI_CAMM_button_id_t commandId, const UString& name);
};

}  // namespace QDS::Nav
