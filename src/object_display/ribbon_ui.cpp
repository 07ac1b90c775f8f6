// Shows and hides the ribbon's tab as the selection changes.
#include "corebase/sys.h"
#include "modelstore/context.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "qdutilsint/services/feature_toggles.h"
#include "src/object_display/object_modify.h"
#include "src/object_display/ribbon_tool.h"
#include "toolshelf/ap.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_subscriber.h"
#include "widgetry/session/interlocks.h"

namespace QDS::DisplayUI {
namespace {

// Loading walks the whole selection, so a folded ribbon must not do it at each pick.
bool is_tab_wanted() {
    // Four conditions must all hold. They are tested from left to right, so a folded ribbon
    // answers at once and the rest isn't asked.
    static constexpr int state_without_tab = 272;
    return UITools::RibbonUI::IsUnfolded() && SEL_PSCM_pers_is_active() &&
           AP_ask_application_name() != "APP_AUTOMATION_DESIGNER" && !smUI_is_in(state_without_tab);
}

// Whether Edit Object Display would let the user pick each of them.
bool are_selectable(const SEL_list_s& objects) {
    using namespace SEL::DialogFilterManager;
    QDUI_selection_s selection;
    if (IsFilterReplaceAllowed(BUI_object_display_dialog)) {
        ReplaceSelFilterListFromOtherApps(BUI_object_display_dialog, &selection.filter);
    } else {
        SEL::FilterList faces;
        BUI__InitializeSelection(CONTEXT_ask_root_part(), selection.filter, faces);
        AppendSelFilterListFromOtherApps(BUI_object_display_dialog, &selection.filter);
    }
    // Each object is copied, as ObjectDisplayFilter takes a pointer it could write through. One
    // refused object refuses the whole selection; an empty list passes, so Load tests for that
    // itself.
    return std::ranges::all_of(objects, [&](SEL_selected_object_s object) {
        return selection.filter.admits(object) && ObjectModify::ObjectDisplayFilter(&object, &selection);
    });
}

class ObjectDisplayUI final : public SEL::ISubscriber {
public:
    void OnSelectionChange(bool reset, const std::set<tag_t>& left, const std::set<tag_t>& entered) override {
        if (reset) m_tool.ClearSelection();
        // This runs before the tab is known to be wanted, so that the tool's set of objects keeps
        // up with the selection while the ribbon is folded. Mind the order: what left comes first
        // here, but what was added comes first there.
        m_tool.UpdateObjectList(entered, left, reset);
        if (!is_tab_wanted()) {
            m_tool.SetHighlighted(false);  // the highlights are now those of whoever has the selection
            return m_tool.SetAvailability(false);
        }
        const bool loaded = m_tool.CanEditSelection() && Load();
        // A selection that can't be loaded must not leave an earlier one behind for the controls
        // to change.
        if (!loaded) m_tool.ClearSelection();
        m_tool.SetAvailability(loaded);
    }

private:
    bool Load() {
        m_tool.CreateTools();
        SEL_list_s objects;
        for (const SEL_selected_object_s* object = nullptr; (object = PSCM_find_next_in_list(-1, object));)
            objects.push_back(*object);
        if (are_selectable(objects)) return !objects.empty() && m_tool.LoadSelection(&objects);
        m_tool.SetHighlighted(false);
        return false;
    }

    SEL::Subscriber m_subscriber{"ObjectDisplayUI", this};
    // Folding changes no selection, so without this the tab would stay as it was until the next
    // pick.
    const Connection m_folding = UITools::RibbonUI::FoldedOrUnfolded().connect([this] { m_subscriber.TellAfresh(); });
    ObjectDisplayRibbonTool m_tool;
};

ObjectDisplayUI* instance = nullptr;

}  // namespace
}  // namespace QDS::DisplayUI

void DISPLAY_UI_register_object_display_ui() {
    using namespace QDS::DisplayUI;
    if (instance || !QDS::Toggles::CREditObjectFeatureToggle_ContextRibbonEditObject::IsEnabled()) return;
    instance = new ObjectDisplayUI;
    // The pointer is null before the destructor runs, so nobody finds a half-destroyed instance
    // through it.
    SYS_register_termination_fn([] { delete std::exchange(instance, nullptr); });
}
