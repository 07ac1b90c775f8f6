// What each method of the Coordinate System dialog asks the user for.
#pragma once
#include "qdutilsint/csys/frame.h"

struct CsysStep {
    enum Kind {
        point,
        vector,
        plane,   // made a plane entity first
        object,  // of the method's own filter
        csys
    } kind;
    const char* name;
    int slot;
    const char* prompt = nullptr;  // in place of the name
};
constexpr int CsysStep_no_slot = -1;  // Dynamic's origin is no constraint; Inferred takes the next free slot

// As the frame's choices stand. Methods that need nothing have none.
std::vector<CsysStep> ask_csys_steps(UI_XFORM_frame_s& frame);

// The choice of what the present method is placed from; null for methods without one.
UI_XFORM_reference_t* ask_reference_choice(UI_XFORM_frame_s& frame);
