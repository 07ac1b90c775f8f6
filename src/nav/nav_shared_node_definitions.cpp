/*
 * Adds an owning object, a location number and some default answers to a tree node. Membership is
 * stored on the node alone, and an owner's members are found by asking which nodes refer to it. A
 * node at location 1 to 3 is first removed through the owner of its tree when it is destroyed.
 */
#include "qdutilsint/nav/nav_shared_node.h"

#include "corebase/error.h"

namespace QDS {

static const OM::Class<NAV_shared_node, NAV_node> node_class{"QDS::NAV_shared_node", "QDS::NAV", 19};
constexpr const char* source = "nav_shared_node_definitions";

void NAV_shared_node_owner::set_membership(NAV_shared_node* node, OM::Object* owner) {
    if (node) node->member_of = owner;
}
std::vector<NAV_shared_node*> NAV_shared_node_owner::ask_members(const OM::Object* owner) {
    // The text has to match the name of the node's attribute.
    return OM_ask_referrers<NAV_shared_node>(owner, "member_of");
}

// Not in cascade_destroy: by then the row is gone, and with it the way to the owner.
void NAV_shared_node::destroy() {
    if (const int place = AskLocation(); place >= 1 && place <= 3) {
        auto* dbw = dynamic_cast<NAV_shared_node_owner*>(GetTreeOwner());
        if (ERROR_check(dbw, source, "dbw != 0")) dbw->RemoveNodeFromDBW(this);
    }
    NAV_node::destroy();
}

unsigned char NAV_shared_node::AskLocation() { return location; }
void NAV_shared_node::SetLocation(unsigned char place) { location = place; }
OM::Object* NAV_shared_node::AskObject() { return nullptr; }
NAV_rules* NAV_shared_node::AskRules() {
    // A subclass has to override this one, whereas the null from AskObject passes without a
    // report.
    ERROR_check(false, source, "false");
    return nullptr;
}
// Without an override all nodes compare as equal, so sorting gets no order from them.
NAV_sorting_e NAV_shared_node::Compare(NAV_shared_node*) { return NAV_SORT_EQUAL; }

}  // namespace QDS
