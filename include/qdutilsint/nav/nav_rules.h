// What decides which children a node has, and the root object that a navigator's classes build on.
#pragma once
#include "qdutilsint/nav/nav_node.h"

namespace QDS {

class QDUTILSINT_EXPORT NAV_module_root : public OM::StorableObject {};

class QDUTILSINT_EXPORT NAV_rules : public OM::TaggedObject {
public:
    // Each derived class answers these for the objects that it knows.
    virtual void AskChildEntities(OM::Object* object, NAV_node* node, unsigned char location, int* count,
                                  OM::Object*** children);
    virtual bool HasChildren(OM::Object* object, NAV_node* node, unsigned char location);
    virtual void CreateChildNodes(OM::Object* object, NAV_node* node, TL_item_s* item, TL_tree_list* tree,
                                  unsigned char location);

protected:
    void InitCreate(NAV_module_root* root);

    OM::Ref<NAV_module_root> module_root{16, "module_root"};
};

}  // namespace QDS
