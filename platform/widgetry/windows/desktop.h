// The user's desktop: what opens pages, mail and folders outside the application.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

// What the shell answers. Every number above the last error is a success.
enum {
    DESKTOP_file_not_found = 2,
    DESKTOP_path_not_found = 3,
    DESKTOP_access_denied = 5,
    DESKTOP_no_association = 31,
    DESKTOP_last_error = 32,
    DESKTOP_opened = 33
};

// What automation answers. A failure has the top bit set, a facility in bits 16 to 28 and its code in the low 16.
using DESKTOP_result = std::uint32_t;
constexpr DESKTOP_result DESKTOP_ok = 0, DESKTOP_not_implemented = 0x80004001, DESKTOP_failure = 0x80004005;
constexpr bool DESKTOP_failed(DESKTOP_result result) { return result >> 31; }

// A web browser that another program can drive.
class DESKTOP_browser {
public:
    struct Window {
        bool minimised = false, in_front = false;
    };
    virtual ~DESKTOP_browser() = default;
    virtual DESKTOP_result Navigate(const std::string& address) = 0;
    virtual void MakeVisible() = 0;
    virtual std::optional<Window> AskWindow() = 0;  // nothing when it has none
    virtual void Restore() = 0;
    virtual void BringToFront() = 0;
};

using DESKTOP_help_entry = std::function<void(const std::string& file, int command, long data)>;

// As it stands, this is the desktop of this system. It has an opener, and none of what exists only on Windows.
class DESKTOP_port {
public:
    virtual ~DESKTOP_port() = default;

    // The target is a full path or an address. Without a desktop, the address that it leads to is printed.
    virtual int Open(const std::string& target, const std::string& address);
    virtual void Explore(const std::string& folder);
    virtual int Download(const std::string& address, const std::string& file);  // 0, or a code of the failure

    // The name of the program that opens such files, where the system tells.
    virtual std::optional<std::string> AskAssociation(const std::string& /*extension*/) { return std::nullopt; }
    virtual DESKTOP_result CreateBrowser(const char* /*class_id*/, const char* /*interface_id*/,
                                         std::unique_ptr<DESKTOP_browser>*) {
        return DESKTOP_not_implemented;
    }
    virtual std::string AskMessage(DESKTOP_result) { return ""; }  // empty when the system has no text for it

    // The control that shows compiled help files.
    virtual bool LoadHelpControl(const char* /*library*/) { return false; }
    virtual DESKTOP_help_entry FindHelpEntry(const char* /*name*/) { return nullptr; }
    virtual void UnloadHelpControl() {}
};

DESKTOP_port& DESKTOP_ask_port();
void DESKTOP_set_port(DESKTOP_port* port);  // null: this system's again
