// Filters of features. They belong to the session, and are neither undone nor stored.
#pragma once
#include "featurecore/frec.h"

namespace QDS {

class PARTNAV_filter_set final : public OM::MethodicObject {
public:
    using Test = std::function<bool(const FEATURE_RECORD*)>;
    static PARTNAV_filter_set* Create(std::string name, Test test);  // the caller deletes it
    std::string GetUserObjectName() const override { return m_name; }
    bool Accepts(const FEATURE_RECORD* feature) const { return m_test(feature); }

private:
    std::string m_name;
    Test m_test;
};

namespace System {
struct ILibFilterdesk {  // see corebase/interfaces.h
    static constexpr const char* library = "libfilterdesk";
    virtual ~ILibFilterdesk() = default;
    virtual std::vector<std::string> GetFeatureTypes(tag_t part) = 0;  // of those that the user sees, by name
    virtual PARTNAV_filter_set* CreateFeatureTypeFilterSet(const std::string& type) = 0;
    virtual std::vector<PARTNAV_filter_set*> GetSavedFilters() = 0;  // the oldest first
};
}  // namespace System

}  // namespace QDS

void PARTNAV_save_filter(std::string name, QDS::PARTNAV_filter_set::Test test);
