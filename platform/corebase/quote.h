// How a message names something: "width".
#pragma once
#include <string>

inline std::string STR_quote(const std::string& name) {  // one that has quotes, as "top part"::width, gets no more
    return name.find('"') != name.npos ? name : '"' + name + '"';
}
