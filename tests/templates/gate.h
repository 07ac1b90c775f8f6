// A gate that is a template, as are most of its components.
#pragma once
#include "rulebase/classes.h"
#include "src/templates/internal.h"
#include "tests/part_files/file_commands.h"

// Builds the gate assembly that the tests share and makes most of its parts templates by writing
// class rules into them. The constructor leaves the gate as root part, find() fills the node table
// from the current work part, and node() looks things up in that table, so find() comes first. The
// table outlives a fixture unless the destructor frees it.
struct Templates : PartFolder {
    static void make_template(tag_t part, const std::string& name, std::vector<KBL_rule_s> rules) {
        rules.push_back({"ReferenceSets", "{\"MODEL\", \"Entire Part\"};"});
        // The root class lists the template's class by name, so both are written together.
        KBL_set_class(part, "root", {{"saveClassList", "{\"" + name + "\"};"}});
        KBL_set_class(part, name, rules);
    }
    // A gate with two doors, one of them in a frame that is no template, and a lock that the gate doesn't list.
    Templates() {
        CONTEXT_set_root_part(gate = create("gate"));
        const tag_t frame = create("frame");
        // The door is added first, and tests rely on it being the gate's first instance.
        for (const tag_t part : {door = create("door"), lock = create("lock")}) add(gate, part);
        add(gate, frame);
        add(frame, bell = create("bell"));
        EXP_create(door, "width", "700");
        make_template(gate, "Gate", {{"Title", "\"Garden gate\";"}, {"templateOrder", "{Bell, Door, lock};"}});
        make_template(bell, "Bell", {});
        make_template(lock, "Lock", {});
        make_template(door, "Door",
                      {{"width", "{Title, format(\"Width: %g\", x); isExternal, true; Object, width};", true},
                       {"hidden", "{Title, \"Hidden\"};", true},
                       {"mesh", "{isOutput, true; Keys, {3, 1}};", true},
                       {"size", "{Label, \"Size\"; isOutput, TRUE; Keys, {5, 1}};", true},
                       {"Connections", "{\"Door:width->Gate:\"};"}});
    }
    ~Templates() override { KHC_TE_free_node_tree(); }
    static std::vector<std::string> find() {
        KHC_TE__discover(CONTEXT_ask_work_part(), CONTEXT_ask_work_occ());
        std::vector<std::string> found;
        for (const KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
            found.push_back(std::to_string(node.order) + " " + (node.parent ? node.parent->name + "/" : "") +
                            node.name);
        return found;
    }
    tag_t gate, door, lock, bell;
};
// The class must have a node, as the result is dereferenced at once.
inline KHC_TE_tree_data_t& node(const char* class_name) { return *KHC_TE_find_node(KHC_TE_find_node_tag(class_name)); }
