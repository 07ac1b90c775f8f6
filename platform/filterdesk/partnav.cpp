#include "filterdesk/partnav.h"

#include <set>

#include "corebase/interfaces.h"
#include "corebase/om_set.h"
#include "featurecore/frec_facts.h"

using namespace QDS;

static const OM::Class<PARTNAV_filter_set, OM::MethodicObject> filter_class{"QDS::PARTNAV_filter_set", "QDS::PARTNAV",
                                                                            1, OM::window};
static OM::Set saved;

PARTNAV_filter_set* PARTNAV_filter_set::Create(std::string name, Test test) {
    auto* filter = OM_create_object<PARTNAV_filter_set>();
    filter->m_name = std::move(name);
    filter->m_test = std::move(test);
    return filter;
}

void PARTNAV_save_filter(std::string name, PARTNAV_filter_set::Test test) {
    saved.insert(PARTNAV_filter_set::Create(std::move(name), std::move(test))->tag());
}

namespace {
struct Library final : System::ILibFilterdesk {
    std::vector<std::string> GetFeatureTypes(tag_t part) override {
        std::set<std::string> types;
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (FREC_is_browseable(feature)) types.insert(feature->GetType());
        return {types.begin(), types.end()};
    }
    PARTNAV_filter_set* CreateFeatureTypeFilterSet(const std::string& type) override {
        return PARTNAV_filter_set::Create(type, [type](const FEATURE_RECORD* f) { return f->GetType() == type; });
    }
    std::vector<PARTNAV_filter_set*> GetSavedFilters() override { return saved.all<PARTNAV_filter_set>(); }
};
}  // namespace

static Library implementation;
static const System::LibraryCallbackRegistrant registrant{
    std::string(Library::library) + "#" + typeid(System::ILibFilterdesk).name(), &implementation};
