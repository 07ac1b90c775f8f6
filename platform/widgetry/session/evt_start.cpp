#include "widgetry/session/evt_start.h"

#include "corebase/listeners.h"

static auto& callbacks = *new QDS::Listeners<std::function<void()>>;

int EVT_add_start_cb(std::function<void()> callback) { return callbacks.add(std::move(callback)); }
void EVT_remove_start_cb(int id) { callbacks.remove(id); }
void EVT_start_event() { callbacks.tell(); }
