// The sample part, as the displayed one.
#pragma once
#include <gmock/gmock.h>

#include "application/sample_part.h"
#include "corebase/error.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "qdutilsint/measure/dlog_measure.h"

class Bracket : public testing::Test {
protected:
    Bracket() { CONTEXT_set_root_part(part); }

    tag_t find(const std::string& name) const {
        for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetUserObjectName() == name) return entity->tag();
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->GetUserObjectName() == name) return feature->tag();
        ADD_FAILURE() << "The bracket has no " << name;
        return NULL_TAG;
    }
    int set(const char* expression, const std::string& formula) const {
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, expression), formula));
        return UPDATE_do_update();
    }
    double value(const std::string& expression) const {
        return std::get<QDS::Formula::Number>(EXP_generic_ask_exp_of_var(part, expression)->GetValue()).value;
    }

    const tag_t part = create_sample_part();
    const tag_t top = find("Extrude(3) top"), bottom = find("Extrude(3) bottom");
};
