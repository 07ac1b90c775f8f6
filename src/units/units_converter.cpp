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

constexpr int dialog_number = 6917, listener_level = 8;

static void units_converter_close();

namespace {

struct units_converter_data_s {
    const MeasureRefVector measures = UNITS__ask_measures();
    int measure_index = 0;
    TypeRefVector units;  // of that measure
    int from_index = 0, to_index = 0;
    double from_value = 1, to_value = 1;
};

class UnitsConverterContextEventListener final : public Context::IContextEventListener {
public:
    void OnActiveContextEvent(const Context::ActiveContextEvent* event) override {
        if (event->IsWorkPartChangeEvent() && event->IsPostNotificationEvent()) units_converter_close();
    }
    const char* GetContextEventListenerName() override { return "UnitsConverter_ContextEventListener"; }
};

UnitsConverterContextEventListener listener;
DLG_cb_data_s* open_dialog = nullptr;
CALLBACK_registered_fn_s* on_delete_part = nullptr;
int on_event = 0;

}  // namespace

static void units_converter_close() {
    if (!open_dialog) return;
    Context::RemoveContextEventListener(&listener);
    CALLBACK_remove_function(std::exchange(on_delete_part, nullptr));
    EVT_remove_event_cb(std::exchange(on_event, 0));
    MT_delete_persistent_dialog(std::exchange(open_dialog, nullptr));
    HELP_pop_context();
}

// Without the last digit, which is the arithmetic's: 15 hands are 5 feet, not 4.999999999999999.
static double convert_value(TypeRef from, TypeRef to, double value) {
    return std::atof(EXP_format_value(Convert(from, to, value)).c_str());
}

static void convert_forwards(units_converter_data_s* data) {
    data->to_value = convert_value(data->units.at(data->from_index), data->units.at(data->to_index), data->from_value);
}

// From its usual unit to the next one.
static void load_measure(units_converter_data_s* data) {
    const tag_t part = CONTEXT_ask_work_part();
    const MeasureRef measure = data->measures.at(data->measure_index);
    data->units = GetTypes(part, measure);
    const auto usual = std::ranges::find(data->units, GetDefaultType(part, measure));
    data->from_index = usual == data->units.end() ? 0 : static_cast<int>(usual - data->units.begin());
    data->to_index = (data->from_index + 1) % static_cast<int>(data->units.size());
    data->from_value = 1;
    convert_forwards(data);
}

static MT_rows symbols(const TypeRefVector& units) {
    MT_rows rows;
    for (const TypeRef unit : units) rows.emplace_back(GetLocalizedSymbol(unit));
    return rows;
}

static MT_rows names(const MeasureRefVector& measures) {
    MT_rows rows;
    for (const MeasureRef measure : measures) {
        ERROR_lprintf("name = %s\n", GetLocalizedName(measure));
        ERROR_lprintf("copied name = %s\n", rows.emplace_back(GetLocalizedName(measure)).c_str());
    }
    return rows;
}

static void show_units(DLG_cb_data_s* dialog, units_converter_data_s* data) {
    const MT_rows rows = symbols(data->units);
    for (int* unit : {&data->from_index, &data->to_index}) {
        const QDS::Meanwhile kept(*unit);  // the menu goes back to its first row
        mtChangeItemRows(dialog, MT_find_item(dialog, unit), rows);
    }
    MT_show_values(dialog);
}

static void quantity_changed(DLG_cb_data_s* dialog, units_converter_data_s* data, QDUI_value_cb_s*) {
    if (GetMeasure(data->units.at(0)) == data->measures.at(data->measure_index)) return;
    load_measure(data);
    show_units(dialog, data);
}

// The part gets units of its own, and loses them, while the dialog is open.
static void follow_part(DLG_cb_data_s* dialog, units_converter_data_s* data) {
    const TypeRefVector present = GetTypes(CONTEXT_ask_work_part(), data->measures.at(data->measure_index));
    if (present == data->units) return;
    const auto place = [&](int index) { return std::ranges::find(present, data->units.at(index)) - present.begin(); };
    const auto from = place(data->from_index), to = place(data->to_index);
    if (std::max(from, to) == std::ssize(present)) {
        load_measure(data);
    } else {
        data->units = present;
        data->from_index = static_cast<int>(from);
        data->to_index = static_cast<int>(to);
    }
    show_units(dialog, data);
}

static void convert(DLG_cb_data_s* dialog, units_converter_data_s* data, QDUI_value_cb_s* changed) {
    const int from = MT_find_item(dialog, &data->from_value), to = MT_find_item(dialog, &data->to_value);
    if (changed->item == to)
        data->from_value =
            convert_value(data->units.at(data->to_index), data->units.at(data->from_index), data->to_value);
    else
        convert_forwards(data);
    mtSetItemValue(dialog, changed->item == to ? from : to, nullptr);
}

static DLG_cb_data_s* units_converter_dialog(const std::string& title) {
    const auto record = std::make_shared<units_converter_data_s>();
    units_converter_data_s* data = record.get();
    load_measure(data);
    const MT_on converts(MT_CHANGED, convert, data);
    // The items keep the record through this.
    const auto close = [record](DLG_cb_data_s*, QDUI_value_cb_s*) { units_converter_close(); };
    const MT_items items{{MT_OPTION_MENU, nat110("Quantity"), &data->measure_index, names(data->measures),
                          MT_on(MT_CHANGED, quantity_changed, data)},
                         {MT_SEPARATOR},
                         {MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, 2)},
                         {MT_REAL, nat110("##34From"), &data->from_value, converts},
                         {MT_OPTION_MENU, nat110("From Unit"), &data->from_index, symbols(data->units), converts},
                         {MT_REAL, nat110("To"), &data->to_value, converts},
                         {MT_OPTION_MENU, nat110("To Unit"), &data->to_index, symbols(data->units), converts},
                         {MT_COLUMNS_END},
                         {MT_OK_CB, close},
                         {MT_CANCEL_CB, close},
                         {MT_PANIC_CB, close}};
    DLG_cb_data_s* dialog =
        MT_create_persistent_dialog(nat110("select unit type to convert"), title, items, {dialog_number});
    on_event = EVT_add_event_cb([=] { follow_part(dialog, data); });
    return dialog;
}

void UNITS_build_converter_dialog() {
    const std::string title = nat110("Units Converter");
    if (open_dialog || !UNITS__need_work_part(title)) return;
    open_dialog = units_converter_dialog(title);
    HELP_push_context("scn_units_convert");
    on_delete_part = PART_add_delete_part_cb(
        [](int, void*, void*) -> void* {
            units_converter_close();
            return nullptr;
        },
        nullptr);
    Context::AddContextEventListener(&listener, listener_level);
    SYS_register_termination_fn(units_converter_close);
    MT_manage_persistent_dialog(open_dialog);
}
