// The information window: reports as a document of sections, rows and paragraphs, which the user sees at each Flush.
#pragma once
#include <list>
#include <memory>
#include <string>
#include <vector>

namespace QDS::Gateway {

struct DocumentElement {
    enum Kind { section, row, paragraph } kind;
    std::string key{};                      // of a section
    std::string text{};                     // a section's title, or a paragraph's text
    std::vector<std::string> cells{};       // of a row
    std::string style{}, icon{};            // "bold"; the name of a bitmap
    std::list<DocumentElement> children{};  // of a section
};

// What is added goes into the section that was begun last and has not ended. Elements live until the window is cleared.
class IDocument {
public:
    DocumentElement& BeginSection(const std::string& key, const std::string& title);
    void EndSection(const std::string& key);  // with those inside it
    bool IsSectionOpen() const { return !m_open.empty(); }
    DocumentElement& AddRow(std::vector<std::string> cells);  // rows that follow each other line up as a table
    DocumentElement& AddText(const std::string& text);        // it may have several lines
    const std::list<DocumentElement>& GetElements() const { return m_elements; }

private:
    friend class InfoWindow;
    DocumentElement& Add(DocumentElement element);

    std::list<DocumentElement> m_elements;
    std::vector<DocumentElement*> m_open;  // sections, the innermost last
    std::size_t m_shown = 0;               // elements that the user has seen
};

class InfoSection {  // is open as long as this lives
public:
    InfoSection(const std::shared_ptr<IDocument>& document, const std::string& key, const std::string& title)
        : m_document(document), m_key(key), m_section(document->BeginSection(key, title)) {}
    ~InfoSection() { m_document->EndSection(m_key); }
    InfoSection(const InfoSection&) = delete;
    void SetIcon(const std::string& icon) { m_section.icon = icon; }

private:
    const std::shared_ptr<IDocument> m_document;
    const std::string m_key;
    DocumentElement& m_section;
};

class InfoWindow {
public:
    static void Open(bool clear, bool raise);
    static std::shared_ptr<IDocument> GetDocument();
    // Ends the open sections and shows what is new. The flags place and scroll a window, which text has no use for.
    static void Flush(int flags);
    static void Clear();
    static std::vector<std::string> GetLines();  // all that the window holds, as the user sees it
};

}  // namespace QDS::Gateway
