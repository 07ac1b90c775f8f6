// Other programs write a side that has shrunk to a point as a tiny one. The face bends as if it were a point.
#include <regex>

#include "shapeops/ao_draw.h"
#include "tests/support/model.h"
#include "zelt/exchange.h"
#include "zelt/face_facts.h"

using namespace QDS;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Field;

// An eighth of a ball whose corner at the top, a side of the surface, has one pole elsewhere.
static constexpr char eighth[] =
    R"(ISO-10303-21;HEADER;FILE_DESCRIPTION((''),'2;1');FILE_NAME('','',(''),(''),'','','');
FILE_SCHEMA(('AUTOMOTIVE_DESIGN'));ENDSEC;DATA;
#1=CARTESIAN_POINT('',(50.,0.,0.));#2=CARTESIAN_POINT('',(50.,0.,50.));#3=CARTESIAN_POINT('',(0.,0.,50.));
#4=CARTESIAN_POINT('',(50.,50.,0.));#5=CARTESIAN_POINT('',(50.,50.,50.));#6=CARTESIAN_POINT('',(0.,0.,TOP));
#7=CARTESIAN_POINT('',(0.,50.,0.));#8=CARTESIAN_POINT('',(0.,50.,50.));
#10=(BOUNDED_SURFACE()B_SPLINE_SURFACE(2,2,((#1,#2,#3),(#4,#5,#6),(#7,#8,#3)),.UNSPECIFIED.,.F.,.F.,.F.)
B_SPLINE_SURFACE_WITH_KNOTS((3,3),(3,3),(0.,1.),(0.,1.),.UNSPECIFIED.)GEOMETRIC_REPRESENTATION_ITEM()
RATIONAL_B_SPLINE_SURFACE(((1.,0.70710678118654752,1.),(0.70710678118654752,0.5,0.70710678118654752),
(1.,0.70710678118654752,1.)))REPRESENTATION_ITEM('')SURFACE());
#11=VERTEX_POINT('',#1);#12=VERTEX_POINT('',#7);#13=VERTEX_POINT('',#3);#14=CARTESIAN_POINT('',(0.,0.,0.));
#15=DIRECTION('',(1.,0.,0.));#16=DIRECTION('',(0.,1.,0.));#17=DIRECTION('',(0.,0.,1.));#18=DIRECTION('',(0.,-1.,0.));
#21=AXIS2_PLACEMENT_3D('',#14,#17,#15);#22=AXIS2_PLACEMENT_3D('',#14,#15,#16);#23=AXIS2_PLACEMENT_3D('',#14,#18,#15);
#24=CIRCLE('',#21,50.);#25=CIRCLE('',#22,50.);#26=CIRCLE('',#23,50.);
#27=EDGE_CURVE('',#11,#12,#24,.T.);#28=EDGE_CURVE('',#12,#13,#25,.T.);#29=EDGE_CURVE('',#11,#13,#26,.T.);
#31=ORIENTED_EDGE('',*,*,#27,.T.);#32=ORIENTED_EDGE('',*,*,#28,.T.);#33=ORIENTED_EDGE('',*,*,#29,.F.);
#34=EDGE_LOOP('',(#31,#32,#33));#35=FACE_OUTER_BOUND('',#34,.T.);#36=ADVANCED_FACE('',(#35),#10,.T.);
#37=OPEN_SHELL('',(#36));#38=SHELL_BASED_SURFACE_MODEL('',(#37));
#40=(LENGTH_UNIT()NAMED_UNIT(*)SI_UNIT(.MILLI.,.METRE.));
#41=(GEOMETRIC_REPRESENTATION_CONTEXT(3)GLOBAL_UNIT_ASSIGNED_CONTEXT((#40))REPRESENTATION_CONTEXT('',''));
#42=MANIFOLD_SURFACE_SHAPE_REPRESENTATION('',(#38),#41);
#50=APPLICATION_CONTEXT('');#51=PRODUCT_CONTEXT('',#50,'mechanical');#52=PRODUCT('ball','ball','',(#51));
#53=PRODUCT_DEFINITION_FORMATION('','',#52);#54=PRODUCT_DEFINITION_CONTEXT('part definition',#50,'design');
#55=PRODUCT_DEFINITION('design','',#53,#54);#56=PRODUCT_DEFINITION_SHAPE('','',#55);
#57=SHAPE_DEFINITION_REPRESENTATION(#56,#42);ENDSEC;END-ISO-10303-21;)";

TEST(OpenCorner, BendsAsTheFaceBeside) {
    constexpr double radius = 50;
    for (const char* top : {"50.0000001", "49.99999"}) {
        SCOPED_TRACE(top);
        const tag_t part = PART_create(top, "", PART_metric);
        const auto sheets = Zelt::read(Zelt::step_214, std::regex_replace(eighth, std::regex("TOP"), top));
        ASSERT_TRUE(sheets) << sheets.error.text;
        MODL_create_body(part, "Ball", sheets->front().shape);
        ASSERT_EQ(UPDATE_do_update(), 0);
        const auto entities = RM_ask_entities_of_part(part);
        RM_entity* face = *std::ranges::find(entities, RM_face, &RM_entity::GetSubtype);

        constexpr double close = 1e-4;
        EXPECT_THAT(*Zelt::smallest_radii(face->GetShape()),
                    ElementsAre(Field(&Zelt::Bend::radius, DoubleNear(-radius, close))));
        const RM_figure_s& figure =
            AO::Create({face->tag()}, FCAO_PARM_s{.curvature = FCAO_PARM_s::least})->GetFigure();
        ASSERT_THAT(figure.numbers, testing::SizeIs(1));
        EXPECT_NEAR(figure.numbers[0].value, -1 / radius, close / radius);
        const Math::Vector3 color = figure.areas.at(0).corners.at(0).color;
        for (const RM_figure_s::Area& area : figure.areas)
            for (const auto& corner : area.corners) ASSERT_NEAR(corner.color.x, color.x, 0.01);
    }
}
