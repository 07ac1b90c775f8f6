// Web pages that a library adds to those of the main window (widgetry/windows/frame.h).
#pragma once
#include <string>

struct MT_web_browser_s {
    std::string name, title;
    std::string base;  // the address that relative ones start from
};
void MT_register_web_browser(int page, MT_web_browser_s browser);
void MT_unregister_web_browser(int page);
const MT_web_browser_s* MT_ask_web_browser(int page);  // null when none is registered
