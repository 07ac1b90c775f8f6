// The end of an object's listing: a small tree of what the object is, which features have made it, and who uses it.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// These write into the listing window, which has to be open. An object of a component is listed as its own part has it.
QDUTILSINT_EXPORT void MODL_ui_info_dependency_graph(QDS::OM::Object* object);  // or a reference to a face or an edge
QDUTILSINT_EXPORT void MODL_ui_info_dependency_graph_of_tag(tag_t object);

QDUTILSINT_EXPORT QDS::UString MODL_ui_info_object_label(tag_t object);  // its name; "ID 57" where it has none
QDUTILSINT_EXPORT void MODL_ui_info_label_face(tag_t face);              // draws that beside it, until a refresh
