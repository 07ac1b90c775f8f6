// Text fields that offer words, and the buttons beside them.
#include <gmock/gmock.h>

#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_component_type.h"

using namespace QDS::GatewayUI::Autocomplete;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class StringField : public testing::Test {
protected:
    StringField() {
        DLOG_register_ui_component();
        CONTEXT_set_root_part(part);
        EXP_create(part, "width", "80")->SetDescription("of the plate");
    }
    void open(MT_TYPE type, DLOG_string_data_t* data) {
        dialog = MT_create_persistent_dialog(
            "", "Note", {{type, "Text", data, MT_on(MT_ACTIVATED, [&](auto*, QDUI_value_cb_s* value) {
                              heard.push_back(value->text);
                          })}});
        MT_manage_persistent_dialog(dialog);
    }
    void close() { MT_delete_persistent_dialog(dialog); }
    static std::string shown() { return UI_show().back(); }

    tag_t part = PART_create("plate", "", PART_metric);
    DLG_cb_data_s* dialog = nullptr;
    std::vector<std::string> heard;
};

TEST_F(StringField, OffersWordsAndTellsWhatTheyMean) {
    char buffer[DLOG_string_size] = "2*";
    DLOG_string_data_t data{.buffer = buffer};
    open(DLOG_STRING, &data);
    UI_do("type Text wid");
    UI_do("choose width");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("Text: 2*width"), HasSubstr("(width  of the plate)")));
    EXPECT_TRUE(heard.empty());
    DLOG_string_set_allow_activate(dialog, 0, true);
    UI_do("type Text +wid"), UI_do("choose width");
    EXPECT_THAT(heard, ElementsAre("2*width+width"));
    EXPECT_STREQ(buffer, "2*width+width");
    close();
}

TEST_F(StringField, HasItsTextWithoutADialogToo) {
    char buffer[DLOG_string_size] = "a";
    DLOG_string_data_t data{.buffer = buffer};
    MT_component_s* field = MT_create_component(DLOG_STRING, &data);
    STR_copy_nchars(buffer, "width", sizeof buffer);
    EXPECT_STREQ((const char*)*MT_call_component_function(DLOG_STRING, MT_fn_ask_text, {(MT_word_t)field}), "width");
    MT_destroy_component(field);
}

TEST_F(StringField, MayBeReadOnlyLikeAnExpressionField) {
    char buffer[DLOG_string_size] = "a", formula[MAX_EXP_BUFSIZE] = "2*3";
    DLOG_string_data_t text{.buffer = buffer};
    DLOG_data_t depth{.formula = formula, .formula_in_field = true};
    const MT_attribute read_only(MT_EDITABLE, false);
    dialog = MT_create_persistent_dialog(
        "", "Note", {{DLOG_STRING, "Text", &text, read_only}, {DLOG_EXPRESSION, "Depth", &depth, read_only}});
    MT_manage_persistent_dialog(dialog);
    for (const char* words : {"set Text b", "type Text b", "set Depth 4", "popup Depth Make Constant"})
        EXPECT_THROW(UI_do(words), UI_refused) << words;
    mtChangeItemEditability(dialog, 0, true);
    UI_do("set Text b");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("Text: b"), HasSubstr("Depth: 2*3  (read only)")));
    close();
}

TEST_F(StringField, TakesAsManyCharactersAsItsDialogAllows) {
    for (const auto& [most, taken] : {std::pair(3, "123"), {0, "12345"}, {-1, "12345"}}) {
        char buffer[DLOG_string_size] = "";
        DLOG_string_data_t data{.buffer = buffer};
        UI_script user{{"Note", {"type Text 12345", "press OK"}}};
        mtDialogExtended("", "Note", {{DLOG_STRING, "Text", &data, MT_attribute(MT_MOST_CHARACTERS, most)}});
        EXPECT_STREQ(buffer, taken);
    }
}

TEST_F(StringField, NamesOfAttributesAreNotExplainedAsExpressions) {
    struct Attributes : Dictionary {
        Attributes() : Dictionary(WORK_PART_ATTRIBUTE) {}
        void LoadDictionary() override { SetInvalid(false); }
    };
    const DictionaryRegistrant registrant{WORK_PART_ATTRIBUTE, []() -> Dictionary* { return new Attributes; }};
    AutocompleteOptions options{new AutocompleteOption(WORK_PART_ATTRIBUTE, true)};
    char buffer[DLOG_string_size] = "";
    DLOG_string_data_t data{.buffer = buffer, .options = &options};
    open(DLOG_STRING, &data);
    UI_do("set Text width");
    EXPECT_THAT(shown(), Not(HasSubstr("of the plate")));
    close();
    ClearAutocompleteOptions(options);
}

TEST_F(StringField, InternationalTextsAreKeptAsSuch) {
    DLOG_string_data_t data{.text = TEXT_create_string("Länge")};
    const std::unique_ptr<TEXT_s> text(data.text);
    open(DLOG_STRING_ITI, &data);
    UI_do("type Text 𝛼");
    UI_do("press Enter");
    EXPECT_EQ(*text, TEXT_s("Länge𝛼"));
    close();
}

TEST_F(StringField, OptionsOfTheCallerStayTheCallers) {
    AutocompleteOptions options{new AutocompleteOption(USER_DICTIONARY, false)};
    (*options.begin())->GetDictionary()->AddString("walnut");
    (*options.begin())->SetInitialList(true);
    char buffer[DLOG_string_size] = "";
    DLOG_string_data_t data{.buffer = buffer};
    open(DLOG_STRING, &data);
    DLOG_string_hijack_autocomplete_options(dialog, 0, &options);
    UI_do("type Text \"\"");  // only comes to the field
    EXPECT_THAT(shown(), HasSubstr("      walnut"));
    UI_do("type Text w");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("      walnut"), Not(HasSubstr("width"))));
    close();
    EXPECT_TRUE((*options.begin())->GetDictionary()->IsWordInDictionary("walnut"));
    ClearAutocompleteOptions(options);
}

TEST_F(StringField, ButtonsTellOfEachPress) {
    DLOG_button_data_t shown{.shown = true};
    int presses = 0;
    const MT_on pressed(MT_ACTIVATED, [&](auto*, auto*) { ++presses; });
    const MT_items items{{DLOG_BUTTON, "", &shown, pressed}, {DLOG_CLOSE_BUTTON, "", pressed}};
    const auto hide = [] { mtChangeItemLabel(MT_dialogs_in_reach()[0].get(), 0, "hide_left"); };
    UI_script user{{"Panel", {"press show", hide, "press hide", "press close", "press OK"}}};
    mtDialogExtended("", "Panel", items);
    EXPECT_EQ(presses, 3);
}

TEST_F(StringField, ComponentsCanBeSwitchedOffAtTheStartOnly) {
    setenv("QDUI_DISABLE_DL_COMPONENTS", "", true);
    EXPECT_FALSE(DLOG_allow_component());
    unsetenv("QDUI_DISABLE_DL_COMPONENTS");
    EXPECT_FALSE(DLOG_allow_component());
}

}  // namespace
