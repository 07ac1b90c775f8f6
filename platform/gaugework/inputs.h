// The objects that a measurement is given.
#pragma once
#include "spacework/ja_data.h"

namespace QDS {
class RM_entity;
}

// What is in one of the two sets: the members of its collector or, without one, its objects. Lost ones are left out.
std::vector<const QDS::RM_entity*> JAUTL_ask_entities(const DLOG__ja_data_t* data, int set = 0);
bool JAUTL_MEASURE_MANAGER_is_a_curve(tag_t object);  // or an edge
