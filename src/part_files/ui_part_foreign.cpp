#include "qdutilsint/part_files/ui_part_foreign.h"

#include <optional>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "corebase/localize.h"
#include "corebase/rdebug.h"
#include "modelstore/part_foreign.h"
#include "viewkit/dss_progress.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

namespace {

constexpr char source[] = "ui_part_foreign";
constexpr int full = 100;  // of a meter in percent

constexpr System::L10N::Localizer localize{source};

const RDEBUG_token traces{"Part_foreign_debug_trace", "Part Files"},
    memory_checks{"Part_foreign_debug_memory", "Part Files"};
class Trace {
public:
    explicit Trace(std::source_location place = std::source_location::current()) : m_function(place.function_name()) {
        if (memory_checks.is_on()) m_memory = PART__foreign_debug_ask_memory();
        log("Entering");
    }
    Trace(const Trace&) = delete;
    ~Trace() {
        if (m_memory) PART__foreign_debug_check_memory(m_function, *m_memory);
        log("Leaving");
    }

private:
    void log(const char* event) const {
        if (traces.is_on()) ERROR_lprintf("%s %s\n", event, m_function);
    }
    const char* const m_function;
    std::optional<std::size_t> m_memory;
};

auto& meter = *new std::optional<DSS_progress_meter>;  // one translator runs at a time

void open_working_dialog(const std::string& label) {
    MT_create_working_dialog(nat110("Work in Progress"), label, nat110("&Stop"));
    mtClearStatusArea();
}

void end_run() {
    meter.reset();
    MT_close_working_dialog();
}

// ---- Translators that don't report: the meter stands at half while they run ----
bool machine_loads_translators() {
    return MACH_ask_local_machine() != MACH_thin_client && MACH_ask_local_machine() != MACH_tablet;
}

void begin_silent_run(const std::string& title, const std::string& label) {
    meter.emplace(title, full).position = full / 2;
    open_working_dialog(label);
}

void end_silent_run(PART_format format) {
    if (machine_loads_translators()) PART_unload_library(format);
    if (meter) meter->position = full;
    end_run();
}

// ---- CATIA V5 ----
std::string phase_text;
int phase_steps = 0;

const char* take_phase(int phase) {
    static const std::map<int, const char*> texts{{1, "Reading CATIA V5 File"},
                                                  {2, "Writing CATIA V5 File"},
                                                  {3, "Reading CATIA V5 File"},
                                                  {4, "Building Zelt Bodies"},
                                                  {5, "Simplifying Zelt Bodies"},
                                                  {6, "Sewing Faces"},
                                                  {8, "Replacing Analytical Surfaces"},
                                                  {11, "Splitting Faces"},
                                                  {13, "Creating SPCurves"},
                                                  {14, "Building CATIA V5 Bodies"},
                                                  {15, "Exporting"},
                                                  {16, "Building Orvane Assembly"}};
    phase_text = nat110(texts.contains(phase) ? texts.at(phase) : "Unknown Phase");
    return phase_text.c_str();
}

int log_report(const char* prefix, const char* text) {
    ERROR_lprintf("%s%s\n", prefix, text);
    return 0;
}

void take_steps(int steps) {
    phase_steps = steps;
    if (meter)
        meter->steps = steps;
    else
        meter.emplace(phase_text, steps);
}

void take_position(int position) {
    if (meter && position >= 1 && position <= phase_steps) meter->position = position;
}

void end_progress() {
    phase_steps = 0;
    meter.reset();
}

constexpr TRANCATV5_callbacks_s catia_v5_callbacks{
    .message = [](const char* text) { return log_report("    +++ Message: ", text); },
    .warning = [](const char* text) { return log_report("    +++ Warning: ", text); },
    .note = [](const char* text) { return log_report("\n    ", text); },
    .phase_text = take_phase,
    .set_steps = take_steps,
    .set_position = take_position,
    .end_progress = end_progress,
    .is_interrupted = [] { return false; }};

// ---- DXF and DWG ----
struct DrawingRun {
    int file_type = 0;
    int phase = 2;        // of the next meter
    int granularity = 0;  // how many objects make a step once the total is passed; 0 before the first report
    int last_count = 0;
} drawing;

const char* drawing_title() {
    if (drawing.file_type == CFI_dxf) return "Converting DXF File";
    return drawing.file_type == CFI_dwg ? "Converting DWG File" : "Converting DXF/DWG File";
}

int granularity_for(int total) {
    constexpr int coarsest = 10000, steps_at_most = 500;
    int granularity = 1;
    while (granularity < coarsest && total > granularity * steps_at_most) granularity *= 10;
    return granularity;
}

void take_drawing_progress(int count, int total) {
    if (!meter) return;
    if (!drawing.granularity) drawing.granularity = granularity_for(total);
    const bool is_within = total >= count && total > 0;
    const int position = is_within ? static_cast<int>(static_cast<long long>(count) * full / total)
                                   : meter->position + (count - drawing.last_count >= drawing.granularity);
    if (position > meter->position) {
        meter->position = position;
        drawing.last_count = count;
    }
    if (meter->position < full) return;
    const bool is_known = drawing.file_type == CFI_dxf || drawing.file_type == CFI_dwg;
    const std::string title = nat110((drawing_title() + std::string(": Phase")).c_str());
    meter.emplace(UString::format(is_known ? "%s %d" : "%s%d", title, drawing.phase++).to_locale(), full);
}

int is_drawing_stopped() { return MT_ask_working_dialog_response() == 1; }

template <class Callback> void hand_to_drawing_translator(const char* entry, Callback* callback) {
    if (const auto take = PART_find_entry<void(Callback*)>(PART_format::dxf_dwg, entry)) take(callback);
}

struct {
    int acis = 0, dxf = 0, iges = 0;
    bool catia_v5 = false, step = false, obj = false;
} dialog_open;
int translator_type = UI_PART_step_203;
bool display_wizard = false;

}  // namespace

void UI_PART_foreign_catiav5_prep(const char*, TRANCATV5_op_type_e_t op_type) {
    const Trace trace;
    ERROR_check(op_type >= TRANCATV5_open_operation && op_type <= TRANCATV5_export_operation, source,
                "TRANCATV5_open_operation == op_type || TRANCATV5_saveas_operation == op_type || "
                "TRANCATV5_import_operation == op_type || TRANCATV5_export_operation == op_type");
    meter.emplace(nat110("Reading CATIA V5 File"), full);
    PART_register_catiav5_callbacks(catia_v5_callbacks);
    PART_load_library(PART_format::catia_v5);
    if (PART_is_catv5_interop()) return;
    const auto is_advanced = PART_find_entry<int()>(PART_format::catia_v5, "TRANCATV5_use_Elysium_translator");
    open_working_dialog(nat110(is_advanced && is_advanced() == 1
                                   ? "Converting CATIAV5 file using advanced translator.\nClick Stop to interrupt."
                                   : "Converting CATIAV5 file.\nClick Stop to interrupt."));
}

void UI_PART_foreign_catiav5_post() {
    const Trace trace;
    PART_unload_library(PART_format::catia_v5);
    phase_text.clear();
    end_run();
}

void UI_PART_foreign_dxfdwg_prep(const char* file) {
    const Trace trace;
    drawing = {.file_type = CFI_get_file_type(file)};
    PART_load_library(PART_format::dxf_dwg);
    hand_to_drawing_translator("DXFDWG_SetProgressMeterCB", take_drawing_progress);
    hand_to_drawing_translator("DXFDWG_SetCancelCB", is_drawing_stopped);
    meter.emplace(nat110(drawing_title()), full);
    open_working_dialog(nat110("Converting DXF/DWG file.\nClick Stop to interrupt."));
}

void UI_PART_foreign_dxfdwg_post() {
    const Trace trace;
    PART_unload_library(PART_format::dxf_dwg);
    end_run();
}

void UI_PART_foreign_acis_prep(const char* file) {
    const Trace trace;
    constexpr char context[] = "Gateway: File->Import->ACIS";
    if (machine_loads_translators()) PART_load_library(PART_format::acis);
    const int type = CFI_get_file_type(file);
    if (type == CFI_acis_text)
        begin_silent_run(
            nat110("Converting SAT File"),
            localize("UI_PART_FOREIGN_PREP_SAT", "Converting SAT file.\nClick Stop to interrupt.", context));
    else if (type == CFI_acis_binary)
        begin_silent_run(
            nat110("Converting SAB File"),
            localize("UI_PART_FOREIGN_PREP_SAB", "Converting SAB file.\nClick Stop to interrupt.", context));
    else
        begin_silent_run(nat110("Converting ACIS File"), nat110("Converting ACIS file.\nClick Stop to interrupt."));
}

void UI_PART_foreign_acis_post() {
    const Trace trace;
    end_silent_run(PART_format::acis);
}

void UI_PART_foreign_ifc_prep() {
    const Trace trace;
    constexpr char context[] = "File Open Ifc file";
    PART_load_library(PART_format::ifc);
    begin_silent_run(localize("ProgressMeterTxt", "Converting Ifc File", context),
                     localize("ProgressMeterTxt1", "Converting IFC file.\nClick Stop to interrupt.", context));
}

void UI_PART_foreign_ifc_post() {
    const Trace trace;
    end_silent_run(PART_format::ifc);
}

void UI_PART_foreign_iges_prep() {
    const Trace trace;
    if (machine_loads_translators()) PART_load_library(PART_format::iges);
    begin_silent_run(nat110("Converting IGES File"), nat110("Converting IGES file.\nClick Stop to interrupt."));
}

void UI_PART_foreign_iges_post() {
    const Trace trace;
    end_silent_run(PART_format::iges);
}

void UI_PART_foreign_step_prep(int protocol) {
    const Trace trace;
    if (!ERROR_check(protocol >= UI_PART_step_203 && protocol <= UI_PART_step_242, source, "0 <= protocol <= 2"))
        protocol = UI_PART_step_203;
    PART_load_library(PART_format::step, protocol + 1);
    begin_silent_run(localize("ProgressMeterTxt", "Converting STEP File", "File Open Step203 file"),
                     nat110("Converting STEP file.\nClick Stop to interrupt."));
}

void UI_PART_foreign_step_post() {
    const Trace trace;
    end_silent_run(PART_format::step);
}

void UI_PART_foreign_wavefront_obj_prep() {
    const Trace trace;
    constexpr char context[] = "File Open Obj file";
    PART_load_library(PART_format::wavefront_obj);
    begin_silent_run(localize("ProgressMeterTxt", "Converting Obj File", context),
                     localize("ProgressMeterTxt1", "Converting OBJ file.\nClick Stop to interrupt.", context));
}

void UI_PART_foreign_wavefront_obj_post() {
    const Trace trace;
    end_silent_run(PART_format::wavefront_obj);
}

// ---- Flags ----
int UI_PART_foreign_is_acis_dialog_open() { return dialog_open.acis == 1; }
bool UI_PART_foreign_is_catiav5_dialog_open() { return dialog_open.catia_v5; }
int UI_PART_foreign_is_dxf_dialog_open() { return dialog_open.dxf == 1; }
bool UI_PART_foreign_is_ifc_dialog_open() { return false; }
int UI_PART_foreign_is_iges_dialog_open() { return dialog_open.iges == 1; }
bool UI_PART_foreign_is_step_dialog_open() { return dialog_open.step; }
bool UI_PART_foreign_is_wavefront_obj_dialog_open() { return dialog_open.obj; }
void UI_PART_foreign_set_acis_dialog_open(int open) { dialog_open.acis = open; }
void UI_PART_foreign_set_catiav5_dialog_open(bool open) { dialog_open.catia_v5 = open; }
void UI_PART_foreign_set_dxf_dialog_open(int open) { dialog_open.dxf = open; }
void UI_PART_foreign_set_iges_dialog_open(int open) { dialog_open.iges = open; }
void UI_PART_foreign_set_step_dialog_open(bool open) { dialog_open.step = open; }
void UI_PART_foreign_set_wavefront_obj_dialog_open(bool open) { dialog_open.obj = open; }

int UI_PART_foreign_get_translator_type() { return translator_type; }
void UI_PART_foreign_set_translator_type(int type) { translator_type = type; }
int UI_PART_foreign_is_dwg_file_type() { return 0; }
bool UI_PART_foreign_ask_display_wizard_flag() { return display_wizard; }
void UI_PART_foreign_set_display_wizard_flag(bool display) { display_wizard = display; }

// ---- Menu entries ----
void UI_PART_foreign_catiav5_import_dialog() {
    constexpr char context[] = "File->Export->CATIA V5";
    if (System::SearchServices::LocateExecutable("catiav5", "$QDII_CATIAV5_DIR").empty())
        return MT_notice(MT_information_notice, localize("ImportCatiaV5", "Import CATIA V5", context),
                         {localize("ImportCatiaV5Error",
                                   "The CATIAV5 directory defined by QDII_CATIAV5_DIR does not exist. Please install "
                                   "the optional TRANSLATOR feature.",
                                   context)});
    UIFW_create_command("QDS::DexUI::Catiav5Import");
}

void UI_PART_foreign_catiav5_export_dialog() { UIFW_create_command("QDS::DexUI::Catiav5Export"); }
