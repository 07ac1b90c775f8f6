// The rows of a navigator's views.
#pragma once
#include "corebase/om_interface.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl.h"

namespace QDS::Nav {

class Navigator;
class NavigatorView;

// An operation that a class leaves out raises the error for abstract methods. A view finds the rows of an object among
// those who refer to it, so a row of any class holds its object by an OM::Ref.
class QDUTILSINT_EXPORT INavigatorItem : public OM::IBaseOMInterface {
public:
    virtual bool HasObject(const OM::TaggedObject* object);  // null matches a row without object
    virtual OM::TaggedObject* GetObject() const;
    virtual bool IsEqual(const INavigatorItem* other);  // the same objects, all the way up to a common row
    virtual TL_item_s* GetTreeItem();
    virtual UString GetItemText();
    virtual bool CanDropItem(INavigatorItem* dragged);
    virtual bool DropItem(INavigatorItem* dropped);
    virtual bool DropItems(const std::vector<INavigatorItem*>& dropped);  // up to the first that is refused
    virtual INavigatorItem* GetParentItem();
    virtual int GetItemState();  // the number of its state image
    virtual std::string GetItemIcon();

protected:
    INavigatorItem() = default;
};

// Shows one object, which its view observes meanwhile, or a plain text. It lives as long as it stands in the tree.
class QDUTILSINT_EXPORT NavigatorItem : public QDTL_node, public INavigatorItem {
public:
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnRemoveFromTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) override;
    // The navigator's command with that identifier, or else the menu bar's button.
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override;

    virtual INavigatorItem* GetChildItem(OM::TaggedObject* object);
    virtual bool IsExpanded();
    virtual void SetObject(OM::TaggedObject* object);

    bool HasObject(const OM::TaggedObject* object) override;
    OM::TaggedObject* GetObject() const override;
    bool IsEqual(const INavigatorItem* other) override;
    TL_item_s* GetTreeItem() override;
    UString GetItemText() override;
    bool CanDropItem(INavigatorItem* dragged) override;
    bool DropItem(INavigatorItem* dropped) override;  // refuses
    bool DropItems(const std::vector<INavigatorItem*>& dropped) override;
    INavigatorItem* GetParentItem() override;
    int GetItemState() override;
    std::string GetItemIcon() override;

    bool IsSelected();
    NavigatorView* GetView() const;
    void SetTreeItem(TL_item_s* item) { m_treeItem = item; }
    void SetItemText(const UString& text) { m_strName = text.to_locale(); }
    // These two are kept for the row's creator.
    void* GetItemData() const { return m_itemData; }
    void SetItemData(void* data) { m_itemData = data; }
    Navigator* GetNavigator() const;
    void SetNavigator(Navigator* navigator);

protected:
    friend class NavigatorItemFactory;
    // Both insert the row: as the last under its parent, or at the top without one.
    void InitCreate(OM::TaggedObject* object, NavigatorView* view, INavigatorItem* parent);
    void InitCreate(NavigatorView* view, INavigatorItem* parent, const char* text);
    // The view finds a row by its object. One whose HasObject answers for others too calls this after InitCreate, and
    // is then asked in every search.
    void StandForOtherObjects();

private:
    TL_tree_list* Tree() const;

    OM::String m_strName{40, "m_strName"};
    OM::Ref<NavigatorView> m_view{41, "m_view"};
    OM::Value<TL_item_s*> m_treeItem{42, "m_treeItem"};
    OM::Ref<OM::TaggedObject> m_taggedObject{43, "m_taggedObject"};
    OM::Value<void*> m_itemData{44, "m_itemData"};
    OM::Value<tag_t> m_navigator{45, "m_navigator"};
};

// Null for a view without a tree.
class QDUTILSINT_EXPORT NavigatorItemFactory {
public:
    static NavigatorItem* Create(OM::TaggedObject* object, NavigatorView* view, INavigatorItem* parent);
    static NavigatorItem* Create(NavigatorView* view, INavigatorItem* parent, const char* text);
};

}  // namespace QDS::Nav
