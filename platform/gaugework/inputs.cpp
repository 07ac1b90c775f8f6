#include "gaugework/inputs.h"

#include "modelstore/collector.h"
#include "modelstore/solid.h"

std::vector<const QDS::RM_entity*> JAUTL_ask_entities(const DLOG__ja_data_t* data, int set) {
    std::vector<const QDS::RM_entity*> entities;
    const auto add = [&](const QDS::OM::Object* object) {
        if (const auto* entity = dynamic_cast<const QDS::RM_entity*>(object)) entities.push_back(entity);
    };
    if (const auto* collector = TAG_ask<QDS::SC_collector>(data->collectors[set]))
        for (const QDS::OM::Object* member : collector->AskQdEids()) add(member);
    else
        for (const tag_t object : set ? data->objects2 : data->objects) add(TAG_ask_pointer_of_tag(object));
    return entities;
}

bool JAUTL_MEASURE_MANAGER_is_a_curve(tag_t object) {
    int type, subtype;
    RM_ask_entity_type_and_subtype(object, &type, &subtype);
    return RM_is_curve_type(type) || (type == RM_solid && subtype == RM_edge);
}
