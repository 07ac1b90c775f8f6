#include "qdutilsint/nav/UI_SelectionManager.h"

#include "corebase/error.h"

namespace QDS::UI {

static const OM::Interface<ISelectionManager> selection_interface{"QDS::UI::ISelectionManager"};
static const OM::Class<SelectionManager, OM::MethodicObject> manager_class{"QDS::UI::SelectionManager",
                                                                           "QDS::UI::ISelectionManager", 2, OM::window};

// ---- The interface ----
[[noreturn]] static void raise_abstract(const ISelectionManager* carried, const char* method) {
    OM_raise_abstract_method(carried->GetBaseOMObject(), method, "UI_ISelectionManager_SchemaRegistrant");
}

void ISelectionManager::GetSelectedObjects(std::vector<tag_t>&) {
    raise_abstract(this, "ISelectionManager::GetSelectedObjects");
}
bool ISelectionManager::IsSelected(const OM::TaggedObject*) { raise_abstract(this, "ISelectionManager::IsSelected"); }
int ISelectionManager::GetSelectionCount() { raise_abstract(this, "ISelectionManager::GetSelectionCount"); }
bool ISelectionManager::SelectObject(const OM::TaggedObject*) {
    raise_abstract(this, "ISelectionManager::SelectObject");
}
bool ISelectionManager::DeselectObject(const OM::TaggedObject*) {
    raise_abstract(this, "ISelectionManager::DeselectObject");
}
void ISelectionManager::DeselectAll() { raise_abstract(this, "ISelectionManager::DeselectAll"); }
void ISelectionManager::Destroy() { raise_abstract(this, "ISelectionManager::Destroy"); }

// ---- The manager ----
static bool is_given(const OM::TaggedObject* object) {
    return ERROR_check(object, "UI_SelectionManager", "pObj != NULL");
}

void SelectionManager::GetSelectedObjects(std::vector<tag_t>& out) {
    for (const OM::TaggedObject* object : m_selectedObjects.all()) out.push_back(object->tag());
}
bool SelectionManager::IsSelected(const OM::TaggedObject* object) { return m_selectedObjects.has(object); }
int SelectionManager::GetSelectionCount() { return static_cast<int>(m_selectedObjects.size()); }
bool SelectionManager::SelectObject(const OM::TaggedObject* object) {
    return is_given(object) && m_selectedObjects.add(const_cast<OM::TaggedObject*>(object));
}
bool SelectionManager::DeselectObject(const OM::TaggedObject* object) {
    return is_given(object) && m_selectedObjects.remove(const_cast<OM::TaggedObject*>(object));
}
void SelectionManager::DeselectAll() { m_selectedObjects.clear(); }
void SelectionManager::Destroy() { OM_delete_object(this); }

SelectionManager* SelectionManagerFactory::Create() { return OM_create_object<SelectionManager>(); }

}  // namespace QDS::UI
