// Worksets and sketches, for other libraries' commands on part files.

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelstore/part.h"
#include "planecurve/sketch_utils.h"
#include "qdutilsint/mapping/ui_section_mapping.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "toolshelf/import_state.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;

// An unset variable counts as enabled, and a set one must be enabled. While qdmanager is active
// the database must have worksets as well.
static bool bui_Part__WorksetsEnabled() {
    const System::EnvironmentVariable variable("QDII_ENABLE_WORKSETS_AND_SNAPSHOTS");
    return (!variable.IsSet() || variable.IsEnabled()) &&
           (!RTENV_ask_qdmanager_active() || IMPORT_state().database_has_worksets);
}

// Under collaborative design the stored error alone decides, and the environment variable is not
// looked at. Only that refusal shows a notice; the other is silent.
bool bui_Part_AllowWorksetCreation() {
    if (!IMPORT_state().collaborative_design) return bui_Part__WorksetsEnabled();
    const int error = IMPORT_state().collaborative_design_error;
    if (error) MT_notice(MT_error_notice, nat110("New Workset"), {ERROR_decode(error)});
    return !error;
}

void bui_Part_ActivateSketchNoModify(tag_t sketch) {
    auto* sketcher = System::GetInterface<SketchUI::ISketchUtils>();
    if (!sketcher) return;
    const tag_t part = CONTEXT_ask_work_part();
    PART_set_transient_mod(part);
    // Takes the part by value, so the mark is cleared on the same part even if activation changes
    // the work part or raises an error.
    const AtEnd cleared([part] { PART_clear_transient_mod(part); });
    sketcher->ActivateSketch(sketch, false);
}

// Writes *sketch in every case, to null when there is no sketch to deactivate, and returns 0 then.
int bui_Part_DeactivateActiveSketch(tag_t* sketch) {
    constexpr int keeping_sections = 231, ended_from_outside = 39997, no_client = -1;
    auto* sketcher = System::GetInterface<SketchUI::ISketchUtils>();
    *sketch = sketcher ? sketcher->AskActiveSketch() : NULL_TAG;
    // A sketch of type 0 is treated as no active sketch.
    if (*sketch && sketcher->AskSketchType(*sketch) == 0) *sketch = NULL_TAG;

    // Cleaning up depends on the sketch task, not on a sketch being found; a drafting sketch is
    // exempt from it.
    if (smUI_is_in(smUI_sketch_task) && !(*sketch && sketcher->IsDraftingSketch(*sketch))) {
        PSCM_remove_all_objects(no_client);
        if (!smUI_is_in(keeping_sections)) {
            if (sketcher && sketcher->IsEditingDefiningSection())
                sketcher->EndCommand("QDS::SketchUI::EditDefiningSection", ended_from_outside);
            SI::CleanSectionsMappingData();
        }
    }
    // A sketch that is not null can only have come from sketcher, so the pointer needs no test
    // here.
    return *sketch ? sketcher->DeactivateSketch(*sketch) : 0;
}
