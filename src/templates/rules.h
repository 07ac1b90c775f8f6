// The rules that make a class a template, and tell how it is presented and placed.
#pragma once
#include <string>

#include "rulebase/classes.h"

namespace templates {

// Of the part itself.
constexpr char class_list[] = "root:saveClassList:", root_simulation_parts[] = "root:SimulationParts:",
               root_motion_parts[] = "root:MotionParts:";

// Of the class. Only one with reference sets is a template.
constexpr char reference_sets[] = "ReferenceSets", title[] = "Title", template_order[] = "templateOrder",
               connections[] = "Connections", checking_process[] = "checking_process",
               template_instance[] = "TemplateInstance", layer_settings[] = "LayerSettings",
               default_view[] = "DefaultView", view_scale[] = "ViewScale", view_origin[] = "ViewOrigin",
               view_matrix[] = "ViewMatrix", simulation_parts[] = "SimulationParts", motion_parts[] = "MotionParts",
               drafting_parts[] = "DraftingParts", help_url[] = "TemplateHelpURL", help_image[] = "TemplateHelpImage",
               help_label[] = "TemplateHelpLabel";

// Switches.
constexpr char freeze[] = "freezePlexaUpdate", family_update[] = "doFamilyUpdate", drop_position[] = "dropPosition",
               auto_constrain[] = "autoConstrain", all_occurrences[] = "showAllOcc", quick_access[] = "quickAccess",
               force_quick[] = "forceQuick", deep_copy[] = "deepCopy";

// The rules of one class, read once.
class Rules {
public:
    Rules(tag_t part, const std::string& class_name) : m_rules(KBL_ask_rules_of_class(part, class_name)) {}
    bool has(const std::string& name) const { return find(name); }
    std::string formula(const std::string& name) const;                // with its ";"; empty without such a rule
    std::string text(const std::string& name) const;                   // of a plain text, "Hinge"; without its quotes
    std::vector<std::string> items(const std::string& name) const;     // of a list
    std::vector<std::string> unquoted(const std::string& name) const;  // the same, without the items' quotes
    bool is_on(const std::string& name, bool usual = false) const;
    const std::vector<KBL_rule_s>& all() const& { return m_rules; }

private:
    const KBL_rule_s* find(const std::string& name) const;
    std::vector<KBL_rule_s> m_rules;
};

void start_rules(tag_t part);                            // throws where its rules can't be used
int compile(tag_t part, const std::string& class_name);  // its design file, if it has one; 0, or an error
std::string ask_template_class(tag_t part);              // that the part names first; empty: none
std::vector<std::string> ask_list(tag_t part, const std::string& path);  // that such a rule comes to

}  // namespace templates
