// The value of a component's property that is a list of texts.
#pragma once
#include <string>
#include <vector>

namespace QDS::MTComp {
struct PropertyValue {
    std::vector<std::string> texts;
};
}  // namespace QDS::MTComp

inline int MT_comp_prop_ask_length(const QDS::MTComp::PropertyValue* value) {
    return static_cast<int>(value->texts.size());
}
// For one that a component has answered.
inline void MT_delete_comp_prop(QDS::MTComp::PropertyValue* value) { delete value; }
