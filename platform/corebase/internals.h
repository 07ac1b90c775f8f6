// What the inner workings of other libraries offer through corebase/interfaces.h. Each has a library of its own, which
// may be missing.
#pragma once
#include "corebase/om.h"

namespace QDS::System {

struct Planecurveint {
    static constexpr const char* library = "Planecurveint";
    virtual ~Planecurveint() = default;
    // The sketch's name, then each constraint that goes with the curves. The caller frees each line and the array.
    virtual void AskDeletedConstraints(tag_t sketch, int curve_count, const tag_t* curves, int* line_count,
                                       char*** lines) = 0;
    virtual void NotifyListDialog() = 0;
};

struct Groupworkint {
    static constexpr const char* library = "Groupworkint";
    virtual ~Groupworkint() = default;
    virtual void CopyComponentAs(tag_t component) = 0;
};

struct Featureopsint {
    static constexpr const char* library = "Featureopsint";
    virtual ~Featureopsint() = default;
    virtual void* ApplyAction(void* argument) = 0;
};

}  // namespace QDS::System

namespace QDS::ModlFeature {

// The inner features of a part module are known to the user by another one.
struct IPartModuleUtils {
    static constexpr const char* library = "Modulekit";
    virtual ~IPartModuleUtils() = default;
    virtual bool IsInnerFeature(tag_t feature) = 0;
    virtual tag_t AskRepresentative(tag_t feature) = 0;
    virtual bool IsShown(tag_t representative) = 0;
    virtual tag_t AskActiveModule() { return NULL_TAG; }
    virtual tag_t MapFeature(tag_t feature, int /*purpose*/) { return feature; }  // 3: whose outputs others see
};

}  // namespace QDS::ModlFeature
