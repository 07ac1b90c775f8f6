// What other applications know about an object that bears on changing its layer. Facts hold for the session.
#pragma once
#include "corebase/om.h"

struct LAYER_facts_s {
    bool viewing_direction_arrow = false;  // or the label of one
    bool cutting_plane_symbol = false;
    bool drafting_view_curve = false, mirrored_annotation = false;
    bool held_by_pmi = false;         // the annotation services don't allow it
    bool feature_dimension = false;   // one that is no PMI, and stays on its feature's layer
    bool drawing_preview = false;     // of a view
    bool globally_selectable = true;  // of a datum coordinate system: it moves as a whole only
    tag_t scenario_owner = NULL_TAG;  // what a member of a motion scenario moves with
};
LAYER_facts_s& LAYER_facts(tag_t object);  // to set them
const LAYER_facts_s& LAYER_ask_facts(tag_t object);

// A class may keep its objects off a layer. Without a rule of its own it follows its nearest superclass that has one.
namespace QDS::Display::LayerManager {
using MoveRule = bool (*)(tag_t object, int layer);
void SetMoveRule(const OM::ClassInfo& of_class, MoveRule can_move);
bool CanMoveLayer(tag_t object, int layer);
}  // namespace QDS::Display::LayerManager
