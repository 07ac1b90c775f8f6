// A folder for the test's part files.
#pragma once
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "modelstore/exp.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

class PartFolder : public testing::Test {
protected:
    std::string file(const std::string& name) const { return folder + "/" + name; }
    tag_t create(const std::string& name, PART_units_t units = PART_metric) const {
        return PART_create(name.c_str(), file(name + ".prt").c_str(), units);
    }
    static tag_t add(tag_t parent, tag_t child, const QDS::Math::Transform& place = {}) {
        tag_t instance = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(parent, child, place, "", &instance), 0);
        return instance;
    }
    static void save_all() { EXPECT_THAT(PART_save_modified(PART_ask_parts()).failed, testing::IsEmpty()); }
    static void close_all() {
        for (const tag_t part : PART_ask_parts()) PART_close(part);
    }
    tag_t open(const std::string& name) {
        tag_t part = NULL_TAG;
        EXPECT_EQ(BASE_open_part(file(name), &part, &status), 0);
        return part;
    }
    tag_t reopen(const std::string& name) {  // as on the next day
        save_all();
        close_all();
        return open(name);
    }

    static void set(tag_t part, const char* expression, const char* formula) {
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, expression), formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    static double value(tag_t part, const std::string& expression) {
        return std::get<QDS::Formula::Number>(EXP_ask_value_of_exp_str(part, expression)).value;
    }
    static std::string contents(const std::string& file) {
        std::string bytes;
        EXPECT_EQ(CFI_read_file(file, &bytes), 0);
        return bytes;
    }

    const std::string folder = CFI_ask_temporary_directory();
    KQ_PART_load_status_s status;
};
