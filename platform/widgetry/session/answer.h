// What the user is told in answer to a step, and how names and numbers stand in it.
#pragma once
#include <stdexcept>
#include <string>
#include <vector>

#include "numerix/vec3.h"

// Nothing has changed. It says why and what to do instead, in the words that the user sees.
struct UI_refused : std::runtime_error {
    using runtime_error::runtime_error;
};
struct UI_misphrased : UI_refused {  // a word is missing or too much; the answer then tells where the verb is described
    using UI_refused::UI_refused;
};
void UI_print(const std::string& text);
std::string UI_take_answers();  // all that was printed since the last call

std::string UI_fold(std::string_view name);              // in small letters, with single blanks: how names are compared
std::string UI_say_who_waits(const std::string& title);  // of the dialog that has to be answered first
std::string UI_list(const std::vector<std::string>& names, const char* last = " and ");  // of many, the first few
std::string UI_write_number(double number);  // to the decimal places that dialogs show
std::string UI_write_value(double number);   // small ones keep as many digits
std::string UI_write_point(const QDS::Math::Point3& point);
std::string UI_write_place(const QDS::Math::Point3& place);  // "20,15,6", as the user states it
