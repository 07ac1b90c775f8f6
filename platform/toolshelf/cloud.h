// The directory that a cloud service keeps in step.
#pragma once
#include "corebase/text.h"

namespace QDS::DataManagement::Services::Cloud::Utils {

std::string& Directory();                          // empty: there is none
bool CheckDuplicateFileName(const UString& file);  // whether it has a part of that name, wherever the file is to go

}  // namespace QDS::DataManagement::Services::Cloud::Utils
