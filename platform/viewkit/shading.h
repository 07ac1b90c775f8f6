// The session's settings for shaded views. Pictures show the edges of facets, and edges with emphasis; the rest is for
// real-time renderers, of which we have none.
#pragma once
#include <map>
#include <set>

#include "corebase/om.h"

struct DSS_shading_s {
    bool facet_edges = false;
    bool model_facet_edges = false;        // what the model gets back after a drawing was shown
    bool studio_display = false;           // as the user wants it
    bool studio_running = false;           // as the real-time renderer was last told
    bool ray_plus = false;                 // the session traces rays
    bool studio_traces_rays = false;       // as the real-time renderer was last told
    std::map<int, bool> edges_emphasis{};  // by window
    bool emphasises_edges(int window) const { return edges_emphasis.contains(window) && edges_emphasis.at(window); }
    std::set<tag_t> to_repaint{};                  // parts
    std::set<tag_t> shaded_to_regenerate{};        // parts whose views get new facets
    std::map<tag_t, bool> studio_to_regenerate{};  // parts for the real-time renderer; true: with a new environment
};
DSS_shading_s& DSS_ask_shading();
