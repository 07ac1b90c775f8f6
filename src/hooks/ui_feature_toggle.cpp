/*
 * Makes menu items and ribbon parts follow the states of feature toggles.
 * UI_FEATURE_TOGGLE_init_module() applies the present state of the listed toggles and registers
 * one listener, which calls the same apply() on later changes. apply() passes a toggle to the menu
 * side, the ribbon side or both, depending on which lists name it.
 */
#include "qdutilsint/hooks/ui_feature_toggle.h"

#include <utility>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "togglebase/toggles.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/ribbon.h"

namespace {

using QDS::UString;
using namespace QDS::Toggles;

std::vector<UString> ask_other_states(const UString& toggle, const UString& state) {
    const ToggleInfo* info = ToggleInfo::Lookup(toggle);
    // A toggle that Lookup() doesn't know has no other states, so nothing is switched off on its
    // account.
    std::vector<UString> others = info ? info->valid_states : std::vector<UString>();
    std::erase(others, state);
    return others;
}

// Entering a state of the menu bar switches its items off, so the one that holds is left.
void apply_to_menus(const UString& toggle, const UString& state) {
    const auto find = [&](const UString& of) { return STATE_get_state_id(ToggleUI::GetKey(toggle, of).to_locale()); };
    // An id of 0 is passed over as no state of the menu bar. With valid states A, B and C and B
    // holding, the one for B is left and those for A and C are entered.
    if (const int id = find(state)) smUIexitState(MB_ask_main_menubar(), id);
    for (const UString& other : ask_other_states(toggle, state))
        if (const int id = find(other)) smUIenterState(MB_ask_main_menubar(), id);
}

void set_available(const std::string& file, bool available) {
    const int type = CFI_get_file_type(file);
    if (type != CFI_ribbon_tab && type != CFI_ribbon_group && type != CFI_ribbon_gallery)
        return ERROR_assertion_failed("ui_feature_toggle", __LINE__,
                                      "Ribbon related file \"%s\" is not supported with feature toggle system.",
                                      file.c_str());
    static std::map<std::string, int> tickets;
    // The ticket is obtained once per file and kept, so later requests for the file go through the
    // same one.
    if (!tickets.contains(file)) tickets[file] = MT_toolbar_button_states_obtain_ticket(file);
    MT_toolbar_button_states_request_availability(tickets[file], available);
}

void apply_to_ribbons(const UString& toggle, const UString& state) {
    const auto set = [&](const UString& of, bool available) {
        for (const UString& file : ToggleRibbonList().GetToggleControlledUIItems(ToggleUI::GetKey(toggle, of)))
            set_available(file.to_locale(), available);
    };
    set(state, true);
    // Runs after the state that holds, so a file listed under two states gets the request to be
    // unavailable last.
    for (const UString& other : ask_other_states(toggle, state)) set(other, false);
}

void apply(const UString& toggle, UString state) {
    if (state.empty()) state = ToggleConfigurationManager::GetInstance().GetToggleState(toggle);
    if (ToggleMenuList().GetAllUIControlToggles().contains(toggle)) apply_to_menus(toggle, state);
    if (ToggleRibbonList().GetAllUIControlToggles().contains(toggle)) apply_to_ribbons(toggle, state);
}

struct ToggleChangeListener final : IToggleConfigChangeListener {
    void OnToggleChanged(const UString& toggle, bool deferred, const UString&, const UString& state) override {
        if (!deferred) ::apply(toggle, state);
    }
} listener;

}  // namespace

void UI_FEATURE_TOGGLE_init_module() {
    constexpr int toggles_button = 1081;
    auto& manager = ToggleConfigurationManager::GetInstance();
    if (!manager.hasTogglesToDisplay()) MB_main_set_availability(toggles_button, false);

    static bool initialized = false;
    // The button above is looked at on each call, but toggles are applied and listeners registered
    // only on the first.
    if (std::exchange(initialized, true)) return;
    std::set<UString> toggles = ToggleMenuList().GetAllUIControlToggles();
    toggles.merge(std::set(ToggleRibbonList().GetAllUIControlToggles()));
    for (const UString& toggle : toggles) {
        // Fixed and unknown toggles get no listener but are still applied once. The empty state
        // makes apply() look up the present one.
        if (const ToggleInfo* info = ToggleInfo::Lookup(toggle); info && !info->fixed)
            manager.RegisterListener(info->name, &listener);
        ::apply(toggle, "");
    }
}
