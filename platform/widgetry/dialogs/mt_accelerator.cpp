#include "widgetry/dialogs/mt_accelerator.h"

#include "widgetry/dialogs/mt_dialog.h"

namespace {
struct Accelerator {
    std::weak_ptr<DLG_cb_data_s> dialog;
    MT_key_s key;
    std::function<void()> action;
};
}  // namespace
static auto& accelerators = *new std::vector<Accelerator>;

void MT_add_dialog_accelerator(DLG_cb_data_s* dialog, MT_key_s key, std::function<void()> action) {
    std::erase_if(accelerators, [](const Accelerator& one) { return one.dialog.expired(); });
    accelerators.push_back({dialog->weak_from_this(), key, std::move(action)});
}

bool MT_press_accelerator(MT_key_s key) {
    for (const auto& dialog : MT_dialogs_in_reach())
        for (const Accelerator& one : std::vector(accelerators)) {
            if (one.key != key || one.dialog.lock() != dialog) continue;
            one.action();
            return true;
        }
    return false;
}
