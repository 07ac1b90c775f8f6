/*
 * Keeps annotations by object tag and repeats in each object's facts whether it is linked.
 * Declaring sets both, and breaking a link changes both together.
 */
#include "shapeops/pmi_link.h"

#include "shapeops/link_facts.h"
#include "undoledger/undo.h"

namespace QDS::PMI {

static auto& annotations = *new std::map<tag_t, Annotation>;

void Declare(tag_t object, const Annotation& annotation) {
    annotations[object] = annotation;
    IP_facts(object).pmi = true;
    // Needs the annotation stored above, since IsLinked reads it from the map.
    IP_facts(object).pmi_linked = Link::IsLinked(object);
}

const Annotation* Ask(tag_t object) {
    const auto found = annotations.find(object);
    return found != annotations.end() && TAG_ask_pointer_of_tag(object) ? &found->second : nullptr;
}
const std::map<tag_t, Annotation>& AskAll() { return annotations; }

bool Link::IsLinked(tag_t object) {
    const Annotation* annotation = Ask(object);
    return annotation && !annotation->source_file.empty() && !annotation->broken;
}

bool Link::BreakLink(tag_t object) {
    if (!IsLinked(object)) return false;
    for (bool* flag : {&annotations[object].broken, &IP_facts(object).pmi_linked}) {
        // Saved before the flip, so that undo can restore it: broken goes from false to true,
        // pmi_linked the other way.
        UNDO_save_bytes(flag, sizeof *flag);
        *flag = !*flag;
    }
    return true;
}

}  // namespace QDS::PMI
