#include "rules.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"
#include "qdutilsint/templates/nodes.h"

namespace templates {

const KBL_rule_s* Rules::find(const std::string& name) const {
    const auto found =
        std::ranges::find_if(m_rules, [&](const KBL_rule_s& rule) { return STR_compare_i(rule.name, name) == 0; });
    return found == m_rules.end() ? nullptr : &*found;
}

std::string Rules::formula(const std::string& name) const {
    const KBL_rule_s* rule = find(name);
    return rule ? rule->formula : "";
}

std::string Rules::text(const std::string& name) const {
    constexpr std::size_t around = 3;  // the quotes and the ";"
    const std::string all = formula(name);
    return all.size() < around ? "" : all.substr(1, all.size() - around);
}

std::vector<std::string> Rules::items(const std::string& name) const { return KHC_TE_parse_child_rule(formula(name)); }

std::vector<std::string> Rules::unquoted(const std::string& name) const {
    std::vector<std::string> all = items(name);
    std::ranges::transform(all, all.begin(), KHC_TE_extract_string);
    return all;
}

bool Rules::is_on(const std::string& name, bool usual) const {
    const KBL_rule_s* rule = find(name);
    return rule ? STR_compare_i(rule->formula, "true;") == 0 : usual;
}

// ---- The part's own rules ----
constexpr int no_language = 3130024, no_licence = 3130025, no_part = 3130026, out_of_date = 3130027;
static const ERROR_texts texts{{no_language, "The rule language is not there."},
                               {no_licence, "The rule language may not be used."},
                               {no_part, "There is no part whose rules could be used."},
                               {out_of_date, "The rules of the part are out of date."}};

void start_rules(tag_t part) {
    constexpr int rules_out_of_date = 3270064;
    static constexpr int codes[] = {0, no_language, no_licence, no_part};
    int status = 0;
    const int result = KBL_init_part(part, &status);
    if (result) ERROR_raise(result < std::ssize(codes) ? codes[result] : 0, "khc_te", __LINE__);
    if (status == rules_out_of_date) ERROR_raise(out_of_date, "khc_te", __LINE__);
}

int compile(tag_t part, const std::string& class_name) {
    const std::string file = DFK_file_ask_design_file(part, class_name);
    return file.empty() ? 0 : KBL_read_design_file(part, file);
}

std::vector<std::string> ask_list(tag_t part, const std::string& path) {
    std::vector<std::string> items;
    const QDS::Formula::Value value = KBL_evaluate_rule_to_value(part, path);
    if (const auto* list = std::get_if<QDS::Formula::List>(&value))
        std::ranges::transform(list->items, back_inserter(items), QDS::Formula::to_text);
    return items;
}

std::string ask_template_class(tag_t part) {
    const std::vector<std::string> classes = ask_list(part, class_list);
    return classes.empty() ? "" : classes.front();
}

}  // namespace templates
