#include "widgetry/selection/sel_scope.h"

#include "modelstore/context.h"
#include "occtree/occ.h"

static auto& scope_list = *new std::vector<int>{SEL_SCOPE_WORK_PART, SEL_SCOPE_ANY_PART};

static QDUI_selection_s* find_selection_with_own_scope() {
    const auto [selection, dialog, pushed] = SEL_ask_receiver();
    return dialog && selection && selection->scope != SEL_SCOPE_DEFAULT ? selection : nullptr;
}

int SEL_ask_dialog_scope() {
    const QDUI_selection_s* selection = find_selection_with_own_scope();
    return selection ? selection->scope : SEL_ask_default_scope();
}
const std::vector<int>& SEL_ask_current_scope_list() { return scope_list; }
void SEL_set_scope_and_list(int scope, std::vector<int> list) {
    scope_list = std::move(list);
    if (QDUI_selection_s* selection = find_selection_with_own_scope())
        selection->scope = scope;
    else
        SEL_set_default_scope(scope);
}

static bool associative_interpart = false;
bool SEL__ask_associative_interpart_toggle() { return associative_interpart; }
void SEL_set_associative_interpart_toggle(bool on) { associative_interpart = on; }

tag_t SEL_adjust_for_context_scope(tag_t object) {
    const tag_t work_occ = CONTEXT_ask_work_occ(), component = OCC_ask_part_occurrence(object);
    if (!work_occ || !OCC_is_entity_occurrence(object) || !OCC_is_descendant_of_part_occ(component, work_occ))
        return object;
    if (component == work_occ) return OCC_ask_prototype_of_occ(object);
    const tag_t own = OCC_remap_occurrence(work_occ, OCC_ask_root_of_occ_part(CONTEXT_ask_work_part()), object);
    return own ? own : object;
}
