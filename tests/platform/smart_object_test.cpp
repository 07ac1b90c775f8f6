// Smart objects follow their parents, and are undone, saved and deleted as a whole.
#include <gmock/gmock.h>

#include "modelstore/exp_edit.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"

using namespace QDS;
using Math::Point3;
using testing::ElementsAre;

namespace {

struct Counted {  // the same point as its parent
    static inline int runs = 0;
    tag_t point;
    Point3 compute() const {
        ++runs;
        return ES_ask_coordinates_of_point(point);
    }
    void fields(auto& archive) { archive(point); }
};
const SO_method<Counted> counted{"Counted"};

class SmartObject : public testing::Test {
protected:
    template <class Value> tag_t fixed(const Value& value, tag_t in = NULL_TAG) {
        tag_t object;
        EXPECT_EQ(SO_create_fixed(in ? in : part, value, &object), 0);
        return object;
    }
    template <class Method> tag_t smart(const Method& method) {
        tag_t object;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &object), 0);
        return object;
    }
    static tag_t shown(tag_t object, const char* name) {
        SO_set_internal(object, false);
        TAG_ask<RM_entity>(object)->SetName(name);
        return object;
    }
    static void move(tag_t point, const Point3& to) {
        SO_put(*TAG_ask<RM_entity>(point), to);
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    static double x(tag_t point) { return ES_ask_coordinates_of_point(point).x; }
    std::vector<std::string> names() const {
        std::vector<std::string> names;
        for (const auto* object : RM_ask_displayable_objects(part)) names.push_back(object->GetUserObjectName());
        return names;
    }
    std::size_t count_members() const { return OM_ask_referrers<PART_member>(TAG_ask<PART_part>(part), "part").size(); }

    tag_t part = PART_create("smart", "", PART_metric);
    EXP_generic* share = EXP_create(part, "share", "0.25");
    tag_t a = shown(fixed(Point3{0, 0, 0}), "A"), b = fixed(Point3{40, 0, 0});
    tag_t middle = shown(smart(POINT_between_points_parms{a, b, smart(SCALAR_exp_parms{share->tag()})}), "M");
};

TEST_F(SmartObject, FollowsItsParentsAndIsUndone) {
    EXPECT_EQ(x(middle), 10);
    EXPECT_THAT(names(), ElementsAre("A", "M"));
    EXPECT_THAT(SO_ask_children(a), ElementsAre(middle));
    {
        UNDO_change change("Edit");
        ASSERT_TRUE(EXP_edit(share, "0.5"));
        move(a, {20, 0, 0});
        EXPECT_EQ(x(middle), 30);
    }
    EXPECT_EQ(x(middle), 10);
}

TEST_F(SmartObject, ComputesOnlyWhatHangsOnTheChangeAndEachOnce) {
    const tag_t copy = smart(Counted{a}), half = fixed(0.5);
    const tag_t last = smart(Counted{smart(POINT_between_points_parms{a, copy, half})});
    smart(Counted{b});
    ASSERT_EQ(UPDATE_do_update(), 0);
    Counted::runs = 0;
    move(a, {8, 0, 0});
    EXPECT_EQ(x(last), 8);
    EXPECT_EQ(Counted::runs, 2);
}

TEST_F(SmartObject, ALongChainFollowsAndGoesWithItsLastUser) {
    const std::size_t before = count_members();
    tag_t last = a;
    for (int i = 0; i < 10000; ++i) last = smart(Counted{last});
    move(a, {3, 0, 0});
    EXPECT_EQ(x(last), 3);
    OM_delete_object(TAG_ask_pointer_of_tag(last));
    EXPECT_EQ(count_members(), before);
}

TEST_F(SmartObject, IsOutOfDateWhileAParentIsMissing) {
    const tag_t child = smart(Counted{middle});
    {
        UNDO_change change("Delete");
        UPDATE_log_entity_to_delete(a);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(SO_ask_error(middle), SO_parent_missing);
        EXPECT_EQ(SO_ask_error(child), SO_parent_out_of_date);
        EXPECT_EQ(SO_ask_parms<POINT_between_points_parms>(middle)->point1, NULL_TAG);
        EXPECT_EQ(x(child), 10);
        tag_t refused;
        EXPECT_EQ(SO_create(part, Counted{a}, SO_after_modeling, &refused), SO_parent_missing);
        EXPECT_EQ(SO_create(part, Counted{middle}, SO_after_modeling, &refused), SO_parent_out_of_date);
    }
    move(a, {4, 0, 0});
    EXPECT_FALSE(SO_is_out_of_date(child));
    EXPECT_EQ(x(child), 13);
}

TEST_F(SmartObject, LosingItsMethodFixesItAndFreesItsInternalParentsUnlessHeld) {
    const tag_t fraction = SO_ask_parms<POINT_between_points_parms>(middle)->fraction;
    SO_set_hold_state(b, true);
    SO_delete_parms(middle);
    move(a, {20, 0, 0});
    EXPECT_FALSE(SO_is_so(middle));
    EXPECT_EQ(x(middle), 10);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(fraction));
    EXPECT_TRUE(TAG_ask_pointer_of_tag(b));
    SO_set_hold_state(b, false);
    SO_delete_if_unused(b);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(b));
}

TEST_F(SmartObject, IsRedefinedInPlaceButNotByItsOwnDescendant) {
    const tag_t child = smart(Counted{middle});
    EXPECT_EQ(SO_redefine(a, smart(Counted{child})), SO_circular);
    EXPECT_EQ(SO_redefine(middle, fixed(1.0)), SO_wrong_parent);
    ASSERT_EQ(SO_redefine(middle, smart(Counted{b})), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(x(child), 40);
    EXPECT_THAT(SO_ask_parents(middle), ElementsAre(b));
    move(b, {7, 0, 0});
    EXPECT_EQ(x(child), 7);
    ASSERT_EQ(SO_redefine(middle, fixed(Point3{1, 0, 0})), 0);
    EXPECT_FALSE(SO_is_so(middle));
    EXPECT_THAT(names(), ElementsAre("A", "M"));
}

TEST_F(SmartObject, OfTheUsersTakesAlongTheExpressionsThatWereMadeForItAlone) {
    const auto scalar = [&](const char* assignment) {
        EXP_generic* expression = nullptr;
        EXPECT_EQ(EXP_create_sys_exp_with_units(part, assignment, {}, &expression), 0);
        return smart(SCALAR_exp_parms{expression->tag()});
    };
    const auto left = [&] {
        std::string left;
        for (const char* name : {"x", "y", "z", "free"}) left += EXP_generic_ask_exp_of_var(part, name) ? name : "";
        return left;
    };
    const tag_t base = smart(POINT_three_scalars_parms{{scalar("x=1"), scalar("y=x+1"), scalar("z=3")}});
    const tag_t users_own = smart(SCALAR_exp_parms{EXP_create(part, "free", "0.5")->tag()});
    const tag_t point = smart(POINT_between_points_parms{base, a, users_own});
    EXP_create(part, "twice", "2*z");
    const auto left_after = [&](const std::function<void()>& action) {
        const UNDO_change undone("Try");
        action();
        return left();
    };
    const auto remove = [&] { OM_delete_object(TAG_ask_pointer_of_tag(point)); };
    EXPECT_EQ(left_after(remove), "xyzfree");  // only a preview so far
    shown(point, "P");
    EXPECT_EQ(left_after(remove), "zfree");
    EXPECT_EQ(left_after([&] { SO_delete_parms(point); }), "zfree");
    EXPECT_EQ(left_after([&] { EXPECT_EQ(SO_redefine(point, smart(Counted{a})), 0); }), "zfree");
    EXPECT_EQ(left_after([&] { EXPECT_EQ(SO_redefine(point, smart(Counted{base})), 0); }), "xyzfree");
}

TEST_F(SmartObject, IsSavedWithWhatItNeedsAndNothingElse) {
    const std::size_t needed = count_members();
    smart(Counted{a});
    save_and_open(&part);
    EXPECT_EQ(count_members(), needed);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "share"), "0.75"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(x(RM_ask_entities_of_part(part).back()->tag()), 30);
}

TEST_F(SmartObject, FollowsAComponentInInchesAndRestsWhileThatIsClosed) {
    const tag_t pin = PART_create("pin", "", PART_english), tip = shown(fixed(Point3{1, 0, 0}, pin), "Tip");
    tag_t instance;
    ASSERT_EQ(OCC_add_instance(part, pin, {{100, 0, 0}}, "", &instance), 0);
    const tag_t placed = smart(Counted{OCC_ask_occs_of_entity_in_part(tip, part).at(0)}), raw = smart(Counted{tip});
    EXPECT_DOUBLE_EQ(x(placed), 125.4);
    EXPECT_TRUE(SO_is_an_ip_so(raw));
    move(tip, {2, 0, 0});
    EXPECT_DOUBLE_EQ(x(placed), 150.8);
    EXPECT_EQ(x(raw), 2);
    OCC_set_place(instance, {});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_DOUBLE_EQ(x(placed), 50.8);
    PART_close(pin);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(SO_is_out_of_date(placed) || SO_is_out_of_date(raw));
}

TEST_F(SmartObject, MissesWhatWasDeletedInAComponentWhileItsPartWasClosed) {
    const tag_t pin = PART_create("pin", "pin.prt", PART_metric), kit = PART_create("kit", "kit.prt", PART_metric);
    const tag_t tip = shown(fixed(Point3{1, 0, 0}, pin), "Tip"), end = shown(fixed(Point3{2, 0, 0}, pin), "End");
    tag_t first, second, in_part;
    ASSERT_EQ(OCC_add_instance(kit, pin, {}, "", &first), 0);
    ASSERT_EQ(OCC_add_instance(kit, pin, {{10, 0, 0}}, "", &second), 0);
    ASSERT_EQ(OCC_add_instance(part, kit, {}, "", &in_part), 0);
    for (const tag_t point : {tip, end})
        for (const tag_t placed : OCC_ask_occs_of_entity_in_part(point, part))
            shown(smart(Counted{placed}), std::to_string(static_cast<int>(x(placed))).c_str());
    const auto out_of_date = [&] {
        std::vector<std::string> names;
        for (const auto* object : RM_ask_displayable_objects(part))
            if (SO_is_out_of_date(object->tag())) names.push_back(object->GetUserObjectName());
        return names;
    };
    const auto open_after = [&](const std::vector<tag_t>& deleted) {
        const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), "tower", CFI_part);
        ASSERT_EQ(PART_save_as(part, file), 0);
        PART_close(part);
        std::ranges::for_each(deleted, UPDATE_log_entity_to_delete);
        ASSERT_EQ(UPDATE_do_update(), 0);
        ASSERT_EQ(PART_load(file, &part, nullptr), 0);
        CFI_delete_file(file);
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    open_after({});
    EXPECT_THAT(out_of_date(), ElementsAre());
    open_after({tip});
    EXPECT_THAT(out_of_date(), ElementsAre("1", "11"));
    PART_close(pin);  // what is left in it is waited for
    open_after({second});
    EXPECT_THAT(out_of_date(), ElementsAre("1", "11", "12"));
}

TEST_F(SmartObject, AScalarHasItsExpressionsValueInThePartsUnit) {
    part = PART_create("inches", "", PART_english);
    const auto value_of = [&](const char* name, const char* formula, const char* unit) {
        const auto* expression = EXP_create(part, name, formula, EXP_generic::Number, Part::Unit::GetType(unit));
        return SCALAR_ask_double(smart(SCALAR_exp_parms{expression->tag()}));
    };
    EXPECT_DOUBLE_EQ(value_of("length", "50.8", "mm"), 2);
    EXPECT_NEAR(value_of("angle", "3.14159265358979", "rad"), 180, 1e-9);
}

}  // namespace
