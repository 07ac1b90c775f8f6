// The reminder is armed while parts are modified, and measures the time since the last save.
#include <algorithm>

#include "corebase/clock.h"
#include "corebase/env.h"
#include "corebase/host.h"
#include "corebase/localize.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "prefstore/pman.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/evt_timeout.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

constexpr unsigned minute = 60000;  // in milliseconds
constexpr int sixty = 60;           // seconds in a minute, minutes in an hour

static CLOCK_timer since_save;
static int timeout = 0, event = 0;  // 0: none is registered

bool bui_Part_SaveReminderShortInterval() {
    static const bool is_short = System::EnvironmentVariable("QDII_SAVE_REMINDER_AFTER_SHORT_INTERVAL").HasValue("1");
    return is_short;
}

unsigned bui_Part_SaveReminderInterval() {
    constexpr unsigned short_interval = 10000;
    return bui_Part_SaveReminderShortInterval() ? short_interval : PMAN_ask_int("QD_Auto_part_save") * minute;
}

bool bui_Part_AnyOtherPartModified(tag_t part) {
    return std::ranges::any_of(PART_ask_parts(),
                               [&](tag_t other) { return other != part && PART_ask_modified(other); });
}

// ---- The dialog ----
constexpr System::L10N::Localizer localize{"bui_part_save_reminder", "Unknown"};

static std::vector<std::string> write_reminder(int minutes) {
    const int hours = minutes / sixty;
    const auto write = [](const char* key, const char* time, auto... numbers) {
        const std::string format = std::string("You have been working for ") + time +
                                   " without saving. To\nreduce the risk of losing changes, you should save your "
                                   "work\nfrom time to time.\n\nDo you want to save your work now?";
        return std::vector{UString::format(localize(key, format.c_str()), numbers...).to_locale()};
    };
    if (minutes == 1) return write("SaveChangesReminderMsg2", "%d minute", minutes);
    if (hours == 0) return write("SaveChangesReminderMsg3", "%d minutes", minutes);
    if (hours == 1) return write("SaveChangesReminderMsg4", "%d hour and %d minutes", hours, minutes % sixty);
    return write("SaveChangesReminderMsg5", "%d hours and %d minutes", hours, minutes % sixty);
}

static void bui_Part__SaveReminderDialog() {
    constexpr double grace = 10;  // seconds by which a minute may fall short
    enum { no = 1, yes, cancel };
    const int minutes = static_cast<int>((since_save.ask_seconds() + grace) / sixty);
    if (minutes * minute < bui_Part_SaveReminderInterval()) return;
    const int answer =
        mtMessage(localize("SaveChangesReminderDialogTitle", "Save Changes Reminder"), write_reminder(minutes),
                  {{localize("InfoMessageAnswerNo", "&No"), no},
                   {localize("InfoMessageAnswerYesSaveAllNow", "&Yes Save All Now"), yes},
                   {localize("InfoMessageAnswerCancel", "Cancel"), cancel}});
    if (answer == yes) bui_PART_save_all();
}

// ---- The timeout ----
void bui_Part_remove_save_reminder() { EVT_remove_timeout(std::exchange(timeout, 0)); }

static unsigned bui_Part__SaveReminderTimeout();

static void arm(unsigned milliseconds) {
    bui_Part_remove_save_reminder();
    if (milliseconds) timeout = EVT_add_timeout(milliseconds, bui_Part__SaveReminderTimeout);
}

static bool can_save_now() {
    return !EVT_loop_ask_modal_level() && !EVT_loop_is_blocked() && !qdUIisInSpecial() &&
           !UPDATE_is_update_in_progress();
}

static void bui_Part__SaveReminderEvent() {
    constexpr unsigned soon = 500;
    EVT_remove_event_cb(std::exchange(event, 0));
    if (!can_save_now()) return arm(soon);
    if (bui_Part_AnyOtherPartModified(NULL_TAG)) bui_Part__SaveReminderDialog();
    arm(bui_Part_AnyOtherPartModified(NULL_TAG) ? bui_Part_SaveReminderInterval() : 0);
}

static unsigned bui_Part__SaveReminderTimeout() {
    if (!SYS_host().session_is_corrupt) {
        if (since_save.is_stopped()) {
            since_save.start();
            return bui_Part_SaveReminderInterval();
        }
        EVT_remove_event_cb(event);
        event = EVT_add_event_cb(bui_Part__SaveReminderEvent);
    }
    bui_Part_remove_save_reminder();
    return 0;
}

// ---- What happens to parts ----
static void* bui_Part__SaveReminderOnCreate(int, void*, void*) {
    if (timeout || !bui_Part_SaveReminderInterval()) return nullptr;
    arm(bui_Part_SaveReminderInterval());
    if (!OM::current_mark || OM::is_undoing()) return nullptr;
    OM::add_follower([is_wanted = false]() mutable {
        const bool is_armed = timeout != 0, will_be_armed = std::exchange(is_wanted, is_armed);
        if (will_be_armed != is_armed) arm(will_be_armed ? bui_Part_SaveReminderInterval() : 0);
    });
    return nullptr;
}

static void* bui_Part__SaveReminderOnModified(int reason, void* change, void*) {
    return static_cast<PART_modified_s*>(change)->modified ? bui_Part__SaveReminderOnCreate(reason, {}, {}) : nullptr;
}

// A part that was made from a foreign file is modified from the start.
static void* on_open(int reason, void* part, void*) {
    return PART_ask_modified(*static_cast<tag_t*>(part)) ? bui_Part__SaveReminderOnCreate(reason, {}, {}) : nullptr;
}

static bool disarm_unless_others_are_modified(void* part) {
    if (!timeout || bui_Part_AnyOtherPartModified(*static_cast<tag_t*>(part))) return false;
    bui_Part_remove_save_reminder();
    return true;
}

static void* bui_Part__SaveReminderOnSave(int, void* part, void*) {
    disarm_unless_others_are_modified(part);
    since_save.reset();
    return nullptr;
}

static void* bui_Part__SaveReminderOnDelete(int, void* part, void*) {
    if (disarm_unless_others_are_modified(part)) since_save.reset();
    return nullptr;
}

void bui_Part_set_up_save_reminder() {
    static bool is_set_up = false;
    if (!bui_Part_SaveReminderInterval() || std::exchange(is_set_up, true)) return;
    since_save.start();
    PART_add_save_part_cb(bui_Part__SaveReminderOnSave, nullptr);
    PART_add_save_as_part_cb(bui_Part__SaveReminderOnSave, nullptr);
    PART_add_part_modified_cb(bui_Part__SaveReminderOnModified, nullptr);
    PART_add_create_part_cb(bui_Part__SaveReminderOnCreate, nullptr);
    PART_add_open_part_cb(on_open, nullptr);
    PART_add_delete_part_cb(bui_Part__SaveReminderOnDelete, nullptr);
}

void bui_Part_debug_save_reminder() {
    const int seconds = static_cast<int>(since_save.ask_seconds());
    if (timeout)
        listUIprintf("Save reminder clock time is %d seconds (%d minutes)\n", seconds, seconds / sixty);
    else
        listUIprintf("There is no save reminder function\n");
}
