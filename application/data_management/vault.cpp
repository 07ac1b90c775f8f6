// The session's vault: `--vault FILE`.
#include "vaultservice/vault.h"

#include <algorithm>

#include "application/data_management/vault.h"
#include "application/options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "userwords/user.h"
#include "vaultlink/part_locks.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/qdui.h"

// An empty answer means that there is no obstacle.
std::string needs_vault() { return VAULT_service().active ? "" : "Start with --vault FILE first."; }

// Filled by the option and used by open_named_vault, so the options must be read before the vault
// step starts.
static std::string named_vault;
static const Option option{{.name = "--vault",
                            .value = "FILE",
                            .help = "Keeps parts in that vault, which others may share, in place of files.",
                            .take = [](const std::string& file) { named_vault = file; }}};

static void open_named_vault() {
    if (named_vault.empty()) return;
    const int error = ERROR_catch("vault", [] {
        VAULT_open(named_vault);
        return 0;
    });
    // Set after the attempt, so needs_vault still holds commands back when opening has failed.
    VAULT_service().active = !error;
    if (error) return UI_print("The vault " + named_vault + " was not opened: " + ERROR_decode(error));
    EVT_add_event_cb([] {
        // Nothing is locked or printed while this holds; a later event does it.
        if (QDUI_is_da2_open()) return;
        std::ranges::for_each(QDMGR_lock_parts_changed_without_update(), UI_print);
    });
}
static void leave_vault() {
    // Errors are contained, so that a failure to release the locks does not escape from the step.
    if (VAULT_service().active) ERROR_contain(VAULT_release_locks);
}
static const SessionStep step{{.name = "vault", .phase = Phase::vault, .start = open_named_vault, .stop = leave_vault}};
