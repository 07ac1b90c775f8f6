// The registered clients, as the browser asks them.
#pragma once
#include <vector>

#include "qdutilsint/dbw/dbw.h"

struct DBW_client_s {
    DBW_interest_fn_t is_interested;
    DBW_has_children_fn_t has_children;
    DBW_ask_children_fn_t ask_children;
    DBW_create_node_fn_t create_node;
};
struct DBW_details_client_s {
    DBW_interest_fn_t is_interested;
    DBW_create_details_fn_t create_details;
    DBW_delete_details_fn_t delete_details;
};

// In the order in which they registered; none for a null object.
std::vector<DBW_client_s> DBW__ask_interested_clients(QDS::OM::Object* object);
std::vector<DBW_details_client_s> DBW__ask_interested_details_clients(QDS::OM::Object* object);
