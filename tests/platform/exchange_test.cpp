// STEP and IGES: what is written comes back, and what is damaged is refused.
#include "featureops/exchange.h"

#include <sys/resource.h>

#include <numbers>
#include <regex>

#include "application/sample_part.h"
#include "corebase/cfi.h"
#include "groupwork/transfer.h"
#include "modelaid/looks.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "tests/support/model.h"
#include "zelt/mesh.h"

using namespace QDS;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class Exchange : public Model, public testing::WithParamInterface<Zelt::Format> {
protected:
    const Zelt::Format format = GetParam();
    const std::string file = CFI_merge_filespec(
        CFI_ask_temporary_directory(), CFI_create_unique_filename() + std::array{".stp", ".step", ".igs"}[format]);
    ~Exchange() override { CFI_delete_file(file); }

    // Volumes of solids, areas of sheets, lengths of curves, and the number of points; in millimetres.
    static std::map<std::string, double> sums(tag_t part) {
        const double unit = PART_ask_units(part) == PART_english ? 25.4 : 1;
        std::map<std::string, double> sums;
        for (const RM_entity* entity : RM_ask_entities_of_part(part)) {
            const double amount = entity->GetWhole() ? 0 : mass(entity->GetShape())->amount;
            if (ES_solid_is_a_solid_body(entity->tag())) sums["volume"] += amount * unit * unit * unit;
            if (ES_solid_is_a_sheet_body(entity->tag())) sums["area"] += amount * unit * unit;
            if (RM_is_curve_type(entity->GetType())) sums["length"] += amount * unit;
            if (entity->GetType() == RM_point) ++sums["points"];
        }
        return sums;
    }
    std::string contents() const {
        std::string text;
        EXPECT_EQ(CFI_read_file(file, &text), 0);
        return text;
    }
    static tag_t send(const std::vector<tag_t>& chosen) {  // into a part of their own
        const std::string name =
            CFI_merge_filespec(CFI_ask_temporary_directory(), CFI_create_unique_filename(), CFI_part);
        EXPECT_EQ(PART_export_part(name, chosen, true), 0);
        tag_t sent = NULL_TAG;
        EXPECT_EQ(PART_load(name, &sent, nullptr), 0);
        CFI_delete_file(name);
        return sent;
    }
};
INSTANTIATE_TEST_SUITE_P(, Exchange, testing::Values(Zelt::step_203, Zelt::step_214, Zelt::iges));

TEST_P(Exchange, EveryKindOfObjectComesBackInAPartOfAnotherUnit) {
    const tag_t shapes = create_shapes_part(), inches = PART_create("inches", "", PART_english);
    ASSERT_EQ(MODL_export_geometry(shapes, file, format), 0);
    const char* const marks[] = {"CONFIG_CONTROL_DESIGN", "AUTOMOTIVE_DESIGN", "2HMM"};
    EXPECT_THAT(contents(), HasSubstr(marks[format]));
    ASSERT_EQ(MODL_import_geometry(inches, file, format), 0);
    auto imported = sums(inches);
    for (const auto& [what, amount] : sums(shapes)) EXPECT_NEAR(imported[what], amount, 1e-3 * amount) << what;
}

TEST_P(Exchange, AnAssemblyGoesAsPlacedBodies) {
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_english);
    for (const double x : {0.0, 2.0}) ASSERT_EQ(OCC_add_instance(top, spacer, {{x, 1, 0}}), 0);
    ASSERT_EQ(PART_save_as(top, file), 0);
    tag_t opened = NULL_TAG;
    ASSERT_EQ(PART_load(file, &opened, nullptr), 0);
    EXPECT_EQ(FREC_ask_features_of_part(opened).size(), 2u);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(part, file, format, &bodies), 0);
    ASSERT_EQ(bodies.size(), 2u);
    EXPECT_NEAR(sums(part)["volume"], 2 * sums(spacer)["volume"], 0.1);
    const Zelt::Vec3 centre = mass(TAG_ask<RM_entity>(bodies[1])->GetShape())->axes.origin;
    EXPECT_NEAR(length(centre - Zelt::Vec3{50.8, 25.4, 6.35}), 0, 1e-3);
    EXPECT_EQ(OM_ask_user_name(bodies[1]), "spacer");
}

TEST_P(Exchange, AnAssemblysOwnColoursComeAlong) {
    constexpr int red = 181, green = 25;
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    for (const double x : {0.0, 50.0, 100.0}) ASSERT_EQ(OCC_add_instance(top, spacer, {{x, 0, 0}}), 0);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    PART_ask_shown<DisplayableObject>(components[0])->SetColor(red);
    for (const RM_entity* face : RM_ask_entities_of_part(spacer))
        if (face->GetUserObjectName() == "Cylinder(1) top")
            LOOK_set(OCC_find_occurrence(components[1], face->tag()), LOOK_color, green);
    ASSERT_EQ(MODL_export_geometry(top, file, format), 0);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(part, file, format, &bodies), 0);
    ASSERT_EQ(bodies.size(), 3u);
    const auto count = [](tag_t body, int colour) {
        return std::ranges::count_if(RM_ask_entities_of_body(body), [&](const RM_entity* piece) {
            return piece->GetSubtype() == RM_face && piece->GetColor() == colour;
        });
    };
    EXPECT_EQ(TAG_ask<RM_entity>(bodies[0])->GetColor(), red);
    EXPECT_EQ(count(bodies[1], green), 1);
    EXPECT_EQ(count(bodies[2], red) + count(bodies[2], green), 0);

    const tag_t whole = PART_create("whole", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(whole, top, {}), 0);
    PART_ask_shown<DisplayableObject>(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(whole))[0])
        ->SetColor(green);
    ASSERT_EQ(MODL_export_geometry(whole, file, format), 0);
    bodies.clear();
    ASSERT_EQ(MODL_import_geometry(part, file, format, &bodies), 0);
    for (const tag_t body : bodies) EXPECT_EQ(TAG_ask<RM_entity>(body)->GetColor(), green) << "the outermost wins";
}

TEST_P(Exchange, WhatIsHiddenStaysBehindAndIsNamed) {
    constexpr int hidden_layer = 9;
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    for (const char* name : {"SHOWN", "BLANKED", "LAYERED", "EMPTIED"})
        ASSERT_EQ(OCC_add_instance(top, spacer, {}, name), 0);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    const tag_t body = RM_ask_entities_of_part(spacer)[0]->tag();
    LOOK_set_blanked(components[1], true);
    PART_ask_shown<DisplayableObject>(components[2])->SetLayer(hidden_layer);
    ASSERT_TRUE(PART_set_layer_state(top, hidden_layer, LAYER_invisible));
    LOOK_set_blanked(OCC_find_occurrence(components[3], body), true);
    EXPECT_THAT(MODL_ask_exported(top).hidden, ElementsAre("BLANKED", "LAYERED", "EMPTIED: Cylinder(1)"));
    ASSERT_EQ(MODL_export_geometry(top, file, format), 0);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(part, file, format, &bodies), 0);
    EXPECT_EQ(bodies.size(), 1u);

    LOOK_set_blanked(components[0], true);
    EXPECT_EQ(MODL_export_geometry(top, file, format), MODL_all_is_hidden);
    EXPECT_EQ(MODL_export_geometry(spacer, file, format), 0) << "its own part shows it";
}

TEST_P(Exchange, WhatWasChosenGoesAlongThoughItsOwnPartHidesIt) {
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(top, spacer, {}, "SPACER"), 0);
    const tag_t body = RM_ask_entities_of_part(spacer)[0]->tag();
    LOOK_set_blanked(body, true);
    const tag_t shown = OCC_find_occurrence(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top))[0], body);
    EXPECT_EQ(MODL_export_geometry(send({shown}), file, format), 0);
}

TEST_P(Exchange, AFeatureThatWasChosenStandsForItsWholeBody) {
    const tag_t spacer = create_inch_part();
    EXPECT_NEAR(sums(send({FREC_ask_features_of_part(spacer).at(0)->tag()}))["volume"], sums(spacer)["volume"], 1e-3);
}

TEST_P(Exchange, WhatWasChosenIsCalledAsItsPartAndColouredAsInTheAssembly) {
    constexpr int red = 181, green = 25;
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    for (const double x : {0.0, 50.0}) ASSERT_EQ(OCC_add_instance(top, spacer, {{x, 0, 0}}), 0);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    PART_ask_shown<DisplayableObject>(components[0])->SetColor(red);
    std::vector<tag_t> picked;
    for (const RM_entity* entity : RM_ask_entities_of_part(spacer)) {
        if (entity->GetUserObjectName() == "Cylinder(1) top")
            LOOK_set(OCC_find_occurrence(components[1], entity->tag()), LOOK_color, green);
        if (!entity->GetWhole())
            for (const tag_t component : components) picked.push_back(OCC_find_occurrence(component, entity->tag()));
    }
    ASSERT_EQ(MODL_export_geometry(send(picked), file, format), 0);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(part, file, format, &bodies), 0);
    ASSERT_EQ(bodies.size(), 2u);
    for (const tag_t body : bodies) EXPECT_EQ(TAG_ask<RM_entity>(body)->GetName(), "spacer");
    EXPECT_EQ(TAG_ask<RM_entity>(bodies[0])->GetColor(), red);
    EXPECT_EQ(std::ranges::count(RM_ask_entities_of_body(bodies[1]), green, &RM_entity::GetColor), 1);
}

TEST_P(Exchange, NamesAndColoursComeAlong) {
    constexpr int red = 181, green = 25;
    const tag_t spacer = create_inch_part();
    const auto bodies_of = [](tag_t owner) {
        std::vector<RM_entity*> bodies = RM_ask_entities_of_part(owner);
        std::erase_if(bodies, [](const RM_entity* entity) { return !ES_solid_is_a_solid_body(entity->tag()); });
        return bodies;
    };
    RM_entity* body = bodies_of(spacer).at(0);
    body->SetColor(green);
    for (RM_entity* face : RM_ask_entities_of_body(body->tag()))
        if (face->GetUserObjectName() == "Cylinder(1) top") face->SetColor(red);
    FREC_ask_features_of_part(spacer).at(0)->SetName("Tube");
    ASSERT_EQ(MODL_export_geometry(spacer, file, format), 0);
    if (format != Zelt::iges) EXPECT_THAT(contents(), HasSubstr("PRODUCT('spacer'"));

    // The part's only body bears its name, whatever its feature is called. Among others, it has none unless it or its
    // feature was given one.
    ASSERT_EQ(MODL_import_geometry(part, file, format), 0);
    MODL_create_body(part, "Block", Zelt::block(1, {}, {1, 1, 1})->shape);
    MODL_create_body(part, "Body(3)", Zelt::block(1, {{5, 0, 0}}, {1, 1, 1})->shape);
    MODL_create_body(part, "Body(4)", Zelt::block(1, {{9, 0, 0}}, {1, 1, 1})->shape)->SetName("Lid");
    ASSERT_EQ(UPDATE_do_update(), 0);
    bodies_of(part).at(1)->SetName("Träger \"2\"");
    ASSERT_EQ(MODL_export_geometry(part, file, format), 0);
    const tag_t back = PART_create("back", "", PART_metric);
    ASSERT_EQ(MODL_import_geometry(back, file, format), 0);
    std::vector<std::string> names;
    for (const RM_entity* one : bodies_of(back)) names.push_back(one->GetName());
    EXPECT_THAT(names, testing::ElementsAre("spacer", "Träger \"2\"", "", "Lid"));

    const RM_entity* imported = bodies_of(back).at(0);
    EXPECT_EQ(imported->GetColor(), green);
    for (const RM_entity* face : RM_ask_entities_of_body(imported->tag())) {
        const bool was_lid = face->GetSubtype() == RM_face && mass(face->GetShape())->axes.origin.z > 12.6;
        EXPECT_EQ(face->GetColor(), was_lid ? red : green);
    }
}

TEST_P(Exchange, ABodyThatWasMovedKeepsItsPlaceAndTheColoursOfItsFaces) {
    constexpr int red = 181;
    const Zelt::Shape block = Zelt::block(1, {}, {10, 20, 30})->shape;
    MODL_create_body(part, "Block", *Zelt::moved(block, {{100, 0, 0}}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (RM_entity* piece : RM_ask_entities_of_part(part))
        if (piece->GetSubtype() == RM_face && mass(piece->GetShape())->axes.origin.z > 29) piece->SetColor(red);
    ASSERT_EQ(MODL_export_geometry(part, file, format), 0);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(PART_create("back", "", PART_metric), file, format, &bodies), 0);
    ASSERT_EQ(bodies.size(), 1u);
    EXPECT_NEAR(mass(TAG_ask<RM_entity>(bodies[0])->GetShape())->axes.origin.x, 105, 1e-6);
    EXPECT_EQ(std::ranges::count(RM_ask_entities_of_body(bodies[0]), red, &RM_entity::GetColor), 1);
}

class StepLevels : public Model {
protected:
    static std::string write_step(tag_t assembly) {
        const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), "levels.stp");
        EXPECT_EQ(MODL_export_geometry(assembly, file, Zelt::step_214), 0);
        std::string text;
        EXPECT_EQ(CFI_read_file(file, &text), 0);
        CFI_delete_file(file);
        return text;
    }
};
TEST_F(StepLevels, AreKeptWithEachComponentAlsoWhereTwoHaveOneName) {
    const tag_t post = PART_create("post", "", PART_metric), frame = PART_create("frame", "", PART_metric);
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    MODL_create_body(post, "Block", Zelt::block(1, {}, {10, 20, 30})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const double x : {0.0, 50.0}) ASSERT_EQ(OCC_add_instance(frame, post, {{x, 0, 0}}, "POST"), 0);
    for (const double z : {0.0, 90.0}) ASSERT_EQ(OCC_add_instance(top, frame, {{0, 0, z}}, "SIDE"), 0);
    for (const double y : {70.0, 99.0}) ASSERT_EQ(OCC_add_instance(top, spacer, {{0, y, 0}}), 0);
    const std::string text = write_step(top);
    const std::regex use("NEXT_ASSEMBLY_USAGE_OCCURRENCE");
    EXPECT_EQ(std::distance(std::sregex_iterator(text.begin(), text.end(), use), {}), 4 + 2);
    for (const std::string product : {"PRODUCT('frame'", "PRODUCT('spacer'"}) {  // one each, which stands in two places
        EXPECT_THAT(text, HasSubstr(product));
        EXPECT_EQ(text.find(product), text.rfind(product));
    }
    const auto items = Zelt::read(Zelt::step_214, text);
    ASSERT_EQ(items->size(), 6u);
    const auto centre = [&](int i) { return mass(items->at(i).shape)->axes.origin; };
    EXPECT_NEAR(centre(1).x - centre(0).x, 50, 1e-6);
    EXPECT_NEAR(centre(3).x - centre(0).x, 50, 1e-6);
    EXPECT_NEAR(centre(3).z - centre(0).z, 90, 1e-6);
    EXPECT_NEAR(centre(5).y - centre(4).y, 29, 1e-6);
}

TEST_F(StepLevels, ComponentsAreCalledAsTheirPartsWhateverTheirBodiesAreCalled) {
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    for (RM_entity* entity : RM_ask_entities_of_part(spacer))
        if (ES_solid_is_a_solid_body(entity->tag())) entity->SetName("Solid1");
    ASSERT_EQ(OCC_add_instance(top, spacer, {}), 0);
    const std::string text = write_step(top);
    EXPECT_THAT(text, HasSubstr("PRODUCT('spacer'"));
    EXPECT_THAT(text, HasSubstr("MANIFOLD_SOLID_BREP('Solid1'"));
    EXPECT_EQ(Zelt::read(Zelt::step_214, text)->front().name, "Solid1");
}

// Whoever opens a component's product alone goes by the numbers of its part.
TEST_F(StepLevels, AProductHasThePlacesOfItsPartAndIsWrittenOnceWhereverThatStands) {
    const tag_t block = PART_create("block", "", PART_metric), top = PART_create("top", "", PART_metric);
    MODL_create_body(block, "Block", *Zelt::moved(Zelt::block(1, {}, {10, 20, 30})->shape, {{100, 0, 0}}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Math::Matrix3 turned{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    ASSERT_EQ(OCC_add_instance(top, block, {{7, 0, 0}}), 0);
    ASSERT_EQ(OCC_add_instance(top, block, {{0, 3, 0}, turned}), 0);
    const std::string text = write_step(top);
    EXPECT_THAT(text, HasSubstr("CARTESIAN_POINT('',(110.,20.,30.))"));
    EXPECT_EQ(text.find("MANIFOLD_SOLID_BREP"), text.rfind("MANIFOLD_SOLID_BREP"));
    std::vector<Zelt::Vec3> centres;
    for (const Zelt::Item& item : *Zelt::read(Zelt::step_214, text)) centres.push_back(mass(item.shape)->axes.origin);
    ASSERT_EQ(centres.size(), 2u);
    EXPECT_NEAR(centres[0].x, 112, 1e-6);
    EXPECT_NEAR(centres[1].x, -10, 1e-6);
    EXPECT_NEAR(centres[1].y, 108, 1e-6);
}

TEST_F(StepLevels, HaveAPartOnceForEachOfItsColours) {
    constexpr int red = 181;
    const tag_t spacer = create_inch_part(), top = PART_create("top", "", PART_metric);
    for (const double x : {0.0, 50.0, 100.0, 150.0}) ASSERT_EQ(OCC_add_instance(top, spacer, {{x, 0, 0}}), 0);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    for (const int i : {1, 3}) PART_ask_shown<DisplayableObject>(components[i])->SetColor(red);
    const std::string text = write_step(top);
    const std::regex body("MANIFOLD_SOLID_BREP");
    EXPECT_EQ(std::distance(std::sregex_iterator(text.begin(), text.end(), body), {}), 2);
    const auto items = Zelt::read(Zelt::step_214, text);
    ASSERT_EQ(items->size(), 4u);
    for (const int i : {1, 3}) EXPECT_NE(items->at(i).colour->x, items->at(0).colour->x);
    EXPECT_NEAR(mass(items->at(3).shape)->axes.origin.x - mass(items->at(1).shape)->axes.origin.x, 100, 1e-6);
}

// Of three bodies, each component hides others, so that one stands here alone and there in company.
TEST_F(StepLevels, BodiesKeepTheirColourWhicheverOthersOfTheirPartAreHidden) {
    const tag_t rail = PART_create("rail", "", PART_metric), top = PART_create("top", "", PART_metric);
    constexpr int colours[] = {181, 25, 6};
    for (const int number : {1, 2, 3})
        MODL_create_body(rail, ("Body(" + std::to_string(number) + ")").c_str(),
                         Zelt::block(1, {{number * 10.0, 0, 0}}, {1, 1, 1})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<RM_entity*> bodies = RM_ask_entities_of_part(rail);
    std::erase_if(bodies, [](const RM_entity* entity) { return entity->GetWhole(); });
    ASSERT_EQ(bodies.size(), 3u);
    for (int i = 0; i < 3; ++i) bodies[i]->SetColor(colours[i]);
    std::vector<int> expected;
    for (int shown = 1; shown < 8; ++shown) {
        ASSERT_EQ(OCC_add_instance(top, rail, {{0, shown * 10.0, 0}}), 0);
        const tag_t component = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top)).back();
        for (int i = 0; i < 3; ++i)
            if (shown & 1 << i)
                expected.push_back(colours[i]);
            else
                LOOK_set_blanked(OCC_find_occurrence(component, bodies[i]->tag()), true);
    }
    const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), "hidden.stp");
    ASSERT_EQ(MODL_export_geometry(top, file, Zelt::step_214), 0);
    std::vector<tag_t> back;
    EXPECT_EQ(MODL_import_geometry(PART_create("back", "", PART_metric), file, Zelt::step_214, &back), 0);
    CFI_delete_file(file);
    std::vector<int> found;
    for (const tag_t body : back) found.push_back(TAG_ask<RM_entity>(body)->GetColor());
    EXPECT_EQ(found, expected);
}

TEST(StepNames, ABodyKeepsItsWhenItWasCut) {
    const Zelt::Body rod = *Zelt::hole(2, *Zelt::block(1, {}, {9, 9, 9}), {{4, 4, 0}}, 1, 20);
    const auto step =
        Zelt::write(Zelt::step_214, "engine", {{rod.shape, "rod", Zelt::Colour{0, 1, 0}}, {*Zelt::point({20, 0, 0})}});
    ASSERT_TRUE(step);
    const Zelt::Item item = Zelt::read(Zelt::step_214, *step)->front();
    EXPECT_EQ(item.name, "rod");
    ASSERT_TRUE(item.colour);
    EXPECT_EQ(item.colour->y, 1);
}

TEST(StepNames, AreWrittenInPlainLettersAndComeBack) {
    std::string longer_than_a_line;  // which the kernel would break in the midst of a letter, and of a doubled quote
    for (const char* letter : {"ü", "'"})
        for (int i = 0; i < 50; ++i) longer_than_a_line += letter;
    const Zelt::Shape block = Zelt::block(1, {}, {1, 1, 1})->shape;
    for (const std::string& name : {std::string("Träger 𝛼"), longer_than_a_line, "-" + longer_than_a_line}) {
        const auto step = Zelt::write(Zelt::step_214, name, {{block}});
        ASSERT_TRUE(step);
        EXPECT_TRUE(std::ranges::none_of(*step, [](char byte) { return byte & 0x80; }));
        if (name.starts_with('T')) EXPECT_THAT(*step, HasSubstr("'Tr\\X2\\00E4\\X0\\ger \\X4\\0001D6FC\\X0\\'"));
        EXPECT_EQ(Zelt::read(Zelt::step_214, *step)->front().name, name);
    }
}

// As other programs write what was offset: the disc's rims from smaller ones, and its wall from one of these or as
// such.
static std::string offset_disc(const char* wall) {
    std::string disc = *Zelt::write(Zelt::step_214, "disc", {{Zelt::cylinder(1, {}, 10, 5)->shape}});
    const std::pair<const char*, const char*> changes[] = {
        {"DATA;", "$& #901=DIRECTION('',(0.,0.,1.)); #902=DIRECTION('',(0.,0.,-1.)); #903=VECTOR('',#902,1.);"},
        {"#(\\d+) = CIRCLE\\('',(#\\d+),10.\\);(?=\\s*#\\d+ = AXIS2_PLACEMENT_3D)",
         "#$1=OFFSET_CURVE_3D('',#9$1,-2.,.F.,#901); #9$1=CIRCLE('',$2,8.);"},
        {"CYLINDRICAL_SURFACE\\('',(#\\d+),10.\\);", wall}};
    for (const auto& [pattern, replacement] : changes) {
        EXPECT_TRUE(std::regex_search(disc, std::regex(pattern))) << pattern;
        disc = std::regex_replace(disc, std::regex(pattern), replacement);
    }
    return disc;
}

TEST(OffsetBorders, AreWrittenWithTheirFaces) {
    constexpr double volume = 500 * 3.14159265358979;
    for (const char* wall : {"SURFACE_OF_LINEAR_EXTRUSION('',#904,#903); #904=OFFSET_CURVE_3D('',#905,2.,.F.,#901);"
                             "#905=CIRCLE('',$1,8.);",
                             "OFFSET_SURFACE('',#904,2.,.F.); #904=CYLINDRICAL_SURFACE('',$1,8.);"})
        for (const Zelt::Format format : {Zelt::step_214, Zelt::iges}) {
            SCOPED_TRACE(wall + std::to_string(format));
            std::vector<Zelt::Item> disc = *Zelt::read(Zelt::step_214, offset_disc(wall));
            disc.front().faces[1] = {1, 0, 0};
            const auto again = Zelt::read(format, *Zelt::write(format, "disc", disc));
            ASSERT_TRUE(again) << again.error.text;
            ASSERT_THAT(*again, testing::SizeIs(1));
            EXPECT_NEAR(mass(again->front().shape)->amount, volume, 1e-3);
            EXPECT_THAT(again->front().faces, testing::SizeIs(1));
        }
}

// Its edges lie where the surface isn't.
TEST(DamagedSpline, IsGivenUpAtOnce) {
    std::vector<std::vector<Zelt::Vec3>> rows(4);
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) rows[i].push_back({9. * i, 9. * j, (i + j) % 2 * 4.});
    const std::string whole = *Zelt::write(Zelt::step_214, "wavy", {{*Zelt::spline_face(rows)}});
    const std::regex last_knot("(B_SPLINE_SURFACE_WITH_KNOTS[^;]*,)1\\.(\\),\\()");
    const std::string damaged = std::regex_replace(whole, last_knot, "$011.E9$2");
    ASSERT_NE(damaged, whole);
    const auto read = Zelt::read(Zelt::step_214, damaged);
    ASSERT_THAT(*read, testing::SizeIs(1));
    const std::clock_t start = std::clock();
    Zelt::mesh(read->front().shape);
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);
}

TEST(BoreBesideASide, IsTheSameHoweverOftenItIsWritten) {
    const Zelt::Frame up{{1.5, 6, 0}}, down{{3.3, 10.5, 15}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    const std::pair<const char*, Zelt::Shape> plates[] = {
        {"passes through", Zelt::hole(2, *Zelt::block(1, {}, {27, 19, 15}), up, 1.5, 15)->shape},
        {"has two corners that are nearly one", Zelt::hole(2, *Zelt::block(1, {}, {84, 64, 15}), down, 3.3, 6)->shape}};
    for (const auto& [what, bored] : plates)
        for (const Zelt::Format format : {Zelt::step_214, Zelt::iges}) {
            std::vector<Zelt::Item> items{{bored}};
            for (const char* time : {"first", "second"}) {
                SCOPED_TRACE(what + (", " + std::to_string(format)) + ", " + time);
                const auto file = Zelt::write(format, "plate", items);
                ASSERT_TRUE(file) << file.error.text;
                items = *Zelt::read(format, *file);
                ASSERT_THAT(items, testing::SizeIs(1));
                EXPECT_NEAR(mass(items.front().shape)->amount, mass(bored)->amount, 1e-3);
            }
        }
}

TEST(BoreBesideASide, StaysWhereAFileRoundsItBeyondTheSide) {
    const Zelt::Shape bored = Zelt::hole(2, *Zelt::block(1, {}, {30, 20, 5}), {{14, 10, 0}}, 2, 5)->shape;
    std::string file = *Zelt::write(Zelt::step_214, "plate", {{bored}});
    for (const auto& [here, there] : {std::pair("\\(14\\.,", "(28.00001,"), std::pair("\\(16\\.,", "(30.00001,")})
        file = std::regex_replace(file, std::regex(here), there);
    ASSERT_THAT(file, HasSubstr("(30.00001,"));
    const auto items = *Zelt::read(Zelt::step_214, file);
    ASSERT_THAT(items, testing::SizeIs(1));
    EXPECT_NEAR(mass(items.front().shape)->amount, mass(bored)->amount, 1e-3);
}

// Each passes the first one's rim in a point, which the kernel doesn't always write. Beside a hall it counts as much.
TEST(BoresThatTouch, AreWrittenAsTheyAreOrRefused) {
    const auto along_y = [](double x, double z) { return Zelt::Frame{{x, 16, z}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}}; };
    const Zelt::Frame along_x{{12, 8, 10}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}};
    const auto once = Zelt::hole(2, *Zelt::block(1, {}, {12, 16, 15}), along_x, 3, 12);
    const auto bored = Zelt::hole(4, *Zelt::hole(3, *once, along_y(11, 10), 1, 16), along_y(3, 11), 3, 16);
    ASSERT_TRUE(bored) << bored.error.text;
    const Zelt::Shape hall = Zelt::block(5, {{50, 0, 0}}, {3000, 3000, 3000})->shape;
    for (const Zelt::Format format : {Zelt::step_214, Zelt::iges}) {
        const auto file = Zelt::write(format, "block", {{bored->shape}, {hall}});
        if (file)
            EXPECT_NEAR(mass(Zelt::read(format, *file)->front().shape)->amount, mass(bored->shape)->amount, 1e-3);
        else
            EXPECT_EQ(file.error.code, Zelt::unfaithful);
    }
}

// Read again, it may lack an edge, and so be no solid.
TEST(BoresThatTouch, AreNotWrittenAsASheet) {
    const auto along_x = [](double y, double z) { return Zelt::Frame{{20, y, z}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}}; };
    const Zelt::Frame along_y{{7, 13, 10.5}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    const auto once = Zelt::hole(2, *Zelt::block(1, {}, {20, 13, 19}), along_x(8, 8), 5, 20);
    const auto bored = Zelt::hole(4, *Zelt::hole(3, *once, along_y, 2.5, 9), along_x(3, 4), 3, 5);
    ASSERT_TRUE(bored) << bored.error.text;
    if (const auto file = Zelt::write(Zelt::step_203, "block", {{bored->shape}}))
        EXPECT_NEAR(mass(Zelt::read(Zelt::step_203, *file)->front().shape)->amount, mass(bored->shape)->amount, 1e-3);
}

TEST(BoresThatTouch, AreWrittenBesideABodyThatCameDamaged) {
    const auto down = [](double x) { return Zelt::Frame{{x, 5, 4}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}; };
    const auto bored = Zelt::hole(3, *Zelt::hole(2, *Zelt::block(1, {}, {12, 10, 4}), down(4), 2, 4), down(8), 2, 4);
    const std::string sound = *Zelt::write(Zelt::step_214, "block", {{Zelt::block(4, {{50}}, {10, 10, 10})->shape}});
    const std::string moved = std::regex_replace(sound, std::regex("\\(60\\.,10\\.,10\\.\\)"), "(60.3,10.,10.)");
    std::vector<std::string> gaps;
    const auto damaged = Zelt::read(Zelt::step_214, moved, &gaps);
    ASSERT_THAT(gaps, testing::Not(testing::IsEmpty()));
    for (const Zelt::Format format : {Zelt::step_214, Zelt::iges})
        EXPECT_TRUE(Zelt::write(format, "both", {{bored->shape}, {damaged->front().shape}}));
}

// Read again, its faces may be one solid.
TEST(BoresThatTouch, AreWrittenInASurfaceModel) {
    const auto down = [](double x) { return Zelt::Frame{{x, 5, 4}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}; };
    const auto bored = Zelt::hole(3, *Zelt::hole(2, *Zelt::block(1, {}, {12, 10, 4}), down(4), 2, 4), down(8), 2, 4);
    ASSERT_TRUE(bored) << bored.error.text;
    std::vector<Zelt::Item> faces;
    for (const Zelt::Element& face : bored->faces) faces.push_back({face.shape});
    for (const Zelt::Format format : {Zelt::step_214, Zelt::iges}) {
        const auto file = Zelt::write(format, "block", faces);
        EXPECT_TRUE(file) << file.error.text;
    }
}

// The second bore touches the first from inside, which takes the kernel several tries.
TEST(BoreInAnImportedBody, IsCutBesideOthersThatItTouches) {
    const Zelt::Frame across{{16, 13, 1}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    const auto along = [](Zelt::Vec3 from) { return Zelt::Frame{from, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}; };
    const Zelt::Body bored = *Zelt::hole(2, *Zelt::block(1, {}, {30, 13, 8}), across, 5, 13);
    const auto items = *Zelt::read(Zelt::step_214, *Zelt::write(Zelt::step_214, "block", {{bored.shape}}));
    const Zelt::Body wide = *Zelt::hole(2, *Zelt::adopt(1, items.front().shape), along({10, 6, 8}), 2, 20);
    const auto both = Zelt::hole(3, wide, along({0, 6, 7}), 1, 30);
    ASSERT_TRUE(both) << both.error.text;
    EXPECT_NEAR(mass(wide.shape)->amount - mass(both->shape)->amount, 10 * std::numbers::pi, 1e-5);
}

// A file rounds where the first bore touches the side.
TEST(BoreInAnImportedBody, TakesOffWhatItFillsAcrossOneThatTouchesTheSide) {
    const Zelt::Frame along_y{{2.5, 19, 9}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    const Zelt::Frame along_x{{29, 3.5, 11}, {0, 0, 1}, {0, 1, 0}, {-1, 0, 0}};
    const Zelt::Body bored = *Zelt::hole(2, *Zelt::block(1, {}, {29, 19, 16}), along_y, 2.5, 19);
    const auto items = *Zelt::read(Zelt::step_214, *Zelt::write(Zelt::step_214, "block", {{bored.shape}}));
    const auto both = Zelt::hole(2, *Zelt::adopt(1, items.front().shape), along_x, 3.5, 29);
    ASSERT_TRUE(both) << both.error.text;
    EXPECT_NEAR(mass(bored.shape)->amount - mass(both->shape)->amount, 1022.35116, 1e-4);  // by quadrature
}

// The kernel would merge the pieces of the first wall for ever.
TEST(BoreInAnImportedBody, IsCutWhereAWallStaysInPieces) {
    const Zelt::Frame along_y{{4, 20, 4}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    const Zelt::Frame along_x{{37, 17, 2}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}};
    const Zelt::Body bored = *Zelt::hole(2, *Zelt::block(1, {}, {37, 20, 7}), along_y, 3, 17);
    const auto items = *Zelt::read(Zelt::step_214, *Zelt::write(Zelt::step_214, "block", {{bored.shape}}));
    const auto both = Zelt::hole(2, *Zelt::adopt(1, items.front().shape), along_x, 3, 37);
    ASSERT_TRUE(both) << both.error.text;
    EXPECT_NEAR(mass(both->shape)->amount, 3865.07537, 1e-4);  // by quadrature
}

// In a slot a rod touches the ceiling by its seam, which the file doesn't tell of the ceiling. There the kernel leaves a
// skin without thickness, which no volume shows.
TEST(ImportedBody, RefusesAToolThatWouldLeaveASkinWhereItTouchesItself) {
    const Zelt::Frame seam_up{{20, 17, 9}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}};
    const Zelt::Body slotted =
        *combine(Zelt::cut, *Zelt::block(1, {}, {40, 40, 30}), {*Zelt::block(2, {{10, 0, 5}}, {20, 40, 10})});
    const Zelt::Body given = *combine(Zelt::unite, slotted, {*Zelt::cylinder(3, seam_up, 6, 6)});
    const auto items = *Zelt::read(Zelt::step_214, *Zelt::write(Zelt::step_214, "slot", {{given.shape}}));
    const Zelt::Body body = *Zelt::adopt(1, items.front().shape);
    const auto drilled = [&](double depth) {
        return Zelt::hole(4, body, {{20, 20, 30}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 4, depth);
    };
    EXPECT_EQ(drilled(15).error.text, "The bodies touch in a way that cannot be resolved.");
    ASSERT_TRUE(drilled(14));
    EXPECT_NEAR(mass(drilled(14)->shape)->amount, mass(given.shape)->amount - 14 * 16 * std::numbers::pi, 1e-4);
}

TEST(SurfaceModel, IsSewnIntoASolid) {
    const tag_t part = PART_create("hammer", "", PART_metric);
    std::vector<tag_t> made;
    ASSERT_EQ(MODL_import_geometry(part, "/usr/share/opencascade/data/iges/hammer.iges", Zelt::iges, &made), 0);
    ASSERT_THAT(made, testing::SizeIs(1));
    EXPECT_TRUE(ES_solid_is_a_solid_body(made[0]));
    EXPECT_THAT(ES_solid_ask_faces(made[0]), testing::SizeIs(45));
}

// Either side of a border on the ball could be its face, and a ring inside it has none.
TEST(BallWithAPiece, ComesBackWhole) {
    const auto rod = [](int feature, double y, double way) {
        return *Zelt::cylinder(feature, {{0, y, 0}, {0, 1, 0}, {0, 0, way}, {way, 0, 0}}, 2, 30);
    };
    const std::tuple<const char*, Zelt::Operation, std::vector<Zelt::Body>> pieces[] = {
        {"rod", Zelt::unite, {rod(2, 0, 1)}},
        {"bore and dent", Zelt::cut, {rod(2, 0, 1), *Zelt::sphere(3, {5, 5, 8}, 5)}},
        {"bores off the seam", Zelt::cut, {rod(2, 5, -1), rod(3, -5, -1)}},
        {"ring", Zelt::cut, {*Zelt::torus(2, {}, 5, 1)}}};
    for (const auto& [name, operation, tools] : pieces)
        for (const Zelt::Format format : {Zelt::step_214, Zelt::iges}) {
            SCOPED_TRACE(name + (", " + std::to_string(format)));
            const Zelt::Shape whole = Zelt::combine(operation, *Zelt::sphere(1, {}, 10), tools)->shape;
            const auto items = *Zelt::read(format, *Zelt::write(format, "ball", {{whole}}));
            ASSERT_THAT(items, testing::SizeIs(1));
            EXPECT_NEAR(mass(items.front().shape)->amount, mass(whole)->amount, 1e-2);
        }
}

TEST(BorderOnABall, IsTurnedWhereItsNeighboursContradictIt) {
    const Zelt::Shape dented =
        Zelt::combine(Zelt::cut, *Zelt::block(1, {}, {20, 20, 20}), {*Zelt::sphere(2, {}, 5)})->shape;
    const std::string file = *Zelt::write(Zelt::step_214, "block", {{dented}});
    std::smatch ball, face;
    ASSERT_TRUE(std::regex_search(file, ball, std::regex("(#\\d+) = SPHERICAL_SURFACE")));
    ASSERT_TRUE(std::regex_search(file, face, std::regex("ADVANCED_FACE\\('',\\((#\\d+)\\)," + ball.str(1) + ",")));
    const std::string turned =
        std::regex_replace(file, std::regex("(" + face.str(1) + " = FACE_BOUND\\('',#\\d+,)\\.F\\."), "$1.T.");
    ASSERT_TRUE(turned != file);
    const auto items = *Zelt::read(Zelt::step_214, turned);
    ASSERT_THAT(items, testing::SizeIs(1));
    EXPECT_NEAR(mass(items.front().shape)->amount, mass(dented)->amount, 1e-2);
}

TEST(SurfaceModel, IsASheetWhereItStaysOpen) {
    std::vector<Zelt::Item> slopes;
    for (const double height : {1.0, -1.0})
        slopes.push_back({*Zelt::spline_face({{{0, 0, 0}, {0, 1, 0}}, {{1, 0, height}, {1, 1, height}}})});
    const Zelt::Result<std::string> roof = Zelt::write(Zelt::iges, "roof", slopes);
    ASSERT_TRUE(roof);
    const Zelt::Result<std::vector<Zelt::Item>> sheets = Zelt::read(Zelt::iges, *roof);
    ASSERT_THAT(*sheets, testing::SizeIs(1));
    EXPECT_NEAR(mass(sheets->front().shape)->amount, std::sqrt(8), 1e-6);
}

class DamagedFile : public Exchange {
protected:
    tag_t open_changed(const std::string& pattern, const std::string& replacement, int* warning) {
        EXPECT_EQ(MODL_export_geometry(create_sample_part(), file, format), 0);
        const std::string whole = contents();
        const std::string changed =
            std::regex_replace(whole, std::regex(pattern), replacement, std::regex_constants::format_first_only);
        EXPECT_TRUE(changed != whole);
        EXPECT_EQ(CFI_replace_file(file, changed), 0);
        tag_t opened = NULL_TAG;
        KQ_PART_load_status_s status;
        EXPECT_EQ(PART_load(file, &opened, &status), 0);
        *warning = status.entries.empty() ? 0 : status.entries.front().code;
        return opened;
    }
};
using DamagedStep = DamagedFile;
using DamagedIges = DamagedFile;
INSTANTIATE_TEST_SUITE_P(, DamagedStep, testing::Values(Zelt::step_214));
INSTANTIATE_TEST_SUITE_P(, DamagedIges, testing::Values(Zelt::iges));

TEST_P(DamagedStep, TellsOfWhatItLacks) {
    const std::pair<const char*, const char*> damages[] = {{"#[0-9]+ = ADVANCED_FACE[^;]*;", ""},
                                                           {"ADVANCED_FACE", "ADVANCED_FXCE"},
                                                           {"CLOSED_SHELL\\('',\\(#[0-9]+,", "CLOSED_SHELL('',("},
                                                           {"VERTEX_POINT[^=]*= CARTESIAN_POINT\\('',\\(", "$&9"}};
    for (const auto& [pattern, replacement] : damages) {
        int warning = 0;
        PART_close(open_changed(pattern, replacement, &warning));
        EXPECT_EQ(warning, Zelt::incomplete_file) << pattern;
    }
}

TEST_P(DamagedStep, WithAPointFarAwayCanBeMeasured) {
    int warning = 0;
    const tag_t part = open_changed("\\(74\\.,", "(1.E+155,", &warning);
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (!entity->GetWhole()) Zelt::distance(entity->GetShape(), *Zelt::point({1, 2, 3}));  // it only must return
}

TEST_P(DamagedStep, DoesNotTakeAllTheMemory) {
    ASSERT_EQ(MODL_export_geometry(create_sample_part(), file, format), 0);
    const std::string whole = contents(), coordinate = "(74.,";
    ASSERT_THAT(whole, HasSubstr(coordinate));
    std::string nested = whole;
    nested.insert(whole.find(coordinate) + 4, std::string(60'000, '['));
    EXPECT_EQ(Zelt::read(format, nested).error.code, Zelt::unreadable_file);
    constexpr long most_kilobytes = 1'000'000;
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    EXPECT_LT(used.ru_maxrss, most_kilobytes);
}

// Its circle has no radius, and so no end.
TEST_P(DamagedIges, IsShownButForTheDamagedFaces) {
    int warning = 0;
    const tag_t part = open_changed("100,0.,0.,0.,4.,0.,4.,0.;", "100,0.,0.,0.,0.,0.,4.,0.;", &warning);
    EXPECT_EQ(warning, Zelt::incomplete_file);
    for (const RM_entity* entity : RM_ask_entities_of_part(part)) {
        if (entity->GetWhole() || entity->GetType() != RM_solid) continue;
        const auto mesh = Zelt::mesh(entity->GetShape());
        ASSERT_TRUE(mesh);
        EXPECT_GT((*mesh)->pieces.size(), 10u);
    }
}

TEST_P(Exchange, ABadFileChangesNothing) {
    EXPECT_EQ(MODL_export_geometry(part, file, format), Zelt::nothing_there);
    EXPECT_NE(MODL_import_geometry(part, file, format), 0);  // there is none
    const tag_t spacer = create_inch_part();
    ASSERT_EQ(MODL_export_geometry(spacer, file, format), 0);
    const std::string whole = contents();
    for (const std::string& bad : {std::string(), std::string("A letter.\n"), whole.substr(0, whole.size() * 9 / 10)}) {
        ASSERT_EQ(CFI_replace_file(file, bad), 0);
        EXPECT_EQ(MODL_import_geometry(part, file, format), Zelt::unreadable_file);
    }
    EXPECT_THAT(FREC_ask_features_of_part(part), IsEmpty());
}

}  // namespace
