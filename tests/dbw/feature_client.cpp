/*
 * Gives the dependency browser the callbacks it needs to show features, both in its tree and in
 * its details. In the tree, below() picks the parents or the children of a feature by location;
 * has_children and ask_children both answer from it, while a FeatureNode passes questions about
 * expansion on to the browser's rules. In the details, create_details fills the rows and returns
 * their list, which has to come back to delete_details as the closure. Nodes and rows delete
 * themselves when the tree removes them.
 */
#include "feature_client.h"

#include <algorithm>

#include "corebase/sm.h"
#include "dbw/dbw_dbw.h"
#include "featurecore/frec.h"
#include "nav/nav_rules.h"
#include "widgetry/pscm.h"

using namespace QDS;

namespace {

class FeatureNode final : public NAV_shared_node {
public:
    static NAV_shared_node* create(OM::Object* feature, OM::Object*, TL_item_s* parent_item, TL_tree_list* tree,
                                   unsigned char location) {
        auto* node = OM_create_object<FeatureNode>();
        node->m_feature = static_cast<FEATURE_RECORD*>(feature);
        node->SetLocation(location);
        // m_feature has to be set by now, because OnInsertIntoTree() reads it for the cell text.
        tree->InsertItem(node, parent_item);
        return node;
    }

    OM::Object* AskObject() override { return m_feature; }
    NAV_rules* AskRules() override { return DBW_get_current_dbw()->AskRules(); }
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override {
        return AskRules()->HasChildren(m_feature, this, AskLocation());
    }
    void OnExpand(TL_tree_list* tree, TL_item_s* item) override {
        AskRules()->CreateChildNodes(m_feature, this, item, tree, AskLocation());
    }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override {
        NAV_shared_node::OnInsertIntoTree(tree, item);
        const bool verbose = DBW_get_current_dbw()->AskDisplayMode() == DBW_DISPLAY_VERBOSE;
        // Written only on insertion, in the display mode of that moment: a Block of type Feature
        // reads "Block (Feature)" in verbose mode, otherwise "Block".
        tree->SetCellText(item, 0, m_feature->GetUserObjectName() + (verbose ? " (" + m_feature->GetType() + ")" : ""));
    }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list*, TL_cell_t, bool selected) override {
        const DBW_selecting selecting(*DBW_get_current_dbw());
        if (!selected) return PSCM_tag_deselected(m_feature->tag());
        // Clearing first makes the row's feature replace the selection instead of joining it.
        PSCM_remove_all_objects(-1);
        PSCM_tag_selected(m_feature->tag());
    }

private:
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        NAV_shared_node::on_reference_deleted(holder, attribute, referenced, action);
        // Without its feature the node has nothing to show. It deletes itself here, so no member
        // may be used after this line.
        if (attribute == m_feature.id()) OM_delete_object(this);
    }
    OM::Ref<FEATURE_RECORD> m_feature{20, "feature"};
};
const OM::Class<FeatureNode, NAV_shared_node> node_class{"QDS::FeatureNode", "QDS::FEATURES", 1};

// The other callbacks cast with static_cast and rely on this check having accepted the object.
bool is_feature(OM::Object* object) { return dynamic_cast<FEATURE_RECORD*>(object); }

std::vector<FEATURE_RECORD*> below(OM::Object* object, unsigned char location) {
    const auto* feature = static_cast<FEATURE_RECORD*>(object);
    return location == DBW_PARENTS ? feature->GetParents() : feature->GetChildren();
}
bool has_children(OM::Object* object, NAV_node*, unsigned char, unsigned char location) {
    return !below(object, location).empty();
}
// Both outputs are set even for a feature with nothing below it: the count is then 0. The array is
// left to the caller.
void ask_children(OM::Object* object, NAV_node*, unsigned char, unsigned char location, int* count,
                  OM::Object*** children) {
    const std::vector<FEATURE_RECORD*> features = below(object, location);
    *count = static_cast<int>(features.size());
    *children = SM_alloc_array<OM::Object*>(features.size());
    std::ranges::copy(features, *children);
}

// ---- Details ----
class DetailsRow final : public QDTL_node {
public:
    using Rows = std::vector<DetailsRow*>;  // what is kept for a tree
    static void insert(TL_tree_list* tree, Rows* rows, const std::string& parameter, const std::string& value) {
        auto* row = OM_create_object<DetailsRow>();
        rows->push_back(row);
        row->m_rows = rows;
        TL_item_s* item = tree->InsertItem(row);
        tree->SetCellText(item, 0, parameter);
        tree->SetCellText(item, 1, value);
    }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override {
        std::erase(*m_rows, this);
        OM_delete_object(this);
    }

private:
    OM::Value<Rows*> m_rows{20, "rows"};
};
const OM::Class<DetailsRow, QDTL_node> details_class{"QDS::FeatureDetailsRow", "QDS::FEATURES", 2};

void* create_details(OM::Object* object, TL_tree_list* tree) {
    const auto* feature = static_cast<FEATURE_RECORD*>(object);
    auto* rows = new DetailsRow::Rows;
    DetailsRow::insert(tree, rows, "Name", feature->GetUserObjectName());
    DetailsRow::insert(tree, rows, "Type", feature->GetType());
    return rows;
}
void delete_details(OM::Object*, TL_tree_list* tree, void* closure) {
    // Has to come before the list is deleted: a row that leaves the tree erases itself from that
    // list through m_rows.
    tree->DeleteAllItems();
    delete static_cast<DetailsRow::Rows*>(closure);
}

}  // namespace

void FEATURES_register_dbw_client() {
    DBW_client_register(is_feature, has_children, ask_children, FeatureNode::create);
    DBW_details_client_register(is_feature, create_details, delete_details);
}
