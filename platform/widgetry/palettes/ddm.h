// Dragging things away, and dropping them on the graphics window; on the canvas, while no part is displayed.
//
// What is dragged is a URL. Whoever knows its MIME type finds the receiver:
//     DDM_register_guess_mime_type([](const std::string& url) { return url.ends_with(".pax") ? "x-palette" : ""; });
//     DDM_GW_register_url_drop_handler("x-palette", {set_filter, check, drop});
#pragma once
#include <functional>
#include <string>

class SEL_filter_s;
struct SEL_selected_object_s;

enum DDM_droptype_t { DDM_no_drop = 0, DDM_drop = 1, DDM_drop_link = 4 };

void DDM_start_drag(const std::string& url);  // the pointer holds it from now on

// ---- Receivers: each function answers DDM_no_drop to refuse. `text` is the target in the user's words. ----
struct DDM_GW_handler_s {
    using Answer = std::function<DDM_droptype_t(const std::string& text, const std::string& url,
                                                const SEL_selected_object_s& target)>;  // without a tag: a place
    // Says what it may fall on, and tells the user in the prompt area.
    std::function<DDM_droptype_t(const std::string& text, const std::string& url, SEL_filter_s* filter)> set_filter;
    Answer check, drop;
};
struct DDM_CW_handler_s {
    std::function<DDM_droptype_t(const std::string&text, const std::string&url)> check, drop;
};
using DDM_guess_t = std::function<std::string(const std::string& url)>;  // a MIME type; empty: it isn't known
void DDM_register_guess_mime_type(DDM_guess_t guess);
void DDM_GW_register_url_drop_handler(const std::string& mime_type, DDM_GW_handler_s handler);
void DDM_CW_register_url_drop_handler(const std::string& mime_type, DDM_CW_handler_s handler);
