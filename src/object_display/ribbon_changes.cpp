// What the controls of the ribbon's tab do: previews under one hidden mark, and one undo step for each finished change.
#include "corebase/error.h"
#include "modelaid/look_facts.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "planecurve/skutil.h"
#include "qdutilsint/layers/bui_layer.h"
#include "scriptrec/sketch_preferences.h"
#include "src/object_display/ribbon_tool.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/menus/mb.h"

namespace QDS::DisplayUI {

using namespace UITools::RibbonUI;
using Values = bui_object_modify_type_t;

// ---- Sketches that hide the colours of their curves ----
static tag_t AskSketchOfObject(tag_t object) {
    // An active sketch wins over the object's own. Without one, an occurrence is first traced to
    // its original, whose curve facts name the sketch.
    const tag_t active = LOOK_session_facts().active_sketch;
    return active ? active : SKET_ask_curve_facts(OCC_ask_original_entity(object)).sketch;
}

static bool AskTurnOnSketchObjectColor() {
    return MT_user_controlled_question(
               "Modeling_DisplayObjectColor", nat110("Sketch Object Color"),
               {nat110("The sketch setting 'Display Object Color' is turned off.\n\nDo you want to turn this setting "
                       "on so that the object colors will be displayed?\n")}) == MT_OK;
}

static void TurnOnSketchObjectColor(tag_t sketch) {
    static constexpr int menu_toggle = 39966;
    JAM_log_failure(OrvaneOpen::Preferences::SketchPreferences.SetDisplayObjectColor.journalled(sketch, true));
    // The state is read back instead of taken to be on, so the menu stays right if the setting
    // could not be changed.
    MB_main_set_toggle_state(menu_toggle, SKUTIL_ask_display_object_color_state(sketch));
}

namespace {
enum class SketchColors { shown, turned_on, refused };
}

// Once a sketch is turned on, its other curves pass the state test, so the user isn't asked again
// for each of them. A refusal ends the loop at once; sketches turned on before it stay on.
static SketchColors show_sketch_colors(const SEL_list_s& objects) {
    SketchColors outcome = SketchColors::shown;
    for (const tag_t object : SEL_ask_tags_in_list(&objects)) {
        const tag_t sketch = AskSketchOfObject(object);
        if (!sketch || SKUTIL_ask_display_object_color_state(sketch)) continue;
        if (!AskTurnOnSketchObjectColor()) return SketchColors::refused;
        TurnOnSketchObjectColor(sketch);
        outcome = SketchColors::turned_on;
    }
    return outcome;
}

// ---- Updates and their marks ----
bool ObjectDisplayRibbonTool::HasSelection() const {
    return ERROR_check(!m_list.empty(), source, "Selection List should not be empty.");
}

// False: the objects and the record are as they were.
bool ObjectDisplayRibbonTool::Update(const Setting& setting, int value, bool add_undo_mark, Scope scope) {
    // A "%s" in the text gives way to the control's title: "Object Display:%s" with the title
    // "Layer" becomes "Object Display:Layer". A text without it is used as it is.
    m_mark_name = localize(setting.mark_key, "Object Display:%s", "Object Display");
    if (const std::size_t at = m_mark_name.find("%s"); at != m_mark_name.npos)
        m_mark_name.replace(at, 2, setting.control->GetTitle());
    // The record keeps a bare pointer into m_mark_name, so the string has to outlive this call and
    // must not be changed while the update runs.
    m_data.new_obj.mark_name = m_mark_name.c_str();
    // Commit copies the whole new record over the old one, name included, so the old name is
    // cleared before each update.
    m_data.old_obj.mark_name = nullptr;
    m_data.add_undo_marks = add_undo_mark;

    // Say the baseline is 3, a preview shows 5 and the value is 3 again. Old and new would then be
    // equal and the objects would stay at 5; with the old value set to mixed, 3 is written.
    const int shown = std::exchange(m_data.new_obj.*setting.field, value), baseline = m_data.old_obj.*setting.field;
    if (value == baseline) m_data.old_obj.*setting.field = mixed;  // only what differs is written
    bool done = false;
    m_mark.Watch(
        [&] { done = BUI__object_modify_update(BUI_apply, &m_data, scope == Scope::translucency, BUI_journalled); });
    // The baseline comes back whether or not the update worked, since Commit and Choose rely on it
    // to mean the last finished value.
    m_data.old_obj.*setting.field = baseline;
    if (!done) m_data.new_obj.*setting.field = shown;
    return done;
}

// Only the first preview of a series asks for a mark. Later ones run on top of it, so a single
// rollback takes them all back.
bool ObjectDisplayRibbonTool::Preview(const Setting& setting, int value, Scope scope) {
    return Update(setting, value, !m_mark.IsPending(), scope);
}

void ObjectDisplayRibbonTool::EndPreview(const Setting& setting) {
    if (m_mark.IsPending()) {
        // Also when the pointer came back to the first value: an object may only have inherited that.
        m_mark.RollBackPendingMark();
        // The rollback undid each preview since the mark, so the record returns to the baseline
        // and not to the preview before.
        m_data.new_obj.*setting.field = m_data.old_obj.*setting.field;
        RefreshControls();
    }
    HighlightObjects();
}

// From here on the values shown are the baseline for the next change. With no mark pending this
// still refreshes the controls, which callers use to put a rejected entry right.
void ObjectDisplayRibbonTool::Commit() {
    m_mark.KeepPendingMark();
    m_data.old_obj = m_data.new_obj;
    RefreshControls();
    HighlightObjects();
}

// The second argument of apply is false for the step back to the baseline and true for the user's
// real choice. Both references follow the record, so they see what apply changes in it.
void ObjectDisplayRibbonTool::Choose(const Setting& setting, int value, const std::function<void(int, bool)>& apply) {
    if (!HasSelection()) return;
    int &shown = m_data.new_obj.*setting.field, &baseline = m_data.old_obj.*setting.field;
    // With baseline 3 and a preview of 5 on the objects, choosing 5 would end early as nothing
    // new. Going back to 3 first makes the second call run in full, with the questions that depend
    // on the choice.
    if (shown == value) apply(baseline, false);  // so that choosing does all that the preview has left out
    apply(value, true);
    // Equal values mean that the choice was refused, failed or led back to the baseline, so a
    // leftover preview is taken back. If apply has already committed, no mark is pending and this
    // does nothing.
    if (shown == baseline) m_mark.RollBackPendingMark();
    Commit();
}

// Unlike Preview, this asks for a mark of its own each time. An unchanged value skips the update
// but still reaches Commit, which puts the recorded value back into the control.
void ObjectDisplayRibbonTool::ApplyAtOnce(const Setting& setting, int value) {
    if (!HasSelection()) return;
    if (m_data.new_obj.*setting.field != value && !Update(setting, value, true)) m_mark.RollBackPendingMark();
    Commit();
}

// ---- Lists ----
void ObjectDisplayRibbonTool::ApplyItem(const Setting& setting, int value) {
    if (!HasSelection()) return;
    // This comes before the test for an unchanged value, so the sample box follows the item even
    // when nothing is written.
    if (setting.field == &Values::facet_display) ShowSampleFor(value);
    if (m_data.new_obj.*setting.field == value) return;
    // When BUI__isPartReadOnly answers true the preview is committed on the spot, so leaving the
    // item no longer takes it back.
    if (Preview(setting, value) && BUI__isPartReadOnly(&m_list)) Commit();
}

void ObjectDisplayRibbonTool::SubscribeList(ComboBox& box, const Setting& setting) {
    // Items count from 0 and the record's rows from 1, so item 4 is stored as 5; show_row goes the
    // other way. The setting is captured by copy because callers pass a temporary.
    box.ItemChosen.add(
        [=, this](int item) { Choose(setting, item + 1, [&](int value, bool) { ApplyItem(setting, value); }); });
    box.ItemPointedAt.add([=, this](int item) {
        if (item == ComboBox::no_item)
            EndPreview(setting);
        else
            ApplyItem(setting, item + 1);
    });
    box.BrowseCancelled.add([=, this] { EndPreview(setting); });
}

// ---- Colour ----
void ObjectDisplayRibbonTool::ApplyColor(const Setting& setting, int color, bool with_feature_warning) {
    if (!HasSelection() || m_data.new_obj.color == color) return;
    // The questions come before the record is touched, so a refusal can return without anything to
    // restore.
    const SketchColors sketches = show_sketch_colors(m_list);
    if (sketches == SketchColors::refused) return;
    const bool asked = BUI__showMonochromeWarning(&m_data) || sketches == SketchColors::turned_on;

    // The warning reads the new colour from the record, so it is put there for the question only.
    // It is taken out again before Preview, because Update must find the colour really shown to
    // restore it after a failure.
    const int shown = std::exchange(m_data.new_obj.color, color);
    if (with_feature_warning && BUI__showWarningIfFacesColoredByFeature(&m_data)) {
        m_data.new_obj.color = m_data.old_obj.color;
        return m_mark.RollBackPendingMark();  // the objects may still show a preview
    }
    m_data.new_obj.color = shown;
    // A colour that came after a question becomes an undo step at once, so the end of the preview
    // doesn't take it back and raise the question anew.
    if (Preview(setting, color) && (asked || BUI__isPartReadOnly(&m_list))) Commit();
}

void ObjectDisplayRibbonTool::SubscribeColor() {
    ObjectColorTool& tool = m_controls->color;
    const Setting setting{&tool, &Values::color, "ColorToolMarkName"};
    tool.ColorChosen.add([=, this](int color) {
        // Only the chosen colour passes true here and so gets the warning about feature colours;
        // pointing at a colour never does.
        Choose(setting, color, [&](int value, bool chosen) { ApplyColor(setting, value, chosen); });
    });
    tool.ColorPreviewed.add([=, this](int color) {
        if (color != ObjectColorTool::no_color) ApplyColor(setting, color, false);
    });
    tool.PreviewEnded.add([=, this] { EndPreview(setting); });
    tool.PaletteOpened.add([this] { UnhighlightObjects(); });
    tool.PaletteClosed.add([this] { HighlightObjects(); });
}

// ---- Translucency ----
void ObjectDisplayRibbonTool::ApplyTranslucency(const Setting& setting, int percent) {
    if (!HasSelection() || m_data.new_obj.trans == percent) return;
    // Owning parts are shut out for this one update. The flag is put back before the test for
    // failure, so an early return can't leave it off.
    const bool owning_parts_allowed = std::exchange(m_data.owning_parts_allowed, false);
    const bool done = Preview(setting, percent, Scope::translucency);
    m_data.owning_parts_allowed = owning_parts_allowed;
    if (!done) return;
    m_data.translucencyChangeNotYetJournaled = true;
    m_data.current_translucency = percent;
    BUI_set_session_translucency(BUI_translucency_on, &m_data.session_translucency);
}

void ObjectDisplayRibbonTool::SubscribeTranslucency() {
    IntegerSlider& slider = m_controls->translucency;
    const Setting setting{&slider, &Values::trans, "TranslucencyMarkName"};
    slider.PositionChanged.add([=, this](int percent) {
        ApplyTranslucency(setting, percent);
        Commit();
    });
    slider.ThumbTracked.add([=, this](int percent, IntegerSlider::Phase phase) {
        // A drag over 10, 20 and 30 makes one step: the first move sets the mark, the others reuse
        // it, and a phase other than moving makes it visible.
        if (phase == IntegerSlider::Phase::moving) return ApplyTranslucency(setting, percent);
        m_mark.KeepPendingMark();
        HighlightObjects();
    });
}

// ---- Which control does what ----
void ObjectDisplayRibbonTool::Subscribe() {
    Controls& controls = *m_controls;
    SubscribeColor();
    SubscribeTranslucency();
    SubscribeList(controls.font, {&controls.font, &Values::font, "LineFontMarkName"});
    SubscribeList(controls.width, {&controls.width, &Values::width, "LineWidthMarkName"});
    SubscribeList(controls.facet_display,
                  {&controls.facet_display, &Values::facet_display, "FacetBodyDisplayMarkName"});

    const auto apply_layer = [this](int layer) {
        const int present = m_data.new_obj.layer;
        const bool is_new = layer && bui_Layer_Validate(layer);  // 0 leaves the objects where they are
        // A 0 or an invalid layer is replaced by the present one. ApplyAtOnce then writes nothing,
        // but its Commit shows the present layer in the box again.
        ApplyAtOnce({&m_controls->layer, &Values::layer, "LayerMarkName"}, is_new ? layer : present);
    };
    const auto apply_sample = [this](int sample) {
        ApplyAtOnce({&m_controls->sample, &Values::facet_sample, "FacetBodySampleRateMarkName"}, sample);
    };
    controls.layer.ValueEntered.add(apply_layer);
    // Leaving the box after a value was entered reports it a second time. The record holds it by
    // then, so no second undo step arises.
    controls.layer.FocusLeft.add(apply_layer);
    controls.sample.ValueEntered.add(apply_sample);
    controls.sample.FocusLeft.add(apply_sample);

    const auto subscribe_toggle = [this](Toggle& toggle, Field field, const char* mark_key) {
        toggle.StateChanged.add([this, setting = Setting{&toggle, field, mark_key}](int state) {
            // A click on a mixed toggle gives yes for all the objects, whatever state the control
            // reports; after that the reported state counts.
            ApplyAtOnce(setting, m_data.new_obj.*setting.field == NO_CHANGE_OPTION ? YES_OPTION : state);
        });
    };
    subscribe_toggle(controls.shaded, &Values::shaded, "PartiallyShadedMarkName");
    subscribe_toggle(controls.face_analysis, &Values::face_anal, "FaceAnalysisMarkName");
}

}  // namespace QDS::DisplayUI
