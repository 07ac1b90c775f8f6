#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/sys.h"
#include "corebase/text.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/file_names.h"
#include "src/palettes/history.h"
#include "src/palettes/loading.h"
#include "src/palettes/texts.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/crash_recovery.h"
#include "widgetry/dialogs/notice.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;
constexpr char source[] = "hist_pal";

// ---- Where it is ----
static bool is_given_up = false;
void HIST_PAL__give_up() { is_given_up = true; }

static std::string find_file() {
    const std::string folder = QDS::System::GetOrvaneUserProfileFolder(true);
    if (folder.empty()) return "";
    const CFI_character_checking unchecked(false);
    const char* name = RTENV_ask_qdmanager_active() ? "history_qdmgr.pax" : "history.pax";
    const std::string file = CFI_merge_filespec(folder, name, CFI_palette);
    if (file.empty()) {
        ERROR_lprintf("HIST_PAL::FILENAME - Cannot define Orvane History Palette file name\n");
        ERROR_raise(CFI_bad_name, source, __LINE__);
    }
    ERROR_lprintf("Orvane HISTORY Palette: File location is %s\n", file.c_str());
    return file;
}
std::string HIST_PAL__ask_file() {
    static const std::string file = find_file();
    return is_given_up ? "" : file;
}

// ---- Reading and writing ----
static std::string keep_damaged_file(const std::string& file) {
    std::string kept = CFI_remove_extension(file) + "_damaged_" + CFI_create_unique_filename() + ".pax";
    ERROR_raise_if(CFI_rename_file(file, kept));
    ERROR_lprintf("HIST_PAL::LOAD - The damaged history is kept as %s\n", kept.c_str());
    return kept;
}

static void tell_of_lost_history(const std::string& kept) {
    MT_create_nonmodal_message(nat110("History"),
                               {nat110("The history could not be read and starts anew, without its pins."),
                                QDS::UString::format(nat110("The old one is kept as %s."), kept).to_locale()});
}

static bool can_be_read(const std::string& file, XERCES_DOM_ctx* history) {
    return parse_file(history, file) == 0 && std::string_view(ask_name(ask_root(history))) == "Palette";
}

static std::unique_ptr<XERCES_DOM_ctx> read_file(const std::string& file) {
    auto history = std::make_unique<XERCES_DOM_ctx>();
    const bool exists = CFI_ask_file_exist(file) == 0;
    if (exists && can_be_read(file, history.get())) return history;
    if (exists) tell_of_lost_history(keep_damaged_file(file));
    history = std::make_unique<XERCES_DOM_ctx>();
    PAL_create_empty_palette(history.get(), "History", file.c_str(), nullptr, "All");
    return history;
}

template <class Work> static void log_failure(const char* trouble, const std::string& file, const Work& work) {
    const CFI_character_checking unchecked(false);
    try {
        work();
    } catch (...) {
        ERROR_lprintf(trouble, file.c_str());
        ERROR_rethrow_severe(source);
    }
}

static void write_history(Window* window) {
    if (QDMGR_ask_crash_recovery_mode()) return;
    PAL_set_palette_bitmap(window->ctx.get(), "clock");
    PAL_set_palette_translate(window->ctx.get(), false);
    log_failure("HIST_PAL::WRITE - Cannot write Orvane History Palette %s\n", window->url,
                [&] { PAL__write_back(window); });
}

void HIST_PAL__change(const std::function<bool(XERCES_DOM_ctx* history)>& change) {
    const std::string file = HIST_PAL__ask_file();
    if (file.empty()) return;
    const CFI_turn turn(file);
    if (Window* window = PAL__find_window_by_url(file, false)) {
        const int error = ERROR_catch(source, [&] {
            PAL__catch_up(window);
            return 0;
        });
        XERCES_DOM_ctx present;
        if (error && can_be_read(file, &present)) ERROR_raise(error, source, __LINE__);
        if (error) keep_damaged_file(file);
        if (!change(window->ctx.get())) return;
        PAL__show_entries_again(window);  // before it is written, which may fail
        return write_history(window);
    }
    Window unseen(file);  // nobody has registered the palette
    unseen.ctx = read_file(file);
    if (change(unseen.ctx.get())) write_history(&unseen);
}

// ---- At the start ----
static void adopt_older_file(const std::string& file) {
    const std::string older = CFI_merge_filespec(CFI_split_filespec(file).directory, "history.xpl");
    if (CFI_ask_file_exist(older) == 0 && CFI_ask_file_exist(file) != 0) ERROR_raise_if(CFI_rename_file(older, file));
}

// A long history becomes shorter little by little.
static void remove_old_entries(XERCES_DOM_ctx* history) {
    constexpr int longest_age = 31 * 24 * 60 * 60, most_at_once = 200;
    const date_s oldest = CLOCK_date_add_seconds(CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time()), -longest_age);
    std::vector<std::pair<date_s, XERCES_DOM_node*>> old;
    for (XERCES_DOM_node* entry : HIST_PAL__ask_entries(history)) {
        if (PAL_ask_entry_pin_state(entry) == UICOM_pinned) continue;
        PAL_set_entry_pin_state(entry, UICOM_unpinned);
        const auto date = HIST_PAL__ask_last_access(entry);
        if (date && *date < oldest) old.emplace_back(*date, entry);
    }
    std::ranges::stable_sort(old, {}, &std::pair<date_s, XERCES_DOM_node*>::first);
    if (old.size() > most_at_once) old.resize(most_at_once);
    for (const auto& [date, entry] : old) delete_node(entry);
}

void HIST_PAL__prepare_file() {
    const std::string file = HIST_PAL__ask_file();
    log_failure("HIST_PAL::LOAD - Cannot load Orvane History Palette %s\n", file, [&] {
        const CFI_turn turn(file);  // another session may be recording a part
        adopt_older_file(file);
        Window unseen(file);
        unseen.ctx = read_file(file);
        remove_old_entries(unseen.ctx.get());
        write_history(&unseen);
    });
}

// ---- Its entries ----
std::vector<XERCES_DOM_node*> HIST_PAL__ask_entries(const XERCES_DOM_ctx* history) {
    std::vector<XERCES_DOM_node*> entries;
    for (XERCES_DOM_node* node = ask_first_child(ask_root(history)); node; node = ask_next_sibling(node))
        if (std::string_view(ask_name(node)) == "PaletteEntry") entries.push_back(node);
    return entries;
}

std::string HIST_PAL__describe_use(const XERCES_DOM_node* data, const std::string& folder) {
    const std::string given = ask_attribute(data, "class"), name = given == "Bookmark" ? "Inferred" : given;
    std::string file = PAL__take(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")));
    if (!file.empty() && !folder.empty() && PAL__is_relative_name(file))
        file = PAL__resolve_relative_name(folder, file);
    std::ranges::replace(file, '\\', '/');
    return name + "\n" + file;
}

static std::string ask_use(const XERCES_DOM_node* entry) {
    return HIST_PAL__describe_use(PAL_ask_entry_object_data(PAL_ask_entry_object_data(entry)),
                                  ask_attribute(entry, "pathRoot"));
}

XERCES_DOM_node* HIST_PAL__find_entry(const XERCES_DOM_ctx* history, const std::string& name, const std::string& use) {
    const auto entries = HIST_PAL__ask_entries(history);
    const auto is_it = [&](const XERCES_DOM_node* entry) {
        return QDS::UString(ask_attribute(PAL_ask_entry_presentation(entry), "name")).equal_i(name) &&
               ask_use(entry) == use;
    };
    const auto found = std::find_if(entries.rbegin(), entries.rend(), is_it);
    return found == entries.rend() ? nullptr : *found;
}
XERCES_DOM_node* HIST_PAL__find_original(const XERCES_DOM_ctx* history, const XERCES_DOM_node* copy) {
    return HIST_PAL__find_entry(history, ask_attribute(PAL_ask_entry_presentation(copy), "name"), ask_use(copy));
}

std::optional<date_s> HIST_PAL__ask_last_access(const XERCES_DOM_node* entry) {
    const XERCES_DOM_node* access = PAL_ask_subnode(PAL_ask_entry_object_data(entry), "LastAccess");
    const std::string text = std::string(ask_attribute(access, "year")) + "/" + ask_attribute(access, "month") + "/" +
                             ask_attribute(access, "day") + " " + ask_attribute(access, "time");
    date_s date;
    return CLOCK_string_to_date(text, &date) ? std::optional(date) : std::nullopt;
}

void HIST_PAL__set_last_access(XERCES_DOM_ctx* history, XERCES_DOM_node* entry) {
    XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    if (XERCES_DOM_node* former = PAL_ask_subnode(data, "LastAccess")) delete_node(former);
    const std::string now = CLOCK_format_date_time(CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time()),
                                                   CLOCK_date_in_digits, CLOCK_time_in_digits);  // 12/26/2026 14:05:09
    XERCES_DOM_node* access = create_element(history, "LastAccess");
    set_attribute(access, "day", now.substr(3, 2).c_str());
    set_attribute(access, "month", now.substr(0, 2).c_str());
    set_attribute(access, "year", now.substr(6, 4).c_str());
    set_attribute(access, "time", now.substr(11).c_str());
    append_child(data, access);
}
