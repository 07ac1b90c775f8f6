#include "qdutilsint/internals/pass_throughs.h"

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"

using namespace QDS::System;

template <class Interface> static Interface* need() {
    auto* found = GetInterface<Interface>(Interface::library);
    ERROR_check(found, "pass_throughs", "interf != NULL");
    return found;
}

void QDUTILSINT__sketch_ask_deleted_constraints(tag_t sketch, int curve_count, const tag_t* curves, int* line_count,
                                                char*** lines) {
    if (auto* sketcher = need<Planecurveint>())
        sketcher->AskDeletedConstraints(sketch, curve_count, curves, line_count, lines);
}

void QDUTILSINT__sketch_notify_list_dialog() {
    if (auto* sketcher = need<Planecurveint>()) sketcher->NotifyListDialog();
}

void QDUTILSINT__assy_copy_component_as(tag_t component) {
    if (auto* assemblies = need<Groupworkint>()) assemblies->CopyComponentAs(component);
}

void* QDUTILSINT__modl_apply_action(void* argument) {
    auto* modeller = GetInterface<Featureopsint>(Featureopsint::library);
    return modeller ? modeller->ApplyAction(argument) : nullptr;
}
