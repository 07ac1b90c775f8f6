#include "widgetry/session/modl_feature_ui.h"

#include "corebase/l10n.h"
#include "featurecore/frec_facts.h"
#include "widgetry/dialogs/question.h"

namespace QDS::ModlFeatureUI {

static int warn(const SEL_list_s& selection, FEATURE_RECORD** found, bool FREC_facts_s::*fact, const char* title) {
    for (const SEL_selected_object_s& entry : selection) {
        auto* feature = TAG_ask<FEATURE_RECORD>(entry.tag);
        if (!(FREC_facts(feature).*fact)) continue;
        if (found) *found = feature;
        const std::string line =
            UString::format(nat110("All that is in %U goes with it."), FREC_ask_displayed_name(feature)).to_locale();
        if (mtWarningDialog(nat110(title), {line}, {{"OK", GoOn}, {"Cancel", Stop}}) != GoOn) return Stop;
        FREC_edit_facts(entry.tag).goes_with_members = true;
    }
    return GoOn;
}

int WarnForDeletePartModule(const SEL_list_s* selection, FEATURE_RECORD** feature) {
    return warn(*selection, feature, &FREC_facts_s::part_module, "Delete Part Module");
}
int WarnForDeleteDesignGroup(const SEL_list_s* selection, FEATURE_RECORD** feature) {
    return warn(*selection, feature, &FREC_facts_s::design_group, "Delete Design Group");
}

}  // namespace QDS::ModlFeatureUI
