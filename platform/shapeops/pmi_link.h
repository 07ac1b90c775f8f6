// Manufacturing information that follows that of another part. Another application makes it; here it is known for the
// session, and can be broken.
#pragma once
#include <map>
#include <string>

#include "corebase/archive.h"

namespace QDS::PMI {

struct Annotation {
    std::string system_name;  // "Linear Dimension"
    int index = 0;
    std::string icon{};
    tag_t source = NULL_TAG;  // of a linked one; it need not be loaded
    std::string source_file{};
    bool mirror_link = false, broken = false;
};
void Declare(tag_t object, const Annotation& annotation);
const Annotation* Ask(tag_t object);  // null for anything else
const std::map<tag_t, Annotation>& AskAll();

namespace Link {
bool IsLinked(tag_t object);
bool BreakLink(tag_t object);  // false when there was none
}  // namespace Link

}  // namespace QDS::PMI
