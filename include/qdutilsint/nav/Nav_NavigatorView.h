// One tree of a navigator: rows for the objects of one part, kept in step with them, in columns that the user arranges.
// A derived view supplies CreateColumns and LoadObjects, and makes its rows through a group level or in CreateItem.
#pragma once
#include "qdutilsint/nav/UI_IObserver.h"
#include "widgetry/trees/qdtl.h"

namespace QDS::Nav {

class INavigatorItem;
class Navigator;
class NavigatorColumn;
class NavigatorGroupLevel;
class NavigatorItem;

class QDUTILSINT_EXPORT NavigatorView : public OM::MethodicObject, public UI::IObserver {
public:
    // The order of the virtual operations is fixed, for the libraries that derive from the class.
    virtual INavigatorItem* CreateItem(OM::TaggedObject* object, INavigatorItem* parent, const char* text, void* data);
    virtual INavigatorItem* CreateRootItem();
    virtual void CreateObjectColumns(OM::Object* object);  // before its row is made
    virtual void Save();                                   // the layout of the columns, for the next session
    virtual NavigatorColumn* FindColumn(const char* title);
    virtual NavigatorColumn* GetColumn(int index);  // by its place in the user's arrangement
    virtual int RemoveAllColumns();                 // answers how many there were
    virtual void ExpandAllNodes();
    virtual void CollapseAllNodes();  // but the first
    virtual void CreateColumns();     // abstract
    virtual void OnInitialUpdate();   // columns, rows and layout; the navigator's CreateViews calls it
    virtual void AddColumn(NavigatorColumn* column);
    virtual void RemoveColumn(NavigatorColumn* column);  // deletes it
    virtual void Refresh();                              // makes all rows anew
    virtual void Update();                               // fills all cells anew
    virtual void Show();
    virtual INavigatorItem* GetRootItem();  // new rows go under it; a view without a root row overrides this
    virtual void LoadObjects(std::vector<tag_t>& out);      // abstract; appends all objects, filtered or not
    virtual void GetObjects(std::vector<tag_t>& out);       // those that pass the navigator's filters
    virtual void AddItems(const std::vector<tag_t>& tags);  // this and AddItem ask no filter
    virtual INavigatorItem* AddItem(OM::TaggedObject* object);
    virtual bool RemoveItem(OM::TaggedObject* object);  // all its rows; false when it had none
    virtual bool OnDropItem(INavigatorItem* dropped, INavigatorItem* target);
    virtual bool OnDropItems(const std::vector<INavigatorItem*>& dropped, INavigatorItem* target);
    virtual void DeleteItem(INavigatorItem* item);
    virtual void DehighlightAll();
    virtual void OnSelectObject(OM::TaggedObject* object, bool select);  // from the graphics window to the rows
    virtual void OnSelectItem(INavigatorItem* item, bool select);        // from a row to the navigator
    virtual void DeleteItems(const std::vector<tag_t>& tags);            // the first row of each
    virtual std::vector<INavigatorItem*> GetSelectedItems();
    virtual std::vector<tag_t> GetSelectedObjects();
    virtual void DeselectAll();
    // GetContextMenu as the navigator's commands want it: a copy for QDTL_free_menu, or null. The tree asks its
    // application, so a navigator with menus overrides GetContextMenu to answer this, FreeMenu to free it, and
    // OnMenuCommand to call OnCommand.
    virtual TL_menu_entry_s* OnContextMenu(INavigatorItem* item, NavigatorColumn* column);
    virtual void UpdateColumns(INavigatorItem* item);
    virtual void Redraw();  // puts the tree's columns in the order of their indexes
    virtual void ExportToBrowser();
    virtual void ExportToSpreadsheet();
    virtual int IsValidDropSite(INavigatorItem* dragged, INavigatorItem* target);  // TL_drop_on or TL_drop_refused
    virtual INavigatorItem* GetItem(OM::TaggedObject* object);                     // its topmost row, or null
    virtual void DeleteTreeItems();
    virtual NavigatorGroupLevel* GetGroupLevelByName(UString name) const;  // the view's, or one linked to that
    virtual void RestoreColumnLayout();

    void OnNotification(const UI::IObservable* observable, const std::vector<OM::Object*>& notifications) override;

    const char* GetName() const { return m_name->c_str(); }
    int GetViewID() const { return m_viewID; }  // the same for the corresponding views of all parts
    tag_t GetAssociatedPart() const { return m_associatedPart; }
    Navigator* GetNavigator() const;
    void SetNavigator(Navigator* navigator);
    TL_tree_list* GetTreeList() const { return m_treeList; }
    void SetTreeList(TL_tree_list* tree) { m_treeList = tree; }
    void SetTreeListPriv(TL_tree_list* tree) { m_treeList = tree; }
    NavigatorGroupLevel* GetGroupLevel() const;
    void SetGroupLevel(NavigatorGroupLevel* level);            // the view owns it
    int GetFrozenColumns() const { return m_nFrozenColumns; }  // -1 until it is set
    void SetFrozenColumns(int count);
    int GetNumberOfCols() const { return static_cast<int>(m_columns.size()); }
    NavigatorColumn* GetColumnAt(int place) const;  // in the order in which they were added
    std::vector<NavigatorColumn*> GetColumnsRange() const;
    void SetItemState(TL_item_s* item, unsigned mask, unsigned value) const;

protected:
    // Joins the navigator, which owns it, and takes a tree from it. A null part is the work part.
    void InitCreate(Navigator* navigator, const char* name, tag_t part, int viewId);
    virtual TL_menu_entry_s* GetContextMenu(INavigatorItem* item);  // for OnContextMenu; stays the view's own
    virtual void GetExpandedFolders(std::vector<tag_t>& out);
    virtual void HighlightObject(OM::TaggedObject* object, bool highlight);
    virtual void OnObjectCreated(OM::TaggedObject* object);  // adds its row; filters count from the next Refresh
    virtual void OnObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags& flags);
    virtual void OnObjectDeleted(OM::TaggedObject* object);
    std::vector<INavigatorItem*> RowsOf(const OM::TaggedObject* object) const;  // from top to bottom, hidden ones last
    void cascade_destroy() override;
    void on_outlived_undo() override;

private:
    friend class NavigatorItem;
    void ObserveObject(OM::TaggedObject* object);
    void UnObserveObject(OM::TaggedObject* object, const NavigatorItem* leaving);  // unless another row shows it
    bool CheckTree() const;
    void Fill();
    std::vector<INavigatorItem*> AllRows() const;  // the hidden ones, too
    std::vector<NavigatorColumn*> ArrangedColumns() const;
    std::string LayoutKey() const;
    std::string DescribeLayout();
    void ApplyLayout(const std::string& text);
    std::string ExportTitle() const;

    OM::String m_name{27, "m_name"};
    OM::Value<int> m_viewID{28, "m_viewID"};
    OM::Value<tag_t> m_associatedPart{29, "m_associatedPart"};
    OM::Ref<Navigator> m_navigator{30, "m_navigator", OM::not_undoable};
    OM::RefArray<NavigatorColumn> m_columns{31, "m_columns"};
    OM::Value<TL_tree_list*> m_treeList{32, "m_treeList", nullptr, OM::not_undoable};
    OM::Ref<NavigatorGroupLevel> m_groupLevel{33, "m_groupLevel"};
    OM::Value<int> m_nFrozenColumns{34, "m_nFrozenColumns", -1};
    OM::LinkSet<NavigatorItem> m_rowsOfMany{68, "m_rowsOfMany"};  // see NavigatorItem::StandForOtherObjects

    // The layout as the settings have it from here, or as they gave it: what differs is the user's.
    std::string m_keptLayout;
    int m_nKeptFrozenColumns = -1;
};

}  // namespace QDS::Nav
