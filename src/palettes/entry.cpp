#include "src/palettes/entry.h"

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_copy.h"
#include "src/palettes/entry_files.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/history.h"
#include "src/palettes/loading.h"
#include "src/palettes/unique_names.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/palettes/palette_macro.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;

// ---- Applying ----
// File names inside the entry start from the folder.
static int use_in_folder(const std::string& folder, XERCES_DOM_node* data, const PAL__use_t& use) {
    if (folder.empty()) return use(data);
    const CFI_default_directory entered(folder);
    if (!entered.error() || PAL__list_relative_files(data).empty()) return use(data);
    MT_notice(MT_error_notice, nat110("##10Palette"),
              {QDS::UString::format(nat110("The entry's files lie in %s."), folder).to_locale(),
               nat110("This folder can't be found.")});
    return 0;
}

// Its folder may only be out of reach, and the other file another part of that name.
static void tell_of_moved_files(const PAL__entry_copy_s& copy) {
    for (const auto& [name, found] : copy.moved)
        mtStatusAreaImmediate(
            QDS::UString::format(nat110("%s can't be found. %s is taken in its place."), name, found).to_locale());
}

int PAL__use_entry(Window* window, XERCES_DOM_node* entry, const std::optional<std::string>& target,
                   const PAL__use_t& use) {
    if (!PAL_ask_entry_object_data(entry)) {
        MT_notice(MT_information_notice, nat110("##10Palette"), {nat110("The palette entry contains no data.")});
        return 0;
    }
    // The window may be gone afterwards.
    const PAL__entry_copy_s copy = PAL__copy_entry_to_temp(window, entry);
    tell_of_moved_files(copy);
    const std::string root = PAL__ask_data_folder(window, entry);
    const PAL__entry_class_s* entry_class = PAL__find_entry_class(PAL__class_of(entry));
    const bool is_recorded = entry_class && PAL__records_history(window, *entry_class);
    MACRO_record_palette_event({window->url + "#" + ask_attribute(entry, "id"), target.value_or("")});
    const HIST_PAL__recording unrecorded(false);  // what an entry opens isn't opened by the user
    const auto record = [&] {
        if (is_recorded) ERROR_contain([&] { HIST_PAL_record_entry(copy.entry, root); });
    };
    try {
        const int answer = use_in_folder(root, PAL_ask_entry_object_data(copy.entry), use);
        if (answer == 1) record();
        return answer;
    } catch (const QDS::Error::Exception&) {
        if (target) record();  // the user can try again from there
        throw;
    }
}

static void tell_of_unknown_class(const XERCES_DOM_node* entry) {
    const char* text = nat110("Nothing in this session knows how to use a palette entry of the class \"%s\".");
    MT_notice(MT_information_notice, nat110("##10Palette"),
              {QDS::UString::format(text, PAL__class_of(entry)).to_locale()});
}

void PAL__apply_entry(Window* window, XERCES_DOM_node* entry) {
    const PAL__entry_class_s* entry_class = PAL__ask_entry_class(PAL__class_of(entry));
    if (PAL_ask_entry_object_data(entry)) {
        if (!entry_class) return tell_of_unknown_class(entry);
        if (!PAL__is_entry_usable(window, entry)) return;
    }
    PAL__use_entry(window, entry, std::nullopt, [&](XERCES_DOM_node* data) {
        double point[3]{};
        if (entry_class->apply) return entry_class->apply(entry);
        return entry_class->handler && entry_class->handler->Callback2(data, NULL_TAG, point, NULL_TAG);
    });
}

void PAL__pin_entry(Window* window, XERCES_DOM_node* entry, int pin_state) {
    if (!PAL_ask_entry_presentation(entry) || !window->pin_cb) return;
    ERROR_contain([&] { window->pin_cb(PAL__copy_entry_to_temp(window, entry).entry, pin_state); });
}

// ---- New entries ----
bool PAL__owner_agrees(Window** window, PAL_edit_action_e action, int phase, XERCES_DOM_node* entry) {
    const auto tell = (*window)->entry_edit_cb;
    if (!tell) return true;
    const std::string address = (*window)->url;
    const bool is_dialog = (*window)->is_dialog;
    const bool was_in_edit = std::exchange((*window)->in_edit, true);  // not read anew while the entry is in between
    bool agreed = false;
    ERROR_contain([&] { agreed = tell(action, phase, entry); });
    *window = PAL__find_window_by_url(address, is_dialog);
    if (*window && !(*window)->in_edit) *window = nullptr;  // closed and opened again, with another document
    if (*window) (*window)->in_edit = was_in_edit;
    return agreed && *window;
}

void PAL__keep_new_entry(Window* window, XERCES_DOM_node* entry) {
    const PAL__entry_copy_s made = PAL__put_into_new_palette("", entry);
    remove_node(window->ctx.get(), entry);  // no later change brings it along when this one fails
    PAL__change_palette(window, [&] {
        XERCES_DOM_ctx* palette = window->ctx.get();
        entry = import_node(palette, made.entry);
        set_attribute(entry, "id", PAL__next_unique_entry_id(palette).c_str());
        append_child(ask_root(palette), entry);
        return (window->window_type & PAL_may_refresh) != 0;
    });
    PAL__show_entries_again(window);
}

bool PAL_create_new_entry(Window* window, const char* class_name) {
    if (!window || !class_name || !window->ctx) return false;
    const PAL__entry_class_s* entry_class = PAL__ask_entry_class(class_name);
    if (!entry_class) return false;

    XERCES_DOM_ctx made;
    XERCES_DOM_node* root = create_document(&made, "Palette");
    XERCES_DOM_node* entry = PAL_create_entry_node(&made, "id1", PAL__next_unique_entry_name(window->ctx.get()).c_str(),
                                                   nullptr, nullptr, nullptr, nullptr, nullptr);
    XERCES_DOM_node* data = create_element(&made, "ObjectData");
    set_attribute(data, "class", class_name);
    append_child(entry, data);
    append_child(root, entry);

    // The class may ask the user, who may close or refresh the window meanwhile.
    const std::string address = window->url;
    const bool is_dialog = window->is_dialog;
    if (entry_class->handler) {
        const CFI_character_checking unchecked(false);
        if (!entry_class->handler->Callback1(&made, entry, PAL__window_base_folder(window).c_str())) return false;
    }
    window = PAL__find_window_by_url(address, is_dialog);
    if (!window || !window->ctx || !window->thumbnail_list) return false;
    if (!PAL__owner_agrees(&window, PAL_insert_entry, 0, entry)) return false;
    PAL__catch_up(window);

    XERCES_DOM_ctx* palette = window->ctx.get();
    set_attribute(entry, "id", PAL__next_unique_entry_id(palette).c_str());
    XERCES_DOM_node* inserted = import_node(palette, entry);
    append_child(ask_root(palette), inserted);
    if (!PAL__owner_agrees(&window, PAL_insert_entry, 1, inserted)) {
        if (window) remove_node(palette, inserted);
        return false;
    }
    PAL__keep_new_entry(window, inserted);
    return true;
}
