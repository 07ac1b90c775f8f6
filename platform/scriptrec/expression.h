// The automation classes for expressions. Their codes are those of modelstore/exp_errors.h; one that fails has changed
// nothing. Other expressions get their new values at once, features at the next update.
#pragma once
#include "scriptrec/jam.h"

struct EXP_import_result_s;
struct EXP_referenced_part_s;

enum JA_EXPRESSION_export_scope { JA_EXPRESSION_work_part, JA_EXPRESSION_assembly_tree, JA_EXPRESSION_all_parts };
using JA_EXPRESSION_sort_type = int;  // an EXP_sort_t

namespace OrvaneOpen {

extern const struct ExpressionClass {
    JAM_operation<int(tag_t expression, const std::string& formula)> EditFormula;  // in the unit that it has
    JAM_operation<int(tag_t, std::string*)> GetDescription;
    JAM_operation<int(tag_t)> MadeConstant;  // a note: the formula itself changes when its dialog is done
    // Values wait for the update. What is wrong with the formula stands in the last argument.
    JAM_operation<int(tag_t expression, tag_t unit, const char* formula, std::string* reason)> EditWithUnits;
    JAM_operation<int(tag_t expression, const std::string& comment)> SetComment;
    JAM_operation<int(tag_t expression, bool locked)> SetFormulaLocked;
    JAM_operation<int(tag_t expression, bool locked)> SetNoUpdate;
    JAM_operation<int(tag_t expression, bool locked)> SetOverrideLocked;
} Expression;

extern const struct ExpressionCollectionClass {
    // These four answer the new expression, unless `made` is null.
    // A number that the application needs; a formula alone gets the next free name.
    JAM_operation<int(tag_t part, const std::string& text, tag_t unit, tag_t* made)> CreateExpression;
    // From "name=formula". The unit may be none; the type is "Number", "String", "Point", ...
    JAM_operation<int(tag_t part, const std::string& assignment, tag_t unit, tag_t* made)> CreateNumber;
    JAM_operation<int(tag_t part, const std::string& assignment, const std::string& type, tag_t* made)> Create;
    // One that follows an attribute of the part, or of one of its objects.
    JAM_operation<int(tag_t part, tag_t owner, const std::string& title, tag_t* made)> CreateForAttribute;
    // Refuses a locked formula. One without a comment keeps the comment that the expression has.
    JAM_operation<int(tag_t expression, tag_t unit, const std::string& formula)> Edit;
    JAM_operation<int(tag_t part, tag_t expression, const std::string& name)> Rename;
    JAM_operation<int(tag_t part, tag_t expression)> Delete;
    JAM_operation<int(tag_t part, const std::string& old_name, const std::string& new_name)> ReplaceReferences;

    // Trouble with the file itself is answered by its code with a minus sign. See modelstore/exp_file.h.
    JAM_operation<int(tag_t part, int scope, const std::string& file, JA_EXPRESSION_sort_type order)> ExportToFile;
    JAM_operation<int(tag_t part, const std::string& file, int mode, EXP_import_result_s* result)> ImportFromFile;

    // See modelstore/exp_interpart.h. The first two answer the name by which the part's formulas know what was made.
    JAM_operation<int(tag_t part, tag_t source, std::string* name)> CreateInterpart;
    JAM_operation<int(tag_t part, tag_t target, std::string* name)> CreateOverride;
    JAM_operation<int(tag_t part_or_component, std::vector<EXP_referenced_part_s>* parts)> GetReferencedParts;
    JAM_operation<int(tag_t part, const std::string& other)> RemoveInterpartReferences;
    JAM_operation<int(tag_t part, const std::string& old_part, const std::string& new_part)> ChangeInterpartReferences;
    JAM_operation<int(tag_t part, tag_t context, const std::string& old_part, tag_t new_component)>
        ChangeInterpartReferencesToOccurrence;
} ExpressionCollection;

}  // namespace OrvaneOpen
