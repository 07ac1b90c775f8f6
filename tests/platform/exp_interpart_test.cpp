// Expressions that follow those of other parts, or override them.
#include <filesystem>
#include <ranges>

#include "groupaid/ui_assy.h"
#include "modelstore/duc.h"
#include "modelstore/exp_failure.h"
#include "scriptrec/part.h"
#include "tests/platform/exp_parts.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct InterpartExpressions : ExpressionParts {
    tag_t wheel = create_part("front wheel", PART_english), cart = create_part("cart");
    EXP_generic* diameter = add(wheel, "diameter=10", inch);
    EXP_generic* height = add(cart, "height=\"front wheel\"::diameter / 2", mm);

    void save_and_close_both() {
        ASSERT_EQ(PART_save(wheel), 0);
        save_and_close(cart);
        PART_close(wheel);
    }
};

TEST_F(InterpartExpressions, FollowValuesAndNamesAndAreUndone) {
    EXP_generic* locked = add(cart, "locked=\"front wheel\"::diameter", mm);
    locked->SetNoUpdate(true);
    EXPECT_EQ(value(height), "127");
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Edit");
    EXPECT_EQ(edit(diameter, "20"), 0);
    EXPECT_EQ(EXP_rename_exp(diameter, "size"), 0);
    EXPECT_EQ(EXP_print_expression_and_value(height), "height=\"front wheel\"::size / 2  254");
    EXPECT_EQ(EXP_print_expression_and_value(locked), "locked=\"front wheel\"::size  254");
    EXPECT_EQ(EXP_delete_exp(diameter), EXP_referenced);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(EXP_print_expression_and_value(height), "height=\"front wheel\"::diameter / 2  127");
}

TEST_F(InterpartExpressions, KeepTheNewNameOfAPartThroughAnUndo) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Edit");
    ASSERT_EQ(PART_save_as(wheel, file("back wheel")), 0);
    UPDATE_do_update();
    EXPECT_EQ(height->GetFormula(), "\"back wheel\"::diameter / 2");
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(height->GetFormula(), "\"back wheel\"::diameter / 2");
}

TEST_F(InterpartExpressions, CatchUpWithWhatChangedWhileTheyWereClosed) {
    save_and_close_both();
    wheel = open("front wheel");
    EXPECT_EQ(edit(find(wheel, "diameter"), "20"), 0);
    EXPECT_EQ(EXP_rename_exp(find(wheel, "diameter"), "size"), 0);
    save_and_close(wheel);

    ASSY_ask_load_options().components = false;
    height = find(open("cart"), "height");
    EXPECT_EQ(edit(height, "\"front wheel\"::diameter"), 0);
    EXPECT_EQ(value(height), "254");
    open("front wheel");
    EXPECT_EQ(EXP_print_expression_and_value(height), "height=\"front wheel\"::size  508");
}

TEST_F(InterpartExpressions, TellOfValuesThatMayBeOldUntilThePartIsLoaded) {
    const EXP_generic* sum = add(cart, "sum=height + 1", mm);
    const auto icons = [&] {
        return std::string(EXP_ask_up_to_date_icon(height)) + " " + EXP_ask_up_to_date_icon(sum);
    };
    EXPECT_EQ(icons(), "check check");
    save_and_close_both();
    ASSY_ask_load_options().components = false;
    const tag_t opened = open("cart");
    height = find(opened, "height");
    sum = find(opened, "sum");
    EXPECT_EQ(icons(), "link_broken link_broken");
    wheel = open("front wheel");
    EXPECT_EQ(icons(), "check check");
    PART_close(wheel);
    EXPECT_EQ(icons(), "link_broken link_broken");
}

TEST_F(InterpartExpressions, KeepTheLastValueOfWhatIsLostUntilItIsBack) {
    save_and_close_both();
    wheel = open("front wheel");
    ASSERT_EQ(EXP_delete_exp(find(wheel, "diameter")), 0);
    height = find(open("cart"), "height");
    EXPECT_EQ(value(height), "127");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(height), EXP_broken_link_icon);
    EXPECT_FALSE(EXP_is_free_name(wheel, "diameter")) << "or a new solid would take it";
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Add");
    add(wheel, "diameter=2", inch);
    UPDATE_do_update();
    EXPECT_EQ(value(height), "25.4");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(height), EXP_up_to_date_icon);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(height), "127");

    EXP_generic* round = add(wheel, "round=\"cart\"::height", inch);
    ASSERT_EQ(EXP_rename_exp(round, "diameter"), 0);
    UPDATE_do_update();
    EXPECT_EQ(value(height), "127") << "and no circle";
}

TEST_F(InterpartExpressions, TakeNoOtherThatGotTheNumberOfALostOne) {
    add(wheel, "p3=10", inch);
    add(cart, "width=\"front wheel\"::p3", mm);
    save_and_close_both();
    wheel = open("front wheel");
    ASSERT_EQ(EXP_delete_exp(find(wheel, "p3")), 0);
    add(wheel, "p3=2", inch);
    EXP_generic* width = find(open("cart"), "width");
    EXPECT_EQ(value(width), "254");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(width), EXP_broken_link_icon);

    EXPECT_NE(edit(width, "\"front wheel\"::p3 +"), 0);
    UPDATE_do_update();
    EXPECT_EQ(value(width), "254");
    EXPECT_EQ(edit(width, "\"front wheel\"::p3"), 0);  // written again, it means what has the name now
    UPDATE_do_update();
    EXPECT_EQ(value(width), "50.8");
}

TEST_F(InterpartExpressions, TellOfALossOnceThoughAnotherGetsTheNumber) {
    static int told;
    told = 0;
    add(wheel, "p3=10", inch);
    add(cart, "width=\"front wheel\"::p3", mm);
    save_and_close_both();
    EXP_file_reference__declare_show_update_failure_fn([](const EXP_update_failure_s&, bool) { ++told; });
    wheel = open("front wheel");
    ASSERT_EQ(EXP_delete_exp(find(wheel, "p3")), 0);
    open("cart");
    UPDATE_do_update();
    EXP_generic* other = add(wheel, "p3=2", inch);
    UPDATE_do_update();
    EXPECT_EQ(edit(other, "4"), 0);
    EXP_file_reference__declare_show_update_failure_fn(nullptr);
    EXPECT_EQ(told, 1);
}

TEST_F(InterpartExpressions, TellOfManyLossesInOneLine) {
    static std::vector<std::string> told;
    told.clear();
    add(wheel, "rim=10", mm);
    for (const char* name : {"a", "b", "c", "d", "e", "f"}) add(cart, name + std::string("=\"front wheel\"::rim"), mm);
    save_and_close_both();
    EXP_file_reference__declare_show_update_failure_fn(
        [](const EXP_update_failure_s& failure, bool) { told.push_back(failure.lines[0]); });
    wheel = open("front wheel");
    ASSERT_EQ(EXP_delete_exp(find(wheel, "rim")), 0);
    open("cart");
    UPDATE_do_update();
    EXP_file_reference__declare_show_update_failure_fn(nullptr);
    EXPECT_THAT(told, testing::ElementsAre("cart: a=\"front wheel\"::rim, and 5 others"));
}

TEST_F(InterpartExpressions, RefuseCircles) {
    EXPECT_EQ(edit(diameter, "cart::height"), EXP_circular);
    EXP_generic* overrider = nullptr;
    ASSERT_EQ(EXP_create_override(cart, diameter, &overrider), 0);
    EXPECT_EQ(edit(overrider, "height"), EXP_circular);
    EXPECT_EQ(value(diameter), "10");
}

TEST_F(InterpartExpressions, AnOverrideBecomesTheComponentsFormula) {
    add(cart, "size=508", mm);
    add(cart, "\"front wheel\"::diameter=size");
    UPDATE_do_update();
    EXPECT_EQ(diameter->GetFormula(), "20");
    EXPECT_EQ(value(height), "254");
    EXPECT_EQ(edit(diameter, "3"), EXP_locked);
    save_and_close_both();

    cart = open("cart");
    EXPECT_THAT(PART_save_modified(PART_ask_parts()).saved, IsEmpty());
    EXPECT_EQ(edit(find(cart, "size"), "127"), 0);
    EXPECT_EQ(value(find(open("front wheel"), "diameter")), "5");

    EXP_generic *hub = add(open("front wheel"), "hub=1"), *made = nullptr;
    hub->SetOverrideLock(EXP_generic::no_override_by_user);
    EXPECT_EQ(EXP_create_override(cart, hub, &made), EXP_cannot_override);
    add(create_part("tyre"), "bore=\"front wheel\"::hub");
    EXPECT_EQ(EXP_create_from_assignment(cart, "tyre::bore=2", EXP_generic::Number, {}, &made), EXP_cannot_override)
        << "or it would no longer follow the wheel";
}

TEST_F(InterpartExpressions, AnOverrideIsOfItsTargetsMeasureWhateverUnitIsAskedFor) {
    using QDS::Part::Unit::GetType;
    add(cart, "rows=5");
    const struct {
        const char *variable, *formula;
        TypeRef unit;
    } cases[] = {{"spokes", "15", {}},
                 {"holes", "3 * rows", {}},
                 {"lean", "15", GetType("deg")},
                 {"load", "15", GetType("lbm")},
                 {"width", "381", inch}};  // a length, typed in the unit of the assembly
    for (const auto& [variable, formula, unit] : cases) {
        const EXP_generic* target = add(wheel, std::string(variable) + "=2", unit);
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Override");
        add(cart, std::string("\"front wheel\"::") + variable + "=" + formula, mm);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(value(target), "15") << variable;
        UNDO_QD_undo_to_mark(mark);
        EXPECT_EQ(value(target), "2") << variable;
    }
}

TEST_F(InterpartExpressions, OfTwoOverridesTheSecondHasItsTurnWhenTheFirstGoes) {
    add(cart, "\"front wheel\"::diameter=20");
    save_and_close_both();
    wheel = open("front wheel");
    add(create_part("spare"), "diameter=8");
    const tag_t truck = create_part("truck");
    EXP_generic* first = add(truck, "\"front wheel\"::diameter=30");
    ASSERT_EQ(PART_save(truck), 0);
    open("cart");
    EXPECT_EQ(value(find(wheel, "diameter")), "30");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(EXP_jq_ask_lhs_interpart_exp(find(wheel, "diameter"))), EXP_up_to_date_icon);
    EXP_generic* second = find(open("cart"), "\"front wheel\"::diameter");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(second), EXP_broken_link_icon);

    const std::function<int()> ends[] = {
        [&] { return EXP_delete_exp(first); }, [&] { return EXP_redirect_references(truck, "front wheel", "spare"); },
        [&] { return OrvaneOpen::BasePart.Close(truck); },  // which updates what it leaves open
    };
    for (const auto& end : ends) {
        SCOPED_TRACE(&end - ends);
        const int mark = UNDO_QD_set_mark(UNDO_visible, "End");
        EXPECT_EQ(end(), 0);
        if (TAG_ask_pointer_of_tag(truck)) UPDATE_do_update();
        EXPECT_EQ(value(find(wheel, "diameter")), "20");
        UNDO_QD_undo_to_mark(mark);
        EXPECT_EQ(value(find(wheel, "diameter")), "30");
        EXPECT_EQ(edit(first, "31"), 0);
        EXPECT_EQ(value(find(wheel, "diameter")), "31");
        EXPECT_EQ(edit(first, "30"), 0);
    }
}

TEST_F(InterpartExpressions, APartlyLoadedPartWaitsUntilItIsShown) {
    const tag_t top = create_part("top");
    add(top, "clearance=cart::height", mm);
    ASSERT_EQ(PART_save(wheel), 0);
    ASSERT_EQ(PART_save(cart), 0);
    save_and_close(top);
    PART_close(cart);
    ASSY_ask_load_options().partially = true;
    const EXP_generic* clearance = find(open("top"), "clearance");
    cart = EXP_ask_part_of_name("cart");
    EXPECT_THAT(EXP__ask_logged_parts(), IsEmpty());

    EXPECT_EQ(edit(diameter, "20"), 0);
    EXPECT_EQ(value(clearance), "127");
    EXPECT_THAT(EXP__ask_logged_parts(), ElementsAre(cart));
    EXPECT_TRUE(DUC_is_part_out_of_date(cart));
    EXPECT_STREQ(EXP_ask_up_to_date_icon(clearance), EXP_broken_link_icon);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Show");
    UI_ASSY_show_part(PART_ask_filename_of_part(cart));
    EXPECT_EQ(value(clearance), "254");
    EXPECT_STREQ(EXP_ask_up_to_date_icon(clearance), EXP_up_to_date_icon);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(clearance), "127");
    EXPECT_TRUE(PART_is_partially_loaded(cart));
}

TEST_F(InterpartExpressions, WaitWhileUpdatesAreDelayedOrTheirPartIsFrozen) {
    EXP_generic *gap = add(wheel, "gap=1"), *overrider = nullptr;
    ASSERT_EQ(EXP_create_override(cart, gap, &overrider), 0);
    DUC_set_interpart_delay(true);
    EXPECT_EQ(edit(diameter, "20"), 0);
    EXPECT_EQ(edit(overrider, "2"), 0);
    EXPECT_EQ(value(height) + " " + value(gap), "127 1");
    EXPECT_TRUE(DUC_is_part_out_of_date(cart));

    DUC_freeze_part(cart);
    DUC_set_interpart_delay(false);
    UPDATE_do_update();
    EXPECT_EQ(value(height) + " " + value(gap), "127 2");
    DUC_unfreeze_part(cart);
    UPDATE_do_update();
    EXPECT_EQ(value(height), "254");
    EXPECT_FALSE(DUC_is_part_out_of_date(cart));
}

TEST_F(InterpartExpressions, AreRedirectedAllOrNotAtAll) {
    EXP_generic* link = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(cart, add(wheel, "spokes=32"), &link), 0);
    const tag_t spare = create_part("spare");
    add(spare, "diameter=100", mm);
    EXPECT_EQ(EXP_redirect_references(cart, "front wheel", "spare"), EXP_not_found);
    EXPECT_EQ(height->GetFormula(), "\"front wheel\"::diameter / 2");

    add(spare, "spokes=8");
    EXPECT_EQ(EXP_redirect_references(cart, file("front wheel.prt"), file("spare.prt")), 0);
    EXPECT_EQ(value(height), "50");
    EXPECT_EQ(EXP_print_expression_and_value(link), "p0=\"spare\"::spokes  8");
    ASSERT_EQ(EXP_ask_referenced_parts(cart).size(), 1u);
    EXPECT_EQ(EXP_ask_referenced_parts(cart)[0].part, spare);
}

TEST_F(InterpartExpressions, AreRedirectedToThePartThatHasTakenTheFormersPlace) {
    add(cart, "width=\"front wheel\"::diameter", mm);
    add(wheel, "spokes=8");
    add(cart, "\"front wheel\"::spokes=32");
    save_and_close_both();
    std::filesystem::remove(file("front wheel.prt"));
    wheel = create_part("front wheel");
    add(wheel, "diameter=100", mm);
    const EXP_generic* spokes = add(wheel, "spokes=10");
    ASSERT_EQ(PART_save(wheel), 0);
    cart = open("cart");
    height = find(cart, "height");
    EXPECT_EQ(value(height), "127");
    ASSERT_EQ(EXP_ask_referenced_parts(cart).size(), 1u);
    EXPECT_EQ(EXP_ask_referenced_parts(cart)[0].part, NULL_TAG);  // so the new one can be chosen

    EXPECT_EQ(EXP_redirect_references(cart, file("front wheel.prt"), file("front wheel.prt")), 0);
    EXPECT_EQ(EXP_print_expression_and_value(height), "height=\"front wheel\"::diameter / 2  50");
    EXPECT_EQ(value(spokes), "32");
    EXPECT_EQ(EXP_ask_referenced_parts(cart)[0].part, wheel);
    EXPECT_EQ(value(add(cart, "own=\"front wheel\"::spokes")), "32");  // nothing waits for the former one
}

TEST_F(InterpartExpressions, AreRedirectedAlsoWhereSomeLeadToTheNewPartAlready) {
    add(cart, "width=\"front wheel\"::diameter", mm);
    save_and_close_both();
    std::filesystem::remove(file("front wheel.prt"));
    wheel = create_part("front wheel");
    add(wheel, "diameter=100", mm);
    EXP_generic *spokes = add(wheel, "spokes=10"), *overrider = nullptr;
    ASSERT_EQ(PART_save(wheel), 0);
    cart = open("cart");
    height = find(cart, "height");
    ASSERT_EQ(edit(height, EXP_generate_foreign_name_with_quotes(file("front wheel.prt"), "diameter")), 0);
    ASSERT_EQ(EXP_create_override(cart, spokes, &overrider), 0);
    ASSERT_EQ(EXP_ask_referenced_parts(cart).size(), 1u);
    EXPECT_EQ(EXP_ask_referenced_parts(cart)[0].part, NULL_TAG);

    EXPECT_EQ(EXP_redirect_references(cart, file("front wheel.prt"), file("front wheel.prt")), 0);
    EXPECT_EQ(value(height), "100");
    EXPECT_EQ(value(find(cart, "width")), "100");
    EXPECT_EQ(EXP_jq_ask_lhs_interpart_exp(spokes), overrider);
}

TEST_F(InterpartExpressions, LeaveTheirValuesWhenTheyAreRemoved) {
    EXP_generic *link = nullptr, *overrider = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(cart, diameter, &link), 0);
    ASSERT_EQ(EXP_create_override(cart, diameter, &overrider), 0);
    EXPECT_EQ(EXP_remove_references_to_part(cart, "front wheel"), 0);
    EXPECT_EQ(EXP_print_expression_and_value(height), "height=(10[in]) / 2  127");
    EXPECT_EQ(link->GetFormula(), "10");
    EXPECT_FALSE(EXP_is_rhs_locked(link) || EXP_is_rhs_locked(diameter));
    EXPECT_THAT(EXP_ask_referenced_parts(cart), IsEmpty());
}

// Two revisions of a unit are open, each in its folder, with parts of the same names.
struct TwoRevisions : ExpressionParts {
    struct Revision {
        tag_t pin, plate, unit;
    };
    static tag_t make(const std::string& folder, const char* name) {
        std::filesystem::create_directories(file(folder));
        return PART_create(name, file(folder + "/" + name + ".prt").c_str(), PART_metric);
    }
    static Revision make_revision(const std::string& folder, const std::string& diameter) {
        const Revision made{make(folder, "pin"), make(folder, "plate"), make(folder, "unit")};
        add(made.pin, "diameter=" + diameter);
        add(made.plate, "thick=1");
        add(made.unit,
            "height=\"" + file(folder + "/pin.prt") + "\"::diameter + \"" + file(folder + "/plate.prt") + "\"::thick");
        return made;
    }
    // All is saved, closed, and found in another folder.
    void deliver(tag_t report) const {
        std::vector<tag_t> parts;
        for (const Revision& revision : {a, c})
            parts.insert(parts.end(), {revision.pin, revision.plate, revision.unit});
        parts.push_back(report);
        for (const tag_t part : parts) ASSERT_EQ(PART_save(part), 0);
        for (const tag_t part : parts | std::views::reverse) PART_close(part);
        std::filesystem::create_directory(file("delivered"));
        for (const std::string name : {"A", "C", "report.prt"})
            if (std::filesystem::exists(file(name))) std::filesystem::rename(file(name), file("delivered/" + name));
    }
    const Revision a = make_revision("A", "8"), c = make_revision("C", "10");
};

TEST_F(TwoRevisions, EachPartMeansThoseOfItsOwn) {
    EXPECT_EQ(value(add(c.plate, "bore=\"pin\"::diameter")), "10");
    EXPECT_EQ(value(add(a.plate, "bore=\"pin\"::diameter")), "8");
    EXPECT_EQ(value(add(make("C", "lid"), "bore=\"pin\"::diameter")), "10");  // nothing but the folder tells

    // Here the folder speaks for A, and what it follows for C.
    const tag_t report = make("A", "report");
    add(report, "new=\"" + file("C/pin.prt") + "\"::diameter");
    EXP_generic* made = nullptr;
    EXPECT_EQ(EXP_create_from_assignment(report, "old=\"pin\"::diameter", EXP_generic::Number, {}, &made),
              EXP_bad_formula);
    EXPECT_THAT(EXP_describe_error(EXP_bad_formula), testing::HasSubstr("Several parts are called \"pin\""));
}

TEST_F(TwoRevisions, LinksToBothSayWhichTheyMean) {
    const tag_t report = make("", "report");
    for (const Revision& revision : {a, c}) {
        EXP_generic *source = find(revision.pin, "diameter"), *made = nullptr;
        ASSERT_EQ(EXP_create_interpart_exp(report, source, &made), 0);
        EXPECT_EQ(value(add(report, "twin_of_" + made->GetVarName() + "=" + made->GetFormula())), value(source));
        EXPECT_EQ(EXP_create_override(report, source, &made), 0);
    }
}

TEST_F(TwoRevisions, TheirDifferenceOutlastsAnotherFolder) {
    const tag_t report = make("", "report");
    add(report, "more=\"" + file("C/pin.prt") + "\"::diameter - \"" + file("A/pin.prt") + "\"::diameter");
    deliver(report);
    EXP_generic* more = find(open("delivered/report"), "more");
    EXPECT_EQ(value(more), "2");
    EXPECT_EQ(edit(find(EXP_ask_part_of_name(file("delivered/C/pin.prt")), "diameter"), "11"), 0);
    EXPECT_EQ(value(more), "3");
}

TEST_F(TwoRevisions, ALostPartKeepsItsName) {
    const tag_t report = make("A", "report");
    add(report, "more=\"" + file("C/pin.prt") + "\"::diameter - \"pin\"::diameter");
    deliver(report);
    std::filesystem::remove(file("delivered/A/pin.prt"));
    EXP_generic* more = find(open("delivered/A/report"), "more");
    EXPECT_EQ(edit(find(EXP_ask_part_of_name(file("delivered/C/pin.prt")), "diameter"), "11"), 0);
    EXPECT_EQ(value(more), "3");
}

}  // namespace
