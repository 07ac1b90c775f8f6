// What the installation and its site decide, and the session only asks.
#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>

enum MACH_machine_e { MACH_workstation = 1, MACH_thin_client = 3, MACH_tablet = 4 };

enum SYS_rights_e { SYS_no_rights = 0, SYS_reading_rights = 1, SYS_full_rights = 4 };

struct SYS_host_s {
    MACH_machine_e machine = MACH_workstation;
    bool session_is_corrupt = false;                            // nothing in it should be saved any more
    std::set<std::string> encrypted_files;                      // by their full names
    std::map<std::string, SYS_rights_e> rights;                 // to those, as far as their passwords were given
    std::set<std::string> read_only_cloud_folders;              // whatever the file system says of them
    std::function<void(const std::string& file)> ask_password;  // empty while nobody can be asked
};
SYS_host_s& SYS_host();

inline MACH_machine_e MACH_ask_local_machine() { return SYS_host().machine; }
inline bool CFI_allows_cloud_writing(const std::string& folder) {
    return !SYS_host().read_only_cloud_folders.contains(folder);
}

namespace QDS::System {

namespace SecurityManager {
inline bool IsEncrypted(const std::string& file) { return SYS_host().encrypted_files.contains(file); }
void AskPassword(const std::string& file);
inline SYS_rights_e AskRights(const std::string& file) { return SYS_host().rights[file]; }
inline void ForgetPassword(const std::string& file) { SYS_host().rights.erase(file); }
}  // namespace SecurityManager

namespace SearchServices {
// The folder is "$VARIABLE" or a path. Empty when the program is not there.
std::string LocateExecutable(const std::string& name, const std::string& folder);
}  // namespace SearchServices

}  // namespace QDS::System
