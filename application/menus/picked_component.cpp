/*
 * Finds the one picked component and gets its part, loading that first where the instance has no
 * child yet.
 */
#include "application/menus/picked_component.h"

#include "application/assembly/add_component.h"
#include "corebase/error.h"
#include "modelstore/part_errors.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/selection/pscm.h"

std::optional<tag_t> ask_picked_component() {
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    return picked.size() == 1 && OCC_is_part_occurrence(picked.front()) ? std::optional(picked.front()) : std::nullopt;
}

tag_t load_part_of(tag_t component) {
    const auto* instance = PART_ask_shown<QDS::OCC_instance>(component);
    const auto load = [&] {
        load_component(instance->GetChildFile());
        return 0;
    };
    // An error from loading is held back as a code: only a part still missing afterwards leads to
    // a refusal, and the code then gives the reason.
    const int error = instance && !instance->GetChild() ? ERROR_catch("picked_component", load) : 0;
    const tag_t part = OCC_ask_part_of_part_occ_tol(component);
    if (!part)
        throw UI_refused(OM_ask_user_name(component) +
                         " is not loaded: " + ERROR_decode(error ? error : PART_is_another));
    return part;
}
