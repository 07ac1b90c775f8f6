// Layer Category: a list of the categories, in turn with the picking dialog for the layers of one.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/trim.h"
#include "qdutilsint/help/help.h"
#include "scriptrec/layer.h"
#include "scriptrec/named_object.h"
#include "scriptrec/session.h"
#include "scriptrec/update.h"
#include "src/layers/layer_move_copy.h"
#include "src/layers/layer_picking.h"
#include "undoledger/undo.h"
#include "widgetry/windows/frame.h"

using namespace QDS::Layers;
using OrvaneOpen::Layer::Category;

int JA_LAYER_CATEGORY_set_description(tag_t category, const char* description) {
    return Category.SetDescription.journalled(category, description);
}
int JA_OBJECT_set_name(tag_t object, const std::string& name) {
    return OrvaneOpen::IOrvaneObject.SetName.journalled(object, name.c_str());
}

static bool expect_success(int rc) { return ERROR_check(rc == 0, "bui_layer", "rc == 0"); }

static void describe(tag_t category, const std::string& description) {
    std::string present;
    expect_success(Category.GetDescription(category, &present));
    if (present != description) expect_success(JA_LAYER_CATEGORY_set_description(category, description.c_str()));
}

static void remove_category(tag_t category) {
    using namespace OrvaneOpen;
    int mark = UNDO_no_mark;
    expect_success(Update.AddToDeleteList.journalled(category));
    expect_success(Session.SetUndoMark.journalled(UNDO_hidden, "Delete Category", &mark));
    expect_success(Update.DoUpdate.journalled(mark));
    expect_success(Session.DeleteUndoMark(mark, nullptr));
}

static int pick_layers(bui_layerop_t& record, const std::string& category) {
    return buildViewOrCategoryDialog(record, {.cue = "Edit layer category or select object",
                                              .title = "Layer Category",
                                              .name = category,
                                              .label = "Included",
                                              .choose_buttons_message = "To update list box, choose Add or Remove",
                                              .choose_ok_message = "To update category, choose OK"});
}

namespace {

class CategoryCommand {
public:
    int run() {
        if (base_Layer_AskCategoryId(settings().last_edited_category)) m_name = settings().last_edited_category;
        settings().selected_category = m_name;  // Rename means the one that is shown
        base_Layer_AskCategory(m_name, &m_description);
        for (;;) {
            const int response =
                mtDialogExtended("Choose category to edit or enter new name", "Layer Category", items());
            if (response == MT_OK) settings().common_filter = settings().default_filter = m_record.filter;
            if (response == MT_OK || response == MT_BACK) return CATEGORY_BACK;
            if (response == MT_CANCEL) return CATEGORY_DONE;
            if (!setCategoryToEdit()) continue;
            const int edited = edit_layers();
            m_visited = true;
            mtClearStatusArea();
            if (edited != MT_OK && edited != MT_BACK) return CATEGORY_DONE;
        }
    }

private:
    static constexpr int create_or_edit = 3;  // a response

    MT_items items() {
        const MT_attribute short_text(MT_MOST_CHARACTERS, longest_entry);
        const auto edit = [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, create_or_edit); };
        return {
            {MT_TEXT, "Filter", &m_record.filter, short_text, MT_on(MT_ACTIVATED, [this](auto*, auto*) { fill(); })},
            {MT_LIST, "Categories", &m_row, MT_on(MT_CHANGED, [this](auto*, auto*) { selectCategory(); }),
             MT_on(MT_DOUBLE_CLICK, edit)},
            {MT_WIDE_TEXT, "Category", &m_name, short_text},
            {MT_BUTTON, "Create/Edit", MT_on(MT_ACTIVATED, edit)},
            {MT_BUTTON, "Delete", MT_on(MT_ACTIVATED, [this](auto*, auto*) { deleteCategory(); })},
            {MT_BUTTON, "Rename", MT_on(MT_ACTIVATED, [this](auto*, auto*) { renameCategory(); })},
            {MT_WIDE_TEXT, "Description", &m_description, short_text,
             MT_on(MT_CHANGED, [this](auto*, auto*) { m_has_typed_description = true; })},
            {MT_BUTTON, "Apply Description", MT_on(MT_ACTIVATED, [this](auto*, auto*) { applyDescription(false); })},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
            {MT_OK_CB,
             [this](auto*, auto*) {
                 settings().default_filter = m_record.filter;
                 return applyDescription(true);
             }},
            {MT_BACK_CB, [](auto*, auto*) {}}};
    }

    // ---- The list ----
    void start(DLG_cb_data_s* dialog) {
        m_dialog = dialog;
        fill();
        select(settings().selected_category);
        mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, m_visited);
    }
    int list() const { return MT_find_item(m_dialog, &m_row); }
    void fill() { applyFilter(m_dialog, list(), m_record.filter, Offer::own_categories); }
    void select(const std::string& name) {
        const MT_rows& rows = m_dialog->item(list()).rows;
        mtSelectFromListItem(m_dialog, list(), static_cast<int>(std::ranges::find(rows, name) - rows.begin()));
    }
    void show(const std::string& name) {
        m_name = name;
        m_has_typed_description = false;
        base_Layer_AskCategory(name, &m_description);
        for (const std::string* field : {&m_name, &m_description})
            mtSetItemValue(m_dialog, MT_find_item(m_dialog, field), nullptr);
    }
    void changed() {
        refresh_destination_dialog();
        mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, true);
    }

    void selectCategory() {
        for (const std::string& name : ask_selected_texts(m_dialog, list())) {
            if (!base_Layer_AskCategoryId(name)) return tell_unknown_category(name);
            show(name);
            settings().selected_category = name;
        }
    }

    bool applyDescription(bool may_be_empty) {
        const std::string name(STR_trim(m_name));
        const tag_t category = base_Layer_AskCategoryId(name);
        if (!category && name != LAYER_all) {
            if (may_be_empty && name.empty() && m_description.empty()) return true;
            tell_error({"Error applying category description.", base_Layer_IsCategoryNameValid(name)
                                                                    ? "Category does not exist."
                                                                    : "Category name must be specified."});
            return false;
        }
        settings().selected_category = name;
        if (!category) {
            tell_error({"A description cannot be applied to category ALL.", "Please enter a new name."});
            return false;
        }
        // What is shown may be that of the category chosen before this name was typed.
        if (!may_be_empty || m_has_typed_description) describe(category, m_description);
        m_has_typed_description = false;
        select(name);
        changed();
        return true;
    }

    void deleteCategory() {
        const std::string name(STR_trim(m_name));
        if (name == LAYER_all)
            return tell_error({"Only user-defined categories can be deleted.", "Please enter a new name."});
        const tag_t category = base_Layer_AskCategoryId(name);
        if (!category) return tell_unknown_category(name);
        remove_category(category);
        fill();
        show("");
        settings().last_edited_category = settings().selected_category = "";
        changed();
    }

    void renameCategory() {
        const std::string former = settings().selected_category, name(STR_trim(m_name));
        if (former.empty())
            return tell_error({"A category name has not been selected.",
                               "Please select a category name before entering a new name."});
        if (name == former) return;
        const tag_t category = base_Layer_AskCategoryId(former);
        if (!category) return tell_unknown_category(former);
        if (const int error = JA_OBJECT_set_name(category, name)) return tell_error({ERROR_decode(error).c_str()});
        mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_name), &name);
        fill();
        select(name);
        settings().last_edited_category = settings().selected_category = name;
        changed();
    }

    // ---- The layers of one category ----
    bool setCategoryToEdit() const {
        if (!base_Layer_IsCategoryNameValid(m_name))
            tell_unknown_category(m_name);
        else if (m_name == LAYER_all)
            tell_error({"Only user-defined categories can be edited.", "Please enter a new name."});
        else
            return true;
        return false;
    }

    int edit_layers() {
        const bool exists = base_Layer_AskCategoryId(m_name);
        if (!exists && !m_has_typed_description) m_description.clear();
        m_record.included =
            base_Layer_AskCategory(m_name, exists && !m_has_typed_description ? &m_description : nullptr);
        for (;;) {
            if (const int response = pick_layers(m_record, m_name); response != MT_OK) return response;
            settings().default_filter = m_record.filter;
            if (m_record.included.any()) break;
            tell_error({"Category must include at least one layer."});
        }
        applyEditCategory();
        refresh_destination_dialog();
        return MT_OK;
    }

    void applyEditCategory() {
        const std::vector<int> layers = LAYER_ask_numbers(m_record.included);
        if (tag_t category = base_Layer_AskCategoryId(m_name)) {
            if (base_Layer_AskCategory(m_name) != m_record.included)
                expect_success(Category.SetMemberLayers.journalled(category, layers));
            describe(category, m_description);
        } else {
            expect_success(OrvaneOpen::Layer::CategoryCollection.CreateCategory.journalled(
                CONTEXT_ask_root_part(), m_name.c_str(), m_description.c_str(), layers, &category));
        }
        settings().last_edited_category = settings().selected_category = m_name;
        m_has_typed_description = false;
    }

    bui_layerop_t m_record{.filter = settings().common_filter};
    std::string m_name, m_description;
    int m_row = -1;
    bool m_has_typed_description = false;  // else it is that of the category shown last
    bool m_visited = false;                // the picking dialog was up
    DLG_cb_data_s* m_dialog = nullptr;
};

}  // namespace

void bui_Layer_Category(int* result) {
    const Trace traced("bui_Layer_Category");
    *result = CATEGORY_DONE;
    readCustDefs();
    const HELP_context help("gwy_layerCategory");
    *result = CategoryCommand().run();
}

int bui_layer_CategoryEdit(tag_t tag, bool* layers) {
    const Trace traced("bui_layer_CategoryEdit");
    std::fill_n(layers, LAYER_count, false);
    const auto* category = TAG_ask<LAYER_category>(tag);
    bui_layerop_t record{.included = category ? category->GetLayers() : LAYER_set(),
                         .filter = settings().common_filter};
    const int response = pick_layers(record, OM_ask_user_name(tag));
    if (response != MT_OK) return response;
    settings().common_filter = settings().default_filter = record.filter;
    for (int i = 0; i < LAYER_count; ++i) layers[i] = record.included[i];
    return response;
}
