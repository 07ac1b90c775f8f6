// Classes of rules that a part carries, and their instances. The class "root" has the rules of the part itself. A rule
// is a name and the text of a formula, which readers mostly take apart themselves.
//
// A design file, "Hinge.dfa" beside the part, says what the class is now:
//   Title: "Hinge";
//   child width: {Title, "Width"; isExternal, true; Object, width};
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "modelstore/formula.h"
#include "modelstore/part.h"

struct KBL_rule_s {
    std::string name, formula;  // the formula with its ";"
    bool is_child = false;      // it describes something that the class has
    bool operator==(const KBL_rule_s&) const = default;
    void fields(auto& archive) { archive(name, formula, is_child); }
};

constexpr int KBL_bad_file = 3270100, KBL_no_part = 3;
int KBL_init_part(tag_t part, int* status);  // 0, or why its rules can't be used

// Names go without regard to letter case.
std::vector<KBL_rule_s> KBL_ask_rules_of_class(tag_t part, const std::string& class_name);
std::optional<std::string> KBL_ask_default_formula(tag_t part, const std::string& class_name, const std::string& rule);
void KBL_set_class(tag_t part, const std::string& class_name, const std::vector<KBL_rule_s>& rules);

std::vector<tag_t> KBL_ask_instances_of_class(tag_t part, const std::string& class_name);
tag_t KBL_create_instance(tag_t part, const std::string& class_name, const std::string& name);

// What a rule of an instance comes to: "root:saveClassList:", "hinge:checking_process:". Of a rule that is a list of keys
// and values, also one of these: "hinge:width:Visibility:". An error for an unknown one.
QDS::Formula::Value KBL_evaluate_rule_to_value(tag_t part, const std::string& path);

std::string DFK_file_ask_design_file(tag_t part, const std::string& class_name);  // empty when there is none
std::string DFK_file_ask_design_file(const std::string& part_file, const std::string& class_name);
int KBL_read_design_file(tag_t part, const std::string& file);  // 0, or an error code
