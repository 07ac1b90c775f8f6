/*
 * Registers the test classes with the object system, fills rows and columns from the model and
 * turns a tree back into text that a test can compare. The Things constructor makes the part
 * current, creates and shows the navigator and connects it to the session's selection. From then
 * on selection notices go to the navigator, and tests read its tree through rows_of and header_of.
 */
#include "tests/nav/navigator_fixture.h"

#include "qdutilsint/nav/nav.h"

namespace navigator_test {

static const OM::Class<Thing, DisplayableObject> thing_class{"QDS::Test::Thing", "QDS::Test::Nav", 1};
static const OM::Class<Row, NavigatorItem> row_class{"QDS::Test::Row", "QDS::Test::Nav", 2};
static const OM::Class<Column, NavigatorColumn> column_class{"QDS::Test::Column", "QDS::Test::Nav", 3};
static const OM::Class<View, NavigatorView> view_class{"QDS::Test::View", "QDS::Test::Nav", 4};
static const OM::Class<ThingNavigator, Navigator> navigator_class{"QDS::Test::ThingNavigator", "QDS::Test::Nav", 5};

void Column::SetColumnItemValue(INavigatorItem* item) {
    const auto* thing = dynamic_cast<Thing*>(item->GetObject());
    if (!thing || std::string(ask_title()) == "Note") return;
    if (std::string(ask_title()) == "Size") return SetItemValueInteger(item->GetTreeItem(), thing->size, nullptr);
    SetItemValueText(item->GetTreeItem(), thing->GetName().c_str());
}

void View::CreateColumns() {
    for (const std::string& title : titles)
        create<Column>(this, title, 0, TL_unsorted, true,
                       title == "Size" ? NAV_sort_numeric_function : NAV_sort_alphanumeric_function, true, false, 0);
}

void View::LoadObjects(std::vector<tag_t>& out) {
    for (const DisplayableObject* thing : RM_ask_displayable_objects(GetAssociatedPart())) out.push_back(thing->tag());
}

Texts rows_of(TL_tree_list* tree) {
    Texts texts;
    for (TL_item_s* item : tree->GetAllItems()) {
        std::string indent;
        // Counts the ancestors below the root: a child of the root gets no indent, its own child
        // gets one space. The root itself starts with a null parent and is left out below.
        for (TL_item_s* above = tree->GetParentItem(item); tree->GetParentItem(above);
             above = tree->GetParentItem(above))
            indent += " ";
        if (tree->GetParentItem(item))
            texts.push_back(indent + tree->GetCellText(item, 0) + (tree->GetItemState(item, TL_selected) ? "*" : ""));
    }
    return texts;
}

Texts header_of(TL_tree_list* tree) {
    Texts titles;
    for (const int column : tree->GetShownColumns())
        if (TL_column_data_t data; tree->GetColumnData(column, &data)) titles.push_back(data.title);
    return titles;
}

Things::Things() {
    CONTEXT_set_root_part(part);
    // Uses up the news of a, b and c, which the member initializers made, before the navigator
    // exists.
    UPDATE_do_update();
    navigator = create<ThingNavigator>(root);
    navigator->Initialize(part);
    navigator->Show();
    view = static_cast<View*>(navigator->GetActiveView());
    tree = view->GetTreeList();
    // The lambda captures nothing and finds the navigator through the static member.
    const PSCM_registration_s client{.notify = [](int reason, const SEL_selected_object_s* object) {
        navigator->OnPSCMNotify(static_cast<PSCM_notify_reason_e>(reason), const_cast<SEL_selected_object_s*>(object));
    }};
    navigator->SetPSCMClientID(PSCM_client_register(&client));
    // Drops whatever opening the navigator reported, so that each test starts with an empty list.
    heard.clear();
}

}  // namespace navigator_test
