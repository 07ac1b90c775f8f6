#pragma once
#include "modelstore/attr.h"

std::string write_attribute(const QDS::Attr::Value& value);  // as the user reads and types it
