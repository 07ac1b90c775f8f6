#pragma once
#include "qdutilsint/export.h"

namespace QDS::GatewayUI {

class QDUTILSINT_EXPORT CloudDMUtils {
public:
    // Whether a new part may have the name: the cloud directory has none like it, or the user wants it all the same.
    static bool ValidateFileName(const char* file_name, bool ask);
};

}  // namespace QDS::GatewayUI
