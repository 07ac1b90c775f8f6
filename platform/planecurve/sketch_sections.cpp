#include "planecurve/sketch_sections.h"

#include "modelstore/update.h"
#include "spacework/section.h"

namespace QDS::Sketch {

std::unique_ptr<std::map<tag_t, int>>& GetSectionErrorCodeMap() {
    static std::unique_ptr<std::map<tag_t, int>> codes;
    return codes;
}

OM::Set ScanUpdateList() {
    OM::Set sections;
    std::ranges::copy_if(UPDATE_ask_logged_objects(), std::inserter(sections, sections.end()), SC_is_section);
    return sections;
}

static bool constraint_symbols = true;
bool AskDisplayConstraintSymbols() { return constraint_symbols; }
void SetDisplayConstraintSymbols(bool shown) { constraint_symbols = shown; }

}  // namespace QDS::Sketch
