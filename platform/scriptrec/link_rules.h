// The automation classes that give a link's builder its sources by rules, and the one for the copy's material.
#pragma once
#include "modelaid/selection_intent.h"
#include "scriptrec/link_builders.h"

std::string JAM_text(const SC_rule_s& rule);
std::string JAM_text(const SC_selection_s& selection);

namespace OrvaneOpen {

extern const struct LinkRulesClass {
    JAM_operation<int(JA_object_list_s* curves, const SC_selection_s&, int toolbar_mode)> AddToSection;
    JAM_operation<int(tag_t collector, const std::vector<SC_rule_s>&)> ReplaceFaceRules, ReplaceBodyRules;
} LinkRules;

extern const struct PhysicalMaterialClass {
    JAM_operation<int(tag_t material)> Unlink;  // from the one that it was derived from
} PhysicalMaterial;

}  // namespace OrvaneOpen
