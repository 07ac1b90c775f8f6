/*
 * Sorts and labels parts for lists, and keeps facts about parts that applications record for the
 * session. A list may hold components too: names and folders come from the original part, while
 * the tags handed back are those that were listed.
 */
#include "groupwork/part_lists.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "corebase/cfi.h"
#include "corebase/text.h"
#include "modelstore/part_names.h"
#include "occtree/original.h"

std::vector<std::string> ASSY_sort_parts_by_name(std::vector<tag_t>* parts, bool with_extension) {
    using Entry = std::pair<std::string, tag_t>;
    std::vector<Entry> entries;
    for (const tag_t listed : *parts) {
        const tag_t part = OCC_ask_original(listed);
        entries.emplace_back(PART_name_for_display(with_extension ? PART_leaf_name : PART_simple_name, part), listed);
    }
    // Stable, so entries with equal names stay in the order in which they came.
    std::ranges::stable_sort(entries, QDS::UStringAlphanumericCollation(), &Entry::first);
    std::vector<std::string> names(entries.size());
    std::ranges::transform(entries, names.begin(), &Entry::first);
    std::ranges::transform(entries, parts->begin(), &Entry::second);
    return names;
}

std::vector<std::string> ASSY_label_parts(const std::vector<tag_t>& listed, const std::vector<std::string>& names) {
    std::map<std::string, std::set<tag_t>> parts;  // by name
    // Counts different parts and not entries: two components of one part make a set of one, and
    // get no folder. The names must match the listed tags index by index.
    for (std::size_t i = 0; i < listed.size(); ++i) parts[names[i]].insert(OCC_ask_original(listed[i]));
    std::vector<std::string> labels = names;
    for (std::size_t i = 0; i < labels.size(); ++i) {
        const std::string file = PART_ask_filename_of_part(OCC_ask_original(listed[i]));
        // A part without a file has no folder to show and keeps its bare name.
        if (parts[names[i]].size() > 1 && !file.empty()) labels[i] += " (" + CFI_split_filespec(file).directory + ")";
    }
    return labels;
}

ASSY_object_type_e& ASSY_object_type(tag_t part) {
    static std::unordered_map<tag_t, ASSY_object_type_e> types;
    // An unknown part gets an entry with 0, ASSY_plain_part. References stay valid when others are
    // added.
    return types[part];
}

std::vector<ASSY_old_component_s>& ASSY_find_immediate_old_comps(tag_t parent) {
    static std::unordered_map<tag_t, std::vector<ASSY_old_component_s>> components;
    return components[parent];
}
