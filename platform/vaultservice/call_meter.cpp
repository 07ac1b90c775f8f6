#include "vaultservice/call_meter.h"

#include "corebase/clock.h"
#include "corebase/cpu_time.h"

static int depth = 0;  // of calls within each other

VAULT_meter_s& VAULT_meter() {
    static VAULT_meter_s meter;
    return meter;
}

VAULT_call::VAULT_call(VAULT_layer_e layer)
    : m_layer(layer), m_cpu(CLOCK_ask_cpu_seconds()), m_real(CLOCK_ask_seconds()) {
    ++depth;
}
VAULT_call::~VAULT_call() {
    if (--depth) return;
    auto& [calls, cpu, real] = VAULT_meter().layers[m_layer];
    ++calls;
    cpu += CLOCK_ask_cpu_seconds() - m_cpu;
    real += CLOCK_ask_seconds() - m_real;
}
