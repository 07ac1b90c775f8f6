/*
 * Binds the automation name for establishing a family member directly to FAM_establish_member.
 */
#include "scriptrec/family.h"

#include "groupwork/family.h"

namespace OrvaneOpen::PartFamily {

const TemplateManagerClass TemplateManager{
    {"OrvaneOpen.PartFamily.TemplateManager.EstablishMember", FAM_establish_member}};

}  // namespace OrvaneOpen::PartFamily
