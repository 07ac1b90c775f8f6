// What the part library's dialogs share.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "partbase/dbc.h"
#include "partbase/qry.h"
#include "partbase/rset.h"
#include "widgetry/dialogs/mt.h"

namespace part_library {

inline constexpr char source[] = "ui_lib";

bool is_searchable(const QDS::DBC& library, const char* of);
// The file of a legend, "qry" or "rset"; empty: the class has none.
std::string ask_legend(const QDS::DBC& library, const char* of, const char* key);
MT_items describe_class(const QDS::DBC& library, const char* of, const char* legend_key);

inline auto make_query() {
    return std::unique_ptr<QDS::QRY_trans, void (*)(QDS::OM::Object*)>(QDS::QRY_transFactory::transient_query(),
                                                                       OM_delete_object);
}

struct Announcement {
    std::string status, title;
    std::vector<std::string> too_many;
};
// Null when there are more matches than the site allows, and the user doesn't want them.
std::unique_ptr<QDS::RSET> execute(const QDS::QRY& query, const QDS::DBC& library, const char* in_class,
                                   const Announcement& announcement);
// False, once the user has been told, when it fails.
bool try_to(const std::string& title, const std::function<void()>& action);

}  // namespace part_library

std::string UI_LIB_format_real_value(const std::string& text);     // as tables show it: 12.5, not 12.50
std::string UI_LIB_format_real(double value, const char* format);  // the format holds while its digits are true
void UI_LIB_trim_blanks(std::string* text, int mode);              // 1: in front, 2: behind, 3: both
