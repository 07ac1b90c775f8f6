// The bracket with the windows' module started, and a record of what the callback lists hear.
#pragma once
#include "qdutilsint/windows/mgw.h"
#include "qdutilsint/windows/mgw_display.h"
#include "tests/support/checks.h"
#include "tests/window/window.h"
#include "viewkit/display_state.h"
#include "viewkit/layout.h"
#include "viewkit/view.h"
#include "widgetry/menus/mb.h"

class Windows : public Bracket {
protected:
    Windows() {
        MGW_init_module();
        for (const char* list : {"MGW-TOOLS-PRE", "MGW", "MGW-TOOLS-POST"})
            CALLBACK_add_function(CALLBACK_add_reason((std::string("QDII: ") + list).c_str()), hear,
                                  const_cast<char*>(list));
    }

    int open_window(MGW_close_fn_t on_close = MGW_undisplay_layout_on_close_cb) const {
        const int window = MGW_create_standard(part, false, false, on_close, nullptr);
        EXPECT_TRUE(MGW_display_view_in_window(NULL_TAG, window));
        return window;
    }
    static tag_t view_in(int window) { return LAYOUT_ask_current_work_view(DSS_DVC_ask_layout_for_device(window)); }
    std::vector<tag_t> split_into(std::initializer_list<const char*> names) const {
        std::vector<tag_t> views;
        for (const char* name : names) views.push_back(ES_find_existing_view(part, name));
        DSS_LYT_change_layout(LAYOUT_create_layout(views));
        return views;
    }
    static bool in_state(int state) { return smUIinState(MB_ask_main_menubar(), state); }
    static std::string take_heard() { return std::exchange(heard, {}); }

    // "1:2" for reason 1 and window 2 on the main list; "<" and ">" for the tools before and after it.
    static void* hear(int, void* data, void* list) {
        const auto [reason, window] = *static_cast<MGW_callback_t*>(data);
        const std::string name = static_cast<const char*>(list);
        heard += name == "MGW"           ? std::to_string(reason) + ":" + std::to_string(window)
                 : name.ends_with("PRE") ? "<"
                                         : ">";
        return nullptr;
    }
    static inline std::string heard;
    const tag_t work = DSS_VIEW_ask_work_view();
};
