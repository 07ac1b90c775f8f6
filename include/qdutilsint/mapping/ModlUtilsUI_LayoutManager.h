// Two sets of objects side by side, in a layout that lasts as long as its manager:
//
//   auto* manager = LayoutManagerFactory::CreateDualViewLayout("Before", left, "After", right, nullptr);
//   manager->SetViewSynchronization(true);
//   OM_delete_object(manager);  // all is as it was
//
// Failing automation calls are raised. A deletion that raises has cleaned up all the same, and succeeds when repeated.
#pragma once
#include <array>
#include <optional>

#include "corebase/callback_registration.h"
#include "qdutilsint/export.h"
#include "scriptrec/view.h"
#include "viewkit/view.h"

namespace QDS::ModlUtilsUI {

// A layout, its views, and what the first two of them show. An index out of range is an error; a setter appends at the
// index that equals the count. Objects that are deleted leave their list.
class QDUTILSINT_EXPORT LayoutData : public OM::TaggedObject {
public:
    void InitCreateLayoutData(tag_t layout, int viewCount, const tag_t* views);

    tag_t GetLayout() const { return m_layout; }
    void SetLayout(tag_t layout) { m_layout = layout; }

    const std::vector<tag_t>& GetViewsRange() const { return m_views; }
    int GetViewCount() const { return static_cast<int>(m_views->size()); }
    void SetViewCount(int count) { m_views.edit().resize(count); }
    tag_t GetViewAtIndex(int index) const { return at(m_views, index); }
    void SetViewAtIndex(int index, tag_t view) { m_views = with(m_views, index, view); }

    std::vector<tag_t> GetLeftViewObjectsRange() const { return living(m_leftViewObjects); }
    int GetLeftViewObjectCount() const { return static_cast<int>(GetLeftViewObjectsRange().size()); }
    void SetLeftViewObjectCount(int count) { m_leftViewObjects = resized(GetLeftViewObjectsRange(), count); }
    tag_t GetLeftViewObjectAtIndex(int index) const { return at(GetLeftViewObjectsRange(), index); }
    void SetLeftViewObjectAtIndex(int index, tag_t object) {
        m_leftViewObjects = with(GetLeftViewObjectsRange(), index, object);
    }

    std::vector<tag_t> GetRightViewObjectsRange() const { return living(m_rightViewObjects); }
    int GetRightViewObjectCount() const { return static_cast<int>(GetRightViewObjectsRange().size()); }
    void SetRightViewObjectCount(int count) { m_rightViewObjects = resized(GetRightViewObjectsRange(), count); }
    tag_t GetRightViewObjectAtIndex(int index) const { return at(GetRightViewObjectsRange(), index); }
    void SetRightViewObjectAtIndex(int index, tag_t object) {
        m_rightViewObjects = with(GetRightViewObjectsRange(), index, object);
    }
    void SetViewObjects(const std::vector<tag_t>& left, const std::vector<tag_t>& right);

    // Without the mark that synchronised views bear.
    const std::string& GetLeftViewName() const { return m_leftViewName; }
    void SetLeftViewName(const std::string& name) { m_leftViewName = name; }
    const std::string& GetRightViewName() const { return m_righttViewName; }
    void SetRightViewName(const std::string& name) { m_righttViewName = name; }

    int GetRenderingStyle() const { return m_renderingStyle; }  // kept for the caller
    void SetRenderingStyle(int style) { m_renderingStyle = style; }

    void CacheViewMatrix(bool left, bool right);                 // how they look at the part now
    void GetViewCache(double left[16], double right[16]) const;  // only where there are just two views
    void CleanViewLinks();                                       // the views show everything again

private:
    static tag_t at(const std::vector<tag_t>& tags, int index);
    static std::vector<tag_t> with(std::vector<tag_t> tags, int index, tag_t tag);
    static std::vector<tag_t> resized(std::vector<tag_t> tags, int count);
    static std::vector<tag_t> living(std::vector<tag_t> tags);

    OM::Value<tag_t> m_layout{1, "m_layout"};
    OM::Array<tag_t> m_views{2, "m_views"};
    OM::Value<int> m_renderingStyle{3, "m_renderingStyle"};
    OM::Value<std::array<double, 16>> m_leftViewCache{4, "m_leftViewCache"}, m_rightViewCache{5, "m_rightViewCache"};
    OM::Array<tag_t> m_leftViewObjects{6, "m_leftViewObjects"}, m_rightViewObjects{7, "m_rightViewObjects"};
    OM::String m_leftViewName{8, "m_leftViewName"}, m_righttViewName{9, "m_righttViewName"};
};

struct QDUTILSINT_EXPORT LayoutDataFactory {
    static LayoutData* CreateLayoutData(tag_t layout, int viewCount, const tag_t* views);
};

class QDUTILSINT_EXPORT LayoutManager : public OM::TaggedObject {
public:
    void InitCreateDualViewLayout(const std::string& leftViewName, std::vector<tag_t>& leftObjects,
                                  const std::string& rightViewName, std::vector<tag_t>& rightObjects,
                                  const JA_VIEW_rendering_style_type* renderingStyles);

    // The views of the layout that comes look at the part as those of the other did.
    void DisplayNewLayout();
    void DisplayOldLayout();
    bool IsNewLayoutDisplayed() const;
    // False, with nothing changed: they are those that it shows already, or the old layout is displayed.
    bool ReplaceObjectsFromSplitScreen(std::vector<tag_t>& left, std::vector<tag_t>& right);
    void FitViewsOfCurrentLayout();

    // Each of two views follows the other's motion.
    void SetViewSynchronization(bool on);
    bool IsSynchronized() const { return m_synchronized; }
    void SynchronizeTwoViews();    // the right one catches up
    void ProcessRenderingStyle();  // after the user has chosen one in a view's popup menu
    void FixUpOnUndo();            // for the owner to call
    void RegisterCallBacks();
    void RemoveRegisteredCallBacks() { m_callbacks.clear(); }
    void OnViewChanged(tag_t view, bool fitted);  // what those callbacks do

    LayoutData* GetNewLayoutData() const { return m_newLayoutData; }
    LayoutData* GetOldLayoutData() const { return m_oldLayoutData; }
    LayoutData* GetOldLayoutDataProxy() const { return m_oldLayoutDataProxy; }  // where the user saw only some views
    LayoutData* GetPreferredOldLayoutData() const {
        return m_oldLayoutDataProxy ? m_oldLayoutDataProxy : m_oldLayoutData;
    }

    void SetSynchViewOnDestroy(bool on) {
        m_synchViewOnDestroy = on;
    }                                          // else the old views come back as they were left
    void SetPStruct(const void* perspective);  // a DSS_perspective_t to put back at the end, which is copied; or null

protected:
    void cascade_destroy() override;

private:
    void describe_old_layout();
    void suspend_perspective();
    void show_objects(std::vector<tag_t>* shown);
    void show_names_and_borders();
    LayoutData* displayed_data() const;  // null when it is neither layout
    void RestoreLayout(bool toOld, bool synchronize);
    int leave_new_layout();
    int restore_settings();
    void implement_destroy();

    OM::Ref<LayoutData> m_oldLayoutData{1, "m_oldLayoutData"}, m_oldLayoutDataProxy{2, "m_oldLayoutDataProxy"};
    OM::Ref<LayoutData> m_newLayoutData{3, "m_newLayoutData"};
    OM::Value<bool> m_synchronized{4, "m_synchronized"}, m_synchViewOnDestroy{6, "m_synchViewOnDestroy", true};
    OM::Value<bool> m_oldshowNameValue{7, "m_oldshowNameValue"}, m_oldshowBorderValue{8, "m_oldshowBorderValue"};
    OM::Value<bool> m_turnOffStaging{9, "m_turnOffStaging"};       // it has entered the menu bar's state
    OM::Value<bool> m_perspectiveState{10, "m_perspectiveState"};  // that button could be used
    OM::Owned<DSS_perspective_t> m_pStruct{11, "m_pStruct"};
    OM::Value<bool> m_madePersistent{12, "m_persistentAttrib"};  // the old layout was that of a temporary window
    OM::Value<bool> m_zOrderSetting{14, "m_zOrderSetting"};
    OM::Array<tag_t> m_shownPartModuleEntities{15, "m_shownPartModuleEntities"};
    OM::Value<tag_t> m_perspectiveView{16, "m_perspectiveView"};

    // What they stand for is not undone.
    std::vector<CALLBACK_registration> m_callbacks;
    std::optional<JAM_pause> m_journalPauser;
};

struct QDUTILSINT_EXPORT LayoutManagerFactory {
    // The styles are null, or left and right. The new layout is displayed, and not synchronised.
    static LayoutManager* CreateDualViewLayout(const std::string& leftViewName, std::vector<tag_t>& leftObjects,
                                               const std::string& rightViewName, std::vector<tag_t>& rightObjects,
                                               const JA_VIEW_rendering_style_type* renderingStyles);
};

}  // namespace QDS::ModlUtilsUI
