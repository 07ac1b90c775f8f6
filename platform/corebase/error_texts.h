// For callers that have words of their own for a code which nobody knows.
#pragma once

bool ERROR_has_text(int code);  // else ERROR_decode answers "Error" and the number
