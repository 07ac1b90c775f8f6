// An assembly to link in. "source" has a block of 40 x 20 x 10 and stands at (100, 0, 0), turned a quarter about z;
// "target" is empty, stands at (0, 0, 50) and is the work component. So (x, y, z) in the source is (100 - y, x, z - 50)
// in the target. All three have files in a folder of their own, and are not saved yet.
#pragma once
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "shapeops/ip.h"
#include "tests/support/model.h"

class TwoParts : public Model {  // `part` is the source; make() and find() go by it
protected:
    explicit TwoParts(PART_units_t target_units = PART_metric) {
        CFI_create_directory(folder);
        PART_close(part);
        source = part = create("source");
        block = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
        target = create("target", target_units);
        assembly = create("assembly");
        source_component = add(source, {{100, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}});
        target_component = add(target, {{0, 0, 50}});
        UPDATE_do_update();
        CONTEXT_set_root_part(assembly);
        CONTEXT_set_work_occ(target_component);
    }
    enum { depth, height, width };  // the block's parameters

    std::string file(const std::string& name) const { return folder + "/" + name + ".prt"; }
    tag_t create(const std::string& name, PART_units_t units = PART_metric) const {
        return PART_create(name.c_str(), file(name).c_str(), units);
    }
    tag_t add(tag_t child, const QDS::Math::Transform& place = {}) const {  // answers the component
        tag_t instance = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(assembly, child, place, "", &instance), 0);
        return OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance);
    }
    // An object of the source as the user picks it in the assembly: "Block body", "Block top", "Block side 1 / top".
    tag_t picked(const std::string& name) const { return picked(OM_ask_object_tag(find(name))); }
    tag_t picked(tag_t object) const { return OCC_find_occurrence(source_component, object); }

    EXTRACT_link* link(EXTRACT_request_s request) const {  // into the target, unless it says otherwise; updated
        if (!request.part) request.part = target;
        EXTRACT_link* made = nullptr;
        const int error = EXTRACT_create(request, &made);
        EXPECT_EQ(error, 0) << ERROR_decode(error);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return made;
    }
    EXTRACT_link* link(const char* name) const { return link({.sources = {picked(name)}}); }

    void save_and_close_all() const {
        for (const tag_t open : PART_ask_parts()) EXPECT_EQ(PART_save(open), 0);
        for (const tag_t open : PART_ask_parts()) PART_close(open);
    }
    tag_t open(const std::string& name) const {  // with what it refers to; it may be open already
        tag_t opened = NULL_TAG;
        EXPECT_EQ(PART_load(file(name), &opened, nullptr), 0);
        return opened;
    }

    const std::string folder = CFI_ask_temporary_directory() + "/" + CFI_create_unique_filename();
    tag_t source, target, assembly, source_component, target_component;
    MODL_feature* block;
};
