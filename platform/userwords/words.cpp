#include "userwords/words.h"

#include <algorithm>

#include "widgetry/session/answer.h"

static constexpr char blanks[] = " \t\r\n";

UI_words::UI_words(const std::string& line) : m_line(line) {
    for (std::size_t at = 0; (at = line.find_first_not_of(blanks, at)) != line.npos;) {
        const std::size_t quote = line[at] == '"' ? line.find('"', at + 1) : line.npos;
        const bool goes_on = quote != line.npos && line.compare(quote + 1, 2, "::") == 0;  // "top part"::width
        const bool quoted = quote != line.npos && !goes_on;
        const std::size_t end =
            quoted ? quote : std::min(line.find_first_of(blanks, goes_on ? quote : at), line.size());
        m_places.push_back(at);
        m_words.push_back(line.substr(at + quoted, end - at - quoted));
        at = end + quoted;
    }
}

std::string UI_words::after(std::size_t count) const {
    if (count >= m_words.size()) return "";
    if (count + 1 == m_words.size()) return m_words.back();
    return m_line.substr(m_places[count], m_line.find_last_not_of(blanks) + 1 - m_places[count]);
}

UI_words UI_words::rest(std::size_t count) const {
    return UI_words(count < m_words.size() ? m_line.substr(m_places[count]) : "");
}

UI_words UI_words::first(std::size_t count) const {
    return UI_words(count < m_words.size() ? m_line.substr(0, m_places[count]) : m_line);
}

std::optional<std::size_t> UI_words::find_next_name(std::size_t word) const {
    if (UI_fold(m_words[word]) == "and" || m_words[word] == ",") return word + 1;  // "Size 6", "Size 7"
    return m_words[word - 1].ends_with(',') ? std::optional(word) : std::nullopt;
}

std::size_t UI_words::match(const std::string& name) const {
    const std::string wanted = UI_fold(name);
    std::string joined;
    for (std::size_t i = 0; i < m_words.size() && joined.size() < wanted.size(); ++i) {
        joined += (i ? " " : "") + UI_fold(m_words[i]);
        if (joined == wanted) return i + 1;
    }
    return 0;
}
