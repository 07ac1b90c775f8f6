// One of several nodes that may stand for the same object in the trees of one application.
#pragma once
#include <cstdint>
#include <vector>

#include "qdutilsint/nav/nav_node.h"

namespace QDS {

class NAV_rules;
class NAV_shared_node;

enum NAV_sorting_e {
    NAV_SORT_LESS = -1,  // before the other node
    NAV_SORT_EQUAL = 0,  // by their texts
    NAV_SORT_MORE = 1,   // after the other node
    NAV_DONOT_SORT = 2   // as they stand
};

// The application that owns the trees implements this beside its class of the object store.
class QDUTILSINT_EXPORT NAV_shared_node_owner {
public:
    virtual void RemoveNodeFromDBW(NAV_shared_node* node) = 0;

protected:
    ~NAV_shared_node_owner() = default;

    // Each node notes whose set it is in, so that undo logs nothing for the many that come and go under one mark.
    static void set_membership(NAV_shared_node* node, OM::Object* owner);  // null: in no set
    static std::vector<NAV_shared_node*> ask_members(const OM::Object* owner);
};

class QDUTILSINT_EXPORT NAV_shared_node : public NAV_node {
public:
    void destroy() override;

    virtual unsigned char AskLocation();
    virtual void SetLocation(unsigned char location);  // 1 to 3: the tree's owner keeps the node in its set
    virtual OM::Object* AskObject();
    virtual NAV_rules* AskRules();  // to be overridden by nodes that can be expanded
    virtual NAV_sorting_e Compare(NAV_shared_node* other);

private:
    friend class NAV_shared_node_owner;
    OM::Value<std::uint8_t> location{3, "location"};
    OM::Ref<OM::Object> member_of{22, "member_of"};
};

}  // namespace QDS
