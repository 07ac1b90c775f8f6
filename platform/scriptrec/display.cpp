/*
 * Gathers changes of colour, font, layer and other looks in a modification, and then applies them
 * to objects. The setters only check and store their values; Apply moves the objects to the layer
 * first and then writes to each object the looks that its kind has. The faces of a body can be
 * made to follow it by clearing their own looks. NewDisplayModification allocates the modification
 * and Dispose deletes it, so the other calls on it must come in between.
 */
#include "scriptrec/display.h"

#include "corebase/error_texts.h"
#include "groupwork/group.h"
#include "layerdesk/layer.h"
#include "modelaid/line_fonts.h"
#include "modelaid/line_widths.h"
#include "modelaid/look_facts.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "scriptrec/layer.h"
#include "widgetry/dialogs/mt_color.h"

using Modification = JA_display_modification_s;

static const ERROR_texts texts{{JA_invalid_look, "An object can't be given that look"}};

// ---- Applying ----
static bool is_face(tag_t object) {
    const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
    return (type == RM_solid && subtype == RM_face) || (type == RM_cae_geometry && subtype == RM_cae_face);
}

// Tells which looks an object takes. The rest are skipped without an error, so one modification
// can go to objects of mixed kinds. The order of the tests counts, because the last line answers
// for whatever no earlier test has caught.
static bool has(tag_t object, LOOK_e look) {
    const int type = RM_ask_entity_type(object);
    if (look == LOOK_color || look == LOOK_show_name) return true;
    if (look == LOOK_font || look == LOOK_width) return !is_face(object);
    if (look == LOOK_u_grid || look == LOOK_v_grid) return type == RM_solid;
    if (look == LOOK_poles || look == LOOK_knots) return type == RM_spline || type == RM_solid;
    if (look == LOOK_point_marker) return type == RM_point && LOOK_ask_facts(object).marker_editable;
    if (look == LOOK_show_through) return type == RM_point;
    if (look == LOOK_facet_points || look == LOOK_facet_sample) return type == RM_facet_body;
    // This relies on the order of LOOK_e: a look at or after LOOK_curve_analysis belongs to
    // splines, unless a test above has claimed it.
    if (look >= LOOK_curve_analysis) return type == RM_spline;
    return RM_CanEditDisplayableEntityTranslucency(type, RM_ask_entity_subtype(object));  // all that faces show
}

static void set_look(const Modification& change, tag_t object, LOOK_e look, int value) {
    // An object that is its own original is written directly. So is an occurrence when
    // owning_parts is off, and the original then keeps its look.
    const tag_t prototype = OCC_ask_original_entity(object);
    if (prototype == object || !change.owning_parts) return LOOK_set(object, look, value);
    LOOK_set(object, look, RM_inherited);  // or the override would hide the change
    LOOK_set(prototype, look, value);
}

// With the divided ones, which their pieces look like.
static std::vector<tag_t> ask_all_faces(tag_t body) {
    std::vector<tag_t> faces;
    // The pieces are looked up on the original body and then mapped back through the body's part
    // occurrence, so the looks are cleared on the faces as shown there.
    for (const QDS::RM_entity* piece : RM_ask_referred_of_body(OCC_ask_original_entity(body)))
        if (is_face(piece->tag())) faces.push_back(OCC_ask_as_shown(OCC_ask_part_occurrence(body), piece->tag()));
    return faces;
}

static void apply_looks(const Modification& change, tag_t object) {
    const bool is_body = RM_is_solid(object, RM_body);
    // The faces are collected once, before the loop over the looks. The list stays empty for
    // anything but a body, which makes the inner loop do nothing.
    const std::vector<tag_t> faces = is_body ? ask_all_faces(object) : std::vector<tag_t>();
    for (const auto& [look, value] : change.looks) {
        if (!has(object, look)) continue;
        set_look(change, object, look, value);
        // Faces get RM_inherited and not the value itself, so that they follow the body. With
        // owning_parts, set_look clears the original face as well as the shown one.
        if (change.all_faces || look == LOOK_poles || look == LOOK_knots)  // a body has no poles but its faces'
            for (const tag_t face : faces) set_look(change, face, look, RM_inherited);
    }
    if (change.analysis_scale && RM_ask_entity_type(object) == RM_spline)
        CRVANL_set_scale(object, *change.analysis_scale);
}

static int apply(Modification* change, const std::vector<tag_t>& given) {
    // The loop walks the given list while the copy grows, since inserting into the vector being
    // walked would invalidate its iterators. If 5 is a group of 8 and 9, then {5, 2} becomes {5,
    // 2, 8, 9}; the group itself stays in the list.
    std::vector<tag_t> objects = given, movable;
    for (const tag_t object : given) {
        const std::vector<tag_t> members = GROUP_ask_members(object);
        objects.insert(objects.end(), members.begin(), members.end());
    }
    if (change->layer) {  // first, since nothing else can fail
        // Faces, objects that aren't displayable and those with a GetWhole() are kept out of the
        // move, but they still go through apply_looks below.
        for (const tag_t object : objects)
            if (const auto* shown = PART_ask_shown<QDS::DisplayableObject>(object);
                shown && !shown->GetWhole() && !is_face(object))
                movable.push_back(object);
        const auto& manager = OrvaneOpen::Layer::LayerManager;
        // The flag that sends the looks to the originals in set_look also picks the layer
        // operation here, so both halves of a modification act in the same place.
        const auto& move =
            change->owning_parts ? manager.ApplyMoveToLayerToOwningParts : manager.MoveDisplayableObjects;
        if (const int error = move(CONTEXT_ask_root_part(), *change->layer, movable)) return error;
    }
    for (const tag_t object : objects) apply_looks(*change, object);
    return 0;
}

// ---- Saying what to change ----
static int put(Modification* change, LOOK_e look, int value, bool valid) {
    // A valid value replaces an earlier one for the same look. RM_inherited, where it isn't valid
    // itself, is accepted without being stored, so an earlier choice stands. Any other value is
    // refused and stores nothing either.
    if (valid) change->looks[look] = value;
    return valid || value == RM_inherited ? 0 : JA_invalid_look;
}
template <LOOK_e look> static int put_switch(Modification* change, bool on) { return put(change, look, on, true); }
template <bool Modification::*option> static int put_option(Modification* change, bool on) {
    change->*option = on;
    return 0;
}

namespace OrvaneOpen {

// The caller owns the new modification and has to end it with Dispose.
const DisplayManagerClass DisplayManager{{"OrvaneOpen.DisplayManager.NewDisplayModification", [](Modification** made) {
                                              *made = new Modification;
                                              return 0;
                                          }}};

const DisplayModificationClass DisplayModification{
    {"OrvaneOpen.DisplayModification.SetNewColor",
     [](Modification* change, int color) { return put(change, LOOK_color, color, MT_is_color(color)); }},
    {"OrvaneOpen.DisplayModification.SetNewFont",
     [](Modification* change, int font) { return put(change, LOOK_font, font, RM_is_font(font)); }},
    {"OrvaneOpen.DisplayModification.SetNewWidth",
     [](Modification* change, int width) { return put(change, LOOK_width, width, RM_is_width(width)); }},
    {"OrvaneOpen.DisplayModification.SetNewLayer",
     [](Modification* change, int layer) {
         // The layer is checked here and not in Apply. A refused one leaves the layer that was set
         // before.
         if (!base_Layer_IsUserLayer(layer)) return LAYER_invalid_layer;
         change->layer = layer;
         return 0;
     }},
    {"OrvaneOpen.DisplayModification.SetNewTranslucency",
     [](Modification* change, int percent) {
         // Both ends count: 0 and 100 are stored, 101 is refused.
         return put(change, LOOK_translucency, percent, percent >= 0 && percent <= 100);
     }},
    {"OrvaneOpen.DisplayModification.SetPointSymbol",
     [](Modification* change, int marker) { return put(change, LOOK_point_marker, marker, marker >= 0); }},
    {"OrvaneOpen.DisplayModification.SetNewGrid",
     [](Modification* change, int u, int v) {
         // Each count is stored only if both are valid, so the grid never changes in one direction
         // alone. With u = 4 and v = -1 the first put already refuses the 4.
         const int error = put(change, LOOK_u_grid, u, u >= 0 && v >= 0);
         return error ? error : put(change, LOOK_v_grid, v, u >= 0 && v >= 0);
     }},
    {"OrvaneOpen.DisplayModification.SetPartiallyShaded", put_switch<LOOK_partially_shaded>},
    {"OrvaneOpen.DisplayModification.SetFaceAnalysisMode", put_switch<LOOK_face_analysis>},
    {"OrvaneOpen.DisplayModification.SetPoleDisplayState", put_switch<LOOK_poles>},
    {"OrvaneOpen.DisplayModification.SetKnotDisplayState", put_switch<LOOK_knots>},
    {"OrvaneOpen.DisplayModification.SetShowObjectName", put_switch<LOOK_show_name>},
    {"OrvaneOpen.DisplayModification.SetPointShowThrough", put_switch<LOOK_show_through>},
    {"OrvaneOpen.DisplayModification.SetApplyToAllFaces", put_option<&Modification::all_faces>},
    {"OrvaneOpen.DisplayModification.SetApplyToOwningParts", put_option<&Modification::owning_parts>},
    {"OrvaneOpen.DisplayModification.Apply", apply},
    {"OrvaneOpen.DisplayModification.Dispose",
     [](Modification* change) {
         // Apply doesn't free the modification, so it can be applied several times before this.
         // Deleting null does nothing.
         delete change;
         return 0;
     }},
};

const Preferences::PartVisualizationColorSettingClass Preferences::PartVisualizationColorSetting{
    {"OrvaneOpen.Preferences.PartVisualizationColorSetting.SetMonochromeDisplay", [](tag_t part, bool on) {
         // This is written to the part at once, without a modification or an Apply.
         LOOK_set(part, LOOK_monochrome, on);
         return 0;
     }}};

}  // namespace OrvaneOpen
