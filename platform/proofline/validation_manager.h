// The checks that a validation application offers. It enters itself as an interface; without one there is none.
#pragma once
#include "corebase/interfaces.h"
#include "corebase/text.h"

namespace QDS::Validate {

struct CheckerDesc {
    UString m_commandName;  // of the class of the command that edits its checks
};

class ValidationManager {
public:
    static ValidationManager* GetInstance() { return System::GetInterface<ValidationManager>(); }
    virtual ~ValidationManager() = default;
    virtual const CheckerDesc* AskCheckerDesc(const UString& name) const = 0;  // null: there is no such check
};

}  // namespace QDS::Validate
