/*
 * Builds window titles from the part's name and the texts of self-registering segments, and keeps
 * the frame's title as a separate string.
 */
#include "widgetry/windows/window_title.h"

#include "modelstore/part.h"

namespace QDS::UITools::Window {

// Made on first use and never destroyed, so that segments with static lifetime can enter and leave
// at startup and exit in any order.
static auto& segments() {
    static auto& segments = *new std::vector<const ITitleSegment*>;
    return segments;
}
ITitleSegment::ITitleSegment() { segments().push_back(this); }
ITitleSegment::~ITitleSegment() { std::erase(segments(), this); }

UString BuildTitle(tag_t part, const TitleBuilderContext& context) {
    UString title = PART_name_for_display(part);
    // Stable, so segments with equal numbers keep the order they already had in the shared list.
    std::ranges::stable_sort(segments(), {}, &ITitleSegment::GetSegmentNumber);
    for (const ITitleSegment* segment : segments()) {
        // A segment that is left out counts as empty text, which adds no blank either.
        const UString text = segment->ShouldIncludeThisSegment(context) ? segment->GetSegmentText(context) : "";
        if (!text.empty() && !segment->GetSegmentFlag()) title += " ";
        title += text;
    }
    return title;
}

}  // namespace QDS::UITools::Window

static auto& frame_title = *new std::string;
void MT_set_qd_title(const std::string& application, tag_t part) {
    frame_title = application + " - " + PART_name_for_display(part);
}
const std::string& MT_ask_qd_title() { return frame_title; }
