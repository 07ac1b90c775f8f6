// Dictionaries of the words that text fields offer while the user types, and what ties a field to them.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "corebase/text.h"
#include "modelstore/part.h"
#include "qdutilsint/export.h"

// ---- Words, in a search tree that ignores letter case. A null pointer is an empty tree ----
struct DLOG__completion_tree {
    TEXT_s* word;      // owned
    tag_t tag;         // what the word stands for; NULL_TAG for a plain word
    bool is_function;  // "sin()": offered only where functions are wanted
    bool tag_pending;  // the tag is that of an expression, which stands for the feature that owns it
    DLOG__completion_tree *lesser, *greater;
    DLOG__completion_tree* qualified;  // what may follow the word and a "."
};

// Makes "assy.width" the word "assy" with "width" below it.
QDUTILSINT_EXPORT void DLOG_insert_string(DLOG__completion_tree** tree, const char* name);
QDUTILSINT_EXPORT void DLOG__insert_whole_word(DLOG__completion_tree** tree, const TEXT_s* word);
QDUTILSINT_EXPORT void DLOG__free_completion_tree(DLOG__completion_tree** tree);

namespace QDS::Attr {
enum Type : int;
}

namespace QDS::GatewayUI::Autocomplete {

enum DictionaryID : int {
    EXPRESSION = 0,
    FUNCTION = 1,
    UNIT = 2,
    PART_ATTRIBUTE = 3,
    WX_PROPERTY = 4,
    USER_DICTIONARY = 5,
    HQ_BITMAP = 6,
    WORK_PART_ATTRIBUTE = 7,
    UNIT_USER_DICTIONARY = 8,
    OBJECT_ATTRIBUTE = 9
};

class QDUTILSINT_EXPORT Dictionary : public Part::Context::IContextEventListener {
public:
    using ActiveContextEvent = Part::Context::ActiveContextEvent;

    explicit Dictionary(DictionaryID id);
    Dictionary(const Dictionary&) = delete;
    void OnActiveContextEvent(const ActiveContextEvent* event) override;
    const char* GetContextEventListenerName() override { return m_listener_name.c_str(); }
    ~Dictionary() override;
    virtual void AddString(const UString& word);
    virtual bool IsWordInDictionary(const UString& word) const;
    virtual void ClearDictionary();
    virtual void LoadDictionary() = 0;  // brings the words up to date when they are invalid
    virtual void OnWorkPartChanged(const ActiveContextEvent*) {}

    DLOG__completion_tree* GetDictionaryTree() const { return m_tree; }
    DictionaryID GetDictionaryID() const { return m_id; }
    // Whether fields look for the word at the cursor, or for all that is typed.
    bool HasTokenProcessing() const { return m_token_processing; }
    void SetTokenProcessing(bool on) { m_token_processing = on; }
    bool IsInvalid() const { return m_invalid; }
    void SetInvalid(bool invalid) { m_invalid = invalid; }
    tag_t GetPartContext() const { return m_part_context; }  // NULL_TAG: whatever the work part is
    void SetPartContext(tag_t part) { m_part_context = part; }

    static bool IsCorvidRunning();  // the application is under automated test

protected:
    void LoadDictionaryFromFile(const UString& path);

    DLOG__completion_tree* m_tree = nullptr;

private:
    bool m_token_processing = false;
    const DictionaryID m_id;
    bool m_invalid = true;
    tag_t m_part_context = NULL_TAG;
    const std::string m_listener_name;
    static int m_instanceCounter;
};

// ---- Making and sharing them ----
// One beside a class makes it the dictionary of an identifier:
//   static const DictionaryRegistrant registrant{UNIT, []() -> Dictionary* { return new UnitDictionary; }};
struct QDUTILSINT_EXPORT DictionaryRegistrant {
    DictionaryRegistrant(DictionaryID id, Dictionary* (*create)());
};
QDUTILSINT_EXPORT Dictionary* CreateDictionary(DictionaryID id);  // null when there is no such class

class QDUTILSINT_EXPORT DictionaryIDEnumString {
public:
    static const std::map<UString, DictionaryID>& GetMap();
    static void RegisterEnumerator(DictionaryID id, const char* text);
    static bool To(const UString& text, DictionaryID& id);  // letter case matters; false leaves the identifier alone
    static UString From(const DictionaryID& id);            // empty unless it has exactly one text
};

// ---- What a field offers ----
class IDictionaryFilter {
public:
    virtual bool FilterNode(const UString& word) = 0;  // true lets the word through
    virtual ~IDictionaryFilter() = default;
};

class QDUTILSINT_EXPORT AutocompleteOption {
public:
    AutocompleteOption(DictionaryID id, bool private_dictionary);
    AutocompleteOption(const AutocompleteOption&) = delete;
    virtual ~AutocompleteOption();
    virtual bool Filter(const UString& word);
    virtual void AddFilter(IDictionaryFilter* filter);  // and owns it
    virtual void ClearFilter();

    Dictionary* GetDictionary() const { return m_dictionary; }  // null when its class is missing
    bool GetDelayDictionaryLoading() const { return m_delay_loading; }
    void SetDelayDictionaryLoading(bool delay) { m_delay_loading = delay; }
    bool GetInitialList() const { return m_initial_list; }  // words are offered before anything is typed
    void SetInitialList(bool on) { m_initial_list = on; }

    struct Earlier {  // addresses would put them in another order in every session
        bool operator()(const AutocompleteOption* a, const AutocompleteOption* b) const {
            return a->m_number < b->m_number;
        }
    };

private:
    std::vector<std::unique_ptr<IDictionaryFilter>> m_filters;
    Dictionary* const m_dictionary;
    bool m_delay_loading = false, m_initial_list = false;
    const bool m_private_dictionary;
    const long m_number;  // in the order of creation
};
using AutocompleteOptions = std::set<AutocompleteOption*, AutocompleteOption::Earlier>;

QDUTILSINT_EXPORT void ClearAutocompleteOptions(AutocompleteOptions& options);  // and deletes them
QDUTILSINT_EXPORT bool IsInitialListEnabled(const AutocompleteOptions& options);

class QDUTILSINT_EXPORT DictionaryManager {
public:
    static DictionaryManager* GetInstance();
    // The caller owns private dictionaries, and those that are never shared.
    Dictionary* GetDictionary(DictionaryID id, bool private_dictionary);
    static bool IsShared(DictionaryID id);                                        // not those for a caller's own words
    bool ValidateTokenProcessingStyle(const AutocompleteOptions& options) const;  // they all have the same

private:
    std::map<DictionaryID, std::unique_ptr<Dictionary>> m_dictionaries;
};

// ---- The shared dictionaries, by identifier ----
QDUTILSINT_EXPORT void LoadDictionary(DictionaryID id);
QDUTILSINT_EXPORT void ClearDictionary(DictionaryID id);
QDUTILSINT_EXPORT bool IsDictionaryInvalid(DictionaryID id);
QDUTILSINT_EXPORT void SetDictionaryInvalid(DictionaryID id, bool invalid);

QDUTILSINT_EXPORT UString AskAttributeTitle(DictionaryID id, UString name);  // the name itself when it is no alias
QDUTILSINT_EXPORT UString AskAttributeAlias(DictionaryID id, UString title);
QDUTILSINT_EXPORT UString AskAttributeAliasWithSuffix(DictionaryID id, UString title);
QDUTILSINT_EXPORT Attr::Type AskAttributeDataType(DictionaryID id, const UString& title);
QDUTILSINT_EXPORT bool IsAttributeAlias(DictionaryID id, UString word);

}  // namespace QDS::GatewayUI::Autocomplete
