// The data-management service. A managed part's file name is "@DB/number/revision".
#pragma once
#include <map>
#include <memory>
#include <string>

struct VAULT_revision_s {
    std::shared_ptr<const std::string> bytes;  // of its part file
    std::string locked_by;                     // a user; only that one may write it
};

struct VAULT_service_s {
    bool active = false;       // the session is in managed mode
    bool native_mode = false;  // it may open files from disk, but not save them
    bool smart_save = false, four_tier = false;
    std::string user = "designer", startup_directory;
    int templates = 0;                                  // for new parts
    std::map<std::string, VAULT_revision_s> revisions;  // by file name
};
VAULT_service_s& VAULT_service();

constexpr std::string_view VAULT_prefix = "@DB/";
bool VAULT_is_managed_name(const std::string& file);                     // never outside managed mode
std::shared_ptr<const std::string> VAULT_read(const std::string& file);  // null when there is no such revision
bool VAULT_is_locked_by_another(const std::string& file);
