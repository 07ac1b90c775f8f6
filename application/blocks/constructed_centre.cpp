#include "application/blocks/constructed_centre.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>

#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "occtree/as_shown.h"
#include "spacework/scalar_methods.h"
#include "spacework/so.h"
#include "spacework/xform_methods.h"

using namespace QDS;

namespace {

template <class Method> std::optional<Method> ask_method(tag_t point) {
    return SO_IsSoInternal(point) ? SO_ask_parms<Method>(point) : std::nullopt;
}

std::vector<std::string> ask_names_in(const EXP_generic& expression) {
    std::vector<std::string> names;
    EXP_ask_vars_of_exp_str(expression.GetFormula(), &names);
    return names;
}

// The work component takes along what is in it. Another one, a parent itself, stands for what is in that: an edge there
// may be called as one of the work part is.
bool is_to_be_named(tag_t parent) {
    if (OCC_is_part_occurrence(parent)) return parent != CONTEXT_ask_work_occ();
    return PART_ask_part_of_object(parent) == CONTEXT_ask_work_part();
}

}  // namespace

// The centre of a rim beside the work component stands there, and the work part gets a copy of it.
tag_t ask_constructed_rim(tag_t point) {
    const auto copy = SO_ask_parms<POINT_extract_parms>(point);
    const auto way = copy ? SO_ask_parms<XFORM_assy_ctxt_parms>(copy->xform) : std::nullopt;
    const auto centre = ask_method<POINT_center_of_conic_parms>(way ? copy->point : point);
    return centre ? OCC_ask_as_shown(way ? way->from : CONTEXT_ask_work_occ(), centre->conic) : NULL_TAG;
}

TypedPlace ask_typed_place(tag_t point) {
    TypedPlace place;
    const auto typed = ask_method<POINT_three_scalars_parms>(point);
    for (int i = 0; typed && i < std::ssize(place); ++i) {
        const auto* expression = TAG_ask<EXP_generic>(SCALAR_ask_exp(typed->scalars[i]));
        if (expression && !ask_names_in(*expression).empty()) place[i] = EXP_GetRhsString(expression);
    }
    return place;
}

std::vector<std::string> ask_constructed_from(tag_t point) {
    std::set<std::string> names;
    for (const tag_t parent : SO_ask_known_parents(point)) {
        const auto* expression = TAG_ask<EXP_generic>(parent);
        if (expression && EXP_is_a_system_exp(expression))  // made of what the user typed
            std::ranges::copy(ask_names_in(*expression), std::inserter(names, names.end()));
        else if (is_to_be_named(parent))
            names.insert(OM_ask_user_name(parent));
    }
    return {names.begin(), names.end()};
}
