/*
 * Keeps the one Settings object that the layer dialogs share, fills their category lists and puts
 * up their error messages. readCustDefs copies the preferences into that object at its first call,
 * after which the dialogs read and change the fields directly. The option for listed layers can
 * also be asked for or set before that, and two static flags record which of the two has happened.
 */
#include "src/layers/layer_settings.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "corebase/trim.h"
#include "prefstore/pman.h"
#include "toolshelf/rexp.h"
#include "widgetry/dialogs/message.h"

static bool preferences_read = false, option_set = false;

namespace QDS::Layers {

Settings& settings() {
    static Settings settings;
    return settings;
}

void readCustDefs() {
    // The flag is set before anything is read, so a later call returns at once and keeps what the
    // dialogs have stored since.
    if (std::exchange(preferences_read, true)) return;
    constexpr int most_rows = 33, usual_categories = 5, usual_layers = 12;
    const int categories = PMAN_ask_int("QD_categoryListItems"), layers = PMAN_ask_int("QD_layerListItems");
    // Both boxes together get at most 33 rows: 20 and 13 fit, 20 and 14 don't, and then both fall
    // back to 5 and 12. Subtracting from 33, after layers is known to be positive, avoids the
    // overflow that a sum of two huge preferences could cause.
    const bool fit = categories >= 1 && layers >= 1 && categories <= most_rows - layers;
    settings().category_list_box_size = fit ? categories : usual_categories;
    settings().layer_list_box_size = fit ? layers : usual_layers;
    settings().layers_in_list = static_cast<BUI_layer_list_option_t>(PMAN_ask_int("QD_layersInList"));
    settings().show_object_count = PMAN_ask_int("QD_showObjectCount") == 1;
    settings().show_category_names = PMAN_ask_int("QD_showCategoryNames") == 1;
}

// ---- Lists ----
void applyFilter(DLG_cb_data_s* dialog, int item, const std::string& filter, Offer offer) {
    trace("filter: [" + filter + "]");
    MT_rows names = base_Layer_CreateCategoryList();
    std::erase_if(names, [&](const std::string& name) {
        // True removes the name. Own categories lose just ALL, so those without layers stay in the
        // list; the other offer drops whatever has no layer.
        if (offer == Offer::own_categories ? name == LAYER_all : base_Layer_AskCategory(name).none()) return true;
        return !filter.empty() && !QD_STRING_standard_filter(filter, name);
    });
    mtDeleteAllListItems(dialog, item);
    mtInsertListItems(dialog, item, MT_LIST_END, names);
}

std::vector<std::string> ask_selected_texts(DLG_cb_data_s* dialog, int item) {
    std::vector<std::string> texts;
    for (const int row : mtQueryList(dialog, item)) texts.push_back(dialog->item(item).rows.at(row));
    return texts;
}

// ---- Messages ----
void tell_error(const std::vector<const char*>& lines) {
    MT_rows translated;
    for (const char* line : lines) translated.push_back(nat110(line));
    mtErrorDialog(nat110("Error"), translated);
}

void tell_unknown_category(const std::string& name) {
    tell_error(
        {base_Layer_IsCategoryNameValid(name) ? "Category does not exist." : "Invalid characters in category name.",
         "Please enter a new name."});
}

std::optional<LAYER_set> read_layers(const std::string& text) {
    const LAYER_entry_s entry = base_Layer_EvaluateString(text);
    if (entry.kind == BAD_LAYER_ENTERED)
        tell_error({"Invalid layer or range.", "Please enter a new layer or range."});
    else if (entry.kind == BAD_CATEGORY_ENTERED)
        tell_unknown_category(std::string(STR_trim(text)));
    else
        return entry.layers;
    return std::nullopt;
}

static const RDEBUG_token traces{"LAYER", "Layers"};
void trace(const std::string& note) {
    if (traces.is_on()) ERROR_lprintf("%s\n", note.c_str());
}

}  // namespace QDS::Layers

using namespace QDS::Layers;

BUI_layer_list_option_t BUI_LAYER_ask_layers_option() {
    // Before either flag is set the field holds no more than its default, so the preference is
    // asked directly. A number outside the enumeration's range becomes BUI_LAYER_ALL, and the
    // answer isn't stored.
    if (preferences_read || option_set) return settings().layers_in_list;
    const int option = PMAN_ask_int("QD_layersInList");
    ERROR_lprintf("BUI_LAYER_ask_layers_option: int_layers_in_list: %d\n", option);
    const bool is_known = option >= BUI_LAYER_ALL && option <= BUI_LAYER_ALL_VISIBLE;
    return is_known ? static_cast<BUI_layer_list_option_t>(option) : BUI_LAYER_ALL;
}

void BUI_LAYER_set_layers_option(BUI_layer_list_option_t option) {
    settings().layers_in_list = option;
    // Without this flag the query above would go on reading the preference and pass over the
    // option just stored.
    option_set = true;
}

void BUI_LAYER_set_work_layer(int) {}

bool bui_Layer_Validate(int layer) {
    if (base_Layer_IsUserLayer(layer)) return true;
    tell_error({ERROR_decode(LAYER_invalid_layer).c_str()});
    return false;
}
