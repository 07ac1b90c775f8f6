// "Reuse Library": the library's templates as a palette. Those that are dropped on the model are placed there.
#include <memory>

#include "application/command.h"
#include "application/palettes/entry_file.h"
#include "application/part_library/library.h"
#include "application/start.h"
#include "corebase/sm.h"
#include "modelstore/context.h"
#include "modelstore/part_names.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "qdutilsint/palettes/palette_menu.h"
#include "qdutilsint/palettes/palette_module.h"
#include "qdutilsint/templates/placement.h"
#include "qdutilsint/templates/reuse.h"
#include "reusekit/kru.h"
#include "spacework/csystem.h"
#include "widgetry/selection/sel_filter.h"

constexpr char module_id[] = "reuse_library", page[] = "templates", class_name[] = "Template";

// ---- The palette ----
static int list_templates(XERCES_DOM_ctx* palette, const char*, const char*) {
    using namespace pvtbl_qdxml;
    PAL_create_empty_palette(palette, "Reuse Library", module_id, nullptr, "All");
    int number = 0;
    for (const std::string& file : KRU_ask_templates()) {
        const std::string id = "id" + std::to_string(number++);
        XERCES_DOM_node* entry = PAL_create_entry_node(palette, id.c_str(), PART_get_stripped_leaf(file).c_str(),
                                                       nullptr, nullptr, nullptr, file.c_str(), "QDPart");
        XERCES_DOM_node* data = create_element(palette, "ObjectData");
        set_attribute(data, "class", class_name);
        set_entry_file(palette, data, file);
        append_child(entry, data);
        append_child(ask_root(palette), entry);
    }
    return 0;
}

// ---- Its entries ----
// Dropped on a coordinate system, it stands as that does. One that is only opened has no target part.
static bool use_template(XERCES_DOM_node* data, tag_t target, double* point, tag_t part) {
    KRUNAV_drag_data_s record;
    record.file = record.library_entry = ask_entry_file(data);
    QDS::Math::Point3 place;
    CONTEXT_adjust_point(CONTEXT_displayed_space, {point[0], point[1], point[2]}, CONTEXT_work_space, place);
    const tag_t csys = PART_ask_shown<QDS::CSYSTEM>(target) ? target : NULL_TAG;
    return KHC_TE_drop_cb(&record, csys, std::array{place.x, place.y, place.z}.data(), part, true) != NULL_TAG;
}

static bool open(XERCES_DOM_node* entry) {
    return KHC_TE__open_template(ask_entry_file(PAL_ask_entry_object_data(entry)).c_str(), false) != NULL_TAG;
}

static void free_menu(TL_menu_entry_s* menu) {
    for (const TL_menu_entry_s* entry = menu; entry && entry->kind != TL_menu_end; ++entry)
        for (const char* text : {entry->label, entry->bitmap, entry->second_text}) SM_free(const_cast<char*>(text));
    SM_free(menu);
}

// What only the navigator of a larger library can do is switched off. "Open" is what applying an entry does.
static bool add_commands(unsigned, void* menu, XERCES_DOM_node*) {
    static constexpr int ours[] = {KHC_TE_new_design_command, KHC_TE_add_command, KHC_TE_place_command};
    const std::unique_ptr<TL_menu_entry_s, void (*)(TL_menu_entry_s*)> entries(KHC_TE_ask_popup_menu(nullptr, nullptr),
                                                                               free_menu);
    for (const TL_menu_entry_s* entry = entries.get(); entry && entry->kind == TL_menu_command; ++entry)
        if (entry->command != KHC_TE_open_command)
            PAL_insert_menu_item(
                static_cast<UICOM_thumbnail_popup_menu_s*>(menu),
                PAL_create_menu_item(std::to_string(entry->command).c_str(), entry->label, entry->bitmap,
                                     UICOM_menu_command,
                                     std::ranges::count(ours, entry->command) ? 0 : UICOM_menu_insensitive),
                -1);
    return true;
}
static bool run_command(const char* command, XERCES_DOM_node* entry, const char*) {
    KHC_TE_popup_menu_cmd(std::atoi(command), nullptr, ask_entry_file(PAL_ask_entry_object_data(entry)).c_str());
    return true;
}

static int fall_anywhere(XERCES_DOM_node*, SEL_filter_s*, void*) { return 1; }

static void refresh() {
    const std::string address = std::string("QD/") + module_id + ":" + page;
    for (const TNL_tab_s& tab : MT_ask_thumbnail_tabs())
        if (tab.url == address) return static_cast<void>(PAL_create_dynamic_window(module_id, page));
}

static void start() {
    when_part_library_is_opened().add(refresh);
    PAL_entry_class_data_s entries;
    PAL_init_entry_class_data(&entries, class_name, use_template);
    entries.display_name = "Template";
    entries.apply_label = "Open";
    entries.apply = open;
    entries.popup_menu = add_commands;
    entries.popup_command = run_command;
    entries.drop_filter = fall_anywhere;
    PAL_register_entry_class(&entries);
    PAL_window_data_s data;
    PAL_init_dynamic_module_data(&data, module_id);
    data.presentation_name = "Reuse Library";
    PAL_register_dynamic_palette_module(&data, PAL_DI_ALWAYS, list_templates);
}
static const SessionStep step{{.name = "reuse library", .start = start}};

static const Command command{{.name = "Reuse Library",
                              .menu = "Assemblies",
                              .help = "Lists the library's templates. Drag one onto the model to place it, or open it.",
                              .obstacle =
                                  [] {
                                      return KRU_ask_library().empty()
                                                 ? "Start with --library FOLDER, or choose Sample Part Library first."
                                                 : "";
                                  },
                              .run = [] { PAL_activate_window(PAL_create_dynamic_window(module_id, page)); }}};
