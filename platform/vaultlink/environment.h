// A site may keep several customers' parts apart, each in an environment with a name.
#pragma once
#include <string>

std::string REG_get_customer_environment_name();  // from QDII_CUSTOMER_ENVIRONMENT; empty without one
constexpr int QDMGR_other_environment = 940115;   // a part belongs to another one
