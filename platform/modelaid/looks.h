// All that says how an object looks, by tag: undone and saved with its part.
//
// A face or an edge looks like its body wherever it has no look of its own. An object of a component looks like its
// prototype, unless the assembly overrides that for this one occurrence. So does a component of a subassembly. What a
// subassembly overrides holds in the assemblies above it too, unless they have their own.
#pragma once
#include <array>
#include <optional>

#include "modelstore/displayable.h"
#include "modelstore/layer_states.h"

enum LOOK_e : int {  // the numbers stand in part files
    LOOK_color = 0,
    LOOK_font = 1,
    LOOK_width = 2,
    LOOK_translucency = 3,      // in percent
    LOOK_partially_shaded = 4,  // it is shaded in a partly shaded view
    LOOK_face_analysis = 5,
    LOOK_u_grid = 6,  // how many lines a face has in a wireframe
    LOOK_v_grid = 7,
    LOOK_poles = 8,  // of a spline or a B-surface
    LOOK_knots = 9,
    LOOK_show_name = 10,
    LOOK_point_marker = 11,  // a POINT_marker_e
    LOOK_show_through = 12,  // a point that no face hides
    LOOK_facet_points = 13,  // the marker of a facet body's points; 0: it shows facets
    LOOK_facet_sample = 14,
    LOOK_monochrome = 15,      // of a part: its drawings are all in ink
    LOOK_layer = 16,           // only of an object in a component: the one on which the assembly has it
    LOOK_blanked = 17,         // only of an occurrence: whether this one is hidden, whatever its part says
    LOOK_curve_analysis = 20,  // the first of four flags
    LOOK_has_analysis = 99,    // an analysis object has settings of its own
    LOOK_analysis = 100        // the first of those settings
};
enum POINT_marker_e { POINT_no_marker = 0, POINT_dot = 1, POINT_filled_circle = 55 };  // without one it is a cross

// What has no such look answers 0, but RM_inherited for its font and width.
int LOOK_ask(tag_t object, LOOK_e look);
// For an occurrence of what another part has, this overrides. RM_inherited takes the object's own look away.
void LOOK_set(tag_t object, LOOK_e look, int value);
bool LOOK_has_record(tag_t object);  // it has looks of its own that are not among its attributes
// All of them, the name and the user attributes; not the layer. What the copy has by itself stays inherited.
void LOOK_copy(const QDS::DisplayableObject& from, QDS::DisplayableObject* to);
// What the assemblies above have for a component, but that it's hidden, another one beside it gets, too.
void LOOK_copy_overrides(tag_t component, tag_t beside);
bool LOOK_has_overrides(tag_t component);  // false spares the asker making occurrences

// A component's own color holds for all in it, but for what the same assembly has colored in there. An assembly wins
// over those in it.
std::optional<int> LOOK_ask_color_of_component(tag_t component);
int LOOK_ask_color_in_component(tag_t component, tag_t object);  // what the user sees; no component: its own color

// Where the user sees it: what its own part has on layer 1, on its component's layer; all else on its own. Unless the
// assembly has moved this one occurrence.
int LOOK_ask_layer_in_component(tag_t component, const QDS::DisplayableObject& object);

// Hidden is what the user has picked, and no other occurrence of it.
void LOOK_set_blanked(tag_t object, bool blanked);
bool LOOK_is_blanked_in_component(tag_t component, const QDS::DisplayableObject& object);
bool LOOK_is_component_blanked(tag_t component);  // by itself; those above it are not looked at
// Neither blanked nor left out by a reference set. Layers and views may hide it all the same.
bool LOOK_is_shown_in_component(tag_t component, const QDS::DisplayableObject& object);
bool LOOK_is_component_shown(tag_t component);  // by itself, too
// It is hidden for as long as one of its copies is there, which stand in for it.
void LOOK_blank_for_copy(tag_t object, tag_t copy);
bool LOOK_is_blanked_for_copy(tag_t object);

// How many objects the user finds on each layer: the part's own, and those of components that it has moved there.
std::array<int, LAYER_count> LOOK_count_objects_on_layers(tag_t part);

double CRVANL_ask_scale(tag_t curve);  // of the analysis that it shows
void CRVANL_set_scale(tag_t curve, double scale);

int ES_ask_entity_true_color(tag_t object);  // the one that the user sees
inline bool DISPLAY_ask_drawing_monochrome_display(tag_t part) { return LOOK_ask(part, LOOK_monochrome); }
bool ES_in_component_with_specific_translucency(tag_t object);
bool RM_CanEditDisplayableEntityTranslucency(int type, int subtype);
bool SURF_POLE_is_bsurf_face(tag_t object);

std::vector<tag_t> LOOK_ask_faces(tag_t body);  // of an occurrence, their occurrences
