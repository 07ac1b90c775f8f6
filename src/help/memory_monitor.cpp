// The Memory Monitor. It is refreshed after every event, so it touches only the lines whose figures have changed.
#include <algorithm>
#include <optional>

#include "corebase/l10n.h"
#include "corebase/machine.h"
#include "corebase/memory_statistics.h"
#include "corebase/sys.h"
#include "qdutilsint/help/help_menu.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/session/evt.h"

namespace {

std::string with_commas(std::uint64_t number) {
    constexpr int group = 3;
    std::string digits = std::to_string(number);
    for (int place = static_cast<int>(digits.size()) - group; place > 0; place -= group) digits.insert(place, ",");
    return digits;
}

std::string format_bytes(std::uint64_t bytes) {
    constexpr std::uint64_t kilo = 1024, hundred_kilo = 100 * kilo;
    const std::uint64_t kilobytes = bytes / kilo;
    if (bytes < hundred_kilo) return with_commas(bytes);
    if (kilobytes <= hundred_kilo) return with_commas(kilobytes) + "kb";
    if (kilobytes <= hundred_kilo * kilo) return with_commas(kilobytes / kilo) + "Mb";
    return with_commas(kilobytes / kilo / kilo) + "Gb";
}

struct Usage {
    std::uint64_t used, allocated;
};
struct SessionUsage {
    Usage model, undo;
};

// Four areas of the memory manager serve undo, all others the model.
SessionUsage ask_usage() {
    const OM_statistics_s objects = OM_ask_statistics();
    SessionUsage usage{{objects.used, objects.allocated}, {objects.undo_used, objects.undo_allocated}};
    auto areas = SM_ask_area_statistics();
    const auto move_to = [&](Usage& sum, auto area) {
        sum.used += area->used;
        sum.allocated += area->allocated;
        areas.erase(area);
    };
    for (const char* name : {"FR_ZSMARK", "UNDO_QD", "Display Undo", "UNDO"}) {  // the last is part of another name
        auto area = std::ranges::find(areas, name, &SM_area_statistics_s::name);
        if (area == areas.end())
            area = std::ranges::find_if(areas, [&](auto& other) { return other.name.find(name) != std::string::npos; });
        if (area != areas.end()) move_to(usage.undo, area);
    }
    while (!areas.empty()) move_to(usage.model, areas.end() - 1);
    return usage;
}

class Monitor {
public:
    Monitor();
    void show();

private:
    struct Line {
        int item;
        const char* name;
        std::optional<std::uint64_t> bytes{};  // that it shows
    };
    struct Pair {
        Line first, second;
    };

    void dismiss();
    void stop_refreshing();
    void refresh(bool all);
    bool update(Line& line, std::uint64_t bytes);  // whether the figure has changed

    DLG_cb_data_s* m_dialog;
    std::optional<int> m_event_callback;  // while it is shown
    Line m_process{0, "Orvane memory from the OS"};
    Pair m_model{{3, "Model Memory Used"}, {4, "Model Memory Allocated"}};
    Pair m_undo{{7, "Memory Used"}, {8, "Memory Allocated"}};
    Pair m_addresses{{11, "Virtual Address Space Used"}, {12, "Virtual Address Space Available"}};
};

Monitor::Monitor() {
    const MT_item_s figure{MT_LABEL, "Label"}, gap{MT_SEPARATOR};
    const auto heading = [](const char* text) { return MT_item_s{MT_LABEL, nat110(text)}; };
    const MT_item_s button{MT_BUTTON, nat110("Dismiss"), MT_on(MT_ACTIVATED, [this](auto*, auto*) { dismiss(); })};
    m_dialog = MT_create_persistent_dialog("", nat110("Memory Monitor"),
                                           {figure, gap,                                          //
                                            heading("Orvane Model Memory"), figure, figure, gap,  //
                                            heading("Orvane Undo Memory"), figure, figure, gap,   //
                                            heading("Process Memory"), figure, figure, button});
    m_dialog->buttons = {};  // any other way out would leave it refreshing
    SYS_register_termination_fn([this] { stop_refreshing(); });
}

void Monitor::show() {
    if (m_event_callback) return;
    MT_manage_persistent_dialog(m_dialog);
    refresh(true);
    m_event_callback = EVT_add_event_cb([this] { refresh(false); });
}

void Monitor::dismiss() {
    MT_unmanage_persistent_dialog(m_dialog);
    stop_refreshing();
}

void Monitor::stop_refreshing() {
    if (m_event_callback) EVT_remove_event_cb(*m_event_callback);
    m_event_callback.reset();
}

// After an event, one line of each pair changes at most; the second follows with the next event.
void Monitor::refresh(bool all) {
    const auto update_pair = [&](Pair& pair, std::uint64_t first, std::uint64_t second) {
        if (!update(pair.first, first) || all) update(pair.second, second);
    };
    const SYS_machine_s machine = SYS_ask_machine();
    const auto [model, undo] = ask_usage();
    update(m_process, machine.process_bytes);
    update_pair(m_model, model.used, model.allocated);
    update_pair(m_undo, undo.used, undo.allocated);
    update_pair(m_addresses, machine.address_bytes - machine.free_address_bytes, machine.free_address_bytes);
}

bool Monitor::update(Line& line, std::uint64_t bytes) {
    if (std::exchange(line.bytes, bytes) == bytes) return false;
    const std::string text = nat110(line.name) + (": " + format_bytes(bytes));
    if (text != m_dialog->item(line.item).label) mtChangeItemLabel(m_dialog, line.item, text);
    return true;
}

}  // namespace

void QDS::Gateway::CreateMemoryMonitor(int, void*, MB_callback_info_t*) {
    static Monitor monitor;
    monitor.show();
}
