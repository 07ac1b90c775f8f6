/*
 * Runs the parameter dialog for one template node inside an undo step and puts the session back
 * afterwards. KHC_TE_LaunchTemplateDialog compares units, finds the component and creates an
 * Edited, whose constructor opens the step and makes the template the work part. The dialog then
 * runs with the node's layers and view set. MT_OK leads to take(), which keeps the step; otherwise
 * Edited's destructor undoes it.
 */
#include "corebase/scope.h"
#include "internal.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/parameters.h"
#include "qdutilsint/templates/placement.h"
#include "qdutilsint/templates/tree.h"
#include "qdutilsint/templates/work_part.h"
#include "scriptrec/component_assembly.h"
#include "undoledger/undo_marks.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/windows/gadget.h"

constexpr char parameters[] = "QDS::UI::Comp::JQcomp";

static tag_t find_component(const KHC_TE_tree_data_t& node, tag_t root_part) {
    if (node.part_kind != KHC_TE_own_part) return NULL_TAG;
    tag_t component = node.component, parent = NULL_TAG;
    // The stored component is replaced if it is suppressed. The search sets the component to
    // NULL_TAG when it finds none.
    if (!component || OCC_is_part_occ_or_parent_suppressed(component))
        KHC_TE_find_best_occurrence(root_part, node.part, &component, &parent);
    // An occurrence without a parent is the root of the assembly and no component, so it counts as
    // none.
    return OCC_ask_parent_of_part_occ(component) ? component : NULL_TAG;
}

// Whatever steps the dialog makes of its changes, they stay in the step around it.
static int run_dialog(std::string class_name) {
    const int mark = UNDO_QD_set_mark(UNDO_hidden, "Temp JQ/Comp Mark");
    const QDS::AtEnd joined([=] { UNDO_QD_delete_to_mark(mark); });
    // The command gets a pointer to this function's own copy of the name, so the node's name can't
    // change through it.
    return UIFW_create_command(parameters, &class_name, nullptr);
}

static int run_as_shown(KHC_TE_tree_data_t* node) {
    KHC_TE_setLayers(node, true);
    KHC_TE_setView(node, true);
    // Runs on every way out, an exception included, and takes back the view and the layers in the
    // reverse of the order above.
    const QDS::AtEnd restored([=] {
        KHC_TE_setView(node, false);
        KHC_TE_setLayers(node, false);
    });
    const int response = run_dialog(node->name);
    if (auto* gadget = dynamic_cast<MT_template_gadget*>(MT_find_gadget_by_id(MWK_GADGET))) gadget->Hide();
    return response;
}

// Undo is to lead back to where the user began, and not to the template to which he was led.
static void go_to_original() {
    // With neither a part nor a component remembered, the work part stays as it is.
    const auto [part, component] = KHC_TE__ask_original();
    if (part && component)
        CONTEXT_set_work_occ_quiet(component);
    else if (part)
        CONTEXT_set_work_part_quiet(part);
}

// The step for the user's undo, with the component as the template wants it meanwhile. Unless the parameters are taken,
// all is as it was.
namespace {
class Edited {
public:
    // The order counts: the original place is restored before the step opens, so undoing the step
    // leads there, and the template becomes the work part inside it. The node is held by reference
    // and must outlive this object.
    Edited(const KHC_TE_tree_data_t& node, tag_t component, tag_t part_before, tag_t component_before)
        : m_node(node), m_component(component), m_part_before(part_before), m_component_before(component_before) {
        go_to_original();
        // A drop that already has a step of its own makes this one hidden, so the user doesn't
        // meet two steps for one action.
        m_step.emplace("MWK Template", KHC_TE__ask_drop().has_step ? UNDO_hidden : UNDO_visible);
        if (component)
            KHC_TE_setWorkPart(node.part, component);
        else
            go_back();
        show_reference_set(node.reference_set_while_edited);
    }
    Edited(const Edited&) = delete;
    ~Edited() {
        // Ends the step first, which undoes it unless take() has kept it. The work part is set
        // after that, since undoing may change it again.
        m_step.reset();
        go_back();
    }
    void take() {
        go_back();
        show_reference_set(m_node.reference_set_after);
        // Comes last: an exception before this leaves the step unkept, and the destructor undoes
        // it.
        m_step->keep();
    }

private:
    void go_back() const { KHC_TE_setWorkPart(m_part_before, m_component_before); }
    void show_reference_set(const std::string& name) const {
        // Without a component there is nothing whose reference set could change, and an empty name
        // means to leave it.
        if (!m_component || name.empty()) return;
        JAM_log_failure(OrvaneOpen::Assemblies::ComponentAssembly.ReplaceReferenceSet.journalled(m_component, name));
        JAM_log_failure(UPDATE_do_update());
    }

    const KHC_TE_tree_data_t& m_node;
    const tag_t m_component, m_part_before, m_component_before;
    std::optional<UNDO_change> m_step;
};
}  // namespace

int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t* node, int, tag_t root_part, tag_t work_part,
                                tag_t work_occurrence) {
    // Checked before Edited exists, so a mismatch returns with nothing to undo. A node without a
    // part skips the check.
    if (node->part && PART_ask_units(node->part) != PART_ask_units(root_part)) {
        KHC_TE__report_error(ASSY_other_units);
        return KHC_TE_other_units;
    }
    Edited edited(*node, find_component(*node, root_part), work_part, work_occurrence);
    const int response = run_as_shown(node);
    if (response == MT_OK) edited.take();
    // Nodes that cover all occurrences are checked together whatever the response. For a single
    // one, MT_OK settles that it has instances, and other responses need a new check.
    if (node->all_occurrences)
        KHC_TE_checkAllInstances();
    else if (response == MT_OK)
        node->has_instances = true;
    else
        KHC_TE_checkInstances(node);
    return response;
}
