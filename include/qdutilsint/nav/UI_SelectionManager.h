// The objects that are selected in a navigator. Like every selection, it is no matter of undo.
#pragma once
#include "corebase/om_interface.h"
#include "qdutilsint/export.h"

namespace QDS::UI {

// An operation that a class leaves out raises the error for abstract methods.
class QDUTILSINT_EXPORT ISelectionManager : public OM::IBaseOMInterface {
public:
    virtual void GetSelectedObjects(std::vector<tag_t>& out);  // appends them, the oldest first
    virtual bool IsSelected(const OM::TaggedObject* object);
    virtual int GetSelectionCount();
    virtual bool SelectObject(const OM::TaggedObject* object);  // false when nothing changed
    virtual bool DeselectObject(const OM::TaggedObject* object);
    virtual void DeselectAll();
    virtual void Destroy();

protected:
    ISelectionManager() = default;
};

class QDUTILSINT_EXPORT SelectionManager : public OM::MethodicObject, public ISelectionManager {
public:
    void GetSelectedObjects(std::vector<tag_t>& out) override;
    bool IsSelected(const OM::TaggedObject* object) override;
    int GetSelectionCount() override;
    bool SelectObject(const OM::TaggedObject* object) override;
    bool DeselectObject(const OM::TaggedObject* object) override;
    void DeselectAll() override;
    void Destroy() override;

private:
    OM::LinkSet<OM::TaggedObject> m_selectedObjects{0, "m_selectedObjects", OM::not_undoable};
};

class QDUTILSINT_EXPORT SelectionManagerFactory {
public:
    static SelectionManager* Create();  // its Destroy deletes it
};

}  // namespace QDS::UI
