#include "groupaid/part_references.h"

#include <set>

#include "modelstore/part_file.h"
#include "modelstore/stub.h"

std::vector<std::string> ASSY_part_referenced_messages(const std::string& file) {
    const tag_t part = PART_ask_part_of_filename_tol(file);
    if (!part) return {file};
    std::set<std::string> users;
    for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(part)))
        if (stub->links()) users.insert("  " + stub->GetPart()->GetUserObjectName());
    std::vector<std::string> lines{PART_ask_filename_of_part(part)};
    lines.insert(lines.end(), users.begin(), users.end());
    return lines;
}
