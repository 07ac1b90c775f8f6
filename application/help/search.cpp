/*
 * Finds the help files and turns their pages into plain sentences. The folder comes from
 * QDII_HELP_DIR, so the session must have set that variable before either function finds anything.
 * Pages are read line by line with simple patterns instead of an HTML parser, which relies on each
 * paragraph being on one line.
 */
#include "application/help/search.h"

#include <regex>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/env.h"

std::set<std::filesystem::path> ask_help_files(const char* ending) {
    std::set<std::filesystem::path> files;
    const char* folder = ENV_translate_variable("QDII_HELP_DIR");
    if (!folder) return files;
    // With an error code, a folder that can't be read gives an empty set instead of an exception.
    std::error_code no_folder;
    for (const auto& file : std::filesystem::directory_iterator(CFI_ask_path(folder), no_folder))
        if (file.path().extension() == ending) files.insert(file.path());
    return files;
}

static std::string without_markup(std::string line) {
    // The order matters. The mark <dd> must become a colon before all tags are removed, and &amp;
    // comes last so that "&amp;lt;" ends as "&lt;" and not as "<".
    for (const auto& [markup, text] :
         {std::pair("<dd>", ": "), {"<[^>]*>", ""}, {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}})
        line = std::regex_replace(line, std::regex(markup), text);
    return line;
}

std::vector<std::pair<std::string, std::string>> read_help_pages() {
    static const std::regex paragraph("<(p|li|dt|tr)[ >].*");  // each is one line
    std::vector<std::pair<std::string, std::string>> sentences;
    for (const auto& page : ask_help_files(".html")) {
        std::string text, title;
        if (CFI_read_file(page.string(), &text)) continue;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            // Sentences take the title read so far, so it has to stand above the paragraphs of its
            // page.
            if (line.starts_with("<title>")) title = without_markup(line);
            if (!std::regex_match(line, paragraph)) continue;
            line = without_markup(line);
            // "One. Two. Three" gives "One." and "Two." here, and the rest, "Three", is added
            // after the loop.
            for (std::size_t end; (end = line.find(". ")) != line.npos; line.erase(0, end + 2))
                sentences.emplace_back(title, line.substr(0, end + 1));
            sentences.emplace_back(title, line);
        }
    }
    return sentences;
}
