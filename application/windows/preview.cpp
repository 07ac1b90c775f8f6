// A look at the picked objects by themselves: in a small window, or among the views of this one.
#include "application/command.h"
#include "application/start.h"
#include "modelstore/solid.h"
#include "qdutilsint/windows/pvt.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

// Shows the picked objects by themselves, in a window of their own or as an inset in the current
// layout. Both commands build it with preview_picked, which first closes the window preview that
// this pointer holds. That window outlives its command, so the start step registers callbacks that
// close or forget it when it is cancelled, when its part is deleted or when undo has removed its
// view. The inset is owned by the function that runs its dialog and is not stored here.
static PVT_view_info_s* preview = nullptr;

// Clears the pointer without deleting, since the preview is on its way out already. The comparison
// keeps the window preview when another one, such as the inset, is deleted.
static void* forget_preview(int, void* cancelled, void*) {
    if (cancelled == preview) preview = nullptr;
    return nullptr;
}
// Registered for the start of the deletion, while the view can still be asked for its part. The
// part comes as a pointer to its tag.
static void* close_with_part(int, void* part, void*) {
    if (preview && PART_ask_part_of_object(preview->view_added) == *static_cast<tag_t*>(part))
        PVT_delete_preview(&preview, false);
    return nullptr;
}
static void close_if_undone() {  // undo takes the view away with the change that it followed
    if (preview && !TAG_ask_pointer_of_tag(preview->view_added)) PVT_delete_preview(&preview, false);
}

static void start() {
    EVT_add_event_cb(close_if_undone);
    PVT_init_module();
    PVT_register_user_delete_preview_callback(forget_preview, nullptr);
    PART_add_start_delete_part_cb(close_with_part, nullptr);
}
static const SessionStep step{{.name = "preview", .start = start, .stop = [] { PVT_delete_preview(&preview, false); }}};

// Drops picks that are a piece of something larger, and those that can't be displayed. If just
// such pieces were picked, the list is empty and needs_objects asks for other picks.
static std::vector<tag_t> ask_picked() {  // a view shows whole things only
    std::vector<tag_t> objects = SEL_ask_tags_in_list(&SEL_ask_persistent_context()->selected);
    std::erase_if(objects, [](tag_t object) {
        const auto* shown = PART_ask_shown<QDS::DisplayableObject>(object);
        return !shown || shown->GetWhole();
    });
    return objects;
}

// An empty text means that the command may run. It asks the same filtered list that the preview is
// made from, so the two agree on what counts as picked.
static std::string needs_objects() {
    if (DSS_LYT_is_drawing()) return "A drawing has no preview; \"view model\" leaves it.";
    return ask_picked().empty() ? "Pick bodies, curves or components first." : "";
}

// The old window preview goes first, also when an inset is wanted. The caller owns the result and
// has to delete it or store it in the pointer above.
static PVT_view_info_s* preview_picked(bool own_window, PVT_view_prefs_s& prefs) {
    PVT_delete_preview(&preview, false);
    const std::vector<tag_t> objects = ask_picked();
    int error = 0;
    return PVT_create_preview(NULL_TAG, "Preview", static_cast<int>(objects.size()), objects.data(), 0, nullptr, false,
                              own_window, &prefs, PVT_cancel_delete, true, &error);
}

static void show_in_window() {
    PVT_view_prefs_s prefs;
    prefs.title = "Preview";
    preview = preview_picked(true, prefs);
}

// The layout is saved with its part, so this preview doesn't outlast its dialog.
static void show_in_layout() {
    PVT_view_prefs_s prefs;
    // PVT_delete_preview wants the address of a pointer, so the deleter passes that of its own
    // copy.
    const auto remove = [](PVT_view_info_s* info) { PVT_delete_preview(&info, false); };
    // Owning the inset here removes it however the dialog ends, also by an exception. The settings
    // are declared before it and so outlive it.
    const std::unique_ptr<PVT_view_info_s, decltype(remove)> inset(preview_picked(false, prefs));
    bool shown = true;
    // The settings are saved before the view is hidden, and showing it again passes the same ones,
    // so that it returns as the user left it.
    const auto show_or_hide = [&](auto*, auto*) {
        if (shown) return PVT_unhide_preview_view(inset.get(), &prefs);
        PVT_save_prefs(inset.get(), &prefs);
        PVT_hide_preview_view(inset.get());
    };
    mtDialogExtended("", "Preview in Layout", {{MT_TOGGLE, "Show Preview", &shown, MT_on(MT_CHANGED, show_or_hide)}});
}

static const Command commands[] = {
    Command{{.name = "Preview Picked",
             .menu = "View",
             .help = "Shows the picked objects by themselves in a small window, until you press Cancel.",
             .obstacle = needs_objects,
             .run = show_in_window}},
    Command{{.name = "Preview in Layout",
             .menu = "View",
             .help = "Shows them in a corner of this window, or in place of one of its views.",
             .obstacle = needs_objects,
             .run = show_in_layout}}};
