// The report behind "System Information".
#include "corebase/installation.h"
#include "corebase/localize.h"
#include "corebase/machine.h"
#include "qdutilsint/help/help_menu.h"
#include "toolshelf/info_window.h"
#include "undoledger/undo_storage.h"
#include "widgetry/windows/frame.h"
#include "zelt/version.h"

using QDS::UString;
using QDS::Gateway::IDocument;
using QDS::Gateway::InfoSection;
using QDS::Gateway::InfoWindow;

constexpr std::uint64_t kilo = 1024, mega = kilo * kilo;

constexpr QDS::System::L10N::Localizer localize{"help_sysinfo", "Help-System Info"};

static void add_row(IDocument& document, const char* key, const char* label, const UString& value) {
    document.AddRow({localize(key, label), value.to_locale()});
}

static void add_product(IDocument& document, const SYS_version_s& version) {
    if (!version.release_name.empty()) add_row(document, "PackageReleaseName", "Release Name", version.release_name);
    add_row(document, "OrvaneQDVersion", "Version", std::to_string(version.release));
    add_row(document, "OrvanePartFileCompatibility", "Part File Compatibility",
            UString::format(localize("PartCombatibleVerString", "Saved parts can be opened in %d or later"),
                            version.part_file_release));
    add_row(document, "Build", "Build",
            std::to_string(version.build) + (version.hot_fix.empty() ? "" : "." + version.hot_fix));
    add_row(document, "ReleaseType", "Channel", nat110(version.channel.c_str()));
    const Zelt::Version kernel = Zelt::version();
    add_row(document, "ZeltVersion", "Zelt Version",
            UString::format("%d.%d (build %d)", kernel.major, kernel.minor, kernel.build));
}

static UString megabytes(std::uint64_t count) { return UString::format("%d MB", count); }

static UString describe_allocation(const SYS_machine_s& machine) {
    const std::uint64_t current = machine.process_bytes / mega;
    if (!machine.swap_kilobytes) return megabytes(current);
    return UString::format("%d MB (%d MB %s)", current, current + machine.free_swap_kilobytes / kilo,
                           nat110(machine.swap_is_estimate ? "estimated maximum" : "possible maximum"));
}

static void add_machine(IDocument& document, const SYS_machine_s& machine) {
    const auto swap = [&](std::uint64_t kilobytes) {
        return machine.swap_kilobytes ? megabytes(kilobytes / kilo) : nat110("Not Available");
    };
    add_row(document, "NodeName", "Node Name", machine.node_name);
    add_row(document, "MachineType", "Machine Type", machine.type);
    add_row(document, "MaximumMemoryAllocated", "Maximum Memory Allocated",
            megabytes(machine.peak_process_bytes / mega));
    add_row(document, "CurrentlyAllocated", "Currently Allocated", describe_allocation(machine));
    add_row(document, "PhysicalRAM", "Physical RAM", megabytes(machine.physical_bytes / mega));
    add_row(document, "TotalSwapAvailable", "Total Swap Available", swap(machine.swap_kilobytes));
    add_row(document, "TotalSwapFree", "Total Swap Free", swap(machine.free_swap_kilobytes));
    add_row(document, "DisplayNode", "Display Node", MT_ask_display_text());
    add_row(document, "OSVersion", "OS Version", machine.os_name + " " + machine.os_version);
}

static void add_session(IDocument& document) {
    const UNDO_storage_s undo = UNDO_ask_storage();
    add_row(document, "MaximumZeltUndoBytes", "Maximum Zelt Undo Bytes",
            UString::format("RAM %d", undo.limit_megabytes * mega));
    add_row(document, "ActualZeltUndoBytes", "Actual Zelt Undo Bytes",
            UString::format("RAM %d, DISK %d, TOTAL %d", undo.memory_bytes, undo.disk_bytes,
                            undo.memory_bytes + undo.disk_bytes));
    add_row(document, "LogFile", "Log File", SYS_ask_log_file());
}

static void add_copyright(IDocument& document, const SYS_version_s& version) {
    std::string notice;
    for (const std::string& line : version.copyright) notice += line.empty() ? "\n" : line + " ";
    document.AddText(notice);
    document.AddText("Warning:").style = "bold";
    document.AddText(
        "This program is protected by copyright law and international treaties.\n"
        "Unauthorised reproduction or distribution may result in civil and criminal penalties.");
}

void HELP_about_qd(int, void*, MB_callback_info_t*) {
    constexpr int flush_flags = 8192;
    const QDUI_special special;
    const SYS_version_s& version = SYS_ask_version();
    const auto document = InfoWindow::GetDocument();

    const UString title = UString::format(localize("OrvaneProductVersion", "%s Version Information"), version.product);
    {
        const InfoSection section(document, "HelpSystemInfo", title.to_locale());
        add_product(*document, version);
        add_machine(*document, SYS_ask_machine());
        add_session(*document);
    }
    {
        const InfoSection section(document, "copyrightInfo", localize("CopyRightsTokens", "Copyright"));
        add_copyright(*document, version);
    }
    InfoWindow::Flush(flush_flags);
}
