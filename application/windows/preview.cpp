// A look at the picked objects by themselves, in a small window.
#include "application/command.h"
#include "application/start.h"
#include "modelstore/solid.h"
#include "qdutilsint/windows/pvt.h"
#include "widgetry/pscm.h"

static PVT_view_info_s* preview = nullptr;

static void* forget_preview(int, void* cancelled, void*) {
    if (cancelled == preview) preview = nullptr;
    return nullptr;
}
static void* close_with_part(int, void* part, void*) {
    if (preview && PART_ask_part_of_object(preview->view_added) == *static_cast<tag_t*>(part))
        PVT_delete_preview(&preview, false);
    return nullptr;
}

static void start() {
    PVT_init_module();
    PVT_register_user_delete_preview_callback(forget_preview, nullptr);
    PART_add_start_delete_part_cb(close_with_part, nullptr);
}
static const SessionStep step{{.name = "preview", .start = start, .stop = [] { PVT_delete_preview(&preview, false); }}};

static std::vector<tag_t> ask_picked() {  // a view shows whole things only
    std::vector<tag_t> objects = SEL_ask_tags_in_list(&SEL_ask_persistent_context()->selected);
    std::erase_if(objects, [](tag_t object) {
        const auto* shown = PART_ask_shown<QDS::DisplayableObject>(object);
        return !shown || shown->GetWhole();
    });
    return objects;
}

static std::string needs_objects() {
    if (DSS_LYT_is_drawing()) return "A drawing has no preview; \"view model\" leaves it.";
    return ask_picked().empty() ? "Pick bodies, curves or components first." : "";
}

static void show_preview() {
    PVT_delete_preview(&preview, false);
    const std::vector<tag_t> objects = ask_picked();
    PVT_view_prefs_s prefs;
    prefs.title = "Preview";
    int error = 0;
    preview = PVT_create_preview(NULL_TAG, "Preview", static_cast<int>(objects.size()), objects.data(), 0, nullptr,
                                 false, true, &prefs, PVT_cancel_delete, true, &error);
}

static const Command command{
    {.name = "Preview Picked",
     .menu = "View",
     .help = "Shows the picked objects by themselves in a small window, until you press Cancel.",
     .obstacle = needs_objects,
     .run = show_preview}};
