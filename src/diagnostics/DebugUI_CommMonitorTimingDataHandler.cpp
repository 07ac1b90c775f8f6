/*
 * Prints call counts and times of slow events to the listing window. Setting up registers update
 * as the receiver of the statistics and adds the QDMGR start and report functions as event
 * callbacks. From update an event's statistics go to report, which drops the short ones and asks
 * the single monitor which of the two sections to print. The callback ids belong to the process,
 * not to a monitor object, so a new set-up replaces the previous one.
 */
#include "qdutilsint/diagnostics/DebugUI_CommMonitorTimingDataHandler.h"

#include <utility>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "toolshelf/listwin.h"
#include "vaultlink/timing.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/evt_start.h"

using QDS::DebugUI::CommMonitorTimingDataHandler;
using Statistics = QDMGR_timing_statistics_s;

CommMonitorTimingDataHandler* CommMonitorTimingDataHandler::m_commMonitor = nullptr;

// ---- The reports ----
static void report_calls(const Statistics& event) {
    listUIaddLine("=================================================");
    // The total in the heading covers VQS and SOA only: 12 VQS, 3 SOA and 5 BRX calls give 15,
    // with the BRX calls on their own line.
    listUIprintf(" Client Server Calls (%d)", event.vqs_calls + event.soa_calls);
    listUIprintf(" VQS Calls:   %8d", event.vqs_calls);
    listUIprintf(" SOA Calls:   %8d", event.soa_calls);
    listUIprintf(" BRX Calls:   %8d", event.brx_calls);
    listUIaddLine("");
    listUIaddLine(" SQL Calls Information");
    listUIprintf(" SQL Calls:               %8d", event.sql_calls);
    listUIprintf(" Number of Rows Returned: %8d", event.rows_returned);
    listUIprintf(" Number of Errors:        %8d", event.errors);
    listUIaddLine("");
}

static void report_times(const Statistics& event) {
    struct Line {
        const char* label;
        double time, total;
    };
    listUIaddLine("================================================================");
    listUIprintf(" Times for last event > 1s (%.1fc/%.1fr)", event.total_cpu, event.total_real);
    listUIprintf(" TOTAL CPU Time   %12.2f  REAL Time %12.2f", event.total_cpu, event.total_real);
    // Each time is paired with the total of its own kind, CPU or real, for the percentage: 0.5 s
    // of VQS CPU in a CPU total of 2.0 s prints 25.00. A total of zero would print 0.0 rather than
    // divide by it.
    for (const auto& [label, time, total] : {Line{"Rest of Orvane CPU  ", event.rest_cpu, event.total_cpu},
                                             Line{"Rest of Orvane Real ", event.rest_real, event.total_real},
                                             Line{"WXIN CPU        ", event.wxin_cpu, event.total_cpu},
                                             Line{"WXIN Real       ", event.wxin_real, event.total_real},
                                             Line{"VQS CPU         ", event.vqs_cpu, event.total_cpu},
                                             Line{"VQS Real        ", event.vqs_real, event.total_real},
                                             Line{"SOA CPU         ", event.soa_cpu, event.total_cpu},
                                             Line{"SOA Real        ", event.soa_real, event.total_real},
                                             Line{"BRX CPU         ", event.brx_cpu, event.total_cpu},
                                             Line{"BRX Real        ", event.brx_real, event.total_real},
                                             Line{"SQL Real        ", event.sql_real, event.total_real}})
        listUIprintf(" %s %12.2f \t( %3.2f Percent)", label, time, total > 0 ? time / total * 100 : 0.0);
}

static void report(const Statistics& event) {
    constexpr double least_real = 1, least_cpu = 0.0001;
    // Both limits must be exceeded. An event of 5 s real time with 0.0001 s of CPU is dropped, and
    // so is one of exactly 1 s real time.
    if (event.total_real <= least_real || event.total_cpu <= least_cpu) return;
    const auto* monitor = CommMonitorTimingDataHandler::GetInstance();
    if (monitor->IsDisplayCallsDataSet()) report_calls(event);
    if (monitor->IsDisplayTimingDataSet()) report_times(event);
}

static void update(const Statistics* event) {
    static bool reporting = false;  // to whoever writes the lines, the report may be an event of its own
    if (reporting) return;
    // Nothing else here sets the flag back, so this object has to live until the function ends,
    // whether report returns or throws. As an unnamed temporary it would be gone before report
    // runs.
    const QDS::Meanwhile once(reporting, true);
    try {
        report(*event);
    } catch (...) { ERROR_rethrow_severe("DebugUI_CommMonitorTimingDataHandler"); }
}

// ---- The monitor ----
CommMonitorTimingDataHandler* CommMonitorTimingDataHandler::GetInstance() {
    if (!m_commMonitor) m_commMonitor = new CommMonitorTimingDataHandler;
    return m_commMonitor;
}

// report asks the monitor again for each event, so new settings count from the next event on
// without another set-up.
void CommMonitorTimingDataHandler::SetTimingVariables(int displayTiming, int displayCalls) {
    m_displayTimingData = displayTiming;
    m_displayCallsData = displayCalls;
}

// Ids of the two registered callbacks, 0 when there is none. std::exchange clears each id as it is
// handed over, so none is removed twice. The first set-up passes 0 to both remove functions, which
// therefore have to accept it.
static int report_callback = 0, start_callback = 0;
static void remove_callbacks() {
    EVT_remove_event_cb(std::exchange(report_callback, 0));
    EVT_remove_start_cb(std::exchange(start_callback, 0));
}

void CommMonitorTimingDataHandler::InitTimingAndAddEventCallbacks() const {
    remove_callbacks();  // lest a second call has every event reported twice
    QDMGR__timing_listingwindow_update_fn(update);
    QDMGR_start_sql_monitor();
    report_callback = EVT_add_event_cb(QDMGR_report_timing);
    start_callback = EVT_add_start_cb(QDMGR_start_timing);
    QDMGR__init_timing();
}

// With terminate false, only the SQL monitor is reset and the callbacks are removed; the logging
// switches keep their state and QDMGR_terminate_timing isn't called.
void CommMonitorTimingDataHandler::TerminateTimingAndRemoveEventCallbacks(bool terminate) const {
    if (terminate) {
        QDMGR__setListingWindowLogging(false);
        QDMGR__enableSyslogPrinting(true);
        QDMGR_terminate_timing();
    }
    QDMGR_reset_sql_monitor();
    remove_callbacks();
}

void CommMonitorTimingDataHandler::EnableLoggingInListingWindowOnly(bool on) const {
    QDMGR__setListingWindowLogging(on);
    QDMGR__enableSyslogPrinting(on);
}
