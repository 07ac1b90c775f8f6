/*
 * Lists the links between an expression and those of other parts, with one function for each
 * direction. Both functions join two kinds of link, formulas and overrides, which are asked for
 * separately.
 */
#include "modelstore/exp_foreign.h"

#include <algorithm>

#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"

using QDS::EXP_generic;

std::vector<EXP_foreign_source_s> EXP_ask_foreign_sources(const EXP_generic* expression) {
    std::vector<EXP_foreign_source_s> sources;
    for (const EXP_editor::Source& source : EXP_editor::sources(expression)) {
        if (!source.stub) continue;
        const auto [part, name] = EXP_split_foreign_name(source.name);
        // A loaded source is given by its own tag, and otherwise the tag of the stub stands for
        // it.
        const tag_t used = source.expression() ? source.expression()->tag() : source.stub->tag();
        sources.push_back({used, name, source.stub->GetFile().empty() ? part : source.stub->GetFile()});
    }
    if (const EXP_generic* overrider = EXP_jq_ask_lhs_interpart_exp(expression))
        sources.push_back(
            {overrider->tag(), overrider->GetVarName(), QDS::ExpJq::AskInternalNameOfPart(EXP_part_of(overrider))});
    return sources;
}

std::vector<EXP_generic*> EXP_ask_foreign_followers(const EXP_generic* expression) {
    std::vector<EXP_generic*> followers = EXP_editor::foreign_referrers(expression, "sources");
    if (EXP_generic* overridden = EXP_editor::overridden(expression)) followers.push_back(overridden);
    // Sorting by tag puts duplicates side by side for unique, as one follower may turn up by both
    // kinds of link.
    std::ranges::sort(followers, {}, &EXP_generic::tag);
    followers.erase(std::unique(followers.begin(), followers.end()), followers.end());
    return followers;
}
