// Whoever gets an exported file can't see what is out of date in it, or missing.
#include "application/translators/exported_state.h"

#include <algorithm>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/text.h"
#include "featurecore/update_marks.h"
#include "featureops/exchange.h"
#include "modelstore/behind.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

void tell_of_exported_state(tag_t part) {
    const std::vector<tag_t> behind = FREC_ask_parts_out_of_date(part);
    std::vector<std::string> out_of_date, last_known, incomplete, failed;
    for (const tag_t one : OCC_ask_parts_in_assembly(part)) {
        const std::string name = PART_name_for_display(one);
        if (std::ranges::count(behind, one))
            out_of_date.push_back(name);
        else if (DUC_is_in_state(one, DUC_last_known))
            last_known.push_back(name);
        else if (DUC_is_in_state(one, DUC_incomplete))
            incomplete.push_back(name);
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(one))
            if (feature->IsSuppressed(SUP_by_failure)) failed.push_back(feature->GetUserObjectName() + " in " + name);
    }
    const auto tell = [](const char* state, const std::vector<std::string>& names) {
        if (!names.empty()) UI_print(state + UI_list(names) + ".");
    };
    tell("Out of date, and exported so: ", out_of_date);
    tell("At the last known sizes, and exported so: ", last_known);
    tell("At sizes by an incomplete measure, and exported so: ", incomplete);
    tell("Failed, and not exported: ", failed);
}

static void look_after_export(tag_t part, const std::string&) {
    EVT_add_workproc([part] {
        if (TAG_ask_pointer_of_tag(part)) tell_of_exported_state(part);
    });
}

static const SessionStep step{{.name = "exported state", .start = [] { MODL_when_exported().add(look_after_export); }}};
