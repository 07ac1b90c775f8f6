// Picking objects by their names.
#include <algorithm>

#include "application/console/object_names.h"
#include "modelaid/px.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "widgetry/pscm.h"

using QDS::EXP_generic;

static SEL_selected_object_s as_picked(tag_t object) {
    enum { expression_type = 17, feature_type = 205 };
    SEL_selected_object_s picked{.tag = object, .type = TAG_ask<EXP_generic>(object) ? expression_type : feature_type};
    if (RM_is_entity(object)) {
        RM_ask_entity_type_and_subtype(object, &picked.type, &picked.subtype);
        picked.point = PX_ask_point_on(object);
    }
    return picked;
}

// A dialog that asks for objects gets the picks, otherwise they are the session's selection.
static auto pick(int gesture, void (*in_session)(tag_t)) {
    return [=](const UI_dialogs& dialogs, const UI_words& words) {
        const std::vector<tag_t> objects = find_objects(words);
        if (objects.empty()) throw UI_refused("What is to be picked? \"objects\" lists what there is.");
        const auto taker =
            std::ranges::find_if(dialogs, [](const auto& dialog) { return SEL_takes_picks(dialog.get()); });
        if (taker == dialogs.end() && !dialogs.empty() && dialogs[0]->modal)
            throw UI_refused("\"" + dialogs[0]->title + "\" asks for something else.");
        for (const tag_t object : objects) {
            if (taker == dialogs.end()) {
                in_session(object);
                continue;
            }
            const std::string refusal = SEL_user_picks(taker->get(), as_picked(object), gesture);
            if (!refusal.empty()) throw UI_refused(OM_ask_user_name(object) + ": " + refusal + ".");
        }
        UI_print((gesture == SEL_SELECTED ? "Picked " : "Unpicked ") + list_names(objects) + ".");
    };
}

static void unpick(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) return PSCM_remove_all_objects(-1);
    pick(SEL_DESELECTED, PSCM_tag_deselected)(dialogs, words);
}

static const UI_verb pick_verb{
    {.name = "pick",
     .usage = "OBJECT...",
     .help = "Picks objects: for the dialog that asks for some, or else for the next command.",
     .more = "pick Hole(4)\npick Extrude(3) top Extrude(3) bottom",
     .run = pick(SEL_SELECTED, PSCM_tag_selected),
     .offers = offer_objects}};
static const UI_verb unpick_verb{{.name = "unpick",
                                  .usage = "[OBJECT...]",
                                  .help = "Drops picked objects; without a name, all of them.",
                                  .run = unpick,
                                  .offers = offer_objects}};
