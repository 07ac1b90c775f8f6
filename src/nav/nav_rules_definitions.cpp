/*
 * Gives NAV_rules its base behaviour: three methods that raise an error unless a subclass
 * overrides them, and InitCreate, which stores the module root the rules belong to.
 */
#include "corebase/error.h"
#include "qdutilsint/nav/nav_rules.h"

namespace QDS {

static const OM::Class<NAV_module_root, OM::StorableObject> root_class{"QDS::NAV_module_root", "QDS::NAV", 17};
static const OM::Class<NAV_rules, OM::TaggedObject> rules_class{"QDS::NAV_rules", "QDS::NAV", 21};

constexpr const char* abstract_source = "NAV_SchemaRegistrant";

void NAV_rules::AskChildEntities(OM::Object*, NAV_node*, unsigned char, int*, OM::Object***) {
    OM_raise_abstract_method(this, "NAV_rules::AskChildEntities", abstract_source);
}
bool NAV_rules::HasChildren(OM::Object*, NAV_node*, unsigned char) {
    // No return follows, so this relies on OM_raise_abstract_method not coming back.
    OM_raise_abstract_method(this, "NAV_rules::HasChildren", abstract_source);
}
void NAV_rules::CreateChildNodes(OM::Object*, NAV_node*, TL_item_s*, TL_tree_list*, unsigned char) {
    OM_raise_abstract_method(this, "NAV_rules::CreateChildNodes", abstract_source);
}

void NAV_rules::InitCreate(NAV_module_root* root) {
    ERROR_check(root, "nav_rules_definitions", "module_root != NULL");
    module_root = root;
}

}  // namespace QDS
