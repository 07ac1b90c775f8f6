#include "widgetry/windows/dde.h"

static DDE_port* other_port = nullptr;

DDE_port& DDE_ask_port() {
    static DDE_port own;
    return other_port ? *other_port : own;
}
void DDE_set_port(DDE_port* port) { other_port = port; }
