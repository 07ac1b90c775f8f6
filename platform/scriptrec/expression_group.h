// The automation classes for groups of expressions; modelstore/exp_group.h says what they do.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct ExpressionGroupClass {
    JAM_operation<int(tag_t group, tag_t parent)> MoveInto;  // no parent: to the top level
    JAM_operation<int(tag_t group, std::vector<tag_t>* children)> GetChildren;
} ExpressionGroup;

extern const struct ExpressionGroupCollectionClass {
    JAM_operation<int(tag_t part, const std::string& name, bool* valid)> CheckName;  // whether or not it is taken
    JAM_operation<int(tag_t part, const std::string& name, tag_t* made)> Create;
    JAM_operation<int(tag_t part, const std::vector<tag_t>& groups)> Delete;  // all, or none
    JAM_operation<int(tag_t part, tag_t* group)> GetActive;
    JAM_operation<int(tag_t part, tag_t group)> SetActive;
    JAM_operation<int(tag_t part)> MakeAllVisible;
    JAM_operation<int(tag_t part, std::vector<tag_t>* groups)> GetTopLevelGroups;
    // With the groups inside them, in an EXP_sort_t. A file error is answered by its code with a minus sign.
    JAM_operation<int(tag_t part, const std::vector<tag_t>& groups, const std::string& file, int order)> ExportToFile;
} ExpressionGroupCollection;

}  // namespace OrvaneOpen
