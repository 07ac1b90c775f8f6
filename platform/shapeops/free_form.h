// A dialog for free-form shapes shows what it would make, and follows what happens around it.
#pragma once

namespace QDS::ModlUtils {

class FreeFormPreviewBuilder {
public:
    virtual ~FreeFormPreviewBuilder() = default;
    virtual void Update() = 0;
};

}  // namespace QDS::ModlUtils
