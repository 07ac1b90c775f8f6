// How many calls the session has made to the data-management service, and the time they took.
#pragma once
#include <array>

#include "corebase/database.h"

enum VAULT_layer_e { VAULT_integration, VAULT_queries, VAULT_business, VAULT_services, VAULT_layer_count };

struct VAULT_meter_s {
    struct Layer {
        int calls = 0;
        double cpu = 0, real = 0;  // seconds
    };
    std::array<Layer, VAULT_layer_count> layers{};
    DB_meter_s sql{};  // of the vault's file; its time is also in that of the calls
};
VAULT_meter_s& VAULT_meter();

class VAULT_call {  // from here to the end of the block; of calls within each other only the outermost counts
public:
    explicit VAULT_call(VAULT_layer_e layer);
    VAULT_call(const VAULT_call&) = delete;
    ~VAULT_call();

private:
    VAULT_layer_e m_layer;
    double m_cpu, m_real;
};
