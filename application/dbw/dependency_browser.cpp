/*
 * Fills the dependency browser's tree and its details panel from the model. The registered
 * callbacks lead to ask_related, which gathers an object's parents or children from several
 * sources, and to ModelNode::create, which makes the rows. A row holds the object of its own part,
 * while selecting it goes back to the component's object where one is meant. Rows compare their
 * names with the model on an update, and delete themselves when their object goes. The two panels
 * are toggled by commands and closed by a session step of their own.
 */
#include "application/dbw/dependency_browser.h"

#include <algorithm>
#include <unordered_set>

#include "application/command.h"
#include "application/console/values.h"
#include "application/start.h"
#include "corebase/sm.h"
#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "qdutilsint/information/dependencies.h"
#include "qdutilsint/nav/nav_rules.h"
#include "shapeops/extract.h"
#include "spacework/scalar.h"
#include "spacework/so.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

// ---- What depends on what ----
// An object of a component has the relations and details that it has in its own part. Null while that is not loaded.
static OM::Object* in_own_part(OM::Object* object) {
    const auto* occurrence = dynamic_cast<OCC_entity_occurrence*>(object);
    return occurrence ? occurrence->GetPrototype() : object;
}

// The way back: while the root is an object of a component, the others of its part are meant in that component too.
// A feature has no occurrence. As the root it is meant in the component of the roots from which the user came to it.
static tag_t in_component_of_root(tag_t object) {
    const DBW_dbw& browser = *DBW_get_current_dbw();
    const tag_t part = PART_ask_part_of_object(object);
    // Walks back from the present root. Say the user came from a body in a component to a feature
    // of its part: the feature's entry is no occurrence and is passed over, the body's entry
    // supplies the component, and the object is looked up there.
    for (int i = browser.GetCurrentHistoryIndex(); i >= 0 && i < browser.GetNumHistoryItems(); --i) {
        const tag_t root = browser.GetHistoryItem(i);
        const bool in_component = OCC_is_entity_occurrence(root);
        const tag_t prototype = in_component ? OCC_ask_prototype_of_occ(root) : root;
        if (PART_ask_part_of_object(prototype) != part) return object;
        if (!in_component) continue;
        if (object == prototype) return root;
        return TAG_ask<RM_entity>(object) ? OCC_find_occurrence(OCC_ask_part_occurrence(root), object) : object;
    }
    return object;
}

static bool is_known(OM::Object* object) {
    object = in_own_part(object);
    return dynamic_cast<FEATURE_RECORD*>(object) || dynamic_cast<EXP_generic*>(object) ||
           dynamic_cast<RM_entity*>(object) || dynamic_cast<OCC_part_occurrence*>(object) ||
           RM_ask_entity_type(OM_ask_object_tag(object)) == RM_group;
}

namespace {
class Related {  // each once; the selection may also change in the middle of a deletion
public:
    void add(OM::Object* object) {
        // Insertion comes last, so that an object refused now is not marked as seen. The vector
        // keeps the order of first arrival, which the set does not.
        if (is_known(object) && !object->is_being_deleted() && m_seen.insert(object).second)
            m_objects.push_back(object);
    }
    void add(tag_t object) { add(TAG_ask_pointer_of_tag(object)); }
    template <class T> void add(const std::vector<T>& objects) {
        for (const T object : objects) add(object);
    }
    const std::vector<OM::Object*>& objects() const { return m_objects; }

private:
    std::vector<OM::Object*> m_objects;
    std::unordered_set<const OM::Object*> m_seen;
};
}  // namespace

static void add_features_and_bodies(Related& related, OM::Object* object, bool detailed, bool parents) {
    using Ask = void (*)(OM::Object*, int*, OM::Object***);
    // Indexed by the two flags as 0 or 1: details off and parents wanted is ask[0][1], the parents
    // function with details off.
    constexpr Ask ask[2][2] = {{ODB_ask_dbw_children_with_details_off, ODB_ask_dbw_parents_with_details_off},
                               {ODB_ask_dbw_children_with_details_on, ODB_ask_dbw_parents_with_details_on}};
    int count = 0;
    OM::Object** objects = nullptr;
    ask[detailed][parents](object, &count, &objects);
    related.add(std::vector(objects, objects + count));
    SM_free(objects);
}

static void add_linked(Related& related, tag_t object, bool parents) {
    const auto* link = TAG_ask<EXTRACT_link>(object);
    if (!parents) related.add(EXTRACT_ask_followers(object));
    // A solid is left out, since its followers show under the body's own row.
    if (!parents && TAG_ask<FEATURE_RECORD>(object))  // a datum is linked by its plane or axis
        for (const RM_entity* made : RM_ask_entities_of_feature(object))
            if (made->GetType() != RM_solid) related.add(EXTRACT_ask_followers(made->tag()));
    if (link && parents) related.add(link->GetOrigins());
}

// What a measure measures in components is no parent of its feature.
static void add_measured(Related& related, OM::Object* object) {
    // An expression is looked up as such and anything else by its tag; an object without a scalar
    // yields an empty list.
    const auto* expression = dynamic_cast<const EXP_generic*>(object);
    const SCALAR_so* scalar = expression ? SCALAR_ask_of_expression(expression) : SCALAR_ask(object->tag());
    for (OM::Object* used : scalar ? scalar->GetUsed() : std::vector<OM::Object*>())
        if (OCC_is_occurrence(used->tag())) related.add(used);
}

// The sources may overlap, which does no harm as Related drops repeats; the order of the calls
// sets the order of the result.
static std::vector<OM::Object*> ask_related(OM::Object* object, unsigned char display_mode, unsigned char location) {
    Related related;
    const bool parents = location == DBW_PARENTS;
    add_features_and_bodies(related, object, display_mode == DBW_DISPLAY_VERBOSE, parents);
    if (const auto* expression = dynamic_cast<EXP_generic*>(object)) {
        if (!parents) related.add(EXP_ask_features_of_exp(expression));
        // If an expression of one part is used by a second in that part and by a third in another,
        // this loop adds the third alone.
        for (EXP_generic* other : parents ? EXP_ask_directly_used(expression) : EXP_ask_direct_users(expression))
            if (other->GetPart() != expression->GetPart()) related.add(other);
    }
    if (const auto* component = dynamic_cast<OCC_part_occurrence*>(object)) {
        if (parents)
            related.add(component->GetParent());
        else
            related.add(OCC_ask_children_of_part_occ(component->tag()));
    }
    related.add((parents ? SO_ask_known_parents : SO_ask_known_children)(object->tag()));
    add_linked(related, object->tag(), parents);
    if (parents) add_measured(related, object);
    return related.objects();
}

// ---- The tree ----
namespace {

class ModelNode final : public NAV_shared_node {
public:
    // Registered as the maker of rows. The object must be known and its part loaded, because that
    // part is asked for below without a test for null.
    static NAV_shared_node* create(OM::Object* object, OM::Object* above, TL_item_s* parent_item, TL_tree_list* tree,
                                   unsigned char location) {
        auto* node = OM_create_object<ModelNode>();
        node->m_object = static_cast<PART_member*>(in_own_part(object));
        // Kept for parents alone. For other rows m_occurrence stays empty, and OnSelected works
        // out the component from the browser's history.
        if (location == DBW_PARENTS) node->m_occurrence = dynamic_cast<OCC_entity_occurrence*>(object);
        const auto* user = dynamic_cast<const PART_member*>(in_own_part(above));
        node->m_is_in_other_part = user && user->GetPart() != node->m_object->GetPart();
        node->SetLocation(location);
        // Comes last: insertion calls OnInsertIntoTree, and the name shown there depends on the
        // members set above.
        tree->InsertItem(node, parent_item);
        return node;
    }

    OM::Object* AskObject() override { return m_object; }
    NAV_rules* AskRules() override { return DBW_get_current_dbw()->AskRules(); }
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override {
        return AskRules()->HasChildren(m_object, this, AskLocation());
    }
    // The level below is asked for when a row is opened, so relations that lead round in a circle
    // do not build an endless tree.
    void OnExpand(TL_tree_list* tree, TL_item_s* item) override {
        AskRules()->CreateChildNodes(m_object, this, item, tree, AskLocation());
    }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override {
        NAV_shared_node::OnInsertIntoTree(tree, item);
        show_name();
    }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list*, TL_cell_t, bool selected) override {
        const DBW_selecting selecting(*DBW_get_current_dbw());
        const tag_t object = m_occurrence ? m_occurrence->tag() : in_component_of_root(m_object->tag());
        // Deselecting takes away this object alone, whereas selecting first empties the selection,
        // so that one row replaces another's.
        if (!selected) return PSCM_tag_deselected(object);
        PSCM_remove_all_objects(-1);
        PSCM_tag_selected(object);
    }

private:
    // A row follows its own object, so that an update costs nothing for the rows that it does not concern.
    void notify_on_update(Object*, OM::ChangedFlags, bool* must_update) override {
        *must_update = GetTreeList()->GetCellText(GetItem(), 0) != ask_name();
    }
    int update() override {
        show_name();
        // Finds the rows of the feature's entities through their "object" reference; that string
        // must stay the same as the one m_object is declared with.
        for (const auto* entity : RM_ask_entities_of_feature(m_object->tag()))  // they are named after it
            for (ModelNode* node : OM_ask_referrers<ModelNode>(entity, "object")) node->show_name();
        GetTreeList()->Sort();
        return 0;
    }
    // Another part's expression as formulas write it, since both may have one of that name.
    std::string ask_name() const {
        // Under a row of a different part, width in the part bracket reads "bracket"::width; under
        // one of its own part it goes by its user name alone.
        if (m_is_in_other_part && TAG_ask<EXP_generic>(m_object->tag()))
            return "\"" + PART_name_for_display(PART_simple_name, m_object->GetPart()->tag()) +
                   "\"::" + m_object->GetUserObjectName();
        return OM_ask_user_name(m_occurrence ? m_occurrence->tag() : m_object->tag());
    }
    void show_name() { GetTreeList()->SetCellText(GetItem(), 0, ask_name()); }

    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        // The base class goes first, as the node may be gone after the next line. Losing
        // m_occurrence does not remove the row.
        NAV_shared_node::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == m_object.id()) OM_delete_object(this);
    }
    OM::Ref<PART_member> m_object{20, "object", OM::observing};
    bool m_is_in_other_part = false;                      // than what stands above it
    OM::Ref<PART_member> m_occurrence{21, "occurrence"};  // of a parent that is meant in a component
};
const OM::Class<ModelNode, NAV_shared_node> node_class{"QDS::ModelNode", "QDS::Application", 1};

// Gathers the whole list just to see whether it is empty, so its answer agrees with what
// ask_children returns for the same model.
bool has_children(OM::Object* object, NAV_node*, unsigned char display_mode, unsigned char location) {
    return !ask_related(object, display_mode, location).empty();
}
void ask_children(OM::Object* object, NAV_node*, unsigned char display_mode, unsigned char location, int* count,
                  OM::Object*** children) {
    // The result is copied into an SM array because it has to outlive this vector; the caller
    // takes that array over.
    const std::vector<OM::Object*> related = ask_related(object, display_mode, location);
    *count = static_cast<int>(related.size());
    *children = SM_alloc_array<OM::Object*>(related.size());
    std::ranges::copy(related, *children);
}

// ---- Details: a row for each thing to know ----
class DetailsNode final : public QDTL_node {
public:
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
};
const OM::Class<DetailsNode, QDTL_node> details_class{"QDS::DetailsNode", "QDS::Application", 2};

void add_details(TL_tree_list* tree, const std::string& parameter, const std::string& value,
                 const std::string& expression = "") {
    TL_item_s* item = tree->InsertItem(OM_create_object<DetailsNode>());
    tree->SetCellText(item, 0, parameter);
    tree->SetCellText(item, 1, value);
    tree->SetCellText(item, 2, expression);
}
void add_details(TL_tree_list* tree, const EXP_generic* expression) {
    const std::string& description = expression->GetDescription();
    // An expression p5 with the formula 2*3 and no description gives the label p5 and, in the last
    // column, p5 = 2*3.
    add_details(tree, description.empty() ? expression->GetVarName() : description, write_value(*expression),
                expression->GetVarName() + " = " + expression->GetFormula());
}

void* create_details(OM::Object* object, TL_tree_list* tree) {
    // Asked before in_own_part replaces the object, because the object in the part no longer tells
    // which component was meant.
    if (const auto* occurrence = dynamic_cast<OCC_occurrence*>(object)) {
        const tag_t component = OCC_ask_part_occurrence(occurrence->tag());
        add_details(tree, "Component", OCC_ask_full_name(component));
        add_details(tree, "Part", PART_name_for_display(OCC_ask_part_of_part_occ_tol(component)));
    }
    const tag_t part = PART_ask_part_of_object(OM_ask_object_tag(object)), displayed = CONTEXT_ask_root_part();
    if (displayed && part != displayed) add_details(tree, "Part", PART_name_for_display(part));
    // Null while the component's part is not loaded; the casts below then give null too, and the
    // rows above are what is shown.
    object = in_own_part(object);
    if (const auto* expression = dynamic_cast<EXP_generic*>(object)) add_details(tree, expression);
    if (const auto* feature = dynamic_cast<FEATURE_RECORD*>(object)) {
        add_details(tree, "Name", feature->GetUserObjectName());
        add_details(tree, "Type", feature->GetType());
        for (const PART_member* owned : feature->GetExpressions())
            add_details(tree, static_cast<const EXP_generic*>(owned));
    }
    // Nothing is kept for delete_details, which ignores its last argument and clears the rows;
    // each DetailsNode then deletes itself in OnRemoveFromTree.
    return nullptr;
}
void delete_details(OM::Object*, TL_tree_list* tree, void*) { tree->DeleteAllItems(); }

// ---- The panels ----
void on_expansion(DLG_cb_data_s* dialog, bool expanded) {
    if (expanded)
        DBW_get_current_dbw()->OnDialogExpand(dialog);
    else
        DBW_get_current_dbw()->OnDialogCollapse(dialog);
}
QDTL_tree_list_manager dependencies(on_expansion), details(on_expansion);

// The first call creates the dialog and reports it as expanded itself; later ones flip between
// folded and unfolded, and the dialog stays.
void toggle(QDTL_tree_list_manager& panel, DLG_cb_data_s* (*create)(QDTL_tree_list_manager*)) {
    if (panel.AskDialog())
        panel.SetExpanded(!panel.AskDialogState(QDTL_dialog_expanded));
    else
        on_expansion(create(&panel), true);
}

}  // namespace

void register_browser_clients() {
    DBW_client_register(is_known, has_children, ask_children, ModelNode::create);
    DBW_details_client_register(is_known, create_details, delete_details);
}

void toggle_dependencies() { toggle(dependencies, DBW_create_dbw_dialog); }
void toggle_details() { toggle(details, DBW_create_details_dialog); }

void close_browser() {
    // Stored first, while the dialogs whose state is meant still exist.
    DBW_store_status();
    if (dependencies.AskDialog()) DBW_delete_dbw_dialog(&dependencies);
    if (details.AskDialog()) DBW_delete_details_dialog(&details);
    dependencies.DeleteDialog();
    details.DeleteDialog();
}

static const SessionStep clients_step{{.name = "browser", .start = register_browser_clients}};
// Separate from the step above because closing belongs to the panels phase, while the clients are
// registered in the default one.
static const SessionStep panels_step{{.name = "browser", .phase = Phase::panels, .stop = close_browser}};
static const Command dependencies_command{
    {.name = "Dependencies",
     .menu = "View",
     .help = "Opens or closes the panel of the picked object's parents and children.",
     .run = toggle_dependencies}};
static const Command details_command{{.name = "Details",
                                      .menu = "View",
                                      .help = "Opens or closes the panel of the picked object's parameters.",
                                      .run = toggle_details}};
