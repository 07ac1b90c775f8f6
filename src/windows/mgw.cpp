#include "qdutilsint/windows/mgw.h"

#include <unordered_map>

#include "corebase/error.h"
#include "modelstore/context.h"
#include "qdutilsint/windows/mgw_display.h"
#include "src/windows/internal.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/rewind.h"
#include "widgetry/windows/window_title.h"

namespace {
struct CloseCallback {
    MGW_close_fn_t function;
    void* client;
};
struct CloseRequest {
    int device, mode;
    bool heeds_close_button;
};
}  // namespace

static constexpr const char* source = "mgw";
static int main_list = 0, tools_pre_list = 0, tools_post_list = 0, owner_list = 0;
static bool owner_pre_close_taken = false;
static auto& close_callbacks = *new std::unordered_map<int, CloseCallback>;  // by window
static int top_zorder_device = DSS_DVC_UNKNOWN_DEVICE;
static bool allow_work_to_top = true;

void MGW__check_window(int window, const std::string& name) {
    ERROR_check(window != DSS_DVC_UNKNOWN_DEVICE, source, (name + " != DSS_DVC_UNKNOWN_DEVICE").c_str());
    ERROR_check(window != DSS_DVC_get_unused_window(), source, (name + " != DSS_DVC_get_unused_window()").c_str());
}

void MGW_init_module() {
    main_list = CALLBACK_add_reason("QDII: MGW");
    tools_pre_list = CALLBACK_add_reason("QDII: MGW-TOOLS-PRE");
    tools_post_list = CALLBACK_add_reason("QDII: MGW-TOOLS-POST");
    owner_list = CALLBACK_add_reason("QDII: MGW-OWNER-PRE-Close");
    LAYUI_set_focus_handler(MGW_process_focus_change);
    DSS_UNDO_add_window_callbacks(tools_pre_list, tools_post_list);
    MGW__watch_parts();
}

// ---- The callback lists ----
void MGW_init_callback_data(int reason, int window, MGW_callback_t* data) { *data = {reason, window}; }

void MGW_callback(MGW_callback_t* data) {
    if (!ERROR_check(data->reason >= MGW_PRE_CREATE && data->reason < MGW_LAST_REASON, source,
                     "data->reason >= MGW_PRE_CREATE && data->reason < MGW_LAST_REASON"))
        return;
    for (const int list : {tools_pre_list, main_list, tools_post_list}) CALLBACK_call_list(list, data);
}
void MGW__raise(int reason, int window) {
    MGW_callback_t data{reason, window};
    MGW_callback(&data);
}

static bool is_about_closing(const MGW_close_callback_t* data) {
    return ERROR_check(data->reason == MGW_PRE_DESTROY || data->reason == MGW_POST_DESTROY, source,
                       "data->reason == MGW_PRE_DESTROY || data->reason == MGW_POST_DESTROY");
}
void MGW_close_callback(MGW_close_callback_t* data) {
    if (!is_about_closing(data)) return;
    for (const int list : {tools_pre_list, tools_post_list}) CALLBACK_call_list(list, data);
}
void MGW_close_callback_only(MGW_close_callback_t* data) {
    if (is_about_closing(data) && data->reason == MGW_PRE_DESTROY) CALLBACK_call_list(owner_list, data);
}

CALLBACK_registered_fn_s* MGW_add_pre_callback(CALLBACK_fn_t function, void* client) {
    if (!tools_pre_list) throw QDS::Error::Severe(owner_list, "Window close callback reason does not exist");
    if (std::exchange(owner_pre_close_taken, true))
        throw QDS::Error::Severe(owner_list, "Window close callback reason is a restricted callback.");
    return CALLBACK_add_function(owner_list, function, client);
}

// ---- The work view's window on top ----
static void release_top() {
    const int window = std::exchange(top_zorder_device, DSS_DVC_UNKNOWN_DEVICE);
    if (window == DSS_DVC_UNKNOWN_DEVICE) return;
    set_menu_bar_state(held_on_top_state, false);
    if (DSS_DVC_is_window_in_dialog(window)) return;
    MGW__raise(MGW_TOP_RELEASED, window);
    LAYUI_activate_graphics_window(window);
}

static void hold_work_on_top() {
    const tag_t view = DSS_VIEW_ask_work_view();
    if (!view || CONTEXT_ask_root_part() != QDS::Part::Context::GetActiveRootPartTag()) return;
    const int window = DSS_VIEW_ask_window_for_view(view);
    MGW_activate_window(window);
    top_zorder_device = window;
    MGW__raise(MGW_WORK_TO_TOP, window);
}

bool MGW_set_work_to_top_zorder(bool on) {
    const bool was_on = top_zorder_device != DSS_DVC_UNKNOWN_DEVICE;
    if (on == was_on || !allow_work_to_top) return was_on;
    set_menu_bar_state(held_on_top_state, true);
    (on ? hold_work_on_top : release_top)();
    return was_on;
}
void MGW_allow_work_to_top_zorder(bool allow) { allow_work_to_top = allow; }
int MGW_ask_top_zorder() { return top_zorder_device; }
void MGW_set_top_zorder_device(int window) { top_zorder_device = window; }

// ---- Opening ----
void MGW_init_info(MGW_info_t* info) {
    *info = {0, 0, nullptr, nullptr, {}, NULL_TAG, 0, 2, 2, 0, {100, 100, 800, 700}};
}

int MGW_create(MGW_info_t* info, MGW_close_fn_t on_close, void* client) {
    release_top();
    MGW__raise(MGW_PRE_CREATE, 0);
    const int window = LAYUI_create_gfx_window(info);
    MGW__check_window(window, "device_index");
    if (window != DSS_DVC_UNKNOWN_DEVICE) {
        DSS_DVC_set_current_device(window);
        if (on_close) close_callbacks[window] = {on_close, client};
    }
    MGW__raise(MGW_POST_CREATE, window);
    return window;
}

static MGW_info_t make_info(LAYUI_style_e style, const char* title) {
    MGW_info_t info;
    MGW_init_info(&info);
    info.fields_mask = LAYUI_all_fields;
    info.style = style;
    info.title = title;
    return info;
}

int MGW_create_standard(tag_t part, bool floating, bool option, MGW_close_fn_t on_close, void* client) {
    const QDS::UString title = QDS::UITools::Window::BuildTitle(part);
    MGW_info_t info = make_info(floating ? LAYUI_floating_style : LAYUI_docked_style, title.c_str());
    info.option = option;
    info.part = part;
    info.bitmap = UI_APP_ask_part_last_application_bitmap(part);
    return MGW_create(&info, on_close, client);
}

void MGW_init_layout() {
    if (MDI_is_classic_system()) return;
    MGW_info_t info = make_info(LAYUI_spare_style, " ");
    DSS_DVC_release_unused_window(MGW_create(&info, nullptr, nullptr));
}

// ---- Closing ----
static void tell_creator(MGW_close_callback_t& data) {
    const int window = data.device_index;
    const auto entry = close_callbacks.extract(window);  // first, since the callback may close windows itself
    if (!entry) return;
    const CloseCallback callback = entry.mapped();
    QDS::OM::add_follower([window, callback] {  // it comes back with its window, and goes with it
        if (!close_callbacks.extract(window)) close_callbacks[window] = callback;
    });
    callback.function(MGW_PRE_DESTROY, &data, callback.client);
    ERROR_check(data.continue_destroy, source, "mgw_pre_close_data.continue_destroy");
}

static void close_now(const CloseRequest& request) {
    const auto [device, mode, heeds_close_button] = request;
    release_top();
    if (heeds_close_button && !LAYUI_ask_close_button_sensitivity(device)) return;
    MGW_close_callback_t data{{MGW_PRE_DESTROY, device}, true, mode, DSS_DVC_ask_part_for_device(device)};
    MGW_close_callback_only(&data);
    if (!data.continue_destroy) return;
    tell_creator(data);
    MGW_close_callback(&data);
    ERROR_check(data.continue_destroy, source, "mgw_pre_close_data.continue_destroy");
    LAYUI_close_gfx_window(device);
    MGW__raise(MGW_POST_DESTROY, device);
}

static void close_if_rewound(const CloseRequest& request, bool rewound) {
    if (rewound) return close_now(request);
    ERROR_lprintf("Rewind Failed. The window will not be closed.\n");
}

static void request_close(const CloseRequest& request, bool rewind) {
    MGW__check_window(request.device, "device");
    MACRO_record_mgw_handler(request.device, MGW_PRE_DESTROY, request.mode);
    if (!rewind) return close_now(request);
    const int answer = QDUI_rewind([request](int status) { close_if_rewound(request, status == QDUI_rewound); });
    if (answer != QDUI_rewind_later) close_if_rewound(request, answer == QDUI_rewind_done);
}

void MGW_close(int device, int mode, bool rewind) { request_close({device, mode, false}, rewind); }
void MGW_close_via_macro(int device, int mode) { request_close({device, mode, true}, true); }

void MGW_undisplay_layout_on_close_cb(int, void* close_data, void*) {
    MGW_undisplay_layout_in_window(static_cast<MGW_close_callback_t*>(close_data)->device_index);
}
