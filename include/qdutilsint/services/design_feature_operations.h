// What the user can do with the design features of the data management, by their kind. An application derives a class
// for each kind; there is one object of each, which is made when it is first asked for, by the class's name.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct TL_menu_entry_s;

namespace QDS::Part {
class PdmDesignFeature;
}

namespace QDS::Part::UI {

enum class PdmDesignFeatureNodeButtonId : int {};  // of an entry of the assembly navigator's menu

class QDUTILSINT_EXPORT PdmDesignFeatureOperations : public OM::TaggedObject {
public:
    virtual void Initialize() { ImplementInitialize(); }
    virtual TL_menu_entry_s* GetAssemblyNavigatorPopupMenu() const { return nullptr; }
    // These are left to the derived classes; here they throw.
    virtual void InvokeAssemblyNavigatorMenuOperation(PdmDesignFeature* feature,
                                                      PdmDesignFeatureNodeButtonId button) const;
    virtual void OnDefaultAction(PdmDesignFeature* feature) const;
    virtual std::vector<tag_t> GetSelectableObjects(PdmDesignFeature* feature) const;
    virtual std::vector<std::string> GetIcons(PdmDesignFeature* feature) const;
    virtual std::vector<std::string> GetDisplayableNames(PdmDesignFeature* feature) const;

    void InvokeDelete(PdmDesignFeature* feature);
    void InvokeShowHide(PdmDesignFeature*, bool) const {}

    // Null, and an assertion fails, when there is no such class of operations. Its library is loaded if need be.
    static PdmDesignFeatureOperations* Create(std::string className, OM::Object* owner);

private:
    void ImplementInitialize() {}
};

class QDUTILSINT_EXPORT PdmDesignFeatureOperationsManager : public OM::TaggedObject {
public:
    // The module root has to be initialised before. Null as for Create.
    static PdmDesignFeatureOperations* GetOperationsInstance(std::string className);

    // An index beyond the number throws; setting the object behind the last one adds it.
    int GetNumPdmDesignFeatureOperations() const;
    PdmDesignFeatureOperations* GetNthPdmDesignFeaturOperations(int index) const;
    void SetNumPdmDesignFeatureOperations(int count);
    void SetNthPdmDesignFeatureOperations(int index, PdmDesignFeatureOperations* operations);
    std::vector<PdmDesignFeatureOperations*> GetPdmDesignFeatureOperationsRange() const;

    void InitObject(OM::Object* owner);

private:
    OM::RefArray<PdmDesignFeatureOperations> m_pdmDesignFeatureOperations{1, "m_pdmDesignFeatureOperations"};
};

class QDUTILSINT_EXPORT PdmDesignFeatureOperationsManagerFactory {
public:
    static PdmDesignFeatureOperationsManager* Object(OM::Object* owner);
};

class QDUTILSINT_EXPORT PdmDesignFeatureOperationsModuleRoot : public OM::StorableObject {
public:
    static void Initialize();  // makes the root and its manager, once; again after an undo that took them away
    static PdmDesignFeatureOperationsModuleRoot* GetPdmDesignFeatureOperationsModuleRoot();  // null before that

    PdmDesignFeatureOperationsManager* GetPdmDesignFeatureOperationsManager() const;
    void SetPdmDesignFeatureOperationsManager(PdmDesignFeatureOperationsManager* manager);

    void InitCreate() {}
    std::string GetUserObjectName() const override { return "PdmDesignFeatureOperationsModuleRoot"; }

private:
    OM::Ref<PdmDesignFeatureOperationsManager> m_pdmDesignFeatureOperationsManager{
        1, "m_pdmDesignFeatureOperationsManager"};
};

class QDUTILSINT_EXPORT PdmDesignFeatureOperationsModuleRootFactory {
public:
    static PdmDesignFeatureOperationsModuleRoot* Create();
};

}  // namespace QDS::Part::UI
