#include "featureops/datum.h"

#include "tests/window/window.h"
#include "undoledger/undo.h"

using testing::HasSubstr;

namespace {
class DatumPlane : public Bracket {
protected:
    double height() const {
        const auto form = QDS::Zelt::form(TAG_ask<QDS::RM_entity>(find("Datum Plane(9) plane"))->GetShape());
        return dot(form->at.origin, form->at.z);
    }
    static void set(const char* name, const char* formula) {
        EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), name), formula);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
};
}  // namespace

TEST_F(DatumPlane, FollowsItsFaceAndItsDistance) {
    UI_script user{{"Datum Plane", {"pick Extrude(3) top", "set Distance 5", "press OK"}}};
    UI_do("menu Datum Plane");
    EXPECT_NEAR(height(), 17, 1e-9);
    set("height", "20");
    EXPECT_NEAR(height(), 25, 1e-9);
    const auto* datum = dynamic_cast<DATUM_offset_plane*>(TAG_ask<FEATURE_RECORD>(find("Datum Plane(9)")));
    ASSERT_TRUE(datum);
    EXPECT_EQ(datum->GetReferences().at(0).object->tag(), top);
    EXP_edit(datum->GetExpression("distance"), "-height / 2");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(height(), 10, 1e-9);
}

TEST_F(DatumPlane, IsOneStepForUndoAndNoneAfterARefusal) {
    const std::string before = say("objects");
    UI_script user{{"Datum Plane", {"press OK"}},
                   {"Datum Plane", {"press OK"}},  // the message
                   {"Datum Plane", {"pick Datum Plane(1)", "press OK"}}};
    UI_do("menu Datum Plane");
    EXPECT_THAT(say("objects"), HasSubstr("Datum Plane(9)"));
    UI_do("undo");
    EXPECT_EQ(say("objects"), before);
}
