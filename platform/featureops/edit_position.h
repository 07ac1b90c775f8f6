// What the command for the value of a positioning dimension works on.
#pragma once
#include "modelstore/exp.h"

class FEATURE_RECORD;

constexpr char EDIT_position_command[] = "UICOMP_edit_position";

struct EDIT_position_parms_data {
    tag_t part;
    FEATURE_RECORD* feature;  // that is positioned; it owns a new expression. May be null
    tag_t dimension;
    std::string cue, formula, title, name;
    bool edits;                           // the expression of that name; else it is to be made
    QDS::EXP_expression* made = nullptr;  // the command's answer
};
