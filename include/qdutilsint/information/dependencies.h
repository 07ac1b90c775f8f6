// Which objects depend on one, and on which it depends, as a client of the dependency browser answers it (dbw.h).
// Without details these are features and bodies. With details, the children of a feature are the faces, edges, curves
// and bodies that it has given to others, and its parents all that it was built from.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// The caller frees the array with SM_free; it is null where there is nothing. For the first, the array's own place may
// be null: then the children are only counted.
QDUTILSINT_EXPORT void ODB_ask_dbw_children_with_details_off(QDS::OM::Object* object, int* num_children,
                                                             QDS::OM::Object*** children);
QDUTILSINT_EXPORT void ODB_ask_dbw_children_with_details_on(QDS::OM::Object* object, int* num_children,
                                                            QDS::OM::Object*** children);
QDUTILSINT_EXPORT void ODB_ask_dbw_parents_with_details_off(QDS::OM::Object* object, int* num_parents,
                                                            QDS::OM::Object*** parents);
QDUTILSINT_EXPORT void ODB_ask_dbw_parents_with_details_on(QDS::OM::Object* object, int* num_parents,
                                                           QDS::OM::Object*** parents);
