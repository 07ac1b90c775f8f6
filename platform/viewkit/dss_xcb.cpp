/*
 * Keeps two lists of callbacks and runs them when a view changes. The first registration for
 * either list hooks on_view_change to two reasons: a transform runs the immediate list and then
 * the later one, any other reason just the later one. A callback that returns true is taken off
 * its list.
 */
#include "viewkit/dss_xcb.h"

#include <vector>

#include "viewkit/dss_temp.h"
#include "viewkit/qd_reason.h"

static auto& immediate = *new std::vector<DSS_XCB_callback_t>;
static auto& after_expose = *new std::vector<DSS_XCB_callback_t>;
static void (*clear_feedback)() = nullptr;

static void call(std::vector<DSS_XCB_callback_t>& callbacks) {
    // The loop runs over a copy, as callbacks may register others and std::erase shortens the list
    // meanwhile. One registered twice is still called twice in this round, though its first true
    // erases both entries.
    for (const DSS_XCB_callback_t callback : std::vector(callbacks))
        if (callback()) std::erase(callbacks, callback);
}
void DSS_XCB_tell_of_view() {
    call(immediate);
    call(after_expose);
}
static void* on_view_change(int reason, void*, void*) {
    reason == QD_REASON_ask_reason_number(QD_REASON_transform) ? DSS_XCB_tell_of_view() : call(after_expose);
    return nullptr;
}
static void add(std::vector<DSS_XCB_callback_t>& callbacks, DSS_XCB_callback_t callback) {
    static bool listens = false;
    if (!std::exchange(listens, true))
        for (const QD_REASON_e reason : {QD_REASON_transform, QD_REASON_views_of_layout})
            CALLBACK_add_function(QD_REASON_ask_reason_number(reason), on_view_change, nullptr);
    callbacks.push_back(callback);
}

void DSS_XCB_register_immediate_cb(DSS_XCB_callback_t callback) { add(immediate, callback); }
void DSS_XCB_register_callback(DSS_XCB_callback_t callback) { add(after_expose, callback); }

bool& DSS_DVC_is_cgpv2() {
    static bool is = true;
    return is;
}

void JAUTL_VIEW_COLLECTION_register_clear_feedback(void (*clear)()) { clear_feedback = clear; }
void JAUTL_VIEW_COLLECTION_refresh() {
    DSS_TEMP_erase();
    if (clear_feedback) clear_feedback();
}
