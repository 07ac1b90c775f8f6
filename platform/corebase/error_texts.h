// What error codes say.
#pragma once
#include <initializer_list>

#include "corebase/error.h"

// Of a library's codes, at file level:
//   static const ERROR_texts texts{{DB_full, "The disk is full."}, {DB_failed, "The database failed."}};
class ERROR_texts {
public:
    ERROR_texts(std::initializer_list<ERROR_text_s> texts);
};

// For callers that have words of their own for a code which nobody knows.
bool ERROR_has_text(int code);  // else ERROR_decode answers "Error" and the number
