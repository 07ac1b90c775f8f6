/*
 * Runs a layout with two views side by side and puts the session back when the manager is deleted.
 * Creation notes the old layout and settings, builds and fills the new layout, then opens it;
 * RestoreLayout switches between the two and can carry view and style across. While synchronized,
 * a change in one view is repeated in the other, measured against the matrices cached in
 * LayoutData, so code that moves the views has to refresh those caches afterwards. Deletion goes
 * back to the old layout first, then restores the settings noted at creation.
 */
#include "qdutilsint/mapping/ModlUtilsUI_LayoutManager.h"

#include "corebase/l10n.h"
#include "modelaid/pem.h"
#include "modelstore/unmodified.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/mapping/ui_plexa_display.h"
#include "qdutilsint/windows/mgw.h"
#include "scriptrec/layout.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/view_copy.h"
#include "viewkit/view_layers.h"
#include "viewkit/view_names.h"
#include "views.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/view_popup.h"

using OrvaneOpen::LayoutCollection;
using OrvaneOpen::PartVisualizationNamesBorders;
using QDS::Math::Transform;

namespace QDS::ModlUtilsUI {

static const OM::Class<LayoutManager, OM::TaggedObject> manager_class{"QDS::ModlUtilsUI::LayoutManager",
                                                                      "QDS::ModlUtilsUI", 2};
static const char source[] = "ModlUtilsUI_LayoutManager";
constexpr int perspective_button = 6200, perspective_on = 1;

namespace {
// The values serve as indices into the views of a LayoutData and into the caches, and 1 - side is
// the other view: 1 - 0 = 1, 1 - 1 = 0.
enum Side { left_side, right_side };
}

// ---- From one view to another ----
static void copy_style(tag_t from, tag_t to) {
    auto style = JA_VIEW_wireframe;
    ERROR_raise_if(OrvaneOpen::View.GetRenderingStyle(from, &style));
    const PART_unmodified unmodified(to);
    ERROR_raise_if(OrvaneOpen::View.SetRenderingStyle(to, style));
}

// At the same scale, a view of half the width shows half as much.
static void copy_view(const LayoutData& from, const LayoutData& to, Side side) {
    const tag_t model = from.GetViewAtIndex(side), view = to.GetViewAtIndex(side);
    if (is_display_ready(model)) DSS_VIEW_copy_cache(model, view);
    copy_style(model, view);
}

// The other view moves before the user's eyes as the leader has since they were cached.
static void follow(const LayoutData& data, Side leader) {
    if (!is_display_ready(data.GetViewAtIndex(left_side))) return;
    // GetViewCache fills these only for exactly two views, so callers must have checked the count.
    double caches[2][16];
    data.GetViewCache(caches[left_side], caches[right_side]);
    const tag_t model = data.GetViewAtIndex(leader);
    // The motion is the leader's transform now, after undoing its cached one. Turned about one
    // axis, a leader cached at 30 degrees and now at 50 gives 20, which takes the other view from
    // its cached 90 to 110. Both caches must stem from the same moment, or the difference between
    // them would enter the motion. The scale is taken over as it is, not in proportion.
    const Transform motion = DSS_VIEW_ask_transform(model)(Transform::from_4x4(caches[leader]).inverse());
    DSS_VIEW_set_transform(data.GetViewAtIndex(1 - leader), motion(Transform::from_4x4(caches[1 - leader])),
                           DSS_VIEW_ask(model).scale);
}
// The left view leads here, whichever was touched last. The caches are left as they were, so the
// caller refreshes them.
static void catch_up(const LayoutData& data) {
    follow(data, left_side);
    copy_style(data.GetViewAtIndex(left_side), data.GetViewAtIndex(right_side));
}

// ---- What the views show ----
static void isolate(tag_t view, const std::vector<tag_t>& objects, tag_t component, std::vector<tag_t>* shown) {
    const std::vector<tag_t> components(objects.size(), component);
    UI_PLEXA__isolate_objects_in_view(view, static_cast<int>(objects.size()), objects.data(), components.data(), shown);
}

void LayoutManager::show_objects(std::vector<tag_t>* shown) {
    const LayoutData& data = *m_newLayoutData;
    const std::vector<tag_t> right = data.GetRightViewObjectsRange();
    isolate(data.GetViewAtIndex(left_side), data.GetLeftViewObjectsRange(), CONTEXT_ask_work_occ(), shown);
    // The first object on the right decides the component for all of them; the work occurrence
    // stands in when the list is empty or that object has no part occurrence.
    const tag_t own = right.empty() ? NULL_TAG : OCC_ask_part_occurrence(right.front());
    isolate(data.GetViewAtIndex(right_side), right, own ? own : CONTEXT_ask_work_occ(), shown);
}

// Order does not count: {5, 7} equals {7, 5}. The size is compared as well because the sets drop
// duplicates, and {5, 7, 7} would otherwise equal {5, 7}.
static bool are_same(const std::vector<tag_t>& a, const std::vector<tag_t>& b) {
    return a.size() == b.size() && std::set(a.begin(), a.end()) == std::set(b.begin(), b.end());
}

bool LayoutManager::ReplaceObjectsFromSplitScreen(std::vector<tag_t>& left, std::vector<tag_t>& right) {
    if (!IsNewLayoutDisplayed()) return false;
    LayoutData& data = *m_newLayoutData;
    if (are_same(left, data.GetLeftViewObjectsRange()) && are_same(right, data.GetRightViewObjectsRange()))
        return false;
    data.CleanViewLinks();
    data.SetViewObjects(left, right);
    isolate(data.GetViewAtIndex(left_side), left, CONTEXT_ask_work_occ(), nullptr);
    isolate(data.GetViewAtIndex(right_side), right, CONTEXT_ask_work_occ(), nullptr);
    DSS_LYT_change_layout(data.GetLayout());
    FitViewsOfCurrentLayout();
    return true;
}

void LayoutManager::FitViewsOfCurrentLayout() { fit_all_views(); }

// ---- Creation ----
static void tell_of_paused_journal() {
    const std::string text =
        "You are working in a temporary display window and are journaling. Journaling of a mapping operation is\n"
        "not supported for a temporary display window. Journaling will be suspended if you remain in this window.\n"
        "You may prefer to switch to a permanent display window for mapping, so that journaling continues without\n"
        "interruption.";
    JAM_ask_journal().push_back("/* " + text + " */");
    mtMessage(nat110("Information"), {nat110(text.c_str())});
}

static LayoutData* describe(tag_t layout, const std::vector<tag_t>& views) {
    LayoutData* data = LayoutDataFactory::CreateLayoutData(layout, static_cast<int>(views.size()), views.data());
    data->CacheViewMatrix(true, true);
    return data;
}

// The same layout may be described twice: m_oldLayoutData gets the views listed in all, and the
// proxy, made only where the query answers true, gets those in seen. A layout that is not
// persistent is made so, and m_madePersistent has restore_settings take that back.
void LayoutManager::describe_old_layout() {
    const tag_t layout = DISPLAY_ask_current_layout();
    std::vector<tag_t> all, seen;
    if (ModlUtilsJA::LayoutManagerData::QueryViewsInLayout(layout, &all, &seen))
        m_oldLayoutDataProxy = describe(layout, seen);
    m_oldLayoutData = describe(layout, all);
    if (!layout || LAYOUT_is_persistent(layout)) return;
    LAYOUT_set_persistent(layout, true);
    m_madePersistent = true;
    // This has to precede the pauser, while the answer still tells whether recording was paused
    // beforehand.
    if (!JAM_is_recording_paused()) tell_of_paused_journal();
    m_journalPauser.emplace();
}

void LayoutManager::SetPStruct(const void* perspective) {
    const auto* record = static_cast<const DSS_perspective_t*>(perspective);
    m_pStruct = record ? std::make_shared<const DSS_perspective_t>(*record) : nullptr;
}

void LayoutManager::suspend_perspective() {
    m_perspectiveState = MB_ask_sensitivity(MB_ask_main_menubar(), perspective_button);
    if (m_perspectiveState) MB_main_set_availability(perspective_button, false);
    m_perspectiveView = DSS_VIEW_ask_work_view();
    auto* view = TAG_ask<VIEW_view>(m_perspectiveView);
    if (!view || !(view->perspective->flags & perspective_on)) return;
    // Saved before the flag is cleared, or the restored record would have perspective off. With
    // perspective off from the start nothing is saved, and restore_settings leaves the view's
    // record alone.
    SetPStruct(&view->perspective.get());
    const PART_unmodified unmodified(view->tag());
    // Clears this one bit and keeps the others: flags of 5 become 4.
    view->perspective.edit().flags &= ~perspective_on;
}

void LayoutManager::show_names_and_borders() {
    const tag_t part = CONTEXT_ask_root_part();
    ERROR_raise_if(PartVisualizationNamesBorders.SetShowViewNames(part, true));
    ERROR_raise_if(PartVisualizationNamesBorders.SetShowViewBorders(part, true));
}

void LayoutManager::InitCreateDualViewLayout(const std::string& leftViewName, std::vector<tag_t>& leftObjects,
                                             const std::string& rightViewName, std::vector<tag_t>& rightObjects,
                                             const JA_VIEW_rendering_style_type* renderingStyles) {
    // All that deletion puts back is noted before anything changes, so that a failure can end the same way.
    const tag_t part = CONTEXT_ask_root_part();
    bool names = false, borders = false;
    ERROR_raise_if(PartVisualizationNamesBorders.GetShowViewNames(part, &names));
    ERROR_raise_if(PartVisualizationNamesBorders.GetShowViewBorders(part, &borders));
    m_oldshowNameValue = names;
    m_oldshowBorderValue = borders;
    m_zOrderSetting = MGW_ask_top_zorder() != DSS_DVC_UNKNOWN_DEVICE;
    describe_old_layout();
    suspend_perspective();

    tag_t layout = NULL_TAG;
    std::vector<tag_t> views(2);
    ERROR_raise_if(
        LayoutCollection.CreateDualViewLayout.journalled(part, leftViewName, rightViewName, &layout, views.data()));
    m_newLayoutData = describe(layout, views);
    m_newLayoutData->SetLeftViewName(leftViewName);
    m_newLayoutData->SetRightViewName(rightViewName);
    m_newLayoutData->SetViewObjects(leftObjects, rightObjects);

    std::vector<tag_t> shown;
    show_objects(&shown);
    for (const tag_t object : shown) {
        const tag_t entity = OCC_ask_original(object);
        // Entities already shown are not listed, so deletion resets only those switched on here.
        // An entity met twice through two occurrences is listed once, as the first pass has set
        // its mark.
        if (PEM_is_shown_in_part_module(entity)) continue;
        m_shownPartModuleEntities.edit().push_back(entity);
        PEM_set_shown_in_part_module(entity, true);
    }

    const LayoutData& old = *GetPreferredOldLayoutData();
    for (const Side side : {left_side, right_side}) {
        // Two old views hand over left to left and right to right; with fewer, both new views
        // start from the work view. That is asked before the new layout is opened below.
        DSS_VIEW_copy_cache(old.GetViewCount() >= 2 ? old.GetViewAtIndex(side) : DSS_VIEW_ask_work_view(), views[side]);
        if (renderingStyles && renderingStyles[side] >= 0)
            ERROR_raise_if(OrvaneOpen::View.SetRenderingStyle(views[side], renderingStyles[side]));
    }
    ERROR_raise_if(LayoutCollection.Open.journalled(layout));
    VIEW_set_visible_layers(views[left_side], ~LAYER_set());
    show_names_and_borders();
    // Asked before the state is entered, so that deletion leaves it only if it was entered here.
    m_turnOffStaging = !smUI_is_in(smUI_second_view);
    smUIenterState(MB_ask_main_menubar(), smUI_second_view);
    MGW_set_work_to_top_zorder(true);
    // The views were set up further after describe cached them, so the matrices are taken again as
    // the base for the first movement.
    m_newLayoutData->CacheViewMatrix(true, true);
}

LayoutManager* LayoutManagerFactory::CreateDualViewLayout(const std::string& leftViewName,
                                                          std::vector<tag_t>& leftObjects,
                                                          const std::string& rightViewName,
                                                          std::vector<tag_t>& rightObjects,
                                                          const JA_VIEW_rendering_style_type* renderingStyles) {
    auto* manager = OM_create_object<LayoutManager>();
    try {
        manager->InitCreateDualViewLayout(leftViewName, leftObjects, rightViewName, rightObjects, renderingStyles);
    } catch (...) {
        // Views of a half-built layout must not be copied back onto the old ones.
        manager->SetSynchViewOnDestroy(false);
        ERROR_contain([manager] { OM_delete_object(manager); });
        OM_delete_object(manager);
        ERROR_rethrow_severe(source);
    }
    return manager;
}

// ---- Switching between the layouts ----
bool LayoutManager::IsNewLayoutDisplayed() const {
    return m_newLayoutData && m_newLayoutData->GetLayout() == DISPLAY_ask_current_layout();
}

// Null means that neither layout is on display, for instance when a third one is open, so callers
// have to test it.
LayoutData* LayoutManager::displayed_data() const {
    if (IsNewLayoutDisplayed()) return m_newLayoutData;
    LayoutData* old = GetPreferredOldLayoutData();
    return old && old->GetLayout() == DISPLAY_ask_current_layout() ? old : nullptr;
}

void LayoutManager::RestoreLayout(bool toOld, bool synchronize) {
    LayoutData &old = *GetPreferredOldLayoutData(), &split = *m_newLayoutData;
    LayoutData &from = toOld ? split : old, &to = toOld ? old : split;
    if (to.GetLayout() != DISPLAY_ask_current_layout())
        ERROR_raise_if(LayoutCollection.Open.journalled(to.GetLayout()));
    if (!synchronize) return;
    copy_view(from, to, left_side);
    // An old layout with a single view has nothing for the right side. On the way to the split the
    // right view then follows the left if synchronization is on; on the way back only the left is
    // copied.
    if (old.GetViewCount() >= 2)
        copy_view(from, to, right_side);
    else if (!toOld && m_synchronized)
        catch_up(split);
    to.CacheViewMatrix(true, true);
    // The target may be the proxy, so the full description of the old layout is refreshed as well.
    if (toOld) m_oldLayoutData->CacheViewMatrix(true, true);
}

void LayoutManager::DisplayNewLayout() {
    show_objects(nullptr);
    RestoreLayout(false, true);
}
void LayoutManager::DisplayOldLayout() {
    m_newLayoutData->CleanViewLinks();
    RestoreLayout(true, true);
}

// ---- Keeping the views in step ----
void LayoutManager::RegisterCallBacks() {
    m_callbacks = listen_to_views(*this);
    // Whatever moved while no one listened becomes part of the base and is not replayed on the
    // other view.
    if (LayoutData* data = displayed_data()) data->CacheViewMatrix(true, true);
}

void LayoutManager::OnViewChanged(tag_t view, bool fitted) {
    LayoutData* data = displayed_data();
    if (!m_synchronized || !data || !is_display_ready(data->GetLayout())) return;
    if (data->GetViewCount() != 2 || !std::ranges::count(data->GetViewsRange(), view)) return;
    const Side leader = view == data->GetViewAtIndex(left_side) ? left_side : right_side;
    if (!fitted) {
        follow(*data, leader);
        return data->CacheViewMatrix(true, true);
    }
    RemoveRegisteredCallBacks();  // or the other's fit would come back here
    // The error is held back until the callbacks are registered again, or one failed fit would end
    // the synchronization while the flag still says on. Registering also renews the caches.
    const int error = OrvaneOpen::View.Fit(data->GetViewAtIndex(1 - leader));
    RegisterCallBacks();
    ERROR_raise_if(error);
}

static int rename_views(const LayoutData& data, bool synchronized) {
    const std::string &left = data.GetLeftViewName(), &right = data.GetRightViewName();
    if (data.GetViewCount() != 2 || DSS_is_canned_view_name(left) || DSS_is_canned_view_name(right)) return 0;
    // The stored names carry no mark, so repeated switching cannot pile marks up: "Part A" becomes
    // "(Synch) Part A" and then "Part A" again.
    const std::string mark = synchronized ? "(Synch) " : "";
    const PART_unmodified unmodified(data.GetLayout());
    return LayoutCollection.RenameViews(data.GetLayout(), mark + left, mark + right);
}

void LayoutManager::SetViewSynchronization(bool on) {
    if (m_synchronized == on) return;
    m_synchronized = on;
    if (on)
        RegisterCallBacks();
    else
        RemoveRegisteredCallBacks();
    // Raised only after flag and callbacks agree, so a failed renaming does not leave them at
    // odds.
    ERROR_raise_if(rename_views(*GetPreferredOldLayoutData(), on));
    ERROR_raise_if(rename_views(*m_newLayoutData, on));
}

void LayoutManager::SynchronizeTwoViews() {
    LayoutData* data = IsNewLayoutDisplayed() ? m_newLayoutData : m_oldLayoutData;
    if (!m_synchronized || data->GetLayout() != DISPLAY_ask_current_layout() || data->GetViewCount() != 2) return;
    catch_up(*data);
    data->CacheViewMatrix(true, true);
}

void LayoutManager::ProcessRenderingStyle() {
    const LayoutData* data = displayed_data();
    if (!m_synchronized || !data || data->GetViewCount() < 2) return;
    for (const Side side : {left_side, right_side})
        if (data->GetViewAtIndex(side) == UIPOPUP_ask_menu_view())
            copy_style(data->GetViewAtIndex(side), data->GetViewAtIndex(1 - side));
}

void LayoutManager::FixUpOnUndo() {
    RemoveRegisteredCallBacks();
    if (!m_synchronized) return;
    // Off and on again gets past the test for an unchanged state, and so renews callbacks, caches
    // and view names.
    SetViewSynchronization(false);
    SetViewSynchronization(true);
}

// ---- Deletion. Where an automation call fails, the same is done without it, and the first error is answered. ----
int LayoutManager::leave_new_layout() {
    const tag_t layout = m_newLayoutData->GetLayout();
    const LayoutData& old = *GetPreferredOldLayoutData();
    m_newLayoutData->CleanViewLinks();
    const int not_restored = ERROR_catch(source, [&] {
        // If the old layout is showing, its views hold the latest state. Going to the split first
        // carries them there, so that the copy back does not overwrite them with older ones.
        if (old.GetLayout() == DISPLAY_ask_current_layout()) RestoreLayout(false, m_synchViewOnDestroy);
        RestoreLayout(true, m_synchViewOnDestroy);
        return 0;
    });
    if (not_restored) DSS_LYT_change_layout(old.GetLayout());
    RemoveRegisteredCallBacks();
    const int not_renamed = m_synchronized ? rename_views(old, false) : 0;
    const int not_deleted = LayoutCollection.Delete.journalled(layout);
    if (not_deleted) LAYOUT_delete_with_views(layout);
    // The steps above have all been tried by now; only the earliest error is passed on.
    return not_restored ? not_restored : not_renamed ? not_renamed : not_deleted;
}

int LayoutManager::restore_settings() {
    const tag_t layout = m_oldLayoutData->GetLayout(), part = PART_ask_part_of_object(layout);
    const PART_unmodified unmodified(part);
    if (auto* view = TAG_ask<VIEW_view>(m_perspectiveView); view && m_pStruct.get())
        view->perspective = *m_pStruct.get();
    MGW_set_work_to_top_zorder(m_zOrderSetting);
    int error = PartVisualizationNamesBorders.SetShowViewNames(part, m_oldshowNameValue);
    if (!error) error = PartVisualizationNamesBorders.SetShowViewBorders(part, m_oldshowBorderValue);
    if (error) VIEW_names_borders(part) = {m_oldshowNameValue, m_oldshowBorderValue};
    if (m_turnOffStaging) smUIexitState(MB_ask_main_menubar(), smUI_second_view);
    if (m_perspectiveState) MB_main_set_availability(perspective_button, true);
    if (m_madePersistent) LAYOUT_set_persistent(layout, false);
    m_journalPauser.reset();
    for (const tag_t entity : m_shownPartModuleEntities.get()) PEM_set_shown_in_part_module(entity, false);
    return error;
}

void LayoutManager::implement_destroy() {
    // Both halves run even if the first reports an error, which is raised only when the
    // descriptions are deleted and the pointers cleared. A manager whose creation failed early
    // lacks one or both descriptions and skips that half.
    const int first = m_newLayoutData ? leave_new_layout() : 0;
    const int second = m_oldLayoutData ? restore_settings() : 0;
    for (OM::Ref<LayoutData>* data : {&m_newLayoutData, &m_oldLayoutDataProxy, &m_oldLayoutData}) {
        OM_delete_object(*data);
        *data = nullptr;
    }
    ERROR_raise_if(first ? first : second);
}

void LayoutManager::cascade_destroy() {
    implement_destroy();
    TaggedObject::cascade_destroy();
}

}  // namespace QDS::ModlUtilsUI
