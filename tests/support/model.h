// A part to build features in.
#pragma once
#include <gmock/gmock.h>

#include <map>

#include "featureops/modl.h"

class Model : public testing::Test {
protected:
    using Parameters = std::map<std::string, double>;

    // Its expressions are in the order of the alphabet. The name is the type's, unless it is given.
    MODL_feature* make(const char* type, const std::vector<MODL_feature*>& parents, const Parameters& parameters = {},
                       const char* name = nullptr) {
        MODL_feature* feature = MODL_create_feature(part, type, name ? name : type, parents);
        for (const auto& [role, value] : parameters)  // names don't count
            feature->AddParameter(role.c_str(),
                                  EXP_create(part, "p" + std::to_string(++m_last_name), std::to_string(value)));
        return feature;
    }
    static void edit(const MODL_feature* feature, int parameter, const std::string& formula) {
        EXPECT_TRUE(EXP_edit(static_cast<QDS::EXP_generic*>(feature->GetExpressions()[parameter]), formula));
    }
    static int set(const MODL_feature* feature, int parameter, const std::string& formula) {
        edit(feature, parameter, formula);
        return UPDATE_do_update();
    }

    std::map<std::string, tag_t> tags() const {  // by user name
        std::map<std::string, tag_t> tags;
        for (const auto* entity : RM_ask_entities_of_part(part)) tags[entity->GetUserObjectName()] = entity->tag();
        return tags;
    }
    QDS::RM_entity* find(const std::string& name) const {
        const auto all = tags();
        return all.contains(name) ? TAG_ask<QDS::RM_entity>(all.at(name)) : nullptr;
    }
    std::map<tag_t, const void*> shapes() const {
        std::map<tag_t, const void*> shapes;
        for (const auto* entity : RM_ask_entities_of_part(part)) shapes[entity->tag()] = entity->GetShape().get();
        return shapes;
    }
    std::map<std::string, double> volumes() const {  // by user name, to a thousandth
        std::map<std::string, double> volumes;
        for (const auto* entity : RM_ask_entities_of_part(part))
            if (ES_solid_is_a_solid_body(entity->tag()))
                volumes[entity->GetUserObjectName()] = std::round(mass(entity->GetShape())->amount * 1000) / 1000;
        return volumes;
    }

    tag_t part = PART_create("model", "", PART_metric);

private:
    int m_last_name = 0;
};
