#include "application/command.h"
#include "qdutilsint/diagnostics/DebugUI_CommMonitorTimingDataHandler.h"
#include "userwords/user.h"

static void switch_timing() {
    auto* monitor = QDS::DebugUI::CommMonitorTimingDataHandler::GetInstance();
    const bool on = !monitor->IsDisplayTimingDataSet();
    monitor->SetTimingVariables(on, on);
    if (on)
        monitor->InitTimingAndAddEventCallbacks();
    else
        monitor->TerminateTimingAndRemoveEventCallbacks(true);
    UI_print(on ? "Steps that take over a second are reported from now on." : "Steps are no longer timed.");
}

static const Command command{{.name = "Client/Server Timing",
                              .menu = "Tools > Developer",
                              .help = "Reports each step that takes over a second, or stops that.",
                              .run = switch_timing}};
