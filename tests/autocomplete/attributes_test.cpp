// The names of attributes: their aliases, where they come from, and when they are loaded.
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/rdebug.h"
#include "prefstore/pman.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/services/library_interfaces.h"
#include "tests/parts/folder.h"
#include "tests/support/model.h"
#include "tests/support/script.h"

using namespace QDS;
using namespace QDS::GatewayUI::Autocomplete;
using testing::ElementsAre;

namespace {

void collect(const DLOG__completion_tree* tree, std::vector<std::string>* words) {
    if (!tree) return;
    collect(tree->lesser, words);
    words->push_back(tree->word->to_locale());
    collect(tree->greater, words);
}
std::vector<std::string> words(const Dictionary& dictionary) {
    std::vector<std::string> words;
    collect(dictionary.GetDictionaryTree(), &words);
    return words;
}
template <class T = Dictionary> T& shared(DictionaryID id) {
    return dynamic_cast<T&>(*DictionaryManager::GetInstance()->GetDictionary(id, false));
}
void give(tag_t object, const char* title, Attr::Value value = 1) {
    PART_ask_shown<Attr::Owner>(object)->SetUserAttribute(title, value);
}

class Aliases : public testing::Test {
protected:
    void load() {
        for (const Attr::Desc& desc : std::vector<Attr::Desc>{{"Weight", Attr::RealType, "W"},
                                                              {"Mass", Attr::IntegerType, "W", "Physical"},
                                                              {"Load", Attr::RealType, "w"},
                                                              {"Mass", Attr::IntegerType, "W"},
                                                              {"WEIGHT", Attr::StringType, "Heft"},
                                                              {"Width", Attr::RealType, "W", "Size", true},
                                                              {"Note", Attr::StringType}}) {
            Attr::AddTemplate(desc, Attr::ForParts);
            dictionary.AddEntryFromAttrDesc(desc);
        }
    }
    std::string ask(bool (AttributeDictionary::*get)(const UString&, UString&), const char* name) {
        UString answer = "-";
        const bool found = (dictionary.*get)(name, answer);
        EXPECT_EQ(found, answer != "-");
        return answer.to_locale();
    }
    ObjectAttributeDictionary dictionary;
};

TEST_F(Aliases, AreMadeUniqueAndTheFirstEntryStays) {
    load();
    using D = AttributeDictionary;
    for (const auto& [alias, title] : {std::pair{"W", "Weight"},
                                       {"w (1)", "Mass"},
                                       {"W (2)", "Load"},
                                       {"W (3)", "-"},
                                       {"heft", "WEIGHT"},
                                       {"W (Size)", "Width"},
                                       {"Note", "-"}})
        EXPECT_EQ(ask(&D::GetAttributeTitle, alias), title);
    for (const auto& [title, alias, numbered] :
         {std::tuple{"weight", "W", "-"}, {"Mass", "W", "W (1)"}, {"Width", "W (Size)", "-"}, {"Note", "-", "-"}}) {
        EXPECT_EQ(ask(&D::GetAttributeAlias, title), alias);
        EXPECT_EQ(ask(&D::GetAttributeAliasWithSuffix, title), numbered);
    }
    EXPECT_THAT(words(dictionary), ElementsAre("Load", "Mass", "Note", "Weight", "Width"));
}

TEST_F(Aliases, AreOfferedInPlaceOfTitlesIfTheUserPrefers) {
    PMAN_set("QD_autocompleteShowAlias", true);
    load();
    EXPECT_THAT(words(dictionary), ElementsAre("Heft", "Note", "W", "W (1)", "w (2)", "W (Size)"));
}

TEST_F(Aliases, AndTitlesAreFilteredByType) {
    load();
    AttributeDataTypeFilter real(&dictionary, Attr::RealType);
    for (const char* word : {"W", "weight", "W (2)", "Heft"}) EXPECT_TRUE(real.FilterNode(word)) << word;
    for (const char* word : {"W (1)", "Note", "Unknown"}) EXPECT_FALSE(real.FilterNode(word)) << word;
    EXPECT_TRUE(AttributeDataTypeFilter(nullptr, Attr::AnyType).FilterNode("W"));
    EXPECT_FALSE(AttributeDataTypeFilter(nullptr, Attr::RealType).FilterNode("W"));
}

TEST_F(Aliases, AreAskedOfTheWorkPartWhileTheAssemblyIsNotLoaded) {
    load();
    CONTEXT_set_root_part(PART_create("plate", "", PART_metric));
    EXPECT_EQ(AskAttributeTitle(PART_ATTRIBUTE, "w"), UString("Weight"));
    EXPECT_EQ(AskAttributeAliasWithSuffix(PART_ATTRIBUTE, "Mass"), UString("W (1)"));
    EXPECT_EQ(AskAttributeDataType(PART_ATTRIBUTE, "note"), Attr::StringType);
    EXPECT_TRUE(IsAttributeAlias(WORK_PART_ATTRIBUTE, "W"));
    EXPECT_FALSE(IsAttributeAlias(WORK_PART_ATTRIBUTE, "Weight"));
    EXPECT_EQ(AskAttributeTitle(OBJECT_ATTRIBUTE, "W"), UString("W"));  // nobody has loaded it
    EXPECT_FALSE(IsAttributeAlias(OBJECT_ATTRIBUTE, "W"));

    auto* library = System::GetInterface<System::ILibQdutilsint>();
    EXPECT_EQ(library->AskAttributeAlias(WORK_PART_ATTRIBUTE, "Weight"), UString("W"));
    EXPECT_EQ(library->AskAttributeAlias(EXPRESSION, "Weight"), UString());
}

class AssemblyAttributes : public PartFolder {
protected:
    AssemblyAttributes() {
        give(cart, "Project");
        give(add(cart, axle), "Position");
        give(add(axle, create("wheel")), "Side");
        CONTEXT_set_root_part(cart);
    }
    const tag_t cart = create("cart"), axle = create("axle");
    PartAttributeDictionary& dictionary = shared<PartAttributeDictionary>(PART_ATTRIBUTE);
};

TEST_F(AssemblyAttributes, AreLoadedOnlyWhenTheUserAgrees) {
    Attr::AddTemplate({"Cost"}, Attr::ForParts);
    Attr::AddTemplate({"Callout"}, Attr::ForComponents);
    Attr::AddTemplate({"Torque"}, Attr::ForInstances);
    Attr::AddTemplate({"Finish"}, Attr::ForObjects);
    RDEBUG_set_enabled(true);
    UI_script user{{"Vistel Reporting", {"press No", "press Yes"}}};
    dictionary.LoadDictionary();
    dictionary.ForceLoadDictionary(true);
    EXPECT_TRUE(dictionary.IsInvalid());
    EXPECT_THAT(words(dictionary), ElementsAre());

    dictionary.ForceLoadDictionary(true);
    dictionary.ForceLoadDictionary(true);  // there is nothing to ask about
    EXPECT_THAT(words(dictionary), ElementsAre("Callout", "Cost", "Position", "Project", "Side", "Torque"));
    EXPECT_THAT(ERROR_ask_log(),
                testing::Contains(testing::HasSubstr("assembly attribute dictionary for 3 components")));
}

TEST_F(AssemblyAttributes, IncludeThoseOfTheComponentsPartsUnlessTheComponentHasThemItself) {
    give(axle, "Length", 2.5);
    give(axle, "Position", 2.5);
    dictionary.ForceLoadDictionary(false);
    EXPECT_THAT(words(dictionary), ElementsAre("Length", "Position", "Project", "Side"));
    EXPECT_EQ(AskAttributeDataType(PART_ATTRIBUTE, "Position"), Attr::IntegerType);
}

TEST_F(AssemblyAttributes, FollowWhatIsAddedAndOpenedUntilAllIsClosed) {
    const tag_t other = create("other");
    give(other, "Owner");
    save_all();
    PART_close(other);
    dictionary.ForceLoadDictionary(false);
    give(cart, "Revision");
    open("other");
    EXPECT_THAT(words(dictionary), ElementsAre("Owner", "Position", "Project", "Revision", "Side"));
    PART_close(axle);
    EXPECT_FALSE(dictionary.IsInvalid());
    close_all();
    EXPECT_TRUE(dictionary.IsInvalid());
}

TEST_F(AssemblyAttributes, OfTheWorkPartAreLoadedAgainWhenThatChanges) {
    give(axle, "Length", 2.5);
    LoadDictionary(WORK_PART_ATTRIBUTE);
    give(cart, "Revision");
    EXPECT_THAT(words(shared(WORK_PART_ATTRIBUTE)), ElementsAre("Project", "Revision"));
    CONTEXT_set_work_part(axle);
    EXPECT_EQ(AskAttributeDataType(WORK_PART_ATTRIBUTE, "Length"), Attr::RealType);
    EXPECT_EQ(AskAttributeDataType(WORK_PART_ATTRIBUTE, "Project"), Attr::UnknownType);
    EXPECT_THAT(words(shared(WORK_PART_ATTRIBUTE)), ElementsAre("Length"));
}

using ObjectAttributes = Model;
TEST_F(ObjectAttributes, AreThoseOfTheWorkPartsGeometrySetOrNot) {
    CONTEXT_set_root_part(part);
    make("Point", {}, {{"x", 1}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t point = tags().begin()->second;
    Attr::AddTemplate({"Finish"}, Attr::ForObjects);
    Dictionary& dictionary = shared(OBJECT_ATTRIBUTE);
    give(point, "Early");
    EXPECT_THAT(words(dictionary), ElementsAre());

    dictionary.LoadDictionary();
    LoadDictionary(WORK_PART_ATTRIBUTE);
    give(point, "Late");
    give(part, "Project");
    EXPECT_THAT(words(dictionary), ElementsAre("Early", "Finish", "Late"));
    EXPECT_THAT(words(shared(WORK_PART_ATTRIBUTE)), ElementsAre("Project"));

    CONTEXT_set_root_part(NULL_TAG);
    dictionary.LoadDictionary();
    EXPECT_THAT(words(dictionary), ElementsAre());
}

}  // namespace
