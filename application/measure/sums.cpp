#include "application/measure/sums.h"

#include <algorithm>
#include <map>
#include <set>

#include "corebase/tags_of.h"

static std::vector<QDS::EXP_generic*> ask_expressions(const SCALAR_so* measure) {
    std::vector<QDS::EXP_generic*> expressions = measure->GetExpressions();
    std::erase(expressions, nullptr);
    return expressions;
}

// Signs in a part's name are none.
bool is_sum(const QDS::EXP_generic* expression) {
    if (!expression) return false;
    bool is_name = false;
    int minuses = 0;
    for (const char sign : expression->GetFormula()) {
        if (sign == '"') is_name = !is_name;
        if (is_name) continue;
        if (sign == '+') return true;
        minuses += sign == '-';
    }
    return minuses > 1;
}

// With all that follow them, at whatever distance.
static QDS::OM::Set ask_followers(std::vector<QDS::EXP_generic*> expressions) {
    QDS::OM::Set all;
    all.add(OM_tags_of(expressions));
    for (std::size_t i = 0; i < expressions.size(); ++i)
        for (QDS::EXP_generic* user : EXP_ask_all_users(expressions[i]))
            if (all.insert(user->tag()).second) expressions.push_back(user);
    return all;
}

using Followed = std::map<tag_t, std::vector<const SCALAR_so*>>;  // by expression, the masses that it follows

// Whether it adds up several itself: thousands may but count on with a total. That isn't used where the formula writes
// out several of its masses once more, as prices do: who amends the total hasn't amended these.
static bool find_used(const Followed& followed, Total* total) {
    const auto ask_terms = [&](const QDS::EXP_generic* formula) {
        std::vector<QDS::EXP_generic*> terms = EXP_ask_all_used(formula);
        std::erase_if(terms, [&](const QDS::EXP_generic* term) { return !followed.contains(term->tag()); });
        return terms;
    };
    std::set<const SCALAR_so*> written_out;
    for (const QDS::EXP_generic* term : ask_terms(total->sum))
        if (const auto& masses = followed.at(term->tag()); masses.size() == 1) written_out.insert(masses.front());
    const auto is_written_out = [&](const SCALAR_so* mass) { return written_out.contains(mass); };
    std::vector<const QDS::EXP_generic*> reached{total->sum};
    for (std::size_t i = 0; i < reached.size(); ++i)
        for (const QDS::EXP_generic* term : ask_terms(reached[i])) {
            const auto& masses = followed.at(term->tag());
            if (std::ranges::count_if(masses, is_written_out) > 1) continue;
            if (masses.size() == total->measures.size()) return false;
            if (total->used.insert(term->tag()).second) reached.push_back(term);
        }
    return true;
}

std::vector<Total> ask_sums(const std::vector<SCALAR_so*>& measures) {
    Followed followed;
    for (const SCALAR_so* measure : measures)
        if (measure->GetKind() == SCALAR_mass)
            for (const tag_t follower : ask_followers(ask_expressions(measure))) followed[follower].push_back(measure);
    std::vector<Total> sums;
    for (const auto& [formula, masses] : followed) {
        Total total{masses, TAG_ask<QDS::EXP_generic>(formula), {formula}};
        if (masses.size() > 1 && is_sum(total.sum) && find_used(followed, &total)) sums.push_back(std::move(total));
    }
    // What others count on tells first.
    std::ranges::stable_sort(sums, {}, [](const Total& total) { return total.measures.size(); });
    return sums;
}
