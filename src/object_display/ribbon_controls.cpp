// The controls of the ribbon's tab, and how they show the values of the selection.
#include "modelaid/looks.h"
#include "modelstore/context.h"
#include "modelstore/layer_states.h"
#include "qdutilsint/display/DisplayUI_LineFontUI.h"
#include "qdutilsint/display/DisplayUI_LineWidthUI.h"
#include "src/object_display/ribbon_tool.h"
#include "widgetry/session/interlocks.h"

namespace QDS::DisplayUI {

using namespace UITools::RibbonUI;

static constexpr int state_without_layers = 442;

// The menu's type is left open so that the font and the width menus can share this. The items are
// created first because the images belong to them.
static void fill(ComboBox& box, const auto& menu) {
    MT_options_s options;
    menu.GetOptions(options);
    box.CreateItems(options.labels);
    box.SetItemsImages(options.bitmaps);
}

static void show_mixed(Action& control) { control.SetIndeterminateValue(nat110("Mixed Value")); }

// The control is also switched off, so a value that doesn't apply to the selection can't be
// entered.
static void show_blank(Action& control) {
    control.SetSensitivity(false);
    control.SetIndeterminateValue("");
}

// The record counts the rows of the dialog's menus, which begin with "No Change".
static void show_row(ComboBox& box, int row) {
    box.SetSensitivity(true);
    // Row 1 of the record is item 0 of the box, the reverse of the item + 1 in SubscribeList. A
    // mixed value has no item, so callers follow up with show_mixed.
    box.SetValue(row - 1);
}

// ---- Making them ----
bool ObjectDisplayRibbonTool::CreateTools() {
    // A second call must not get past this: Subscribe would add its handlers to new controls, and
    // the tab would lose the ones in use.
    if (m_controls) return true;
    m_controls = std::make_unique<Controls>();
    // The controls stay unavailable until SetAvailability is called with true.
    for (Action* control : m_controls->all()) control->SetAvailability(false);
    DescribeControls();
    Subscribe();
    return true;
}

void ObjectDisplayRibbonTool::DescribeControls() {
    // The names are bound by position, so their order has to be that of the members of Controls.
    // Font and width are both combo boxes: swapping them in the struct would still compile and
    // give each the other's title.
    auto& [tab, layer, color, font, width, translucency, shaded, face_analysis, facet_display, sample] = *m_controls;
    tab.SetTitle(localize("ObjectDisplayContextToolTitle", "Object Display"));

    layer.SetTitle(localize("ObjDispRibbonLayerIntegerEditBoxTitle", "Layer"));
    layer.SetIcon("layer_category");
    layer.SetWidth(4);
    layer.SetSpinRange(1, LAYER_count, 1);

    color.SetTitle(localize("ObjDispRibbonColorToolTitle", "Color"));
    color.SetIcon("color");

    font.SetTitle(ILineFontUI::GetTitle());
    font.SetIcon(ILineFontUI::GetIcon());

    width.SetTitle(localize("ObjDispRibbonLineWidthComboBoxTitle", "Line Width"));
    width.SetIcon("thick_line_width");

    translucency.SetTitle(localize("ObjDispRibbonTranslucencySliderTitle", "Translucency"));
    translucency.SetTooltipText(localize("ObjDispRibbonTranslucencySliderTooltip",
                                         "Displays the selected objects with translucent shading.",
                                         "Object Display Context Ribbon Translucency Slider Tooltip"));
    translucency.SetIcon("translucency");
    translucency.SetRange(0, 100);

    shaded.SetTitle(localize("ObjDispRibbonPartiallyShadedToggleTitle", "Partially Shaded"));
    shaded.SetTooltipText(localize("ObjDispRibbonPartiallyShadedToggleTooltip",
                                   "Sets the selected faces to use partial shading. Only faces using partial shading "
                                   "will be shaded when the view's Rendering Style is set to Partially Shaded.",
                                   "Object Display Context Ribbon Partially Shaded Toggle Tooltip"));

    face_analysis.SetTitle(localize("ObjDispRibbonFaceAnalysisToggleTitle", "Face Analysis"));
    face_analysis.SetTooltipText(
        localize("ObjDispRibbonFaceAnalysisToggleTooltip",
                 "Sets the selected faces to use face analysis. Only faces using face analysis will be shaded when the "
                 "view's Rendering Style is set to Face Analysis.",
                 "Object Display Context Ribbon Face Analysis Toggle Tooltip"));

    facet_display.SetTitle(localize("ObjDispRibbonFacetBodyDisplayMarkerComboBoxTitle", "Display"));
    facet_display.SetTooltipText(
        localize("ObjDispRibbonFacetBodyDisplayMarkerComboBoxTooltip",
                 "If set to Normal, displays the facet body polygon lines. If set to any other value, displays that "
                 "symbol at the facet vertices instead of the facet body polygon lines.",
                 "Object Display Context Ribbon Facet Body Display Marker ComboBox Tooltip"));
    // The order is part of the data, because an item's position plus one is what the record
    // stores. "Circle" is item 4 and is stored as 5, so a new entry in the middle would shift the
    // meaning of those after it.
    facet_display.CreateItems({"##10Normal", "##11Point", "Plus Sign", "Asterisk", "Circle", "Pound Sign", "##02Cross",
                               "Grid Point", "##05Square", "Triangle", "##01Diamond", "Centerline"});

    sample.SetTitle(localize("ObjDispRibbonFacetBodySampleRateEditBoxTitle", "Display Sample"));
    sample.SetTooltipText(localize("ObjDispRibbonFacetBodySampleRateEditBoxTooltip",
                                   "Determines the amount of samples to display. A larger value displays fewer "
                                   "samples. The default is 0, which displays the largest amount of samples.",
                                   "Object Display Facet Body Sample Rate EditBox Tooltip"));
    sample.SetWidth(8);
}

// The tab is deactivated before its controls become unavailable and activated only after they are
// all available again. Before CreateTools there is nothing to switch.
void ObjectDisplayRibbonTool::SetAvailability(bool available) {
    if (!m_controls) return;
    if (!available) m_controls->tab.Activate(false);
    for (Action* control : m_controls->all()) control->SetAvailability(available);
    if (available) m_controls->tab.Activate(true);
}

// ---- Showing the values ----
void ObjectDisplayRibbonTool::RefreshControls() {
    RefreshLineFontBox();
    RefreshLineWidthBox();
    m_controls->color.SetColorID(m_data.new_obj.color);
    RefreshLayerBox();
    m_controls->shaded.SetToggleState(m_data.new_obj.shaded);
    m_controls->face_analysis.SetToggleState(m_data.new_obj.face_anal);
    RefreshFacetControls();
    RefreshTranslucencySlider();
}

void ObjectDisplayRibbonTool::RefreshLineFontBox() {
    ComboBox& box = m_controls->font;
    // The temporary pointer owns the menu until the end of this statement, so it lives through
    // fill and is then deleted. The items have to be there before a row is selected.
    fill(box, *std::unique_ptr<ILineFontUI>(
                  LineFontUIFactory::GetUI({.font_options = Part::all_real_line_fonts}, nullptr, false)));
    if (m_data.only_points_selected || HasFaceSelected())
        show_blank(box);
    else
        show_row(box, m_data.new_obj.font);
    // This comes last because it replaces the text set above. A mixed font is therefore also named
    // in a box that has been switched off.
    if (m_data.new_obj.font == mixed) show_mixed(box);
}

void ObjectDisplayRibbonTool::RefreshLineWidthBox() {
    ComboBox& box = m_controls->width;
    const LineWidthUICreationOptions_t options{.type = LineWidthUI_nine,
                                               .object = TAG_ask_pointer_of_tag(CONTEXT_ask_work_part())};
    // The menu is made for the present work part, so it is fetched anew with each refresh.
    fill(box, *std::unique_ptr<ILineWidthUI>(LineWidthUIFactory::GetUI(options, nullptr, false)));
    // A selection of points alone keeps its width here, whereas the font box goes blank for it.
    if (HasFaceSelected())
        show_blank(box);
    else
        show_row(box, m_data.new_obj.width);
    if (m_data.new_obj.width == mixed) show_mixed(box);
}

void ObjectDisplayRibbonTool::RefreshLayerBox() {
    IntegerEditBox& box = m_controls->layer;
    if (smUI_is_in(state_without_layers) || HasFaceSelected()) {
        show_blank(box);
    } else {
        box.SetSensitivity(true);
        box.SetValue(m_data.new_obj.layer);
    }
    // The record uses 0 where it has no layer to show, so the number set above gives way to a
    // text.
    if (!m_data.new_obj.layer) box.SetIndeterminateValue(nat110("N/A"));
}

void ObjectDisplayRibbonTool::RefreshFacetControls() {
    const auto is_facet_body = [](const SEL_selected_object_s& object) { return object.type == RM_facet_body; };
    // A single object of another type is enough to switch both facet controls off.
    if (!std::ranges::all_of(m_list, is_facet_body)) {
        show_blank(m_controls->facet_display);
        return show_blank(m_controls->sample);
    }
    show_row(m_controls->facet_display, m_data.new_obj.facet_display);
    // Values below facet_lines stand for no entry of the box and are shown as mixed.
    if (m_data.new_obj.facet_display < facet_lines) show_mixed(m_controls->facet_display);
    ShowSampleFor(m_data.new_obj.facet_display);
}

// The display value is a parameter because ApplyItem calls this before the record holds the new
// one.
void ObjectDisplayRibbonTool::ShowSampleFor(int facet_display) {
    IntegerEditBox& box = m_controls->sample;
    // Polygon lines have no symbols at the vertices, so there is nothing to sample.
    if (facet_display == facet_lines) return show_blank(box);
    box.SetSensitivity(true);
    if (m_data.new_obj.facet_sample == mixed)
        show_mixed(box);
    else
        box.SetValue(m_data.new_obj.facet_sample);
}

void ObjectDisplayRibbonTool::RefreshTranslucencySlider() {
    IntegerSlider& slider = m_controls->translucency;
    const bool editable = CanEditTranslucency();
    // Both toggles follow the same test as the slider, so one object whose translucency can't be
    // edited switches off all three.
    m_controls->shaded.SetSensitivity(editable);
    m_controls->face_analysis.SetSensitivity(editable);
    slider.SetSensitivity(editable);
    if (editable)
        slider.SetValue(m_data.new_obj.trans);
    else
        show_blank(slider);
    // It has to follow SetValue, which would otherwise leave the slider at a position for a mixed
    // value.
    if (m_data.new_obj.trans == mixed) slider.SetIndeterminateValue(nat110("N/A"));
}

// A whole body is a solid too, but its subtype differs, so only faces picked as such count. One
// among many objects is enough.
bool ObjectDisplayRibbonTool::HasFaceSelected() const {
    return std::ranges::any_of(m_list, [](const auto& one) { return one.type == RM_solid && one.subtype == RM_face; });
}

bool ObjectDisplayRibbonTool::CanEditTranslucency() const {
    // The type and subtype of each entry decide, without a look at the object itself; an empty
    // list gives true.
    return std::ranges::all_of(
        m_list, [](const auto& one) { return RM_CanEditDisplayableEntityTranslucency(one.type, one.subtype); });
}

}  // namespace QDS::DisplayUI
