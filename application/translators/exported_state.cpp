// Whoever gets an exported file can't see what is out of date in it, or missing.
#include "application/translators/exported_state.h"

#include <algorithm>
#include <map>

#include "application/start.h"
#include "corebase/text.h"
#include "featurecore/update_marks.h"
#include "featureops/exchange.h"
#include "modelstore/behind.h"
#include "modelstore/exp_file.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using namespace QDS;

using Lines = std::vector<std::string>;
using NamesByState = std::map<DUC_state, Lines>;  // of what isn't current

static Lines describe(const NamesByState& names) {
    static constexpr const char* states[] = {"", "Out of date", "At the last known sizes",
                                             "At sizes by an incomplete measure"};
    Lines lines;
    for (const auto& [state, named] : names)
        lines.push_back(std::string(states[state]) + ", and exported so: " + UI_list(named) + ".");
    return lines;
}

static std::string name_in(tag_t exported, const PART_member& member) {
    const tag_t part = OM_ask_object_tag(member.GetPart());
    return OM_ask_user_name(member.tag()) + (part == exported ? "" : " in " + PART_name_for_display(part));
}

// A part is named as a whole. Points and curves follow, where they are in another state than their part.
Lines describe_exported_state(tag_t exported) {
    const std::vector<tag_t> behind = FREC_ask_parts_out_of_date(exported);
    NamesByState names, points;
    Lines failed;
    for (const tag_t part : OCC_ask_parts_in_assembly(exported)) {
        const DUC_state state = std::ranges::count(behind, part) ? DUC_out_of_date : DUC_ask_state(part);
        if (state) names[state].push_back(PART_name_for_display(part));
        for (const RM_entity* entity : MODL_ask_exported(part))
            if (const DUC_state own = DUC_ask_state(entity->tag()); own && own != state && !entity->GetFeature())
                points[own].push_back(name_in(exported, *entity));
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->IsSuppressed(SUP_by_failure)) failed.push_back(name_in(exported, *feature));
    }
    for (const auto& [state, named] : points) std::ranges::copy(named, back_inserter(names[state]));
    Lines lines = describe(names);
    if (!failed.empty()) lines.push_back("Failed, and not exported: " + UI_list(failed) + ".");
    return lines;
}

// Once the step has said what it has written.
static void look_after_export(tag_t part, const std::string&) {
    EVT_add_workproc([part] {
        if (TAG_ask_pointer_of_tag(part)) std::ranges::for_each(describe_exported_state(part), UI_print);
    });
}
static void look_after_writing(tag_t part, const std::vector<EXP_generic*>& expressions) {
    NamesByState names;
    for (const EXP_generic* expression : expressions)
        if (const DUC_state state = DUC_ask_state(expression->tag()))
            names[state].push_back(name_in(part, *expression));
    EVT_add_workproc([lines = describe(names)] { std::ranges::for_each(lines, UI_print); });
}

static const SessionStep step{{.name = "exported state", .start = [] {
                                   MODL_when_exported().add(look_after_export);
                                   EXP_when_written().add(look_after_writing);
                               }}};
