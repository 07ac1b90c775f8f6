// The session in brief, for the listing window.
#include <algorithm>

#include "corebase/installation.h"
#include "corebase/machine.h"
#include "defaultset/load_texts.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "qdutilsint/help/help_menu.h"
#include "rasterdrive/cgp_info.h"
#include "toolshelf/listwin.h"
#include "toolshelf/rtenv.h"
#include "undoledger/undo_storage.h"
#include "widgetry/windows/frame.h"
#include "zelt/version.h"

using QDS::UString;

// ---- The version ----
static void list_fact(const char* label, const std::string& value) {
    // The label is padded to 33 columns, which lines the values up. A longer label is not cut but
    // pushes its value to the right.
    base_ListWin_OutputFixed(UString::format("%-33s%s", label, value));
}

static void list_product() {
    const Zelt::Version kernel = Zelt::version();
    listUIaddLine(SYS_ask_version().channel);
    listUIaddLine(SYS_ask_build_display_name());
    // 32 columns and the blank after them make 33, so the version starts in the same column as the
    // values from list_fact.
    listUIprintf("%-32s %d.%d (build %d)", "Zelt Version:", kernel.major, kernel.minor, kernel.build);
    list_fact("Orvane Log File:", SYS_ask_log_file());
}

static void list_machine() {
    // The 64-bit type carries over into the product below: a limit of 4096 megabytes is 4294967296
    // bytes, which no longer fits in 32 bits.
    constexpr std::uint64_t megabyte = 1024 * 1024;
    const SYS_machine_s machine = SYS_ask_machine();
    const UNDO_storage_s undo = UNDO_ask_storage();
    list_fact("Node name:", machine.node_name);
    list_fact("Machine type:", machine.type);
    listUIprintf("%-33s %s %s", "Operating System Version:", machine.os_name, machine.os_version);
    listUIprintf("- 64 bit software version  # Processors : %d", machine.processors);
    listUIaddLine("Machine supports 8TB address space\n");
    listUIprintf("FR_ZSMARK: system page size = %d, ram block size = %d, disk file threshold = %d, buffer size = %d",
                 machine.page_size, undo.block_size, undo.disk_threshold, undo.buffer_size);
    // The line is left out when Zelt runs on a single thread, however many processors there are.
    if (Zelt::threads() > 1)
        listUIprintf("SMP Enabled with %d threads on %d processors.", Zelt::threads(), machine.processors);
    listUIprintf("Maximum disk bytes for Zelt undo: %d", undo.limit_megabytes * megabyte);
    listUIprintf("Actual Zelt UNDO bytes used: RAM %d, DISK %d, TOTAL %d", undo.memory_bytes, undo.disk_bytes,
                 undo.memory_bytes + undo.disk_bytes);
}

void HELP_version_compressed() {
    list_product();
    base_ListWin_OutputSep(LISTWIN_empty_line);
    list_machine();
    base_ListWin_OutputSep(LISTWIN_empty_line);
    listUIaddLine("     *** Workstation Graphics Information *** ");
    base_ListWin_OutputSep(LISTWIN_empty_line);
    // The graphics and input reports take listUIaddLine as their way out, so their lines land in
    // the same listing, after what has been written so far.
    CGP_output_graphics_info(CGP_brief_info, listUIaddLine);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    MT_output_3d_input_info(listUIaddLine);
}

// ---- The load options ----
static const char* yes_or_no(bool yes) { return yes ? "yes" : "no"; }

static std::string text_of(DEFAULTS_load_option option, int value) {
    // A value without a text is shown as its number, so 7 would appear as "7" and the line still
    // tells something.
    const char* text = DEFAULTS_ask_load_text(option, value);
    return text ? text : std::to_string(value);
}

static UString describe_search(const PART_load_options_s& options) {
    const std::string native = text_of(DEFAULTS_load_option::search, options.search);
    // Kept as a pointer because null matters here: without a text for the managed search, the
    // native one is shown alone, just as it is outside managed mode.
    const char* managed = DEFAULTS_ask_load_text(DEFAULTS_load_option::managed_search, options.managed_search);
    if (!RTENV_ask_qdmanager_active() || !managed) return native;
    return UString::format(" %s (managed mode) : %s (native)", managed, native);
}

static void list_search_directories(const PART_load_options_s& options) {
    // With no directories, the answer is a single line and the table heading is skipped.
    if (options.directories.empty()) return base_ListWin_OutputString("    SearchPaths: ", "none");
    listUIaddLine("    SearchPaths: ");
    listUIaddLine("     Search   Search");
    listUIaddLine("     Subdirs  Directory Specification");
    listUIaddLine("     -------  -----------------------");
    for (const std::string& directory : options.directories) {
        // A directory counts as searched below if the same spelling occurs in the second list. The
        // count is turned into a yes or no, so duplicates change nothing.
        const bool below = std::ranges::count(options.searched_below, directory);
        base_ListWin_OutputFixed(UString::format("     %7s  %s", yes_or_no(below), directory));
    }
}

void HELP_print_load_options() {
    const PART_load_options_s& options = ASSY_ask_load_options();
    // The directories are listed only when the search option makes use of them; for other options
    // the listing starts with the components.
    if (options.search == PART_from_search_directories) list_search_directories(options);
    base_ListWin_OutputString("    Load Components:", yes_or_no(options.components));
    // The option is stored the other way round: partially being false is shown as "Load Fully:
    // yes".
    base_ListWin_OutputString("    Load Fully:", yes_or_no(!options.partially));
    base_ListWin_OutputString("    Load Substitution:",
                              text_of(DEFAULTS_load_option::substitution, options.substitution));
    base_ListWin_OutputString("    Load Latest:", yes_or_no(options.latest));
    // The search option is the one value here that may show two settings at once, the managed and
    // the native.
    base_ListWin_OutputString("    Load Option:", describe_search(options));
    base_ListWin_OutputString("    Load Fail Option:", text_of(DEFAULTS_load_option::failure, options.on_failure));
}

// ---- The parts ----
static void list_part(const char* label, tag_t part) {
    // A null tag is shown as "none", and no name is asked for.
    base_ListWin_OutputFixed(UString::format("%-20s %s", label, part ? PART_name_for_display(part) : "none"));
}

void HELP_print_disp_and_work_parts() {
    // The two parts are asked for separately, so they may differ, and either may be "none" without
    // the other.
    list_part("Displayed Part:", CONTEXT_ask_root_part());
    list_part("Work Part:", CONTEXT_ask_work_part());
}
