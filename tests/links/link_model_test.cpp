#include <filesystem>
#include <numbers>

#include "clipkit/clipboard.h"
#include "featurecore/delete_cm.h"
#include "featureops/exchange.h"
#include "featureops/hole.h"
#include "gaugework/properties.h"
#include "groupwork/copy.h"
#include "modelaid/looks.h"
#include "modelstore/layer_states.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "shapeops/linked_part.h"
#include "spacework/csystem.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"
#include "zelt/imprint.h"

using namespace QDS;
using testing::ElementsAre, testing::IsEmpty;
using Trouble = EXTRACT_trouble;

namespace {

const Zelt::Shape& shape(tag_t entity) { return TAG_ask<RM_entity>(entity)->GetShape(); }
double size(tag_t entity) { return std::round(Zelt::mass(shape(entity))->amount * 1000) / 1000; }
double size(const EXTRACT_link* link) { return size(link->GetOutputs().at(0)); }
std::vector<double> rounded(Zelt::Vec3 a) {
    return {std::round(a.x * 1e6) / 1e6, std::round(a.y * 1e6) / 1e6, std::round(a.z * 1e6) / 1e6};
}
std::vector<double> centre(tag_t entity) {
    const Zelt::Form form = *Zelt::form(shape(entity));
    return rounded(form.endless || form.kind == Zelt::a_point ? form.at.origin : mass(shape(entity))->axes.origin);
}
std::vector<double> centre(const EXTRACT_link* link) { return centre(link->GetOutputs().at(0)); }

class Links : public TwoParts {
protected:
    using TwoParts::TwoParts;
    MODL_feature* drill() {
        auto* hole = make("Hole", {block}, {{"diameter", 4}, {"depth", 10}, {"x", 10}, {"y", 10}});
        EXPECT_EQ(UPDATE_do_update(), 0);
        return hole;
    }
    static MODL_feature* first_feature(tag_t part) {
        return dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(part).at(0));
    }
    static constexpr double bore = std::numbers::pi * 4 * 10;
};

TEST_F(Links, EachKindIsPlacedByTheComponentsAndFollows) {
    for (const char* type : {"Point", "Datum Axis", "Datum Plane"}) make(type, {block}, {{"x", 1}});
    const tag_t sketch = make("Sketch", {block}, {{"width", 6}, {"depth", 4}})->tag();
    UPDATE_do_update();
    const struct {
        tag_t source;
        const char* name;
        double x, y, z, z_afterwards;
    } cases[] = {{picked("Block body"), "Linked Body(1)", 90, 20, -45, -35},
                 {picked("Block top"), "Linked Face(2)", 90, 20, -40, -20},
                 {picked("Block side 1 / top"), "Linked Composite Curve(3)", 100, 20, -40, -20},
                 {picked("Point point"), "Linked Point(4)", 100, 1, -40, -20},
                 {picked("Datum Axis axis"), "Linked Datum Axis(5)", 100, 1, -40, -20},
                 {picked("Datum Plane plane"), "Linked Datum Plane(6)", 100, 1, -40, -20},
                 {picked(sketch), "Linked Sketch(7)", 100, 3, -40, -20}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const EXTRACT_link* made = link({.sources = {one.source}});
        const std::vector<tag_t> outputs = made->GetOutputs();
        EXPECT_EQ(made->GetUserObjectName(), one.name);
        EXPECT_THAT(centre(made), ElementsAre(one.x, one.y, one.z));
        const UNDO_change undone("Edit");
        ASSERT_EQ(set(block, height, "30"), 0);
        EXPECT_EQ(made->GetOutputs(), outputs);
        EXPECT_THAT(centre(made), ElementsAre(one.x, one.y, one.z_afterwards));
    }
}

TEST_F(Links, FollowEitherComponentWhenItMovesUnlessTheyArePositionIndependent) {
    const EXTRACT_link* placed = link("Block body");
    const EXTRACT_link* independent = link({.sources = {picked("Block body")}, .position_independent = true});
    EXPECT_EQ(placed->GetXform()->AskSourceComponent(target_component), source_component);
    EXPECT_EQ(placed->GetXform()->AskSourceComponent(add(target)), NULL_TAG);
    EXPECT_EQ(placed->GetXform()->GetContextAssembly(), assembly);
    EXPECT_THAT(EXTRACT_ask_links_of_source(picked("Block body"), *IP_create_xform(target, picked("Block top"))),
                ElementsAre(placed));

    OCC_set_place(source_component, {});
    UPDATE_do_update();
    EXPECT_THAT(centre(placed), ElementsAre(20, 10, -45));
    OCC_set_place(target_component, {{5, 0, 0}});
    UPDATE_do_update();
    EXPECT_THAT(centre(placed), ElementsAre(15, 10, 5));
    EXPECT_THAT(centre(independent), ElementsAre(20, 10, 5));
    EXPECT_EQ(IP_ask_status_of_tag(independent->tag()), IP_position_independent);
}

TEST_F(Links, ACoordinateSystemFollowsAndGoesWithItsLink) {
    tag_t original = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(source, CSYSTEM_value_s{{1, 2, 3}}, &original), 0);
    EXTRACT_link* made = link({.sources = {picked(original)}});
    const tag_t copy = made->GetOutput(original);
    EXPECT_EQ(EXTRACT_ask_link(copy), made);
    TAG_ask<CSYSTEM>(original)->SetValue({{1, 2, 4}});
    UPDATE_do_update();
    EXPECT_THAT(rounded(to_zelt(v6062(copy).origin)), ElementsAre(98, 1, -46));
    EXPECT_THAT(rounded(to_zelt(v6062(copy).axes.x)), ElementsAre(0, 1, 0));
    OM_delete_object(made);
    EXPECT_THAT(RM_ask_entities_of_part(target), IsEmpty());
}

TEST_F(Links, GoUpAndDownTheAssembly) {
    EXPECT_THAT(centre(link({assembly, {picked("Block body")}})), ElementsAre(90, 20, 5));
    const tag_t origin = RM_create_entity(assembly, *Zelt::point({}))->tag();
    EXPECT_THAT(centre(link({.sources = {origin}})), ElementsAre(0, 0, -50));
}

struct InchLinks : Links {
    InchLinks() : Links(PART_english) {}
};
TEST_F(InchLinks, KeepTheirTrueSize) {
    make("Datum Plane", {block});
    UPDATE_do_update();
    EXPECT_EQ(centre(link("Block body")), rounded({90 / 25.4, 20 / 25.4, -45 / 25.4}));
    EXPECT_EQ(centre(link("Datum Plane plane")), rounded({100 / 25.4, 0, -40 / 25.4}));
    EXPECT_NEAR(size(link({.sources = {picked("Block side 1 / top")}, .position_independent = true})), 40 / 25.4, 1e-3);
}

TEST_F(InchLinks, AreTrueInMetricPartsAndInMirrors) {
    const tag_t plane = RM_create_entity(target, *Zelt::datum_plane({1, 0, 0}, {1, 0, 0}))->tag();
    const tag_t seen = OCC_find_occurrence(target_component, plane);
    EXPECT_THAT(centre(link({source, {seen}})), ElementsAre(0, 100 - 25.4, 50));
    EXPECT_THAT(centre(link({.part = assembly, .sources = {picked("Block body")}, .mirror_plane = seen})),
                ElementsAre(-39.2, 20, 5));
}

TEST_F(Links, AMirroredBodyFollowsItsPlaneAndOutlivesIt) {
    RM_entity* plane = RM_create_entity(target, *Zelt::datum_plane({10, 0, 0}, {1, 0, 0}));
    const EXTRACT_link* mirrored = link({.sources = {picked("Block body")}, .mirror_plane = plane->tag()});
    EXPECT_THAT(centre(mirrored), ElementsAre(-70, 20, -45));
    EXPECT_EQ(size(mirrored), 8000);
    EXPECT_THAT(centre(mirrored->GetOutput(picked("Block top"))), ElementsAre(-70, 20, -40));

    plane->SetShape(*Zelt::datum_plane({}, {0, 0, 1}));
    UPDATE_do_update();
    OM_delete_object(plane);
    UPDATE_do_update();
    EXPECT_THAT(centre(mirrored), ElementsAre(90, 20, 45));
    EXPECT_EQ(IP_ask_reason_for_broken_status(mirrored->tag()), IP_mirror_missing);
}

TEST_F(Links, FacesKeepTheirTagsSoThatFeaturesOnThemSurvive) {
    const EXTRACT_link* body = link("Block body");
    const tag_t top = body->GetOutput(picked("Block top")), edge = body->GetOutput(picked("Block side 1 / top"));
    EXPECT_EQ(body->GetPairs().size(), 1u + 6 + 12);
    ASSERT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {90, 30, -40}, "4", {}}));
    drill();
    EXPECT_NEAR(size(body), 8000 - 2 * bore, 1e-3);
    EXPECT_EQ(body->GetSource(top), find("Block top")->tag());
    EXPECT_EQ(body->GetSource(edge), find("Block side 1 / top")->tag());
}

TEST_F(Links, AtATimestampLaterFeaturesDontCountButEditsDo) {
    const EXTRACT_link* body = link({.sources = {picked("Block body")}, .at_timestamp = true});
    const EXTRACT_link* face = link({.sources = {picked("Block top")}, .at_timestamp = true});
    drill();
    EXPECT_EQ(size(body), 8000);
    set(block, width, "50");
    EXPECT_EQ(size(body), 10000);
    EXPECT_EQ(size(face), 1000);
    EXPECT_EQ(body->GetTimestampFeature(), block);
    EXPECT_EQ(size(body->GetOutput(picked("Block top"))), 1000);
}

TEST_F(Links, SeveralFacesOrCurvesMakeOneLink) {
    const EXTRACT_link* faces = link({.sources = {picked("Block top"), picked("Block side 1")}});
    EXPECT_EQ(size(faces), 800 + 400);
    EXPECT_EQ(faces->GetPairs().size(), 2u + 7);
    const EXTRACT_link* curves = link({.sources = {picked("Block side 1 / top"), picked("Block side 2 / top")}});
    EXPECT_EQ(size(curves->GetOutput(picked("Block side 2 / top"))), 20);
}

TEST_F(Links, RefusalsChangeNothing) {
    make("Sphere", {}, {{"diameter", 5}});
    const tag_t copy = OCC_find_occurrence(target_component, link("Block body")->GetOutputs()[0]);
    const tag_t third = create("third");
    const tag_t its_copy = OCC_find_occurrence(add(third), link({third, {copy}})->GetOutputs()[0]);
    const tag_t round = picked(ES_solid_ask_faces(find("Sphere body")->tag())[0]), top = picked("Block top");
    const std::pair<EXTRACT_request_s, int> cases[] = {
        {{target, {}}, EXTRACT_cannot_link},
        {{target, {source_component}}, EXTRACT_cannot_link},
        {{target, {top, round}}, EXTRACT_not_together},
        {{target, {top, picked("Block body")}}, EXTRACT_other_kind},
        {{.part = target, .sources = {top}, .mirror_plane = round}, EXTRACT_bad_mirror},
        {{source, {copy}}, EXTRACT_circular},
        {{source, {its_copy}}, EXTRACT_circular}};
    for (const auto& [request, error] : cases) {
        const auto revision = TAG_ask<PART_part>(request.part)->GetRevision();
        EXPECT_EQ(EXTRACT_create(request, nullptr), error);
        EXPECT_EQ(TAG_ask<PART_part>(request.part)->GetRevision(), revision);
    }
    EXPECT_EQ(EXTRACT_create({source, {its_copy}, false}, nullptr), 0);  // a plain copy hangs on nothing
}

TEST_F(Links, WhatHappensToTheSourceShowsInTheStatusAndIsUndone) {
    EXTRACT_link* body = link("Block body");
    const struct {
        std::function<void()> happen;
        IP_status_e status;
        const char* text;
    } cases[] = {{[&] { OM_delete_object(block); }, IP_newly_broken, "Newly Broken (Source Deleted)"},
                 {[&] { OM_delete_object(block), body->AcceptBroken(); }, IP_broken, "Broken (Source Deleted)"},
                 {[&] { block->SetSuppressed(true); }, IP_inactive, "Inactive (Source Suppressed)"},
                 {[&] { OCC_suppress_component(source_component); }, IP_inactive, "Inactive (Component Suppressed)"},
                 {[&] { OM_delete_object(PART_ask_shown<OCC_instance>(source_component)); }, IP_newly_broken,
                  "Newly Broken (Assembly Changed)"},
                 {[&] { PART_close(source); }, IP_not_loaded, "Source File Not Found"},
                 {[&] { body->Break(), edit(block, height, "30"); }, IP_broken, "Broken"}};
    for (const auto& [happen, status, text] : cases) {
        {
            const UNDO_change undone("Change");
            happen();
            EXPECT_EQ(UPDATE_do_update(), 0);
            EXPECT_EQ(IP_ask_status_of_tag(body->tag()), status) << text;
            EXPECT_EQ(body->GetStatusText(), text);
            EXPECT_EQ(size(body), 8000);
            EXPECT_EQ(body->GetSourceName(), "Block body");
        }
        EXPECT_EQ(body->GetStatusText(), "Up to Date") << text;
    }
}

TEST_F(Links, WhatIsHeldBackCatchesUpWhenItIsLetGo) {
    EXTRACT_link* body = link("Block body");
    const std::function<void(bool)> ways[] = {[&](bool on) { body->SetFrozen(on); }, DUC_set_interpart_delay,
                                              [&](bool on) { (on ? DUC_freeze_part : DUC_unfreeze_part)(target); }};
    for (const auto& hold : ways) {
        const UNDO_change undone("Edit");
        hold(true);
        find("Block body")->SetColor(3);
        UPDATE_do_update();
        EXPECT_FALSE(body->IsOutOfDate());
        set(block, height, "30");
        EXPECT_TRUE(DUC_is_part_out_of_date(target) && DUC_is_object_delayed(body->tag()));
        EXPECT_EQ(size(body), 8000);
        hold(false);
        UPDATE_do_update();
        EXPECT_EQ(size(body), 24000);
        EXPECT_FALSE(body->IsOutOfDate());
    }
}

TEST_F(Links, ABrokenLinkIsRepairedWithAnotherSource) {
    EXTRACT_link* curve = link("Block side 1 / top");
    const tag_t output = curve->GetOutputs()[0];
    curve->Break();
    EXPECT_EQ(curve->Redefine({.sources = {picked("Block top")}}), EXTRACT_other_kind);
    EXPECT_EQ(curve->Redefine({.sources = {output}}), EXTRACT_circular);
    EXPECT_EQ(curve->Redefine({.sources = {picked("Block side 2 / top")}}), 0);
    set(block, depth, "25");
    EXPECT_EQ(size(output), 25);
}

// A supplied body lists its faces in an order of its own, and has other sizes.
TEST_F(Links, AnotherBodyTakesOverEachFaceWhereItLies) {
    const Zelt::Frame upside_down{{0, 20, 12}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    MODL_feature* supplied =
        MODL_create_body(source, "Supplied", *Zelt::moved(Zelt::block(1, {}, {40, 20, 12})->shape, upside_down));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto normals = [](const EXTRACT_link* body) {
        std::map<tag_t, std::vector<double>> found;
        for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0]))
            found[face] = rounded(Zelt::project(shape(face), mass(shape(face))->axes.origin)->normal);
        return found;
    };
    for (const std::optional<Zelt::Frame>& mirror : {std::optional<Zelt::Frame>{}, {Zelt::Frame{}}}) {
        EXTRACT_link* body = link({.sources = {picked("Block body")}, .fixed_mirror = mirror});
        const auto before = normals(body);
        ASSERT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}, .fixed_mirror = mirror}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(size(body), 9600);
        EXPECT_EQ(normals(body), before);
    }
}

TEST_F(Links, AnotherSheetTakesOverEachBoreWhereItLies) {
    const auto supply = [&](double first, double second) {
        Zelt::Profile profile{{"border", *Zelt::arc({{20, 10, 0}}, 18)}};
        for (const double x : {first, second})
            profile.push_back({"bore " + std::to_string(profile.size()), *Zelt::arc({{x, 10, 0}}, 2)});
        MODL_feature* supplied = MODL_create_body(source, "Supplied", Zelt::sheet(1, profile)->shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return picked(supplied->GetBody()->tag());
    };
    EXTRACT_link* body = link({.sources = {supply(10, 30)}});
    const auto ask_places = [&] {
        std::map<tag_t, std::vector<double>> places;
        for (const tag_t edge : ES_ask_edges_of_face(ES_solid_ask_faces(body->GetOutputs()[0])[0]))
            places[edge] = rounded(mass(shape(edge))->axes.origin);
        return places;
    };
    const auto before = ask_places();
    EXPECT_EQ(before.size(), 3);
    ASSERT_EQ(body->Redefine({.sources = {supply(30, 10)}}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(ask_places(), before);
}

// By as much as its bores lie apart, or its faces.
TEST_F(Links, ABodyThatLiesElsewhereIsTakenOverAsAWhole) {
    EXTRACT_link* body = link("Block body");
    Zelt::Body plate = *Zelt::block(1, {}, {60, 20, 5});
    for (const double x : {10., 30.})
        plate = *Zelt::hole(2, plate, {{x, 10, 5}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 2, 5);
    const auto take = [&](Zelt::Vec3 way) {
        MODL_feature* supplied = MODL_create_body(source, "Supplied", *Zelt::moved(plate.shape, {way}));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        const Zelt::Vec3 origin = Zelt::box(shape(body->GetOutputs()[0]))->a;
        std::map<tag_t, std::vector<double>> places;
        for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0]))
            places[face] = rounded(mass(shape(face))->axes.origin - origin);
        return places;
    };
    const auto before = take({});
    EXPECT_EQ(before.size(), 8);
    for (const Zelt::Vec3 way : {Zelt::Vec3{0, 0, 5}, {20, 0, 0}, {-60, 3, -5}, {500, 0, 0}})
        EXPECT_EQ(take(way), before);
}

TEST_F(Links, NumberTheFacesOfASuppliedBodyAsItDoes) {
    Zelt::Body plate = *Zelt::block(1, {}, {60, 20, 5});
    for (int feature = 2; feature < 8; ++feature)
        plate = *Zelt::hole(feature, plate, {{7. * feature, 10, 5}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 2, 5);
    MODL_feature* supplied = MODL_create_body(source, "Supplied", plate.shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto number_of = [](tag_t face) {
        const std::string name = OM_ask_user_name(face);
        return name.substr(name.rfind(' '));
    };
    int faces = 0;
    for (const auto& [face, copy] : link({.sources = {picked(supplied->GetBody()->tag())}})->GetPairs()) {
        if (TAG_ask<RM_entity>(face)->GetSubtype() != RM_face) continue;
        EXPECT_EQ(number_of(copy), number_of(face));
        ++faces;
    }
    EXPECT_EQ(faces, 12);
}

// The supplier's next files have the second bore in pieces, not at all, or a hub or another bore instead. What was
// known of it waits for one that lies there again.
TEST_F(Links, AFaceThatAnotherBodyLacksWaitsForOneThatHasItAgain) {
    const auto drill_at = [](const std::vector<double>& places) {
        Zelt::Body plate = *Zelt::block(1, {}, {60, 20, 5});
        for (int feature = 1; const double x : places)
            plate = *Zelt::hole(++feature, plate, {{x, 10, 5}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 2, 5);
        return plate;
    };
    const Zelt::Body first = drill_at({10, 30}), without = drill_at({10});
    const Zelt::Body with_other = drill_at({10, 50}), back_beside = drill_at({10, 31});
    const auto wall_at = std::ranges::find(first.faces, "3:wall", &Zelt::Element::id);
    ASSERT_NE(wall_at, first.faces.end());
    const Zelt::Frame through_axis{{30, 10, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const Zelt::Body in_pieces =
        Zelt::imprint(4, first, {int(wall_at - first.faces.begin())}, through_axis, Zelt::on_faces_alone)->body;
    const Zelt::Body with_hub = *Zelt::combine(Zelt::unite, without, {*Zelt::cylinder(3, {{30, 10, 5}}, 2, 5)});
    EXPECT_GT(in_pieces.faces.size(), first.faces.size());
    const Zelt::Body elsewhere{.shape = *Zelt::moved(without.shape, {{5, 0, 0}})};

    EXTRACT_link* body = link("Block body");
    const auto take = [&](const Zelt::Body& supplied) {
        MODL_feature* made = MODL_create_body(source, "Supplied", supplied.shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(body->Redefine({.sources = {picked(made->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    take(first);
    const Zelt::Vec3 start = Zelt::box(shape(body->GetOutputs()[0]))->a;
    RM_entity* wall = nullptr;
    for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0]))
        if (Zelt::form(shape(face))->kind == Zelt::a_cylinder &&
            Zelt::length(mass(shape(face))->axes.origin - start) > 20)
            wall = TAG_ask<RM_entity>(face);
    ASSERT_TRUE(wall);
    wall->SetColor(181);
    const double area = size(wall->tag());
    EXPECT_NEAR(area, 2 * std::numbers::pi * 2 * 5, 1e-3);

    const std::pair<const Zelt::Body*, double> files[] = {
        {&in_pieces, area}, {&without, 0},   {&with_hub, 0}, {&with_other, 0},     {&first, area},
        {&in_pieces, area}, {&first, area},  {&without, 0},  {&back_beside, area}, {&with_other, 0},
        {&first, area},     {&elsewhere, 0}, {&first, area}};
    for (int number = 0; const auto& [file, expected] : files) {
        SCOPED_TRACE(++number);
        take(*file);
        double present = 0;
        for (const RM_entity* piece : RM_ask_present(wall))
            if (!piece->IsAsleep()) present += size(piece->tag());
        EXPECT_NEAR(present, expected, 2e-3);
        if (!expected) continue;
        DLOG__ja_data_t measured;
        measured.objects = {wall->tag()};
        double whole = 0, rim = 0;
        EXPECT_EQ(JAUTL_MEASURE_FACES_calculate_properties(&measured, &whole, &rim), 0);
        EXPECT_NEAR(rim, 2 * (2 * std::numbers::pi * 2), 1e-3);  // both circles, and no line between pieces
    }
}

TEST_F(Links, OpeningModifiesNothingUnlessTheSourceChangedMeanwhile) {
    drill();
    const tag_t wave = RM_create_entity(source, *Zelt::spline({{}, {5, 5, 1}, {10, 0, 3}}))->tag();
    link("Block body");
    link({.sources = {picked("Block top")}, .fixed_mirror = Zelt::Frame()});
    link({.sources = {picked(wave)}});
    save_and_close_all();
    target = open("target");
    EXPECT_FALSE(PART_ask_modified(target));

    PART_close(target);
    set(first_feature(open("source")), width, "50");
    save_and_close_all();
    const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
    EXPECT_NEAR(size(body), 10000 - bore, 1e-3);
    set(first_feature(open("source")), width, "60");
    EXPECT_NEAR(size(body), 12000 - bore, 1e-3);
}

TEST_F(Links, SayWhatBecameOfTheSourcesFile) {
    link("Block body");
    save_and_close_all();
    const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
    PART_close(open("source"));
    EXPECT_EQ(body->GetTrouble(), Trouble::not_loaded);
    ASSERT_EQ(CFI_rename_file(file("source"), file("away")), 0);
    EXPECT_EQ(body->GetTrouble(), Trouble::file_missing);

    part = create("source");
    make("Block", {}, {{"depth", 1}, {"height", 1}, {"width", 1}});
    UPDATE_do_update();
    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    const tag_t other = open("source");
    EXPECT_EQ(body->GetTrouble(), Trouble::source_replaced);
    EXPECT_EQ(size(body), 8000);

    PART_close(other);
    CFI_delete_file(file("source"));
    CFI_rename_file(file("away"), file("source"));
    open("source");
    EXPECT_EQ(body->GetTrouble(), Trouble::none);
}

TEST_F(Links, ADeletedSourceIsNotTakenForAReplacedFile) {
    save_and_close_all();
    target = open("target");
    part = open("source");
    link({.sources = {RM_create_entity(part, *Zelt::point({1, 2, 3}))->tag()}});
    save_and_close_all();
    const EXTRACT_link* point = IP_ask_links_of_part(open("target")).at(0);
    OM_delete_object(TAG_ask_pointer_of_tag(point->GetSources().at(0)));
    UPDATE_do_update();
    EXPECT_EQ(point->GetTrouble(), Trouble::source_deleted);
    save_and_close_all();
    point = IP_ask_links_of_part(open("target")).at(0);
    EXPECT_EQ(point->GetTrouble(), Trouble::source_deleted);
    EXPECT_THAT(centre(point), ElementsAre(1, 2, 3));
}

TEST_F(Links, KeepTheirGeometryWhileAFileIsAwayAndCatchUpWhenItIsBack) {
    link("Block body");
    save_and_close_all();
    double volume = 8000;
    for (const auto& [name, trouble] :
         {std::pair{"source", Trouble::file_missing}, {"assembly", Trouble::not_loaded}}) {
        SCOPED_TRACE(name);
        set(first_feature(open("source")), width, std::to_string(volume / 100));
        save_and_close_all();
        ASSERT_EQ(CFI_rename_file(file(name), file("away")), 0);
        const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
        EXPECT_EQ(body->GetTrouble(), trouble);
        EXPECT_EQ(size(body), volume);
        save_and_close_all();

        body = IP_ask_links_of_part(open("target")).at(0);
        ASSERT_EQ(CFI_rename_file(file("away"), file(name)), 0);
        open(name);
        EXPECT_EQ(body->GetStatusText(), "Up to Date");
        EXPECT_EQ(size(body), volume *= 2);
        save_and_close_all();
    }
}

TEST_F(Links, KeepASourceThatIsSavedAfterThem) {
    for (const char* source : {"Block body", "Block top", "Block side 1 / top"}) link(source);
    for (const tag_t user : {target, assembly}) ASSERT_EQ(PART_save(user), 0);
    for (const tag_t user : {target, assembly}) PART_close(user);
    for (const bool is_away : {true, false}) {
        block->SetSuppressed(is_away);
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    save_and_close_all();
    for (const EXTRACT_link* link : IP_ask_links_of_part(open("target")))
        EXPECT_EQ(link->GetStatusText(), "Up to Date");
}

TEST_F(Links, TellWhetherTheSourceOrTheAssemblyIsNotLoaded) {
    link("Block body");
    save_and_close_all();
    const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
    PART_close(PART_ask_part_of_filename(file("assembly")));
    EXPECT_EQ(body->GetStatusText(), "Assembly Not Loaded");
    EXPECT_EQ(body->GetXform()->GetMissingFile(), file("assembly"));
    PART_close(PART_ask_part_of_filename(file("source")));
    EXPECT_EQ(body->GetStatusText(), "Source Not Loaded");
}

TEST_F(Links, AreOutOfDateWhenTheSourceChangesWhileOnlyTheAssemblyIsAway) {
    link("Block body");
    save_and_close_all();
    const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
    PART_close(PART_ask_part_of_filename(file("assembly")));
    MODL_feature* changed = first_feature(open("source"));
    EXPECT_FALSE(body->IsOutOfDate());
    {
        const UNDO_change undone("Edit");
        ASSERT_EQ(set(changed, width, "50"), 0);
        EXPECT_TRUE(body->IsOutOfDate());
    }
    EXPECT_EQ(UPDATE_do_update(), 0);  // which hears that the source is as before
    EXPECT_FALSE(body->IsOutOfDate());
    ASSERT_EQ(set(changed, width, "50"), 0);
    EXPECT_TRUE(body->IsOutOfDate());
    open("assembly");
    EXPECT_FALSE(body->IsOutOfDate());
    EXPECT_EQ(size(body), 10000);
}

TEST_F(Links, APartMadeOfAnAssemblyHasItsBodiesInTheirPlaces) {
    const tag_t copy = IP_create_new_link_part(assembly, file("copy"), "Model");
    const std::vector<EXTRACT_link*> bodies = IP_ask_links_of_part(copy);
    ASSERT_EQ(bodies.size(), 1);
    EXPECT_THAT(centre(bodies[0]), ElementsAre(90, 20, 5));
    ASSERT_EQ(set(block, height, "30"), 0);
    EXPECT_THAT(centre(bodies[0]), ElementsAre(90, 20, 15));
}

TEST_F(Links, APartMadeOfAnAssemblyGetsWhatThatIsGivenLater) {
    const tag_t copy = IP_create_new_link_part(assembly, file("copy"), "Model", {.fixed = Zelt::Frame()});
    const auto places = [](tag_t part) {
        std::vector<std::vector<double>> places;
        for (const EXTRACT_link* body : IP_ask_links_of_part(part)) places.push_back(centre(body));
        return places;
    };
    using Place = std::vector<double>;
    const Place first{90, 20, -5}, later{80, 20, -5};
    const auto add_block = [&] {
        make("Block", {}, {{"depth", 40}, {"height", 10}, {"width", 40}});
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(places(copy), ElementsAre(first, later));
    };
    {
        const UNDO_change undone("Edit");
        add_block();
    }
    EXPECT_THAT(places(copy), ElementsAre(first));
    add_block();

    UPDATE_log_entity_to_delete(IP_ask_links_of_part(copy).at(0)->tag());  // it isn't wanted there, and stays away
    ASSERT_EQ(UPDATE_do_update(), 0);
    add(source, {{0, 0, 200}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto in_the_end = ElementsAre(later, Place{20, 10, -205}, Place{20, 20, -205});
    EXPECT_THAT(places(copy), in_the_end);
    save_and_close_all();
    EXPECT_THAT(places(open("copy")), in_the_end);
}

// Not even a copy of its source's file, which has the same id.
TEST_F(Links, APartMadeOfAnotherOneFollowsNoPartToWhichItsLinkIsLed) {
    const tag_t copy = IP_create_new_link_part(source, file("copy"), "Model");
    ASSERT_EQ(PART_save(source), 0);
    std::filesystem::copy_file(file("source"), file("other"));
    part = open("other");
    MODL_feature* wanted = make("Block", {}, {{"depth", 10}, {"height", 10}, {"width", 10}});
    make("Block", {}, {{"depth", 10}, {"height", 20}, {"width", 10}}, "Unwanted");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t body = wanted->GetBody()->tag();
    ASSERT_EQ(IP_ask_links_of_part(copy).at(0)->Redefine({.sources = {body}, .position_independent = true}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    UPDATE_log_entity_to_delete(wanted->tag());
    ASSERT_EQ(UPDATE_do_update(), 0);
    save_and_close_all();

    const std::vector<EXTRACT_link*> links = IP_ask_links_of_part(open("copy"));
    ASSERT_EQ(links.size(), 1);
    EXPECT_EQ(links[0]->GetTrouble(), Trouble::source_deleted);
    EXPECT_EQ(size(links[0]), 1000);
}

// In which the user has picked the same body again.
TEST_F(Links, APartMadeOfAnAssemblyFollowsNoneThatHoldsBoth) {
    const tag_t copy = IP_create_new_link_part(assembly, file("copy"), "Model");
    const tag_t made_of = std::exchange(assembly, create("both")), other = create("other");
    const tag_t component = add(made_of);
    add(copy);
    add(other);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(assembly);
    source_component = OCC_find_child_part_occ_for_instance(component, OCC_ask_instance_of_part_occ(source_component));
    ASSERT_EQ(IP_ask_links_of_part(copy).at(0)->Redefine({.sources = {picked("Block body")}}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const auto& [changed, count] : {std::pair{other, 1}, {source, 2}}) {
        part = changed;
        make("Block", {}, {{"depth", 10}, {"height", 10}, {"width", 10}}, "Later");
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(IP_ask_links_of_part(copy).size(), count);
    }
}

TEST_F(Links, APartMadeOfAnotherOneHidesWhatThatHides) {
    constexpr int hidden = 2;
    ES_layer_move_entity(block->GetBody()->tag(), hidden);
    ASSERT_TRUE(PART_set_layer_state(source, hidden, LAYER_invisible));
    const tag_t copy = IP_create_new_link_part(source, file("copy"), "Model");
    const int layer = ES_ask_entity_layer(IP_ask_links_of_part(copy).at(0)->GetOutputs().at(0));
    EXPECT_EQ(PART_ask_layer_state(copy, layer), LAYER_invisible);
}

TEST_F(Links, APartMadeOfAnAssemblyHidesWhatIsHiddenThere) {
    int copies = 0;
    const auto is_hidden_in_copy = [&] {
        const tag_t copy = IP_create_new_link_part(assembly, file(std::to_string(++copies)), "Model");
        return MODL_ask_exported(copy).objects.empty();
    };
    EXPECT_FALSE(is_hidden_in_copy());
    for (const tag_t hidden : {block->GetBody()->tag(), picked("Block body"), source_component}) {
        const UNDO_change undone("Hide");
        LOOK_set_blanked(hidden, true);
        EXPECT_TRUE(is_hidden_in_copy());
    }

    constexpr int hidden_layer = 2, shown_layer = 3;
    ASSERT_TRUE(PART_set_layer_state(assembly, hidden_layer, LAYER_invisible));
    const tag_t instance = OCC_ask_instance_of_part_occ(source_component), body = picked("Block body");
    ES_layer_move_entity(instance, hidden_layer);
    EXPECT_TRUE(is_hidden_in_copy());
    ES_layer_move_entity(instance, shown_layer);
    LOOK_set(body, LOOK_layer, hidden_layer);
    EXPECT_TRUE(is_hidden_in_copy());
    ES_layer_move_entity(block->GetBody()->tag(), hidden_layer);
    LOOK_set(body, LOOK_layer, shown_layer);
    EXPECT_FALSE(is_hidden_in_copy());
}

TEST_F(Links, APartMadeOfAnAssemblyHidesWhatIsHiddenThereAsSoonAsItHasCome) {
    constexpr int hidden_layer = 2;
    ASSERT_TRUE(PART_set_layer_state(assembly, hidden_layer, LAYER_invisible));
    const tag_t copy = IP_create_new_link_part(assembly, file("copy"), "Model");
    const tag_t added = add(source, {{0, 0, 100}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(MODL_ask_exported(copy).objects.size(), 2);
    ES_layer_move_entity(OCC_ask_instance_of_part_occ(added), hidden_layer);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(MODL_ask_exported(copy).objects.size(), 1);

    constexpr int hidden_since = 3;
    ASSERT_TRUE(PART_set_layer_state(assembly, hidden_since, LAYER_invisible));
    ES_layer_move_entity(block->GetBody()->tag(), hidden_since);
    add(source, {{0, 0, 200}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(MODL_ask_exported(copy).objects.size(), 1);
    ES_layer_move_entity(block->GetBody()->tag(), 1);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(MODL_ask_exported(copy).objects.size(), 2);
}

TEST_F(Links, APartMadeOfAnAssemblyHasTheColoursThatItGivesItsComponents) {
    for (const auto& [coloured, colour] : {std::pair{source_component, 36}, {picked("Block body"), 181}}) {
        LOOK_set(coloured, LOOK_color, colour);
        const tag_t copy = IP_create_new_link_part(assembly, file(std::to_string(colour)), "Model");
        EXPECT_EQ(ES_ask_entity_color(IP_ask_links_of_part(copy).at(0)->GetOutputs().at(0)), colour);
    }
}

TEST_F(Links, APartMadeOfAnAssemblyHasTheColoursThatTheUserSeesOnFacesThere) {
    find("Block top")->SetColor(186);
    const auto see = [&](const char* name) {
        const tag_t copy = IP_create_new_link_part(assembly, file(name), "Model");
        return ES_ask_entity_color(IP_ask_links_of_part(copy).at(0)->GetOutput(find("Block top")->tag()));
    };
    EXPECT_EQ(see("its own"), 186);
    LOOK_set(source_component, LOOK_color, 36);
    EXPECT_EQ(see("the component's"), 36);
    LOOK_set(picked("Block top"), LOOK_color, 211);
    EXPECT_EQ(see("painted there"), 211);
}

TEST_F(Links, APartMadeOfAnotherOneShowsWhatIsCopiedThereAsThatDoes) {
    const tag_t copy = IP_create_new_link_part(source, file("copy"), "Model"),
                further = IP_create_new_link_part(copy, file("further"), "Model"), other = create("other");
    MODL_feature* made_there = MODL_create_body(other, "Body", block->GetBody()->GetShape());
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* body = made_there->GetBody();
    body->SetName("air");
    body->SetColor(181);
    body->SetLayer(7);
    body->SetBlanked(true);
    ASSERT_EQ(ASSY_copy_objects({body->tag()}, source, {.original_layers = true}), 0);
    for (const tag_t linked : {copy, further}) {
        const EXTRACT_link* made = IP_ask_links_of_part(linked).at(1);
        const auto* output = TAG_ask<RM_entity>(made->GetOutputs().at(0));
        EXPECT_EQ(made->GetUserObjectName(), "air");
        EXPECT_EQ(output->GetColor(), 181);
        EXPECT_EQ(output->GetLayer(), 7);
        EXPECT_TRUE(output->IsBlanked());
    }

    // What comes back from a cut finds its link, with the colour that this has got.
    CONTEXT_set_root_part(source);
    const tag_t own = IP_ask_links_of_part(copy).at(0)->GetOutputs().at(0);
    ES_write_color(own, 36);
    ASSERT_EQ(CLIP_export({.part = source, .objects = {block->tag()}, .cut = true}), 0);
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    EXPECT_EQ(ES_ask_entity_color(own), 36);
}

// Bodies by their number, in the copy and in a copy of that.
TEST_F(Links, APartMadeOfAnotherOneHasEachOfItsBodiesOnce) {
    CONTEXT_set_root_part(source);
    const tag_t copy = IP_create_new_link_part(source, file("copy"), "Model"),
                further = IP_create_new_link_part(copy, file("further"), "Model");
    const auto count = [&] {
        const auto sound = [](const EXTRACT_link* link) { return link->GetTrouble() == Trouble::none; };
        return std::vector{std::ranges::count_if(IP_ask_links_of_part(copy), sound),
                           std::ranges::count_if(IP_ask_links_of_part(further), sound)};
    };
    const auto add_block = [&] {
        make("Block", {}, {{"depth", 40}, {"height", 10}, {"width", 40}});
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    ASSERT_EQ(CLIP_export({.part = source, .objects = {block->tag()}, .cut = true}), 0);
    EXPECT_THAT(count(), ElementsAre(0, 1));
    ASSERT_EQ(CLIP_paste(source, nullptr), 0);
    EXPECT_THAT(count(), ElementsAre(1, 1));
    add_block();
    EXPECT_THAT(count(), ElementsAre(2, 2));

    DUC_freeze_part(copy);
    add_block();
    EXPECT_THAT(count(), ElementsAre(2, 2));
    save_and_close_all();
    DUC_unfreeze_part(open("copy"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(IP_ask_links_of_part(open("copy")).size(), 3);
}

// As a quarter that is mirrored twice: the first image has one half, the second has both of them.
TEST_F(Links, APartMadeOfAnAssemblyMayStandInThat) {
    const auto count = [&](const char* name) {
        return IP_ask_links_of_part(PART_ask_part_of_filename(file(name))).size();
    };
    for (const char* image : {"left", "front"}) {
        add(IP_create_new_link_part(assembly, file(image), "Model", {.fixed = Zelt::Frame()}));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    EXPECT_THAT(std::vector({count("left"), count("front")}), ElementsAre(1, 2));
    save_and_close_all();
    open("assembly");
    part = PART_ask_part_of_filename(file("source"));
    make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(std::vector({count("left"), count("front")}), ElementsAre(2, 4));
}

TEST_F(Links, APartInTheAssemblyThatItCopiesHasAllElseThatIsThere) {
    const tag_t other = part = create("other");
    make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t image = IP_create_new_link_part(assembly, file("image"), "Model"),
                of_other = IP_create_new_link_part(other, file("of other"), "Model");
    ASSERT_EQ(OCC_add_instance(other, image, {}), 0);
    add(of_other);
    const tag_t component = add(image);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto count = [&](tag_t linked) { return IP_ask_links_of_part(linked).size(); };
    EXPECT_THAT(std::vector({count(image), count(of_other)}), ElementsAre(2, 2));

    const EXTRACT_link* first = IP_ask_links_of_part(image).at(0);
    link({.sources = {OCC_find_occurrence(component, first->GetOutputs().at(0))}});
    link({.sources = {picked(block->GetBody()->tag())}});  // its image comes, though that of the link above can't
    EXPECT_EQ(count(image), 3);
}

TEST_F(Links, APartMadeOfAnAssemblyGetsTheFirstBodyOfAComponent) {
    const tag_t copy = IP_create_new_link_part(assembly, file("copy"), "Model");
    part = target;
    make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(IP_ask_links_of_part(copy).size(), 2);
}

TEST_F(Links, FollowASourceThatIsSavedUnderAnotherName) {
    link("Block body");
    ASSERT_EQ(PART_save_as(source, file("renamed")), 0);
    save_and_close_all();
    const EXTRACT_link* body = IP_ask_links_of_part(open("target")).at(0);
    EXPECT_EQ(body->GetSourceFile(), file("renamed"));
    set(first_feature(open("renamed")), width, "50");
    EXPECT_EQ(size(body), 10000);
}

TEST_F(Links, BeingOutOfDateIsUndoneAndFoundAgainAtOpening) {
    EXTRACT_link* body = link("Block body");
    body->SetFrozen(true);
    {
        const UNDO_change undone("Edit");
        set(block, height, "30");
    }
    EXPECT_EQ(body->GetStatusText(), "Frozen");
    set(block, height, "30");
    {
        const UNDO_change undone("Unfreeze");
        body->SetFrozen(false);
        UPDATE_do_update();
    }
    EXPECT_EQ(body->GetStatusText(), "Frozen (Out of Date)");
    save_and_close_all();
    body = IP_ask_links_of_part(open("target")).at(0);
    EXPECT_EQ(body->GetStatusText(), "Frozen (Out of Date)");
    EXPECT_EQ(size(body), 8000);
    body->SetFrozen(false);
    UPDATE_do_update();
    EXPECT_EQ(size(body), 24000);
}

TEST_F(Links, ASuppressedOneCatchesUpAndABrokenOneOpensAlone) {
    EXTRACT_link* body = link("Block body");
    body->SetSuppressed(true);
    set(block, height, "30");
    body->SetSuppressed(false);
    UPDATE_do_update();
    EXPECT_EQ(size(body), 24000);
    body->Break();
    save_and_close_all();
    EXPECT_EQ(size(IP_ask_links_of_part(open("target")).at(0)), 24000);
    EXPECT_EQ(PART_ask_parts().size(), 1u);
}

TEST_F(Links, ACircleThroughAMirrorIsRefused) {
    const tag_t own = RM_create_entity(target, *Zelt::datum_plane({}, {1, 0, 0}))->tag();
    const tag_t mirrored =
        link({.part = source, .sources = {find("Block body")->tag()}, .mirror_plane = own})->GetOutputs()[0];
    EXPECT_EQ(EXTRACT_create({target, {picked(mirrored)}}, nullptr), EXTRACT_circular);
    const tag_t derived = link({source, {own}})->GetOutputs()[0];
    EXPECT_EQ(
        EXTRACT_create({.part = target, .sources = {picked("Block body")}, .mirror_plane = picked(derived)}, nullptr),
        EXTRACT_circular);
}

TEST_F(Links, ACircleThatLaterFeaturesCloseEndsTheUpdate) {
    EXTRACT_link* there = link("Block body");
    part = target;
    MODL_feature* other = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    UPDATE_do_update();
    OCC_set_place(source_component, {{5, 0, 50}});
    EXTRACT_link* back = link({.part = source, .sources = {other->GetBody()->tag()}, .position_independent = true});
    make("Unite", {other, there});
    EXPECT_EQ(UPDATE_do_update(), 0);
    part = source;
    make("Unite", {block, back});
    EXPECT_EQ(UPDATE_do_update(), UPDATE_in_circles);
}

TEST_F(Links, AChangeRunsDownALongChainOfPartsAndTouchesNoOtherLink) {
    make("Sphere", {}, {{"diameter", 5}});
    UPDATE_do_update();
    const EXTRACT_link* other = link("Sphere body");
    const EXTRACT_link* last = link("Block side 1 / top");
    for (int i = 0; i < 25; ++i) last = link({create("next " + std::to_string(i)), last->GetOutputs()});
    ASSERT_EQ(set(block, width, "45"), 0);
    EXPECT_EQ(size(last), 45);
    EXPECT_EQ(other->GetGiven()->revision, 1);
}

TEST_F(Links, ADeleteKnowsWhichOfThemItBreaks) {
    const EXTRACT_link* face = link("Block top");
    const tag_t plane = RM_create_entity(target, *Zelt::datum_plane({}, {1, 0, 0}))->tag();
    const EXTRACT_link* mirrored =
        link({.sources = {picked("Block body")}, .position_independent = true, .mirror_plane = plane});
    const std::pair<tag_t, const EXTRACT_link*> cases[] = {{find("Block top")->tag(), face},
                                                           {OCC_ask_instance_of_part_occ(source_component), face}};
    for (const auto& [deleted, loser] : cases) {
        const auto broken = DELETE_CM_ask_broken_links({deleted});
        ASSERT_EQ(broken.size(), 1u);
        EXPECT_EQ(broken[0].user, loser);
    }
    EXPECT_EQ(DELETE_CM_ask_affected_frecs({plane}), QDS::OM::Set{mirrored->tag()});
}

TEST_F(Links, AMirroredLinkStaysSoWhenItIsEditedWithoutItsPlane) {
    RM_entity* plane = RM_create_entity(target, *Zelt::datum_plane({10, 0, 0}, {1, 0, 0}));
    EXTRACT_link* mirrored = link({.sources = {picked("Block body")}, .mirror_plane = plane->tag()});
    OM_delete_object(plane);
    UPDATE_do_update();
    EXTRACT_request_s request = mirrored->GetRequest();
    request.at_timestamp = true;
    ASSERT_EQ(mirrored->Redefine(request), 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(mirrored), ElementsAre(-70, 20, -45));
    EXPECT_EQ(mirrored->GetTrouble(), Trouble::none);
}

TEST_F(Links, AnEditKeepsTheComponentThatTheCopyWasMadeIn) {
    const tag_t second = add(target, {{0, 0, 80}});
    CONTEXT_set_work_occ(second);
    EXTRACT_link* face = link("Block top");
    CONTEXT_set_work_occ(target_component);
    ASSERT_EQ(face->Redefine({.sources = {picked("Block bottom")}}), 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(face->GetXform()->AskSourceComponent(second), source_component);
    EXPECT_THAT(centre(face), ElementsAre(90, 20, -80));
}

TEST_F(Links, ACopiedPartKeepsItsHistoryAndFollowsNothing) {
    EXTRACT_link* body = link("Block body");
    tag_t csys = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(source, CSYSTEM_value_s{{1, 2, 3}}, &csys), 0);
    const EXTRACT_link* frame = link({.sources = {picked(csys)}});
    const auto* edge = TAG_ask<RM_entity>(body->GetOutput(picked("Block side 1 / top")));
    part = target;
    make("Hole", {body}, {{"diameter", 4}, {"depth", 10}, {"x", 10}, {"y", 10}});
    make("Edge Blend", {body}, {{"radius", 1}})->AddEdge(edge);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double before = size(body);

    const tag_t copy = create("copy");
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(target), copy, {{{5, 0, 0}}}), 0);
    std::vector<std::string> types;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(copy)) types.push_back(feature->GetType());
    EXPECT_THAT(types, ElementsAre("Linked Body", "Linked Datum CSYS", "Hole", "Edge Blend"));
    const EXTRACT_link* copied = IP_ask_links_of_part(copy).at(0);
    const tag_t copied_frame = IP_ask_links_of_part(copy).at(1)->GetCoordinateSystem()->tag();
    const auto at = [](tag_t frame) { return to_zelt(v6062(frame)).origin; };
    EXPECT_EQ(at(copied_frame).x, at(frame->GetCoordinateSystem()->tag()).x + 5);
    EXPECT_EQ(std::ranges::count_if(
                  RM_ask_entities_of_part(copy),
                  [](const RM_entity* entity) { return entity->GetType() == RM_csys && !entity->IsInternal(); }),
              1);
    EXPECT_EQ(size(copied), before);
    EXPECT_EQ(copied->GetStatusText(), "Broken");
    EXPECT_EQ(copied->GetSourceName(), "Block body");
    part = source;
    EXPECT_EQ(set(block, height, "30"), 0);
    EXPECT_EQ(size(copied), before);
    const tag_t again = create("copy of the copy");
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(copy), again), 0);
    EXPECT_TRUE(IP_ask_links_of_part(again).at(1)->GetCoordinateSystem());
    save_and_close_all();
    EXPECT_EQ(size(IP_ask_links_of_part(open("copy")).at(0)), before);
}

TEST_F(Links, LackWhatHasFailedOnTheirSource) {
    const EXTRACT_link* all = link("Block body");
    const tag_t early = create("early"), again = create("again"), apart = create("apart");
    link({.part = early, .sources = {picked("Block body")}, .at_timestamp = true});
    MODL_feature* hole = drill();
    make("Block", {}, {{"depth", 5}, {"height", 5}, {"width", 5}}, "Other");
    ASSERT_EQ(UPDATE_do_update(), 0);
    link({.part = again, .sources = all->GetOutputs()});
    link({.part = apart, .sources = {picked("Other body")}});

    hole->SetSuppressed(true, SUP_by_failure);
    for (const tag_t lacking : {source, target, again, picked("Block body"), all->GetOutputs().at(0)})
        EXPECT_THAT(IP_ask_failed_features({lacking}), ElementsAre(hole->tag())) << OM_ask_user_name(lacking);
    for (const tag_t whole : {early, apart, picked("Other body")})
        EXPECT_THAT(IP_ask_failed_features({whole}), IsEmpty()) << OM_ask_user_name(whole);
}

}  // namespace
