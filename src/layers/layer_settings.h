// What the layer dialogs share: preferences, what they remember, their lists of categories and their messages.
#pragma once
#include <optional>

#include "layerdesk/category.h"
#include "qdutilsint/layers/bui_layer.h"
#include "widgetry/dialogs/mt_list.h"

namespace QDS::Layers {

struct Settings {
    int category_list_box_size = 0, layer_list_box_size = 0;  // rows in sight
    BUI_layer_list_option_t layers_in_list = BUI_LAYER_ALL;
    bool show_object_count = false, show_category_names = false;

    std::string default_filter = "*";  // with which most dialogs begin
    std::string common_filter;         // with which category dialogs begin
    std::string last_edited_category, selected_category, last_view_name;
};
Settings& settings();
void readCustDefs();  // the preferences, once in a session

constexpr int longest_entry = 128;  // of a text field, in characters

// ---- Lists ----
enum class Offer { own_categories, categories_with_layers };  // the latter include ALL
void applyFilter(DLG_cb_data_s* dialog, int item, const std::string& filter, Offer offer);
std::vector<std::string> ask_selected_texts(DLG_cb_data_s* dialog, int item);

// ---- Messages ----
void tell_error(const std::vector<const char*>& lines);
void tell_unknown_category(const std::string& name);            // that there is none, or can't be
std::optional<LAYER_set> read_layers(const std::string& text);  // nothing when the user was told what is wrong

// ---- The debug flag "LAYER" ----
void trace(const std::string& note);
class Trace {  // of a routine's entry and exit
public:
    explicit Trace(const char* routine) : m_routine(routine) { trace(m_routine + ": enter"); }
    ~Trace() { trace(m_routine + ": default exit"); }
    Trace(const Trace&) = delete;

private:
    const std::string m_routine;
};

}  // namespace QDS::Layers
