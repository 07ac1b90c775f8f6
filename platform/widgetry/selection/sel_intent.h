// Selection intent in dialogs: a menu of rules that say what else one pick means. The selection then takes all that is
// meant, as far as its filter lets it through:
//
//   QDUI_selection_s faces;
//   SEL_intent intent(&faces);
//   intent.faces = SEL_offer_rules(SEL_face_rules);
//   mtDialogExtended("Select faces", "Paint", {{MT_SELECTION, "Faces", &faces}, SEL_rule_menu(&intent.faces)});
#pragma once
#include <optional>

#include "tracer/intent.h"
#include "widgetry/selection/sel.h"

extern const MT_property_option_s SEL_edge_rules[], SEL_face_rules[];  // with their names

struct SEL_rules_s {
    const MT_property_option_s* options = nullptr;  // null: a pick means just the object
    int offered = 0;                                // their bits
    int row = 0;                                    // the option in force
    MT_shown_if apply{};                            // else the menu isn't there, and a pick means just the object
};
// Those of the options that are among the offered bits. One that isn't offered can't be chosen: the first one is, then.
SEL_rules_s SEL_offer_rules(const MT_property_option_s* options, int offered = ~0, int chosen = 1);
int SEL_ask_rule(const SEL_rules_s& rules);
const char* SEL_name_rule(const INTENT_pick_s& pick);  // as the menu has it
MT_item_s SEL_rule_menu(SEL_rules_s* rules);

class SEL_intent {  // of one selection, while this lives
public:
    explicit SEL_intent(const QDUI_selection_s* selection);
    ~SEL_intent();
    SEL_intent(const SEL_intent&) = delete;
    SEL_rules_s curves{}, faces{};
    std::optional<INTENT_pick_s> latest{};  // the last pick, if a rule said what it means

private:
    const QDUI_selection_s* const m_selection;
};
// What a pick stands for, or why it can't. Just the object, where no rule says more. The intent keeps it as the latest.
INTENT_members_s SEL_take_intended(const QDUI_selection_s& selection, const SEL_selected_object_s& picked);
// Under some rules the user points at a face or a body, and its edges are taken, whatever the filter says of the
// object.
bool SEL_stands_for_edges(const QDUI_selection_s& selection, tag_t object);
// Why nothing would come of a pick there.
std::string SEL_ask_pick_refusal(QDUI_selection_s* selection, SEL_selected_object_s* object);
