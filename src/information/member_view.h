// What the parts of a member view's listing share: a label, and a value as the user reads it.
#pragma once
#include <span>
#include <string>

#include "sheetwork/member_view.h"

namespace member_view {

std::string localize(const char* key, const char* text, const char* context = nullptr);
void output(const char* label, const std::string& value);
void output(const char* label, bool on);
void output_number(const char* label, double value);
void output_length(const char* label, double value);
void output_angle(const char* label, double radians);
void output_entry(const char* label, std::span<const char* const> table, int index);  // nothing for another index
void output_place(const QDS::Math::Point3& on_sheet);
void list_settings(tag_t view);  // "Drawing Member View Display Settings", up to the end

}  // namespace member_view
