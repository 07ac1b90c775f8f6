/*
 * Starts work on the template in the work part and chooses between the full explorer and the
 * parameter dialog alone. KHC_TE_do_template_explorer fills the node list if it is empty, moves a
 * dropped component to its place and then hands over to one of the two. The short queries read the
 * front node, so they speak for the root only once discovery has sorted the list. When the dialog
 * has run or nothing is opened, the list is freed and the work part set back here; an open
 * explorer does so on closing.
 */
#include "qdutilsint/templates/explorer.h"

#include <algorithm>

#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "internal.h"
#include "modelstore/context.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/clone.h"
#include "qdutilsint/templates/parameters.h"
#include "qdutilsint/templates/simulation.h"
#include "qdutilsint/templates/work_part.h"
#include "rules.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/answer.h"

// ---- The root template ----
static const KHC_TE_tree_data_t& ask_root() {
    // Answers for an empty list, so that the queries need no check of their own. The two switches
    // are turned off explicitly, since without a template neither may apply.
    static const KHC_TE_tree_data_t none = [] {
        KHC_TE_tree_data_t node;
        node.drop_position = node.auto_constrain = false;
        return node;
    }();
    return KHC_TE_ask_nodes().empty() ? none : KHC_TE_ask_nodes().front();
}

bool KHC_TE_useQuickAccess() { return ask_root().quick_access; }
bool KHC_TE_useForceQuickAccess() { return ask_root().force_quick; }
bool KHC_TE_useDropPosition() { return ask_root().drop_position; }
bool KHC_TE_autoConstrain() { return ask_root().auto_constrain; }
// This pointer, like those of the two functions below, belongs to the root node and is void once
// the node tree is freed.
const char* KHC_TE_getHelpLabel() { return ask_root().help_label.c_str(); }
const char* KHC_TE_getHelpURL() { return ask_root().help_url.c_str(); }
const char* KHC_TE_getHelpImage() { return ask_root().help_image.c_str(); }
bool KHC_TE_isHelpDefined() { return !ask_root().help_url.empty() || !ask_root().help_image.empty(); }

bool KHC_TE_useDeepCopy(tag_t part) {
    // Reads the rule from the part directly, without the node list, so it can be asked of parts
    // that were never discovered.
    if (!RTENV_ask_qdmanager_active()) return false;
    templates::start_rules(part);
    const std::string name = templates::ask_template_class(part);
    return !name.empty() && templates::Rules(part, name).is_on(templates::deep_copy);
}

QDS::KHC::ICaeConsumerUtils* KHC_TE__ask_cae_utils() {
    return QDS::System::GetInterface<QDS::KHC::ICaeConsumerUtils>(QDS::KHC::simulation_library);
}

// ---- The parameter dialog alone ----
// What a template exposes is in that dialog, and suppressed components hold nothing yet.
static bool has_child_templates() {
    return std::ranges::any_of(KHC_TE_ask_nodes(), [](const KHC_TE_tree_data_t& node) {
        return node.kind == KHC_TE_template && &node != &ask_root();
    });
}

static int run_parameter_dialog() {
    const int application = AP_ask_application();
    const tag_t work_part = CONTEXT_ask_work_part();
    // Runs however the function is left. The application and work part are noted beforehand,
    // because the dialog may change both.
    const QDS::AtEnd left([=] {
        KHC_TE_free_node_tree();
        KHC_TE_set_work_part_back();
        if (AP_ask_application() != application) PART_set_last_application(work_part, APP_get_name(application));
    });
    KHC_TE__match_template_instances();
    return KHC_TE_LaunchTemplateDialog(&KHC_TE_ask_nodes().front(), application, CONTEXT_ask_root_part(), work_part,
                                       CONTEXT_ask_work_occ());
}

bool KHC_TE_simplified_template() {
    // Forced quick access wins even over child templates. Otherwise the dialog alone will do only
    // if there are no child templates and no clone object.
    const bool applies = KHC_TE_useForceQuickAccess() || (!has_child_templates() && !KHC_TE_get_clone_object());
    if (KHC_TE_ask_nodes().empty() || !applies) return false;
    run_parameter_dialog();
    return true;
}

int KHC_TE_template_dialog_from_reuse() {
    // With 0 no dialog was shown, and the node tree is left as it was.
    return KHC_TE_ask_nodes().empty() || has_child_templates() ? 0 : run_parameter_dialog();
}

// ---- Starting ----
KHC_TE_drop_s& KHC_TE__ask_drop() {
    static KHC_TE_drop_s drop;
    return drop;
}

constexpr char explorer[] = "QDS::DlogUI::UICompTemplateExplorer";

static void leave() {
    KHC_TE_free_node_tree();
    KHC_TE_set_work_part_back();
}

static void open_explorer(KRUNAV_drag_data_s* dropped = nullptr) {
    // Without the command there is no explorer whose closing would clean up, so it must be done
    // here.
    if (UIFW_has_command(explorer))
        UIFW_create_command(explorer, dropped, nullptr);  // which leaves the templates when it closes
    else
        leave();
}

static void move_to_drop_point() {
    const tag_t component = CONTEXT_ask_work_occ();
    const bool goes_there = KHC_TE_useDropPosition() || KHC_TE_ask_nodes().empty();  // as any part that is no template
    if (KHC_TE__ask_drop().record && goes_there && component)
        KHC_TE_move_component(OCC_ask_instance_of_part_occ(component), "ENTIRE PART",
                              KHC_TE__ask_drop().place.to_4x4().data());
}

static void tell_place() {  // where the component stands that is the work part now
    QDS::Math::Point3 seen;
    CONTEXT_adjust_point(CONTEXT_work_space, {}, CONTEXT_displayed_space, seen);
    mtStatusAreaImmediate(QDS::UString::format(nat110("Placed %s with its origin at %s. \"undo\" takes it away."),
                                               ASSY_ask_name_for_part_occ(CONTEXT_ask_work_occ()), UI_write_place(seen))
                              .to_locale());
}

static void start() {
    // A list that is already filled is used as it stands. Discovery has to come first, because the
    // steps below ask the root for its switches.
    if (KHC_TE_ask_nodes().empty()) KHC_TE__discover(CONTEXT_ask_work_part(), CONTEXT_ask_work_occ());
    move_to_drop_point();
    KRUNAV_drag_data_s* dropped = KHC_TE__ask_drop().record;
    if (KHC_TE_useQuickAccess()) KHC_TE_execute_rename_assembly(false);
    // Told after the move, so that the message gives the final place.
    if (dropped) tell_place();
    // Quick access, or a start without a drop, tries the dialog first and falls back to the
    // explorer. A plain drop is constrained if wanted, then opens the explorer unless its record
    // says no_explorer.
    if (KHC_TE_useQuickAccess() || !dropped) {
        if (!KHC_TE_simplified_template()) open_explorer();
        return;
    }
    if (KHC_TE_autoConstrain()) KHC_TE__redefine_constraints(CONTEXT_ask_work_occ());
    if (!dropped->no_explorer) return open_explorer(dropped);
    leave();
}

void KHC_TE_do_template_explorer() {
    // Forgets the drop on every way out, even after an exception, so that the next start doesn't
    // move another component there.
    const QDS::AtEnd placed([] { KHC_TE__ask_drop() = {}; });
    try {
        start();
    } catch (...) {
        leave();  // or the next start would show these templates for another part
        throw;
    }
}
