// Completion as the user meets it: typing into the text field of a dialog.
#include <gmock/gmock.h>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "featurecore/frec.h"
#include "gaugework/measure.h"
#include "modelstore/update.h"
#include "prefstore/pman.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/selection/sel.h"

using namespace QDS::GatewayUI::Autocomplete;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Field {
public:
    explicit Field(std::initializer_list<DictionaryID> dictionaries = {EXPRESSION, FUNCTION, UNIT},
                   DLOG__completion_tree* words = nullptr) {
        for (const DictionaryID id : dictionaries) options.insert(new AutocompleteOption(id, false));
        DLOG_initialize_record_structure(&data, true, true, false, words, nullptr, &options);
        DLOG_initialize_completion_data(&data);
        const auto changed = [this](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
            DLOG__search_completion_cb(dialog, &data, value, IsInitialListEnabled(options));
        };
        dialog = MT_create_persistent_dialog(
            "", "Block",
            {{MT_TEXT, "Formula", &text, MT_on(MT_CHANGED, changed), MT_on(MT_ENTERED, changed),
              MT_on(MT_KEY, DLOG__complete_common_prefix_cb, &data),
              MT_on(MT_COMPLETION_CHOSEN, DLOG__completion_chosen_cb, &data),
              MT_on(MT_COMPLETION_HIGHLIGHTED, DLOG__completion_chosen_cb, &data)}});
        MT_manage_persistent_dialog(dialog);
    }
    ~Field() {
        MT_delete_persistent_dialog(dialog);
        ClearAutocompleteOptions(options);
    }
    // What is offered for a text, when the cursor is at the bar or else at its end.
    const MT_rows& offers(std::string typed) {
        const std::size_t cursor = std::min(typed.find('|'), typed.size());
        if (cursor < typed.size()) typed.erase(cursor, 1);
        UI_do("type Formula \"\"");
        mtSetItemValue(dialog, 0, &typed);
        MT_text_set_selection(dialog, 0, cursor, cursor);
        MT_insert_text(dialog, 0, "");
        return list();
    }
    const MT_rows& list() const { return dialog->items[0].editing.options; }
    const std::vector<tag_t>& point_at(const char* entry) {  // answers what is lit then
        QDUI_value_cb_s value{.reason = MT_COMPLETION_HIGHLIGHTED, .text = entry};
        MT_run_callbacks(dialog, 0, &value);
        return SEL_ask_superhilited();
    }

    std::string text;
    AutocompleteOptions options;
    DLOG__completion_data_t data;
    DLG_cb_data_s* dialog;
};

class Completion : public testing::Test {
protected:
    Completion() {
        CONTEXT_set_work_part(part);
        width->SetDescription("of the plate");
        UPDATE_do_update();
    }
    QDS::EXP_generic* create(const char* name) { return EXP_create(part, name, "1"); }

    const tag_t part = PART_create("plate", "", PART_metric);
    QDS::EXP_generic* const width = create("width");
};

TEST_F(Completion, TheUserTypesAFewLettersTakesAWordAndGoesOn) {
    Field field;
    UI_do("type Formula wi");
    EXPECT_THAT(field.list(), ElementsAre("width  of the plate"));
    DLOG__completion_data_t other_field = field.data;
    QDUI_value_cb_s typed_there{.text = "m"};
    DLOG_search_dictionary(&other_field, &typed_there);
    UI_do("choose width");
    EXPECT_THAT(field.list(), IsEmpty());
    UI_do("type Formula *2 + 5[m");
    EXPECT_THAT(field.list(), Contains("mm"));
    UI_do("choose mm");
    EXPECT_EQ(field.text, "width*2 + 5[mm]");
    UI_do("set Formula wi");  // and goes on to something else
    EXPECT_THAT(field.list(), IsEmpty());
}

TEST_F(Completion, OffersWhatFitsTheWordAtTheCursor) {
    for (const char* name : {"Wing", "assy.width", "assy.bolt.M6", "assy.rim", "mod_1", "\"a..b\"::c"}) create(name);
    Field field;
    const std::string plate = "width  of the plate";
    const std::pair<const char*, MT_rows> cases[] = {
        {"W", {plate, "Wing"}},
        {"10+wi|*2", {plate, "Wing"}},
        {"w|ing", {}},  // there is only one, and it is there
        {"width", {}},
        {"Mo", {"mod()", "mod_1"}},
        {"mod(wi", {plate, "Wing"}},
        {"2*assy.", {"bolt", "rim", "width"}},
        {"assy.bolt.m", {"M6"}},
        {"bolt.", {}},
        {"10[m/s", {"m/s", "m/s^2"}},
        {"[wi", {}},
        {"1[mm]+wi", {plate, "Wing"}},
        {"", {}},
        {"10.", {}},
        {"2*.", {}},
        {".w", {}},
        {"assy..", {}},
    };
    for (const auto& [typed, offered] : cases) EXPECT_EQ(field.offers(typed), offered) << typed;
}

TEST_F(Completion, PutsTheChoiceInThePlaceOfTheWord) {
    create("assy.rim");
    Field field;
    const struct {
        const char *typed, *chosen, *result;
    } cases[] = {
        {"2*w|i+1", "width", "2*width+1"}, {"10[m|]", "mm", "10[mm]"}, {"[m", "mm", "[mm]"},
        {"2*si", "sin()", "2*sin("},       {"p", "pi()", "pi()"},      {"assy.", "rim", "assy.rim"},
    };
    for (const auto& [typed, chosen, result] : cases) {
        field.offers(typed);
        UI_do(std::string("choose ") + chosen);
        EXPECT_EQ(field.text, result);
    }
}

TEST_F(Completion, TellsHowManyThereAreWhenTheyAreTooMany) {
    PMAN_set("QD_autocompleteMaxDisplayItems", 3);
    for (const char* name : {"n1", "n2", "n10"}) create(name);
    Field field({EXPRESSION});  // functions begin with that letter, too
    EXPECT_THAT(field.offers("n1"), ElementsAre("n1", "n10"));
    EXPECT_THAT(field.offers("n"), ElementsAre("Found 3 matches"));
    UI_do("choose \"Found 3 matches\"");
    EXPECT_EQ(field.text, "n");
    for (int i = 100; i < 400; ++i) create(("n" + std::to_string(i)).c_str());
    UPDATE_do_update();
    EXPECT_THAT(field.offers("n"), ElementsAre("Found over 250 matches"));
}

TEST_F(Completion, ABackquoteAddsWhatAllWordsShare) {
    for (const char* name : {"xyz1", "xyz2", "größe", "grün"}) create(name);
    Field field;
    const std::pair<const char*, const char*> cases[] = {{"x", "xyz"}, {"2*x|y+1", "2*xyz+1"}, {"xyz", "xyz"},
                                                         {"gr", "gr"}, {"nothing", "nothing"}, {"", ""}};
    for (const auto& [typed, result] : cases) {
        field.offers(typed);
        UI_do("type Formula `");
        EXPECT_EQ(field.text, result);
    }
}

TEST_F(Completion, TheStatusAreaExplainsTheFunctionWhoseArgumentsAreTyped) {
    Field field({EXPRESSION});  // whether it offers functions or not
    const std::pair<const char*, const char*> cases[] = {
        {"2*SIN(", "Sine"}, {"max(sqrt(", "Square root"}, {"width(", " "}, {"cos(", "Cosine"}, {"cos(wi", "Cosine"}};
    for (const auto& [typed, hint] : cases) {
        field.offers(typed);
        EXPECT_THAT(MT_ask_status_area(), testing::StartsWith(hint)) << typed;
    }
}

TEST_F(Completion, TheFeatureOfAnEntryLightsUpWhileTheUserPointsAtIt) {
    FEATURE_RECORD *hole = FREC_create(part, "Hole", "Hole(3)"), *length = FREC_create(part, "Measure Length", "L(4)");
    hole->AddExpression(create("p7")), length->AddExpression(create("p8"));
    SCALAR_create(part, {})->SetFeature(length);
    Field field;
    field.offers("p");
    EXPECT_THAT(field.point_at("p7"), ElementsAre(hole->tag()));
    EXPECT_THAT(field.point_at("p8"), IsEmpty());
    FEATURE_RECORD* rib = FREC_create(part, "Rib", "Rib(5)");  // of two owners the later one counts
    rib->AddExpression(hole->GetExpressions()[0]);
    EXPECT_THAT(field.point_at("p7"), ElementsAre(rib->tag()));
    ASSERT_EQ(FREC_reorder(rib, hole, false), 0);
    EXPECT_THAT(field.point_at("p7"), ElementsAre(hole->tag()));
    UI_do("choose p7");
    EXPECT_THAT(SEL_ask_superhilited(), IsEmpty());
    {
        Field closed;
        closed.offers("p");
        EXPECT_THAT(closed.point_at("p7"), ElementsAre(hole->tag()));
    }
    EXPECT_THAT(SEL_ask_superhilited(), IsEmpty());

    field.offers("p");  // and another dialog brings the dictionaries up to date
    OM_delete_object(TAG_ask_pointer_of_tag(hole->tag()));
    UPDATE_do_update();
    Field other;
    EXPECT_THAT(field.point_at("p7"), IsEmpty());
    UI_do("type Formula `");
}

// ---- What the words follow ----
TEST_F(Completion, FollowsTheModel) {
    QDS::EXP_generic* wide = create("wide");
    Field field;
    const auto offered = [&] { return field.offers("w"); };
    EXPECT_THAT(offered(), ElementsAre("wide", "width  of the plate"));
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Edit");
    EXP_rename(wide, "w2");
    UPDATE_log_entity_to_delete(width->tag());
    create("WALL")->SetDescription("inner");
    UPDATE_do_update();
    EXPECT_THAT(offered(), ElementsAre("w2", "WALL  inner"));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(offered(), ElementsAre("wide", "width  of the plate"));

    CONTEXT_set_work_part(PART_create("other", "", PART_metric));
    EXPECT_THAT(offered(), IsEmpty());
}

// Whatever happens to names, the words are those that a dictionary made anew would have.
TEST_F(Completion, KeepsUpWithAnyChangesOfNames) {
    const auto list = [](const DLOG__completion_tree* tree) {
        std::vector<std::string> words;
        const auto walk = [&](const auto& self, const DLOG__completion_tree* node, const std::string& before) -> void {
            if (!node) return;
            const std::string word = before + node->word->to_lower().to_locale();
            self(self, node->lesser, before);
            words.push_back(word + (node->tag ? " =" : ""));
            EXPECT_TRUE(!node->tag || QDS::UString(OM_ask_user_name(node->tag)).equal_i(word));
            self(self, node->qualified, word + ".");
            self(self, node->greater, before);
        };
        walk(walk, tree, "");
        return words;
    };
    const char* const names[] = {"a", "A", "a.b", "a.B", "A.b.c", "b", "B.a", "c", "C", "b.a.d"};
    const AutocompleteOption followed(EXPRESSION, false);
    unsigned dice = 1;
    const auto roll = [&](std::size_t sides) { return (dice = dice * 1103515245 + 12345) / 65536 % sides; };
    for (int step = 0; step < 400; ++step) {
        const int mark = UNDO_QD_set_mark(UNDO_hidden, "");
        for (std::size_t i = 0; i <= roll(3); ++i) {
            QDS::EXP_generic* expression = EXP_generic_ask_exp_of_var(part, names[roll(10)]);
            if (!expression)
                create(names[roll(10)]);
            else if (roll(2))
                EXP_rename(expression, names[roll(10)]);
            else if (roll(2))
                expression->SetInProductInterface(roll(2));
            else
                OM_delete_object(expression);
        }
        PMAN_set("QD_ShowProductInterfaceExpressions", roll(10) > 0);
        if (roll(2)) followed.GetDictionary()->LoadDictionary();
        if (roll(3) == 0) UNDO_QD_undo_to_mark(mark);
        UNDO_QD_delete_mark(mark);
        UPDATE_do_update();
        const AutocompleteOption anew(EXPRESSION, true);
        for (const auto* option : {&followed, &anew}) option->GetDictionary()->LoadDictionary();
        ASSERT_EQ(list(followed.GetDictionary()->GetDictionaryTree()), list(anew.GetDictionary()->GetDictionaryTree()))
            << "step " << step;
    }
}

// ---- Other fields ----
TEST_F(Completion, AFieldMayHaveWordsOfItsOwn) {
    DLOG__completion_tree* words = nullptr;
    for (const char* name : {"wall", "rib.wall"}) DLOG_insert_string(&words, name);
    {
        Field field({EXPRESSION, FUNCTION, UNIT}, words);
        EXPECT_THAT(field.offers("w"), ElementsAre("wall", "width  of the plate"));
        EXPECT_THAT(field.offers("rib."), ElementsAre("wall"));
        Field names({USER_DICTIONARY});
        (*names.options.begin())->GetDictionary()->AddString("Wall Thickness");
        EXPECT_THAT(names.offers("wall t"), ElementsAre("Wall Thickness"));
        UI_do("choose \"Wall Thickness\"");
        EXPECT_EQ(names.text, "Wall Thickness");
        (*names.options.begin())->SetInitialList(true);
        EXPECT_THAT(names.offers(""), ElementsAre("Wall Thickness"));
    }
    DLOG__free_completion_tree(&words);
    Field nothing({});
    EXPECT_THAT(nothing.offers("w"), IsEmpty());
    EXPECT_THAT(ERROR_ask_log(), Contains("Dlog: No dictionary was registered for Dlog UI control!"));
}

TEST_F(Completion, UnderAutomatedTestTheListIsKept) {
    Field field;
    ENV_set_variable("CORVID_IS_RUNNING", "1");
    EXPECT_THAT(field.offers("wi"), IsEmpty());
    EXPECT_THAT(field.offers("wi"), IsEmpty());
    const QDS::UString line = "width  of the plate";
    EXPECT_THAT(DLOG_get_match_string(), ElementsAre(line, line));
    field.offers("nothing");
    EXPECT_THAT(DLOG_get_match_string(), IsEmpty());
}

TEST_F(Completion, SearchesAreTimedInSeconds) {
    Field field;
    field.offers("w");
    RDEBUG_set_enabled(true);
    ERROR_ask_log().clear();
    const auto start = std::chrono::steady_clock::now();
    field.offers("wi");
    const std::chrono::duration<double> most = std::chrono::steady_clock::now() - start;
    double seconds = -1;
    ASSERT_EQ(std::sscanf(ERROR_ask_log().at(0).c_str(),
                          "####### AUTO-COMPLETE: Searching matches for text : wi costs %lf seconds", &seconds),
              1);
    EXPECT_LE(seconds, most.count());
}

}  // namespace
