// The user's side of a drag: what the pointer holds, and where it is dropped.
#pragma once
#include "widgetry/palettes/ddm.h"
#include "widgetry/selection/sel_filter.h"

std::string DDM_ask_dragged();  // the pointer no longer holds it; empty: it held nothing

// Over the graphics window. The prompt area is as before when this is gone.
class DDM_drop_s {
public:
    DDM_drop_s(std::string text, std::string url);
    ~DDM_drop_s();
    DDM_drop_s(const DDM_drop_s&) = delete;
    const SEL_filter_s& filter() const { return m_filter; }  // of what it may fall on

    // Why nothing came of it, as a sentence for the user, or nothing.
    std::string drop(const SEL_selected_object_s& target);

private:
    const std::string m_text, m_url, m_prompt;  // the prompt before
    DDM_GW_handler_s m_handler;
    SEL_filter_s m_filter;
    bool m_is_taken = false;
};
std::string DDM_drop_on_canvas(const std::string& text, const std::string& url);  // the same answer
