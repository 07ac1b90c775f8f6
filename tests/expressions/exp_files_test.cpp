// The dialogs for the expressions file.
#include "qdutilsint/expressions/exp_files.h"

#include "modelstore/exp_file.h"
#include "scriptrec/measure.h"
#include "spacework/scalar.h"
#include "tests/expressions/exp_dialogs.h"
#include "tests/support/automation.h"
#include "tests/support/bracket.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/message.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr char export_box[] = "Export Expressions File", import_box[] = "Import Expressions File";

struct ExpressionFileDialogs : ExpressionDialogs {
    ExpressionFileDialogs() { CFI_set_default_directory(file("")); }
    static std::string read(const char* leaf) {
        std::string text;
        CFI_read_file(file(leaf), &text);
        return text;
    }
    void import(const char* text) {
        CFI_replace_file(file("in.expr"), text);
        EXP__import(part, &mark, &mark_set);
    }
    EXP_generic* width = add(part, "width=80", mm);
    int mark = 0;
    bool mark_set = false;
};

TEST_F(ExpressionFileDialogs, ExportStaysInTheBoxAfterAFileError) {
    add(create_part("wheel"), "spokes=32");
    UI_script user{{export_box, {"set Export Options All Parts", "set File Name out", "press OK"}},
                   {"File Error", {shows("Could not export the expressions"), "press OK"}},
                   {export_box, {"press OK", shows("All Parts"), "press Cancel"}}};
    JAM_fail_next("OrvaneOpen.ExpressionCollection.ExportToFile", -CFI_no_access);
    EXP__export(part, EXP_by_name);
    EXPECT_EQ(MT_ask_status_area(), "Expressions exported successfully");
    EXPECT_EQ(read("out.expr"), "// Expressions of cart\n[mm]width=80\n@part wheel\n[]spokes=32\n");
    EXP__export(part, EXP_by_name);
}

TEST_F(ExpressionFileDialogs, AGroupIsExportedWithThoseInsideIt) {
    QDS::ExpJq::ExpGroupCollection collection(part);
    QDS::ExpJq::ExpGroup *frame = nullptr, *legs = nullptr;
    ASSERT_EQ(collection.Create("Frame", &frame), 0);
    ASSERT_EQ(collection.Create("Legs", &legs), 0);
    ASSERT_EQ(legs->MoveInto(frame), 0);
    legs->AddExpression(add(part, "count=4"));
    std::vector groups{frame};
    UI_script user{{export_box, {"set File Name frame", "press OK"}}};
    EXP_UI__export_expression_groups(part, EXP_by_name, groups);
    EXPECT_EQ(read("frame.expr"), "// Expressions of cart\n@group Frame // Legs\n[]count=4\n");
    EXPECT_TRUE(groups.empty());
}

TEST_F(ExpressionFileDialogs, APartialImportIsKeptOrUndone) {
    for (const bool keep : {false, true}) {
        LISTWIN_clear();
        UI_script user{{import_box, {"set File Name in", "press OK"}},
                       {"Import Expressions", {shows("Some expressions failed"), keep ? "press Yes" : "press No"}}};
        import("width=100\nnonsense");
        EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("Line 2: nonsense", HasSubstr("name=formula")));
        EXPECT_EQ(value(width), keep ? "100" : "80");
        EXPECT_EQ(mark_set, keep);
        EXPECT_EQ(UNDO_QD_ask_mark_exist(mark), keep);
    }
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(value(width), "80");
}

TEST_F(ExpressionFileDialogs, AnImportOfNothingLeavesNoMark) {
    UI_script user{{import_box, {"set File Name missing", "press OK"}},
                   {"File Error", {shows("failure to read file"), "press OK"}},
                   {import_box, {[&] { EXPECT_FALSE(mark_set); }, "set File Name in", "press OK"}},
                   {"Import Expressions", {says({"No expressions were imported."}), "press OK"}}};
    import("width=1[kg]");
    EXPECT_FALSE(mark_set);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(ExpressionFileDialogs, AFileErrorLeavesEarlierChangesTheirMark) {
    UI_script user{{import_box, {"set File Name in", "press OK", "set File Name missing", "press OK"}},
                   {"File Error", {"press OK"}},
                   {import_box, {"press Cancel"}}};
    import("width=100");
    import("");
    ASSERT_TRUE(mark_set);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(width), "80");
}

TEST_F(ExpressionFileDialogs, ChangesToPartlyLoadedPartsAreToldOf) {
    const tag_t wheel = create_part("wheel"), top = create_part("top");
    add(wheel, "spokes=32");
    add(top, "spokes=wheel::spokes");
    save_and_close(top);
    save_and_close(wheel);
    ASSY_ask_load_options().partially = true;
    open("top");
    UI_script user{{import_box, {"set File Name in", "press OK"}},
                   {"Import Expressions", {shows("parts that are not fully loaded"), "press OK"}}};
    import("@part wheel\nspokes=36");
}

TEST_F(ExpressionFileDialogs, ImportNamesWhatItKeeps) {
    add(create_part("wheel"), "width=25");
    UI_script user{{import_box, {"set File Name in", "set Import Options Keep Existing", "press OK"}},
                   {import_box, {"set File Name in", "set Import Options Replace Existing", "press OK"}}};
    import("width=90\ndepth=60\n@part wheel\nwidth=30");
    EXPECT_EQ(MT_ask_status_area(), "Kept, and not imported: width and width of wheel");
    EXPECT_EQ(width->GetFormula(), "80");
    import("width=90");
    EXPECT_EQ(MT_ask_status_area(), "Replaced width");
    EXPECT_EQ(width->GetFormula(), "90");
}

TEST_F(ExpressionFileDialogs, ACancelledImportLeavesTheOptionsAlone) {
    UI_script user{{import_box, {"set Import Options Delete Imported", "press Cancel"}},
                   {import_box, {"set File Name in", "press OK"}}};
    import("width=90");
    import("width=90");
    EXPECT_EQ(width->GetFormula(), "90");
}

TEST_F(ExpressionFileDialogs, ImportNamesWhatItsFormulasTakeFromThePart) {
    add(part, "p3=100", mm)->SetOrigin(EXP_generic::by_measure);
    add(part, "hole4_x=7", mm)->SetOrigin(EXP_generic::by_system);
    add(part, "hole4_y=7", mm)->SetOrigin(EXP_generic::by_system);
    constexpr char theirs[] = "@result\n[mm]p3=60\nhole4_y=7\nwidth=90\n[mm]strut=p3 + hole4_x + hole4_y + width";
    UI_script user{{import_box, {"set File Name in", "press OK"}}, {import_box, {"set File Name in", "press OK"}}};
    import(theirs);
    EXPECT_EQ(MT_ask_status_area(),
              "Replaced width. Taken from the part, not from the file: p3 in strut and hole4_x in strut");
    mtStatusAreaImmediate("");
    import(theirs);
    EXPECT_EQ(MT_ask_status_area(), "");
}

using ImportIntoBracket = Bracket;

TEST_F(ImportIntoBracket, RefusesTheLineThatMeasuresAHeightOnItself) {
    tag_t object = NULL_TAG, measure = NULL_TAG;
    ASSERT_EQ(OrvaneOpen::MeasureManager.Distance.Create(part, NULL_TAG, 0, false, top, bottom, &object), 0);
    ASSERT_EQ(OrvaneOpen::MeasureDistance.CreateFeature(object, &measure), 0);
    ASSERT_EQ(OrvaneOpen::GenericMeasure.Dispose(object), 0);
    const std::string file = CFI_ask_temporary_directory() + "/" + CFI_create_unique_filename();
    const std::string distance = SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
    ASSERT_EQ(CFI_replace_file(file, "width=90\n[mm]gap=" + distance + "\nheight=gap"), 0);
    EXP_import_result_s result;
    EXPECT_EQ(OrvaneOpen::ExpressionCollection.ImportFromFile(part, file, EXP_replace_existing, &result), 0);
    CFI_delete_file(file);
    EXPECT_THAT(result.errors, ElementsAre(HasSubstr("\"height\" would depend on itself")));
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "width")->GetFormula(), "90");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "height")->GetFormula(), "12");
}

TEST_F(ImportIntoBracket, NamesEverySizeThatItReplaces) {
    std::string text;
    std::vector<std::string> names;
    for (int i = 1; i <= 20; ++i) {
        names.push_back("hole9_" + std::to_string(i));
        text += names.back() + "=2\n";
        QDS::EXP_generic* size = ExpressionParts::add(part, names.back() + "=1");
        size->SetOrigin(QDS::EXP_generic::by_system);
        TAG_ask<FEATURE_RECORD>(find("Hole(5)"))->AddExpression(size);
    }
    CFI_set_default_directory(ExpressionParts::file(""));
    CFI_replace_file(ExpressionParts::file("in.expr"), text);
    UI_script user{{import_box, {"set File Name in", "press OK"}}, {import_box, {"set File Name in", "press OK"}}};
    int mark = 0;
    bool mark_set = false;
    EXP__import(part, &mark, &mark_set);
    EXPECT_EQ(MT_ask_status_area(), "Replaced 20 listed expressions");
    for (const std::string& name : names)
        EXPECT_THAT(LISTWIN_ask_lines(), testing::Contains("  " + name + " of Hole(5)"));

    CFI_replace_file(ExpressionParts::file("in.expr"), "@part bracket\nhole9_1=3");
    EXP__import(ExpressionParts::create_part("cart"), &mark, &mark_set);
    EXPECT_EQ(MT_ask_status_area(), "Replaced hole9_1 of Hole(5) of bracket");
}

}  // namespace
