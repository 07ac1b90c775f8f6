// What the user says: the words behind a verb.
#pragma once
#include <optional>
#include <string>
#include <vector>

// Names with blanks may stand in quotes.
class UI_words {
public:
    explicit UI_words(const std::string& line);
    bool empty() const { return m_words.empty(); }
    const std::vector<std::string>& words() const { return m_words; }
    bool is_quoted(std::size_t word) const { return m_line[m_places[word]] == '"' && !m_words[word].starts_with('"'); }
    bool is_one_quoted(std::size_t from) const { return m_words.size() == from + 1 && is_quoted(from); }
    std::string all() const { return after(0); }
    // The text behind the first words as it was written, or without its quotes when it is one quoted word.
    std::string after(std::size_t count) const;
    UI_words rest(std::size_t count) const;   // the words behind the first ones
    UI_words first(std::size_t count) const;  // and those alone
    // Several names are joined by "and" or by commas. Behind one that ends before the word: where the next begins.
    std::optional<std::size_t> find_next_name(std::size_t word) const;
    // How many words the name takes at the start, in any letter case: 0 when the words don't begin with it.
    std::size_t match(const std::string& name) const;

private:
    std::string m_line;
    std::vector<std::string> m_words;
    std::vector<std::size_t> m_places;
};
