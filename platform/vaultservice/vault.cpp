#include "vaultservice/vault.h"

#include "vaultservice/call_meter.h"

VAULT_service_s& VAULT_service() {
    static auto& service = *new VAULT_service_s;
    return service;
}

bool VAULT_is_managed_name(const std::string& file) { return VAULT_service().active && file.starts_with(VAULT_prefix); }

static VAULT_revision_s find(const std::string& file) {
    const auto found = VAULT_service().revisions.find(file);
    return found == VAULT_service().revisions.end() ? VAULT_revision_s() : found->second;
}

std::shared_ptr<const std::string> VAULT_read(const std::string& file) {
    const VAULT_call call(VAULT_services);
    return find(file).bytes;
}

bool VAULT_is_locked_by_another(const std::string& file) {
    const VAULT_call call(VAULT_services);
    const std::string user = find(file).locked_by;
    return !user.empty() && user != VAULT_service().user;
}
