// The viewport dialogs, with the settings that a simulation application would keep.
#include "qdutilsint/windows/viewports.h"

#include <map>

#include "application/command.h"
#include "application/start.h"
#include "userwords/user.h"

using namespace QDS::CaeUtils;

namespace {

// Displays take the specified viewports of a layout in turn.
class Settings final : public IViewportSettings {
public:
    // The mode is all that is kept of an option; the record that comes with it is ignored.
    void SetOption(int mode, const ViewportSettingsRecord*) override { m_mode = mode; }
    int GetOption() const override { return m_mode; }
    // Replaces the whole entry, so the current viewport is forgotten too and the turn starts anew
    // with the new choice.
    void SetLayoutViewports(int kind, const ViewportBits& specified) override { m_layouts[kind] = {specified}; }
    // A kind that was not set before leaves the caller's bits as they are. The lookup goes through
    // contains and at, since operator[] would add an entry and can't be used in a const method.
    void GetLayoutViewports(int kind, ViewportBits& specified) const override {
        if (m_layouts.contains(kind)) specified = m_layouts.at(kind).specified;
    }
    // Moves on just when no viewport is current yet; otherwise repeated calls give the same one.
    // An unknown kind gets an empty entry here, which leads to NoViewport.
    int GetCurrentViewport(int kind) override {
        return m_layouts[kind].current == NoViewport ? GetNextViewport(kind) : m_layouts[kind].current;
    }
    int GetNextViewport(int kind) override {
        auto& [specified, current] = m_layouts[kind];
        const int count = static_cast<int>(specified.size());
        // Searches from behind the current viewport and wraps round at the end. With viewports 0
        // and 2 of four specified and 0 current, step 1 skips 1 and step 2 returns 2; the next
        // call skips 3 and comes back to 0. The last step reaches the current viewport itself, so
        // a single specified one is returned again and again.
        for (int step = 1; step <= count; ++step)
            if (specified[(current + step) % count]) return current = (current + step) % count;
        // Reached when the layout has no viewports or none is specified; the current one is left
        // alone.
        return NoViewport;
    }

private:
    struct Layout {
        ViewportBits specified;
        int current = NoViewport;
    };
    int m_mode = WorkViewport;
    std::map<int, Layout> m_layouts;  // by kind
} settings;

}  // namespace

// The settings are handed over by address; being a static object, they stay valid until the
// program ends.
static const SessionStep step{{.name = "viewports", .start = [] { ViewportUtils::SetViewportSettings(&settings); }}};

static void tell_next_viewport() {
    // Viewports count from 0 inside and from 1 for the user: index 2 is told as viewport 3.
    if (const int viewport = ViewportUtils::GetNextDisplayViewportIndex(); viewport != NoViewport)
        UI_print("The next display goes to viewport " + std::to_string(viewport + 1) + ".");
    else
        UI_print("No viewport is chosen.");
}

static const Command commands[] = {Command{{.name = "Viewport Settings",
                                            .menu = "View",
                                            .help = "Sets the rule by which results and plots get their viewport.",
                                            .run = ViewportUtils::CreateViewportSettingsDialog}},
                                   Command{{.name = "Next Viewport",
                                            .menu = "View",
                                            .help = "Tells which viewport that rule gives the next result or plot.",
                                            .obstacle = needs_work_part,
                                            .run = tell_next_viewport}}};
