// The sample shapes as the displayed part, and what is expected of directions. The surface of an extruded circle has
// its axis against the extrusion.
#pragma once
#include <numbers>

#include "application/start.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "tests/support/checks.h"
#include "tests/window/window.h"

// The vector need not have length 1.
MATCHER_P2(Points, vector, origin, "") {
    // A tag with nothing behind it fails here, before the two questions that need an object.
    if (!TAG_ask_pointer_of_tag(arg)) return false;
    const QDS::Math::Vector3 is = UI_DIRR__ask_direction(UI_DIRR__type_of(arg), arg);
    const QDS::Math::Point3 at = UI_DIRR__ask_point(UI_DIRR__type_of(arg), arg);
    *result_listener << "points along " << is.x << "," << is.y << "," << is.z << " from " << at.x << "," << at.y << ","
                     << at.z;
    // Just the expected vector is brought to length 1, so {0,0,5} matches a direction of {0,0,1},
    // but a direction of {0,0,5} would fail.
    return VEC3_mag(is - DIRR_unitized(vector)) < 1e-6 && VEC3_mag(at - origin) < 1e-5;
}
namespace QDS::Math {
inline void PrintTo(const Vector3& a, std::ostream* out) { *out << a.x << "," << a.y << "," << a.z; }
inline void PrintTo(const Point3& a, std::ostream* out) { PrintTo(a - Point3(), out); }
}  // namespace QDS::Math
inline auto PointsAlong(QDS::Math::Vector3 vector, QDS::Math::Point3 origin = {}) { return Points(vector, origin); }

class Shapes : public testing::Test {
public:
    using Steps = std::vector<UI_script::Step>;

    // The default part is looked up at the time of the call, so it follows a change of work part.
    // With equal names the first wins; a missing one fails the test but lets it run on with
    // NULL_TAG.
    static tag_t find(const std::string& name, tag_t in = CONTEXT_ask_work_part()) {
        for (const QDS::RM_entity* entity : RM_ask_entities_of_part(in))
            if (entity->GetUserObjectName() == name) return entity->tag();
        ADD_FAILURE() << "There is no " << name;
        return NULL_TAG;
    }
    static void set(const char* expression, const char* formula, tag_t in = CONTEXT_ask_work_part()) {
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(in, expression), formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    static void reshape(const char* name, const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) {
        EXPECT_TRUE(TAG_ask<QDS::RM_entity>(find(name))->SetShape(*shape));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    static int count_objects() {  // internal ones too, and their methods
        const auto* owner = TAG_ask<PART_part>(CONTEXT_ask_work_part());
        int count = 0;
        // Numbers begin at 1 and include the last. A number without a member adds nothing, because
        // a cast of null gives null.
        for (int number = 1; number <= owner->GetLastNumber(); ++number) {
            const PART_member* member = owner->GetMember(number);
            count += dynamic_cast<const QDS::RM_entity*>(member) || dynamic_cast<const SO_parms*>(member);
        }
        return count;
    }
    // The text is copied into the step, which runs after this function has returned.
    static UI_script::Step shows(const std::string& text) {
        return [text] { EXPECT_THAT(say("show"), testing::HasSubstr(text)); };
    }

protected:
    // The members below are ready by now, so the point can go into the part.
    Shapes() {
        RM_create_entity(part, *QDS::Zelt::point({20, -32, 4}))->SetName("peak");
        EXPECT_EQ(UPDATE_do_update(), 0);
        UI_DIRR_init_options(&options);
    }

    // The script has to live until the constructor returns, since it answers the dialog that opens
    // in there.
    tag_t construct(const Steps& steps) {
        const UI_script user{{"Vector", steps}};
        return UI_DIRR_construct(&options, &response);
    }

    // Members are initialised in the order written here: the part is made and displayed before the
    // session begins, and the session ends first.
    const tag_t part = [] {
        const tag_t shapes = create_shapes_part();
        CONTEXT_set_root_part(shapes);
        return shapes;
    }();
    const Session session;
    UI_DIRR_options_s options;
    int response = 0;
};
