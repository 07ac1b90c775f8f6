/*
 * Builds the table of function categories and answers searches in it. The constructor fills the
 * table in a fixed order: recent functions, find results, methods when rules are edited, all
 * functions, then one category for each source file name. Places in the table are kept as plain
 * indexes, so that order matters to nearly every method. The filter set by SetCategories is shared
 * by all tables and is read only while one is loaded, so it has to be set before. Later calls
 * replace the recent and found lists but add no categories.
 */
#include "src/functions/categories.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "modelstore/context.h"
#include "qdutilsint/expressions/exp_settings.h"
#include "qdutilsint/functions/function_builder.h"
#include "src/functions/call.h"
#include "viewkit/dss_progress.h"

using QDS::UString;

// ---- Which categories there are ----
static std::vector<UString> listed_categories;
static bool only_listed = false;  // else all but those

void SetCategories(const std::vector<UString>& names, bool include_only) {
    listed_categories = names;
    only_listed = include_only;
}

// With an empty list and only_listed false, nothing matches and every category is offered. With
// only_listed true, an empty list offers none.
static bool is_offered(const std::string& display_name) {
    const auto is_it = [&](const UString& name) { return name.equal_i(display_name); };
    return std::ranges::any_of(listed_categories, is_it) == only_listed;
}

static std::string DLOG_FUNCBLD__category_display_name(std::string name) {
    static const std::map<std::string, std::string> special{
        {"ruledll", "rule"}, {"geomdll", "geometry"}, {"qd_func", "general"}, {"mqc_check_func", "mqc_check"}};
    constexpr std::string_view prefix = "qd_", suffix = "_func";
    // The special names come first because the general rule would spoil some: qd_func would become
    // func. That rule turns qd_curve_func into curve.
    if (special.contains(name)) return special.at(name);
    if (!name.starts_with(prefix)) return name;
    name.erase(0, prefix.size());
    const std::size_t at = name.find(suffix);
    return at != name.npos && at + suffix.size() == name.size() ? name.substr(0, at) : name;
}

static std::string ask_category_name(const KBL_function_info_s& function) {  // empty: it is never listed
    if (function.name.starts_with('%') || function.excluded || function.file.empty()) return "";
    const UString name = std::filesystem::path(function.file).stem().string();
    // The stem is empty when the path ends in a separator. A folder then forms a category under
    // its own name.
    if (name.empty()) return function.folder ? function.name : "";
    return name.equal_i("qd_jq_import_tarrow_func") || name.equal_i("qd_jq_interop_func") ? "" : name.to_locale();
}

// ---- Loading ----
FUNC_categories::FUNC_categories(bool for_rules, const std::string& formula, std::string instance_class) {
    // The first two titles must land on the indexes `recent` and `found`, and load_recent needs
    // its entry to exist. The position of "All Functions" depends on how many method categories
    // precede it, and load_functions writes to that position.
    add_fixed("Most Recently Used");
    load_recent(for_rules);
    add_fixed("Find Results");
    if (for_rules) load_methods(formula, std::move(instance_class));
    m_all = add_fixed("All Functions");
    load_functions(for_rules);
    // Sorts only what stands behind "All Functions", so the indexes of the fixed categories and
    // the methods stay valid.
    std::stable_sort(m_table.begin() + m_all + 1, m_table.end(),
                     [](const auto& a, const auto& b) { return STR_compare_i(a.display_name, b.display_name) < 0; });
}

int FUNC_categories::add_fixed(const char* title) {
    m_table.push_back({title, nat110(title)});
    return static_cast<int>(m_table.size()) - 1;
}

void FUNC_categories::load_recent(bool for_rules) {
    TEXT_s** names = nullptr;
    int count = 0;
    EXP__ask_recent_functions(&names, &count, for_rules);
    for (const TEXT_s* name : std::span(names, count)) m_table[recent].functions.push_back(name->to_locale());
    // Without any stored names the list starts with these three.
    if (count == 0) m_table[recent].functions = {"sin", "cos", "tan"};
}

// With its colon, and with the sign before it where there is one.
static std::string find_trailing_reference(std::string_view formula) {
    if (formula.ends_with(":;")) formula.remove_suffix(1);
    if (formula.size() < 2 || !formula.ends_with(':')) return "";
    // The colon is no stop sign, so a chain of references stays whole: "a + foo:bar:" gives "
    // foo:bar:".
    const std::size_t stop = formula.find_last_of(" ({,;<=>&|-+/*");
    return std::string(formula.substr(stop == formula.npos ? 0 : stop));
}

void FUNC_categories::load_methods(const std::string& formula, std::string instance_class) {
    // The returned reference points into the table and is valid only until the next category is
    // added, so it has to be used at once.
    const auto add = [this](const std::string& owner, bool dynamic) -> auto& {
        const std::string name = UString::format("methods of %s", owner).to_locale();
        m_table.push_back({name, name, KBL_ask_methods(owner, dynamic), owner, dynamic});
        return m_table.back().functions;
    };
    // A class found through the formula takes precedence over the one passed in. Without one, the
    // dynamic methods are those of "Root:".
    const std::string reference = find_trailing_reference(formula), its_class = KBL_ask_instance_class(reference);
    if (!its_class.empty()) instance_class = its_class;
    if (!instance_class.empty())
        std::ranges::sort(add(instance_class, false), [](auto& a, auto& b) { return STR_collate(a, b) < 0; });
    add(its_class.empty() ? "Root:" : reference, true);
}

void FUNC_categories::load_functions(bool for_rules) {
    const std::vector<std::string> names = KBL_ask_all_functions(CONTEXT_ask_work_part());
    DSS_progress_meter meter(nat110("Loading Functions"), static_cast<int>(names.size()));
    for (const std::string& name : names) {
        ++meter.position;
        KBL_function_info_s function;
        // Zero means that the function was found. Outside rules, only functions marked for design
        // logic are taken.
        if (KBL_ask_function_info(name, &function) == 0 && (for_rules || function.design_logic)) add_function(function);
    }
}

void FUNC_categories::add_function(const KBL_function_info_s& function) {
    const std::string name = ask_category_name(function);
    if (name.empty()) return;
    auto category = std::ranges::find(m_table, name, &DLOG_func_category_t::name);
    if (category == m_table.end()) {
        const std::string display_name = DLOG_FUNCBLD__category_display_name(name);
        // Leaving here also keeps the function out of "All Functions". A category already in the
        // table needs no second check.
        if (!is_offered(display_name)) return;
        // Inserting at the end leaves m_all valid, and the returned iterator replaces the one that
        // the insertion invalidates.
        category = m_table.insert(category, {name, display_name});
    }
    category->functions.push_back(function.name);
    m_table[m_all].functions.push_back(function.name);
}

// ---- Asking ----
std::optional<KBL_function_info_s> FUNC_categories::describe(const FUNC_place_s& place) const {
    const DLOG_func_category_t& category = m_table.at(place.category);
    KBL_function_info_s function;
    // The owner and the dynamic flag let a method be looked up in its class or instance; other
    // categories pass an empty owner. A nonzero result yields no description, and neither does a
    // function without a return type.
    if (KBL_ask_function_info(place.function, &function, category.owner, category.dynamic)) return {};
    if (function.return_type.empty()) return {};
    return function;
}

std::optional<FUNC_place_s> FUNC_categories::look_up(const std::string& function, int current) const {
    // The current category comes first, so a name that stands in several places does not move the
    // user away. The other file categories can be left out, since "All Functions" holds their
    // functions too. The name is returned as the table spells it.
    std::vector<int> order{current, recent, m_all};
    for (int methods = found + 1; methods < m_all; ++methods) order.push_back(methods);
    for (const int category : order)
        for (const std::string& name : m_table[category].functions)
            if (STR_compare_i(name, function) == 0) return FUNC_place_s{category, name};
    return {};
}

static std::vector<std::string> DLOG_FUNCBLD__split_keywords(std::string text) {
    std::ranges::replace(text, ',', ' ');
    std::vector<std::string> keywords;
    std::istringstream words(text);
    for (std::string word; words >> word;) keywords.push_back(word);
    return keywords;
}

bool FUNC_categories::find(const std::string& text) {
    const std::vector<std::string> keywords = DLOG_FUNCBLD__split_keywords(text);
    // Text of nothing but commas and blanks ends here, and the earlier results remain.
    if (keywords.empty()) return false;
    const auto has_keyword = [&](const std::string& where) {
        return std::ranges::any_of(keywords, [&](const std::string& word) { return FUNC_contains_i(where, word); });
    };
    std::vector<std::string>& results = m_table[found].functions;
    results.clear();
    // One matching keyword is enough. The description is fetched only if the name does not match,
    // and methods are not searched.
    for (const std::string& name : m_table[m_all].functions)
        if (has_keyword(name) || has_keyword(describe({m_all, name}).value_or(KBL_function_info_s{}).description))
            results.push_back(name);
    if (results.empty()) results = {FUNC_nothing_found};
    return true;
}

// ---- The most recent ----
void FUNC_categories::remember_recent(const std::string& function) {
    std::vector<std::string>& names = m_table[recent].functions;
    // Erasing first moves a known name to the front instead of doubling it. The list grows by one
    // at most, so a single removal restores the limit.
    std::erase(names, function);
    names.insert(names.begin(), function);
    if (names.size() > EXP_most_recent) names.pop_back();
}

void FUNC_categories::store_recent() const {
    std::vector<TEXT_s> names(m_table[recent].functions.begin(), m_table[recent].functions.end());
    std::vector<TEXT_s*> pointers;
    // The pointers are taken once `names` is complete, as growing it could move its elements. Both
    // vectors live until the call below returns.
    for (TEXT_s& name : names) pointers.push_back(&name);
    EXP__set_recent_functions(pointers.data(), static_cast<int>(pointers.size()));
}
