// Parts with files of their own, and short ways to their expressions.
#pragma once
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

struct ExpressionParts : testing::Test {
    using EXP_generic = QDS::EXP_generic;
    using TypeRef = QDS::Part::Unit::TypeRef;
    const TypeRef mm = QDS::Part::Unit::GetType("mm"), inch = QDS::Part::Unit::GetType("in");

    static std::string file(const std::string& leaf) {
        return CFI_append_delimiter(CFI_ask_temporary_directory()) + leaf;
    }
    static tag_t create_part(const std::string& name, PART_units_t units = PART_metric) {
        return PART_create(name.c_str(), file(name + ".prt").c_str(), units);
    }
    static void save_and_close(tag_t part) {
        EXPECT_EQ(PART_save(part), 0);
        PART_close(part);
    }
    static tag_t open(const std::string& name) {
        tag_t part = NULL_TAG;
        EXPECT_EQ(PART_load(file(name + ".prt"), &part, nullptr), 0);
        return part;
    }

    static EXP_generic* add(tag_t part, const std::string& assignment, TypeRef unit = {},
                            EXP_generic::Type type = EXP_generic::Number) {
        EXP_generic* made = nullptr;
        const int error = EXP_create_from_assignment(part, assignment, type, unit, &made);
        EXPECT_EQ(error, 0) << assignment << ": " << EXP_describe_error(error);
        return made;
    }
    static int edit(EXP_generic* expression, const std::string& formula) {
        const int error = EXP_edit_exp(expression->GetPart()->tag(), expression, formula);
        return error ? error : UPDATE_do_update();
    }
    static EXP_generic* find(tag_t part, const std::string& name) { return EXP_generic_ask_exp_of_var(part, name); }
    static std::string value(const EXP_generic* expression) {
        return expression ? QDS::Formula::to_text(expression->GetValue()) : "(none)";
    }
};
