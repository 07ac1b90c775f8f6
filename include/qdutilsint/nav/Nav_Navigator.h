// A window of trees: its views, one set for each part, and the filters, commands and selection that they share.
// A derived navigator supplies CreateViews. Wherever a part is asked for, 0 is the work part.
#pragma once
#include <map>

#include "qdutilsint/nav/UI_IObserver.h"
#include "qdutilsint/nav/UI_SelectionManager.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/trees/qdtl.h"

namespace QDS::Nav {

class INavigatorItem;
class NavigatorColumn;
class NavigatorCommand;
class NavigatorFilter;
class NavigatorModuleRoot;
class NavigatorView;

class QDUTILSINT_EXPORT Navigator : public QDTL_tree_list_application,
                                    public UI::IObserver,
                                    public UI::ISelectionManager {
public:
    bool OnNotify(int code, void* data) override;
    // Has the active view take the rows under an undo mark, and refreshes it when it did.
    bool OnDrop(TL_tree_list* tree, int* count, TL_item_s** items, long, TL_cell_t target, int, int, void*) override;
    // The tags of the rows' objects, in the format "Navigator Search".
    DDM_droptype_t OnExtDragStart(TL_tree_list* tree, int count, TL_item_s** items, long, int* formats, char*** names,
                                  int** sizes, void*** data) override;

    // The order of the virtual operations is fixed, for the libraries that derive from the class.
    virtual bool Initialize(tag_t part);  // makes the part's views; the window is hidden until Show
    virtual void Show();
    virtual void Hide();
    virtual NavigatorView* FindView(tag_t part, int viewId);
    virtual void AddView(NavigatorView* view, tag_t part, int viewId);
    virtual void RemoveView(NavigatorView* view);  // without deleting it
    virtual void SetActiveView(NavigatorView* view);
    virtual void ExpandAllNodes();
    virtual void CollapseAllNodes();
    virtual void ClearAllViews();  // these three: the views of the work part
    virtual void Refresh();
    virtual void Update();
    virtual void Close();  // deletes views, filters and commands; it can be initialized again
    virtual void Save();   // the layouts of all views
    virtual void AddFilter(NavigatorFilter* filter);
    virtual void RemoveFilter(NavigatorFilter* filter);  // without deleting it
    virtual NavigatorFilter* FindFilter(const UString& name);
    virtual bool FilterObject(const OM::Object* object);  // it passes all filters, whether they are applied or not
    virtual NavigatorFilter* GetFilter(int index);
    virtual std::vector<tag_t> FilterObjects(const std::vector<tag_t>& tags);  // all, unless IsFilterActive
    virtual void SelectObjects(const std::vector<tag_t>& tags);
    virtual void DeselectObjects(const std::vector<tag_t>& tags);
    virtual std::vector<tag_t> GetFilteredObjects();
    virtual void GetObjects(std::vector<tag_t>& out);      // of the work part's views
    virtual void RemoveObjects(std::vector<tag_t>& tags);  // from the active view
    // The navigator's owner is the client of the session's selection, and passes on what it hears.
    virtual bool OnPSCMFilter(tag_t tag);
    virtual void OnPSCMNotify(PSCM_notify_reason_e reason, SEL_selected_object_s* object);
    virtual void ExportToBrowser();
    virtual void ExportToSpreadsheet();
    virtual bool OnCommand(int commandId, TL_cell_t cell, void* data);  // false when there is no such command
    virtual void AddCommand(NavigatorCommand* command);
    virtual void RemoveCommand(NavigatorCommand* command);  // without deleting it
    virtual NavigatorCommand* FindCommand(int commandId);   // among those for the active view's part
    virtual NavigatorCommand* GetCommand(int index);
    virtual NavigatorCommand* FindCommandByName(const UString& name);
    virtual int GetNumberOfCommands();
    // Tells all observers of the module root. Objects that were created are selected, too.
    virtual void Notify(const std::vector<OM::TaggedObject*>& objects, UI::Notification::Type type);
    virtual void Notify(OM::TaggedObject* object, UI::Notification::Type type);
    virtual void ShowView(NavigatorView* view);  // its tree is the window's
    virtual void OnUpdateEnd() {}
    virtual void CreateViewsForPart(tag_t part);
    virtual void OnPartCloseStart(tag_t /*part*/) {}
    virtual void RemoveViewsForPart(tag_t part);                 // deletes them; here 0 is no part
    virtual void SynchronizeFrozenColumns(NavigatorView* view);  // with the corresponding views of other parts

    void OnNotification(const UI::IObservable* observable, const std::vector<OM::Object*>& notifications) override;

    // The selection, whose changes the session's selection follows.
    void GetSelectedObjects(std::vector<tag_t>& out) override;
    bool IsSelected(const OM::TaggedObject* object) override;
    int GetSelectionCount() override;
    bool SelectObject(const OM::TaggedObject* object) override;
    bool DeselectObject(const OM::TaggedObject* object) override;
    void DeselectAll() override;
    void Destroy() override {}
    UI::ISelectionManager* GetSelection() const { return m_selectionManager; }
    // Answers the former manager. Both are the caller's to destroy.
    UI::ISelectionManager* SetSelection(UI::ISelectionManager* manager);
    int GetPSCMClientID() const { return m_nPSCMClientID; }
    void SetPSCMClientID(int client) { m_nPSCMClientID = client; }
    bool GetIgnorePSCM() const { return m_bIgnorePSCM; }  // it doesn't follow the session's selection
    void SetIgnorePSCM(bool ignore) { m_bIgnorePSCM = ignore; }

    bool IsInitialized() const { return m_initialized; }
    bool IsDestroyOnPartClose() const { return m_destroyOnPartClose; }  // else it only loses that part's views
    NavigatorModuleRoot* GetModuleRoot() const;
    void SetModuleRoot(NavigatorModuleRoot* root);
    QDTL_tree_list_manager* GetTreeManager() const { return m_treeManager.get(); }
    NavigatorView* GetActiveView() const;
    int GetNumberOfFilters() const { return static_cast<int>(m_filters.size()); }
    bool IsFilterActive();  // filters are applied in the work part, and one is active
    bool GetApplyFilters(tag_t part) const;
    void SetApplyFilters(tag_t part, bool apply);

protected:
    friend class NavigatorView;
    void InitCreate(NavigatorModuleRoot* root);      // without a root it hears of no changes
    virtual NavigatorView* CreateViews(tag_t part);  // abstract; answers the view to make active
    virtual void OnSelectionChanging() {}
    virtual void OnSelectionChanged() {}
    virtual void OnSelectionCleared();
    virtual void OnWindowCreated() {}
    virtual void OnWindowDestroyed() {}
    virtual void OnWindowHidden() {}
    virtual void OnWindowShown() {}
    virtual void OnSelectItem(INavigatorItem* item, bool select);
    // A translated copy for QDTL_free_menu, whose entries are marked as their commands say.
    virtual TL_menu_entry_s* OnUpdateContextMenu(NavigatorView* view, NavigatorColumn* column, TL_menu_entry_s* menu);
    virtual bool IsPrivateSelection(const OM::TaggedObject* object);  // the session's selection is not told of it
    virtual void OnObjectCreated(OM::TaggedObject*) {}
    virtual void OnObjectChanged(OM::TaggedObject*, const OM::ChangedFlags&) {}
    virtual void OnObjectDeleted(OM::TaggedObject*) {}
    virtual void ResizeColumns(int column);  // in the corresponding views of other parts, as in the active view
    virtual void ClearViewRelatedData(NavigatorView* view);
    void cascade_destroy() override;

    void SetDestroyOnPartClose(bool destroy) { m_destroyOnPartClose = destroy; }
    using ViewMap = std::map<std::pair<tag_t, int>, tag_t>;  // the views by their part and identifier
    const ViewMap& GetViewMapPriv() const { return m_viewMap; }
    std::vector<NavigatorView*> GetAllViews() const;
    std::vector<NavigatorFilter*> GetFiltersRange() const;
    std::vector<NavigatorCommand*> GetCommandsRange() const;
    bool CheckWindow() const;  // InitCreate makes it

private:
    std::vector<NavigatorView*> ViewsOfWorkPart() const;
    std::vector<NavigatorView*> CorrespondingViews(const NavigatorView* view) const;
    void ReportSelection(const OM::TaggedObject* object, bool selected);
    bool DropOnActiveView(const int* count, TL_item_s** items, TL_tree_list* tree, TL_item_s* target);

    // Undo takes back which filters apply, together with the rows. The rest belongs to the window.
    std::unique_ptr<QDTL_tree_list_manager> m_treeManager;
    ViewMap m_viewMap;
    OM::Ref<NavigatorView> m_activeView{16, "m_activeView", OM::not_undoable};
    bool m_initialized = false;
    OM::LinkSet<NavigatorFilter> m_filters{18, "m_filters", OM::not_undoable};
    OM::Value<std::map<tag_t, bool>> m_applyFilterMap{19, "m_applyFilterMap"};
    UI::ISelectionManager* m_selectionManager = nullptr;
    bool m_bSelectionOwner = false;
    int m_nPSCMClientID = 0;
    OM::LinkSet<NavigatorCommand> m_commands{23, "m_commands", OM::not_undoable};
    bool m_bIgnorePSCM = false;
    OM::Ref<NavigatorModuleRoot> m_moduleRoot{25, "m_moduleRoot", OM::not_undoable};
    bool m_destroyOnPartClose = false;
};

}  // namespace QDS::Nav
