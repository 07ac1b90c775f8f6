// The titles of graphics windows: the part's name, and what the segments add to it.
#pragma once
#include <cstdint>
#include <vector>

#include "corebase/om.h"
#include "corebase/text.h"

namespace QDS::UITools::Window {

class IWindow {
public:
    virtual std::uint32_t GetKind() const = 0;  // equal for windows that show the same part
    virtual ~IWindow() = default;
};
struct WindowManager {
    std::vector<const IWindow*> windows;  // the oldest first
};
struct TitleBuilderContext {  // either may be missing
    const IWindow* window = nullptr;
    const WindowManager* manager = nullptr;
};

// Takes part in every title for as long as it lives.
class ITitleSegment {
public:
    ITitleSegment();
    ITitleSegment(const ITitleSegment&) = delete;
    virtual UString GetSegmentText(const TitleBuilderContext& context) const = 0;
    virtual int GetSegmentNumber() const = 0;  // lower ones stand first
    virtual bool GetSegmentFlag() const = 0;   // its text brings its own separator; else it gets a blank
    virtual bool ShouldIncludeThisSegment(const TitleBuilderContext&) const { return true; }
    virtual ~ITitleSegment();
};

UString BuildTitle(tag_t part, const TitleBuilderContext& context = {});

}  // namespace QDS::UITools::Window

// The title of the main window's frame: the application, and the part that it is about.
void MT_set_qd_title(const std::string& application, tag_t part);
const std::string& MT_ask_qd_title();
