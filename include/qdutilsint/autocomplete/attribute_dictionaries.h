// Dictionaries of the names of user attributes.
#pragma once
#include <unordered_set>

#include "corebase/callback_registration.h"
#include "modelstore/attr_desc.h"
#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

// Also knows the titles, aliases and types of its attributes, whatever their letter case; the first entry for a name
// stays. False: it doesn't know, and the answer stays as it is.
class QDUTILSINT_EXPORT AttributeDictionary : public Dictionary {
public:
    using Dictionary::Dictionary;
    virtual void AddAttributes(tag_t part, int& count) = 0;  // counts the components or objects that it visits
    virtual bool GetAttributeDataType(const UString& title, Attr::Type& type);
    virtual void SetAttributeDataType(const UString& title, Attr::Type type);
    virtual void AddEntryFromAttrDesc(const Attr::Desc& desc);
    virtual bool GetAttributeTitle(const UString& alias, UString& title);
    virtual bool GetAttributeAlias(const UString& title, UString& alias);
    // "W (1)", and only where another attribute had the alias "W" first.
    virtual bool GetAttributeAliasWithSuffix(const UString& title, UString& alias);

protected:
    virtual void RegisterCallBacks() {}
    virtual void UnregisterCallBacks() {}
    void AddCallBacks() { RegisterCallBacks(); }
    void RemoveCallBacks() { UnregisterCallBacks(); }

    void ClearWordsAndTables();
    void AddAttributesOf(tag_t object, Attr::IncludeUnsetOption unset = Attr::OnlySet);

private:
    UString AddAlias(const Attr::Desc& desc);

    // The keys are in lower case.
    std::map<UString, Attr::Type> m_types;
    std::map<UString, UString> m_titles, m_aliases, m_numbered_aliases;
};

// Of the whole displayed assembly. That may take long, so only ForceLoadDictionary loads it.
class QDUTILSINT_EXPORT PartAttributeDictionary : public AttributeDictionary {
public:
    PartAttributeDictionary();
    ~PartAttributeDictionary() override { RemoveCallBacks(); }
    void LoadDictionary() override {}
    void ForceLoadDictionary(bool ask_user);  // it stays invalid when the user declines
    void AddAttributes(tag_t part, int& count) override;
    void AddAttributeForComponent(tag_t component, int& count);  // and for those below it
    void AddAttributeFromAttributeTemplate();

protected:
    explicit PartAttributeDictionary(DictionaryID id) : AttributeDictionary(id) {}  // listens to nothing
    void RegisterCallBacks() override;
    void UnregisterCallBacks() override;

private:
    CALLBACK_registration m_on_attribute, m_on_close_all, m_on_open;
};

class QDUTILSINT_EXPORT WorkPartAttributeDictionary : public PartAttributeDictionary {
public:
    WorkPartAttributeDictionary();
    void LoadDictionary() override;
    void OnWorkPartChanged(const ActiveContextEvent*) override { SetInvalid(true); }

private:
    const CALLBACK_registration m_on_attribute;
};

// Of the objects that reports can be made about, whether or not they have a value.
class QDUTILSINT_EXPORT ObjectAttributeDictionary : public AttributeDictionary {
public:
    ObjectAttributeDictionary();
    ~ObjectAttributeDictionary() override { RemoveCallBacks(); }
    void LoadDictionary() override;
    void OnWorkPartChanged(const ActiveContextEvent*) override { SetInvalid(true); }
    void AddAttributes(tag_t part, int& count) override;

protected:
    void GetCandidateEntities(std::unordered_set<tag_t>& objects);
    bool IsValidObject(OM::Object* object);
    void RegisterCallBacks() override;
    void UnregisterCallBacks() override { m_on_attribute.reset(); }

private:
    CALLBACK_registration m_on_attribute;
};

// Lets through the titles and aliases of attributes of one type.
class QDUTILSINT_EXPORT AttributeDataTypeFilter : public IDictionaryFilter {
public:
    AttributeDataTypeFilter(AttributeDictionary* dictionary, Attr::Type type)
        : m_dictionary(dictionary), m_type(type) {}
    bool FilterNode(const UString& word) override;

private:
    AttributeDictionary* m_dictionary;  // may be null
    Attr::Type m_type;
};

}  // namespace QDS::GatewayUI::Autocomplete
