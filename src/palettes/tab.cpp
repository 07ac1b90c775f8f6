#include "src/palettes/tab.h"

#include "corebase/error.h"
#include "src/palettes/loading.h"
#include "src/pending/palettes.h"
#include "widgetry/thumbnail.h"

constexpr char source[] = "palettes/tab";

static bool is_available(void* window) { return PAL__is_window_available(static_cast<PAL__window_info_s*>(window)); }
static void create_contents(void* window) { PAL__create_thumbnail_contents(static_cast<PAL__window_info_s*>(window)); }

bool PAL__register_thumbnail_tab(PAL__window_info_s* window, bool is_note) {
    if (!ERROR_check(window && !window->tab_data && !window->is_dialog, source,
                     "window_info && window_info->tab_data == NULL && !window_info->is_dialog"))
        return false;
    window->tab_data = MT_register_thumbnail_list(
        {window->url, window->icon, window->tooltip, window, is_note, is_available, create_contents});
    if (window->tab_data && window->tab_width > 0) MT_thumbnail_set_tab_width(window->tab_data, window->tab_width);
    return window->tab_data;
}

bool PAL__attach_dialog_thumbnail_list(PAL__window_info_s* window) {
    if (!ERROR_check(window->thumbnail_list, source, "window_info->thumbnail_list") ||
        !ERROR_check(window->is_dialog, source, "window_info->is_dialog"))
        return false;
    return PAL__create_thumbnail_contents(window);
}
