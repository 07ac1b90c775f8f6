// The commands that tell what there is to know of objects, and go through those of a feature.
#include "application/command.h"
#include "featurecore/delete_cm.h"
#include "modelstore/solid.h"
#include "qdutilsint/information/object_browser.h"
#include "qdutilsint/services/button_callbacks.h"
#include "widgetry/selection/pscm.h"

static const Command information{{.name = "Object Information",
                                  .menu = "Information",
                                  .help = "Lists what objects are, what they depend on and who uses them.",
                                  .obstacle = needs_work_part,
                                  .run = [] { bcb_Info_Object(0, nullptr, nullptr); }}};

// Or the one that has made what is picked. Only in the work part its objects are where the user sees them.
static FEATURE_RECORD* ask_picked_feature() {
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    if (picked.empty()) return nullptr;
    const auto* entity = PART_ask_shown<QDS::RM_entity>(picked.back());
    auto* feature = entity ? frec_by_eid(entity->tag()) : TAG_ask<FEATURE_RECORD>(picked.back());
    return feature && PART_ask_part_of_object(feature->tag()) == CONTEXT_ask_work_part() ? feature : nullptr;
}

static const Command browser{
    {.name = "Object Dependency Browser",
     .menu = "Information",
     .help = "Lists the edges, curves, faces and bodies that the picked feature has given to "
             "others, or stands on.",
     .obstacle = [] { return ask_picked_feature() ? "" : "Pick a feature of the work part first."; },
     .run = [] { ODB_create_dialog(ask_picked_feature()); }}};
