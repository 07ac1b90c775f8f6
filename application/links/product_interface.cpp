// What the work part offers to other parts, and who uses it.
#include "application/command.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "corebase/raise_if.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"
#include "widgetry/selection/sel_refusal.h"

// ---- Where Referenced ----
static void show_users(const std::vector<tag_t>& entries) {
    // An entry gets a heading line, with its users indented below. One without users is marked as
    // not referenced, or left out if the session is set to condensed; if that leaves no lines at
    // all, a single sentence is shown instead.
    std::vector<std::string> lines;
    for (const tag_t entry : entries) {
        const std::vector<tag_t> users = PROD_INT_ask_users(entry);
        if (users.empty() && PROD_INT_session().condensed) continue;
        lines.push_back(PROD_INT_ask_tag_name(entry) + (users.empty() ? ": not referenced" : ":"));
        for (const tag_t user : users)
            lines.push_back("  " + OM_ask_user_name(user) + " in " +
                            PART_name_for_display(PART_ask_part_of_object(user)));
    }
    if (lines.empty()) lines = {"No open part refers to these objects."};
    mtMessage("Where Referenced", lines);
}

static int where_referenced(const UIFW_start_s& start) {
    const auto& entries = *static_cast<const QDS::OM::Set*>(start.object);
    show_users({entries.begin(), entries.end()});
    return MT_OK;
}

// ---- The dialog ----
namespace {

constexpr char title[] = "Product Interface";

// Edits the product interface of the work part while the dialog is open. The buttons change the
// model at once, inside an undo change that run() keeps only after OK and an update without
// errors. The list shows entries() row by row, so whatever adds or removes entries has to call
// refresh() afterwards, or the chosen rows would point at the wrong ones.
class InterfaceDialog {
public:
    InterfaceDialog() {
        m_picks.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
        m_picks.scope = SEL_SCOPE_WORK_PART;
        // Occurrences are refused before the object itself is asked about, so only objects of the
        // part proper can be offered.
        m_picks.filter_procedure = [](SEL_selected_object_s* object, auto*) {
            return (!OCC_is_part_occurrence(object->tag) && PROD_INT_can_be_product_interface(object->tag)) ||
                   SEL_refuse("a product interface can't offer it");
        };
    }
    ~InterfaceDialog() { SEL_free_list(&m_picks.selected); }

    void run() {
        // The lambda copies act, because the button calls it after on_press has returned.
        const auto on_press = [this](void (InterfaceDialog::*act)(DLG_cb_data_s*)) {
            return MT_on(MT_ANY_REASON, [this, act](DLG_cb_data_s* dialog, auto*) { (this->*act)(dialog); });
        };
        // The items point at members of this object, and the handlers find the list again by the
        // address of m_first_chosen. OK also adds what is still picked or typed, as if Add had
        // been pressed before it.
        const MT_items items{{MT_MULTIPLE_LIST, "Offered", &m_first_chosen, rows()},
                             {MT_BUTTON, "Remove", on_press(&InterfaceDialog::remove)},
                             {MT_BUTTON, "Where Referenced", on_press(&InterfaceDialog::show_where_referenced)},
                             {MT_SELECTION, "", &m_picks},
                             {MT_TEXT, "Expression", &m_expression},
                             {MT_BUTTON, "Choose Expressions...", on_press(&InterfaceDialog::choose_expressions)},
                             {MT_TEXT, "Name", &m_name},
                             {MT_BUTTON, "Add", on_press(&InterfaceDialog::add)},
                             {MT_OPTION_MENU, "Links to Other Objects", &m_rule, MT_rows{"Allow", "Warn", "Refuse"}},
                             {MT_OK_CB, [this](DLG_cb_data_s* dialog, auto*) { return add_chosen(dialog); }}};
        // This is opened before the dialog because the buttons already change the model. Leaving
        // by anything but OK returns without keep().
        UNDO_change change(title);
        if (mtDialogExtended("Select geometry to offer, or name an expression", title, items) != MT_OK) return;
        // The rule is written only if it differs, so that an untouched menu doesn't alter the
        // part.
        if (m_rule != PROD_INT_ask_rule(m_part)) PROD_INT_set_rule(m_part, m_rule);
        // The update has to come before keep(): an error raised here leaves the change unkept.
        ERROR_raise_if(UPDATE_do_update());
        change.keep();
    }

private:
    // The part gives the objects offered, and each is exchanged for its entry. The order stays the
    // same, so rows() and chosen_entries() agree on the numbers.
    std::vector<tag_t> entries() const {
        std::vector<tag_t> all = PROD_INT_ask_interface_orvane_tags_of_part(m_part);
        for (tag_t& object : all) object = PROD_INT_get_product_interface_of_tag(object);
        return all;
    }
    std::vector<tag_t> chosen_entries(DLG_cb_data_s* dialog) const {
        const std::vector<tag_t> all = entries();
        std::vector<tag_t> chosen;
        // Row numbers index entries() directly: rows 0 and 2 give the first and third entry. A row
        // past the end throws instead of reading beyond the list.
        for (const int row : mtQueryList(dialog, MT_find_item(dialog, &m_first_chosen))) chosen.push_back(all.at(row));
        return chosen;
    }
    MT_rows rows() const {
        MT_rows names;
        for (const tag_t entry : entries()) names.push_back(PROD_INT_ask_tag_name(entry));
        return names;
    }

    void refresh(DLG_cb_data_s* dialog) const {
        mtChangeItemRows(dialog, MT_find_item(dialog, &m_first_chosen), rows());
    }

    // Returns false only for an expression that the part doesn't have. Having nothing to add is
    // fine, since OK may be pressed with empty fields.
    bool add_chosen(DLG_cb_data_s* dialog) {
        std::vector<tag_t> objects = SEL_ask_tags_in_list(&m_picks.selected);
        if (!m_expression.empty())
            objects.push_back(OM_ask_object_tag(EXP_generic_ask_exp_of_var(m_part, m_expression)));
        // The expression was added last, so a name that isn't found shows as a null tag at the
        // back. The test comes before the loop, so that none of the picks is added either.
        if (!objects.empty() && !objects.back()) {
            mtErrorDialog(title, {"The work part has no expression \"" + m_expression + "\"."});
            return false;
        }
        for (const tag_t object : objects) PROD_INT_add(object, m_name);
        SEL_free_list(&m_picks.selected);
        // The picks and fields are emptied because OK runs this method again and would otherwise
        // add the same things twice.
        m_expression = m_name = "";
        MT_show_values(dialog);
        refresh(dialog);
        return true;
    }
    void add(DLG_cb_data_s* dialog) {
        // The check stands here and not in add_chosen(), because only a press of Add with nothing
        // to add deserves a message.
        if (m_picks.selected.empty() && m_expression.empty())
            return void(mtErrorDialog(title, {"Select geometry to offer, or name an expression first."}));
        add_chosen(dialog);
    }

    void choose_expressions(DLG_cb_data_s* dialog) {
        QDS::OM::Set offered, chosen;
        // The dialog is given the offered objects themselves, not their entries, as it deals in
        // expressions.
        for (const tag_t object : PROD_INT_ask_interface_orvane_tags_of_part(m_part)) offered.insert(object);
        if (EXP__get_multi_exp_dialog(m_part, &offered, &chosen) != MT_OK) return;
        for (const tag_t expression : chosen) PROD_INT_add(expression, "");
        refresh(dialog);
    }

    void remove(DLG_cb_data_s* dialog) {
        const std::vector<tag_t> chosen = chosen_entries(dialog);
        if (chosen.empty()) return void(mtErrorDialog(title, {"Choose what to remove in the list first."}));
        // The entry is deleted, not the object that it offers. All chosen entries were looked up
        // beforehand, so deleting one doesn't shift the rows of the others.
        for (const tag_t entry : chosen) OM_delete_object(TAG_ask_pointer_of_tag(entry));
        refresh(dialog);
    }

    void show_where_referenced(DLG_cb_data_s* dialog) {
        const std::vector<tag_t> chosen = chosen_entries(dialog);
        // With no row chosen, it shows the users of all entries.
        show_users(chosen.empty() ? entries() : chosen);
    }

    // The part is settled when the dialog is made. It is declared before m_rule, whose initial
    // value reads it.
    const tag_t m_part = CONTEXT_ask_work_part();
    QDUI_selection_s m_picks;
    std::string m_expression, m_name;
    int m_first_chosen = -1;
    PROD_INT_response_t m_rule = PROD_INT_ask_rule(m_part);
};

const SessionStep step{{.name = "product interface",
                        .start = [] { UIFW_register_command("QDS::ProdInt::UIWhereReferenced", where_referenced); }}};

// Each run makes a new dialog, so no picks or names carry over from the last one.
const Command command{{.name = title,
                       .menu = "Assemblies",
                       .help = "Chooses the geometry and the expressions that the work part offers to other parts.",
                       .obstacle = needs_work_part,
                       .run = [] { InterfaceDialog().run(); }}};

}  // namespace
