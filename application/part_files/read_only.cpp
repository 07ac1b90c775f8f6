// Who works in a part that can't be saved in its place is told before he has done anything.
#include <set>

#include "application/start.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static void tell() {
    static auto& told = *new std::set<tag_t>;
    const tag_t part = CONTEXT_ask_work_part();
    if (part && PART_ask_read_only(part) && told.insert(part).second)
        UI_print(PART_name_for_display(part) + " is read-only. Save As writes it elsewhere.");
}

namespace {
struct WorkPartListener final : QDS::Part::Context::IContextEventListener {
    const char* GetContextEventListenerName() override { return "read-only parts"; }
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        if (event->IsPostNotificationEvent()) EVT_add_workproc(tell);
    }
} listener;
}  // namespace

static const SessionStep step{
    {.name = "read-only parts", .start = [] { QDS::Part::Context::AddContextEventListener(&listener, 5); }}};
