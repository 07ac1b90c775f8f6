// The properties of the data management's object types.
#include <gmock/gmock.h>

#include "corebase/error.h"
#include "qdutilsint/autocomplete/property_dictionary.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "vaultservice/vault.h"

using namespace QDS;
using namespace QDS::GatewayUI::Autocomplete;
using namespace QDS::DataManagement::Model::Gateway;
namespace Value = DataManagement::Application::Gateway::PropertyValue;

namespace {

// Gives the report service two types to describe. A type has an internal name, a display name and
// a list of internal property names; a property has the display name of its type, its own display
// name and, where given, a value type and a kind. Both types have a property shown as Name, so
// that name alone is ambiguous, and Hidden has no type name.
class Properties : public testing::Test {
protected:
    Properties() {
        VAULT_service().active = true;
        service = DataManagement::Services::ServiceFactory::GetReportService();
        service->types = {{"Item", {"Part", {"item.name", "item.mass", "item.hidden", "item.date", "item.late"}}},
                          {"Text", {"Document", {"text.name"}}}};
        service->properties = {{"item.name", {"Part", "Name"}},
                               {"item.mass", {"Part", "Mass", Value::Real}},
                               {"item.hidden", {"", "Hidden"}},
                               {"item.date", {"Part", "Due", Value::Date, CriteriaProperty}},
                               {"item.late", {"Part", "Late", Value::Boolean, CriteriaTargetProperty}},
                               {"text.name", {"Document", "Name"}}};
    }
    DataManagement::Services::ReportService* service;
    WXPropertyDictionary dictionary;
};

// Document is the current type after loading, without having been set. A bare name is looked up in
// the current type, so name leads to text.name, while a type in parentheses overrides it. Case
// does not matter in either.
TEST_F(Properties, AreOfferedAndTranslatedForTheCurrentType) {
    dictionary.LoadDictionary();
    EXPECT_EQ(dictionary.GetWXPropertyDictionaryType(), UString("Document"));
    EXPECT_FALSE(dictionary.IsWordInDictionary("Mass"));
    EXPECT_EQ(dictionary.GetWXPropertyInternalName("name"), UString("text.name"));
    EXPECT_EQ(dictionary.GetWXPropertyInternalName("NAME (part)"), UString("item.name"));

    dictionary.SetWXPropertyDictionaryType("Part");
    // Setting the type is exact about case: document is refused with an assertion and Part stays
    // current, as the next lines show. GetTypeInternalName further down accepts the same spelling.
    dictionary.SetWXPropertyDictionaryType("document");
    EXPECT_THAT(take_assertions(), testing::ElementsAre("WX Property  invalid object type!"));
    EXPECT_TRUE(dictionary.IsWordInDictionary("Mass"));
    EXPECT_FALSE(dictionary.IsWordInDictionary("Hidden"));
    EXPECT_EQ(dictionary.GetWXPropertyInternalName("Name"), UString("item.name"));

    // A plain property is shown with its type, as in Mass (Part), but the two criteria kinds
    // without it. Hidden, which lacks a type name, gives an empty text, and an unknown name comes
    // back unchanged; both are invalid.
    for (const auto& [internal, shown, valid] : {std::tuple{"item.mass", "Mass (Part)", true},
                                                 {"item.date", "Due", true},
                                                 {"item.late", "Late", true},
                                                 {"item.hidden", "", false},
                                                 {"x", "x", false}}) {
        EXPECT_EQ(dictionary.GetWXPropertyDisplayName(internal), UString(shown));
        EXPECT_EQ(dictionary.ValidateWXPropertyInternalName(internal), valid) << internal;
    }
    EXPECT_TRUE(dictionary.ValidateWXPropertyDisplayName("mass (PART)"));
    // Validation wants the full form with the type, even though Part is the current type and Mass
    // is a word of the dictionary.
    EXPECT_FALSE(dictionary.ValidateWXPropertyDisplayName("Mass"));
    EXPECT_EQ(dictionary.GetTypeDisplayName("Item"), UString("Part"));
    EXPECT_EQ(dictionary.GetTypeInternalName("document"), UString("Text"));
}

// A load can fail because the service is inactive or because a type lists a property that the
// service cannot describe. Either way the dictionary stays invalid, so that a later load tries
// again.
TEST_F(Properties, AreLoadedAgainAfterAFailureAndAfterClearing) {
    VAULT_service().active = false;
    UI_script user{{"Vistel Reporting", {"press OK"}}};
    dictionary.LoadDictionary();
    EXPECT_TRUE(dictionary.IsInvalid());

    VAULT_service().active = true;
    // Only the type knows this name; there is no entry for it among the properties.
    service->types["Text"].properties.push_back("lost");
    dictionary.LoadDictionary();
    EXPECT_TRUE(dictionary.IsInvalid());
    EXPECT_THAT(ERROR_ask_log().back(), testing::HasSubstr("GetTypeAndPropertyDisplayName failed"));

    service->types["Text"].properties.pop_back();
    // The second round shows that clearing does not prevent another load.
    for (int round = 0; round < 2; ++round) {
        dictionary.LoadDictionary();
        EXPECT_TRUE(dictionary.IsWordInDictionary("Name"));
        dictionary.ClearDictionary();
        EXPECT_FALSE(dictionary.IsWordInDictionary("Name"));
    }
}

TEST_F(Properties, AreFilteredByValueTypeAndAsCriteria) {
    dictionary.LoadDictionary();
    dictionary.SetWXPropertyDictionaryType("Part");
    WXPropertyDataTypeFilter real(&dictionary, Value::Real), text(&dictionary, Value::String);
    EXPECT_TRUE(real.FilterNode("Mass"));
    EXPECT_FALSE(real.FilterNode("Name"));
    // A name without a property is rejected, whatever value type is asked for.
    EXPECT_FALSE(text.FilterNode("Unknown"));
    // Without a dictionary no value type can be looked up, so only Any lets a word pass.
    EXPECT_TRUE(WXPropertyDataTypeFilter(nullptr, Value::Any).FilterNode("Name"));
    EXPECT_FALSE(WXPropertyDataTypeFilter(nullptr, Value::String).FilterNode("Name"));

    Gateway::CondFormat::Property target{PlainProperty, {"ITEM.DATE"}};
    CriteriaPropertiesFilter criteria(&target, &dictionary);
    EXPECT_TRUE(criteria.FilterNode("Late"));
    EXPECT_FALSE(criteria.FilterNode("Due"));
    // The filter was built before this change and still follows it, so it refers to the target
    // instead of copying it. The target must therefore outlive the filter.
    target.type = CriteriaTargetProperty;
    EXPECT_TRUE(criteria.FilterNode("Due"));
    EXPECT_TRUE(CriteriaPropertiesFilter(true, &dictionary).FilterNode("Due"));
    EXPECT_FALSE(CriteriaPropertiesFilter().FilterNode("item.date"));

    // When the service cannot be asked, the filter lets the word pass, although it rejected the
    // same one while the service answered.
    service->reachable = false;
    UI_script user{{"Fail to execute server side reports", {"press OK"}}, {"Vistel Reporting", {"press OK"}}};
    EXPECT_TRUE(CriteriaPropertiesFilter().FilterNode("item.date"));
    VAULT_service().active = false;
    EXPECT_TRUE(CriteriaPropertiesFilter().FilterNode("item.date"));
}

}  // namespace
