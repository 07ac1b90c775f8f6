// "Template Explorer": the templates in the work part and its components, with their values, checks and locks.
#include "qdutilsint/templates/explorer.h"
#include "application/command.h"
#include "application/start.h"
#include "corebase/sm.h"
#include "qdutilsint/help/help_display.h"
#include "qdutilsint/templates/parameters.h"
#include "qdutilsint/templates/reuse.h"
#include "qdutilsint/templates/tree.h"
#include "qdutilsint/templates/work_part.h"
#include "rulebase/classes.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/menus/uifw.h"

constexpr char title[] = "Template Explorer";

namespace {

// The state of one dialog. run() shows it, and its start callback builds the rows. From then on
// selecting a row leads to highlight(), activating one to edit(), and the menu to offer() and
// carry_out(). The nodes are shared with the library and freed by the destructor, so no pointer to
// one may be kept beyond this object.
class TemplateExplorer {
public:
    ~TemplateExplorer();
    int run();

private:
    // These travel through the menu entries as numbers and come back to carry_out().
    enum Command { edit_parameters, show_information, show_help };

    void start(DLG_cb_data_s* dialog);
    void fill() const;
    void highlight();
    KHC_TE_tree_data_t* ask_selected() const;  // the template of the selected row
    std::vector<TL_menu_entry_s> offer() const;
    void carry_out(int command);
    void edit();

    // Null until the dialog has started, so the methods that use rows may be called only from then
    // on.
    QDS::EASYTL_app* m_rows = nullptr;
    std::vector<tag_t> m_highlighted;
};

}  // namespace

// ---- The rows ----
// In words, since a text shows no icons.
static std::string name_check(JA_VALIDATION_result result) {
    // Indexed by the result's value, so the order must follow the enumeration. Value 4 has no word
    // and leaves the cell empty, and value 5 is "skipped".
    static constexpr const char* names[] = {"passed", "information", "warning", "failed", "", "skipped"};
    return names[result];
}

void TemplateExplorer::start(DLG_cb_data_s* dialog) {
    m_rows = QDS::EASYTL_appFactory::Create(MT_find_tree(dialog), "Name",
                                            {.multiple = false,
                                             .on_selection = [this] { highlight(); },
                                             .on_activation =
                                                 [this](int row) {
                                                     // edit() works on the selection, so the activated
                                                     // row has to be selected first.
                                                     m_rows->SelectRows({row});
                                                     edit();
                                                 },
                                             .menu = [this] { return offer(); },
                                             .on_command = [this](int command) { carry_out(command); },
                                             .kinds = {"new", "in use", "input", "output", "input, output"}});
    // "Name" is column 0, so these are 1, 2 and 3, and fill() counts on the check being in column
    // 3.
    for (const char* column : {"Value", "Lock", "Check"}) m_rows->AddColumn(column);
    fill();
}

// Builds the rows anew from the nodes, at the start and after each edit. The selected rows are
// noted first and selected again at the end, by their numbers.
void TemplateExplorer::fill() const {
    constexpr int check_column = 3;
    const std::vector<int> selected = m_rows->AskSelectedRows();
    KHC_TE_buildTree(m_rows, true, false);
    // A node's id is also the number of its row. The checks are written after the tree is built,
    // since the cells must exist.
    for (const KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
        m_rows->SetCell(static_cast<int>(node.id), check_column, name_check(node.check_status));
    for (TL_item_s* row : m_rows->GetTree()->GetAllItems()) m_rows->GetTree()->ExpandItem(row, TL_expand);
    m_rows->SelectRows(selected);
}

KHC_TE_tree_data_t* TemplateExplorer::ask_selected() const {
    const std::vector<int> rows = m_rows->AskSelectedRows();
    KHC_TE_tree_data_t* node = rows.empty() ? nullptr : KHC_TE_find_node(rows.front());
    // A row for an attribute stands for the template above it, so editing works from a value's row
    // too. No selection, or no node for the row, gives null.
    return node && node->kind == KHC_TE_attribute ? node->parent : node;
}

void TemplateExplorer::highlight() {
    // The member is emptied at once, so that an early return below leaves no objects noted that
    // are no longer highlighted.
    for (const tag_t object : std::exchange(m_highlighted, {})) DSS_HILT_unhighlight_object(object);
    const KHC_TE_tree_data_t* node = ask_selected();
    if (!node) return;
    int count = 0;
    // The library allocates this array. It is copied into the member and then freed with SM_free.
    tag_t* objects = nullptr;
    KHC_TE_getHighlightObject(node->id, &count, &objects);
    m_highlighted.assign(objects, objects + count);
    SM_free(objects);
    for (const tag_t object : m_highlighted) DSS_HILT_highlight_object(object);
}

// ---- What can be done with them ----
std::vector<TL_menu_entry_s> TemplateExplorer::offer() const {
    const auto entry = [](Command command, const char* label) {
        return TL_menu_entry_s{.kind = TL_menu_command, .command = command, .label = label};
    };
    // Without a selected template there is no menu, which is why carry_out() can use the selection
    // without testing it.
    if (!ask_selected()) return {};
    std::vector<TL_menu_entry_s> menu{entry(edit_parameters, "Edit Parameters"),
                                      entry(show_information, "Information")};
    if (KHC_TE_isHelpDefined()) menu.push_back(entry(show_help, "Help"));
    return menu;
}

void TemplateExplorer::edit() {
    KHC_TE_tree_data_t* node = ask_selected();
    if (!node) return;
    KHC_TE_LaunchTemplateDialog(node, AP_ask_application(), CONTEXT_ask_root_part(), CONTEXT_ask_work_part(),
                                CONTEXT_ask_work_occ());
    // The dialog may have changed values, locks and checks, so the rows are read again.
    fill();
}

static void tell_about(const KHC_TE_tree_data_t& node) {
    // Has to come before the change of work part below, which it spans until the function returns.
    const CONTEXT_quiet_scope restored;
    CONTEXT_set_work_part_quiet(node.part);
    std::vector<std::string> lines{KHC_TE_read_comments(node.name)};
    const std::vector<tag_t> instances = KBL_ask_instances_of_class(node.part, node.name);
    // The text of a check comes from an instance, so it is asked of the first one: an instance
    // named "bolt" gives the rule "bolt:information:". A result that isn't a string is passed
    // over, and the comments are shown alone.
    if (node.has_check && !instances.empty()) {
        const auto told = KBL_evaluate_rule_to_value(node.part, OM_ask_user_name(instances.front()) + ":information:");
        if (const auto* text = std::get_if<std::string>(&told)) lines.push_back(*text);
    }
    mtMessage(title, lines);
}

void TemplateExplorer::carry_out(int command) {
    if (command == edit_parameters) edit();
    if (command == show_information) tell_about(*ask_selected());
    // The address is used unless its first character shows that it is empty; then the image is
    // shown instead.
    if (command == show_help) HELP_launch_browser(*KHC_TE_getHelpURL() ? KHC_TE_getHelpURL() : KHC_TE_getHelpImage());
}

// ---- The dialog ----
TemplateExplorer::~TemplateExplorer() {
    // Also runs when the dialog was never shown, in which case there is nothing to unhighlight but
    // the nodes still have to be freed.
    for (const tag_t object : m_highlighted) DSS_HILT_unhighlight_object(object);
    KHC_TE_free_node_tree();
    KHC_TE_set_work_part_back();
}

int TemplateExplorer::run() {
    // Without nodes the dialog would be empty, so a message takes its place, and its answer is
    // returned as the dialog's would be.
    if (KHC_TE_ask_nodes().empty()) return mtMessage(title, {"The work part is no template."});
    // The rows are made in the start callback because the tree can be looked up only in a dialog
    // that exists.
    const MT_items items{{MT_TREE, "Templates"},
                         {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
                         {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, 0)}};
    return mtDialogExtended("Select a template to see where it is", title, items);
}

// What was just placed gets its parameters, unless it has other templates below it.
static int open(const UIFW_start_s& start) {
    // A start without an object goes straight to the explorer. With one, the parameter dialog
    // comes first, and an answer other than 0 ends the command there.
    const int response = start.object ? KHC_TE_template_dialog_from_reuse() : 0;
    if (response) return response;
    // Made before the nodes are asked, so that its destructor frees them on either way out.
    TemplateExplorer explorer;
    // Something just placed that has no templates is no mistake, so it ends with MT_OK and not
    // with run()'s message.
    const bool is_plain_part = start.object && KHC_TE_ask_nodes().empty();
    return is_plain_part ? MT_OK : explorer.run();
}
static const SessionStep step{
    {.name = "template explorer", .start = [] { UIFW_register_command("QDS::DlogUI::UICompTemplateExplorer", open); }}};

// A picked component is where the user wants to begin.
static void explore() {
    // Has to come before the explorer is started, since the templates are looked for in the work
    // part. The destructor of TemplateExplorer calls the counterpart that sets it back.
    KHC_TE_set_work_part_for_ant_selection(NULL_TAG);
    KHC_TE_do_template_explorer();
}
static const Command command{{.name = title,
                              .menu = "Assemblies",
                              .help = "Shows the templates in the work part, or edits the parameters of a single one.",
                              .obstacle = needs_work_part,
                              .run = explore}};
