#include "qdutilsint/services/preference_gateway.h"

#include <utility>

#include "modelstore/update_warnings.h"
#include "prefstore/pman.h"

static struct { bool confirm_undo = false, alerts = true, on_warnings = false, on_information = false; } settings;

int PRFGWY_ask_confirm_undo() {
    static bool unread = true;
    if (std::exchange(unread, false)) settings.confirm_undo = PMAN_ask_int("QD_undoConfirmation") == 1;
    return settings.confirm_undo;
}
int PRFGWY_set_confirm_undo(bool on) {
    settings.confirm_undo = on;
    return 0;
}

static void read_alerts() {
    static bool unread = true;
    if (!std::exchange(unread, false)) return;
    settings.on_warnings = PMAN_ask_logical("QD_displayAlertsOnWarnings");
    settings.on_information = PMAN_ask_logical("QD_displayAlertsOnInformation");
    UPDATE_record_feature_update_warnings(settings.on_warnings);
}

int PRFGWY_ask_display_alerts() {
    read_alerts();
    return settings.alerts;
}
int PRFGWY_set_display_alerts(bool on) {
    settings.alerts = on;
    return 0;
}

int PRFGWY_ask_display_alerts_on_warnings() {
    read_alerts();
    return settings.on_warnings;
}
int PRFGWY_set_display_alerts_on_warnings(bool on) {
    settings.on_warnings = on;
    UPDATE_record_feature_update_warnings(on);
    return 0;
}

int PRFGWY_ask_display_alerts_on_information() {
    read_alerts();
    return settings.on_information;
}
int PRFGWY_set_display_alerts_on_information(bool on) {
    settings.on_information = on;
    return 0;
}
