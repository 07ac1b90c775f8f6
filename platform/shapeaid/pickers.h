// Dialogs that ask the user for a plane or a line: that of an object, or of the work coordinate system. The answers are
// in the work part's space.
#pragma once
#include "corebase/archive.h"
#include "corebase/c_msg.h"
#include "numerix/transform.h"

// MT_OK, or MT_CANCEL with the plane as it was. Its Z is the normal, its X level where it can be. The object is the
// face or plane of the work part that the user has picked for it, if any.
int UI_DPLANE_CONSTR_ask_plane(const std::string& cue, const std::string& title, QDS::Math::Transform* plane,
                               tag_t* object = nullptr);
// Two points of it.
int UI_ask_line(const std::string& cue, const std::string& title, QDS::Math::Point3* from, QDS::Math::Point3* to);

// The same for the numbered routines. The axes are the matrix' rows; only RESPONSE_OK changes the arrays.
void v7010(const C_MSG_PTR* cue, int* response, double matrix[9], double origin[3]);
void b500(const C_MSG_PTR* cue, int* response, double first[3], double second[3]);
