/*
 * Turns the shown rows of a tree into an HTML page or a CSV table in the folder for exports.
 * Either way the columns are fetched and sorted by position, the whole text is built in memory,
 * and write() stores it and reports the outcome. The page leaves out hidden columns, the table
 * those that the caller's flags turn off. Both add the requirement column when at least one shown
 * row has a requirement.
 */
#include "widgetry/trees/easytl.h"

#include <algorithm>
#include <cstring>
#include <pugixml.hpp>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/free_number.h"
#include "corebase/l10n.h"
#include "corebase/numbers.h"
#include "corebase/sm.h"
#include "corebase/sys.h"
#include "modelstore/part_sil.h"
#include "proofline/requirement_status.h"
#include "widgetry/dialogs/mt.h"

using QDS::TL_tree_list;

static const ERROR_texts texts{{PART_SIL_no_right_to_export, "You have no right to export classified data."}};
void UI_PART_SIL_display_classified_data_error(int error) {
    mtErrorDialog(nat110("Classified Data"), {nat110(ERROR_decode(error).c_str())});
}

// ---- Columns ----
namespace {
struct Column {
    int number;
    TL_column_data_t data;
};
}  // namespace
static std::vector<Column> ask_columns(TL_tree_list* tree) {           // from left to right
    // A count of 0 is raised to 1, so that column 0 is still asked for.
    std::vector<Column> columns(std::max(tree->GetColumnCount(), 1));  // even without columns the rows have names
    for (std::size_t i = 0; i < columns.size(); ++i) {
        // The number is kept with the data because after sorting the index no longer tells which
        // column's cells to ask for.
        columns[i].number = static_cast<int>(i);
        tree->GetColumnData(columns[i].number, &columns[i].data);
    }
    // Columns with equal positions stay in the order of their numbers.
    std::ranges::stable_sort(columns, {}, [](const Column& column) { return column.data.position; });
    return columns;
}

// ---- Requirements ----
std::string EASYTL_ask_requirement(TL_tree_list* tree, TL_item_s* item) {
    // The icon is the key: the first look with the same icon gives the words, and an icon that is
    // not in the table means no requirement.
    const auto look = std::ranges::find(REQUIREMENT_looks, tree->GetDisplay(item).icon, &REQUIREMENT_look_s::icon);
    return look == std::end(REQUIREMENT_looks) ? "" : look->words;
}

static constexpr const char* requirement_title = "Requirement";
// Looks at shown rows alone, so a requirement inside a collapsed branch does not bring the column
// into the file.
static bool has_requirements(TL_tree_list* tree) {
    const auto has_one = [=](TL_item_s* item) { return !EASYTL_ask_requirement(tree, item).empty(); };
    return std::ranges::any_of(tree->GetShownItems(), has_one);
}

// Counts the parents up to the top: 0 for a top row, 2 for a grandchild.
static int ask_depth(TL_tree_list* tree, TL_item_s* item) {
    TL_item_s* above = tree->GetParentItem(item);
    return above ? 1 + ask_depth(tree, above) : 0;
}

// ---- Files ----
std::string EASYTL_NAV_ask_html_directory() { return QDS::System::GetOrvaneApplicationSubfolder("exports"); }

// The result is empty when there is no folder; write() takes that as its sign to tell the user so.
static std::string name_file(const char* title, const std::string& ending) {
    const std::string directory = EASYTL_NAV_ask_html_directory();
    return directory.empty() ? "" : CFI_append_delimiter(directory) + CFI_make_filename(title) + ending;
}

QDS::Listeners<std::function<void()>>& EASYTL_when_written() {
    static auto& listeners = *new QDS::Listeners<std::function<void()>>;
    return listeners;
}

static void write(const std::string& file, const std::string& text) {
    if (file.empty()) {
        mtErrorDialog(nat110("Export"), {nat110("There is no folder for exported files.")});
    } else if (const int error = CFI_replace_file(file, text)) {
        mtErrorDialog(nat110("Export"), {file, ERROR_decode(error)});
    } else {
        mtStatusAreaImmediate(QDS::UString::format(nat110("Exported to %s"), file).to_locale());
        // Told last and on success alone, so listeners find the new file in place.
        EASYTL_when_written().tell();
    }
}

// ---- A page ----
static std::string compose(TL_tree_list* tree, const char* title) {
    pugi::xml_document document;
    document.append_child(pugi::node_doctype).set_value("html");
    pugi::xml_node page = document.append_child("html"), head = page.append_child("head");
    head.append_child("meta").append_attribute("charset") = "utf-8";
    head.append_child("title").text() = title;
    head.append_child("style").text() = "td, th { text-align: left; padding-right: 2em }";
    pugi::xml_node body = page.append_child("body");
    body.append_child("h1").text() = title;
    pugi::xml_node table = body.append_child("table");

    std::vector<Column> columns = ask_columns(tree);
    // Done before the titles are written, so that titles and rows run over the same columns.
    std::erase_if(columns, [](const Column& column) { return !column.data.shown; });
    pugi::xml_node titles = table.append_child("tr");
    for (const Column& column : columns) titles.append_child("th").text() = column.data.title.c_str();
    const bool tells_requirements = has_requirements(tree);
    // The same flag governs the title here and the cell in each row, which keeps the rows as wide
    // as the heading.
    if (tells_requirements) titles.append_child("th").text() = nat110(requirement_title);
    for (TL_item_s* item : tree->GetShownItems()) {
        const int depth = ask_depth(tree, item);
        pugi::xml_node row = table.append_child("tr");
        for (const Column& column : columns) {
            pugi::xml_node cell = row.append_child("td");
            // pugixml escapes the text when it saves, so a cell with < or & appears as written and
            // does not become markup.
            cell.text() = tree->GetCellText(item, column.number).c_str();
            // The indent belongs to column 0 wherever it stands after sorting. Each level adds
            // 2em, so a row at depth 3 gets 6em.
            if (column.number == 0 && depth)
                cell.append_attribute("style") = ("padding-left: " + std::to_string(2 * depth) + "em").c_str();
        }
        if (tells_requirements) row.append_child("td").text() = EASYTL_ask_requirement(tree, item).c_str();
    }
    std::ostringstream text;
    // Empty cells must be written as a start and an end tag, since HTML does not take a
    // self-closed td as closed. Without the XML declaration the doctype comes first.
    document.save(text, "", pugi::format_raw | pugi::format_no_declaration | pugi::format_no_empty_element_tags);
    return text.str();
}

void EASYTL_NAV_compose_html(TL_tree_list* tree, const char* title, char** html) {
    *html = SM_string_copy(compose(tree, title).c_str());
}
void EASYTL_NAV_output_html(TL_tree_list* tree, const char* title) {
    write(name_file(title, ".html"), compose(tree, title));
}

// ---- A table ----
// A spreadsheet runs what begins like a formula, and the texts may come from anybody's part.
static bool is_formula(const std::string& text) {
    // A number such as -5 begins with a listed sign too, but is let through and stays a number;
    // -A1 counts as a formula.
    return !text.empty() && std::strchr("=+-@\t\r", text[0]) && !STR_read_number<double>(text);
}
// Doubles the quotation marks within the text, as CSV asks: 5" pipe becomes "5"" pipe". The indent
// goes inside the quotation marks, and a formula gets an apostrophe in front, which makes it plain
// text.
static std::string quote(const std::string& text, int indent) {
    std::string quoted = '"' + std::string(indent, ' ') + (is_formula(text) ? "'" : "");
    for (const char letter : text) quoted += letter == '"' ? "\"\"" : std::string(1, letter);
    return quoted + '"';
}

// The user may have worked on the last one since.
static void write_table(const char* title, const std::string& text) {
    // Number 1 has no suffix: a title T gives T.csv, then T_2.csv, T_3.csv.
    const auto name = [&](int number) {
        return name_file(title, (number > 1 ? "_" + std::to_string(number) : "") + ".csv");
    };
    // Held until the file is written, so that nobody else who takes a turn can pick the same name
    // between the search and the writing.
    const CFI_turn turn = CFI_take_turn_at_naming(EASYTL_NAV_ask_html_directory());
    write(name(QDS::find_free_number(1, [&](int number) { return CFI_ask_file_exist(name(number)) == 0; })), text);
}

void EASYTL_NAV_output_spreadsheet(TL_tree_list* tree, const char* title, const std::map<int, bool>& flags) {
    std::vector<Column> columns = ask_columns(tree);
    // A column that the flags do not mention stays: with {2: false} just column 2 goes, and empty
    // flags keep all.
    std::erase_if(columns, [&](const Column& column) {
        const auto flag = flags.find(column.number);
        return flag != flags.end() && !flag->second;
    });
    std::string text = "\xEF\xBB\xBF";  // tells spreadsheets that it is UTF-8
    const bool tells_requirements = has_requirements(tree);
    // Titles and rows go through this one function, which gives them the same columns, commas and
    // line ends; only the source of the cell texts differs.
    const auto add_row = [&](auto cell_of, int depth, const std::string& requirement) {
        for (const Column& column : columns) {
            // Puts a comma before every column but the first. Comparing addresses works because
            // the loop takes the columns by reference; a copy would have an address of its own.
            if (&column != &columns[0]) text += ',';
            // Column 0 shows the depth by two spaces a level, so a row at depth 2 begins with
            // four.
            text += quote(cell_of(column), column.number ? 0 : 2 * depth);
        }
        if (tells_requirements) text += ',' + quote(requirement, 0);
        text += "\r\n";
    };
    add_row([](const Column& column) { return column.data.title; }, 0, nat110(requirement_title));
    for (TL_item_s* item : tree->GetShownItems())
        add_row([&](const Column& column) { return tree->GetCellText(item, column.number); }, ask_depth(tree, item),
                EASYTL_ask_requirement(tree, item));
    write_table(title, text);
}
