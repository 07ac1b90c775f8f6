/*
 * Tells whether an object lies outside what the work part can reach, filters picks accordingly,
 * and replaces a picked object by a link to it. The tests depend on whether the scope of the
 * selection extends into components. A copy follows a fixed order: the link is created, the source
 * leaves the selection list, and the link is then put to the filter of the same selection. A link
 * that passes takes the place of the source if that was listed, and one that fails is deleted
 * again.
 */
#include "qdutilsint/links/interpart_selection.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelaid/prod_int.h"
#include "modelstore/object_facts.h"
#include "occtree/as_shown.h"
#include "qdutilsint/links/link_manager.h"
#include "spacework/ip_context.h"
#include "src/links/prototype.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/selection/sel_scope.h"

namespace QDS::UI::Comp {

bool InterpartSOUtilities::IsWorkpartOccScope(int scope) {
    constexpr int reaching_components[] = {SEL_SCOPE_ANY_PART, 10, 11, 14};
    return std::ranges::count(reaching_components, scope);
}

static bool reaches_components(const QDUI_selection_s* selection) {
    // No selection, or a scope of zero, means the default scope.
    return InterpartSOUtilities::IsWorkpartOccScope(selection && selection->scope ? selection->scope
                                                                                  : SEL_ask_default_scope());
}

bool InterpartSOUtilities::IsInterpartTag(QDUI_selection_s* selection, tag_t object) {
    if (!object || DISP_OBJ_is_display_object(object) || !CONTEXT_IsDesignInContext(object)) return false;
    // Where the scope reaches components, what lies below in the hierarchy is selectable as it is
    // and does not count as interpart.
    return !reaches_components(selection) || !CONTEXT_IsDownHierarchy(object);
}

// The caller's verdict in accept stands unless a branch overwrites it. The product interface is
// asked only about objects still accepted.
void InterpartSOUtilities::SelectionFilter(QDUI_selection_s* selection, tag_t object, bool* accept) {
    const tag_t prototype = OCC_ask_original(object), part = part_of_prototype(object);
    if (!IsInterpartTag(selection, object)) {
        if (FACET_is_subbody(prototype)) *accept = false;
    } else if (SEL__ask_associative_interpart_toggle()) {
        if (part == CONTEXT_ask_work_part())
            *accept = SEL_refuse("it is the work part in another place, which can't be linked into itself");
        else if (*accept && prototype && !PROD_INT_is_prod_int_selectable(part, prototype))
            *accept = SEL_refuse("its part doesn't offer it in its product interface");
    }
}

// Of what is not in the list, such as the object of a snap, the selection's kinds have no say. The filter procedure
// finds the caller's data where it has its own.
static bool admits(QDUI_selection_s* selection, void* filter_data, SEL_selected_object_s copy, bool is_listed) {
    const Meanwhile lent(selection->application_data, filter_data ? filter_data : selection->application_data);
    // A listed object must pass the whole selection. Any other meets the filter procedure alone,
    // and is admitted if there is none.
    if (is_listed) return SEL_ask_refusal(selection, &copy).empty();
    const SEL_filter_procedure_t procedure = selection->filter_procedure;
    return !procedure || procedure(&copy, selection);
}

tag_t InterpartSOUtilities::DoInterPartCopy(QDUI_selection_s* selection, void* filter_data, tag_t object,
                                            bool associative, bool reserved) {
    LinkSelectionManager* manager = GetLinkSelectionManager(nullptr);
    if (!manager) return NULL_TAG;
    tag_t target = NULL_TAG;
    if (const int error = manager->CreateLink(object, associative, reserved, false, &target, nullptr))
        UIFW_show_message(ERROR_decode(error));

    const SEL_selected_object_s* listed = selection->selected.find(object);
    // Copied before the removal below, which would leave the pointer into the list dangling.
    SEL_selected_object_s copy = listed ? *listed : SEL_selected_object_s();  // keeps the place of the pick
    const bool was_listed = selection->selected.remove(object);
    if (was_listed) DSS_HILT_unhighlight_object(object);
    if (!target) return NULL_TAG;

    // The new link is turned into its occurrence under the work occurrence, to match what such a
    // scope selects.
    if (reaches_components(selection) && !OCC_is_occurrence(target))
        target = OCC_ask_as_shown(CONTEXT_ask_work_occ(), target);
    copy.tag = target;
    SEL_ask_entity_type_and_subtype(target, &copy.type, &copy.subtype);
    if (!admits(selection, filter_data, copy, was_listed)) {
        manager->DeleteLink(target, associative);
        UIFW_show_message(nat110("Copied geometry does not pass selection filter."));
        return NULL_TAG;
    }
    if (was_listed) SEL_add_to_list(&selection->selected, &copy);
    return target;
}

}  // namespace QDS::UI::Comp
