// What the steps of the user cost, and how much of that is the data management's.
#pragma once

struct QDMGR_timing_statistics_s {  // of one event; times are in seconds
    double total_cpu = 0, total_real = 0;
    double rest_cpu = 0, rest_real = 0;                                                      // outside all that follow
    double wxin_cpu = 0, wxin_real = 0;                                                      // the integration
    double vqs_cpu = 0, vqs_real = 0, brx_cpu = 0, brx_real = 0, soa_cpu = 0, soa_real = 0;  // calls to the service
    int sql_calls = 0;
    double sql_real = 0;
    int rows_returned = 0, errors = 0;
    int vqs_calls = 0, soa_calls = 0, brx_calls = 0;
};

// Who shows the figures of each event.
using QDMGR_timing_update_fn_t = void (*)(const QDMGR_timing_statistics_s* statistics);
void QDMGR__timing_listingwindow_update_fn(QDMGR_timing_update_fn_t update);

void QDMGR__init_timing();
void QDMGR_terminate_timing();
// A start begins anew, whatever was being timed; so does a report, since an event may go on after one within it.
void QDMGR_start_timing();
void QDMGR_report_timing();

void QDMGR_start_sql_monitor();  // without it, the figures of SQL are 0
void QDMGR_reset_sql_monitor();

void QDMGR__setListingWindowLogging(bool on);  // else nobody is shown the figures
void QDMGR__enableSyslogPrinting(bool on);     // a line in the session log for each long event
