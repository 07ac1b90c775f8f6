// orvane-translator DIRECTION FORMAT, each a number, translates the file that is its standard input. It ends with
// 0 when it has written all of the result. Shapes come and go in the kernel's binary form.
#pragma once

namespace QDS::Zelt::Translator {

enum Direction { reading, writing };  // the foreign format
constexpr int output_descriptor = 3;  // the standard output is full of the kernel's chatter

}  // namespace QDS::Zelt::Translator
