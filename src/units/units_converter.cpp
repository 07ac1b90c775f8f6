/*
 * Runs a single dialog that converts a value between two units of a chosen measure. open() loads
 * the first measure, builds items that point at the converter's own fields, then registers the
 * callbacks that tie it to the session. Editing a value or picking a unit goes through convert(),
 * which recomputes one value from the other. Another measure, or a change in the part's units,
 * goes through load_measure() or follow_part() and ends in show_units(). close() undoes the
 * registrations and is reached from the dialog's buttons, a change of work part, the deletion of a
 * part and program termination.
 */
#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "corebase/sys.h"
#include "modelstore/exp_text.h"
#include "modelstore/part.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/units/units.h"
#include "src/units/units_shared.h"
#include "widgetry/session/evt.h"

using namespace QDS::Part::Unit;
namespace Context = QDS::Part::Context;

namespace {

class UnitsConverter final : public Context::IContextEventListener {
public:
    static void open();
    static void close();

private:
    // Null while no dialog is up. It is static so that callbacks without captures can reach the
    // converter.
    static inline std::shared_ptr<UnitsConverter> shown;  // there is one at a time

    void OnActiveContextEvent(const Context::ActiveContextEvent* event) override {
        // Waits for the notification after the change; an earlier one for the same change is
        // ignored.
        if (event->IsWorkPartChangeEvent() && event->IsPostNotificationEvent()) close();
    }
    const char* GetContextEventListenerName() override { return "UnitsConverter_ContextEventListener"; }

    MT_items make_items();
    void load_measure();
    void show_units();
    void choose_measure();
    void follow_part();
    const double* convert(const double* changed);

    // m_measure is an index into this list, and names() fills the menu in the same order.
    const MeasureRefVector m_measures = UNITS__ask_measures();
    int m_measure = 0;
    TypeRefVector m_units;  // of that measure
    // Both are rows of the unit menus and indexes into m_units, so they must be set again whenever
    // that list changes.
    int m_from_unit = 0, m_to_unit = 0;
    double m_from = 1, m_to = 1;

    DLG_cb_data_s* m_dialog = nullptr;
    CALLBACK_registered_fn_s* m_on_delete_part = nullptr;
    int m_on_event = 0;
};

// Without the last digit, which is the arithmetic's: 15 hands are 5 feet, not 4.999999999999999.
double convert_value(TypeRef from, TypeRef to, double value) {
    // Goes through the formatted text and back, so the result has no more digits than
    // EXP_format_value() writes.
    return std::atof(EXP_format_value(Convert(from, to, value)).c_str());
}

MT_rows symbols(const TypeRefVector& units) {
    MT_rows rows;
    for (const TypeRef unit : units) rows.emplace_back(GetLocalizedSymbol(unit));
    return rows;
}

MT_rows names(const MeasureRefVector& measures) {
    MT_rows rows;
    for (const MeasureRef measure : measures) {
        ERROR_lprintf("name = %s\n", GetLocalizedName(measure));
        ERROR_lprintf("copied name = %s\n", rows.emplace_back(GetLocalizedName(measure)).c_str());
    }
    return rows;
}

// ---- The values ----
// Answers the other one.
const double* UnitsConverter::convert(const double* changed) {
    // The argument is compared by address, not by value: &m_to converts backwards, while &m_from,
    // which the unit menus pass as well, converts forwards. The returned address tells the caller
    // which field to redraw.
    const TypeRef from = m_units.at(m_from_unit), to = m_units.at(m_to_unit);
    if (changed == &m_to) {
        m_from = convert_value(to, from, m_to);
        return &m_from;
    }
    m_to = convert_value(from, to, m_from);
    return &m_to;
}

// From its usual unit to the next one.
void UnitsConverter::load_measure() {
    const tag_t part = CONTEXT_ask_work_part();
    const MeasureRef measure = m_measures.at(m_measure);
    m_units = GetTypes(part, measure);
    const auto usual = std::ranges::find(m_units, GetDefaultType(part, measure));
    m_from_unit = usual == m_units.end() ? 0 : static_cast<int>(usual - m_units.begin());
    // Wraps round at the end: with three units and the usual one at index 2, the target is index
    // 0. A measure with one unit converts to itself. The list must not be empty, as its size is
    // the divisor.
    m_to_unit = (m_from_unit + 1) % static_cast<int>(m_units.size());
    m_from = 1;
    convert(&m_from);
}

void UnitsConverter::show_units() {
    const MT_rows rows = symbols(m_units);
    for (int* unit : {&m_from_unit, &m_to_unit}) {
        const QDS::Meanwhile kept(*unit);  // the menu goes back to its first row
        mtChangeItemRows(m_dialog, MT_find_item(m_dialog, unit), rows);
    }
    MT_show_values(m_dialog);
}

void UnitsConverter::choose_measure() {
    // m_units still belongs to the measure shown before, so its first unit tells whether the
    // choice is a new one. Picking the same measure again keeps the typed values and units.
    if (GetMeasure(m_units.at(0)) == m_measures.at(m_measure)) return;
    load_measure();
    show_units();
}

// The part gets units of its own, and loses them, while the dialog is open.
void UnitsConverter::follow_part() {
    const TypeRefVector present = GetTypes(CONTEXT_ask_work_part(), m_measures.at(m_measure));
    if (present == m_units) return;
    // A unit that is gone gets the index present.size(), one past the last.
    const auto place = [&](int index) { return std::ranges::find(present, m_units.at(index)) - present.begin(); };
    const auto from = place(m_from_unit), to = place(m_to_unit);
    // True if either unit is gone: with five units present, places 2 and 5 give 5 and start the
    // measure afresh. Otherwise the units are found at their new places and the values stay.
    if (std::max(from, to) == std::ssize(present)) {
        load_measure();
    } else {
        m_units = present;
        m_from_unit = static_cast<int>(from);
        m_to_unit = static_cast<int>(to);
    }
    show_units();
}

// ---- The dialog ----
MT_items UnitsConverter::make_items() {
    const auto converts = [this](const double* changed) {
        return MT_on(MT_CHANGED, [=, this](DLG_cb_data_s* dialog, auto*) {
            mtSetItemValue(dialog, MT_find_item(dialog, convert(changed)), nullptr);
        });
    };
    const auto end = [](auto*, auto*) { close(); };
    return {{MT_OPTION_MENU, nat110("Quantity"), &m_measure, names(m_measures),
             MT_on(MT_CHANGED, [this](auto*, auto*) { choose_measure(); })},
            {MT_SEPARATOR},
            {MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, 2)},
            {MT_REAL, nat110("##34From"), &m_from, converts(&m_from)},
            {MT_OPTION_MENU, nat110("From Unit"), &m_from_unit, symbols(m_units), converts(&m_from)},
            {MT_REAL, nat110("To"), &m_to, converts(&m_to)},
            {MT_OPTION_MENU, nat110("To Unit"), &m_to_unit, symbols(m_units), converts(&m_from)},
            {MT_COLUMNS_END},
            {MT_OK_CB, end},
            {MT_CANCEL_CB, end},
            {MT_PANIC_CB, end}};
}

void UnitsConverter::open() {
    constexpr int dialog_number = 6917, listener_level = 8;
    const std::string title = nat110("Units Converter");
    // A second call while the dialog is up does nothing.
    if (shown || !UNITS__need_work_part(title)) return;
    const auto converter = std::make_shared<UnitsConverter>();
    // Must come before make_items(), which fills both unit menus from m_units.
    converter->load_measure();
    MT_items items = converter->make_items();
    items.push_back({MT_DESTROY_CB, [converter](auto*, auto*) {}});  // the items point into it
    converter->m_dialog =
        MT_create_persistent_dialog(nat110("select unit type to convert"), title, items, {dialog_number});
    // Set before the callbacks are registered, because they reach the converter through it.
    shown = converter;
    shown->m_on_event = EVT_add_event_cb([] { shown->follow_part(); });
    shown->m_on_delete_part = PART_add_delete_part_cb(
        [](int, void*, void*) -> void* {
            close();
            return nullptr;
        },
        nullptr);
    Context::AddContextEventListener(shown.get(), listener_level);
    HELP_push_context("scn_units_convert");
    SYS_register_termination_fn(close);
    MT_manage_persistent_dialog(shown->m_dialog);
}

void UnitsConverter::close() {
    // Emptied first, so a call of close() made during the teardown, or at termination after the
    // dialog has gone, returns at once. The local pointer keeps the converter alive until its
    // callbacks and dialog are removed.
    const auto closed = std::exchange(shown, nullptr);
    if (!closed) return;
    Context::RemoveContextEventListener(closed.get());
    CALLBACK_remove_function(closed->m_on_delete_part);
    EVT_remove_event_cb(closed->m_on_event);
    MT_delete_persistent_dialog(closed->m_dialog);
    HELP_pop_context();
}

}  // namespace

void UNITS_build_converter_dialog() { UnitsConverter::open(); }
