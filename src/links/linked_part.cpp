// "Create Linked Part" and "Create Linked Mirror Part".
#include "shapeops/linked_part.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "src/links/copy_state.h"
#include "src/links/new_part_name.h"
#include "vaultlink/environment.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/exception_mode.h"

using namespace QDS;

static const char source[] = "ui_plexa";

static bool is_of_other_environment(tag_t part) {
    const auto attribute = Attr::GetUserAttribute(part, "ORVANE_ENVIRONMENT");
    const std::string* name = attribute ? std::get_if<std::string>(&*attribute) : nullptr;
    return name && !name->empty() && STR_compare_i(*name, REG_get_customer_environment_name());
}

static int refuse_environment(const char* title) {
    mtErrorDialog(nat110(title), {ERROR_decode(QDMGR_other_environment)});
    return MT_CANCEL;
}

// ---- Mirrored ----
namespace {
class Unmodified {  // what happens to the part meanwhile doesn't count as a change
public:
    explicit Unmodified(tag_t part) : m_part(part), m_was_so(PART_set_transient_mod(part)) {}
    ~Unmodified() {
        if (!m_was_so) PART_clear_transient_mod(m_part);
    }
    Unmodified(const Unmodified&) = delete;

private:
    const tag_t m_part;
    const bool m_was_so;
};
}  // namespace

static int run_mirror_command(IP_linked_mirror_part_s* data) {
    const Unmodified unmodified(data->source_part);
    const DUC_no_delay no_delay;
    const MT_exception_mode exception_mode;
    return UIFW_create_command("QDS::PartUI::LinkedMirrorPart", data, nullptr);
}

int UI_PLEXA_create_linked_mirror_part(tag_t part) {
    if (is_of_other_environment(part)) {
        ERROR_lprintf("Create Linked Mirror Part is blocked due to mismatched environment\n");
        return refuse_environment("Create Linked Mirror Part");
    }
    IP_linked_mirror_part_s data{part};
    const int response = run_mirror_command(&data);
    if (data.new_part) CONTEXT_set_root_part(data.new_part);
    return response;
}

// ---- Plain ----
namespace {

class LinkedPartDialog {
public:
    LinkedPartDialog(tag_t part, tag_t occurrence, int mark)
        : m_state(LinkDialog::create_linked_part, part, occurrence, mark),
          m_reference_sets(Assy::GetSortedRefsetNamesInParts({CONTEXT_ask_work_part()})) {}

    int run() {
        for (;;) {
            const int response = ui_plexa_show_dialog(
                &m_state, "Enter a new part name and specify a reference set to use", "Create Linked Part", items());
            if (response != NewPartName::specify) return response;
            m_name.ask("Create linked part ");
        }
    }
    tag_t new_part = NULL_TAG;

private:
    MT_items items() {
        MT_items items = m_name.items();
        items.insert(items.end(), {{MT_LABEL, nat110("Source Reference Set")},
                                   {MT_LIST, "", &m_chosen, m_reference_sets, MT_attribute(MT_IN_SAME_ROW)},
                                   {MT_OK_CB, [this](auto*, auto*) { return ui_plexa_create_linked_part_ok(); }},
                                   {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, true, false, true, true)},
                                   {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { m_state.dialog = dialog; }}});
        return items;
    }

    bool ui_plexa_create_linked_part_ok() {
        const std::optional<std::string> name = m_name.check_part_name();
        if (!name) return false;
        if (m_chosen < 0 || m_chosen >= std::ssize(m_reference_sets)) {
            mtErrorDialog(nat110("Create Linked Part"), {nat110("Choose a reference set.")});
            return false;
        }
        if (!IP_are_components_loaded(m_state.context_part)) {
            mtErrorDialog(nat110("Create Linked Part"),
                          {nat110("The parts of some components are not loaded."), nat110("Open them first.")});
            return false;
        }
        if (!IP_has_anything_to_link(m_state.context_part, m_reference_sets[m_chosen])) {
            mtErrorDialog(nat110("Create Linked Part"), {nat110("This reference set holds nothing to link.")});
            return false;
        }
        new_part = IP_create_new_link_part(m_state.context_part, *name, m_reference_sets[m_chosen]);
        return true;
    }

    LinkCopyState m_state;
    NewPartName m_name;
    const MT_rows m_reference_sets;
    int m_chosen = 0;
};

}  // namespace

static int ui_plexa_create_linked_part_dialog(tag_t source_part, tag_t source_occurrence) try {
    UNDO_change change("Create Plexa Linked Part");  // undoing it brings the former context back too
    CONTEXT_set_work_occ(source_occurrence);
    const MT_exception_mode exception_mode;
    LinkedPartDialog dialog(source_part, source_occurrence, change.mark());
    const int response = dialog.run();
    if (!dialog.new_part) return response;
    CONTEXT_set_root_part(dialog.new_part);
    change.keep();
    return response;
} catch (...) { ERROR_rethrow_severe(source); }

int UI_PLEXA_create_linked_part(tag_t source_part, tag_t source_occurrence) {
    if (is_of_other_environment(source_part)) return refuse_environment("Create Linked Part");
    const DUC_no_delay no_delay;
    return ui_plexa_create_linked_part_dialog(source_part, source_occurrence);
}
