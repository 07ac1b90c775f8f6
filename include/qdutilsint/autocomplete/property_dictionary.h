// The dictionary of the data management's properties. The user types display names, the service knows internal ones.
#pragma once
#include "modelstore/vistel.h"
#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

// It has a list of words for each object type, and offers that of the current type. Failures of the service go to the
// log; a load that fails leaves it invalid.
class QDUTILSINT_EXPORT WXPropertyDictionary : public Dictionary {
public:
    WXPropertyDictionary() : Dictionary(WX_PROPERTY) {}
    ~WXPropertyDictionary() override { WXPropertyDictionary::ClearDictionary(); }
    void ClearDictionary() override;  // the words; the names can still be translated
    void LoadDictionary() override;

    // These answer an empty text for what they don't know.
    UString GetWXPropertyDisplayName(const UString& internal_name) const;  // "Name (Part)"; its argument on a failure
    UString GetWXPropertyInternalName(const UString& display_name);        // of "Name (Part)", or of "Name"
    UString GetTypeDisplayName(const UString& internal_name) const;
    UString GetTypeInternalName(const UString& display_name) const;

    void SetWXPropertyDictionaryType(const UString& type_display_name);
    UString GetWXPropertyDictionaryType() const { return m_current_type; }

    bool ValidateWXPropertyDisplayName(UString display_name);  // with its type
    bool ValidateWXPropertyInternalName(UString internal_name) const;

private:
    bool LoadType(const UString& internal_name, const UString& display_name);

    std::map<UString, DLOG__completion_tree*> m_words;  // by the types' display names
    DLOG__completion_tree** m_lent = nullptr;           // the entry whose words the base holds meanwhile
    std::map<UString, UString> m_internal_names;        // by "name (type)" in lower case
    std::map<UString, UString> m_type_display_names;    // by internal names
    UString m_current_type;
};

// Lets through the properties of one value type.
class QDUTILSINT_EXPORT WXPropertyDataTypeFilter : public IDictionaryFilter {
public:
    using ValueType = DataManagement::Application::Gateway::PropertyValue::Type;
    WXPropertyDataTypeFilter(WXPropertyDictionary* dictionary, ValueType type)
        : m_dictionary(dictionary), m_type(type) {}
    bool FilterNode(const UString& word) override;

private:
    WXPropertyDictionary* m_dictionary;  // may be null
    ValueType m_type;
};

// Keeps criteria properties out, except those that the target takes. Target and dictionary may be null.
class QDUTILSINT_EXPORT CriteriaPropertiesFilter : public IDictionaryFilter {
public:
    using Property = Gateway::CondFormat::Property;
    CriteriaPropertiesFilter() = default;
    CriteriaPropertiesFilter(bool accept_all, Property* target, WXPropertyDictionary* dictionary)
        : m_target(target), m_accept_all(accept_all), m_dictionary(dictionary) {}
    CriteriaPropertiesFilter(Property* target, WXPropertyDictionary* dictionary)
        : CriteriaPropertiesFilter(false, target, dictionary) {}
    CriteriaPropertiesFilter(bool accept_all, WXPropertyDictionary* dictionary)
        : CriteriaPropertiesFilter(accept_all, nullptr, dictionary) {}
    bool FilterNode(const UString& word) override;
    void SetTargetProperty(Property* target) { m_target = target; }
    void SetDictionary(WXPropertyDictionary* dictionary) { m_dictionary = dictionary; }

protected:
    bool TestNode(const UString& internal_name);
    bool IsCriteriaProperties(const UString& internal_name) const;

private:
    Property* m_target = nullptr;
    bool m_accept_all = false;
    WXPropertyDictionary* m_dictionary = nullptr;
};

}  // namespace QDS::GatewayUI::Autocomplete
