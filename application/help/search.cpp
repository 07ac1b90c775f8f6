#include "application/help/search.h"

#include <filesystem>
#include <regex>
#include <set>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/env.h"

static std::string without_markup(const std::string& line) {
    std::string text = std::regex_replace(line, std::regex("<dd>"), ": ");
    text = std::regex_replace(text, std::regex("<[^>]*>"), "");
    for (const auto& [entity, sign] : {std::pair("&lt;", "<"), {"&gt;", ">"}, {"&amp;", "&"}})
        text = std::regex_replace(text, std::regex(entity), sign);
    return text;
}

static std::vector<std::string> split_into_sentences(std::string paragraph) {
    std::vector<std::string> sentences;
    for (std::size_t end; (end = paragraph.find(". ")) != paragraph.npos; paragraph.erase(0, end + 2))
        sentences.push_back(paragraph.substr(0, end + 1));
    sentences.push_back(paragraph);
    return sentences;
}

// In the pages, each paragraph is one line.
static bool is_paragraph(const std::string& line) {
    return (line.starts_with("<p") && !line.starts_with("<pre")) || line.starts_with("<li") || line.starts_with("<dt");
}

static std::set<std::filesystem::path> ask_pages() {
    std::set<std::filesystem::path> pages;
    std::error_code no_pages;
    const auto folder = CFI_ask_path(ENV_translate_variable("QDII_HELP_DIR"));
    for (const auto& file : std::filesystem::directory_iterator(folder, no_pages))
        if (file.path().extension() == ".html") pages.insert(file.path());
    return pages;
}

std::vector<std::pair<std::string, std::string>> find_in_help_pages(
    const std::function<bool(const std::string& sentence)>& is_wanted) {
    std::vector<std::pair<std::string, std::string>> found;
    for (const auto& page : ask_pages()) {
        std::string text, title;
        if (CFI_read_file(page.string(), &text)) continue;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("<title>")) title = without_markup(line);
            if (!is_paragraph(line)) continue;
            for (const std::string& sentence : split_into_sentences(without_markup(line)))
                if (is_wanted(sentence)) found.emplace_back(title, sentence);
        }
    }
    return found;
}
