// A desktop that opens nothing, and writes down what it was asked to.
#pragma once
#include <gmock/gmock.h>

#include <deque>
#include <map>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "userwords/user.h"
#include "widgetry/windows/desktop.h"

// Takes the place of the real desktop from its construction to its destruction, so a test declares
// it before the first call that opens something. The members after calls and target are the
// answers it gives, and may be changed between calls.
struct RecordingDesktop final : DESKTOP_port {
    std::vector<std::string> calls;
    // Differs from the address in calls for a local page, where it is the file of the redirect
    // page.
    std::string target;  // that was opened last
    int shell_result = DESKTOP_opened;
    std::map<std::string, std::string> web;  // contents by address
    std::optional<std::string> association;
    DESKTOP_result creation = DESKTOP_ok;
    std::deque<DESKTOP_result> navigations;  // after these, all succeed
    bool has_control = true, has_entry = true;

    RecordingDesktop() { DESKTOP_set_port(this); }
    ~RecordingDesktop() override { DESKTOP_set_port(nullptr); }
    // Empties the record, so that the next check sees only later calls.
    std::vector<std::string> take() { return std::exchange(calls, {}); }

    int Open(const std::string& opened, const std::string& address) override {
        target = opened;
        calls.push_back("open " + address);
        return shell_result;
    }
    void Explore(const std::string& folder) override { calls.push_back("explore " + folder); }
    int Download(const std::string& address, const std::string& file) override {
        // Gives the status of writing the file, 0 on success, or 404 for an address that web
        // doesn't hold.
        return web.contains(address) ? CFI_replace_file(file, web[address]) : 404;
    }

    // Records into the desktop that made it. The caller owns the browser and may keep it, so it
    // must not be used after that desktop is gone.
    struct Browser final : DESKTOP_browser {
        RecordingDesktop& desktop;
        explicit Browser(RecordingDesktop& desktop) : desktop(desktop) {}
        DESKTOP_result Navigate(const std::string& address) override {
            desktop.calls.push_back("navigate " + address);
            if (desktop.navigations.empty()) return DESKTOP_ok;
            const DESKTOP_result result = desktop.navigations.front();
            desktop.navigations.pop_front();
            return result;
        }
        void MakeVisible() override { desktop.calls.push_back("show"); }
        // Minimised and behind other windows, so that both Restore and BringToFront have a reason
        // to be called.
        std::optional<Window> AskWindow() override { return Window{.minimised = true, .in_front = false}; }
        void Restore() override { desktop.calls.push_back("restore"); }
        void BringToFront() override { desktop.calls.push_back("raise"); }
    };
    std::optional<std::string> AskAssociation(const std::string&) override { return association; }
    DESKTOP_result CreateBrowser(const char*, const char*, std::unique_ptr<DESKTOP_browser>* browser) override {
        calls.push_back("create");
        // After a failure the caller's pointer is left as it was.
        if (!DESKTOP_failed(creation)) *browser = std::make_unique<Browser>(*this);
        return creation;
    }

    bool LoadHelpControl(const char*) override {
        calls.push_back("load");
        return has_control;
    }
    DESKTOP_help_entry FindHelpEntry(const char*) override {
        if (!has_entry) return nullptr;
        return [this](const std::string& file, int command, long data) {
            calls.push_back("topic " + file + " " + std::to_string(command) + " " + std::to_string(data));
        };
    }
    void UnloadHelpControl() override { calls.push_back("unload"); }
};

// In the test's own folder; answers the path.
inline std::string write_file(const std::string& name, const std::string& text = "") {
    const std::string path = CFI_ask_temporary_directory() + "/" + name;
    CFI_create_directory(CFI_split_filespec(path).directory);
    EXPECT_EQ(CFI_replace_file(path, text), 0);
    return path;
}

// What the user sees, as one text to search in.
inline std::string screen() { return testing::PrintToString(UI_show()); }

// The status of showing this context.
int display_context(const char* name);
