// The automation class for the members of a part family.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen::PartFamily {

extern const struct TemplateManagerClass {
    JAM_operation<int(tag_t family, const std::string& member, std::string* file)> EstablishMember;
} TemplateManager;

}  // namespace OrvaneOpen::PartFamily
