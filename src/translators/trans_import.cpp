// The dialog that imports a foreign file, into the work part or a new one.
#include <algorithm>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "groupwork/transfer.h"
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "modelstore/part_source.h"
#include "src/translators/translators.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "zelt/exchange.h"

using namespace QDS::Trans;

namespace {

struct Kind {
    int number;
    const char *name, *file;  // what the format and its files are called
    int type, box, settings_box;
    const char *directory, *translator, *settings;
};
constexpr Kind kinds[] = {
    {TRANS_iges, "IGES", "IGES", CFI_iges, BUI_iges_box, iges_settings, "IGES_DIR", "iges", "igesimport.def"},
    {TRANS_step_203, "STEP203", "Part 21", CFI_step_203, BUI_step_box, step_203_settings, "STEP203QD_DIR", "step203qd",
     "step203qd.def"},
    {TRANS_step_214, "STEP214", "Part 21", CFI_step_203, BUI_step_box, step_214_settings, "STEP214QD_DIR", "step214qd",
     "step214qd.def"},
    {TRANS_dxf, "DXF/DWG", "DXF/DWG", CFI_dxf, BUI_dxf_or_dwg_box, dxf_in_settings, "DXFDWG_DIR", "dxfdwg",
     "dxfdwg.def"},
    {TRANS_c4x, "C4X", "C4X", c4x_type, 0, 0, nullptr, "C4X", nullptr}};

enum Destination { work_part, new_part };
MT_remembered<int> destination{work_part};

class ImportDialog {
public:
    explicit ImportDialog(const Kind& kind) : m_kind(kind), m_directory(variable(kind.directory)) {}
    void run();

private:
    enum Response { input_button, part_button, settings_button, modify_button, log_button, review_button };
    int show();
    std::string describe_destination() const;
    bool choose_input();
    void build_default_names();
    bool accepts_losing_drawings() const;
    void run_job();

    const Kind& m_kind;
    const std::string m_directory;
    Files m_files;  // the settings only where the user chose them
};

}  // namespace

std::string ImportDialog::describe_destination() const {
    if (destination == work_part) return format("Import to the work part");
    return format(m_files.output.empty() ? "No part specified" : "Part: %s", leaf_of(m_files.output));
}

int ImportDialog::show() {
    const MT_items items{
        MT_make_response_button(format("Choose %s File", m_kind.file), input_button),
        {MT_LABEL,
         format(m_files.input.empty() ? "No %s file specified" : "%s File: %s", m_kind.file, leaf_of(m_files.input))},
        {MT_SEPARATOR},
        {MT_RADIO_BOX, "Destination for Import", &destination.value, destination.note(),
         MT_rows{"Work Part", "New Part"}},
        MT_make_response_button("Choose Part", part_button, MT_enabled_if([] { return destination == new_part; })),
        {MT_LABEL, MT_text_of([this] { return describe_destination(); })},
        {MT_SEPARATOR},
        MT_make_response_button("Choose Settings File", settings_button,
                                MT_enabled_if([this] { return takes_settings(m_directory + m_kind.settings); })),
        {MT_LABEL, settings_label(m_files.settings)},
        MT_make_response_button("Modify Settings", modify_button, MT_enabled_if([] { return false; })),
        MT_make_response_button("Specify Log File", log_button),
        {MT_LABEL, log_label(m_files.log)},
        {MT_SEPARATOR},
        MT_make_response_button("Review Log File", review_button)};
    return mtDialogExtended(format("Specify %s import options", m_kind.name), format("Import %s", m_kind.name), items);
}

bool ImportDialog::choose_input() {
    return choose_file(m_kind.box, format("Choose %s file to import", m_kind.file).c_str(),
                       format("%s File Name", m_kind.file).c_str(), m_kind.type, must_exist, &m_files.input);
}

void ImportDialog::build_default_names() {
    std::string name = CFI_remove_extension(CFI_split_filespec(m_files.input).name);
    const std::string directory = bui_Util_GetDFRFilterPath(BUI_part_box);
    std::error_code error;
    const std::string log_directory = bui_Util_GetDFRFilterPath(BUI_log_box);
    const auto is_taken = [&](const std::string& part, const std::string& log) {  // an open one may have no file yet
        return PART_is_exact_part_loaded(part) || std::filesystem::exists(CFI_ask_path(part), error) ||
               CFI_is_promised(in_start_directory(part)) || CFI_is_promised(in_start_directory(log));
    };
    for (const char* suffix = "_a"; is_taken(directory + name + ".prt", log_directory + name + ".log"); suffix = "a")
        name += suffix;
    m_files.output = error ? "temp.prt" : directory + name + ".prt";
    m_files.log = propose_log(error ? "temp.log" : log_directory + name + ".log", m_kind.number, false);
    if (error && destination == new_part)
        show_error("Output Part File",
                   {"A problem occured while attempting to automatically name the output part file.",
                    "Assigning the name temp.prt to it. You may change this name under Specify Part."});
}

static std::string TransImportTemporaryPartName(const std::string& unique) {
    constexpr int full_access = 7;
    const std::string beside = CFI_split_filespec(PART_ask_filename_of_part(CONTEXT_ask_work_part())).directory;
    for (const std::string& directory :
         {beside.find(".prt") == std::string::npos ? beside : "", variable("QDII_TMP_DIR")})
        if (!directory.empty() && CFI_is_access_permitted(directory, full_access))
            return CFI_append_delimiter(directory) + unique + ".prt";
    return unique + ".prt";
}

bool ImportDialog::accepts_losing_drawings() const {
    if (m_kind.type == CFI_step_203 || ENV_translate_variable("QDII_DISABLE_IMPORT_EXPORT_WARNING")) return true;
    return mtWarningDialog(
               "Import Drawings",
               {"Drawings cannot be imported to the work part.", "Import to a new part if drawings are desired.", "",
                "Choose OK to continue the translation without importing any drawings.",
                "Choose Cancel to cancel the translation."},
               {{"OK", MT_OK}, {"Cancel", MT_CANCEL}}) == MT_OK;
}

static void tell_submitted() {
    mtStatusAreaImmediate("Import translation job submitted");
    MT_notice(MT_information_notice, "Import Translation Job", {"Import translation job submitted."});
}

static bool is_incomplete(const std::string& log) {  // the translator says so at its end
    std::string text;
    return !CFI_read_file(log, &text) && text.find("\nTranslation incomplete") != text.npos;
}

static void take_into_work_part(const std::string& part, const std::string& input, const std::string& log) {
    if (CFI_ask_file_exist(part)) return show_error("##01Translation", {"Translation did not complete."});
    if (ERROR_catch(source, [&] { return base_import_part(part); }))
        return show_error("Import Translated Part",
                          {"Failed to import translated part to the work part.", format("It stays in %s.", part)});
    CFI_delete_file(part);
    PART_catch_up_with_source(CONTEXT_ask_work_part(), input);
    tell_submitted();
    if (is_incomplete(log))
        MT_notice(MT_warning_notice, "Import Translation Job",
                  {ERROR_decode(QDS::Zelt::incomplete_file), "\"Review Log File\" tells more."});
}

void ImportDialog::run_job() {
    if (m_files.input.empty()) {
        if (!choose_input()) return;
        const Files named = m_files;
        build_default_names();
        if (!named.output.empty()) m_files.output = named.output;
        if (!named.log.empty()) m_files.log = named.log;
    }
    const bool waits = destination == work_part;
    if (!accepts_log({m_files.input, waits ? "" : m_files.output, "", m_files.log})) return;
    const std::string unique = CFI_create_unique_filename(), base = script_base(unique);
    if (waits && !accepts_losing_drawings()) return;
    const Files files{m_files.input, in_start_directory(waits ? TransImportTemporaryPartName(unique) : m_files.output),
                      m_files.settings.empty() ? m_directory + m_kind.settings : m_files.settings,
                      in_start_directory(m_files.log)};
    const Line line = translator_line(Line().quoted(m_directory + m_kind.translator + ".cmd"), m_kind.number, files);
    if (!write_script({line}, base) || !start_script(base, waits, files)) return;
    if (waits) return take_into_work_part(files.output, files.input, files.log);
    tell_submitted();
}

void ImportDialog::run() {
    if (m_kind.number != TRANS_dxf && !CFI_open_file(m_directory + m_kind.translator + ".bin"))
        return show_error(
            "Import File",
            {"Could not find translator image. This may be due to\nincorrectly set environment variables"});
    for (;;) switch (const int response = show()) {
            case MT_BACK:
            case MT_CANCEL:
                return;
            case MT_OK:
                return run_job();
            case input_button:
                if (choose_input()) build_default_names();
                break;
            case part_button:
                choose_file(BUI_part_box, "Specify new part to import into", "Part Name", CFI_part, must_be_new,
                            &m_files.output);
                break;
            case settings_button:
                choose_settings(m_kind.settings_box, &m_files.settings);
                break;
            case modify_button:
                break;
            case log_button:
                choose_log(&m_files.log);
                break;
            case review_button:
                review_log(m_files.log, m_kind.number, false);
                break;
            default:
                ERROR_internal(source, __LINE__, "Invalid response from mtDialogExtended - %d", response);
        }
}

void TRANS_import_dialog(int number) {
    const auto kind = std::ranges::find(kinds, number, &Kind::number);
    if (kind == std::end(kinds))
        ERROR_internal(source, __LINE__, "Entered TRANS_import_dialog with incorrect translator type - %d", number);
    const HelpPage help("xlt_import");
    if (!kind->directory || !ENV_translate_variable(kind->directory))
        return show_error("Import File", {"Could not find translator environment variable."});
    if (const int error = ERROR_catch(source, [&] {
            ImportDialog(*kind).run();
            return 0;
        }))
        ERROR_raise(error, source, __LINE__, "Error in TRANS import");
}
