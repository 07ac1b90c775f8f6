// How an expression field looks: what its text item shows and whether it can be edited, its tooltip, and the button
// beside it that tells where the value comes from.
#include "corebase/l10n.h"
#include "src/dlog_comp/expression_field.h"

using ui_data_t = DLOG__comp_ui_data_t;

// A field that shows a formula or a measurement doesn't count as locked here, although its text
// can't be typed over in the LOCKED_FORMULA and LOCKED_MEASURE states. Its menu therefore still
// opens, while these three states keep it shut.
bool DLOG__comp_is_locked(const ui_data_t* ui) {
    return ui->display_state == LOCKED_JQ_DISPLAY || ui->display_state == LOCKED_EXP_DISPLAY ||
           ui->display_state == TABLE_LOCKED_EXP_DISPLAY;
}
// Names the states that allow typing, so a state added later is read-only until it is listed here.
bool DLOG__comp_is_editable(const ui_data_t* ui) {
    return ui->display_state == USER_STRING_DISPLAY || ui->display_state == UNLOCKED_FORMULA_DISPLAY ||
           (ui->display_state == ApplicationControlled && ui->application.allow_edit);
}

namespace {
struct DLOG__indicator_s {
    std::string bitmap, tooltip;
};
}  // namespace
// Bitmap and tooltip for the display state alone; the warning of an unreadable formula is laid
// over it in DLOG__comp_update_tooltip. An application that gave no bitmap gets the usual arrow.
static DLOG__indicator_s ask_indicator(const ui_data_t* ui) {
    switch (ui->display_state) {
        case LOCKED_FORMULA_DISPLAY:
        case UNLOCKED_FORMULA_DISPLAY:
            return {"equals.bmp", nat110("Launch the formula editor")};
        case LOCKED_MEASURE_DISPLAY:
            return {"ruler.bmp", nat110("Launch the measurement tool")};
        case LOCKED_JQ_DISPLAY:
            return {"rulewright.bmp", nat110("Locked by Rulewright")};
        case ApplicationControlled:
            return {ui->application.bitmap.value_or("arrowdropdown.bmp"), ui->application.tooltip.value_or("")};
        case LOCKED_EXP_DISPLAY:
            return {"no_edit.bmp", nat110("Expression is Edit Locked")};
        case TABLE_LOCKED_EXP_DISPLAY:
            return {"locked_by_param_table",
                    QDS::System::L10N::Localize(DLOG_source, "TableLockTipText",
                                                "Expression is locked by an active parameter table",
                                                "The tip when the expression is locked by a parameter table")
                        .to_locale()};
        default:
            return {"arrowdropdown.bmp", ""};
    }
}

void DLOG__comp_update_indicator(ui_data_t* ui) {
    // Kept up to date even without a dialog, because the menu takes its default entry from it.
    ui->plain = ui->display_state != LOCKED_MEASURE_DISPLAY && ui->display_state != ApplicationControlled;
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    const auto [bitmap, tooltip] = ask_indicator(ui);
    MT_change_pixmap(part, DLOG_indicator_item, bitmap);
    MT_set_text_tooltip(part, DLOG_indicator_item, tooltip);
    DLOG__comp_update_editability(ui);
}

// Both have to agree: the toolkit's own switch and the display state. Turning the toolkit's switch
// on therefore doesn't open a field whose state forbids typing.
void DLOG__comp_update_editability(ui_data_t* ui) {
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui))
        mtChangeItemEditability(part, DLOG__comp_ask_text_item(ui), ui->editable && DLOG__comp_is_editable(ui));
}

// Evaluates the formula just for its error text, and gives an empty one if evaluation finds no
// error.
static std::string ask_reason_for_warning(const ui_data_t* ui) {
    const QDS::Formula::Value value = DLOG__comp_evaluate(ui, ui->formula);
    const auto* error = std::get_if<QDS::Formula::Error>(&value);
    return error ? error->text : "";
}

// Sets two tooltips: the indicator's, which may turn into a warning, and that of the text item,
// which spells out the formula.
void DLOG__comp_update_tooltip(ui_data_t* ui) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    int unreadable = 0;
    const std::string& formula = ui->formula;
    const std::string descriptions =
        formula.empty() ? "" : DLOG_format_exp_description_list(QDS::UString(formula), &unreadable).to_locale();
    // A field locked by Rulewright keeps its own bitmap and tooltip even if its formula can't be
    // read.
    const bool warns = unreadable && ui->display_state != LOCKED_JQ_DISPLAY;
    const auto [bitmap, tooltip] =
        warns ? DLOG__indicator_s{"warning.bmp", ask_reason_for_warning(ui)} : ask_indicator(ui);
    MT_change_pixmap(part, DLOG_indicator_item, bitmap);
    MT_set_text_tooltip(part, DLOG_indicator_item, tooltip);

    const auto type = DLOG__comp_ask_type(ui);
    // A plain number such as 25 needs no explaining, but a formula such as p1*2 does, even when no
    // description was found for it. A type of the caller's own can't be tested for a literal, so
    // there only descriptions count.
    const bool tells = !descriptions.empty() || (type && !formula.empty() && !DLOG__comp_is_literal(*type, formula));
    if (!tells && !ui->tooltip_from_formula) return;  // it may be the application's
    // Remembers that the tooltip came from here. When the formula gives way to a constant, the
    // next call finds the flag set, clears the tooltip once and then leaves it alone.
    ui->tooltip_from_formula = tells;
    MT_set_text_tooltip(part, DLOG__comp_ask_text_item(ui),
                        !tells ? "" : formula + (descriptions.empty() ? "" : "\n" + descriptions));
}

void DLOG__comp_refresh_text_item(ui_data_t* ui) {
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui))
        mtSetItemValue(part, DLOG__comp_ask_text_item(ui), &ui->display);
}

// The indicator comes before the tooltip because it would put the normal bitmap back over a
// warning.
void DLOG__comp_show_text(ui_data_t* ui) {
    DLOG__comp_refresh_text_item(ui);
    DLOG__comp_update_indicator(ui);
    DLOG__comp_update_tooltip(ui);  // last, so that its warning stays
}
