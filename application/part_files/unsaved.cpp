// Whoever quits is asked about his work. When the terminal is closed or the session killed, nobody can be: then it goes
// into files beside the parts, which replace nothing, and the user reads of them when he opens the parts again.
#include <algorithm>

#include "application/start.h"
#include "corebase/abort.h"
#include "corebase/cfi_turn.h"
#include "corebase/error.h"
#include "corebase/free_number.h"
#include "modelstore/part_container.h"
#include "modelstore/part_events.h"
#include "modelstore/part_names.h"
#include "userwords/user.h"
#include "vaultservice/vault.h"
#include "widgetry/session/evt.h"

// Where one may not write beside the part, and for a part in the vault, it is the working folder.
static std::vector<std::string> ask_folders(const std::string& file) {
    std::vector<std::string> folders{CFI_get_default_directory()};
    const std::string own = VAULT_is_managed_name(file) ? folders[0] : CFI_split_filespec(file).directory;
    if (own != folders[0]) folders.insert(folders.begin(), own);
    return folders;
}

// "bracket_unsaved.prt", "bracket_unsaved_2.prt"
static std::string name_kept_file(const std::string& folder, tag_t part, int number) {
    const std::string name = CFI_make_filename(PART_name_for_display(part)) + "_unsaved";
    return PART_add_leaf(folder, PART_add_suffix(number == 1 ? name : name + "_" + std::to_string(number)));
}

static void tell_where_it_is(tag_t part, const std::string& file) {
    UI_print("What was not saved of " + PART_name_for_display(part) + " is in " + file + ".");
}

static int keep_in(const std::string& folder, tag_t part) {
    const CFI_turn turn = CFI_take_turn_at_naming(folder);
    const int number = QDS::find_free_number(
        1, [&](int taken) { return CFI_ask_file_exist(name_kept_file(folder, part, taken)) == 0; });
    const std::string file = name_kept_file(folder, part, number);
    const int error = PART_write_aside(part, file);
    if (!error) tell_where_it_is(part, file);
    return error;
}

static void keep(tag_t part) {
    int error = 0;
    for (const std::string& folder : ask_folders(PART_ask_filename_of_part(part)))
        if (error = ERROR_catch("unsaved", [&] { return keep_in(folder, part); }); !error) return;
    UI_print("The changes to " + PART_name_for_display(part) + " are lost: " + ERROR_decode(error));
}

static bool has_quit = false;
static void keep_all() {
    if (!Session::is_interactive() || has_quit) return;
    ABORT_clear_abort();  // which the signal has set for the step that it ended
    CFI_ask_while_waiting([](auto&, int seconds) { return seconds < 10; });  // another session may be at the same
    const std::vector<tag_t> parts = PART_ask_parts_to_save();
    if (std::ranges::none_of(parts, PART_ask_modified)) return;
    for (const tag_t part : parts) {
        const std::string file = PART_ask_filename_of_part(part);
        const bool has_free_name = PART_is_new(part) && !VAULT_is_managed_name(file) && !PART_file_exists_already(file);
        if (has_free_name && !PART_save(part))
            tell_where_it_is(part, file);  // which replaces nothing, either
        else if (PART_ask_modified(part) || PART_is_new(part))
            keep(part);
    }
}

static void tell_of_kept_files(tag_t part) {
    const std::string own_file = PART_ask_filename_of_part(part);
    for (const std::string& folder : ask_folders(own_file))
        for (int number = 1;; ++number) {
            const std::string file = name_kept_file(folder, part, number);
            if (CFI_ask_file_exist(file) != 0) break;
            if (!PART_is_same_id(PART_read_id(file), TAG_ask<PART_part>(part)->GetId())) continue;  // only its name
            UI_print("What was not saved of " + PART_name_for_display(part) + " when a session was ended is in " +
                     file +
                     (VAULT_is_managed_name(own_file)
                          ? "."
                          : ". Give it the name " + PART_get_leaf(own_file) + " to go on with that, or delete it."));
        }
}

// Once the step is over: a part that a command has only looked into is closed by then.
static void* note(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] {
        if (TAG_ask<PART_part>(part)) tell_of_kept_files(part);
    });
    return nullptr;
}

static const SessionStep steps[] = {
    SessionStep{{.name = "kept files", .start = [] { PART_add_open_part_cb(note, nullptr); }}},
    SessionStep{{.name = "quit", .phase = Phase::vault, .may_quit = [] { return has_quit = true; }}},  // asked last
    SessionStep{{.name = "unsaved work", .phase = Phase::panels, .stop = keep_all}}};  // before any part is closed
