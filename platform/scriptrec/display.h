// The automation classes that change how objects look: a modification is told what to change, and is then applied.
#pragma once
#include <array>
#include <map>
#include <optional>

#include "modelaid/looks.h"
#include "scriptrec/jam.h"

struct JA_display_modification_s {
    std::map<LOOK_e, int> looks{};  // those that it changes
    std::optional<int> layer{};
    std::optional<double> analysis_scale{};  // of splines; the flags of their analysis are looks
    bool all_faces = false;                  // the faces of a body lose their own looks
    bool owning_parts = false;               // objects of components change in their own parts, and not just here

    bool changes(LOOK_e look) const { return looks.contains(look); }
    bool changes_anything() const { return !looks.empty() || layer || analysis_scale; }
};

constexpr int JA_invalid_look = 3515050;

namespace OrvaneOpen {

extern const struct DisplayManagerClass {
    JAM_operation<int(JA_display_modification_s**)> NewDisplayModification;
} DisplayManager;

// Fonts and widths are the part's numbers; -1 leaves them as they are. Any other value that can't be is an error.
extern const struct DisplayModificationClass {
    using Self = JA_display_modification_s*;
    JAM_operation<int(Self, int)> SetNewColor, SetNewFont, SetNewWidth, SetNewLayer, SetNewTranslucency, SetPointSymbol;
    JAM_operation<int(Self, int, int)> SetNewGrid;
    JAM_operation<int(Self, bool)> SetPartiallyShaded, SetFaceAnalysisMode, SetPoleDisplayState, SetKnotDisplayState,
        SetShowObjectName, SetPointShowThrough, SetApplyToAllFaces, SetApplyToOwningParts;
    // Each object takes the looks that its kind has; a group stands for its members too. A failure changes nothing.
    JAM_operation<int(Self, const std::vector<tag_t>&)> Apply;
    JAM_operation<int(Self)> Dispose;
} DisplayModification;

namespace Preferences {
extern const struct PartVisualizationColorSettingClass {
    JAM_operation<int(tag_t part, bool)> SetMonochromeDisplay;
} PartVisualizationColorSetting;
}  // namespace Preferences

}  // namespace OrvaneOpen
