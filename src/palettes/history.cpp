#include "src/palettes/history.h"

#include <algorithm>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_items.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"

using namespace pvtbl_qdxml;
constexpr char source[] = "hist_pal";

// ---- Whether opened parts are recorded ----
static bool records = true, is_migrating = false;
bool HIST_PAL_set_record_flag(bool record) { return std::exchange(records, record); }
bool HIST_PAL_set_migration_mode(bool on) { return std::exchange(is_migrating, on); }
bool HIST_PAL_migration_mode() { return is_migrating; }

void HIST_PAL_save_history() {
    HIST_PAL__change([](auto*) { return true; });
}

// ---- Remembering ----
namespace {
struct Use {
    std::string name;
    XERCES_DOM_node *data, *presentation, *references = nullptr;  // new nodes of the history
    std::string folder{}, transferable{}, translate{};            // attributes of its entry
};
}  // namespace

static XERCES_DOM_node* append_entry(XERCES_DOM_ctx* history) {
    const auto entries = HIST_PAL__ask_entries(history);
    const auto id_of = [](std::size_t number) { return "h" + std::to_string(number); };
    for (std::size_t i = 0; i < entries.size(); ++i) set_attribute(entries[i], "id", id_of(i).c_str());
    XERCES_DOM_node* entry = create_element(history, "PaletteEntry");
    set_attribute(entry, "id", id_of(entries.size()).c_str());
    append_child(ask_root(history), entry);
    return entry;
}

static void remove_contents(XERCES_DOM_node* entry) {
    for (const char* name : {"ObjectData", "Presentation", "References"})
        if (XERCES_DOM_node* node = PAL_ask_subnode(entry, name)) delete_node(node);
}

// What a use has changed in the history.
namespace {
struct Change {
    bool is_any = false;                     // that could be seen
    const XERCES_DOM_node* again = nullptr;  // the entry, if it was there before
};
}  // namespace

// What was used before keeps its place and its pin.
static Change remember(XERCES_DOM_ctx* history, const Use& use) {
    XERCES_DOM_node* entry = HIST_PAL__find_entry(history, use.name, HIST_PAL__describe_use(use.data, use.folder));
    const int pin_state = std::max<int>(PAL_ask_entry_pin_state(entry), UICOM_unpinned);
    const bool was_there = entry;
    if (was_there)
        remove_contents(entry);
    else
        entry = append_entry(history);

    XERCES_DOM_node* data = create_element(history, "ObjectData");
    set_attribute(data, "class", "QDHistory");
    append_child(data, use.data);
    append_child(entry, data);
    HIST_PAL__set_last_access(history, entry);
    for (XERCES_DOM_node* node : {use.references, use.presentation})
        if (node) append_child(entry, node);
    PAL_set_entry_pin_state(entry, pin_state);
    for (const auto& [attribute, value] :
         {std::pair("pathRoot", use.folder), {"transferable", use.transferable}, {"translate", use.translate}}) {
        if (value.empty())
            remove_attribute(entry, attribute);
        else
            set_attribute(entry, attribute, value.c_str());
    }
    return {true, was_there ? entry : nullptr};
}

// An entry that is used again is selected.
static void record(const std::function<Change(XERCES_DOM_ctx* history)>& use) {
    std::string id;
    HIST_PAL__change([&](XERCES_DOM_ctx* history) {
        const Change change = use(history);
        id = ask_attribute(change.again, "id");
        return change.is_any;
    });
    if (!id.empty()) PAL__select_entry(PAL__find_window_by_url(HIST_PAL__ask_file(), false), id);
}

// ---- Opened parts ----
static XERCES_DOM_node* describe_part(XERCES_DOM_ctx* history, const HIST_PAL_item_s& item, const std::string& file) {
    XERCES_DOM_node* data = create_element(history, "ObjectData");
    set_attribute(data, "class", item.is_bookmark ? "Bookmark" : "Inferred");
    XERCES_DOM_node* name = create_element(history, "Filename");
    PAL_set_node_text(history, name, file.c_str());
    append_child(data, name);
    return data;
}

static XERCES_DOM_node* present_part(XERCES_DOM_ctx* history, const HIST_PAL_item_s& item, const std::string& file) {
    XERCES_DOM_node* presentation = create_element(history, "Presentation");
    set_attribute(presentation, "name", item.name);
    XERCES_DOM_node* preview = create_element(history, "PreviewImage");
    append_child(presentation, preview);
    const std::string bitmap = CFI_remove_extension(file) + ".bmp";
    if (CFI_get_file_type(file) == CFI_part && CFI_ask_file_exist(bitmap) == 0) {
        set_attribute(preview, "location", bitmap.c_str());
        return presentation;
    }
    const bool is_managed = RTENV_ask_qdmanager_active() && !item.is_bookmark;
    set_attribute(preview, "type", is_managed ? "QDMgrPart" : "QDPart");
    set_attribute(preview, "location", file.c_str());
    return presentation;
}

void HIST_PAL_append_item(const HIST_PAL_item_s* item) {
    if (!ERROR_check(item && item->file_name && item->name, source, "item != NULL") || is_migrating) return;
    if (!std::exchange(records, true)) return;
    std::string file = item->file_name;
    if (RTENV_ask_qdmanager_active() && !item->is_bookmark && QDMGR_convert_name_to_cli(item->file_name, &file) != 0)
        return;
    record([&](XERCES_DOM_ctx* history) {
        return remember(history, {.name = item->name,
                                  .data = describe_part(history, *item, file),
                                  .presentation = present_part(history, *item, file)});
    });
}

// ---- Used entries ----
// The window is only filled again when the entry moves to another of its groups.
static Change touch(XERCES_DOM_ctx* history, const XERCES_DOM_node* used) {
    XERCES_DOM_node* entry = HIST_PAL__find_original(history, used);
    if (!entry) return {};
    const auto day_of = [&] {
        const auto [year, month, day, hour, minute, second] = HIST_PAL__ask_last_access(entry).value_or(date_s{});
        return date_s{year, month, day};
    };
    const date_s before = day_of();
    HIST_PAL__set_last_access(history, entry);
    return day_of() == before ? Change{} : Change{true, entry};
}

void HIST_PAL_record_entry(const XERCES_DOM_node* entry, const std::string& folder) {
    const std::string class_name = PAL__class_of(entry);
    const XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry);
    const std::string name = ask_attribute(presentation, "name");
    if (class_name.empty() || !ERROR_check(presentation, source, "new_presentation != NULL")) return;
    record([&](XERCES_DOM_ctx* history) {
        if (class_name == "QDHistory") return touch(history, entry);
        const XERCES_DOM_node* references = PAL_ask_entry_references(entry);
        return remember(history, {.name = name,
                                  .data = import_node(history, PAL_ask_entry_object_data(entry)),
                                  .presentation = import_node(history, presentation),
                                  .references = references ? import_node(history, references) : nullptr,
                                  .folder = folder,
                                  .transferable = ask_attribute(entry, "transferable"),
                                  .translate = ask_attribute(entry, "translate")});
    });
}
