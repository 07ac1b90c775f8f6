// Lines for the listing window about what refers to an expression. Each function answers how many it has written.
#pragma once
#include "modelstore/exp_queries.h"

int INFO_EXP_report_features(const std::vector<QDS::OM::MethodicObject*>& references);  // sketches are features too
// Those of one kind, in their own words. Smart objects count as scalars, and are named by what hangs on them.
int INFO_EXP_report_clients(QDS::ExpJq::IExpInformationClient::Kind kind,
                            const std::vector<QDS::OM::MethodicObject*>& references);
