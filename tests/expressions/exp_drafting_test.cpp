// Choosing an expression for a note.
#include "qdutilsint/expressions/exp_drafting.h"

#include "corebase/interfaces.h"
#include "modelaid/prod_int.h"
#include "modelstore/displayable.h"
#include "notework/grid_table.h"
#include "notework/pmtext_format.h"
#include "occtree/occ.h"
#include "tests/expressions/exp_main_dialog.h"

namespace {

struct NoteExpression : ExpressionsDialogTest {
    Names choose(int context, std::initializer_list<UI_script::Act> acts) {  // the reference and the format
        const UI_script user(acts);
        EXP_UI_dl_drf_dialog(&context, &result);
        const std::unique_ptr<TEXT_s> filter(result.filter), format(result.format), chosen(result.chosen);
        EXPECT_FALSE(EXP_in_drafting_dialog());
        return {chosen ? chosen->to_locale() : "(none)", format->to_locale()};
    }
    EXP_UI_data_ui_t result;
    QDS::EXP_generic* label = add(part, "label=\"A\"", {}, EXP_generic::String);
};

TEST_F(NoteExpression, TheContextSaysWhatIsOffered) {
    const struct {
        int context;
        std::size_t rows;
        bool format, standard;
    } cases[] = {{1, 4, true, false},   {5, 3, true, true},   {19, 3, true, false}, {20, 3, false, false},
                 {22, 3, false, false}, {23, 3, true, false}, {32, 3, false, false}};
    for (const auto& expected : cases) {
        EXP_interpart_options().allowed = expected.standard;
        const auto look = [&] {
            const auto usable = [](int item) { return EXP__ask_drafting().dialog->item(item).sensitive; };
            EXPECT_EQ(std::tuple(rows().size(), usable(3), usable(4), usable(6), usable(7)),
                      std::tuple(expected.rows, expected.standard, false, expected.format, expected.standard))
                << expected.context;
        };
        choose(expected.context, {{"Expression", {look, "press OK"}}});
    }
}

TEST_F(NoteExpression, AWrongFormatIsRefused) {
    const Step refused = says({"The format specified is not valid."});
    EXPECT_EQ(choose(5, {{"Expression",
                          {"set Filter *th", lists({"depth", "width"}), "select depth", "set Format 08.3",
                           "set Format 8.x", refused, "press OK", "press OK"}}}),
              (Names{"depth", "8.3"}));
    EXPECT_EQ(
        choose(5, {{"Expression", {"select depth", "type Format x", "press OK", refused, "press OK", "press OK"}}}),
        (Names{"depth", "0.2"}));
    dimswa = {.decimal_point = false, .decimal_places = 4};
    EXPECT_EQ(choose(5, {{"Expression", {"select depth", "press Default", "press Cancel"}}}), (Names{"(none)", "0,4"}));
}

TEST_F(NoteExpression, AnotherPartIsListedAndFiltered) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "size=5");
    add(wheel, "hub=2");
    add(wheel, "kept=1");
    for (const char* name : {"size", "hub"}) PROD_INT_add(find(wheel, name)->tag());
    PROD_INT_set_rule(wheel, PROD_INT_not_allowed);
    EXP_interpart_options().as_expressions = false;
    EXPECT_EQ(choose(5, {{"Expression", {"set Filter w*", "press Link to Part"}},
                         {"Select Part", {"set Part Name wheel", "press OK"}},
                         {"Expression",
                          {lists({"hub", "size"}), "set Filter *=5", lists({"size"}), "select size", "press OK"}}}),
              (Names{"wheel::size", "0.2"}));
    EXPECT_TRUE(result.linked);
    EXPECT_EQ(result.linked_part, wheel);
}

TEST_F(NoteExpression, OnlyTheChosenExpressionOfAnotherPartIsReferredTo) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "size=5");
    add(wheel, "hub=2");
    EXP_interpart_options().as_expressions = true;
    const std::size_t before = EXP_ask_sorted_exps(part).size();
    const Names chosen = choose(5, {{"Expression", {"press Link to Part"}},
                                    {"Select Part", {"set Part Name wheel", "press OK"}},
                                    {"Expression", {"select size", "select hub", "press OK"}}});
    EXPECT_EQ(value(find(part, chosen[0])), "2");
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), before + 1);
}

struct TableCell final : QDS::RM_object {
    RM_kind_s GetEntityKind() const override { return {.subtype = QDS::ILibGridtableint::part_table_subtype}; }
};
const QDS::OM::Class<TableCell, PART_member> cell_class{"TableCell", "NoteExpression", 1};

struct Tables final : QDS::ILibGridtableint {
    tag_t AskCurrentObject() override { return cell; }
    tag_t AskOccurrenceOfCurrentTable() override { return component; }
    tag_t cell = NULL_TAG, component = NULL_TAG;
};

TEST_F(NoteExpression, ATableLeadsToThePartThatItDescribes) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "size=5");
    add(create_part("axle"), "span=9");
    ASSERT_EQ(OCC_add_instance(part, wheel, {}), 0);
    EXP_interpart_options().as_expressions = false;
    Tables tables;
    tables.cell = OM_create_object<TableCell>()->tag();
    tables.component = OCC_ask_occs_of_part_in_assy(wheel, part).at(0);
    const QDS::System::LibraryCallbackRegistrant offered(
        std::string(tables.library) + "#" + typeid(QDS::ILibGridtableint).name(), &tables);

    const UI_script::Act to_table{"Expression", {"press Part of Table"}};
    EXPECT_EQ(choose(5, {to_table, {"Expression", {lists({"size"}), "select size", "press OK"}}})[0],
              "\"$=\"::size");  // stands for whichever part the table describes
    EXPECT_EQ(result.linked_part, wheel);
    EXPECT_EQ(choose(5, {to_table,
                         {"Expression", {"press Link to Part"}},
                         {"Select Part", {"set Part Name axle", "press OK"}},
                         {"Expression", {"select span", "press OK"}}})[0],
              "axle::span");
}

}  // namespace
