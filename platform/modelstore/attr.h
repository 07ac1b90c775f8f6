// User attributes: titled values that the user hangs on an object.
#pragma once
#include <optional>
#include <variant>

#include "corebase/om.h"

namespace QDS::Attr {

using Value = std::variant<std::string, int, double, bool>;
struct Attribute {
    std::string title;  // once in an object; case doesn't tell titles apart
    Value value;
    bool operator==(const Attribute&) const = default;
    void fields(auto& archive) { archive(title, value); }
};

// A second base class, for a class of the object store whose objects take user attributes.
class Owner {
public:
    const std::vector<Attribute>& GetUserAttributes() const { return m_user_attributes; }  // the oldest first
    std::optional<Value> GetUserAttribute(std::string_view title) const;
    void SetUserAttribute(const std::string& title, Value value);

protected:
    ~Owner() = default;

private:
    std::vector<Attribute>& edit();
    OM::Array<Attribute> m_user_attributes{90, "user_attributes"};
};

// By tag. An object that takes no attributes has none, and gets none.
std::optional<Value> GetUserAttribute(tag_t object, std::string_view title);
void CopyUserAttributes(tag_t from, tag_t to);

}  // namespace QDS::Attr
