/*
 * Carries out the automation operations on layers: their states, what a view shows, which layer
 * objects lie on, and categories. The layer manager's functions do their work inside change(),
 * which puts an undo bracket and an update around it. Objects come in as tags, and groups are
 * opened into their members before anything is moved or copied. The tables tie the functions to
 * the names under which they are journalled.
 */
#include "scriptrec/layer.h"

#include "groupwork/copy.h"
#include "groupwork/group.h"
#include "layerdesk/category.h"
#include "modelaid/looks.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"
#include "viewkit/view_layers.h"

namespace OrvaneOpen::Layer {

// Everybody hears of a change that succeeds; one that fails is taken back.
template <class F> static int change(F make) {
    // The work may stop halfway with an error code: keep() is reached only when both the work and
    // the update answer 0, and a bracket that ends without it takes back what was done so far.
    UNDO_change bracket("Layers", UNDO_hidden);
    int error = make();
    if (!error) error = UPDATE_do_update(bracket.mark());
    if (!error) bracket.keep();
    return error;
}

// ---- States ----
static int set_work_layer(tag_t part, int layer) {
    return change([&] { return PART_set_layer_state(part, layer, LAYER_work) ? 0 : LAYER_invalid_layer; });
}

static int change_states(tag_t part, Layers layers, int state) {
    // The new states are put together here first and set in one go, so a bad number anywhere in
    // the list ends the call before the part is touched.
    LAYER_states_t states = PART_ask_layer_states(part);
    for (const int layer : layers) {
        if (!base_Layer_IsUserLayer(layer)) return LAYER_invalid_layer;
        // Layers count from 1 and the states from 0, so layer 5 is states[4]. The work layer is
        // passed over without an error, and the rest of the list still takes effect.
        if (states[layer - 1] != LAYER_work) states[layer - 1] = state;
    }
    return change([&] { return PART_set_layer_states(part, states) ? 0 : LAYER_no_work_layer; });
}

static int set_visible_in_view(tag_t, tag_t view, Layers layers) {
    LAYER_set visible;
    for (const int layer : layers) {
        if (!base_Layer_IsUserLayer(layer)) return LAYER_invalid_layer;
        // Layers 3 and 5 set bits 2 and 4; a layer that is listed twice makes no difference.
        visible.set(layer - 1);
    }
    return change([&] { return VIEW_set_visible_layers(view, visible) ? 0 : LAYER_wrong_object; });
}

static int reset_view(tag_t, tag_t view) {
    return change([&] { return VIEW_reset_layers_to_global(view) ? 0 : LAYER_wrong_object; });
}

// ---- Objects ----
static std::vector<tag_t> open_groups(Objects objects) {
    // Groups inside groups are opened too, each at its own place in the list, so the order is kept
    // and no group is left in the result. An empty group adds nothing.
    std::vector<tag_t> members;
    for (const tag_t object : objects)
        if (RM_ask_entity_type(object) == RM_group)
            std::ranges::copy(open_groups(GROUP_ask_members(object)), back_inserter(members));
        else
            members.push_back(object);
    return members;
}

template <bool in_owning_parts> static int move_objects(tag_t part, int layer, Objects objects) {
    if (!base_Layer_IsUserLayer(layer)) return LAYER_invalid_layer;
    return change([&] {
        for (const tag_t tag : open_groups(objects)) {
            auto* object = PART_ask_shown<QDS::DisplayableObject>(tag);
            if (!object || object->GetWhole()) return LAYER_wrong_object;
            const tag_t owner = object->GetPart()->tag();
            // True for an object that this call may not move in its own part: it belongs neither
            // to the given part nor to the work part. With in_owning_parts it is false throughout,
            // so the object itself is moved wherever it lives.
            const bool is_seen_only = !in_owning_parts && owner != part && owner != CONTEXT_ask_work_part();
            // An occurrence can have a layer of its own on top of the object's. If the object
            // can't be moved, the occurrence takes the new layer; if it can, the occurrence goes
            // back to inheriting, or its old layer would hide the move.
            if (OCC_is_entity_occurrence(tag))
                LOOK_set(tag, LOOK_layer, is_seen_only ? layer : RM_inherited);
            else if (is_seen_only)
                return LAYER_of_another_part;
            if (!is_seen_only) object->SetLayer(layer);
        }
        return 0;
    });
}

static int copy_objects(tag_t part, int layer, Objects objects) {
    if (!base_Layer_IsUserLayer(layer)) return LAYER_invalid_layer;
    std::vector<tag_t> originals = open_groups(objects), copies;
    // The tags are replaced in place. An object that belongs to another part keeps the tag it was
    // given.
    for (tag_t& object : originals)  // seen through an assembly, but copied where it stands in its own part
        if (const auto* own = PART_ask_shown<QDS::DisplayableObject>(object); own && own->GetPart()->tag() == part)
            object = own->tag();
    return change([&] {
        const int error = ASSY_copy_objects(originals, part, {}, &copies);
        // Runs before the error is looked at; after a failure, change() takes back the copies
        // along with their layers.
        for (const tag_t copy : copies) ES_layer_move_entity(copy, layer);
        return error;
    });
}

// The entries must stand in the order of the struct's members. Several members have the same
// signature, so two swapped entries would still compile and run the wrong function under a
// journalled name.
const LayerManagerClass LayerManager{
    {"OrvaneOpen.Layer.LayerManager.SetWorkLayer", set_work_layer},
    {"OrvaneOpen.Layer.LayerManager.ChangeStates", change_states},
    {"OrvaneOpen.Layer.LayerManager.SetVisibleInView", set_visible_in_view},
    {"OrvaneOpen.Layer.LayerManager.ResetViewVisibilityToGlobal", reset_view},
    {"OrvaneOpen.Layer.LayerManager.MoveDisplayableObjects", move_objects<false>},
    {"OrvaneOpen.Layer.LayerManager.ApplyMoveToLayerToOwningParts", move_objects<true>},
    {"OrvaneOpen.Layer.LayerManager.CopyObjects", copy_objects},
};

// ---- Categories ----
const CategoryClass Category{
    {"OrvaneOpen.Layer.Category.GetDescription",
     [](tag_t tag, std::string* description) {
         // With a tag that is no category, the caller's string is left as it was.
         const auto* category = TAG_ask<LAYER_category>(tag);
         if (category) *description = category->GetDescription();
         return category ? 0 : LAYER_wrong_object;
     }},
    {"OrvaneOpen.Layer.Category.SetDescription",
     [](tag_t tag, const char* description) {
         auto* category = TAG_ask<LAYER_category>(tag);
         if (category) category->SetDescription(description ? description : "");
         return category ? 0 : LAYER_wrong_object;
     }},
    {"OrvaneOpen.Layer.Category.SetMemberLayers",
     [](tag_t tag, Layers layers) {
         auto* category = TAG_ask<LAYER_category>(tag);
         return category ? category->SetLayers(layers) : LAYER_wrong_object;
     }},
};

const CategoryCollectionClass CategoryCollection{
    {"OrvaneOpen.Layer.CategoryCollection.CreateCategory",
     [](tag_t part, const char* name, const char* description, Layers layers, tag_t* category) {
         const int error = LAYER_category::Create(part, name ? name : "", layers, category);
         // Called without journalled(), so this step adds no line of its own, though JAM_veto is
         // asked about it by its own name. A null description becomes an empty one there.
         return error ? error : Category.SetDescription(*category, description);
     }},
};

}  // namespace OrvaneOpen::Layer
