#include <tuple>

#include "qdutilsint/nav/nav_column.h"

namespace QDS {

static const OM::Class<NAV_column, OM::MethodicObject> column_class{"QDS::NAV_column", "QDS::NAV", 20};

static const char* chars(const std::optional<std::string>& text) { return text ? text->c_str() : nullptr; }
static std::optional<std::string> text(const char* chars) {
    return chars ? std::optional<std::string>(chars) : std::nullopt;
}

int NAV_column::ask_type() { return type; }
void NAV_column::set_type(int value) { type = value; }
const char* NAV_column::ask_title() { return chars(title); }
void NAV_column::set_title(const char* value) { title = text(value); }
int NAV_column::ask_width() { return width; }
void NAV_column::set_width(int value) { width = value; }
const char* NAV_column::ask_string() { return chars(string); }
void NAV_column::set_string(const char* value) { string = text(value); }
bool NAV_column::ask_sortable() { return sortable; }
void NAV_column::set_sortable(bool value) { sortable = value; }
bool NAV_column::ask_shown() { return shown; }
void NAV_column::set_shown(bool value) { shown = value; }
bool NAV_column::ask_can_be_first() { return can_be_first; }
void NAV_column::set_can_be_first(bool value) { can_be_first = value; }
bool NAV_column::ask_is_attribute() { return is_attribute; }
void NAV_column::set_is_attribute(bool value) { is_attribute = value; }
bool NAV_column::is_special_user_specified() { return special_user_specified != 0; }
int NAV_column::ask_special_user_specified() { return special_user_specified; }
void NAV_column::set_special_user_specified(int value) { special_user_specified = value; }
int NAV_column::ask_tl_column() { return tl_column; }
void NAV_column::set_tl_column(int value) { tl_column = value; }
const char* NAV_column::ask_utf_title() { return chars(utf_title); }
void NAV_column::set_utf_title(const char* value) { utf_title = text(value); }
bool NAV_column::ask_display_icon() { return display_icon; }
void NAV_column::set_display_icon(bool value) { display_icon = value; }

auto NAV_column::attributes() {
    return std::tie(type, title, width, string, sortable, shown, can_be_first, is_attribute, special_user_specified,
                    tl_column, utf_title, display_icon);
}

NAV_column* NAV_columnFactory::object() { return OM_create_object<NAV_column>(); }
NAV_column* NAV_columnFactory::clone(NAV_column* source) {
    NAV_column* column = object();
    column->attributes() = source->attributes();
    return column;
}

}  // namespace QDS
