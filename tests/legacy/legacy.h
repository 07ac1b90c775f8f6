// The bracket, with a block and loose curves beside it.
#pragma once
#include "featureops/modl.h"
#include "tests/window/window.h"
#include "widgetry/gestures/gt.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;
using testing::UnorderedElementsAreArray;

// Fixture for the numbered routines: it adds named shapes to the bracket's part and makes script
// steps that check the dialog while it is open.
class Legacy : public Bracket {
protected:
    tag_t add(const char* name, const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) const {
        QDS::RM_entity* entity = RM_create_entity(part, *shape);
        entity->SetName(name);
        return entity->tag();
    }
    // The update has to run before the lookup, because the body is reached through its first face,
    // found by name.
    tag_t add_body(const char* name, const QDS::Zelt::Shape& shape) const {
        MODL_create_body(part, name, shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return ES_solid_ask_body(find(name + std::string(" face 1")));
    }
    tag_t add_block() const { return add_body("Block", QDS::Zelt::block(1, {{200, 0, 0}}, {10, 10, 10})->shape); }
    static void name(tag_t object, const char* name) { TAG_ask<QDS::RM_entity>(object)->SetName(name); }
    // The text is captured by copy, since the step runs long after this call has returned.
    static UI_script::Step shows(std::string text) {
        return [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(text)); };
    }
    static UI_script::Step status(std::string text) {
        return [=] { EXPECT_EQ(MT_ask_status_area(), text); };
    }
    // Says the step from within a step, so the script goes on after the refusal.
    static UI_script::Step refused(std::string step) {
        return [=] { EXPECT_THAT(say(step), testing::StartsWith("Refused")); };
    }

    // The stars part the dialog's title, the prompt and the extra button.
    const C_MSG_PTR cue = C_MSG_make("Job*Select*Skip   ");
    int options = 0, response = 0;
};
