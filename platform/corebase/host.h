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
    bool session_is_corrupt = false;                // nothing in it should be saved any more
    std::set<std::string> read_only_cloud_folders;  // whatever the file system says of them
    // Nothing encrypts files here: which are is only known.
    bool encrypts_parts = false;
    std::set<std::string> encrypted_files;       // by their full names
    std::map<std::string, SYS_rights_e> rights;  // to those, as far as their passwords were given
    std::function<SYS_rights_e(const std::string& file, const std::string& password)> check_password;
    std::function<void(const std::string& file)> ask_password;  // empty while nobody can be asked
    int password_safe_seconds = 0;                              // how long a password holds
    std::string recovery_file;                                  // has the site's key to all its files
};
SYS_host_s& SYS_host();

inline MACH_machine_e MACH_ask_local_machine() { return SYS_host().machine; }
inline bool CFI_allows_cloud_writing(const std::string& folder) {
    return !SYS_host().read_only_cloud_folders.contains(folder);
}

namespace QDS::System::Encryption::SecurityManager {
inline bool IsEnabled() { return SYS_host().encrypts_parts; }
inline bool IsEncrypted(const std::string& file) { return SYS_host().encrypted_files.contains(file); }
void AskPassword(const std::string& file);
inline SYS_rights_e AskRights(const std::string& file) { return SYS_host().rights[file]; }
void TakePassword(const std::string& file, const std::string& password);
inline void SetPasswordCallback(std::function<void(const std::string& file)> ask) {
    SYS_host().ask_password = std::move(ask);
}
inline void SetPasswordsafeTimeoutInterval(int seconds) { SYS_host().password_safe_seconds = seconds; }
inline void SetRecoveryFile(const std::string& file) { SYS_host().recovery_file = file; }
inline void ForgetPassword(const std::string& file) { SYS_host().rights.erase(file); }
}  // namespace QDS::System::Encryption::SecurityManager

namespace QDS::System::SearchServices {
// The folder is "$VARIABLE" or a path. Empty when the program is not there.
std::string LocateExecutable(const std::string& name, const std::string& folder);
}  // namespace QDS::System::SearchServices
