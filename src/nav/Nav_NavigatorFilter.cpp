#include "qdutilsint/nav/Nav_NavigatorFilter.h"

#include "src/nav/Nav_Internal.h"

namespace QDS::Nav {

static const OM::Class<NavigatorFilter, OM::MethodicObject> filter_class{"QDS::Nav::NavigatorFilter", schema, 0x49,
                                                                         OM::window};

void NavigatorFilter::InitCreate(const UString& name) {
    SetName(name);
    SetIsActive(false);
    SetIsLocked(false);
    SetIsReversed(false);
}

void NavigatorFilter::SetIsActive(bool active) { m_bActive = active; }
bool NavigatorFilter::CheckPreCondition() { return true; }

bool NavigatorFilter::FilterObject(const OM::Object* object) {
    return !GetIsActive() || DoFilterObject(object) != GetIsReversed();
}

std::vector<tag_t> NavigatorFilter::FilterObjects(const std::vector<tag_t>& tags) {
    return GetIsActive() ? DoFilterObjects(tags) : tags;
}

std::vector<tag_t> NavigatorFilter::DoFilterObjects(const std::vector<tag_t>& tags) {
    std::vector<tag_t> passed;
    for (const tag_t tag : tags)
        if (FilterObject(TAG_ask_pointer_of_tag(tag))) passed.push_back(tag);
    return passed;
}

bool NavigatorFilter::DoFilterObject(const OM::Object*) { raise_abstract(this, "NavigatorFilter::DoFilterObject"); }

}  // namespace QDS::Nav
