#include "vaultlink/timing.h"

#include "corebase/clock.h"
#include "corebase/cpu_time.h"
#include "corebase/error.h"
#include "vaultservice/call_meter.h"

namespace {
struct Timing {
    QDMGR_timing_update_fn_t update = nullptr;
    bool running = false, shows = false, logs = true, monitors_sql = false;
    double cpu = 0, real = 0;  // when the event began
};
}  // namespace
static Timing timing;

void QDMGR__timing_listingwindow_update_fn(QDMGR_timing_update_fn_t update) { timing.update = update; }
void QDMGR__setListingWindowLogging(bool on) { timing.shows = on; }
void QDMGR__enableSyslogPrinting(bool on) { timing.logs = on; }
void QDMGR_start_sql_monitor() { timing.monitors_sql = true; }
void QDMGR_reset_sql_monitor() {
    timing.monitors_sql = false;
    VAULT_meter().sql = {};
}

void QDMGR__init_timing() {
    timing.running = timing.shows = true;
    QDMGR_start_timing();
}
void QDMGR_terminate_timing() { timing.running = false; }

void QDMGR_start_timing() {
    VAULT_meter() = {};
    timing.cpu = CLOCK_ask_cpu_seconds();
    timing.real = CLOCK_ask_seconds();
}

static QDMGR_timing_statistics_s take_statistics() {
    const auto& [layers, sql] = VAULT_meter();
    const auto& [wxin, vqs, brx, soa] = layers;
    QDMGR_timing_statistics_s now{.total_cpu = CLOCK_ask_cpu_seconds() - timing.cpu,
                                  .total_real = CLOCK_ask_seconds() - timing.real,
                                  .wxin_cpu = wxin.cpu,
                                  .wxin_real = wxin.real,
                                  .vqs_cpu = vqs.cpu,
                                  .vqs_real = vqs.real,
                                  .brx_cpu = brx.cpu,
                                  .brx_real = brx.real,
                                  .soa_cpu = soa.cpu,
                                  .soa_real = soa.real,
                                  .vqs_calls = vqs.calls,
                                  .soa_calls = soa.calls,
                                  .brx_calls = brx.calls};
    now.rest_cpu = now.total_cpu - wxin.cpu - vqs.cpu - brx.cpu - soa.cpu;
    now.rest_real = now.total_real - wxin.real - vqs.real - brx.real - soa.real;
    if (timing.monitors_sql) {
        now.sql_calls = sql.calls;
        now.sql_real = sql.real;
        now.rows_returned = sql.rows;
        now.errors = sql.errors;
    }
    QDMGR_start_timing();
    return now;
}

void QDMGR_report_timing() {
    constexpr double long_event = 1;
    if (!timing.running) return;
    const QDMGR_timing_statistics_s statistics = take_statistics();
    if (timing.logs && statistics.total_real > long_event)
        ERROR_lprintf("The last event took %.1f s, %.1f s of it on the processor.\n", statistics.total_real,
                      statistics.total_cpu);
    if (timing.shows && timing.update) timing.update(&statistics);
}
