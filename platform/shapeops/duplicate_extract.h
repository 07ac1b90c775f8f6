// Whether links copy what their part has a copy of already.
#pragma once
#include <set>

#include "featurecore/frec.h"

namespace QDS::ModlFeature {

class IDuplicateExtractValidator {
public:
    using Features = std::set<FEATURE_RECORD*, FREC_earlier>;
    virtual ~IDuplicateExtractValidator() = default;
    virtual bool HasDuplicates(const Features& links, bool among_themselves) const = 0;
};

// That of the link builders: another link of the part follows the very same sources, placed alike.
const IDuplicateExtractValidator* GetDuplicateExtractValidator();
const char* GetDuplicateExtractAlertMessage();

}  // namespace QDS::ModlFeature
