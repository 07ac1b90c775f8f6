// Geometry in assemblies and between parts.
#include "application/console/object_names.h"
#include "application/sample_part.h"
#include "featureops/modl.h"
#include "groupwork/copy.h"
#include "modelaid/px.h"
#include "modelstore/layer_states.h"
#include "scriptrec/measure.h"
#include "spacework/scalar.h"
#include "tests/parts/folder.h"

using namespace QDS;

namespace {

class Stand : public PartFolder {
protected:
    Stand() {
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        CONTEXT_set_root_part(stand = create_sample_assembly());
    }
    static tag_t find(const std::string& name) { return find_objects(UI_words(name)).at(0); }
    static tag_t part(const char* name) { return PART_ask_part_of_filename_tol(name); }

    std::string keep_distance(const std::string& from, const std::string& to) const {  // the name of its expression
        using namespace OrvaneOpen;
        tag_t object = NULL_TAG, measure = NULL_TAG;
        EXPECT_EQ(MeasureManager.Distance.Create(stand, NULL_TAG, 0, false, find(from), find(to), &object), 0);
        EXPECT_EQ(MeasureDistance.CreateFeature(object, &measure), 0);
        EXPECT_EQ(GenericMeasure.Dispose(object), 0);
        return SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
    }
    static Zelt::Vec3 middle(const Zelt::Shape& shape) { return Zelt::mass(shape)->axes.origin; }

    tag_t stand = NULL_TAG;
};

MATCHER_P3(IsAt, x, y, z, "") { return std::hypot(arg.x - x, arg.y - y, arg.z - z) < 1e-6; }

}  // namespace

TEST_F(Stand, AnObjectIsSeenWhereItsComponentStandsAndIsOfItsPrototypesKind) {
    const tag_t top = find("STACK 2/SPACER 2: Cylinder(1) top");
    EXPECT_THAT(middle(PX_ask_seen_shape(top)), IsAt(40, 20, 12 + 25.4));
    EXPECT_EQ(RM_ask_entity_subtype(top), RM_face);
    EXPECT_EQ(RM_ask_entity_type(find("STACK 2")), RM_component);

    PART_ask_shown<DisplayableObject>(find("STACK 2"))->SetBlanked(true);
    EXPECT_TRUE(ES_is_blanked(top));
    EXPECT_FALSE(ES_is_blanked(find("STACK/SPACER 2: Cylinder(1) top")));

    CONTEXT_set_work_occ(find("STACK 2/SPACER 2"));
    EXPECT_THAT(middle(PX_ask_seen_shape(find("Cylinder(1) top"))), IsAt(40, 20, 12 + 25.4));
}

TEST_F(Stand, MeasuresBetweenComponentsFollowThemAlsoOnTheNextDay) {
    const std::string faces = keep_distance("STACK/SPACER 2: Cylinder(1) top", "BRACKET: Extrude(3) bottom");
    const std::string wholes = keep_distance("BRACKET", "BRACKET 2");
    EXPECT_NEAR(value(stand, faces), 12 + 25.4, 1e-6);
    set(part("bracket"), "height", "14");
    EXPECT_NEAR(value(stand, wholes), 23.4, 1e-6);
    OCC_set_place(find("STACK/SPACER 2"), {{0, 0, 1.5}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(value(stand, faces), 12 + 2 * 25.4, 1e-6);

    stand = reopen("stand");
    for (const tag_t open : PART_ask_parts()) EXPECT_FALSE(PART_ask_modified(open)) << PART_name_for_display(open);
    close_all();
    set(open("spacer"), "height", "1");  // while the assembly is closed
    set(open("bracket"), "height", "16");
    stand = reopen("stand");
    EXPECT_NEAR(value(stand, faces), 12 + 2.5 * 25.4, 1e-6);
    EXPECT_NEAR(value(stand, wholes), 21.4, 1e-6);

    const SCALAR_so* measure = SCALAR_ask_of_expression(EXP_generic_ask_exp_of_var(stand, wholes));
    PART_close(part("bracket"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NE(measure->GetResult().error, 0);
    ASSERT_EQ(PART_load("bracket", nullptr, nullptr), 0);
    EXPECT_EQ(measure->GetResult().error, 0);
}

TEST_F(Stand, APartIsCopiedIntoAnotherConvertedPlacedAndDressed) {
    const tag_t spacer = part("spacer"), plate = create("plate");
    CONTEXT_set_root_part(spacer);
    constexpr int red = 186, layer = 7;
    ES_write_color(find("Cylinder(1) top"), red);
    ES_layer_move_entity(find("Cylinder(1) body"), layer);
    EXP_create(spacer, "count", "height / 0.125[in]");
    EXP_create(plate, "height", "1");

    std::vector<tag_t> copies;
    const ASSY_copy_options_s options{{.origin = {5, 0, 0}, .scale = 2}, true};
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(spacer), plate, options, &copies), 0);
    ASSERT_EQ(copies.size(), 2u);
    EXPECT_EQ(ES_ask_entity_layer(copies[0]), layer);
    std::vector<tag_t> faces = ES_solid_ask_faces(copies[0]);
    std::erase_if(faces, [](tag_t face) { return ES_ask_entity_color(face) != red; });
    ASSERT_EQ(faces.size(), 1u);
    EXPECT_THAT(middle(PX_ask_seen_shape(faces[0])), IsAt(5, 0, 25.4));
    EXPECT_EQ(TAG_ask<EXP_generic>(copies[1])->GetFormula(), "height_1 / 0.125[in]");
    EXPECT_EQ(value(plate, "count"), 4);
    EXPECT_EQ(RM_ask_entities_of_part(reopen("plate")).size(), 9u);  // a body, four faces, four edges
}

TEST_F(Stand, OccurrencesAreCopiedFromWhereTheyStandAndAFailureLeavesNothing) {
    const tag_t inches = create("inches", PART_english);
    std::vector<tag_t> copies;
    ASSERT_EQ(ASSY_copy_objects({find("STACK/SPACER 2"), find("SHAPES: mark")}, inches, {}, &copies), 0);
    const Math::Point3 origin = TAG_ask<OCC_instance>(copies.at(0))->GetPlace().origin;
    EXPECT_THAT(origin, IsAt(20 / 25.4, 20 / 25.4, 12 / 25.4 + 0.5));
    EXPECT_THAT(Zelt::form(PX_ask_seen_shape(copies.at(1)))->at.origin, IsAt(215 / 25.4, 20 / 25.4, 0));

    const std::vector<tag_t> before = ASSY_ask_contents_of_part(part("spacer"));
    EXPECT_EQ(ASSY_copy_objects({find("SHAPES: mark"), find("STACK")}, part("spacer")), OCC_would_contain_itself);
    EXPECT_EQ(ASSY_ask_contents_of_part(part("spacer")), before);
}
