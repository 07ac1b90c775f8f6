// The dialog's items, and what they do while it is up.
#include <algorithm>
#include <deque>
#include <utility>

#include "corebase/localize.h"
#include "qdutilsint/layers/bui_layer.h"
#include "src/object_display/object_modify.h"
#include "undoledger/undo.h"
#include "viewkit/visual_options.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/mt_pages.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using namespace QDS::ObjectModify;

// ---- What OK, Apply and the preview check ----
static bool layer_valid(int old_layer, int new_layer) {
    // An unchanged layer passes without being validated, so objects already on a layer that
    // bui_Layer_Validate would refuse can still have their other settings changed. 0 passes too,
    // because send_basics does not send it as a new layer.
    return new_layer == old_layer || new_layer == 0 || bui_Layer_Validate(new_layer);
}
// Either both counts are real, from 0 up to BUI_most_grid_lines, or both are -1. So 0 and 5 pass,
// -1 and -1 pass, and 5 and -1 fail.
static bool grid_counts_valid(int u, int v) {
    return u >= 0 && v >= 0 ? std::max(u, v) <= BUI_most_grid_lines : u == -1 && v == -1;
}
// Called only once grid_counts_valid has failed. If both counts still lie between -1 and the
// limit, the fault must be a lone -1: 5 and -1 give the first message, while -2 and 5 give the
// second.
static void ReportGridCountProblem(Values& values) {
    const bool in_range =
        std::min(values.uGrid, values.vGrid) >= -1 && std::max(values.uGrid, values.vGrid) <= BUI_most_grid_lines;
    mtErrorDialog(
        nat110(title),
        {nat110(in_range ? "If either U or V is -1, then both must be -1."
                         : "Grid counts (U and V) must be greater than or equal to -1 and no more than 10000")});
    // The pair of -1 passes the next check, and grid_counts_changed_and_valid turns it down, so
    // after the reset no grid is sent to the objects until new counts are entered.
    values.uGrid = values.vGrid = -1;
}

// Both checks run before either value is reset, so one call repairs both. It still returns false
// after the repair, which tells accept_fields to show the reset values instead of going on.
bool ObjectModify::validate_layer_and_grid(Data* data) {
    Values& values = data->new_obj;
    const bool good_layer = layer_valid(data->old_obj.layer, values.layer);
    const bool good_grid = grid_counts_valid(values.uGrid, values.vGrid);
    if (!good_layer) values.layer = data->old_obj.layer;
    if (!good_grid) ReportGridCountProblem(values);
    return good_layer && good_grid;
}

// A colour of 0 or less is never sent by send_basics, so there is nothing to ask. The monochrome
// warning cannot stop the change, as its result is not used here; only the warning about faces
// coloured by feature can, and it is consulted even if the colour is unchanged.
bool ObjectModify::confirm_color(Data* data) {
    if (data->new_obj.color <= 0) return true;
    if (data->new_obj.color != data->old_obj.color) BUI__showMonochromeWarning(data);
    return !BUI__showWarningIfFacesColoredByFeature(data);
}

namespace {

constexpr int layer_locked_state = 442;  // of the main menu bar
constexpr int normal_facets = 1;         // the row of the facet display that shows no points

MT_attribute sensitive(bool is) { return {MT_SENSITIVE, is}; }
constexpr System::L10N::Localizer localize{source, title};

// The items hold addresses inside the record, m_slid_to and m_folds, and their callbacks capture
// this object. It therefore cannot be copied, and it has to outlive the dialog that shows its
// items.
class AttributesDialog {
public:
    explicit AttributesDialog(Data& data) : m_data(data) {
        // Must come before the pages are built, since add_entry and add_font take the addresses of
        // single elements of ao_data.
        m_data.ao_data = OBJ_MOD_get_ao_data();
        add({MT_TABS});
        add_general_page();
        add_analysis_page();
        add({MT_TABS_END});
        add({MT_SEPARATOR, "", MT_attribute(MT_VISIBLE, false)});
        add(MT_make_response_button("##34Inherit", to_inherit));
        add({MT_BUTTON, "Re-highlight Objects",
             MT_on(MT_ACTIVATED, [this](auto*, auto*) { SEL_highlight_list(m_data.sel_list); })});
        add(MT_make_response_button("Select New Objects", to_select_new));
        add({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { postconstructor_cb(dialog); }});
        add({MT_APPLY_CB, [this](DLG_cb_data_s* dialog, auto*) { bui_Object_ModifyApply(dialog); }});
    }
    AttributesDialog(const AttributesDialog&) = delete;
    const MT_items& items() const { return m_items; }

private:
    MT_item_s& add(MT_item_s item) { return m_items.emplace_back(std::move(item)); }
    // Gives the index of the item added last. The page builders call it straight after adding
    // MT_TAB_PAGE, before another item moves the count on.
    int last_number() const { return static_cast<int>(m_items.size()) - 1; }
    // Whatever fill adds lands between the start and the end item, so groups and columns nest by
    // nesting the calls. The fold state is stored in m_folds and the item keeps its address.
    void group(const char* label, bool expanded, const auto& fill) {
        add({MT_GROUP, label, &m_folds.emplace_back(expanded)});
        fill();
        add({MT_GROUP_END});
    }
    // AddUI works on an empty item that has already been appended, so the menu takes its place in
    // the order of the dialog. The item is returned so that callers can set its sensitivity or add
    // callbacks afterwards.
    MT_item_s& add_menu(const auto& menu, int* row, const std::string& label) {
        MT_options_s options;
        menu.AddUI(0, &add({}), row, label.c_str(), 0, options);
        return m_items.back();
    }

    // The third state can be chosen only while the objects differ.
    MT_item_s& add_three_states(const std::string& label, int* value, bool& is_mixed) {
        is_mixed = *value == NO_CHANGE_OPTION;
        // is_mixed is captured by reference and lies in the record, not in this function. When
        // send_switch clears it after sending a definite value, the toggle starts to refuse the
        // third state while the dialog is still up.
        const auto keep_to_two = [value, &is_mixed](DLG_cb_data_s* dialog, QDUI_value_cb_s* changed) {
            // While the objects differ the third state is a legitimate choice. Otherwise arriving
            // at it is turned into "yes", first in the record and then on the screen.
            if (is_mixed || *value != NO_CHANGE_OPTION) return;
            *value = YES_OPTION;
            mtSetItemValue(dialog, changed->item, nullptr);
            dialog->item(changed->item).on_off_only = true;  // or pressing it would never lead to "off"
        };
        return add({MT_TOGGLE, label, value, MT_attribute(MT_ON_OFF_ONLY, !is_mixed), MT_on(MT_CHANGED, keep_to_two)});
    }

    // ---- General ----
    void add_general_page() {
        add({MT_TAB_PAGE, "##07General"});
        if (!m_data.ao_selected) m_first_page = last_number();
        group("##06Basic", true, [this] { add_basics(); });
        group("Shaded Display", true, [this] { add_shading(); });
        group("Wireframe Display", false, [this] { add_wireframe(); });
        group("Facet Body", false, [this] { add_facets(); });
        group("Point", false, [this] { add_points(); });
        group("Settings", false, [this] { add_settings(); });
        add({MT_TAB_PAGE_END});
    }
    void add_basics() {
        add({MT_INTEGER, "Layer", &m_values.layer, sensitive(!smUI_is_in(layer_locked_state))});
        add({MT_LABEL, "Color", MT_enabled_if([this] { return m_data.ao_selected || !m_data.only_images_selected; })});
        add({MT_COLOR_BUTTON, "", &m_values.color, MT_attribute(MT_IN_SAME_ROW)});
        // This call asks for refreshed fonts, whereas the analysis menus and send_basics pass
        // false. The General page is built before the Analysis page, so the refresh comes before
        // those uses.
        add_menu(*get_line_font_ui(true), &m_values.font, DisplayUI::ILineFontUI::GetTitle()).sensitive =
            !m_data.only_points_selected;
        add_menu(get_line_width_ui(), &m_values.width, "Width");
        // Shown under the same two options that send_names_and_points tests before it sends the
        // value, so the two conditions have to be kept alike.
        add_three_states(localize("DisplayObjectName_label", "Display Object Name"), &m_values.show_object_name,
                         m_data.mixed.show_object_name)
            .visible = VISOPT_options().names_shown && VISOPT_options().names_by_object;
    }
    void add_shading() {
        // Serves both dragging and the final change of the scale. The two may report the same
        // percentage, which translucencyDragCB drops by comparing it with the value it already
        // holds.
        const auto preview = [this](DLG_cb_data_s* dialog, auto*) { translucencyDragCB(dialog); };
        add({MT_LABEL, "Translucency",
             MT_enabled_if([this] { return m_data.ao_selected || m_data.canTranslucencyBeChangedForAnyEntity; })});
        add({MT_SCALE, "", &m_slid_to, MT_scale_options_s{0, 100}, MT_attribute(MT_IN_SAME_ROW),
             MT_on(MT_CHANGED, preview), MT_on(MT_DRAGGED, preview)});
        add_three_states("Partially Shaded", &m_values.shaded, m_data.mixed.partial_shaded);
        add_three_states("Face Analysis", &m_values.face_anal, m_data.mixed.face_analysis);
    }
    void add_wireframe() {
        add_three_states("Show Poles", &m_values.pole_display, m_data.mixed.pole_display).sensitive =
            m_data.num_bsurf_faces > 0;
        add_three_states("Show Knots", &m_values.knot_display, m_data.mixed.knot_display).sensitive =
            m_data.num_bsurf_faces > 0;
        add({MT_INTEGER, "U", &m_values.uGrid, sensitive(m_data.grid_editable)});
        add({MT_INTEGER, "V", &m_values.vGrid, sensitive(m_data.grid_editable)});
    }
    void add_facets() {
        const auto log = [](const char* callback) {
            if (ERROR_ask_checking_level() > 0) ERROR_lprintf("%s executed\n", callback);
        };
        // The sample field is found by the address of the value it edits. Row 1, Normal, turns it
        // off; the other rows turn it on, row 0 for no change included. postconstructor_cb makes
        // the same decision for the opening state.
        const auto chosen = [this, log](DLG_cb_data_s* dialog, QDUI_value_cb_s* row) {
            mtChangeItemSensitivity(dialog, MT_find_item(dialog, &m_values.facet_sample),
                                    row->integer != normal_facets);
            log("facet_marker_ch_cb");
        };
        add({MT_OPTION_MENU, "Display", &m_values.facet_display,
             MT_rows{"##15No Change", "##10Normal", "##11Point", "Plus Sign", "Asterisk", "Circle", "Pound Sign",
                     "##02Cross", "Grid Point", "##05Square", "Triangle", "##01Diamond", "Centerline"},
             sensitive(m_data.found.facet_body_selected), MT_on(MT_ACTIVATED, chosen)});
        add({MT_INTEGER, "Display Sample", &m_values.facet_sample, sensitive(m_data.found.facet_body_selected),
             MT_on(MT_CHANGED, [log](auto*, auto*) { log("facet_sample_ch_cb"); })});
    }
    void add_points() {
        // Row 0 means no change and is skipped by send_names_and_points; other rows go through
        // point_symbol_option_to_marker. The bitmaps are listed in the order of the rows, one for
        // each.
        add({MT_OPTION_MENU, localize("PointSymbol_label", "Point Symbol"), &m_values.point_symbol,
             MT_rows{"No Change", "Point", "Filled Circle"},
             sensitive(m_data.found.point_selected && m_data.found.point_marker_editable)})
            .row_bitmaps = {"mark_none_sc", "point_black", "circle_filled_black"};
        add_three_states(localize("PointShowThrough_label", "Show Through"), &m_values.point_show_through,
                         m_data.mixed.point_show_through)
            .sensitive = m_data.found.point_selected;
    }
    void add_settings() {
        add({MT_TOGGLE, "Apply to All Faces of Selected Body", &m_data.int_apply_to_all_faces,
             sensitive(m_data.solid_body_selected)});
        add({MT_TOGGLE, "Apply Changes to Owning Part", &m_data.int_apply_to_owning_parts,
             MT_attribute(MT_VISIBLE, !m_data.is_fem_or_simulation_part),
             sensitive(m_data.owning_parts_allowed && !m_data.is_fem_or_simulation_part)});
    }

    // ---- Analysis: the items follow the entries of the record. Colours and fonts are named after their rows. ----
    void add_analysis_page() {
        // The entries are handed out by counting, so the order of the calls below decides which
        // element of ao_data an item edits. Moving, adding or dropping a line shifts the ones
        // after it in the same section.
        add({MT_TAB_PAGE, "Analysis"});
        if (m_data.ao_selected) m_first_page = last_number();
        group("Surface Continuity Display", true, [this] { add_continuity(); });
        // Uses eight consecutive entries: colour and font for Base, then a switch, colour and font
        // each for Needle and Cap.
        const auto comb = [this] {
            add_line(MT_LABEL, "Base");
            add_line(MT_TOGGLE, "Needle");
            add_line(MT_TOGGLE, "Cap");
        };
        section("Section Analysis Display", OBJ_msao, comb);
        section("Curve Analysis Display", OBJ_caao, [this] {
            add_line(MT_LABEL, "Needle");
            add_line(MT_TOGGLE, "Cap");
        });
        section("Surface Intersection Display", OBJ_siao, comb);
        // Uses three entries: the needle's colour and font, then the marker's colour. The Marker
        // label takes none, and there is no font for it.
        section("Deviation Gauge Display", OBJ_ddao, [this] {
            add_line(MT_LABEL, "Needle");
            add({MT_LABEL, "Marker"});
            add_entry(MT_COLOR_BUTTON, "Marker Color");
        });
        section("Highlight Line Display", OBJ_hpao, [this] { add_line(MT_LABEL, "Highlight Line"); });
        add({MT_TAB_PAGE_END});
    }
    void columns(int count, const auto& fill) {
        add({MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, count)});
        fill();
        add({MT_COLUMNS_END});
    }
    // Restarts the count at the section's own first entry, so a section does not depend on how
    // many entries the one before it used. The count must be set before fill runs.
    void section(const char* label, OBJ_ao_entry_e first, const auto& fill) {
        m_entry = first;
        group(label, false, [&] { columns(3, fill); });
    }
    // Relies on m_entry still having its initial value OBJ_scao, so it has to run before any
    // section. Each order takes four entries: G0 takes offsets 0 to 3, G1 4 to 7, G2 8 to 11 and
    // G3 12 to 15. The needle and cap fonts then take 16 and 17.
    void add_continuity() {
        // Six items are added per order, the label and the separator included, so that each order
        // fills exactly one row.
        columns(6, [this] {
            for (const std::string order : {"G0", "G1", "G2", "G3"}) {
                add({MT_LABEL, order + " :"});
                add_entry(MT_TOGGLE, "Needle");
                add_entry(MT_COLOR_BUTTON, order + " Needle Color");
                add({MT_SEPARATOR});
                add_entry(MT_TOGGLE, "Cap");
                add_entry(MT_COLOR_BUTTON, order + " Cap Color");
            }
        });
        add({MT_SEPARATOR});
        columns(2, [this] {
            for (const std::string line : {"Needle", "Cap"}) {
                add({MT_LABEL, line});
                add_font(line);
            }
        });
    }
    // Adds three items, one row of a section. A toggle as head uses an entry of its own, so the
    // line uses three entries; a label uses none, which leaves two.
    void add_line(MT_item_kind head, const std::string& name) {
        if (head == MT_TOGGLE)
            add_entry(MT_TOGGLE, name);
        else
            add({MT_LABEL, name});
        add_entry(MT_COLOR_BUTTON, name + " Color");
        add_font(name);
    }
    void add_entry(int kind, const std::string& label) {
        // Copied into a local because the callback runs long after m_entry has moved on. A change
        // is passed to OBJ_MOD_set_ao_entry under this number, besides the item being bound to the
        // same element of ao_data.
        const int entry = m_entry++;
        add({kind, label, &m_data.ao_data[entry], MT_on(MT_CHANGED, [entry](auto*, QDUI_value_cb_s* value) {
                 OBJ_MOD_set_ao_entry(entry, value->integer);
             })});
    }
    void add_font(const std::string& name) {
        const int entry = m_entry++;
        add_menu(*get_line_font_ui(false), &m_data.ao_data[entry], name + " Font")
            .callbacks.emplace_back(MT_ACTIVATED, [entry](auto*, QDUI_value_cb_s* row) {
                // Row 0 is not passed on, unlike in add_entry, where 0 is a real value for a
                // switch that is off.
                if (row->integer) OBJ_MOD_set_ao_entry(entry, row->integer);
            });
    }

    // ---- Callbacks ----
    void postconstructor_cb(DLG_cb_data_s* dialog) const {
        const auto disable = [dialog](bool condition, std::initializer_list<const int*> values) {
            for (const int* value : values)
                if (condition) mtChangeItemSensitivity(dialog, MT_find_item(dialog, value), false);
        };
        disable(m_data.old_obj.facet_display == normal_facets, {&m_values.facet_sample});
        disable(m_data.only_view_labels_selected, {&m_values.font});
        MT_set_active_property_page(dialog, m_first_page);
        // With analysis objects selected, the limits below do not apply, so the fields of the
        // General page stay as they were built.
        if (m_data.ao_selected) return;
        // Handled apart from the lists below because the scale edits a string, while disable takes
        // addresses of integers.
        if (!m_data.canTranslucencyBeChangedForAnyEntity)
            mtChangeItemSensitivity(dialog, MT_find_item(dialog, &m_slid_to), false);
        disable(m_data.only_grids_selected, {&m_values.font, &m_values.width, &m_values.shaded, &m_values.face_anal});
        disable(m_data.only_images_selected, {&m_values.color, &m_values.shaded, &m_values.face_anal});
        disable(m_data.only_point_cloud_selected, {&m_values.shaded, &m_values.face_anal});
        disable(m_data.only_cae_objs_selected, {&m_values.face_anal});
    }
    // Shared by Apply and the translucency preview. The session's reach is stored only after the
    // fields have passed.
    bool accept_fields(DLG_cb_data_s* dialog) {
        if (!validate_layer_and_grid(&m_data)) {
            // The validation has reset the record but not the screen. All three fields are shown
            // anew, whichever of them was wrong.
            for (const int* value : {&m_values.layer, &m_values.uGrid, &m_values.vGrid})
                mtSetItemValue(dialog, MT_find_item(dialog, value), nullptr);
            return false;
        }
        session.apply_to_all_faces = m_data.int_apply_to_all_faces;
        session.apply_to_owning_parts = m_data.int_apply_to_owning_parts;
        return true;
    }
    void bui_Object_ModifyApply(DLG_cb_data_s* dialog) {
        const Trace traced(__func__);
        if (!accept_fields(dialog) || !confirm_color(&m_data)) return;
        if (!BUI__object_modify_update(BUI_apply, &m_data, false, BUI_journalled)) return;
        // Set only after the update has succeeded. It is the value that discard_unapplied_changes
        // returns to, so a failed Apply must leave the earlier one in place.
        m_data.current_translucency = m_values.trans;
        BUI_reset_session_translucency(BUI_apply, &m_data.session_translucency);
    }
    // Reached only when the scale is back at current_translucency, so discard_unapplied_changes
    // finds no difference to send and has just the preview to undo.
    void take_preview_back() {  // setting the first value anew would take from the objects that they only inherit it
        discard_unapplied_changes(&m_data);
        // The last preview left its own value in old_obj. With 30 applied and 60 previewed,
        // old_obj holds 60 while the record is back at 30, and send_translucency would take that
        // for a change. The journal flag is cleared for the same reason.
        m_data.old_obj.trans = m_values.trans;
        m_data.translucencyChangeNotYetJournaled = false;
    }
    void translucencyDragCB(DLG_cb_data_s* dialog) {
        const int percent = std::stoi(m_slid_to);
        // The new value is stored before the fields are checked, since the update reads it from
        // the record. An unchanged percentage ends here, without a new modification.
        if (std::exchange(m_values.trans, percent) == percent || !accept_fields(dialog)) return;
        if (m_values.trans == m_data.current_translucency) return take_preview_back();
        // Switched off for the preview only, so that send_reach sends false for owning parts and
        // leaves the session's choice alone. It must be put back after the update.
        const bool allowed = std::exchange(m_data.owning_parts_allowed, false);
        // With add_undo_marks off, the update sets no mark that could be undone. One hidden change
        // is opened at the first step instead and kept for the following steps, until an Apply or
        // a discard lets go of it.
        if (!m_data.add_undo_marks && !m_data.unmarked_preview)
            m_data.unmarked_preview = std::make_shared<UNDO_change>(title, UNDO_hidden);
        BUI__object_modify_update(BUI_preview, &m_data, true, BUI_unjournalled);
        // The preview ran unjournalled. The flag makes the next journalled update send the value
        // even if it finds no difference.
        m_data.translucencyChangeNotYetJournaled = true;
        m_data.owning_parts_allowed = allowed;
        BUI_set_session_translucency(BUI_translucency_for_now, &m_data.session_translucency);
    }

    Data& m_data;
    // Members are initialised in the order of their declaration: m_values needs m_data, and
    // m_slid_to reads m_values.
    Values& m_values = m_data.new_obj;
    // The scale's own, so that its callback sees what is new. Empty while the objects differ.
    std::string m_slid_to = m_values.trans < 0 ? "" : std::to_string(m_values.trans);
    MT_items m_items;
    int m_first_page = 0;      // the number of its item
    // A deque, since adding at its end leaves the addresses of earlier elements valid, and the
    // groups keep those addresses. A vector of bool has no separate bools to point at.
    std::deque<bool> m_folds;  // of the groups: expanded
    int m_entry = OBJ_scao;    // of the analysis settings: the next to get an item
};

}  // namespace

// The dialog object is a local that lives until mtDialogExtended returns, which keeps the
// addresses held by its items valid while they are in use.
int ObjectModify::run_attributes_dialog(Data* data, const MT_attributes_s& attributes) {
    AttributesDialog dialog(*data);
    return mtDialogExtended(nat110("Choose settings to edit"), nat110(title), dialog.items(), attributes);
}
