// Buttons with a bitmap: one to close something, one to show and hide it. Pressing them activates their item.
#include "src/text_fields/components.h"

MT_TYPE DLOG_BUTTON = 0, DLOG_CLOSE_BUTTON = 0;

namespace {

struct Button : MT_component_s {
    bool ask_flag() override { return false; }
    bool can_be_pressed() override { return true; }
    void press() override {
        const QDUI_value_cb_s value{.kind = MT_LABEL};
        MT_dispatch_component_callback(this, MT_ACTIVATED, &value);
    }
};

struct CloseButton final : Button {
    using Value = void;

    MT_items items() override {
        constexpr int size = 6;
        return {{MT_BUTTON, "", MT_attribute(MT_BITMAP, "cancel_sc"), MT_attribute(MT_WIDTH, size),
                 MT_attribute(MT_BITMAP_SIZE, size), MT_attribute(MT_ROWS_OR_COLUMNS)}};
    }
    void change_label(const char* label) override {
        if (dialog()) mtChangeItemLabel(dialog(), 0, label);
    }
};

struct ToggleButton final : Button {
    using Value = DLOG_button_data_t;
    const Value* data;

    explicit ToggleButton(const Value* data) : data(data) {}
    MT_items items() override {
        constexpr int show_size = 10, hide_size = 8;
        return {{MT_BUTTON, "", MT_attribute(MT_BITMAP, data->shown ? "show_right" : "hide_left"),
                 MT_attribute(MT_BITMAP_SIZE, data->shown ? show_size : hide_size), MT_attribute(MT_HEIGHT),
                 MT_attribute(MT_ATTACH_TO_FORM, MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE)}};
    }
    void change_label(const char* bitmap) override {
        if (dialog()) MT_change_pixmap(dialog(), 0, bitmap);
    }
};

}  // namespace

void DLOG__register_buttons() {
    const MT_component_property_s properties[] = {{DLOG_comp_label, "Label", "General", MT_prop_text},
                                                  MT_no_more_properties};
    DLOG_BUTTON = MT_register_component<ToggleButton>("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA09}", "DLOG_BUTTON", MT_LABEL,
                                                      properties);
    DLOG_CLOSE_BUTTON = MT_register_component<CloseButton>("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA10}",
                                                           "DLOG_CLOSE_BUTTON", MT_LABEL, properties);
}
