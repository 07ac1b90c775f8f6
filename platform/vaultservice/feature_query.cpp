#include "vaultservice/feature_query.h"

VAULT_feature_query_s& VAULT_feature_query() {
    static auto& query = *new VAULT_feature_query_s;
    return query;
}
