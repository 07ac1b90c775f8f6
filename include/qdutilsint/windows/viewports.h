// Which viewport a display of simulation results or a plot goes to.
#pragma once
#include <array>
#include <vector>

#include "qdutilsint/export.h"
#include "toolshelf/cae_view_manager.h"

namespace QDS::CaeUtils {

enum ViewportMode { SelectedEachTime = 0, WorkViewport = 1, SpecifiedViewports = 2 };
using ViewportBits = std::vector<bool>;  // one for each viewport of a layout

struct ViewportSettingsRecord {  // what the dialog shows
    enum Option { ActiveInWorkViewport, UserSelected, UserSpecified } option = ActiveInWorkViewport;
    std::array<ViewportBits, 8> layouts;  // in the dialog's order
};

// The simulation application's.
class QDUTILSINT_EXPORT IViewportSettings {
public:
    virtual ~IViewportSettings() = default;
    virtual void SetOption(int mode, const ViewportSettingsRecord* record) = 0;
    virtual int GetOption() const = 0;  // a ViewportMode
    virtual void SetLayoutViewports(int layout_kind, const ViewportBits& specified) = 0;
    virtual void GetLayoutViewports(int layout_kind, ViewportBits& specified) const = 0;
    virtual int GetCurrentViewport(int layout_kind) = 0;
    virtual int GetNextViewport(int layout_kind) = 0;
};

namespace ViewportUtils {

QDUTILSINT_EXPORT IViewportSettings* GetViewportSettings();
QDUTILSINT_EXPORT void SetViewportSettings(IViewportSettings* settings);  // they stay the caller's

// -1 for none. These may ask the user.
QDUTILSINT_EXPORT int GetCurrentDisplayViewportIndex();
QDUTILSINT_EXPORT int GetNextDisplayViewportIndex();

// These answer how the dialog ended: MT_OK or MT_CANCEL.
QDUTILSINT_EXPORT int CreateViewportSelectionDialog(int* viewport);
QDUTILSINT_EXPORT int CreateViewportSettingsDialog();

}  // namespace ViewportUtils
}  // namespace QDS::CaeUtils
