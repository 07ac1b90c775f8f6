// What Vistel reports and conditional formatting look at.
#pragma once
#include <set>
#include <unordered_set>

#include "corebase/om.h"
#include "corebase/text.h"
#include "vaultservice/report.h"

namespace QDS::Gateway::CondFormat {
struct Property {  // that a rule tests
    DataManagement::Model::Gateway::CondFormatPropertyType type{};
    std::set<UString> criteria{};  // the internal names of the criteria properties that it takes
};
}  // namespace QDS::Gateway::CondFormat

std::string VISTEL_ask_title();                                  // of its messages
void VISTEL_ask_candidates(std::unordered_set<tag_t>& objects);  // adds the geometry of the work part
bool VISTEL_is_valid_entity(tag_t object);                       // it is one of those
