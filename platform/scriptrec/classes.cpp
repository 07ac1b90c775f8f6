#include "scriptrec/classes.h"

#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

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
         const auto* found = TAG_ask<QDS::EXP_generic>(expression);
         *text = found ? found->GetDescription() : "";
         return 0;
     }},
};

}  // namespace OrvaneOpen
