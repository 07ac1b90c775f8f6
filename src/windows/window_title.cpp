// Several windows of one kind are told apart by a number in their titles.
#include "widgetry/windows/window_title.h"

using namespace QDS::UITools::Window;

namespace {

// Numbers windows by their position among those of the same kind, in the manager's order, so
// closing an earlier window moves the later ones down.
class WindowIndexTitleSegment final : public ITitleSegment {
    QDS::UString GetSegmentText(const TitleBuilderContext& context) const override {
        if (!context.window || !context.manager) return {};
        std::vector<const IWindow*> alike = context.manager->windows;
        std::erase_if(alike, [&](const IWindow* other) { return other->GetKind() != context.window->GetKind(); });
        const auto place = std::ranges::find(alike, context.window);
        // A lone window gets no number; the second of three alike gets " : 2".
        if (alike.size() < 2 || place == alike.end()) return {};
        return QDS::UString::format(" : %d", place - alike.begin() + 1);
    }
    int GetSegmentNumber() const override { return place_in_title; }
    bool GetSegmentFlag() const override { return true; }

    static constexpr int place_in_title = 8;
} const segment;

}  // namespace
