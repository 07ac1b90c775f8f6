// The first two items of the dialogs that make a part: its name, and a button that helps to choose one.
#pragma once
#include <optional>

#include "widgetry/dialogs/mt.h"

class NewPartName {
public:
    static constexpr int specify = 1;  // the response of the button

    NewPartName() = default;
    NewPartName(const NewPartName&) = delete;
    ~NewPartName();

    MT_items items();  // of the present name; a dialog's own follow them
    // Asks in a box of its own. In managed mode, a name that `is_welcome` refuses is dropped.
    void ask(const char* title, const std::function<bool()>& is_welcome = {});
    std::optional<std::string> check_part_name();  // the full name; none when the user has been told what is wrong
    void clear(DLG_cb_data_s* dialog);             // the directory stays

private:
    void changed(DLG_cb_data_s* dialog);
    std::string m_text;
    char *m_leaf = nullptr, *m_directory = nullptr;  // for SM_free
};
