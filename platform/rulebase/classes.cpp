#include "rulebase/classes.h"

#include "corebase/cfi.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"
#include "corebase/trim.h"
#include "modelstore/exp.h"

using namespace QDS;

static const ERROR_texts texts{{KBL_bad_file, "The design file has a rule that can't be read."}};

namespace {

class RuleClass final : public PART_member {
public:
    static RuleClass* Create(PART_part* part, const std::string& name) {
        auto* made = OM_create_object<RuleClass>();
        made->SetPart(part);
        made->m_name = name;
        return made;
    }
    std::string GetUserObjectName() const override { return m_name; }
    const std::vector<KBL_rule_s>& GetRules() const { return m_rules; }
    void SetRules(const std::vector<KBL_rule_s>& rules) { m_rules = rules; }

private:
    OM::String m_name{1, "name"};
    OM::Array<KBL_rule_s> m_rules{2, "rules"};
};
const OM::Class<RuleClass, PART_member> rule_class{"QDS::KBL_class", "QDS::KBL", 1};

class RuleInstance final : public PART_member {
public:
    static RuleInstance* Create(PART_part* part, const std::string& class_name, const std::string& name) {
        auto* made = OM_create_object<RuleInstance>();
        made->SetPart(part);
        made->m_name = name;
        made->m_class = class_name;
        return made;
    }
    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetClassName() const { return m_class; }

private:
    OM::String m_name{1, "name"}, m_class{2, "class"};
};
const OM::Class<RuleInstance, PART_member> rule_instance{"QDS::KBL_instance", "QDS::KBL", 2};

}  // namespace

constexpr char root[] = "root";
static bool is_same(const std::string& a, const std::string& b) { return STR_compare_i(a, b) == 0; }

template <class T> static std::vector<T*> ask_members(tag_t part) {
    const auto* owner = TAG_ask<PART_part>(part);
    return owner ? OM_ask_referrers<T>(owner, "part") : std::vector<T*>();
}
template <class T> static T* find(tag_t part, const std::string& name) {
    for (T* member : ask_members<T>(part))
        if (is_same(member->GetUserObjectName(), name)) return member;
    return nullptr;
}

int KBL_init_part(tag_t part, int* status) {
    *status = 0;
    return TAG_ask<PART_part>(part) ? 0 : KBL_no_part;
}

// ---- Classes ----
std::vector<KBL_rule_s> KBL_ask_rules_of_class(tag_t part, const std::string& class_name) {
    const auto* found = find<RuleClass>(part, class_name);
    return found ? found->GetRules() : std::vector<KBL_rule_s>();
}

std::optional<std::string> KBL_ask_default_formula(tag_t part, const std::string& class_name, const std::string& rule) {
    if (const auto* found = find<RuleClass>(part, class_name))
        for (const KBL_rule_s& candidate : found->GetRules())
            if (is_same(candidate.name, rule)) return candidate.formula;
    return std::nullopt;
}

void KBL_set_class(tag_t part, const std::string& class_name, const std::vector<KBL_rule_s>& rules) {
    auto* found = find<RuleClass>(part, class_name);
    if (!found) found = RuleClass::Create(TAG_ask<PART_part>(part), class_name);
    if (found->GetRules() != rules) found->SetRules(rules);
}

// ---- Instances ----
std::vector<tag_t> KBL_ask_instances_of_class(tag_t part, const std::string& class_name) {
    std::vector<tag_t> instances;
    for (const RuleInstance* instance : ask_members<RuleInstance>(part))
        if (is_same(instance->GetClassName(), class_name)) instances.push_back(instance->tag());
    return instances;
}

tag_t KBL_create_instance(tag_t part, const std::string& class_name, const std::string& name) {
    return RuleInstance::Create(TAG_ask<PART_part>(part), class_name, name)->tag();
}

// ---- Reading ----
// Up to one of these characters, which may also stand in brackets and quotes. None when there is no such end.
static std::optional<std::string_view> take_until(std::string_view* text, std::string_view ends) {
    int depth = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text->size(); ++i) {
        const char character = (*text)[i];
        if (character == '"') quoted = !quoted;
        if (quoted) continue;
        depth += character == '(' || character == '{';
        depth -= character == ')' || character == '}';
        if (depth != 0 || ends.find(character) == ends.npos) continue;
        const std::string_view taken = text->substr(0, i);
        text->remove_prefix(i + 1);
        return taken;
    }
    return std::nullopt;
}

// Of "{Title, "Width"; isExternal, true};". The last value of a key counts.
static std::optional<std::string> find_value(std::string_view list, const std::string& key) {
    const std::size_t begin = list.find_first_of("({"), end = list.find_last_of(")}");
    if (begin == list.npos || end == list.npos || end < begin) return std::nullopt;
    const std::string items = std::string(list.substr(begin + 1, end - begin - 1)) + ";";
    std::optional<std::string> value;
    for (std::string_view rest = items;;) {
        const auto name = take_until(&rest, ",;"), item = take_until(&rest, ",;");
        if (!name || !item) return value;
        if (is_same(std::string(STR_trim(*name)), key)) value = STR_trim(*item);
    }
}

// ---- Evaluating ----
Formula::Value KBL_evaluate_rule_to_value(tag_t part, const std::string& path) {
    std::vector<std::string> steps;
    const std::string all = path + ":";
    for (std::string_view rest = all; const auto step = take_until(&rest, ":");) steps.emplace_back(*step);
    steps.resize(3);
    const auto& [owner, rule, key] = std::tie(steps[0], steps[1], steps[2]);
    const auto* instance = find<RuleInstance>(part, owner);
    const std::string class_name = instance ? instance->GetClassName() : is_same(owner, root) ? root : "";
    std::optional<std::string> formula = KBL_ask_default_formula(part, class_name, rule);
    if (formula && !key.empty()) formula = find_value(*formula, key);
    if (!formula) return Formula::Error{"There is no rule " + path};
    if (formula->ends_with(';')) formula->pop_back();
    return EXP_ask_value_of_exp_str(part, *formula);
}

// ---- Design files ----
std::string DFK_file_ask_design_file(tag_t part, const std::string& class_name) {
    return DFK_file_ask_design_file(PART_ask_filename_of_part(part), class_name);
}
std::string DFK_file_ask_design_file(const std::string& part_file, const std::string& class_name) {
    if (class_name.find_first_of("/\\") != std::string::npos) return "";  // it comes from the part
    const std::string file = CFI_merge_filespec(CFI_split_filespec(part_file).directory, class_name + ".dfa");
    return CFI_ask_file_exist(file) == 0 ? file : "";
}

static std::optional<KBL_rule_s> read_rule(std::string_view text) {
    constexpr std::string_view child = "child ";
    const std::size_t end = text.find(':');
    if (end == text.npos) return std::nullopt;
    std::string_view name = STR_trim(text.substr(0, end));
    const bool is_child = name.starts_with(child);
    if (is_child) name = STR_trim(name.substr(child.size()));
    if (name.empty() || name.find_first_of(" \t\r\n\"{}();,") != name.npos) return std::nullopt;
    return KBL_rule_s{std::string(name), std::string(STR_trim(text.substr(end + 1))) + ";", is_child};
}

int KBL_read_design_file(tag_t part, const std::string& file) {
    std::string text;
    if (const int error = CFI_read_file(file, &text)) return error;
    std::vector<KBL_rule_s> rules;
    for (std::string_view rest = STR_trim(text); !rest.empty(); rest = STR_trim(rest)) {
        const std::optional<std::string_view> rule = take_until(&rest, ";");
        const std::optional<KBL_rule_s> read = rule ? read_rule(*rule) : std::nullopt;
        if (!read) return KBL_bad_file;
        rules.push_back(*read);
    }
    // What the file says anyway is no change to the part.
    const bool was_transient = PART_set_transient_mod(part);
    KBL_set_class(part, CFI_split_filespec(CFI_remove_extension(file)).name, rules);
    if (!was_transient) PART_clear_transient_mod(part);
    return 0;
}
