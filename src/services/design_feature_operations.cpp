#include "qdutilsint/services/design_feature_operations.h"

#include "corebase/checked_index.h"
#include "corebase/error.h"
#include "corebase/libraries.h"
#include "corebase/om_lookup.h"
#include "vaultlink/design_feature.h"

namespace QDS::Part::UI {

constexpr const char *schema = "QDS::Part::UI::PdmDesignFeatureOperations",
                     *source = "Part_UI_PdmDesignFeatureOperations",
                     *registrant = "Part_UI_PdmDesignFeatureOperations_SchemaRegistrant";
static const OM::Class<PdmDesignFeatureOperations, OM::TaggedObject> operations_class{schema, schema, 1};
static const OM::Class<PdmDesignFeatureOperationsManager, OM::TaggedObject> manager_class{
    "QDS::Part::UI::PdmDesignFeatureOperationsManager", schema, 2};
static const OM::Class<PdmDesignFeatureOperationsModuleRoot, OM::StorableObject> root_class{
    "QDS::Part::UI::PdmDesignFeatureOperationsModuleRoot", schema, 3};

// ---- The operations of one kind ----
void PdmDesignFeatureOperations::InvokeAssemblyNavigatorMenuOperation(PdmDesignFeature*,
                                                                      PdmDesignFeatureNodeButtonId) const {
    OM_raise_abstract_method(this, "PdmDesignFeatureOperations::InvokeAssemblyNavigatorMenuOperation", registrant);
}
void PdmDesignFeatureOperations::OnDefaultAction(PdmDesignFeature*) const {
    OM_raise_abstract_method(this, "PdmDesignFeatureOperations::OnDefaultAction", registrant);
}
std::vector<tag_t> PdmDesignFeatureOperations::GetSelectableObjects(PdmDesignFeature*) const {
    OM_raise_abstract_method(this, "PdmDesignFeatureOperations::GetSelectableObjects", registrant);
}
std::vector<std::string> PdmDesignFeatureOperations::GetIcons(PdmDesignFeature*) const {
    OM_raise_abstract_method(this, "PdmDesignFeatureOperations::GetIcons", registrant);
}
std::vector<std::string> PdmDesignFeatureOperations::GetDisplayableNames(PdmDesignFeature*) const {
    OM_raise_abstract_method(this, "PdmDesignFeatureOperations::GetDisplayableNames", registrant);
}
void PdmDesignFeatureOperations::InvokeDelete(PdmDesignFeature* feature) { feature->InvokeDelete(); }

// The welding application is the only one that other libraries ask for before it is loaded.
static void load_welding_if_named(const std::string& class_name) {
    static bool is_loaded = false;
    if (is_loaded || class_name.find("DesignFeatureOperations") == std::string::npos) return;
    if (const auto load = SYS_find_entry<void()>("Weldworkui", "load")) {
        load();
        is_loaded = true;
    }
}

PdmDesignFeatureOperations* PdmDesignFeatureOperations::Create(std::string className, OM::Object* owner) {
    ERROR_check(!className.empty(), source, "!className.empty()");
    load_welding_if_named(className);
    const OM::ClassInfo* info = OM_lookup_class(className);
    if (!info && OM::SchemaLocator::LoadClass(className)) info = OM_lookup_class(className);
    if (!info || !OM::IsSubClass(*info, OM::class_of(typeid(PdmDesignFeatureOperations)))) {
        ERROR_assertion_failed(source, __LINE__, "Class %s is not a subclass of Part::UI::PdmDesignFeatureOperations",
                               className.c_str());
        return nullptr;
    }
    auto* operations = static_cast<PdmDesignFeatureOperations*>(OM_create_object(*info));
    operations->belong_to(*owner);
    operations->Initialize();
    return operations;
}

// ---- All of them ----
int PdmDesignFeatureOperationsManager::GetNumPdmDesignFeatureOperations() const {
    return static_cast<int>(m_pdmDesignFeatureOperations.size());
}
PdmDesignFeatureOperations* PdmDesignFeatureOperationsManager::GetNthPdmDesignFeaturOperations(int index) const {
    OM_check_index(index, GetNumPdmDesignFeatureOperations(), source);
    return m_pdmDesignFeatureOperations[index];
}
void PdmDesignFeatureOperationsManager::SetNumPdmDesignFeatureOperations(int count) {
    auto all = m_pdmDesignFeatureOperations.get();
    all.resize(count);
    m_pdmDesignFeatureOperations = all;
}
void PdmDesignFeatureOperationsManager::SetNthPdmDesignFeatureOperations(int index,
                                                                         PdmDesignFeatureOperations* operations) {
    const int count = GetNumPdmDesignFeatureOperations();
    OM_check_index(index, count + 1, source);
    if (index == count) SetNumPdmDesignFeatureOperations(count + 1);
    m_pdmDesignFeatureOperations.set(index, operations);
}
std::vector<PdmDesignFeatureOperations*> PdmDesignFeatureOperationsManager::GetPdmDesignFeatureOperationsRange() const {
    return m_pdmDesignFeatureOperations.get();
}

PdmDesignFeatureOperations* PdmDesignFeatureOperationsManager::GetOperationsInstance(std::string className) {
    auto* root = PdmDesignFeatureOperationsModuleRoot::GetPdmDesignFeatureOperationsModuleRoot();
    auto* manager = root ? root->GetPdmDesignFeatureOperationsManager() : nullptr;
    if (!ERROR_check(manager, source, "manager != 0")) return nullptr;
    const OM::ClassInfo* info = OM_lookup_class(className);
    for (PdmDesignFeatureOperations* operations : manager->GetPdmDesignFeatureOperationsRange())
        if (operations && &operations->om_class() == info) return operations;
    auto* operations = PdmDesignFeatureOperations::Create(std::move(className), manager);
    if (operations) manager->SetNthPdmDesignFeatureOperations(manager->GetNumPdmDesignFeatureOperations(), operations);
    return operations;
}

void PdmDesignFeatureOperationsManager::InitObject(OM::Object* owner) { belong_to(*owner); }
PdmDesignFeatureOperationsManager* PdmDesignFeatureOperationsManagerFactory::Object(OM::Object* owner) {
    auto* manager = OM_create_object<PdmDesignFeatureOperationsManager>();
    manager->InitObject(owner);
    return manager;
}

// ---- The root ----
static tag_t root = NULL_TAG;  // an undo may take it away
PdmDesignFeatureOperationsModuleRoot* PdmDesignFeatureOperationsModuleRoot::GetPdmDesignFeatureOperationsModuleRoot() {
    return TAG_ask<PdmDesignFeatureOperationsModuleRoot>(root);
}

void PdmDesignFeatureOperationsModuleRoot::Initialize() try {
    if (GetPdmDesignFeatureOperationsModuleRoot()) return;
    auto* made = PdmDesignFeatureOperationsModuleRootFactory::Create();
    made->SetPdmDesignFeatureOperationsManager(PdmDesignFeatureOperationsManagerFactory::Object(made));
    root = made->tag();
} catch (...) { ERROR_rethrow_severe(source); }

PdmDesignFeatureOperationsManager* PdmDesignFeatureOperationsModuleRoot::GetPdmDesignFeatureOperationsManager() const {
    return m_pdmDesignFeatureOperationsManager;
}
void PdmDesignFeatureOperationsModuleRoot::SetPdmDesignFeatureOperationsManager(
    PdmDesignFeatureOperationsManager* manager) {
    m_pdmDesignFeatureOperationsManager = manager;
}

PdmDesignFeatureOperationsModuleRoot* PdmDesignFeatureOperationsModuleRootFactory::Create() {
    auto* made = OM_create_object<PdmDesignFeatureOperationsModuleRoot>();
    made->InitCreate();
    return made;
}

}  // namespace QDS::Part::UI
