// What a template is, in its own words, and which parts are templates.
#include "corebase/l10n.h"
#include "groupwork/design_parts.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/reuse.h"
#include "reusekit/kru.h"
#include "rules.h"
#include "sheetwork/dwg.h"
#include "toolshelf/import_state.h"

// ---- Comments ----
// What stands in the quotes of a rule, with line breaks for "~n".
static void append_quoted_text(std::string* text, const std::string& formula) {
    constexpr std::size_t most = 1023;
    // Without a closing quote, the rest of the formula is taken; without an opening one, nothing
    // is added. For "Plate~nSteel"; the text gets Plate, a line break and Steel.
    const std::size_t begin = formula.find('"'), end = formula.find('"', begin + 1);
    if (begin == formula.npos) return;
    std::string quoted = formula.substr(begin + 1, end == formula.npos ? end : end - begin - 1);
    for (std::size_t at = 0; (at = quoted.find("~n", at)) != quoted.npos;) quoted.replace(at, 2, "\n");
    *text += quoted;
    if (text->size() <= most) return;
    // Bytes of the form 10xxxxxx continue a UTF-8 character. If one character fills bytes 1022 and
    // 1023, the cut moves back from 1023 to 1022 and drops it whole. The limit counts the entire
    // text, including what stood there before the call.
    std::size_t size = most;  // whole characters
    while ((static_cast<unsigned char>((*text)[size]) & 0xC0) == 0x80) --size;
    text->resize(size);
}

std::string KHC_TE_read_comments(const std::string& class_name) {
    constexpr char comment[] = "templateComment";
    const templates::Rules rules(CONTEXT_ask_work_part(), class_name);
    std::string text = std::string(nat110("Template Name")) + ": ";
    append_quoted_text(&text, rules.formula(templates::title));
    text += "\n";
    // A rule that is just an empty pair of quotes counts as no information and gets the standard
    // sentence instead.
    if (rules.formula(comment) == "\"\";")
        text += nat110("No Template Information available");
    else
        append_quoted_text(&text, rules.formula(comment));
    return text;
}

// ---- Parts ----
static tag_t ask_part(tag_t object) {  // none for a component that isn't there
    if (!OCC_is_part_occurrence(object)) return object;
    // A suppressed component, or one below a suppressed parent, gives NULL_TAG, which
    // KHC_TE_is_template_part turns into false.
    return OCC_is_part_occ_or_parent_suppressed(object) ? NULL_TAG : OCC_ask_part_of_part_occ_tol(object);
}

bool KHC_TE_is_template_part(tag_t object) {
    const tag_t part = ask_part(object);
    return part && PART_has_reuse_template(part);
}

bool KHC_TE_is_editable_template_part(tag_t object) {
    if (!KHC_TE_is_template_part(object)) return false;
    const tag_t part = ask_part(object), displayed = CONTEXT_ask_root_part(), drawing = DWG_ask_current_drawing();
    // The part that holds the current drawing is refused.
    if (drawing && PART_ask_part_of_object(drawing) == part) return false;
    // With nothing displayed there are no units to compare, so the template passes. Otherwise its
    // units must match the displayed part's, and that part must not be a scenario part.
    return !displayed || (PART_ask_units(part) == PART_ask_units(displayed) && !PART_is_scenario_part(displayed));
}

bool KHC_TE_is_template_file(const char* file) { return KRU_TE_is_template_file(file); }
bool KHC_TE_is_template_file_native(const char* file) { return KRU_TE_is_template_file_native(file); }

bool KHC_TE_is_parent_part_subset() {
    const tag_t component = CONTEXT_ask_work_occ();
    const tag_t parent = OCC_ask_part_of_part_occ_tol(OCC_ask_parent_of_part_occ(component));
    // The parent has been asked for already, but its answer counts only if there is a work
    // occurrence and collaborative design is on.
    return IMPORT_state().collaborative_design && component && ASSY_design_parts().subsets.contains(parent);
}
