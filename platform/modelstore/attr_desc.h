// What is known about user attributes beside their values, and walks over those of an object.
#pragma once
#include "corebase/text.h"
#include "modelstore/attr.h"

namespace QDS::Attr {

enum Type : int { UnknownType = 0, BooleanType = 2, IntegerType = 3, RealType = 4, StringType = 5, AnyType = 100 };

struct Desc {
    UString title{};
    Type type = UnknownType;
    UString alias{}, category{};  // either may be empty
    bool pdm_based = false;       // the data management keeps it

    const UString& GetTitle() const { return title; }
    Type GetType() const { return type; }
    const UString& GetAlias() const { return alias; }
    const UString& GetCategory() const { return category; }
    bool IsPdmBased() const { return pdm_based; }
};

// ---- Templates: the attributes that the site expects. They are the session's, one for a title. ----
enum TemplateScope { ForParts, ForComponents, ForInstances, ForObjects };
void AddTemplate(const Desc& desc, TemplateScope scope);  // also describes the attributes that have its title
void ClearTemplates();

// ---- Walks. Each is for one object; GetNext is false after the last. ----
class DescIterator {  // over the templates for such objects
public:
    bool GetNext(tag_t object, Desc* desc);

private:
    std::size_t m_next = 0;
};

enum IncludeUnsetOption { OnlySet = 0, AlsoUnset = 100 };
// Over its attributes. A component has also those of its part, unless it has their titles itself. Those that are not
// set come last, and leave the attribute alone.
class Iterator {
public:
    void SetIncludeAlsoUnset(IncludeUnsetOption option) { m_option = option; }
    bool GetNext(tag_t object, Desc* desc, Attribute* attribute = nullptr);

private:
    IncludeUnsetOption m_option = OnlySet;
    std::size_t m_next = 0, m_next_of_part = 0;
    DescIterator m_templates;
};

// ---- An attribute was set. Functions are called with a pointer to this record. ----
struct AddedRecord {
    OM::Object* object;
    tag_t assembly_member;  // the object, if it is a part or a component
    Desc desc;
    bool added;             // the object had none of this title
    bool excluded = false;  // it is not for the user to see
};
int ADD_USER_ATTRIBUTE_REASON();
void TellAttributeSet(OM::Object* object, const Attribute& attribute, bool added);  // for Owner

}  // namespace QDS::Attr
