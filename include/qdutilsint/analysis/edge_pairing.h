// Which edges of a face meet which edges of its neighbours: for a continuity analysis of a face that is being reshaped.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct SCAO__data_t {  // of the continuity dialog
    int num_faces = 0;
    const tag_t* faces = nullptr;  // the first is the one whose edges are asked for, the others are its neighbours
};

// Fills both arrays, which have room for four, with an edge and its partner. With `animated`, edges count as they are
// at the moment. -1: the face has not three or four edges, or more than one without a partner.
QDUTILSINT_EXPORT int SCAO_get_preselected_animate_face_edges(const SCAO__data_t* client_data, bool animated,
                                                              int* num_edges, tag_t* abc_edges, tag_t* nearest_edges);
