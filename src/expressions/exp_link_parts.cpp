/*
 * Lets the user pick the other part for a link between parts, and lists the parts that a context
 * refers to. A helper works out the context, a component or a part, for both the filter and the
 * check of the chosen name. The part to leave out reaches the filter through a static variable,
 * because the filter takes nothing but a candidate.
 */
#include "src/expressions/exp_link_parts.h"

#include "corebase/rdebug.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "scriptrec/expression.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/sel.h"

static tag_t excluded_part = NULL_TAG;  // while the user chooses; the filter is called by others, too

tag_t EXP__ask_reference_context() {
    const tag_t context = EXP_supportIpesInOccurrences() ? CONTEXT_ask_work_occ() : CONTEXT_ask_work_part();
    if (context) return context;
    const tag_t root = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    return root ? root : CONTEXT_ask_root_part();  // a part without components has no root
}

std::vector<EXP_referenced_part_s> EXP__ask_referenced_parts(tag_t context) {
    std::vector<EXP_referenced_part_s> parts;
    JAM_log_failure(OrvaneOpen::ExpressionCollection.GetReferencedParts(context, &parts));
    return parts;
}

// The context is compared with the candidate itself, but the exclusion with the candidate's
// original, so an occurrence of the excluded part is turned down too. Outside EXP__choose_part
// excluded_part is null and that test drops out.
bool EXP__interpart_part_filter(tag_t candidate) {
    const tag_t context = EXP__ask_reference_context();
    const tag_t part = OCC_ask_original(candidate);
    if (candidate == context || (excluded_part && part == excluded_part)) return false;
    return !EXP_supportIpesInOccurrences() || QDS::ExpJq::ArePartsValidForInterPartExpression(context, candidate);
}

MENU_return_code_t EXP__choose_part(std::string cue, std::string* file, tag_t excluded) {
    const QDS::Meanwhile excluding(excluded_part, excluded);
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    const auto filter = [](bool, tag_t candidate, void*) { return EXP__interpart_part_filter(candidate); };
    while (true) {
        char* name = nullptr;
        const MENU_return_code_t code =
            MENU_select_part_filename(cue.data(), filter, nullptr, true, false, false, false, &name, nullptr);
        *file = name ? name : "";
        SM_free(name);
        // A typed name passes by the filter.
        const tag_t part = code == MENU_OK ? PART_ask_part_of_filename(*file) : NULL_TAG;
        // A code other than MENU_OK leaves part null, so cancelling ends the loop. So does a name
        // for which no part is found; the caller then gets the file name alone.
        if (!part || (part != excluded && part != OCC_ask_original(EXP__ask_reference_context()))) return code;
        mtMessage("Select Part", {"The part selected is not valid for this operation."});
    }
}

static const RDEBUG_token reference_traces{"EXP_interfile_refs", "Expressions"};
bool EXP__traces_references() { return reference_traces.is_on(); }
