// Objects that stand by themselves, how objects look, their layers and their user attributes.
#include "layerdesk/layer.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;
using testing::Optional;
using testing::StartsWith;

namespace {

class Displayable : public Model {
protected:
    void SetUp() override { CONTEXT_set_root_part(part); }
    RM_entity* add_point() const { return RM_create_entity(part, *Zelt::point({})); }
    MODL_feature* add_block() {
        MODL_feature* block = make("Block", {}, {{"depth", 1}, {"height", 1}, {"width", 1}});
        UPDATE_do_update();
        return block;
    }
};

TEST_F(Displayable, AShapeStandsByItselfAsWhatItIs) {
    using namespace Zelt;
    const struct {
        Result<Shape> shape;
        int type, subtype;
        const char* name;
        Vec3 on_it;
    } cases[] = {
        {point({1, 2, 3}), RM_point, 0, "Point ", {1, 2, 3}},
        {line({}, {2}), RM_line, 0, "Line ", {1}},
        {arc({}, 5, 0, 2), RM_arc, 0, "Arc ", {3, 4}},
        {ellipse({}, 5, 2), RM_conic, RM_ellipse, "Ellipse ", {0, -2}},
        {parabola({}, 2, -8, 8), RM_conic, RM_parabola, "Parabola ", {8, 8}},
        {hyperbola({}, 4, 4, -3, 3), RM_conic, RM_hyperbola, "Hyperbola ", {5, 3}},
        {spline({{}, {1, 1, 1}, {2, 0, 1}, {3, 3, 3}}), RM_spline, 0, "Spline ", {2, 0, 1}},
        {datum_axis({}, {1}), RM_datum_axis, 0, "Axis ", {900}},
        {datum_plane({}, {1}), RM_datum_plane, 0, "Plane ", {0, 900, 900}},
    };
    for (const auto& [shape, type, subtype, name, on_it] : cases) {
        const RM_entity* entity = RM_create_entity(part, *shape);
        ASSERT_TRUE(entity) << name;
        EXPECT_EQ(RM_ask_entity_type(entity->tag()), type) << name;
        EXPECT_EQ(RM_ask_entity_subtype(entity->tag()), subtype) << name;
        EXPECT_THAT(entity->GetUserObjectName(), StartsWith(name));
        const auto ruler = distance(entity->GetShape(), *point(on_it));
        EXPECT_TRUE(ruler && length(ruler->a - ruler->b) < 1e-6) << name;
    }
    add_block();  // features leave them alone
    EXPECT_EQ(RM_ask_entities_of_part(part).size(), std::size(cases) + 1 + 6 + 12);
    EXPECT_FALSE(RM_create_entity(part, find("Block body")->GetShape()));
    EXPECT_FALSE(RM_create_entity(part, *spline({{1}, {1}})));
    EXPECT_FALSE(find("Block side 1 / top")->SetShape(*line({}, {1})));
}

TEST_F(Displayable, AFaceLooksLikeItsBodyUnlessItHasALookOfItsOwn) {
    const MODL_feature* block = add_block();
    RM_entity *body = find("Block body"), *top = find("Block top"), *bottom = find("Block bottom");
    UNDO_QD_set_mark(UNDO_visible, "Paint");
    top->SetColor(20);
    top->SetName("lid");
    body->SetColor(30);
    body->SetLayer(9);
    body->SetBlanked(true);
    EXPECT_EQ(set(block, 1, "2"), 0);
    EXPECT_EQ(find("lid"), top);
    EXPECT_EQ(ES_ask_entity_color(top->tag()), 20);
    EXPECT_EQ(ES_ask_entity_color(bottom->tag()), 30);
    EXPECT_EQ(ES_ask_entity_layer(top->tag()), 9);
    EXPECT_TRUE(ES_is_blanked(top->tag()));
    top->SetColor(RM_inherited);
    EXPECT_EQ(top->GetColor(), 30);
    UNDO_undo_latest();
    EXPECT_TRUE(top->IsSelectable());
    EXPECT_EQ(top->GetUserObjectName(), "Block top");
}

TEST_F(Displayable, LayersTakeNewObjectsAndHideThem) {
    const RM_entity* first = add_point();
    UNDO_QD_set_mark(UNDO_visible, "Layers");
    PART_set_layer_state(part, 256, LAYER_work);
    add_point()->SetBlanked(true);
    add_block();
    int counts[LAYER_count], blanked[LAYER_count];
    LAYER_count_objects(part, 1, counts, blanked);
    EXPECT_THAT((std::array{counts[0], blanked[0], counts[255], blanked[255]}), ElementsAre(1, 0, 1, 1));

    int states[LAYER_count];
    base_Layer_AskStates(states);
    for (const int state : {LAYER_selectable, LAYER_visible, LAYER_invisible}) {
        states[0] = state;
        EXPECT_EQ(base_Layer_SetStates(states), 0);
        EXPECT_EQ(first->IsSelectable(), state == LAYER_selectable);
        EXPECT_EQ(first->IsVisible(), state != LAYER_invisible);
    }
    states[0] = LAYER_work;
    EXPECT_EQ(base_Layer_SetStates(states), LAYER_no_work_layer);
    EXPECT_FALSE(PART_set_layer_state(part, 256, LAYER_invisible));
    EXPECT_EQ(base_Layer_AskWork(), 256);
    UNDO_undo_latest();
    EXPECT_EQ(base_Layer_AskWork(), 1);
}

TEST_F(Displayable, UserAttributesAreFoundByTitleCopiedAndUndone) {
    RM_entity* point = add_point();
    const tag_t block = add_block()->tag();
    point->SetUserAttribute("Finish", "raw");
    point->SetUserAttribute("Count", 3);
    UNDO_QD_set_mark(UNDO_visible, "Attributes");
    point->SetUserAttribute("FINISH", "polished");
    EXPECT_THAT(point->GetUserAttributes(),
                ElementsAre(Attr::Attribute{"Finish", "polished"}, Attr::Attribute{"Count", 3}));
    Attr::CopyUserAttributes(point->tag(), block);
    EXPECT_THAT(Attr::GetUserAttribute(block, "finish"), Optional(Attr::Value("polished")));
    UNDO_undo_latest();
    EXPECT_THAT(point->GetUserAttributes(), ElementsAre(Attr::Attribute{"Finish", "raw"}, Attr::Attribute{"Count", 3}));
    EXPECT_FALSE(Attr::GetUserAttribute(block, "Finish"));
}

}  // namespace
