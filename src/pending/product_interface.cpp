/*
 * Asks the user to confirm a delete when either set holds an object of the product interface, and
 * agrees without a dialog otherwise.
 */
#include "src/pending/product_interface.h"

#include "corebase/l10n.h"
#include "featurecore/frec_facts.h"
#include "modelstore/exp.h"
#include "widgetry/mt.h"

static bool is_in_interface(tag_t object) {
    // An expression answers for itself; another object is judged by the facts of its feature
    // record.
    if (const auto* expression = TAG_ask<QDS::EXP_generic>(object)) return expression->IsInProductInterface();
    return FREC_facts(TAG_ask<FEATURE_RECORD>(object)).product_interface_object;
}

bool PROD_INT_confirm_delete_dialog(QDS::OM::Set* all, QDS::OM::Set* chosen) {
    // Two empty sets pass without a question, since none_of is true for an empty range.
    if (std::ranges::none_of(*all, is_in_interface) && std::ranges::none_of(*chosen, is_in_interface)) return true;
    return mtDialogExtended(nat110("Select OK to continue delete"), nat110("Objects in Product Interface"),
                            {{MT_LABEL, "Some objects being deleted are in the Product Interface."},
                             {MT_LABEL, "Are you sure you want to proceed?"}}) == MT_OK;
}
