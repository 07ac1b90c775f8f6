// From faces, edges and bodies to those around them. The neighbours of an occurrence are those in its component.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

tag_t PX_ask_beside(tag_t object, tag_t prototype);  // the prototype as the object's component has it
// What the model has of a face or an edge now: the pieces of a divided one, or the whole that a piece is part of again.
std::vector<tag_t> PX_ask_present(tag_t object);
tag_t es7009(tag_t object);                          // the body of a face, an edge or a body; else none
// Each once, in the order of the objects.
std::vector<tag_t> pxgtfa(const std::vector<tag_t>& objects);  // the faces of bodies, and those that adjoin faces
std::vector<tag_t> pxgted(const std::vector<tag_t>& objects);  // the edges of bodies and of faces

void pxerr(int error, const char* routine);  // into the log, unless it is 0
