// The history of the parts that were displayed, and of the palette entries that were used.
#include "qdutilsint/palettes/history.h"

#include "application/start.h"
#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"

namespace {
class DisplayedParts final : public QDS::Part::Context::IContextEventListener {
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        const tag_t part = event->GetNew().root_part;
        if (event->IsPreNotificationEvent() || !event->IsRootPartChangeEvent() || !part || PART_is_new(part)) return;
        const std::string file = PART_ask_filename_of_part(part), name = PART_name_for_display(part);
        const HIST_PAL_item_s item{file.c_str(), name.c_str(), false};
        ERROR_contain([&] { HIST_PAL_append_item(&item); });
    }
    const char* GetContextEventListenerName() override { return "History"; }
} displayed_parts;
}  // namespace

static void start_history() {
    HIST_PAL_register_palette();
    QDS::Part::Context::AddContextEventListener(&displayed_parts, 5);
}
static void stop_history() {
    QDS::Part::Context::RemoveContextEventListener(&displayed_parts);
    HIST_PAL_save_history();
}
static const SessionStep step{{.name = "palettes: history", .start = start_history, .stop = stop_history}};
