// One level of the hierarchy that a view shows: it knows where the row of an object goes. A derived level supplies
// DoCreateItem, and the objects above or below an object. A level owns the levels that it is linked to.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::Nav {

class INavigatorItem;
class NavigatorView;

class QDUTILSINT_EXPORT NavigatorGroupLevel : public OM::MethodicObject {
public:
    enum Traversal {
        TopDown = 1,  // the object's row, then those of its children at the child levels
        BottomUp = 2  // the rows of its groups at the parent level, then the object's row under each
    };

    // Both reach all linked levels, the parent first.
    virtual void Reset();
    virtual void Initialize();
    virtual INavigatorItem* CreateItem(OM::TaggedObject* object, INavigatorItem* parent);  // made or found; or null
    virtual bool GetIsEnabled();                              // it takes part as a parent or child level
    virtual void UpdateChildItems(OM::TaggedObject* object);  // rows for those of its children that have none

    UString GetGroupLevelName() const { return m_groupLevelName.get(); }
    NavigatorView* GetView() const;
    NavigatorGroupLevel* GetParentGroup() const { return m_groupParent; }
    void SetParentGroup(NavigatorGroupLevel* level) { m_groupParent = level; }
    int GetChildGroupLength() const { return static_cast<int>(m_groupChild.size()); }
    void SetChildGroupLength(int length);
    NavigatorGroupLevel* GetChildGroup(int index) const;        // raises an error for an index out of range
    void SetChildGroup(int index, NavigatorGroupLevel* level);  // the length as index appends
    std::vector<NavigatorGroupLevel*> GetGroupChildRange() const { return m_groupChild.get(); }
    void SetIsEnabled(bool enabled) { m_enabled = enabled; }
    Traversal GetTraversal() const { return m_traversal; }
    void SetTraversal(Traversal traversal) { m_traversal = traversal; }
    bool GetIsInitialized() const { return m_initialized; }
    void SetIsInitialized(bool initialized) { m_initialized = initialized; }

protected:
    void InitCreate(NavigatorView* view, const UString& name);  // BottomUp
    void InitCreate(NavigatorView* view, const UString& name, Traversal traversal);
    virtual INavigatorItem* DoCreateItem(OM::TaggedObject* object, INavigatorItem* parent);  // abstract
    // The objects of this level that group an object of the level below, or belong to one of the level above.
    virtual std::vector<OM::Object*> GetGroupObjects(OM::TaggedObject* object);
    virtual std::vector<OM::Object*> GetChildObjects(OM::TaggedObject* object);
    virtual std::vector<INavigatorItem*> CreateGroupItem(OM::TaggedObject* object, INavigatorItem* parent);
    virtual INavigatorItem* CreateChildItem(OM::TaggedObject* object, INavigatorItem* item);  // answers the last
    virtual void OnInitialize();
    void cascade_destroy() override;

private:
    NavigatorGroupLevel* OtherParent() const;  // a level may name itself, which counts for nothing
    std::vector<NavigatorGroupLevel*> OtherChildren() const;
    void Visit(NavigatorGroupLevel* level, void (NavigatorGroupLevel::*operation)());
    INavigatorItem* PlaceUnder(INavigatorItem* place, OM::TaggedObject* object, INavigatorItem* parent);

    OM::String m_groupLevelName{57, "m_groupLevelName"};
    OM::Ref<NavigatorView> m_view{58, "m_view"};
    OM::Ref<NavigatorGroupLevel> m_groupParent{59, "m_groupParent"};
    OM::RefArray<NavigatorGroupLevel> m_groupChild{60, "m_groupChild"};
    OM::Value<bool> m_enabled{61, "m_enabled"};
    OM::Value<Traversal> m_traversal{62, "m_traversal", BottomUp};
    OM::Value<bool> m_initialized{63, "m_initialized"};
};

}  // namespace QDS::Nav
