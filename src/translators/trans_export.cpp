// The dialog that exports a part or some of its objects, or heals it.
#include "src/translators/trans_export.h"

#include <algorithm>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "modelstore/part_sil.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "shapeaid/unit_label.h"
#include "toolshelf/replace.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using namespace QDS::Trans;

constexpr ExportKind kinds[] = {
    {TRANS_iges, "Specify IGES export options", "Export IGES", "Specify IGES File", "IGES File: %s",
     "No IGES file specified", "Specify IGES file to export into", "IGES File", "igs", CFI_iges, BUI_iges_box,
     iges_settings, "IGES_DIR", "iges", "igesexport.def", true},
    {TRANS_step_203, "Specify STEP203 export options", "Export STEP203", "Specify Part 21 File", "Part 21 File: %s",
     "No Part 21 file specified", "Specify Part 21 file to export into", "Part 21 File", "stp", CFI_step_203,
     BUI_step_box, step_203_settings, "STEP203QD_DIR", "step203qd", "qdstep203.def"},
    {TRANS_step_214, "Specify STEP214 export options", "Export STEP214", "Specify Part 21 File", "Part 21 File: %s",
     "No Part 21 file specified", "Specify Part 21 file to export into", "Part 21 File", "stp", CFI_step_203,
     BUI_step_box, step_214_settings, "STEP214QD_DIR", "step214qd", "qdstep214.def"},
    {TRANS_dxf, "Specify DXF/DWG export options", "Export DXF/DWG", "Specify DXF File", "DXF File: %s",
     "No DXF file specified", "Specify DXF/DWG file to export into", "DXF File", "dxf", CFI_dxf, BUI_dxf_box,
     dxf_out_settings, "DXFDWG_DIR", "dxfdwg", "dxfdwg.def", true},
    {TRANS_dwg, "Specify DWG export options", "Export DWG", "Specify DWG File", "DWG File: %s", "No DWG file specified",
     "Specify DWG file to export into", "DWG File", "dwg", CFI_dwg, BUI_dwg_box, dxf_out_settings, "DXFDWG_DIR",
     "dxfdwg", "dxfdwg.def", true},
    {TRANS_c4x, "Specify C4X export options", "Export C4X", "Specify C4X File", "C4X File: %s", "No C4X file specified",
     "Specify C4X file to export into", "C4X File", "c4x", c4x_type, 0, 0, "C4X_DIR", "c4x", nullptr, true},
    {TRANS_2d, "Specify 2D Exchange options", "2D Exchange", "Specify Output File", "Output File: %s",
     "No output file specified", "Specify output file to export into", "Output File", "prt", CFI_part, BUI_part_box,
     BUI_part_box, "QDTO2D_DIR", "qdto2d", nullptr},
    {TRANS_heal, "Specify Heal Geometry options", "Heal Geometry", "Specify Output File", "Output File: %s",
     "No output file specified", "Specify output file to export to", "Output File", "prt", CFI_part, BUI_part_box,
     BUI_part_box, nullptr, nullptr, nullptr}};

static const ExportKind* find_kind(int number) {
    const auto kind = std::ranges::find(kinds, number, &ExportKind::number);
    return kind == std::end(kinds) ? nullptr : kind;
}

// Tells the user of one that is not installed.
static Translator TransEXSetVariables(int number) {
    const ExportKind* kind = find_kind(number);
    if (!kind->translator) return {kind};
    const std::string directory = variable(kind->directory), name = kind->translator;
    if (!System::SearchServices::LocateConfigFile(name + "/" + name + ".cmd").empty())
        return {kind, directory + name, kind->settings ? directory + kind->settings : ""};
    const UString title = System::L10N::Localize(source, "ExportTranslator", "Export %s", "File->Export");
    const UString text = System::L10N::Localize(
        source, "ExportTranslatorError",
        "The %s directory defined by %s does not exist.  Please install the optional TRANSLATOR feature.");
    MT_notice(MT_information_notice, UString::format(title, name).to_locale(),
              {UString::format(text, name, kind->directory).to_locale()});
    return {kind};
}

static double millimetres_per_unit() { return PART_ask_scale(CONTEXT_ask_work_part(), NULL_TAG); }

namespace {

class ExportDialog : Export {
public:
    explicit ExportDialog(const Translator& chosen);
    bool pass();  // false: the dialog is over

private:
    enum Response {
        to_class,
        to_part,
        to_drawings,
        to_projected_drawing,
        to_view,
        to_output,
        to_settings,
        to_modify_settings,
        to_log,
        to_review,
        to_command
    };
    MT_items items();
    void show_project(DLG_cb_data_s* dialog) const;
    bool may_be_dwg() const { return kind() == TRANS_dxf || kind() == TRANS_dwg; }
    std::string describe_source() const;
    std::string describe_projected() const;
    std::string describe_output() const;
    void take_part(const std::string& file);
    void name_files();
    void output_as_changed(DLG_cb_data_s* dialog);
    bool has_tolerance() const;
    bool accepts_tolerance() const;
    bool accepts_files();
    void agree_on_output();
    bool select_objects();
    void choose_part();
    void modify_settings() const;
    const std::string& settings_file() const { return settings.empty() ? writer.settings : settings; }

    const bool m_developing = ENV_translate_variable("QDII_DEVELOP_MODE");
    int m_output_as = 0, m_dwg = 0;
    bool m_output_chosen = false;
    std::string m_agreed_output;  // may be replaced
    Lines m_views;
};

}  // namespace

ExportDialog::ExportDialog(const Translator& chosen) {
    constexpr double tiny_millimetres = 0.0095;
    translator = writer = chosen;
    source = kind() == TRANS_2d ? existing_part : displayed_part;
    tolerance = tiny_millimetres / millimetres_per_unit();
    take_part(PART_ask_filename_of_part(CONTEXT_ask_work_part()));
}

void ExportDialog::name_files() {
    if (part.empty()) return;
    const Names names =
        TransExportDefaultNames(kind(), writer.kind->box, writer.kind->extension, part, m_output_chosen);
    output = unpromised(CFI_merge_filespec(is_managed() ? "" : CFI_split_filespec(part).directory, names.output));
    log = propose_log(names.log, kind(), true);
}

void ExportDialog::take_part(const std::string& file) {
    part = file;
    objects.clear();
    drawings.clear();
    temporary.unload();
    name_files();
    if (kind() != TRANS_2d) return;
    const tag_t loaded = part.empty() ? NULL_TAG : temporary.load(part);
    view = ask_views(loaded, &m_views);
    drawing = TransPartGetCurrentDrawing(loaded);
    project = drawing.empty() ? project_view : project_drawing;
}

// ---- What is shown ----
std::string ExportDialog::describe_source() const {
    if (has_selection()) return format("Export class selected objects");
    if (source == displayed_part) return format("No objects selected");
    return format(part.empty() ? "No part specified" : "Part: %s", leaf_of(part));
}

std::string ExportDialog::describe_projected() const {
    if (project == project_view) return format(view.empty() ? "No views chosen" : "View: %s", view);
    return format(drawing.empty() ? "No drawings chosen" : "Drawing: %s", drawing);
}

std::string ExportDialog::describe_output() const {
    const int type = CFI_get_file_type(output);
    const ExportKind* named = may_be_dwg() && (type == CFI_dxf || type == CFI_dwg)
                                  ? find_kind(type == CFI_dwg ? TRANS_dwg : TRANS_dxf)
                                  : writer.kind;
    // Beside the part it needs no folder. In managed mode the user would look for it in vain.
    const std::string shown = is_managed() ? CFI_ask_path(in_start_directory(output)).string() : leaf_of(output);
    return format(output.empty() ? named->empty_label : named->label, shown);
}

void ExportDialog::show_project(DLG_cb_data_s* dialog) const {
    const int item = MT_find_item(dialog, &project);
    mtChangeSensWithinItem(dialog, item, project_drawing, !drawing.empty());
    mtSetItemValue(dialog, item, nullptr);
}

void ExportDialog::output_as_changed(DLG_cb_data_s* dialog) {
    constexpr int followers[] = {TRANS_2d, TRANS_iges, TRANS_dxf, TRANS_dwg};
    writer = TransEXSetVariables(followers[m_output_as]);
    if (writer.command.empty()) {
        writer = translator;
        m_output_as = 0;
        mtSetItemValue(dialog, MT_find_item(dialog, &m_output_as), nullptr);
    }
    settings.clear();
    if (!output.empty()) output = unpromised(CFI_remove_extension(output) + "." + writer.kind->extension);
}

MT_items ExportDialog::items() {
    const auto on_change = [this](std::function<void(DLG_cb_data_s*)> act) {
        return MT_on(MT_CHANGED, [this, act](DLG_cb_data_s* dialog, auto*) {
            if (act) act(dialog);
            show_project(dialog);
        });
    };
    const auto source_changed = [this](auto*) {
        m_output_chosen = false;
        take_part(PART_ask_filename_of_part(CONTEXT_ask_work_part()));
    };
    const auto dwg_changed = [this](auto*) {
        translator = writer = TransEXSetVariables(m_dwg ? TRANS_dwg : TRANS_dxf);
        name_files();
    };
    const auto from = [this](int place) { return MT_enabled_if([=, this] { return source == place; }); };
    const auto may_choose_drawings = [this] { return translator.kind->drawings && !part.empty(); };
    const MT_enabled_if of_view([this] { return project == project_view; });
    const MT_enabled_if of_drawing([this] { return project == project_drawing; });
    const MT_enabled_if has_settings([this] { return takes_settings(writer.settings); });
    const auto text = [](const std::function<std::string()>& ask) { return MT_item_s(MT_LABEL, MT_text_of(ask)); };
    const MT_shown_if if_healing([this] { return kind() == TRANS_heal; });
    const MT_shown_if if_exporting([this] { return kind() != TRANS_heal; });
    const MT_shown_if if_projecting([this] { return kind() == TRANS_2d; });
    const auto only = [](const MT_shown_if& rule, MT_item_s item) {
        item.shown_if = rule;
        return item;
    };
    MT_item_s output_item = MT_make_response_button("", to_output);
    output_item.text_of = {[this] { return translator.kind->button; }};  // that of DXF and DWG changes
    return {{MT_RADIO_BOX, "Source Specification", &source, MT_rows{"Select from Displayed Part  ", "Existing Part"},
             on_change(source_changed)},
            only(if_exporting, MT_make_response_button("Class Selection", to_class, from(displayed_part))),
            only(if_exporting, MT_make_response_button("Choose Part", to_part, from(existing_part))),
            only(if_exporting, text([this] { return describe_source(); })),
            only({[this] { return kind() != TRANS_heal && kind() != TRANS_2d; }},
                 MT_make_response_button("Choose Drawing", to_drawings, {may_choose_drawings})),
            {MT_SEPARATOR, if_exporting},
            {MT_RADIO_BOX, "Object to Project", &project, if_projecting, MT_rows{"Drawing", nat110("##01View")},
             on_change({})},
            only(if_projecting, MT_make_response_button("Choose Drawing", to_projected_drawing, {[this] {
                                                            return project == project_drawing && !drawing.empty();
                                                        }})),
            only(if_projecting, MT_make_response_button("Choose View", to_view, of_view)),
            only(if_projecting, text([this] { return describe_projected(); })),
            {MT_SEPARATOR, if_projecting},
            {MT_REAL, UI_label_length("Tiny Tolerance"), &tolerance, if_healing},
            {MT_OPTION_MENU, "Output To", &output_to, if_projecting, MT_rows{"Modeling", "Drafting"}, of_drawing},
            {MT_OPTION_MENU, "Output As", &m_output_as, if_projecting,
             MT_rows{"Orvane Part File", "IGES File", "DXF File", "DWG File"},
             on_change([this](auto* dialog) { output_as_changed(dialog); })},
            {MT_RADIO_BOX, "Specify Output File", &m_dwg, MT_shown_if([this] { return may_be_dwg(); }),
             MT_rows{"DXF", "DWG"}, on_change(dwg_changed)},
            output_item,
            text([this] { return describe_output(); }),
            {MT_SEPARATOR, if_exporting},
            only(if_exporting, MT_make_response_button("Choose Settings File", to_settings, has_settings)),
            {MT_LABEL, MT_text_of([this] { return settings_label(settings); }), if_exporting, has_settings},
            only(if_exporting, MT_make_response_button("Modify Settings", to_modify_settings, {[this] {
                                                           return m_developing && writer.kind->number != TRANS_2d;
                                                       }})),
            only(if_exporting, MT_make_response_button("Specify Log File", to_log)),
            only(if_exporting, text([this] { return log_label(log); })),
            {MT_SEPARATOR, if_exporting},
            only(if_exporting, MT_make_response_button("Review Log File", to_review)),
            only({[this] { return m_developing && kind() != TRANS_heal; }},
                 MT_make_response_button("View Command", to_command)),
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { show_project(dialog); }}};
}

// ---- The answers ----
bool ExportDialog::has_tolerance() const {
    if (tolerance > 0) return true;
    show_error("Tiny Object Tolerance", {"The tiny object tolerance has to be above 0."});
    return false;
}

bool ExportDialog::accepts_tolerance() const {
    constexpr double large_millimetres = 0.5;
    return tolerance * millimetres_per_unit() <= large_millimetres ||
           mtMessageDialog("Tiny Object Tolerance",
                           {"The tiny object tolerance you have chosen is rather",
                            "large.  If the heal geometry operation fails, try a",
                            "smaller tolerance.  Choose Continue to perform the", "heal operation, or choose Cancel."},
                           QDUI_information_box, {{"Co&ntinue", MT_OK}, {"Cancel", MT_CANCEL}}) == MT_OK;
}

// A proposed output must not replace a file unasked, any more than a chosen one.
bool ExportDialog::accepts_files() {
    const bool is_refused_later = kind() == TRANS_heal && PART_ask_part_of_filename(PART_resolve_file_spec(output));
    if (!output.empty() && output != m_agreed_output && !is_refused_later) {
        if (!TransCheckFileName(&output, writer.kind->type, may_replace)) return false;
        agree_on_output();
    }
    return kind() == TRANS_heal || accepts_log({part, output, "", log});
}

void ExportDialog::agree_on_output() {
    m_agreed_output = output;
    output_stamp = CFI_ask_stamp(in_start_directory(output));
}

bool ExportDialog::select_objects() {
    QDUI_selection_s selection;
    TransExportInitFilter(&selection);
    std::vector<tag_t> selected;
    const int response = TransExportSelectClass(&selected, &selection);
    if (response == MT_OK) TransExportMergeSelection(selected, &objects);
    return response != MT_CANCEL;
}

static bool ask_part_file(std::string* file) {
    std::string title = "Choose part file to export";
    if (const auto code = REPLACE_select_part_file_dialog(title, "Specify New Part", file); code != REPLACE_go_on)
        return code == REPLACE_done;
    char* name = nullptr;
    int no_units = -1;
    const MENU_return_code_t code = MENU_get_part_filename(title.data(), &name, &no_units, BUI_part_box, false);
    *file = name ? name : "";
    SM_free(name);
    return code >= MENU_OK;
}

void ExportDialog::choose_part() {
    for (std::string file; ask_part_file(&file);)
        if (TransCheckFileName(&file, CFI_part, must_exist)) return take_part(file);
}

void ExportDialog::modify_settings() const {
    if (m_developing &&
        mtMessageDialog("Defaults File", {"Choose OK to use dialogs or choose Continue to review only."},
                        QDUI_information_box, {{"OK", MT_OK}, {"Co&ntinue", MT_BACK}}) == MT_BACK)
        TransShowFile("Defaults File", settings_file(), false);
}

bool ExportDialog::pass() {
    const int response = mtDialogExtended(translator.kind->cue, translator.kind->title, items());
    if (kind() == TRANS_heal) ERROR_lprintf("heal geometry dialog response %d\n", response);
    switch (response) {
        case MT_BACK:
        case MT_CANCEL:
            return false;
        case MT_OK:
            if (kind() == TRANS_heal && !has_tolerance()) break;
            if (kind() == TRANS_heal && !accepts_tolerance()) return false;
            if (!accepts_files()) break;
            run_export(*this, false);
            return false;
        case to_command:
            run_export(*this, true);
            return false;
        case to_class:
            return select_objects();
        case to_part:
            choose_part();
            break;
        case to_drawings:
            if (const tag_t loaded = temporary.load(part)) TransExportChooseDrawings(loaded, &drawings);
            break;
        case to_projected_drawing:
            if (const tag_t loaded = temporary.load(part)) TransExportChooseProjectDrawing(loaded, &drawing);
            break;
        case to_view:
            TransExportChooseProjectView(part, m_views, &view);
            break;
        case to_output:
            if (!choose_file(writer.kind->box, writer.kind->box_cue, writer.kind->box_title, writer.kind->type,
                             may_replace, &output))
                break;
            m_output_chosen = true;
            agree_on_output();
            break;
        case to_settings:
            choose_settings(writer.kind->settings_box, &settings);
            break;
        case to_modify_settings:
            modify_settings();
            break;
        case to_log:
            choose_log(&log);
            break;
        case to_review:
            review_log(log, kind(), true);
            break;
        default:
            ERROR_internal(Trans::source, __LINE__, "Invalid response from mtDialogExtended - %d", response);
    }
    return true;
}

void TRANS_export_dialog(int kind) {
    const UNDO_button_lock no_undo;
    if (!PART_SIL_ui_allowed_access_check(NULL_TAG, "TRANS_export_dialog", "File -> Export -> Heal Geometry",
                                          "QD_IP_menu_export_heal"))
        return;
    const HelpPage help("xlt_export");
    if (!find_kind(kind) || kind == TRANS_dwg)
        ERROR_internal(source, __LINE__, "Entered TRANS_export_dialog with incorrect translator type - %d", kind);
    const Translator translator = TransEXSetVariables(kind);
    if (translator.command.empty() && kind != TRANS_heal) return;
    UNDO_change change("Export Via Translator", UNDO_hidden);
    change.keep();
    for (ExportDialog dialog(translator); dialog.pass();) {}
}
