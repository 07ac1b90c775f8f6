// The rule language as seen by those who offer its functions. They are the ones that formulas can call.
#pragma once
#include <map>
#include <span>
#include <string>
#include <vector>

#include "corebase/om.h"
#include "numerix/units.h"

enum KBL_argument_kind_e { KBL_required, KBL_optional, KBL_rest };  // an optional one is written behind its name

struct KBL_argument_s {
    std::string name, type;
    std::string description{};
    KBL_argument_kind_e kind = KBL_required;
    QDS::Part::Unit::MeasureRef measure{};  // of a number, where it has one
    std::string default_value{};
    std::vector<std::string> selectable{};  // kinds of objects that may be picked for it
};

struct KBL_function_info_s {
    std::string name{}, return_type{};
    std::vector<KBL_argument_s> arguments{};
    std::string file{};  // that defines it; files are what the user sees as categories
    std::string brief{}, description{}, return_description{};
    std::vector<std::string> related{};
    bool folder = false;       // the file is one
    bool design_logic = true;  // expressions may call it, not only rules
    bool excluded = false;     // from all lists
    bool system = false;       // it has a help page
};

std::vector<std::string> KBL_ask_all_functions(tag_t part);  // none without a part
// 0, or 1 for an unknown function. With an owner it is a method: of that class or, if dynamic, of that instance.
int KBL_ask_function_info(const std::string& name, KBL_function_info_s* info, const std::string& owner = "",
                          bool dynamic = false);
std::vector<std::string> KBL_ask_methods(const std::string& owner, bool dynamic);
std::string KBL_ask_instance_class(const std::string& reference);  // empty for what is no instance

std::span<const char* const> KBL_ask_rule_types();  // their order is fixed: dialogs have tables that follow it
std::vector<int> KLINK_ask_adoptable_types();       // of the entities that a rule may refer to

// How a rule refers to an object of this session.
std::string JQ_get_hostpointer_rule_text(tag_t object);
tag_t JQ_get_tag_from_hostpointer(const std::string& text);  // none for any other text

// What the rule files of other applications define, and this one only asks; it holds for the session.
struct KBL_facts_s {
    std::vector<KBL_function_info_s> functions;
    std::map<std::string, std::vector<KBL_function_info_s>> methods_of_class, methods_of_instance;
    std::map<std::string, std::string> class_of_instance;
};
KBL_facts_s& KBL_facts();
