/*
 * Builds a small assembly in memory and checks how its tree of occurrences is listed, named,
 * suppressed, placed and undone. An instance is one use of a part within its direct parent; an
 * occurrence is a place in the whole tree, found by going down from the root instance by instance.
 * Most tests share the cart of the Assembly fixture and look at its last wheel, which passes
 * through a turn, a shift and a change of units. The last test works with files and checks that
 * opening can be refused or cancelled without leaving parts open.
 */
#include "corebase/abort.h"
#include "occtree/size.h"
#include "tests/parts/folder.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// A cart in millimetres with two axles, the second turned a quarter about Z; an axle has two wheels in inches.
class Assembly : public testing::Test {
protected:
    Assembly() { CONTEXT_set_root_part(cart); }

    // Returns a value, so it can't use ASSERT. If adding fails, the caller goes on with whatever
    // tag it got.
    static tag_t add(tag_t parent, tag_t child, const Math::Transform& place) {
        tag_t instance = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(parent, child, place, "", &instance), 0);
        return instance;
    }
    std::vector<std::string> tree(int traversal = OCC_unsuppressed) const {
        std::vector<std::string> names;
        const auto note = [&](tag_t component) {
            names.push_back(OCC_ask_full_name(component));
            return true;
        };
        OCC_apply_to_part_occ_tree(OCC_ask_root_of_occ_part(cart), note, traversal);
        return names;
    }
    // Goes down by the rear axle and then its right wheel, which is "AXLE 2/WHEEL 2". It is looked
    // up anew on each call.
    tag_t last_wheel() const {
        return OCC_find_occurrence(OCC_find_occurrence(OCC_ask_root_of_occ_part(cart), rear), right);
    }

    // The order of these members matters: parts come first, then the wheels in the axle, then the
    // axles in the cart, as each initialiser uses the ones above it.
    const tag_t cart = PART_create("cart", "/parts/cart.prt", PART_metric),
                axle = PART_create("axle", "/parts/axle.prt", PART_metric),
                wheel = PART_create("wheel", "/parts/wheel.prt", PART_english);
    const tag_t left = add(axle, wheel, {}), right = add(axle, wheel, {{100, 0, 0}});
    const tag_t front = add(cart, axle, {}), rear = add(cart, axle, {{0, 0, 7}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}});
    const tag_t size = EXP_create(wheel, "size", "4")->tag();
};

// Registers itself for as long as it lives and must be removed before it goes, since the context
// keeps a pointer to it.
struct Listener : Part::Context::IContextEventListener {
    Listener() { AddContextEventListener(this, 1); }
    ~Listener() override { RemoveContextEventListener(this); }
    const char* GetContextEventListenerName() override { return "test"; }
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        // Notes the work part after a change, when the context already has the new one.
        if (event->IsPostNotificationEvent()) work_parts.push_back(CONTEXT_ask_work_part());
    }
    std::vector<tag_t> work_parts;
};

}  // namespace

TEST_F(Assembly, ShowsEachUseOfAPartAndLeavesOutWhatIsSuppressed) {
    // One cart, two axles and two wheels in each make seven names, parents before their children.
    const auto all =
        ElementsAre("cart", "AXLE", "AXLE/WHEEL", "AXLE/WHEEL 2", "AXLE 2", "AXLE 2/WHEEL", "AXLE 2/WHEEL 2");
    EXPECT_THAT(tree(), all);
    EXPECT_EQ(OCC_ask_occs_of_part_in_assy(wheel, cart).size(), 4u);
    // Components come before what uses them. A part without components has no tree at all, hence
    // NULL_TAG for the wheel below.
    EXPECT_THAT(OCC_ask_parts_in_assembly(cart), ElementsAre(wheel, axle, cart));
    EXPECT_EQ(OCC_ask_root_of_occ_part(wheel), NULL_TAG);
    EXPECT_EQ(OCC_add_instance(wheel, cart, {}), OCC_would_contain_itself);

    OCC_suppress_component(rear);
    // Both wheels of the suppressed axle disappear with it, though they aren't suppressed
    // themselves.
    EXPECT_THAT(tree(), ElementsAre("cart", "AXLE", "AXLE/WHEEL", "AXLE/WHEEL 2"));
    EXPECT_THAT(tree(OCC_with_suppressed), all);
    EXPECT_TRUE(OCC_is_part_occ_or_parent_suppressed(last_wheel()));
}

TEST_F(Assembly, AComponentThatIsUndoneAndAddedAgainHasTheSameName) {
    const auto add_one = [this] { return OM_ask_user_name(add(cart, axle, {})); };
    EXPECT_EQ(add_one(), "AXLE 3");
    for (int turn = 0; turn < 2; ++turn) {
        // Undoes the turn's two additions when it goes out of scope, so the second turn must
        // arrive at the same numbers. "AXLE 3" was added outside and stays.
        const UNDO_change undone("Add");
        EXPECT_THAT((std::vector{add_one(), add_one()}), ElementsAre("AXLE 4", "AXLE 5"));
    }
}

TEST_F(Assembly, TheWorkComponentsSpaceIsPlacedAndScaled) {
    CONTEXT_set_work_occ(last_wheel());
    EXPECT_EQ(CONTEXT_ask_work_part(), wheel);
    Math::Point3 point;
    CONTEXT_adjust_point(CONTEXT_work_space, {1, 0, 0}, CONTEXT_displayed_space, point);
    // One inch is 25.4 mm, and the wheel stands at 100 on the axle's X, which gives 125.4. The
    // quarter turn carries X to Y, and the rear axle lies at Z 7.
    EXPECT_EQ(point, (Math::Point3{0, 125.4, 7}));
    // The same variable is source and result, which the function must bear.
    CONTEXT_adjust_point(CONTEXT_displayed_space, point, CONTEXT_work_space, point);
    EXPECT_LT(VEC3_mag(point - Math::Point3{1, 0, 0}), 1e-12);
    Math::Vector3 direction;
    CONTEXT_adjust_direction(CONTEXT_work_space, {1, 0, 0}, CONTEXT_displayed_space, direction);
    // A direction is turned, but neither shifted nor scaled, so it keeps its length of 1.
    EXPECT_EQ(direction, (Math::Vector3{0, 1, 0}));
}

TEST_F(Assembly, AnOccurrenceInASubassemblyIsFoundInTheWhole) {
    // The wheel's size as seen from the axle's own tree. Below, the same thing is found from the
    // cart in two ways, which must give one tag.
    const tag_t in_axle = OCC_find_occurrence(OCC_find_occurrence(OCC_ask_root_of_occ_part(axle), right), size);
    const tag_t rear_axle = OCC_ask_parent_of_part_occ(last_wheel()), in_cart = OCC_find_occurrence(rear_axle, in_axle);
    EXPECT_EQ(in_cart, OCC_find_occurrence(last_wheel(), size));
    EXPECT_EQ(OCC_ask_full_name(in_cart), "AXLE 2/WHEEL 2: size");
    EXPECT_EQ(OCC_remap_occurrence(rear_axle, OCC_ask_root_of_occ_part(axle), in_cart), in_axle);
    // The size belongs to the wheel, not to the axle, so it isn't found directly below an axle.
    EXPECT_EQ(OCC_find_occurrence(rear_axle, size), NULL_TAG);
}

TEST_F(Assembly, AskingModifiesNothingAndOutlivesUndo) {
    // Pending updates are done and the part is marked as saved first, so that a change seen later
    // can come only from asking.
    ASSERT_EQ(UPDATE_do_update(), 0);
    TAG_ask<PART_part>(cart)->SetSaved(true);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Look");
    const tag_t picked = OCC_find_occurrence(last_wheel(), size);
    EXPECT_FALSE(PART_ask_modified(cart));
    EXPECT_TRUE(UPDATE_is_list_empty());

    const tag_t spare = OCC_find_occurrence(OCC_ask_root_of_occ_part(cart), add(cart, wheel, {}));
    const tag_t fresh = OCC_find_occurrence(last_wheel(), EXP_create(wheel, "fresh", "1")->tag());
    // Takes the right wheel out of the axle and with it the occurrence picked before.
    OM_delete_object(TAG_ask_pointer_of_tag(right));
    EXPECT_FALSE(OCC_is_occurrence(picked));
    EXPECT_TRUE(PART_ask_modified(cart));

    UNDO_QD_undo_to_mark(mark);
    // The tag from before the deletion must be good again, while those first asked for after the
    // mark must go with what they stood for.
    EXPECT_EQ(OCC_ask_prototype_of_occ(picked), size);
    EXPECT_FALSE(OCC_is_occurrence(spare));
    EXPECT_FALSE(OCC_is_occurrence(fresh));
    EXPECT_FALSE(PART_ask_modified(cart));
}

TEST_F(Assembly, TheContextStaysSoundWhateverGoesAndUndoTellsOfIt) {
    const tag_t component = last_wheel();
    CONTEXT_set_work_occ(component);
    // Undo at the end of each turn restores the cart, so every loss starts from the same state.
    const std::function<void()> losses[] = {[&] { PART_close(wheel); }, [&] { PART_close(axle); },
                                            [&] { OCC_suppress_component(rear); },
                                            [&] { OM_delete_object(TAG_ask_pointer_of_tag(rear)); }};
    for (const auto& lose : losses) {
        Listener listener;
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Lose");
        lose();
        EXPECT_EQ(CONTEXT_ask_work_occ(), NULL_TAG);
        UNDO_QD_undo_to_mark(mark);
        // The loss makes the cart the work part, and undo makes it the wheel again. Both have to
        // be announced.
        EXPECT_THAT(listener.work_parts, ElementsAre(cart, wheel));
        EXPECT_EQ(CONTEXT_ask_work_occ(), component);
    }

    UNDO_QD_set_mark(UNDO_visible, "New");
    CONTEXT_set_root_part(PART_create("new", "", PART_metric));
    UNDO_undo_latest();
    EXPECT_EQ(CONTEXT_ask_root_part(), cart);
}

TEST_F(Assembly, AWorkPartGetsItsFirstComponentThatIsNotSuppressed) {
    OCC_suppress_component(left);
    CONTEXT_set_work_part(wheel);
    EXPECT_EQ(OCC_ask_full_name(CONTEXT_ask_work_occ()), "AXLE/WHEEL 2");
    // The suppressed wheels are listed too, but behind the others.
    const std::vector<tag_t> wheels = OCC_ask_occs_of_part_in_assy(wheel, cart);  // from which users choose the first
    EXPECT_EQ(OCC_ask_full_name(wheels.front()), "AXLE/WHEEL 2");
    EXPECT_TRUE(OCC_is_part_occ_or_parent_suppressed(wheels.back()));
}

TEST_F(PartFolder, AnAssemblyBeyondAnyMemoryIsNotOpened) {
    tag_t below = create("level0");
    for (int level = 1; level <= 26; ++level) {
        const tag_t part = create("level" + std::to_string(level));
        // Every level holds the one below twice, so level26 has 2^26, over 67 million, uses of
        // level0 from just 27 small files.
        add(part, below), add(part, below);
        below = part;
    }
    save_all(), close_all();
    EXPECT_EQ(BASE_open_part(file("level26.prt"), nullptr, &status), OCC_too_many_components);
    EXPECT_THAT(PART_ask_parts(), testing::IsEmpty());
    // The request is made before opening starts and stays until it is cleared, without which the
    // last open would be cancelled as well.
    ABORT_request();
    EXPECT_EQ(BASE_open_part(file("level9.prt"), nullptr, &status), PART_open_cancelled);
    EXPECT_THAT(PART_ask_parts(), testing::IsEmpty());
    ABORT_clear_abort();
    EXPECT_TRUE(open("level9.prt"));
}
