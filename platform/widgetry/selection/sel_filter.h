// Type filters: which kinds of objects a selection takes. An untouched filter takes everything; from the first kind
// that is enabled on, it takes only those. Later calls overrule earlier ones.
//
//   SEL_enable_all_faces(&selection.filter);
//   SEL_enable_rm_types(&selection.filter, {RM_datum_plane});
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "modelstore/entity_types.h"
#include "widgetry/selection/sel_list.h"

enum SEL_detail_e {  // of a solid
    SEL_any_edge = 1,
    SEL_circular_edge = 3,
    SEL_elliptical_edge = 4,
    SEL_any_face = 20,
    SEL_spherical_face = 24,
    SEL_sheet_body = 35,
    SEL_solid_body = 36
};
struct SEL_triple_s {  // -1: any. Of a solid, a positive detail decides alone; other details are not looked at.
    int type, subtype = -1, detail = -1;
};
enum SEL_subtype_e {  // for SEL_enable_rm_subtypes
    SEL_ellipses = 1,
    SEL_bodies = 70,
    SEL_faces = 72,
    SEL_edges = 73,
    SEL_circular_edges = 75,
    SEL_round_edges = 77,  // circular or elliptical
    SEL_surfaces = 84,     // that belong to no body
    SEL_unloaded_solids = 94,
    SEL_cae_faces = 109,
    SEL_cae_edges = 110,
    SEL_mesh_faces = 197,
    SEL_mesh_edges = 198
};

class SEL_filter_s {
public:
    using Kind = std::function<bool(const SEL_selected_object_s&)>;

    SEL_filter_s() = default;
    SEL_filter_s(std::initializer_list<SEL_triple_s> enabled);
    bool admits(const SEL_selected_object_s& object) const;
    void enable(Kind kind);
    void disable(Kind kind);

private:
    struct Rule {
        Kind kind;
        bool admits;
    };
    std::vector<Rule> m_rules;
};

void SEL_clear_filter(SEL_filter_s* filter);  // takes everything again
void SEL_disable_all_types(SEL_filter_s* filter);

// With `only`, what was enabled before no longer is.
void SEL_enable_filter_triples(SEL_filter_s* filter, const std::vector<SEL_triple_s>& triples, bool only = false);
void SEL_disable_filter_triples(SEL_filter_s* filter, const std::vector<SEL_triple_s>& triples);
void SEL_enable_rm_types(SEL_filter_s* filter, const std::vector<int>& types, bool only = false);
// Other codes than those of SEL_subtype_e stand for kinds that no part has, and admit nothing.
void SEL_enable_rm_subtypes(SEL_filter_s* filter, const std::vector<int>& codes, bool only = false);
void SEL_enable_all_std_types(SEL_filter_s* filter, bool only = false);  // what stands by itself in a part
void SEL_enable_all_bodies(SEL_filter_s* filter, bool only = false);
void SEL_enable_all_faces(SEL_filter_s* filter, bool only = false);
void SEL_enable_all_edges(SEL_filter_s* filter, bool only = false);
void SEL_enable_all_wires(SEL_filter_s* filter, bool only = false);  // curves
void SEL_enable_all_wires_and_edges(SEL_filter_s* filter, bool only = false);
void SEL_enable_all_solid_curve_features(SEL_filter_s* filter, bool only = false);  // all features but the dual ones
void SEL_enable_all_dual_features(SEL_filter_s* filter, bool only = false);  // sketches and datums: objects as well
// "ORVANE_FE_PLANAR_FACE", in any case of letters. False for an unknown name, which admits nothing.
bool SEL_enable_named_filter(SEL_filter_s* filter, std::string_view name);
bool SEL_disable_named_filter(SEL_filter_s* filter, std::string_view name);
std::vector<std::string> SEL_ask_named_filters();  // in alphabetical order
void SEL_set_facet_face_edge_selection(SEL_filter_s* filter, bool on);
