#include "dbw_clients.h"

#include "corebase/error.h"

constexpr const char* source = "dbw_clients";

template <class Client> static std::vector<Client>& registered() {
    static std::vector<Client> clients;  // libraries register before main
    return clients;
}

template <class Client> static int add(Client client, bool complete) {
    if (!complete) client.is_interested = nullptr;
    registered<Client>().push_back(client);
    return static_cast<int>(registered<Client>().size()) - 1;
}

template <class Client> static std::vector<Client> ask_interested(QDS::OM::Object* object) {
    std::vector<Client> interested;
    if (!object) return interested;
    for (const Client& client : registered<Client>())
        if (client.is_interested && client.is_interested(object)) interested.push_back(client);
    return interested;
}

int DBW_client_register(DBW_interest_fn_t interest_fn, DBW_has_children_fn_t has_child_nodes_fn,
                        DBW_ask_children_fn_t ask_child_nodes_fn, DBW_create_node_fn_t create_node_fn) {
    const bool complete = ERROR_check(interest_fn, source, "interest_fn != NULL") &
                          ERROR_check(has_child_nodes_fn, source, "has_child_nodes_fn != NULL") &
                          ERROR_check(ask_child_nodes_fn, source, "ask_child_nodes_fn != NULL") &
                          ERROR_check(create_node_fn, source, "create_node_fn != NULL");
    return add(DBW_client_s{interest_fn, has_child_nodes_fn, ask_child_nodes_fn, create_node_fn}, complete);
}

int DBW_details_client_register(DBW_interest_fn_t interest_fn, DBW_create_details_fn_t create_fn,
                                DBW_delete_details_fn_t delete_fn) {
    const bool complete = ERROR_check(interest_fn, source, "interest_fn != NULL") &
                          ERROR_check(create_fn, source, "create_fn != NULL") &
                          ERROR_check(delete_fn, source, "delete_fn != NULL");
    return add(DBW_details_client_s{interest_fn, create_fn, delete_fn}, complete);
}

std::vector<DBW_client_s> DBW__ask_interested_clients(QDS::OM::Object* object) {
    return ask_interested<DBW_client_s>(object);
}
std::vector<DBW_details_client_s> DBW__ask_interested_details_clients(QDS::OM::Object* object) {
    return ask_interested<DBW_details_client_s>(object);
}

bool DBW_can_represent_object(QDS::OM::Object* object) {
    return DBW_get_current_dbw() && !DBW__ask_interested_clients(object).empty();
}
