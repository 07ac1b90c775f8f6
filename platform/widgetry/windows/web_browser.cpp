/*
 * Keeps one browser for each page number; registering a page again overwrites its entry.
 */
#include "widgetry/windows/web_browser.h"

#include <map>

static auto& browsers = *new std::map<int, MT_web_browser_s>;

void MT_register_web_browser(int page, MT_web_browser_s browser) { browsers[page] = std::move(browser); }
void MT_unregister_web_browser(int page) { browsers.erase(page); }
// The pointer leads into the map, so it must not be used after the page is unregistered.
const MT_web_browser_s* MT_ask_web_browser(int page) { return browsers.contains(page) ? &browsers[page] : nullptr; }
