// Move to Layer and Copy to Layer.
#include "src/layers/layer_move_copy.h"

#include <algorithm>
#include <unordered_set>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "layerdesk/move_facts.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/selection/rubber_bands.h"
#include "scriptrec/layer.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using namespace QDS::Layers;
using OrvaneOpen::Layer::LayerManager;

// Warns once, however many members are concerned, and stops nothing: the move goes on afterwards.
// A member whose sketch is moved along raises no warning.
static void warn_of_sketch_members(const std::vector<tag_t>& objects) {
    std::unordered_set<tag_t> sketches;
    for (const tag_t object : objects)
        if (RM_ask_entity_type(object) == RM_sketch) sketches.insert(OCC_ask_original_entity(object));
    const auto leaves_its_sketch = [&](tag_t object) {
        // Both sides are compared as originals, so that a member and a sketch selected as
        // occurrences in an assembly still match.
        const tag_t sketch = SKET_ask_sketch_of_member(OCC_ask_original_entity(object));
        return sketch && !sketches.contains(sketch);
    };
    if (std::ranges::any_of(objects, leaves_its_sketch))
        mtWarningDialog(nat110("Sketch Object Layer"),
                        {nat110("Changing the layer for a sketch object is not persistent. The sketch object will be "
                                "moved to the sketch layer when the sketch is modified.")},
                        {{"&OK"}});
}

// An error of 0 means success and shows nothing.
static void tell_failure(const char* title, int error) {
    if (error) MT_notice(MT_information_notice, nat110(title), {ERROR_decode(error)});
}

// Takes its own copy of the list, as it drops the objects that cannot go to this layer. The
// warning comes after that, so that it considers just the objects that are really to be moved.
static void do_layer_move(std::vector<tag_t> objects, int layer, bool owning_parts) {
    std::erase_if(objects, [&](tag_t object) {
        return !QDS::Display::LayerManager::CanMoveLayer(OCC_ask_original_entity(object), layer);
    });
    warn_of_sketch_members(objects);
    const auto& move = owning_parts ? LayerManager.ApplyMoveToLayerToOwningParts : LayerManager.MoveDisplayableObjects;
    tell_failure("Move to Layer failed", move.journalled(CONTEXT_ask_root_part(), layer, objects));
}

// Works in the work part, to which the selection for copying is limited as well; a move starts
// from the root part.
static void do_layer_copy(const std::vector<tag_t>& objects, int layer) {
    tell_failure("Copy to Layer failed", LayerManager.CopyObjects.journalled(CONTEXT_ask_work_part(), layer, objects));
}

namespace {

// One selection of objects, from asking for them to letting them go.
class Pass {
public:
    // Sets up the selection without asking for anything yet; select does that.
    explicit Pass(bool copy, bool owning_parts = false) : m_copy(copy) {
        readCustDefs();
        bui_Layer_SetupMoveCopySelection(&m_selection, copy, owning_parts);
    }
    // Frees the list on every way out, including an exception, so the reference from objects must
    // not be kept longer than the pass.
    ~Pass() {
        SEL_free_list(&m_selection.selected);
        mtClearStatusArea();
    }
    const SEL_list_s& objects() const { return m_selection.selected; }

    // False means that the user gave up or selected nothing, and the caller then has nothing to
    // do. A seed has to be inherited before the call that asks for objects, which may take it up.
    bool select(const QDUI_selection_s* seed = nullptr) {
        if (seed) SEL_inherit_selection_list(seed, &m_selection);
        const char* cue = m_copy ? "Select objects to copy" : "Select objects to move";
        const int response = SEL_select_class_or_inherit(nat110(cue), &m_selection);
        if (response != SEL_class_ok || m_selection.selected.empty()) return false;
        // These two calls may change the list, so objects can differ from what the user picked.
        SEL_preprocess_datum_csys(&m_selection.selected);
        SEL_remove_component_members(&m_selection.selected);
        return true;
    }

    // May run several times in one pass, once for each Apply. It therefore collects the tags
    // afresh and drops those that no longer have an object behind them.
    void ImplementLayerMoveCopy(int layer, bool owning_parts) const {
        std::vector<tag_t> tags = SEL_ask_tags_in_list(&objects());
        std::erase_if(tags, [](tag_t object) { return !TAG_ask_pointer_of_tag(object); });
        if (m_copy) return do_layer_copy(tags, layer);
        constexpr int drawn_by_features = 2;
        gt319l(&drawn_by_features);  // it would stay on the former layer
        do_layer_move(std::move(tags), layer, owning_parts);
    }

private:
    const bool m_copy;
    QDUI_selection_s m_selection;
};

}  // namespace

void bui_Layer_Edit(const int* method) try {
    const Trace traced("bui_Layer_Edit");
    const bool copy = *method == BUI_LAYER_COPY;
    const UNDO_button_lock lock;
    const HELP_context help("gwy_layerMoveCopy");
    UNDO_QD_set_mark(UNDO_visible, nat110(copy ? "Copy Layer" : "Move Layer"));
    Destination destination;
    // Each round has its own pass, whose selection is freed before the next one starts. The
    // destination stands outside the loop, so the typed text and the filter carry over. Cancel
    // ends the loop.
    for (int response = select_new_objects; response == select_new_objects;) {
        Pass pass(copy);
        if (!pass.select()) return;
        // Holds the destination by reference because the layer is known only when the dialog has
        // read it, just before this runs.
        const auto editMoveCopy = [&] { pass.ImplementLayerMoveCopy(destination.layer, false); };
        response = buildLayerEditDialog(destination, copy, pass.objects(), editMoveCopy);
        // Apply has done its work from inside the dialog, so only OK is left to carry out here.
        if (response == MT_OK) editMoveCopy();
    }
} catch (...) { ERROR_rethrow_severe("bui_layer"); }

// The form without a destination dialog: the caller supplies the layer. The owning_parts flag goes
// both to the selection, where it lifts the refusal of objects kept in other parts, and to the
// move, where it chooses the matching operation; the two have to agree.
void bui_Layer_MoveCopyObjects(const int* method, int layer, bool owning_parts, QDUI_selection_s* seed, int) {
    const Trace traced("bui_Layer_MoveCopyObjects");
    const HELP_context help("gwy_layerMoveCopy");
    Pass pass(*method == BUI_LAYER_COPY, owning_parts);
    if (pass.select(seed)) pass.ImplementLayerMoveCopy(layer, owning_parts);
}
