/*
 * Registers a dialog component that holds a copy of a picture and shows a label describing it.
 * Setting its value replaces the image and rewrites that label.
 */
#include "widgetry/dialogs/mt_picture.h"

#include <cstring>

#include "widgetry/dialogs/mt_component_type.h"

using QDS::Pixelio::Image;

namespace {
struct Picture final : MT_component_s {
    using Value = void;
    Image image;

    std::string caption() const {
        if (image.pixels.empty()) return "(no picture)";
        return "(a picture of " + std::to_string(image.width) + " by " + std::to_string(image.height) + " pixels)";
    }
    MT_items items() override { return {{MT_LABEL, caption()}}; }
    void set_value(const MT_data_t& from) override {
        const auto& [width, height, pixels] = *static_cast<const MT_picture_s*>(MT_ask_address(from));
        // Null pixels or a size that is_size refuses leave an empty image.
        image = pixels && QDS::Pixelio::is_size(width, height) ? Image(width, height) : Image();
        // The length comes from the new image, so the caller's buffer must hold width times height
        // pixels.
        if (image.width) std::memcpy(image.pixels.data(), pixels, image.pixels.size() * sizeof(QDS::Pixelio::Pixel));
        mtChangeItemLabel(dialog(), 0, caption());
    }
};
const MT_TYPE picture = MT_register_component<Picture>(MT_picture_class, "Picture", MT_IMAGE);
}  // namespace

const Image& MT_ask_picture(DLG_cb_data_s* dialog, int item) {
    return dynamic_cast<const Picture&>(*MT_ask_component(dialog, item)).image;
}
