// "Create New Level", an empty part to copy into, and copying a component.
#include "groupwork/new_component.h"

#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "modelstore/duc.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_names.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/internals/pass_throughs.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/file_new.h"
#include "shapeops/link_facts.h"
#include "src/links/copy_state.h"
#include "src/links/new_part_name.h"
#include "vaultservice/vault.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/exception_mode.h"

using namespace QDS;

static const char source[] = "ui_plexa";

// ---- "Create New Level" ----
namespace {

class ComponentDialog {
public:
    ComponentDialog(tag_t parent, tag_t occurrence)
        : m_state(LinkDialog::create_component, parent, occurrence, UNDO_QD_set_mark(UNDO_visible, mark_name)) {
        m_state.geometry.filter_procedure = {ui_plexa_component_geometry_filter, &m_state};
        CONTEXT_set_work_occ(occurrence);
    }
    // Each component lies before the current mark, and stays; what lies behind it is unfinished.
    ~ComponentDialog() {
        UNDO_QD_undo_to_mark(m_state.current_mark);
        UNDO_QD_delete_mark(m_state.current_mark);
        CONTEXT_restore(m_context);
    }
    ComponentDialog(const ComponentDialog&) = delete;
    int run();

private:
    static constexpr const char* mark_name = "Create Plexa Component";
    static constexpr int class_selection = NewPartName::specify + 1;  // a response

    MT_items items();
    bool takes_components() const;
    void select_by_class();
    tag_t add_component(const std::string& name) const;  // none where the parent may have none
    int ui_plexa_create_component_part(DLG_cb_data_s* dialog);

    const CONTEXT_s m_context = CONTEXT_ask_user_root_part_context();
    LinkCopyState m_state;
    NewPartName m_name;
};

MT_items ComponentDialog::items() {
    const auto create = [this](DLG_cb_data_s* dialog, auto*) { return ui_plexa_create_component_part(dialog); };
    MT_items items = m_name.items();
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        m_state.dialog = dialog;
        ui_plexa_take_preselected(&m_state);
    };
    items.insert(items.end(), {{MT_SELECTION, "", &m_state.geometry},
                               {MT_LABEL, nat110("Geometry Selection")},
                               ui_plexa_filter_menu(&m_state),
                               MT_make_response_button(nat110("Class Selection"), class_selection),
                               {MT_APPLY_CB, create},
                               {MT_OK_CB, create},
                               {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, true, true, false, true)},
                               {MT_START_CB, start}});
    if (const tag_t parent = m_state.context_occurrence)
        items.push_back({MT_LABEL, UString::format(nat110("Goes into %s"), OM_ask_user_name(parent)).to_locale()});
    return items;
}

bool ComponentDialog::takes_components() const {
    if (!PART_ask_facts(m_state.context_part).piece_part) return true;
    mtErrorDialog(nat110("Create Component"),
                  {nat110("You may not create components of the chosen\npart file type in this assembly.")});
    return false;
}

void ComponentDialog::select_by_class() {
    m_state.converts_to_sketches = false;  // nor in the next pass, where those curves may be taken back
    ui_plexa_select_class("Select geometry to copy", &m_state.geometry);
    reset_selection(nullptr, &m_state, nullptr);
}

int ComponentDialog::run() {
    for (;;) {
        const int response = ui_plexa_show_dialog(&m_state, "Enter a new component name and select geometry",
                                                  "Create New Level", items());
        m_state.converts_to_sketches = true;
        if (response == MT_OK || response == MT_CANCEL || response == UI_PLEXA_copy_undone) return response;
        if (response == NewPartName::specify)
            m_name.ask("Enter part file name for new component", [this] { return takes_components(); });
        else if (response == class_selection)
            select_by_class();
        else
            ERROR_internal(source, __LINE__, "unexpected response %d", response);
    }
}

tag_t ComponentDialog::add_component(const std::string& name) const {
    const tag_t parent = m_state.context_part;
    tag_t instance = NULL_TAG;
    try {
        instance = ASSY_create_component_part(parent, name, PART_ask_units(parent) != PART_metric);
    } catch (const Error::Exception& error) {
        if (error.GetCode() != ASSY_takes_no_components) ERROR_rethrow_severe(source);
        mtErrorDialog(nat110("Create Component"), {error.what()});
        return NULL_TAG;
    }
    const tag_t above = m_state.context_occurrence ? m_state.context_occurrence : OCC_ask_root_of_occ_part(parent);
    const tag_t new_child = OCC_find_child_part_occ_for_instance(above, instance);
    ERROR_check(new_child, source, "!(new_child == NULL_TAG)");
    return new_child;
}

int ComponentDialog::ui_plexa_create_component_part(DLG_cb_data_s* dialog) {
    const std::optional<std::string> name = m_name.check_part_name();
    if (!name) return 0;
    {
        UNDO_change change(mark_name, UNDO_hidden);
        const tag_t component = add_component(*name), part = OCC_ask_part_of_part_occ_tol(component);
        if (!component) return 1;
        UI_EXTRACT__extract_selected_objects(&part, &component, 1, &m_state.geometry, &m_state.strings, false, false,
                                             false, false);
        ERROR_raise_if(UPDATE_do_update());
        change.keep();
    }
    m_name.clear(dialog);
    CONTEXT_restore(m_context);  // so that undoing the next component leads back there, too
    m_state.current_mark = UNDO_QD_set_mark(UNDO_visible, mark_name);
    CONTEXT_set_work_occ(m_state.context_occurrence);
    return 1;
}

}  // namespace

int UI_PLEXA_create_component(tag_t parent_part, tag_t context_occurrence) try {
    const DUC_no_delay no_delay;
    UNDO_QD_enable_redo_for_command(0);
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    const MT_exception_mode exception_mode;
    const InterfaceEmphasis emphasis;
    return ComponentDialog(parent_part, context_occurrence).run();
} catch (...) { ERROR_rethrow_severe(source); }

// ---- An empty part ----
static int ui_plexa_run_file_new(Gateway::FileNewUiType* file_new, const std::string& proposed, int* error) {
    const std::string directory = bui_Util_GetDFRFilterPath(BUI_new_part_box);
    const std::string file =
        CFI_split_filespec(proposed).directory.empty() ? PART_add_leaf(directory, proposed) : proposed;
    *error = proposed.empty() ? 0 : PART_create_full_filename(file, &file_new->proposed_file);
    if (*error || bui_Part_needs_templates_installed()) return MT_CANCEL;
    constexpr int no_builder = -1;
    *error = no_builder;
    const int response = UIFW_create_command("QDS::GatewayUI::FileNew", file_new, nullptr);
    if (response == MT_OK && file_new->builder) *error = 0;
    return response;
}

static void report_part_file_error(const std::string& name, int code) {
    std::vector<std::string> lines{name, nat110("Unable to create part."), ERROR_decode(code)};
    if (code < 0) lines = {name, ERROR_decode(code)};
    if (code == PART_name_taken)
        lines = {name, nat110("This part file already exists."), nat110("Enter a different name.")};
    mtErrorDialog(nat110("Create Part File"), lines);
}

static int check_new_name(const std::string& name) {
    if (PART_resolve_file_spec(name).size() >= UI_PLEXA_part_name_size) return CFI_bad_name;
    return ERROR_catch(source, [&] { return PART_validate_part_for_creation(name); });
}

int UI_PLEXA_CreatePart(const char*, char part_name[UI_PLEXA_part_name_size], bool model_category, int* units,
                        int* response, int* error) {
    constexpr int bad_units = 641022;
    if (*units != JA_millimetres && *units != JA_inches)
        ERROR_raise(bad_units, source, __LINE__, UString::format("Bad units %d", *units).to_locale());
    Gateway::FileNewUiType file_new{nat110("Create New Part"), {"ModelTemplate", "GatewayTemplate"}, *units};
    if (model_category) file_new.options = Gateway::AskApplicationTypesOfModels();
    *response = ui_plexa_run_file_new(&file_new, part_name, error);
    if (*response != MT_OK || *error) return 1;

    std::string file;
    *error = PART_place_new(file_new.builder->file, &file);
    *units = file_new.builder->units == JA_millimetres ? JA_millimetres : JA_inches;
    STR_copy_nchars(part_name, file, UI_PLEXA_part_name_size);
    if (!VAULT_is_managed_name(file)) bui_Util_SetDFRFilterPath(BUI_new_part_box, CFI_split_filespec(file).directory);
    if (!*error) *error = check_new_name(file);
    if (!*error) *error = OrvaneOpen::Builder.Commit.journalled(file_new.builder.get());
    if (*error) report_part_file_error(file_new.builder->file, *error);
    return *error ? 1 : 0;
}

// ---- Copying a component ----
int UI_PLEXA_copy_component_as(tag_t component) {
    const AtEnd restored([before = ASSY_ask_visualize_geometry()] { ASSY_set_visualize_geometry(before); });
    const DUC_no_delay no_delay;
    if (IP_ask_facts(OCC_ask_part_of_part_occ_tol(component)).only_visualized) ASSY_set_visualize_geometry(false);
    QDUTILSINT__assy_copy_component_as(component);
    return 0;
}
