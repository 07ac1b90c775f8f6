#include "modelaid/prod_int_driven.h"

#include <algorithm>

std::vector<PROD_INT_drive_s>& PROD_INT_drives() {
    static std::vector<PROD_INT_drive_s> drives;
    return drives;
}

static PROD_INT_drive_s find(tag_t PROD_INT_drive_s::*field, tag_t wanted) {
    const auto found = std::ranges::find(PROD_INT_drives(), wanted, field);
    return found == PROD_INT_drives().end() ? PROD_INT_drive_s() : *found;
}

QDS::EXP_generic* PROD_INT_AskDrivenExpOfSourceExp(const QDS::EXP_generic* source) {
    return TAG_ask<QDS::EXP_generic>(find(&PROD_INT_drive_s::source, OM_ask_object_tag(source)).driven);
}
tag_t PROD_INT_AskProductInterfaceOfDrivenExp(const QDS::EXP_generic* driven) {
    return find(&PROD_INT_drive_s::driven, OM_ask_object_tag(driven)).entry;
}
bool PROD_INT_IsOutputOfInterfaceUsageType(tag_t entry) { return find(&PROD_INT_drive_s::entry, entry).is_output; }
