// What defines objects comes along with their copies, or the user is told that it doesn't.
#include "clipkit/clipboard.h"
#include "featureops/datum.h"
#include "groupwork/copied.h"
#include "groupwork/copy.h"
#include "groupwork/transfer.h"
#include "modelaid/density.h"
#include "modelstore/collector.h"
#include "modelstore/duc.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_table.h"
#include "modelstore/udobj.h"
#include "modelstore/unit_table.h"
#include "proofline/check.h"
#include "scriptrec/measure.h"
#include "spacework/point_methods.h"
#include "spacework/scalar.h"
#include "spacework/scalar_methods.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"

using namespace QDS;
using Expression::ExpressionParameterTable;
using testing::ElementsAre, testing::IsEmpty, testing::SizeIs, testing::UnorderedElementsAre;

namespace {

// Copies between the parts of TwoParts. The source's block measures 40 by 20 by 10, so its volume
// is 8000, or 800 for each millimetre of height.
class Copies : public TwoParts {
protected:
    static int copy(const std::vector<tag_t>& objects, tag_t to, const Math::Transform& place = {}) {
        return ASSY_copy_objects(objects, to, {.place = place});
    }
    // std::get throws where the expression holds an error, so a lost reference can't pass for a
    // number.
    static double value(tag_t part, const std::string& name) {
        return std::get<Formula::Number>(EXP_ask_value_of_exp_str(part, name)).value;
    }
    struct Body {
        double volume, z;  // of its middle
    };
    // Bodies come in the order of the part's entities, which lets a test compare those of two
    // parts by index.
    static std::vector<Body> bodies(tag_t part) {
        std::vector<Body> bodies;
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (ES_solid_is_a_solid_body(entity->tag()))
                bodies.push_back({mass(entity->GetShape())->amount, mass(entity->GetShape())->axes.origin.z});
        return bodies;
    }

    // Each message replaces the one before and the lists aren't cleared otherwise, so a test that
    // expects silence later has to empty them first. They stand before the connections, which are
    // therefore destroyed before the lists that their functions write to.
    std::vector<std::string> fixed, left;  // as the user was told last
    const Connection listener = ASSY_when_fixed().connect([this](const auto& names) { fixed = names; });
    const Connection left_listener = ASSY_when_left_behind().connect([this](const auto& names) { left = names; });
};

// A measured thickness, what is left of 100 mm, a limit to that, and a point that stands there.
class MeasuredBlock : public Copies {
protected:
    // The chain runs from the two faces to the thickness of 10, from there to rest = 100 - 10 =
    // 90, and on to the check and the point at X 90. The check needs at least 75, so a height of
    // 30 with a rest of 70 breaks it.
    MeasuredBlock() {
        using namespace OrvaneOpen;
        tag_t object = NULL_TAG, measure = NULL_TAG;
        EXPECT_EQ(MeasureManager.Distance.Create(source, NULL_TAG, 0, false, find("Block top")->tag(),
                                                 find("Block bottom")->tag(), &object),
                  0);
        EXPECT_EQ(MeasureDistance.CreateFeature(object, &measure), 0);
        EXPECT_EQ(GenericMeasure.Dispose(object), 0);
        // The measure's expression gets its name when it is created, so the formula has to ask for
        // it.
        thickness = SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
        rest = EXP_create(source, "rest", "100 - " + thickness, EXP_generic::Number, Part::Unit::GetType("mm"));
        MQC_create_check(rest, {.name = "Room", .least = 75});
        tag_t scalar = NULL_TAG, zero = NULL_TAG, point = NULL_TAG;
        EXPECT_EQ(SO_create(source, SCALAR_exp_parms{rest->tag()}, SO_after_modeling, &scalar), 0);
        EXPECT_EQ(SO_create_fixed(source, 0.0, &zero), 0);
        EXPECT_EQ(SO_create(source, POINT_three_scalars_parms{{scalar, zero, zero}}, SO_after_modeling, &point), 0);
        // Internal points are left out where the first test looks for stray ones, so this one must
        // not be internal.
        SO_set_internal(point, false);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    std::string thickness;
    EXP_generic* rest;
};

TEST_F(MeasuredBlock, IsCopiedWithAllThatFollowsIt) {
    const Math::Transform place{{5, 0, 7}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(source), target, place), 0);
    EXPECT_THAT(fixed, IsEmpty());
    auto* own = dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(target).at(0));
    // Changes the copy's block alone. Its own measure must notice and the source's must not: 100 -
    // 30 = 70 here, still 90 there.
    ASSERT_EQ(set(own, height, "30"), 0);

    EXPECT_NEAR(value(target, "rest"), 70, 1e-6);
    EXPECT_NEAR(value(source, "rest"), 90, 1e-6);
    ASSERT_THAT(MQC_ask_checks_of_part(target), SizeIs(1));
    EXPECT_EQ(MQC_ask_checks_of_part(target)[0]->GetResult(), JA_VALIDATION_failed);
    std::vector<double> strays;
    for (const RM_entity* entity : RM_ask_entities_of_part(target))
        if (entity->GetType() == RM_point && !entity->IsInternal()) {
            const Zelt::Vec3 at = Zelt::form(entity->GetShape())->at.origin;
            // In the block's own space the point is at (70, 0, 0). The quarter turn takes it to
            // (0, 70, 0) and the shift to (5, 70, 7), so its distance from there must be 0.
            strays.push_back(std::hypot(at.x - 5, at.y - 70, at.z - 7));
        }
    EXPECT_THAT(strays, ElementsAre(testing::DoubleNear(0, 1e-6)));
}

TEST_F(MeasuredBlock, LeavesANumberWhereOnlyThatIsCopiedAndItIsNamed) {
    ASSERT_EQ(copy({rest->tag()}, target), 0);
    // The faces that the thickness measures don't come along, so it becomes the number 10 in the
    // target and the user is told its name. The source's later height of 30 therefore leaves the
    // copy at 90.
    EXPECT_THAT(fixed, ElementsAre(thickness));
    ASSERT_EQ(set(block, height, "30"), 0);
    EXPECT_NEAR(value(target, "rest"), 90, 1e-6);
}

// What stays behind when the body is cut hangs on it again once it is back: a measure, and a point on a face.
TEST_F(MeasuredBlock, IsMeasuredAgainWhenItIsCutAndPasted) {
    tag_t half = NULL_TAG, centre = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(source, 0.5, &half), 0);
    // The point lies on the middle of the top face and depends on the face itself, while the
    // measure depends on two faces.
    ASSERT_EQ(
        SO_create(source, POINT_on_surface_parms{find("Block top")->tag(), half, half}, SO_after_modeling, &centre), 0);
    SO_set_internal(centre, false);
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    EXPECT_TRUE(SO_is_out_of_date(centre));
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    EXPECT_FALSE(SO_is_out_of_date(centre));
    // The pasted block is the last feature of the part. Changing its height shows that the old
    // measure now looks at its faces.
    auto* back = dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(source).back());
    ASSERT_EQ(set(back, height, "30"), 0);
    EXPECT_NEAR(value(source, "rest"), 70, 1e-6);

    ASSERT_EQ(CLIP_paste(source, nullptr), 0);  // another one: the measure stays with the first
    ASSERT_EQ(set(dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(source).back()), height, "40"), 0);
    // Had the measure moved to the second block, its height of 40 would give 60.
    EXPECT_NEAR(value(source, "rest"), 70, 1e-6);
}

// A formula of the source counts on the block's height. Others also have a p2.
TEST_F(Copies, TakeALostNameOnlyWhereTheyWereCut) {
    const auto add_size = [](tag_t part, const std::string& name, const std::string& formula) {
        return EXP_create(part, name, formula, EXP_generic::Number, Part::Unit::GetType("mm"));
    };
    const auto is_lost = [](const EXP_generic* size) {
        return std::holds_alternative<Formula::Error>(size->GetValue());
    };
    const EXP_generic* half = add_size(source, "half", "p2 / 2");
    // Has the very name that "half" has lost, but nothing to do with the block. No copy may take
    // it for the lost one.
    const EXP_generic* stranger = add_size(target, "p2", "30");
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    ASSERT_TRUE(is_lost(half));
    ASSERT_EQ(copy({half->tag()}, target), 0);  // where another one has the name
    EXPECT_EQ(EXP_generic_ask_exp_of_var(target, "half")->GetFormula(), "p2_1 / 2");
    // In the source the name p2 is still being waited for, so the newcomer gets another and "half"
    // stays lost.
    ASSERT_EQ(copy({stranger->tag()}, source), 0);
    EXPECT_TRUE(is_lost(half));
    EXPECT_EQ(value(source, "p2_2"), 30);  // the copy of "half" waits for a p2_1
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    // The block's own p2 is back with 10, and half of that is 5.
    EXPECT_EQ(value(source, "half"), 5);
}

// The cut leaves a size that stands between two of the block's, and a table that sets one. Another part follows it,
// and the assembly sets a third.
TEST_F(Copies, GoOnByAllSizesWhereTheyWereCut) {
    EXP_generic* half = EXP_create(source, "half", "p2 / 2", EXP_generic::Number, Part::Unit::GetType("mm"));
    ExpressionParameterTable* table = nullptr;
    // The table takes down both expressions as they are now, with p2 at 10, which the last step
    // returns to.
    ASSERT_EQ(ExpressionParameterTable::Create("low", {half, EXP_generic_ask_exp_of_var(source, "p2")}, &table), 0);
    ASSERT_TRUE(EXP_create(target, "high", "\"source\"::p2"));
    auto* wide = static_cast<EXP_generic*>(block->GetExpressions()[width]);
    // Copied, because the expression belongs to the block that is cut below.
    const std::string name = wide->GetVarName();
    EXP_generic* set_from_above = nullptr;
    ASSERT_EQ(EXP_create_override(assembly, wide, &set_from_above), 0);
    // 4 * 5 is 20, the depth that the block has anyway. What matters is that the block now depends
    // on a size that depends on the block.
    ASSERT_EQ(set(block, depth, "4 * half"), 0);
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    ASSERT_EQ(set(dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(source).back()), height, "30"), 0);
    ASSERT_THAT(bodies(source), SizeIs(1));
    // A height of 30 makes "half" 15 and the depth 60, provided that both ties were restored.
    EXPECT_NEAR(bodies(source)[0].volume, 40 * (4 * 30 / 2) * 30, 1e-3);
    EXPECT_EQ(value(target, "high"), 30);

    ASSERT_TRUE(EXP_edit(set_from_above, "25"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The assembly's override has to reach the pasted width under its old name.
    EXPECT_EQ(value(source, name), 25);

    EXPECT_THAT(ExpressionParameterTable::Of(source), ElementsAre(table));
    ASSERT_EQ(table->Activate(), 0);
    // Activating the table sets the pasted block's height back from 30 to 10.
    EXPECT_EQ(value(source, "p2"), 10);
}

TEST_F(Copies, AreWaitedForThoughAnotherTakesTheName) {
    ASSERT_EQ(EXP_rename_exp(EXP_generic_ask_exp_of_var(source, "p2"), "tall"), 0);
    ASSERT_TRUE(EXP_create(target, "high", "\"source\"::tall"));
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    // The lost name is taken while the block is away. The target's expression must neither turn to
    // this 7 nor give up on the block.
    ASSERT_TRUE(EXP_create(source, "tall", "7", EXP_generic::Number, Part::Unit::GetType("mm")));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(value(target, "high"), 10);
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    ASSERT_EQ(set(dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(source).back()), height, "30"), 0);
    // The pasted size can't be called "tall" any more, yet the target follows it and not the
    // expression that has the name.
    EXPECT_EQ(value(target, "high"), 30);
}

TEST_F(Copies, GoOnWhereTheyWereCutHoweverOftenTheyAreDeletedThere) {
    ASSERT_TRUE(EXP_create(target, "high", "\"source\"::p2"));
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    // The second turn pastes after the first pasted block was deleted, so what waits must be ready
    // to be tied again more than once.
    for (const char* size : {"30", "35"}) {
        ASSERT_EQ(CLIP_paste(source, nullptr), 0);
        auto* back = dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(source).back());
        ASSERT_EQ(set(back, height, size), 0);
        EXPECT_EQ(value(target, "high"), std::stod(size));
        // The deletion takes effect in the update that follows, after which the target has lost
        // its size again.
        UPDATE_log_entity_to_delete(back->tag());
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
}

TEST_F(Copies, AreSetByTheTableThatBecameActiveWhereTheyWereCut) {
    ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(ExpressionParameterTable::Create("low", {EXP_generic_ask_exp_of_var(source, "p2")}, &table), 0);
    ASSERT_EQ(set(block, height, "30"), 0);
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    // The table is activated while the size that it sets isn't there. The block was cut with a
    // height of 30, so the 10 at the end can only come from the table.
    ASSERT_EQ(table->Activate(), 0);
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    EXPECT_TRUE(table->IsActive());
    EXPECT_EQ(value(source, "p2"), 10);
}

TEST_F(Copies, NameTheSizesThatAnAssemblySetsForTheOriginalsOnly) {
    EXP_generic *own = EXP_generic_ask_exp_of_var(source, "p2"), *overrider = nullptr;
    ASSERT_EQ(EXP_create_override(assembly, own, &overrider), 0);
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(source), target), 0);
    // The override sets the original and not its copy, so the user is told which size is now free
    // in the target.
    EXPECT_THAT(fixed, ElementsAre("p2"));
    ASSERT_TRUE(EXP_edit(overrider, "15"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(value(source, "p2"), 15);
    // Editing the override moves the original to 15 and leaves the copy at the value that it was
    // copied with.
    EXPECT_EQ(value(target, "p2"), 10);
    const tag_t stage = create("stage");  // where a second override would have nothing to set
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(assembly), stage), 0);
    EXPECT_THAT(OCC_ask_instances_of_part(stage), SizeIs(2));
    EXPECT_THAT(EXP_ask_sorted_exps(stage), IsEmpty());
}

TEST_F(Copies, OfAnAssemblyLeaveTheSizesOfItsComponents) {
    EXP_generic *own = EXP_generic_ask_exp_of_var(source, "p2"), *overrider = nullptr;
    ASSERT_EQ(EXP_create_override(assembly, own, &overrider), 0);
    for (const tag_t part : {source, target, assembly}) ASSERT_EQ(PART_save(part), 0);
    // With the assembly closed its override no longer holds the size, so that can be edited to 12.
    PART_close(assembly);
    ASSERT_TRUE(EXP_edit(own, "12"));
    const tag_t stage = create("stage");
    CONTEXT_set_root_part(stage);
    ASSERT_EQ(base_import_part(file("assembly")), 0);
    EXPECT_THAT(OCC_ask_instances_of_part(stage), SizeIs(2));
    // Importing the assembly's components must not bring its override of 10 into force.
    EXPECT_EQ(value(source, "p2"), 12);
    EXPECT_FALSE(EXP_jq_ask_lhs_interpart_exp(own));
    open("assembly");  // for its own sake it sets them again
    // Opened for itself, the assembly applies the override that was saved with it.
    EXPECT_EQ(value(source, "p2"), 10);
}

// One is called as the other would be in the target, where there is a p2 already. Tables don't take that either.
TEST_F(Copies, KeepLostNamesApart) {
    const auto add_size = [](tag_t part, const std::string& name, const std::string& formula) {
        return EXP_create(part, name, formula, EXP_generic::Number, Part::Unit::GetType("mm"));
    };
    // Now one of the block's sizes has the name that p2 would be given in the target. If both
    // became p2_1, the sum would count one size twice.
    ASSERT_TRUE(EXP_rename(EXP_generic_ask_exp_of_var(source, "p1"), "p2_1"));
    EXP_generic* both = add_size(source, "both", "p2 + p2_1");
    ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(ExpressionParameterTable::Create("Sizes", {both}, &table), 0);
    add_size(target, "p2", "30");
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    ASSERT_EQ(copy({both->tag()}, target), 0);
    // The size called p2_1 keeps its name, so p2 has to move on to p2_2.
    EXPECT_EQ(EXP_generic_ask_exp_of_var(target, "both")->GetFormula(), "p2_2 + p2_1");
    const auto tables = ExpressionParameterTable::Of(target);
    ASSERT_THAT(tables, SizeIs(1));
    // The table's row holds a formula of its own and needs the same renaming, or activating it
    // would bring back the wrong names.
    EXPECT_EQ(tables[0]->GetRows().at(0).formula, "p2_2 + p2_1");
}

// Of which the present formulas need none.
TEST_F(Copies, KnowTheUnitsOfTheirTables) {
    // One gon is 0.9 degrees, so the table's 50 gon must come out as 45 in the target.
    ASSERT_EQ(Part::Unit::CreateType(source, MEASURE_ANGLE, {"Gon", "gon", "Gon", 0.9, 0, true, true}), 0);
    EXP_generic* lean = EXP_create(source, "lean", "50[gon]", EXP_generic::Number, Part::Unit::GetType("degrees"));
    ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(ExpressionParameterTable::Create("steep", {lean}, &table), 0);
    // The present formula no longer mentions the gon. Whoever copies it has to look at the table's
    // rows to see that the unit is needed.
    ASSERT_TRUE(EXP_edit(lean, "30"));
    ASSERT_EQ(copy({lean->tag()}, target), 0);
    EXPECT_EQ(ExpressionParameterTable::Of(target).at(0)->Activate(), 0);
    EXPECT_EQ(value(target, "lean"), 45);
}

// Two sets had the face. Of one the user has chosen something else, while it was away.
TEST_F(MeasuredBlock, ComesBackOnlyToSetsThatStillLackIt) {
    const tag_t top = find("Block top")->tag();
    // Both sets lose the top face with the cut, but `left` keeps a gap where it was.
    const tag_t left = SC_create_collector(source, {top, rest->tag()}), changed = SC_create_collector(source, {top});
    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    // The user's own choice ends the wait for the face, so pasting must leave this set alone.
    SC_set_members(changed, {rest->tag()});
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    // The name now finds the face of the pasted block, which has taken the place of the old one.
    EXPECT_THAT(SC_ask_members(left), UnorderedElementsAre(rest->tag(), find("Block top")->tag()));
    EXPECT_THAT(SC_ask_members(changed), ElementsAre(rest->tag()));
}

// Pictures lay the lines of what was made later over the rest.
TEST_F(Copies, LieOverEachOtherAsTheirOriginalsDo) {
    // Adds a bare point without a feature. Those made between the features show whether a copy
    // keeps the order of making or puts features and loose geometry in two groups.
    const auto add_point = [&](double x) { RM_create_entity(source, *Zelt::point({x, 0, 0})); };
    MODL_feature* sketch = make("Sketch", {}, {{"depth", 20}, {"width", 40}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    add_point(0);
    make("Extrude", {sketch}, {{"height", 5}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::string reason;
    ASSERT_TRUE(DATUM_offset_plane::Create(find("Extrude top"), "5", &reason)) << reason;
    add_point(50);
    ASSERT_EQ(UPDATE_do_update(), 0);

    const auto ask_types = [](tag_t part) {
        std::vector<int> types;
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (!entity->GetWhole()) types.push_back(entity->GetType());
        return types;
    };
    // The block, the sketch's four lines, the first point, the extrusion, the datum plane and the
    // second point.
    const auto as_made =
        ElementsAre(RM_solid, RM_line, RM_line, RM_line, RM_line, RM_point, RM_solid, RM_datum_plane, RM_point);
    EXPECT_THAT(ask_types(source), as_made);
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(source), target), 0);
    EXPECT_THAT(ask_types(target), as_made);
}

// The clipboard copies it once more.
TEST_F(Copies, BringBackWhatIsSuppressedAsItWas) {
    constexpr double aluminium = 2.7e-6;
    constexpr int red = 181;
    // Density and colour are given while the body and its face exist. Once the block is suppressed
    // there is no geometry to read them from, so they must travel with the feature.
    MEASURE_set_own_density(find("Block body")->tag(), aluminium);
    find("Block top")->SetColor(red);
    block->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(source), target), 0);
    ASSERT_EQ(CLIP_export({.part = source, .objects = {block->tag()}}), 0);
    ASSERT_EQ(CLIP_paste(target, nullptr), 0);

    // Brings back both copies, the direct one and the pasted one. Each must then show its density
    // and one red face.
    for (FEATURE_RECORD* copy : FREC_ask_features_of_part(target)) copy->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<std::optional<double>> densities;
    int red_faces = 0;
    for (const RM_entity* entity : RM_ask_entities_of_part(target)) {
        if (entity->GetSubtype() == RM_face) red_faces += entity->GetColor() == red;
        if (ES_solid_is_a_solid_body(entity->tag())) densities.push_back(MEASURE_ask_own_density(entity->tag()));
    }
    EXPECT_THAT(densities, ElementsAre(aluminium, aluminium));
    EXPECT_EQ(red_faces, 2);
}

// By its geometry, also mirrored, and by its size.
TEST_F(Copies, FollowAnotherPartAltogetherOrNotAtAll) {
    // One link takes the body as it stands and the other mirrors it at a plane, so a copy has to
    // keep both kinds.
    link("Block body");
    link({.sources = {picked("Block body")}, .fixed_mirror = Zelt::Frame{{0, 0, -9}}});
    ExpressionParameterTable* table = nullptr;
    // The table holds the formula that refers to the source. Its row has to follow or be fixed
    // just like the expression, which is why the table is activated before the value is read.
    ASSERT_EQ(ExpressionParameterTable::Create("kept", {EXP_create(target, "high", "\"source\"::p2")}, &table), 0);
    const tag_t beside = create("beside"), elsewhere = create("elsewhere");
    // The places differ by 10 in Z, and only the copy in the first part goes on following the
    // source.
    add(beside, {{0, 0, 50}});
    add(elsewhere, {{0, 0, 60}});
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(target), beside), 0);
    EXPECT_THAT(fixed, IsEmpty());
    ASSERT_EQ(copy(ASSY_ask_contents_of_part(target), elsewhere), 0);
    EXPECT_THAT(fixed, SizeIs(4));

    ASSERT_EQ(set(block, height, "30"), 0);
    // Followers grow to 30 * 800 = 24000, while the fixed copy stays at 10 * 800 with its size at
    // 10. A mixture of the two would fail here.
    for (const auto& [part, expected] : {std::pair(target, 30), {beside, 30}, {elsewhere, 10}}) {
        SCOPED_TRACE(PART_name_for_display(part));
        EXPECT_EQ(ExpressionParameterTable::Of(part).at(0)->Activate(), 0);
        EXPECT_EQ(value(part, "high"), expected);
        ASSERT_THAT(bodies(part), SizeIs(2));
        for (const Body& body : bodies(part)) EXPECT_NEAR(body.volume, expected * 800, 1e-3);
    }
    // Volumes alone wouldn't show a link that follows in the wrong place, so the heights of the
    // bodies are compared too.
    for (std::size_t i = 0; i < 2; ++i) EXPECT_NEAR(bodies(beside)[i].z, bodies(target)[i].z, 1e-6);
}

// Frozen by itself or with its part, or delayed in the session: the copy waits, too, until it is let go.
TEST_F(Copies, OfALinkThatWaitsKeepTheGeometryThatItHas) {
    EXTRACT_link* original = link("Block body");
    // Each function starts the waiting with true and ends it with false.
    const std::function<void(bool)> ways[] = {[&](bool on) { original->SetFrozen(on); }, DUC_set_interpart_delay,
                                              [&](bool on) { (on ? DUC_freeze_part : DUC_unfreeze_part)(target); }};
    for (const auto& wait : ways) {
        const std::string name = "beside" + std::to_string(&wait - ways);
        SCOPED_TRACE(name);
        const tag_t beside = create(name);
        add(beside, {{0, 0, 50}});
        wait(true);
        ASSERT_EQ(set(block, height, "30"), 0);
        ASSERT_EQ(copy(ASSY_ask_contents_of_part(target), beside), 0);
        ASSERT_THAT(bodies(beside), SizeIs(1));
        // The source is already 30 high, but the waiting link still has the old body, and that is
        // what its copy must show.
        EXPECT_NEAR(bodies(beside)[0].volume, 10 * 800, 1e-3);

        EXTRACT_link* made = IP_ask_links_of_part(beside).at(0);
        EXPECT_TRUE(made->IsOutOfDate());
        wait(false);
        // Letting the original go doesn't reach a copy that is frozen by itself, so that is
        // released separately.
        made->SetFrozen(false);
        ASSERT_EQ(UPDATE_do_update_no_message(), 0);
        EXPECT_NEAR(bodies(beside)[0].volume, 30 * 800, 1e-3);
        // Back to the height that the next way expects at its start.
        ASSERT_EQ(set(block, height, "10"), 0);
    }
}

TEST_F(Copies, PastedBesideALinkThatWaitsWithTheirPartAreLetGoWithThatToo) {
    const EXTRACT_link* original = link({.sources = {picked("Block body")}, .position_independent = true});
    // The link isn't frozen itself. It waits because its part does, and so must its copy in the
    // same part.
    DUC_freeze_part(target);
    ASSERT_EQ(set(block, height, "30"), 0);
    ASSERT_EQ(CLIP_export({.part = target, .objects = {original->tag()}}), 0);
    ASSERT_EQ(CLIP_paste(target, nullptr), 0);
    // The first turn looks while the part is still frozen and then lets it go; the second must
    // find both bodies at 30. What the second turn does at its end is no longer checked.
    for (const double expected : {10, 30}) {
        ASSERT_THAT(bodies(target), SizeIs(2));
        for (const Body& body : bodies(target)) EXPECT_NEAR(body.volume, expected * 800, 1e-3);
        DUC_unfreeze_part(target);
        ASSERT_EQ(UPDATE_do_update_no_message(), 0);
    }
}

TEST_F(Copies, HaveTheSizeOfAnOriginalThatWaitsForAnotherPart) {
    ASSERT_TRUE(EXP_create(target, "high", "\"source\"::p2"));
    // From here on make() builds in the target.
    part = target;
    MODL_feature* original = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}}, "Copied");
    // The block's height comes from an expression that follows the source, so the wait is one step
    // removed from the block itself.
    ASSERT_EQ(set(original, height, "high"), 0);
    const std::function<void(bool)> ways[] = {DUC_set_interpart_delay,
                                              [&](bool on) { (on ? DUC_freeze_part : DUC_unfreeze_part)(target); }};
    for (const auto& wait : ways) {
        SCOPED_TRACE(&wait - ways);
        // Undoes the pasted block and the source's new height at the end of each turn, so the next
        // way starts with a single block of height 10 again.
        const UNDO_change undone("Copy");
        wait(true);
        ASSERT_EQ(set(block, height, "30"), 0);
        ASSERT_EQ(CLIP_export({.part = target, .objects = {original->GetBody()->tag()}}), 0);
        ASSERT_EQ(CLIP_paste(target, nullptr), 0);
        // Original and copy must agree both during the wait and after it. A copy that asked the
        // source at once would be 30 high beside an original of 10.
        for (const double expected : {10, 30}) {
            ASSERT_THAT(bodies(target), SizeIs(2));
            for (const Body& body : bodies(target)) EXPECT_NEAR(body.volume, expected * 800, 1e-3);
            wait(false);
            ASSERT_EQ(UPDATE_do_update_no_message(), 0);
        }
    }
}

TEST_F(Copies, WaitThoughTheyCallTheirSourceByItsFile) {
    EXP_generic* original = EXP_create(target, "high", "\"source\"::p2");
    ASSERT_TRUE(original);
    CFI_create_directory(folder + "/near");
    // A second part called "source", beside the one that receives the copy. The bare name could
    // mean this one, so the copy has to hold on to the file of the first.
    PART_create("source", file("near/source").c_str(), PART_metric);
    const tag_t other = PART_create("other", file("near/other").c_str(), PART_metric);
    DUC_set_interpart_delay(true);
    ASSERT_EQ(set(block, height, "30"), 0);
    ASSERT_EQ(copy({original->tag()}, other), 0);
    // The source already has 30, so this is the value from before the delay. After it the copy
    // must follow the part that the original meant.
    EXPECT_EQ(value(other, "high"), 10);
    DUC_set_interpart_delay(false);
    ASSERT_EQ(UPDATE_do_update_no_message(), 0);
    EXPECT_EQ(value(other, "high"), 30);
}

// A file is for somebody who wants the whole thing.
TEST_F(Copies, OfAFeatureAloneLackWhatWasBuiltOnItUnlessTheyGoIntoAFile) {
    constexpr int layer = 20;
    make("Hole", {block}, {{"depth", 5}, {"diameter", 4}, {"x", 5}, {"y", 5}}, "Bore");
    block->GetBody()->SetLayer(layer);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double whole = bodies(source).at(0).volume;
    // The same request serves three exports, with just its destination and `parameters` changed in
    // between.
    CLIP_export_s what{.part = source, .objects = {block->tag()}};
    ASSERT_EQ(CLIP_export(what), 0);
    // Empties the list as well, so that the check at the end shows whether writing the files left
    // anything behind.
    EXPECT_THAT(std::exchange(left, {}), ElementsAre("Bore"));
    ASSERT_EQ(CLIP_paste(target, nullptr), 0);
    // The full 40 * 20 * 10 without the hole.
    EXPECT_NEAR(bodies(target).at(0).volume, 8000, 1e-3);

    what.to_clipboard = false;
    // The first file keeps both features, block and bore. The second has a single feature that
    // stands for the finished shape, yet both have the hole and the layer.
    for (what.parameters = true; const char* name : {"sent", "sent_as_shape"}) {
        what.file = file(name);
        ASSERT_EQ(CLIP_export(what), 0);
        const tag_t sent = open(name);
        ASSERT_THAT(bodies(sent), SizeIs(1));
        EXPECT_NEAR(bodies(sent)[0].volume, whole, 1e-3);
        EXPECT_EQ(FREC_ask_features_of_part(sent).size(), what.parameters ? 2u : 1u);
        for (const RM_entity* entity : RM_ask_entities_of_part(sent)) EXPECT_EQ(entity->GetLayer(), layer);
        what.parameters = false;
    }
    EXPECT_THAT(left, IsEmpty());
}

// ---- What other applications keep ----
class PricedBlock : public Copies {
protected:
    PricedBlock() {
        price->SetUserAttribute("PRICE", 12.5);
        for (OM::Object* one : {static_cast<OM::Object*>(block), static_cast<OM::Object*>(find("Block top"))})
            price->AddLink(one);
    }
    // Finds the objects through their reference to the part, so those without any link are found
    // too.
    static std::vector<UDOBJ*> kept_in(tag_t part) { return OM_ask_referrers<UDOBJ>(TAG_ask<PART_part>(part), "part"); }
    static std::vector<std::string> subjects(const UDOBJ* kept) {
        std::vector<std::string> names;
        for (const OM::Object* one : kept->GetLinks()) names.push_back(OM_ask_user_name(one->tag()));
        return names;
    }
    UDOBJ* const price = UDOBJ::Create(source, 7);
};

TEST_F(PricedBlock, KeepsItsPriceInACopyAndAfterCutAndPaste) {
    // Hangs on the block only by way of the price, so it can be copied only once it is clear that
    // the price is.
    UDOBJ* offer = UDOBJ::Create(source, 8);  // about another one, which comes later
    offer->AddLink(price);
    ASSERT_EQ(copy({block->tag()}, target), 0);
    ASSERT_THAT(kept_in(target), SizeIs(2));
    const UDOBJ* copied = kept_in(target)[0];
    EXPECT_EQ(copied->GetClassId(), 7);
    EXPECT_EQ(copied->GetUserAttribute("PRICE"), Attr::Value(12.5));
    EXPECT_THAT(subjects(copied), ElementsAre("Block", "Block top"));
    // The links must lead to the copies in the target, not back to the source.
    EXPECT_EQ(static_cast<PART_member*>(copied->GetLinks()[0])->GetPart()->tag(), target);
    EXPECT_THAT(kept_in(target)[1]->GetLinks(), ElementsAre(copied));

    ASSERT_EQ(CLIP_export({.part = source, .objects = {find("Block body")->tag()}, .cut = true}), 0);
    // The price outlives the cut without its subjects and waits for them.
    EXPECT_THAT(price->GetLinks(), IsEmpty());
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    // The first paste ties the waiting objects to the block again instead of making a second
    // price. The next one has nothing waiting for it and brings a price and an offer of its own,
    // which makes four.
    EXPECT_THAT(kept_in(source), ElementsAre(price, offer));
    EXPECT_THAT(price->GetLinks(), SizeIs(2));
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);  // another one
    EXPECT_THAT(kept_in(source), SizeIs(4));
    EXPECT_THAT(left, IsEmpty());

    price->SetName("Price");
    save_and_close_all();
    const UDOBJ* opened = kept_in(open("source"))[0];
    EXPECT_EQ(opened->GetUserObjectName(), "Price");
    EXPECT_THAT(opened->GetLinks(), SizeIs(2));
}

TEST_F(PricedBlock, LeavesItsPriceBehindWhereThatIsAboutMore) {
    // Now the price is also about a sphere that isn't copied. With a part of its links missing it
    // would say something wrong, so it stays and the user is told.
    price->AddLink(make("Sphere", {}, {{"diameter", 4}, {"z", 50}}));
    price->SetName("Price of both");
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(copy({block->tag()}, target), 0);
    EXPECT_THAT(std::exchange(left, {}), ElementsAre("Price of both"));
    // Copying the body instead of the feature must give the same answer.
    ASSERT_EQ(copy({picked("Block body")}, assembly), 0);
    EXPECT_THAT(left, ElementsAre("Price of both"));
    EXPECT_THAT(kept_in(target), IsEmpty());
}

TEST_F(PricedBlock, KeepsItsPriceInAPartOnly) {
    // Neither no object nor a feature can hold one, so nothing is created.
    for (const tag_t nowhere : {NULL_TAG, block->tag()}) EXPECT_FALSE(UDOBJ::Create(nowhere, 7));
}

// Nothing tells which of its faces is which.
TEST_F(PricedBlock, TellsWhatABodyLosesWithItsFeatures) {
    MODL_feature* bore = make("Hole", {block}, {{"depth", 5}, {"diameter", 4}, {"x", 5}, {"y", 5}}, "Bore");
    ASSERT_EQ(UPDATE_do_update(), 0);
    price->SetName("Price");
    const auto keep = [this](const char* name, OM::Object* about) {
        UDOBJ* kept = UDOBJ::Create(source, 8);
        kept->SetName(name);
        kept->AddLink(about);
    };
    keep("Finish", find("Block side 1"));
    // About an expression of the block, which a copy without features doesn't have.
    keep("Length", block->GetExpressions().at(0));
    keep("Mass", block->GetBody());
    // About the price, so it has to stay behind when the price does.
    keep("Offer", price);
    keep("Thread", find("Bore wall"));
    // The wall of the bore is gone from the body by now, but what hangs on it must still be named.
    bore->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The scaled copy is a plain body without the block's feature, so just "Mass", which is about
    // the body as a whole, can come along.
    ASSERT_EQ(copy({block->tag()}, target, {.scale = 2}), 0);
    EXPECT_THAT(std::exchange(left, {}), UnorderedElementsAre("Price", "Finish", "Length", "Offer", "Thread"));
    EXPECT_THAT(kept_in(target), SizeIs(1));
    // Writing the body to a file loses the same five, so the user has to be told here too.
    ASSERT_EQ(PART_export_part(file("sent"), {block->GetBody()->tag()}, true), 0);
    EXPECT_THAT(left, UnorderedElementsAre("Price", "Finish", "Length", "Offer", "Thread"));
}

TEST_F(PricedBlock, LeavesBehindWhatIsAboutTheWholePart) {
    // It has no links, which makes it about the part as a whole.
    UDOBJ::Create(source, 8)->SetName("Approval");
    ASSERT_EQ(copy({block->tag()}, source), 0);
    EXPECT_THAT(left, IsEmpty()) << "it is still there";
    ASSERT_EQ(copy({block->tag()}, target), 0);
    // In another part the approval would be missing, so the user is told, while the price comes
    // along with the block.
    EXPECT_THAT(left, ElementsAre("Approval"));
    EXPECT_THAT(kept_in(target), SizeIs(1));
}

}  // namespace
