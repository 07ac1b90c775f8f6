/*
 * Keeps a registry of gadgets by identifier, each with a flag for whether it runs. The flag
 * follows what Activate answers, and lookups hand out a gadget only while it is set. The dialog
 * edits a copy of the flags and then applies it through the same activation and deactivation
 * paths.
 */
#include "widgetry/windows/gadget.h"

#include <map>

#include "corebase/l10n.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_dialog.h"

namespace {
struct Entry {
    MT_gadget* gadget;
    bool active = false;
};
}  // namespace
static std::map<std::string, Entry>& gadgets() {
    // Made on first use and never destroyed, so gadgets can register while statics are being set
    // up and unregister while they are torn down.
    static auto& gadgets = *new std::map<std::string, Entry>;
    return gadgets;
}

void MT_register_gadget(const std::string& id, MT_gadget* gadget) { gadgets()[id] = {gadget}; }
void MT_unregister_gadget(const std::string& id) { gadgets().erase(id); }
bool MT_is_gadget_registered(const std::string& id) { return gadgets().contains(id); }
bool MT_is_gadget_active(const std::string& id) { return MT_is_gadget_registered(id) && gadgets().at(id).active; }
MT_gadget* MT_find_gadget_by_id(const std::string& id) {
    return MT_is_gadget_active(id) ? gadgets().at(id).gadget : nullptr;
}

bool MT_activate_gadget_silently(const std::string& id, bool silently) {
    if (!MT_is_gadget_registered(id)) return false;
    Entry& entry = gadgets().at(id);
    if (!entry.active) entry.active = entry.gadget->Activate(silently);
    return entry.active;
}

static void deactivate(const std::string& id) {
    if (MT_gadget* gadget = MT_find_gadget_by_id(id)) {
        // The flag is cleared first, so a gadget that asks about itself during Deactivate already
        // counts as inactive.
        gadgets().at(id).active = false;
        gadget->Deactivate();
    }
}

void MT_create_gadget_customize_dialog(bool changeable) {
    std::map<std::string, bool> wanted;
    MT_items items;
    for (const auto& [id, entry] : gadgets()) {
        // The toggles write through these addresses. They stay valid because a map doesn't move
        // its elements as it grows.
        wanted[id] = entry.active;
        items.emplace_back(MT_TOGGLE, id, &wanted[id], MT_attribute(MT_SENSITIVE, changeable));
    }
    if (items.empty()) items.emplace_back(MT_LABEL, nat110("No gadgets are installed."));
    if (mtDialogExtended("", nat110("Gadgets"), items) != MT_OK) return;
    // Unchanged toggles have no effect: an active gadget isn't started again, and an inactive one
    // isn't found by deactivate.
    for (const auto& [id, on] : wanted) {
        if (!on)
            deactivate(id);
        else if (!MT_activate_gadget_silently(id, false))
            mtErrorDialog(nat110("Gadgets"),
                          {QDS::UString::format(nat110("%s could not be started."), id).to_locale()});
    }
}
