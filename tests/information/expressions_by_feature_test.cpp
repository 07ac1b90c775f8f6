#include "qdutilsint/information/expressions_by_feature.h"

#include "modelstore/exp_queries.h"
#include "modelstore/udobj.h"
#include "tests/support/model.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"

using testing::ElementsAre;

namespace {

class ExpressionsByFeature : public Model {
protected:
    ExpressionsByFeature() { CONTEXT_set_root_part(part); }
    static std::vector<std::string> list() {
        QDS::Gateway::InfoWindow::Clear();
        INFO_EXP_list_exps_by_feature();
        EXPECT_TRUE(BASE_LISTWIN_is_listdev_closed());
        return QDS::Gateway::InfoWindow::GetLines();
    }
};

}  // namespace

TEST_F(ExpressionsByFeature, StandUnderWhatRefersToThem) {
    EXPECT_THAT(list(), ElementsAre());
    QDS::EXP_generic* density = EXP_create(part, "density", "7.85");
    EXPECT_THAT(list(), ElementsAre("Reference Expressions: None"));

    make("Sketch", {}, {{"width", 40}, {"height", 30}}, "Sketch(1)");
    make("Block", {}, {{"length", 5}}, "Block(2)");
    QDS::UDOBJ* stamp = QDS::UDOBJ::Create(part, 7);
    stamp->AddLink(density);
    EXP_facts(density).materials = {part};
    EXPECT_THAT(list(),
                ElementsAre("Reference Expressions: ", "  Feature: Block(2)", testing::StartsWith("    p3=5"),
                            "  Sketch: Sketch(1)", testing::StartsWith("    p2=40"), testing::StartsWith("    p1=30"),
                            "  User Defined Element: " + OM_ask_user_name(stamp->tag()),
                            testing::StartsWith("    density=7.85"), "  Material: model",
                            testing::StartsWith("    density=7.85")));
}
