// The ribbon's tab "Object Display": the commonest changes of Edit Object Display, applied at once and previewed under
// the pointer. Of its record, new_obj is what the objects show now and old_obj what they had at the last finished step.
#pragma once
#include <memory>

#include "corebase/localize.h"
#include "qdutilsint/object_display/bui_object_modify.h"
#include "src/object_display/ribbon_mark.h"
#include "widgetry/menus/ribbon_tools.h"

namespace QDS::DisplayUI {

class ObjectDisplayRibbonTool final {
public:
    static constexpr char source[] = "DisplayUI_ObjectDisplayRibbonTool";

    // ---- ribbon_controls.cpp ----
    bool CreateTools();  // unless they are there
    void SetAvailability(bool available);

    // ---- ribbon_selection.cpp ----
    void UpdateObjectList(const std::set<tag_t>& added, const std::set<tag_t>& removed, bool reset);
    bool CanEditSelection();
    bool LoadSelection(const SEL_list_s* list);  // false: its groups hold what the tool can't edit
    void ClearSelection();
    void SetHighlighted(bool highlighted) { m_highlighted = highlighted; }

private:
    using Action = UITools::RibbonUI::Action;
    using ComboBox = UITools::RibbonUI::ComboBox;
    using IntegerEditBox = UITools::RibbonUI::IntegerEditBox;
    using Toggle = UITools::RibbonUI::Toggle;
    using Field = int bui_object_modify_type_t::*;

    struct Controls {
        UITools::RibbonUI::ContextTool tab{"CTX_TOOL_OBJECT_DISPLAY"};
        IntegerEditBox layer{"QD_OBJECT_DISPLAY_LAYER_RBN_INTEGEREDITBOX"};
        UITools::RibbonUI::ObjectColorTool color{"QD_OBJECT_DISPLAY_COLOR_RBN_COLORTOOL"};
        ComboBox font{"QD_OBJECT_DISPLAY_LINE_FONT_RBN_COMBOBOX"}, width{"QD_OBJECT_DISPLAY_LINE_WIDTH_RBN_COMBOBOX"};
        UITools::RibbonUI::IntegerSlider translucency{"QD_OBJECT_DISPLAY_TRANSLUCENCY_RBN_SLIDER"};
        Toggle shaded{"QD_OBJECT_DISPLAY_PARTIALLYSHADED_RBN_TOGGLE"};
        Toggle face_analysis{"QD_OBJECT_DISPLAY_FACEANALYSIS_RBN_TOGGLE"};
        ComboBox facet_display{"QD_OBJECT_DISPLAY_FACETBODYDISPLAYMARKER_RBN_COMBOBOX"};
        IntegerEditBox sample{"QD_OBJECT_DISPLAY_FACETBODYSAMPLERATE_RBN_INTEGEREDITBOX"};

        std::vector<Action*> all() {
            return {&layer, &color, &font, &width, &translucency, &shaded, &face_analysis, &facet_display, &sample};
        }
    };
    struct Setting {  // what a control changes
        const Action* control;
        Field field;
        const char* mark_key;  // of the name of its undo step
    };
    enum class Scope { all, translucency };

    static constexpr int mixed = -1;       // in the record, where the objects differ
    static constexpr int facet_lines = 1;  // the facet display "Normal"
    static constexpr System::L10N::Localizer localize{source, "Object Display"};

    // ---- ribbon_controls.cpp ----
    void DescribeControls();
    void RefreshControls();
    void RefreshLineFontBox();
    void RefreshLineWidthBox();
    void RefreshLayerBox();
    void RefreshFacetControls();
    void RefreshTranslucencySlider();
    void ShowSampleFor(int facet_display);
    bool HasFaceSelected() const;
    bool CanEditTranslucency() const;

    // ---- ribbon_selection.cpp ----
    void PrepareModifyData();
    void MergeObjects(OM::Set& group_members);
    void ForgetGroupMembers();
    std::vector<tag_t> AskObjects() const;
    void HighlightObjects();
    void UnhighlightObjects();

    // ---- ribbon_changes.cpp ----
    void Subscribe();
    void SubscribeColor();
    void SubscribeList(ComboBox& box, const Setting& setting);
    void SubscribeTranslucency();
    bool HasSelection() const;
    bool Update(const Setting& setting, int value, bool add_undo_mark, Scope scope = Scope::all);
    bool Preview(const Setting& setting, int value, Scope scope = Scope::all);
    void EndPreview(const Setting& setting);
    void Choose(const Setting& setting, int value, const std::function<void(int value, bool chosen)>& apply);
    void Commit();
    void ApplyAtOnce(const Setting& setting, int value);
    void ApplyColor(const Setting& setting, int color, bool with_feature_warning);
    void ApplyItem(const Setting& setting, int value);
    void ApplyTranslucency(const Setting& setting, int percent);

    std::unique_ptr<Controls> m_controls;
    bui_object_modify_data_t m_data;
    SEL_list_s m_list;          // what the record works on; empty while the tab is hidden
    std::set<tag_t> m_objects;  // the user's selection, whether it can be edited or not
    std::set<tag_t> m_members;  // what its groups add to that
    bool m_highlighted = false;
    RibbonMark m_mark;
    std::string m_mark_name;  // the record points at it
};

}  // namespace QDS::DisplayUI
