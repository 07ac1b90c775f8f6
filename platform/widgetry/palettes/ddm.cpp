#include "widgetry/palettes/ddm.h"

#include <map>
#include <utility>
#include <vector>

#include "widgetry/dialogs/message.h"
#include "widgetry/palettes/ddm_user.h"

constexpr char not_there[] = "It can't be dropped there.", in_vain[] = "Nothing came of the drop.";

// ---- Receivers ----
static auto& guesses() {
    static auto& guesses = *new std::vector<DDM_guess_t>;
    return guesses;
}
template <class Handler> static auto& handlers() {
    static auto& handlers = *new std::map<std::string, Handler>;
    return handlers;
}
void DDM_register_guess_mime_type(DDM_guess_t guess) { guesses().push_back(std::move(guess)); }
void DDM_GW_register_url_drop_handler(const std::string& mime_type, DDM_GW_handler_s handler) {
    handlers<DDM_GW_handler_s>()[mime_type] = std::move(handler);
}
void DDM_CW_register_url_drop_handler(const std::string& mime_type, DDM_CW_handler_s handler) {
    handlers<DDM_CW_handler_s>()[mime_type] = std::move(handler);
}

template <class Handler> static Handler find_handler(const std::string& url) {
    for (const DDM_guess_t& guess : guesses())
        if (const auto found = handlers<Handler>().find(guess(url)); found != handlers<Handler>().end())
            return found->second;
    return {};
}

// ---- The user ----
static auto& dragged = *new std::string;
void DDM_start_drag(const std::string& url) { dragged = url; }
std::string DDM_ask_dragged() { return std::exchange(dragged, ""); }

DDM_drop_s::DDM_drop_s(std::string text, std::string url)
    : m_text(std::move(text)),
      m_url(std::move(url)),
      m_prompt(MT_ask_prompt_area()),
      m_handler(find_handler<DDM_GW_handler_s>(m_url)) {
    mtClearPromptArea();
    m_is_taken = m_handler.set_filter && m_handler.set_filter(m_text, m_url, &m_filter);
}
DDM_drop_s::~DDM_drop_s() { mtPromptArea(m_prompt); }

std::string DDM_drop_s::drop(const SEL_selected_object_s& target) {
    if (!m_is_taken) return not_there;
    if (!m_filter.admits(target)) {
        const std::string& prompt = MT_ask_prompt_area();  // it says where
        return prompt.empty() ? not_there : prompt + (prompt.ends_with('.') ? "" : ".");
    }
    if (!m_handler.check(m_text, m_url, target)) return not_there;
    mtPromptArea(m_prompt);  // the drop may open a dialog
    return m_handler.drop(m_text, m_url, target) ? "" : in_vain;
}

std::string DDM_drop_on_canvas(const std::string& text, const std::string& url) {
    const auto handler = find_handler<DDM_CW_handler_s>(url);
    if (!handler.check || !handler.check(text, url)) return not_there;
    return handler.drop(text, url) ? "" : in_vain;
}
