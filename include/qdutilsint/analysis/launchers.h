// The commands that make and edit analysis objects. Each edits the analysis that is being edited or was selected
// before, and makes a new one without. Who can't begin tells the user why. What a command throws is thrown on, with
// nothing left open.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS::ModlAOUI {

QDUTILSINT_EXPORT void CCAO_ui_main_dialog();          // curve continuity
QDUTILSINT_EXPORT void CAAO_ui_main_dialog();          // curve curvature; also by a curve that has such an analysis
QDUTILSINT_EXPORT void DDAO_ui_main_dialog_Orvane6();  // deviation gauge
QDUTILSINT_EXPORT void DAO_ui_main_dialog();           // draft
QDUTILSINT_EXPORT void DistanceAO_ui_main_dialog();    // face analysis by distance
QDUTILSINT_EXPORT void RadiusAO_ui_main_dialog();      // face analysis by radius
QDUTILSINT_EXPORT void ReflectionAO_ui_main_dialog();  // face analysis by reflection
QDUTILSINT_EXPORT void SlopeAO_ui_main_dialog();       // face analysis by slope
QDUTILSINT_EXPORT void FCAO_ui_main_dialog();          // face curvature
QDUTILSINT_EXPORT void GFAO_ui_main_dialog();          // gap and flush
QDUTILSINT_EXPORT void HPAO_ui_main_dialog();          // highlight lines
QDUTILSINT_EXPORT void LRAO_ui_main_dialog();          // local radius
QDUTILSINT_EXPORT void SCAO_ui_main_dialog();          // surface continuity
QDUTILSINT_EXPORT void SIAO_ui_main_dialog();          // surface intersection

// ---- For further launchers ----
struct CommandLaunchData {
    const char* commandClassName;       // "QDS::ModlAOUI::DistanceAnalysis"
    OM::MethodicObject* objectToEdit;   // an AO; null: a new one is made
    const char* helpContext = nullptr;  // null: none
};
QDUTILSINT_EXPORT void LaunchCommand(const CommandLaunchData& data);

QDUTILSINT_EXPORT bool CanPerformCompanionAnalysis();  // false, and the user is told, inside an update
QDUTILSINT_EXPORT bool IsInCompanionContext();         // inside another command
// An analysis inside another command's dialog updates for itself. The end does nothing unless there was a start.
QDUTILSINT_EXPORT void StartLocalUpdate();
QDUTILSINT_EXPORT void EndLocalUpdate();
class LocalUpdate {
public:
    LocalUpdate() { StartLocalUpdate(); }
    ~LocalUpdate() { EndLocalUpdate(); }
    LocalUpdate(const LocalUpdate&) = delete;
};

// ---- For navigators ----
QDUTILSINT_EXPORT void ShowHideParentsOfAnalysisObjects(bool show);  // of those that are selected
QDUTILSINT_EXPORT bool IsSolidEntityReferredByPromotionFeature(tag_t object);
QDUTILSINT_EXPORT bool IsSolidOccDisplayedAsLightWeight(tag_t occurrence);

}  // namespace QDS::ModlAOUI

namespace QDS::ModlUtilsUI {
QDUTILSINT_EXPORT void ConcaveFaces_ui_main_dialog();
}
namespace QDS::ToolingUI {
QDUTILSINT_EXPORT void MFAO_ui_main_dialog();  // flow display
QDUTILSINT_EXPORT void WTAO_ui_main_dialog();  // wall thickness
}  // namespace QDS::ToolingUI
