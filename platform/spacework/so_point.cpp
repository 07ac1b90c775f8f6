#include "spacework/so_point.h"

static const QDS::OM::Class<SO_point, PART_member> point_class{"QDS::SO_point", "QDS::SO", 1};

SO_point* SO_point::Create(tag_t part, const SO_point_rule_s& rule, const std::vector<tag_t>& parents) {
    std::vector<Object*> objects;
    for (const tag_t parent : parents) objects.push_back(TAG_ask_pointer_of_tag(parent));
    auto* point = OM_create_object<SO_point>();
    point->SetPart(TAG_ask<PART_part>(part));
    point->m_rule = rule;
    point->m_parents = objects;
    return point;
}
