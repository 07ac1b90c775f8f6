// Buttons with a bitmap: one to close something, one to show and hide it. Pressing them activates their item.
#include "src/dlog_comp/components.h"

MT_TYPE DLOG_BUTTON = 0, DLOG_CLOSE_BUTTON = 0;

namespace {
struct DLOG__button_ui_data_t {
    const DLOG_button_data_t* data;
};
}  // namespace
using ui_data_t = DLOG__button_ui_data_t;

static void make_close_button(ui_data_t*, MT_item_s* items) {
    items[0] = {
        MT_BUTTON,      "", MT_attribute(MT_BITMAP, "cancel_sc"), MT_attribute(MT_WIDTH, 6), MT_attribute(17, 6),
        MT_attribute(6)};
}
static void make_toggle_button(ui_data_t* ui, MT_item_s* items) {
    const bool shown = ui->data->shown;
    items[0] = {MT_BUTTON,
                "",
                MT_attribute(MT_BITMAP, shown ? "show_right" : "hide_left"),
                MT_attribute(17, shown ? 10 : 8),
                MT_attribute(20),
                MT_attribute(9, 1, 4, 2)};
}

static int press(ui_data_t* ui) {
    const QDUI_value_cb_s value{.kind = 5};
    return MT_dispatch_component_callback(ui, MT_ACTIVATED, &value);
}

static void change_label(ui_data_t* ui, const char* label) {
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui)) mtChangeItemLabel(part, 0, label);
}
static void change_bitmap(ui_data_t* ui, const char* bitmap) {
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui)) MT_change_pixmap(part, 0, bitmap);
}

void DLOG__register_buttons() {
    static const MT_component_property_s properties[] = {{DLOG_comp_label, "Label", "General", 1, 0, nullptr},
                                                         {-1, nullptr, nullptr, 0, 0, nullptr}};
    const auto functions = [](auto make_items, auto change) {
        return std::vector<MT_component_function_t>{
            {MT_fn_create, +[](const DLOG_button_data_t* data) { return new ui_data_t{data}; }},
            {MT_fn_destroy, +[](ui_data_t* ui) { delete ui; }},
            {MT_fn_count, +[](ui_data_t*) { return 1; }},
            {MT_fn_items, make_items},
            {MT_fn_label, change},
            {MT_fn_pressed, press},
            {MT_fn_is_button, +[](ui_data_t*) { return true; }},
            {4, +[](ui_data_t*, char* flag) { *flag = 0; }},
            {0, nullptr}};
    };
    DLOG_BUTTON = MT_register_component("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA09}", "DLOG_BUTTON", MT_LABEL,
                                        functions(make_toggle_button, change_bitmap).data(), properties);
    DLOG_CLOSE_BUTTON = MT_register_component("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA10}", "DLOG_CLOSE_BUTTON", MT_LABEL,
                                              functions(make_close_button, change_label).data(), properties);
}
