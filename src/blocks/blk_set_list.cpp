// A list of numbered sets, which the user adds and deletes.
#include <algorithm>

#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/lists.h"
#include "src/blocks/blk_definition.h"
#include "undoledger/undo.h"
#include "widgetry/trees/easytl_app.h"

namespace {

int next_set = 1;  // of all lists together

std::string usual_title(std::size_t column) {
    static const char* const first[] = {"Parameter", "Value", "Expression"};
    return column < std::size(first) ? first[column] : QDS::UString::format("Col%d", column + 1).to_locale();
}

struct SetList final : BLK_record<BLK_SetList> {
    enum { group_item = 1, delete_item };
    static constexpr int tree_width = 200, tree_height = 100, all_columns_width = 190;  // pixels
    bool show_reorder_controls = false;
    int column_count = 0;
    BLK_texts titles;
    int unfolded = 0;
    int undo_callback = 0;
    std::string count;  // of sets, as last answered
    BLK_block<BLK_ActionButton> add_button;

    explicit SetList(Value* value) : BLK_record(value) {
        add_button.set(BLK_ActionButton::label, "Add New Set");
        add_button.set(BLK_ActionButton::bitmap, "add_new_sc.bmp");
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, count_rows, this, &undo_callback);
    }
    ~SetList() override { UNDO_QD_unregister_misc_cb(undo_callback); }

    static BLK_properties<SetList> properties() {
        return {
            {Type::show_reorder_controls, "Display Reorder Controls", "Presentation", &SetList::show_reorder_controls},
            {Type::column_count, {&SetList::column_count, &SetList::set_column_count}},
            {Type::column_titles, &SetList::titles}};
    }
    void set_column_count(int count) {
        if (count <= 0) return;
        while (std::ssize(titles) < count) titles.push_back(usual_title(titles.size()));
        titles.resize(count);
    }
    void property_set(int) override { column_count = static_cast<int>(titles.size()); }

    MT_items items() override {
        const auto move = [this](const char* text, const char* bitmap, int below) {
            return MT_item_s(MT_BUTTON, text, BLK_bitmap(bitmap), pass_on(MT_ACTIVATED),
                             BLK_shown(show_reorder_controls), BLK_attach_to(MT_TOP_SIDE, below),
                             BLK_attach(MT_RIGHT_SIDE));
        };
        return {add_button.item(MT_on(MT_ACTIVATED, [this](auto*, auto*) { add_set(); }),
                                BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE, MT_RIGHT_SIDE)),
                {MT_GROUP, "List", &unfolded, BLK_shown(*value > 0), BLK_attach_to(MT_TOP_SIDE, 0),
                 BLK_attach(MT_LEFT_SIDE, MT_RIGHT_SIDE)},
                {MT_BUTTON, "Delete Set", BLK_bitmap("delete_sc.bmp"), BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE),
                 MT_on(MT_ACTIVATED, [this](auto*, auto*) { delete_sets(); })},
                move("Move Down", "arrowdown_sc.bmp", delete_item),
                move("Move Up", "arrowup_sc.bmp", Type::move_down_item),
                {MT_TREE, "", BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE), BLK_attach_to(MT_RIGHT_SIDE, delete_item),
                 MT_attribute(MT_WIDTH, tree_width), MT_attribute(MT_HEIGHT, tree_height)},
                {MT_GROUP_END},
                {MT_START_CB, [this](auto*, auto*) { build_tree(); }}};
    }

    // ---- Rows: they are the dialog's ----
    QDS::TL_tree_list* tree() const { return MT_ask_tree_control(dialog(), Type::tree_item); }
    QDS::EASYTL_app* rows() const { return dynamic_cast<QDS::EASYTL_app*>(tree()->GetTreeOwner()); }
    void add_row(int set) const {
        rows()->AddRow(QDS::EASYTL_app::top, set, QDS::UString::format("Set %d", set).to_locale());
    }

    // Undo takes rows away and brings them back, but knows nothing of the value record.
    static int count_rows(int, void* data) {
        const auto& list = *static_cast<SetList*>(data);
        if (list.dialog() && list.rows()) *list.value = static_cast<int>(list.tree()->GetAllItems().size());
        return 0;
    }

    void build_tree() {
        if (!rows()) {
            const EASYTL_options_s options{.column_width = all_columns_width / std::max(column_count, 1)};
            QDS::EASYTL_appFactory::Create(tree(), titles.empty() ? "" : titles.front(), options);
            for (int column = 1; column < column_count; ++column) rows()->AddColumn(titles[column]);
        }
        for (int set = 1; set <= *value; ++set) add_row(set);
    }
    void add_set() {
        add_row(next_set++);
        ++*value;
        mtChangeItemVisibility(dialog(), group_item, true);
        tell_owner();
    }
    void delete_sets() {
        const auto selected = rows()->AskSelectedRows();
        for (const int set : selected) {
            rows()->DeleteRow(set);
            --*value;
        }
        if (!selected.empty()) tell_owner();
    }
    void tell_owner() {
        const QDUI_value_cb_s told{.item = Type::tree_item, .integer = *value};
        MT_dispatch_component_callback(this, MT_CHANGED, &told);
    }

    const char* ask_text() override {  // no item shows the number of sets
        count = std::to_string(*value);
        return count.c_str();
    }
};
const BLK_definition<SetList> definition;

}  // namespace
