/*
 * Binds the names of automation operations to the functions that do the work. Small lambdas adapt
 * those whose signature differs: they look up objects by tag, pass results through pointers and
 * turn the outcome into a status, 0 for success.
 */
#include "scriptrec/classes.h"

#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

// The comma expression stores the new mark for the caller and then returns 0, since the mark
// itself is no error code.
const SessionClass Session{
    {"OrvaneOpen.Session.SetUndoMark",
     [](int visibility, const char* name, int* mark) { return *mark = UNDO_QD_set_mark(visibility, name), 0; }},
    {"OrvaneOpen.Session.UndoToMark", UNDO_QD_undo_to_mark},
    {"OrvaneOpen.Session.DeleteUndoMark", UNDO_QD_delete_mark},
};

const UpdateClass Update{
    {"OrvaneOpen.Update.AddToDeleteList", [](tag_t object) { return UPDATE_log_entity_to_delete(object), 0; }},
    {"OrvaneOpen.Update.DoUpdate", UPDATE_do_update},
};

const ExpressionClass Expression{
    {"OrvaneOpen.Expression.GetDescription",
     [](tag_t expression, std::string* text) {
         // A tag that is no expression gives an empty text and still 0.
         const auto* found = TAG_ask<QDS::EXP_generic>(expression);
         *text = found ? found->GetDescription() : "";
         return 0;
     }},
    {"OrvaneOpen.Expression.MadeConstant", [](tag_t) { return 0; }},
    {"OrvaneOpen.Expression.EditWithUnits",
     [](tag_t expression, tag_t unit, const char* formula, std::string* reason) {
         // If this finds nothing, the result is 1 and the reason stays untouched. A unit that
         // isn't found is no error: the edit then gets an empty unit reference.
         auto* edited = TAG_ask<QDS::EXP_generic>(expression);
         const auto* type = TAG_ask<QDS::Part::Unit::Type>(unit);
         return edited &&
                        EXP_edit_with_units(edited, type ? type->GetRef() : QDS::Part::Unit::TypeRef(), formula, reason)
                    ? 0
                    : 1;
     }},
};

const FeatureClass Feature{
    {"OrvaneOpen.Features.Feature.SetName",
     [](tag_t feature, const char* name) {
         auto* named = TAG_ask<FEATURE_RECORD>(feature);
         // Only a missing feature is reported, as 1.
         if (named) named->SetName(name);
         return named ? 0 : 1;
     }},
};

}  // namespace OrvaneOpen
