/*
 * Builds a tree of the session's parts that use a given part, directly or through others, and
 * writes it as indented lines. The search goes upwards from the part, and all its calls share one
 * set of parts already seen and one report that collects problems.
 */
#include "groupwork/where_used.h"

#include <set>

#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"

static ASSY_where_used_s look_up(tag_t part, std::set<tag_t>& seen, ASSY_where_used_report_s& report) {
    ASSY_where_used_s node{part, PART_ask_modified(part) ? ASSY_part_modified : 0};
    // Must be read before the insertion: the set is empty only for the part asked about, which may
    // lack a file without that being a problem.
    const bool is_user = !seen.empty();
    // A part met again becomes a leaf. This ends any loop and reports each problem once.
    if (!seen.insert(part).second) return node;
    if (is_user && PART_ask_filename_of_part(part).empty()) {
        // Replaces the modified status, so the listing doesn't mark such a part as modified.
        node.status = PART_has_no_file;
        report.problems.emplace_back(PART_name_for_display(part), node.status);
    }
    for (const auto& users : {OCC_ask_parents_of_part(part), PART_ask_referencing_fem_parts(part)})
        for (const tag_t user : users) node.users.push_back(look_up(user, seen, report));
    return node;
}

ASSY_where_used_report_s ASSY_report_session_where_used(tag_t part) {
    ASSY_where_used_report_s report;
    std::set<tag_t> seen;
    report.tree = look_up(part, seen, report);
    return report;
}

static void write(const ASSY_where_used_s& node, const std::string& indent, std::vector<std::string>& lines) {
    lines.push_back(indent + PART_name_for_display(PART_leaf_name, node.part) +
                    (node.status == ASSY_part_modified ? "  (modified)" : ""));
    for (const ASSY_where_used_s& user : node.users) write(user, indent + "  ", lines);
}

std::vector<std::string> ASSY_write_where_used(const ASSY_where_used_s& tree) {
    std::vector<std::string> lines{"Session Where Used Report: each part is used by those indented below it."};
    write(tree, "", lines);
    return lines;
}
