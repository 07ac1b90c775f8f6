// What all commands about units begin with.
#pragma once
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/unit_table.h"
#include "widgetry/dialogs/mt.h"

inline bool UNITS__need_work_part(const std::string& title) {  // false: the user was told
    if (!CONTEXT_ask_work_part()) mtErrorDialog(title, {nat110("There is no work part.")});
    return CONTEXT_ask_work_part();
}

inline QDS::Part::Unit::MeasureRefVector UNITS__ask_measures() {  // those that have units
    QDS::Part::Unit::MeasureRefVector measures = QDS::Part::Unit::GetMeasures();
    measures.erase(measures.begin());
    return measures;
}
