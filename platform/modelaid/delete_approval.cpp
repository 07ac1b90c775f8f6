#include "modelaid/delete_approval.h"

#include <set>

using QDS::Assy::Plexa::UpdateUtils;

static auto& groups_of_booleans = *new std::set<tag_t>;
bool GROUP_is_refered_by_boolean(tag_t group) { return groups_of_booleans.contains(group); }
void GROUP_set_refered_by_boolean(tag_t group) { groups_of_booleans.insert(group); }

static UpdateUtils* instance = nullptr;
UpdateUtils::UpdateUtils() : m_outer(std::exchange(instance, this)) {}
UpdateUtils::~UpdateUtils() { instance = m_outer; }
UpdateUtils* UpdateUtils::Instance() { return instance; }
