// The user's registry hive: settings that last from session to session. Keys look like
//   "HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\DBW\"
// where "###" stands for the product and "@@@@" for its release. Texts may hold any bytes.
// Everything is on disk when a function returns, and sessions that run side by side share it.
#pragma once
#include <string>
#include <vector>

// These answer 0 when the value was found or stored. One that is not found reads as the default.
int REG_ask_int(const std::string& key, const std::string& name, int* value, int default_value = 0);
int REG_store_int(const std::string& key, const std::string& name, int value);
int REG_ask_string(const std::string& key, const std::string& name, std::string* value,
                   const std::string& default_value = "");
int REG_store_string(const std::string& key, const std::string& name, const std::string& value);
inline int REG_ask_binary_string(const std::string& key, const std::string& name, std::string* value) {
    return REG_ask_string(key, name, value);
}
inline int REG_store_binary_string(const std::string& key, const std::string& name, const std::string& value) {
    return REG_store_string(key, name, value);
}

int REG_delete_value(const std::string& key, const std::string& name = "");     // without a name: the key and all below
std::vector<std::string> REG_query_immediate_key_info(const std::string& key);  // the names of its subkeys

// Makes one write of all that is stored and deleted while it lives: after a crash the settings are the old ones or the
// new ones. Only keep() stores them.
class REG_one_write {
public:
    REG_one_write();
    ~REG_one_write();
    REG_one_write(const REG_one_write&) = delete;
    int keep();
};

// What the user should be told, once: that settings could not be read or saved, or that a damaged hive was set aside.
std::string REG_take_message();
