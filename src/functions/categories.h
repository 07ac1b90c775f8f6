// The functions that one run of the builder offers, by category.
#pragma once
#include <optional>

#include "rulebase/kbl.h"

constexpr char FUNC_nothing_found[] = "No functions found for keywords entered";  // stands in place of a function

struct DLOG_func_category_t {
    std::string name, display_name;
    std::vector<std::string> functions{};
    std::string owner{};   // of methods: their class or their instance
    bool dynamic = false;  // the owner is an instance
};

struct FUNC_place_s {
    int category;
    std::string function;  // empty: none
};

class FUNC_categories {
public:
    enum { recent, found };
    // A formula that ends with a reference to an instance gets that one's methods.
    FUNC_categories(bool for_rules, const std::string& formula, std::string instance_class);

    const std::vector<DLOG_func_category_t>& all() const { return m_table; }
    bool has_methods(int category) const { return !m_table.at(category).owner.empty(); }
    std::optional<KBL_function_info_s> describe(const FUNC_place_s& place) const;
    std::optional<FUNC_place_s> look_up(const std::string& function, int current) const;  // in any letter case

    bool find(const std::string& keywords);  // fills `found`; false: there is no keyword
    void remember_recent(const std::string& function);
    void store_recent() const;

private:
    int add_fixed(const char* title);
    void load_recent(bool for_rules);
    void load_methods(const std::string& formula, std::string instance_class);
    void load_functions(bool for_rules);
    void add_function(const KBL_function_info_s& function);

    std::vector<DLOG_func_category_t> m_table;
    int m_all = 0;  // the last of the fixed ones; methods stand between `found` and this
};
