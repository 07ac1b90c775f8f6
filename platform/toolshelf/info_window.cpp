/*
 * Builds a document of sections, rows and paragraphs, and turns it into indented lines of text.
 * New elements go into the innermost open section, or to the top level if none is open. GetLines
 * formats the whole document, while Flush prints only the top-level elements added since the last
 * Flush. Both use the same recursive writer, which aligns neighbouring rows as a table. All
 * callers share one document.
 */
#include "toolshelf/info_window.h"

#include <algorithm>
#include <sstream>

#include "corebase/text.h"
#include "widgetry/session/answer.h"

namespace QDS::Gateway {

DocumentElement& IDocument::Add(DocumentElement element) {
    return (m_open.empty() ? m_elements : m_open.back()->children).emplace_back(std::move(element));
}

DocumentElement& IDocument::BeginSection(const std::string& key, const std::string& title) {
    // The open sections are kept as pointers to list elements, which stay valid while others are
    // appended.
    return *m_open.emplace_back(&Add({.kind = DocumentElement::section, .key = key, .text = title}));
}
void IDocument::EndSection(const std::string& key) {
    // Searched from the innermost outwards. With A, B and C open, ending B closes C too; an
    // unknown key closes nothing.
    const auto section = std::find_if(m_open.rbegin(), m_open.rend(), [&](auto* open) { return open->key == key; });
    if (section != m_open.rend()) m_open.erase(std::prev(section.base()), m_open.end());
}
DocumentElement& IDocument::AddRow(std::vector<std::string> cells) {
    return Add({.kind = DocumentElement::row, .cells = std::move(cells)});
}
DocumentElement& IDocument::AddText(const std::string& text) {
    return Add({.kind = DocumentElement::paragraph, .text = text});
}

using Place = std::list<DocumentElement>::const_iterator;
using Lines = std::vector<std::string>;

static void write_table(Place first, Place last, const std::string& indent, Lines& lines) {
    constexpr std::size_t gap = 2;
    std::vector<std::size_t> widths;
    for (Place row = first; row != last; ++row) {
        // Rows may differ in their number of cells, so the widths only ever grow.
        widths.resize(std::max(widths.size(), row->cells.size()));
        for (std::size_t i = 0; i < row->cells.size(); ++i)
            widths[i] = std::max(widths[i], UString(row->cells[i]).size());
    }
    for (Place row = first; row != last; ++row) {
        std::string& line = lines.emplace_back(indent);
        for (std::size_t i = 0; i < row->cells.size(); ++i)
            line += row->cells[i] + std::string(widths[i] + gap - UString(row->cells[i]).size(), ' ');
        // Takes off the padding of the last cell; a line of nothing but blanks becomes empty.
        line.erase(line.find_last_not_of(' ') + 1);
    }
}

static void write(Place element, Place last, const std::string& indent, Lines& lines) {
    while (element != last) {
        if (element->kind == DocumentElement::row) {
            // Rows in succession form one table with common widths; any other element between them
            // starts a new one.
            const Place end = std::find_if(element, last, [](auto& next) { return next.kind != DocumentElement::row; });
            write_table(std::exchange(element, end), end, indent, lines);
            continue;
        }
        std::istringstream text(element->text);
        // An empty text gives no line, but a blank line inside a text is kept, without
        // indentation.
        for (std::string line; std::getline(text, line);) lines.push_back(line.empty() ? "" : indent + line);
        write(element->children.begin(), element->children.end(), indent + "  ", lines);
        ++element;
    }
}

static Lines lines_from(const IDocument& document, std::size_t first) {
    const auto& elements = document.GetElements();
    Lines lines;
    write(std::prev(elements.end(), elements.size() - first), elements.end(), "", lines);
    return lines;
}

std::shared_ptr<IDocument> InfoWindow::GetDocument() {
    static const auto document = std::make_shared<IDocument>();
    return document;
}

void InfoWindow::Open(bool clear, bool) {
    if (clear) Clear();
}
// Assigned into the same object, so pointers to the document stay good, but references to its
// elements don't.
void InfoWindow::Clear() { *GetDocument() = {}; }
Lines InfoWindow::GetLines() { return lines_from(*GetDocument(), 0); }

void InfoWindow::Flush(int) {
    IDocument& document = *GetDocument();
    // Sections are closed first: what was added to one later would belong to an element already
    // counted as shown, and would not be printed.
    document.m_open.clear();
    // The exchange stores the new count and passes on the old one: with 3 shown of 5, the last 2
    // are printed.
    for (const std::string& line : lines_from(document, std::exchange(document.m_shown, document.m_elements.size())))
        UI_print(line + "\n");
}

}  // namespace QDS::Gateway
