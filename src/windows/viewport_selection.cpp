// Which viewport a display goes to, and the dialog in which the user points at one.
#include "corebase/error.h"
#include "modelstore/context.h"
#include "qdutilsint/windows/viewports.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/sel_views.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/gwif.h"

namespace QDS::CaeUtils {

// Not owned: the object is never deleted here, so it must live until another one, or null, is set.
static IViewportSettings* settings = nullptr;
IViewportSettings* ViewportUtils::GetViewportSettings() { return settings; }
void ViewportUtils::SetViewportSettings(IViewportSettings* given) { settings = given; }

// Asked for anew at each use, as it depends on the current root part. It can be null, which the
// callers test.
static IViewManager* ask_manager() { return ViewManagerUtils::GetViewManager(Part::Context::GetCoreRootPart()); }

// Applies the user's rule for choosing a viewport. The argument is the settings method used for
// specified viewports, the only point in which the current and the next viewport differ.
// NoViewport means that nothing could be chosen.
static int ask_viewport(int (IViewportSettings::*ask_specified)(int layout_kind)) {
    const IViewManager* manager = ask_manager();
    if (!manager || !settings) return NoViewport;
    // A single viewport leaves no choice, so the dialog is not opened even if the user wants to
    // select each time.
    if (manager->GetViewportCount() == 1) return 0;
    const int mode = settings->GetOption();
    // Waits for the user; a cancelled dialog leaves the display without a viewport.
    if (int chosen; mode == SelectedEachTime)
        return ViewportUtils::CreateViewportSelectionDialog(&chosen) == MT_OK ? chosen : NoViewport;
    // Without a work view this mode drops through to the last line and yields NoViewport.
    if (const tag_t view = DSS_VIEW_ask_work_view(); mode == WorkViewport && view)
        return manager->GetViewportOfView(view);
    return mode == SpecifiedViewports ? (settings->*ask_specified)(manager->GetLayoutKind()) : NoViewport;
}
int ViewportUtils::GetCurrentDisplayViewportIndex() { return ask_viewport(&IViewportSettings::GetCurrentViewport); }
int ViewportUtils::GetNextDisplayViewportIndex() { return ask_viewport(&IViewportSettings::GetNextViewport); }

// ---- The dialog ----
static constexpr const char* source = "CaeUtils_ViewportUtils_ViewportSelectionDialog";

// An address is either a plain viewport index or a sub-viewport encoded together with its
// viewport; both come out as the plain index.
static int top_level_of(int address) {
    return IViewManager::IsSubviewportAddress(address) ? IViewManager::DecodeSubviewportMessageAddress(address).viewport
                                                       : address;
}

// A sub-viewport lights up with all its fellows.
static void light(int address, bool on) {
    const IViewManager* manager = ask_manager();
    if (!manager || address == NoViewport) return;
    const auto light_one = [&](int one) {
        for (const tag_t view : manager->GetViews(one))
            DSS_VPORT_light_border(DSS_VIEW_ask_active_vseq_of_tag(view), on);
    };
    if (!IViewManager::IsSubviewportAddress(address)) return light_one(address);
    const int viewport = top_level_of(address);
    // For sub-viewport 1 of a viewport that has three, the addresses of 0, 1 and 2 are all lit.
    for (int i = 0; i < manager->GetSubviewportCount(viewport); ++i)
        light_one(IViewManager::EncodeSubviewportMessageAddress(viewport, i));
}

static int ask_address_under_pointer(const QDUI_selection_s& selection) {
    const IViewManager* manager = ask_manager();
    const int viewport = manager ? manager->GetViewportOfSelection(selection) : NoViewport;
    // A viewport that is not divided is its own address. In a divided one the pointer has to be
    // over a sub-viewport, otherwise the answer is NoViewport.
    if (viewport == NoViewport || !manager->GetSubviewportCount(viewport)) return viewport;
    const int index = manager->GetSubviewportOfSelection(viewport, selection);
    return index == NoViewport ? NoViewport : IViewManager::EncodeSubviewportMessageAddress(viewport, index);
}

namespace {

// Lets the user point at a viewport. Motions light the one under the pointer, and a click stores
// its index and ends the event loop that run waits in. The private view context is suspended for
// as long as the object lives and then put back as it was found.
class SelectionDialog {
public:
    SelectionDialog() { SEL::PrivateViewContext::Suspend(true); }
    SelectionDialog(const SelectionDialog&) = delete;
    ~SelectionDialog() { SEL::PrivateViewContext::Suspend(m_was_suspended); }

    int run(int* viewport) {
        std::optional<QDUI_special> special;
        // Entered only if the caller has not done so already, and held until run returns.
        if (!qdUIisInSpecial()) special.emplace();
        GIT_init_context(&m_selection, this);
        GIT_set_gesture_mask(&m_selection, GIT_GCB_SINGLE_POSITION | GIT_GCB_PRE_POSITION_NOTIFY);
        // No objects can be picked, only positions on the screen.
        SEL_disable_all_types(&m_selection.filter);
        m_selection.callback = [this](DLG_cb_data_s* dialog, auto*) { on_gesture(dialog); };
        const MT_items items{
            {MT_SELECTION, "", &m_selection},
            {MT_FOCUS_CB, [this](DLG_cb_data_s* dialog,
                                 QDUI_value_cb_s* value) { show_panel(dialog, value->reason == MT_FOCUS_GAINED); }},
            {MT_START_CB,
             [](DLG_cb_data_s* dialog, auto*) { dialog->buttons[MT_OK_BUTTON] = false; }},  // only a pick says yes
            {MT_DESTROY_CB, [this](auto*, auto*) { highlight(NoViewport); }}};
        // Returns when on_gesture or the Cancel button ends the event loop. After a cancel
        // m_chosen is still NoViewport, since only a click that ends with MT_OK sets it.
        const int response = mtDialogExtended("Select Viewport", "", items);
        *viewport = m_chosen;
        return response;
    }

private:
    void highlight(int address) {
        // The old border must go off before the new one goes on: between two sub-viewports of one
        // viewport both calls touch the same borders, and the other order would leave them dark.
        // NoViewport on either side is ignored by light.
        light(std::exchange(m_highlighted, address), false);
        light(address, true);
    }

    void on_gesture(DLG_cb_data_s* dialog) {
        const int code = m_selection.gesture.code;
        const tag_t view = DISPLAY_ask_tag_of_active_vseq(m_selection.gesture.vseq);
        // Graphics windows that are part of a dialog are no targets.
        if (DSS_DVC_is_window_in_dialog(DSS_VIEW_ask_window_for_view(view))) return;
        const bool is_motion = code == SEL_MOTION || code == SEL_OVER_OBJECT || code == SEL_OVER_SELECTED;
        if (view && (is_motion || code == SEL_POSITION)) {  // a click may come without a motion before it
            const int address = ask_address_under_pointer(m_selection);
            if (address == NoViewport && code == SEL_POSITION) return;  // it is beside them all
            // A motion beside the viewports keeps the last one lit, and nothing is redrawn while
            // the pointer stays in one address.
            if (address != NoViewport && address != m_highlighted) highlight(address);
        }
        // A click that has no view takes the viewport that was lit last, if there is one.
        if (code != SEL_POSITION || m_highlighted == NoViewport) return;
        // Callers deal in whole viewports, so a click in a sub-viewport counts for the one around
        // it.
        m_chosen = top_level_of(m_highlighted);
        mtEndEventLoop(dialog, MT_OK);
    }

    // The panel follows the focus of the selection item: created when it is gained, unless it is
    // there already, and deleted when it is lost.
    void show_panel(DLG_cb_data_s* dialog, bool shown) {
        if (!shown && m_panel) MT_gwif_delete(std::exchange(m_panel, nullptr));
        if (!shown || m_panel) return;
        constexpr int panel_id = 147003;
        // Pointing is the only way to select here, so a toggle switched off is put straight back
        // on.
        const auto stay_on = [this](DLG_cb_data_s* panel, QDUI_value_cb_s* value) {
            m_by_cursor = true;
            mtSetItemValue(panel, value->item, &m_by_cursor);
        };
        // Captures the main dialog, not the panel, so the button ends the whole selection.
        const auto cancel = [dialog](auto*, auto*) { mtEndEventLoop(dialog, MT_CANCEL); };
        const MT_items items{
            {MT_TOGGLE, "Select Viewport by Cursor", &m_by_cursor, MT_on(MT_CHANGED, stay_on),
             MT_attribute(MT_BITMAP, "view_select"),
             MT_attribute(MT_IDENTIFIER, "CaeUtils_ViewportUtils_ViewportSelectionDialog_SEL_BY_CURSOR_ITEM")},
            {MT_BUTTON, "Cancel", MT_on(MT_ACTIVATED, cancel), MT_attribute(MT_BITMAP, "cancel"),
             MT_attribute(MT_IDENTIFIER, "CaeUtils_ViewportUtils_ViewportSelectionDialog_CANCEL_ITEM")}};
        m_panel = MT_gwif_create(items, {panel_id}, {}, true);
        m_panel->title = "Viewport";
    }

    // Initialized before the constructor's body suspends the context, so it holds the state from
    // before.
    const bool m_was_suspended = SEL::PrivateViewContext::IsSuspended();
    QDUI_selection_s m_selection;
    DLG_cb_data_s* m_panel = nullptr;
    bool m_by_cursor = true;
    int m_highlighted = NoViewport, m_chosen = NoViewport;
};

}  // namespace

// With nowhere to put the answer no dialog is opened and the call counts as cancelled.
int ViewportUtils::CreateViewportSelectionDialog(int* viewport) try {
    return viewport ? SelectionDialog().run(viewport) : MT_CANCEL;
} catch (...) { ERROR_rethrow_severe(source); }

}  // namespace QDS::CaeUtils
