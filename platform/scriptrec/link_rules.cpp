/*
 * Collects objects by selection rules and puts them where a link's builder looks for its sources:
 * curves join a section's list, faces or bodies become the members of a collector. Rules and
 * selections can also be written as text, and a copied material can be cut off from its parent.
 */
#include "scriptrec/link_rules.h"

#include "modelstore/collector.h"
#include "shapeops/link_facts.h"

std::string JAM_text(const SC_rule_s& rule) { return JAM_text(rule.type) + ": " + JAM_text(rule.input.objects); }
std::string JAM_text(const SC_selection_s& selection) {
    return JAM_text(selection.rules) + ", " + JAM_text(selection.seed) + ", " + JAM_text(selection.start_connector) +
           ", " + JAM_text(selection.end_connector) + ", " +
           (selection.help_point ? JAM_text(*selection.help_point) : "null") + ", " + JAM_text(selection.chain_flag);
}

static int add_to_section(JA_object_list_s* curves, const SC_selection_s& selection, int) {
    const std::vector<tag_t> collected = SC_collect_curves(selection.rules);
    // All curves are checked before the first is added, so a refusal leaves the list as it was.
    for (const tag_t curve : collected)
        if (EXTRACT_ask_kind_for(curve) != EXTRACT_kind::curves) return EXTRACT_cannot_link;
    // A curve already listed is skipped: 5, 7 with 7, 9 collected gives 5, 7, 9.
    for (const tag_t curve : collected)
        if (!std::ranges::count(*curves, curve)) curves->push_back(curve);
    return 0;
}

// The collecting function is a template argument, so faces and bodies share this code. Earlier
// members are replaced, not extended.
template <auto collect> static int replace_rules(tag_t collector, const std::vector<SC_rule_s>& rules) {
    if (!TAG_ask<QDS::SC_collector>(collector)) return EXTRACT_cannot_link;
    QDS::SC_set_members(collector, collect(rules));
    return 0;
}

namespace OrvaneOpen {

const LinkRulesClass LinkRules{{"OrvaneOpen.Section.AddToSection", add_to_section},
                               {"OrvaneOpen.ScCollector.ReplaceRules", replace_rules<SC_collect_faces>},
                               {"OrvaneOpen.ScCollector.ReplaceRules", replace_rules<SC_collect_bodies>}};

const PhysicalMaterialClass PhysicalMaterial{{"OrvaneOpen.PhysicalMaterial.Unlink", [](tag_t material) {
                                                  IP_facts(material).parent_material = NULL_TAG;
                                                  return 0;
                                              }}};

}  // namespace OrvaneOpen
