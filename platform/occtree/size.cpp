#include "occtree/size.h"

#include <unordered_map>

#include "corebase/error_texts.h"
#include "modelstore/part_events.h"
#include "occtree/occ.h"

static const ERROR_texts texts{{OCC_too_many_components, "The assembly has more than a million components."}};

int OCC_check_size(tag_t assembly) {
    std::unordered_map<tag_t, double> counts;  // of what is in each part, on all levels
    for (const tag_t part : OCC_ask_parts_in_assembly(assembly))
        for (const tag_t instance : OCC_ask_instances_of_part(part))
            counts[part] += 1 + counts[OCC_ask_child_of_instance(instance)];
    return counts[assembly] > OCC_most_components ? OCC_too_many_components : 0;
}

[[maybe_unused]] static const bool registered = (PART_check_opened_by(OCC_check_size), true);
