/*
 * Shows a part's features and analysis objects as a tree panel in which they can be renamed,
 * reordered, hidden, suppressed and deleted. The panel makes a view for a part; the view loads
 * tags, the group levels turn the objects behind them into rows, and the columns ask each row's
 * object for its text. Edits go through the modelling calls and then an update, and the end of an
 * update comes back to the active view, which refreshes rows whose own object didn't change. One
 * shared pointer holds the open panel, so opening twice gives the same one, and its settings have
 * to be saved before it is closed.
 */
#include "application/nav/part_navigator.h"

#include "application/command.h"
#include "application/edit/delete_command.h"
#include "application/features/suppress_features.h"
#include "application/nav/analysis_rows.h"
#include "application/nav/panel.h"
#include "application/start.h"
#include "corebase/om_class_id.h"
#include "corebase/raise_if.h"
#include "corebase/sm.h"
#include "featurecore/frec.h"
#include "featurecore/frec_facts.h"
#include "featurecore/frec_names.h"
#include "featurecore/frec_order.h"
#include "featurecore/update_marks.h"
#include "featureops/type_rules.h"
#include "modelstore/history_free.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "navpanel/partnav_relations.h"
#include "navpanel/show_hide.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorFilter.h"
#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"
#include "qdutilsint/nav/Nav_NavigatorItem.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "qdutilsint/nav/nav.h"
#include "scriptrec/feature.h"
#include "scriptrec/update.h"
#include "toolshelf/object_state.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using namespace QDS::Nav;

namespace {

const char schema[] = "QDS::PartNavigator";

// Gives null for no row and for a row whose object is of another kind, so callers use the result
// to tell the kinds of rows apart.
FEATURE_RECORD* feature_of(INavigatorItem* row) {
    return row ? dynamic_cast<FEATURE_RECORD*>(row->GetObject()) : nullptr;
}
AO* analysis_of(INavigatorItem* row) { return row ? dynamic_cast<AO*>(row->GetObject()) : nullptr; }

// Raises an error that names the two features in conflict if the move isn't possible. When a hole
// is to go before the block it needs, the block is the obstacle and the hole isn't the earlier
// one, so the text is "Hole has to come after Block." When the block is moved behind the hole, the
// block is the earlier one and the names are swapped, which gives the same sentence.
void move_after(FEATURE_RECORD* feature, FEATURE_RECORD* target) {
    const FEATURE_RECORD* obstacle = feature == target ? nullptr : FREC_ask_obstacle(feature, target, true);
    if (!obstacle) return ERROR_raise_if(FREC_reorder(feature, target, true));
    std::string first = obstacle->GetUserObjectName(), second = feature->GetUserObjectName();
    if (FREC_earlier()(feature, obstacle)) std::swap(first, second);
    ERROR_raise_if(FREC_out_of_order, second + " has to come after " + first + '.');
}

void update_model() { ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(UNDO_QD_ask_latest_mark())); }

// ---- Rows: renamed in their first cell, and dropped on the feature that they are to follow ----
class NamedRow : public NavigatorItem {
public:
    using NavigatorItem::InitCreate;

    // The column is found by its title, so this "Name" and the one in column_types have to stay
    // the same.
    bool OnBeginLabelEdit(TL_tree_list*, TL_cell_t cell) override {
        return cell.column == GetView()->FindColumn("Name")->ask_tl_column();
    }
    // The change is kept only after both the renaming and the update have succeeded. A refused
    // name returns before keep(), and an error raised on the way leaves without it, too.
    int OnEndLabelEdit(TL_tree_list*, TL_cell_t, const char* name) override {
        UNDO_change change("Rename");
        if (!Rename(name)) return TL_edit_refused;
        update_model();
        change.keep();
        return TL_edit_accepted;
    }

private:
    virtual bool Rename(const char* name) = 0;  // false: it can't be called so
};

class FeatureRow final : public NamedRow {
public:
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return true; }
    // Folders, the part's row and analysis rows are no FeatureRow, and neither is empty space, so
    // all of these refuse the drop before the base class is asked.
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override {
        const bool on_feature = dynamic_cast<FeatureRow*>(tree->GetNodeOfItem(to.item));
        return on_feature ? NavigatorItem::IsValidDropSite(tree, from, to) : TL_drop_refused;
    }
    // Sorting first and then putting each feature behind the one moved before it keeps their
    // order. With C and B dropped on A, B goes after A and then C after B, which gives A, B, C;
    // putting each straight after A would end in A, C, B.
    bool DropItems(const std::vector<INavigatorItem*>& dropped) override {
        std::vector<FEATURE_RECORD*> features;
        std::ranges::transform(dropped, std::back_inserter(features), feature_of);
        std::ranges::sort(features, FREC_earlier());
        FEATURE_RECORD* before = feature_of(this);
        for (FEATURE_RECORD* feature : features) move_after(feature, std::exchange(before, feature));
        update_model();
        return true;
    }

private:
    // An invalid name is a plain refusal, which OnEndLabelEdit passes on to the tree, while a
    // failure of the call itself raises an error.
    bool Rename(const char* name) override {
        if (!FREC_valid_name(name)) return false;
        ERROR_raise_if(OrvaneOpen::Feature.SetName.journalled(GetObject()->tag(), name));
        return true;
    }
};
// The classes of this schema have the numbers 1 to 10 and none is used twice, though they don't
// follow the order of the file.
const OM::Class<FeatureRow, NavigatorItem> row_class{"QDS::PartNavigator::FeatureRow", schema, 1};

// A macro is played in other parts, too.
class PartRow final : public NavigatorItem, public UI::ITreeItemHandler {
public:
    using NavigatorItem::InitCreate;
    // The row's text is the name of its part, which differs from part to part, so a fixed word
    // identifies the row instead. A copy is returned because the result is a modifiable string,
    // which a literal isn't.
    char* AskIdentifierOfItem(TL_tree_list*, TL_item_s*) override { return SM_string_copy("Part"); }
};
const OM::Class<PartRow, NavigatorItem> part_row_class{"QDS::PartNavigator::PartRow", schema, 10};

// Unlike a feature's row, this one takes a name without a check, so OnEndLabelEdit goes on to the
// update unless an error is raised.
class AnalysisRow final : public NamedRow {
    bool Rename(const char* name) override {
        analysis_of(this)->SetName(name);
        return true;
    }
};
const OM::Class<AnalysisRow, NavigatorItem> analysis_row_class{"QDS::PartNavigator::AnalysisRow", schema, 9};

// ---- Columns ----
std::string status_of(const PART_member& object, bool is_hidden) {
    // A described state wins over being hidden: "Hidden" appears only where the description is
    // empty.
    const std::string state = INFO_describe_state(&object);
    return state.empty() && is_hidden ? "Hidden" : state;
}
// Whatever isn't an analysis object is taken for a feature without a check, so only these two
// kinds may get here. LoadObjects gathers just those.
std::string type_of(OM::Object* object) {
    const auto* analysis = dynamic_cast<const AO*>(object);
    return analysis ? analysis->GetKindName() : static_cast<FEATURE_RECORD*>(object)->GetType();
}

// An entry's place in the table is the type of its column: CreateColumns passes the index on, and
// ask_type() leads back to the entry. The texts are plain function pointers, so the lambdas in the
// table can't capture anything.
struct ColumnType {
    const char* title;
    TL_compare_t compare;
    std::string (*text)(const FEATURE_RECORD& feature);
    std::string (*text_of_analysis)(const AO& analysis);
};
// The table's order is the order in which the columns are created, and ShowPartName writes the
// part's name to cell 0, so "Name" has to stay first. Timestamps are compared as numbers although
// the cells hold text; an analysis object has none and leaves its cell empty.
const ColumnType column_types[] = {
    {"Name", NAV_sort_alphanumeric_function, [](auto& feature) { return feature.GetUserObjectName(); },
     [](auto& analysis) { return analysis.GetUserObjectName(); }},
    {"Type", NAV_sort_alphanumeric_function, [](auto& feature) { return feature.GetType(); },
     [](auto& analysis) { return std::string(analysis.GetKindName()); }},
    {"Timestamp", NAV_sort_numeric_function, [](auto& feature) { return std::to_string(feature.GetTimestamp()); },
     [](auto&) { return std::string(); }},
    {"Status", NAV_sort_alphanumeric_function, [](auto& feature) { return status_of(feature, PN_is_hidden(feature)); },
     [](auto& analysis) { return status_of(analysis, analysis.IsBlanked()); }}};

class FeatureColumn final : public NavigatorColumn {
public:
    void InitCreate(NavigatorView* view, int type) {
        NavigatorColumn::InitCreate(view, column_types[type].title, type, TL_unsorted, true, column_types[type].compare,
                                    true, false, 0);
    }
    // A row with neither a feature nor an analysis object, such as a folder, is left as it is.
    void SetColumnItemValue(INavigatorItem* row) override {
        if (const FEATURE_RECORD* feature = feature_of(row))
            SetItemValueText(row->GetTreeItem(), column_types[ask_type()].text(*feature).c_str());
        else if (const AO* analysis = analysis_of(row))
            SetItemValueText(row->GetTreeItem(), column_types[ask_type()].text_of_analysis(*analysis).c_str());
    }
};
const OM::Class<FeatureColumn, NavigatorColumn> column_class{"QDS::PartNavigator::FeatureColumn", schema, 2};

// ---- Grouping: features, and above them a folder for each type ----
class Folder final : public OM::TaggedObject {
public:
    std::string GetUserObjectName() const override { return name; }
    OM::String name{0, "name"};
};
const OM::Class<Folder, OM::TaggedObject> folder_class{"QDS::PartNavigator::Folder", schema, 3};

class TypeLevel final : public NavigatorGroupLevel {
public:
    using NavigatorGroupLevel::InitCreate;

private:
    // Objects of one type share one folder: the first makes it, and later ones find it by
    // comparing names. A folder outlives its row, so when the last feature of a type goes and
    // another comes, the same folder is used again.
    std::vector<OM::Object*> GetGroupObjects(OM::TaggedObject* object) override {
        const std::string type = type_of(object);
        for (Folder* folder : m_folders.all())
            if (folder->name.get() == type) return {folder};
        auto* folder = OM_create_object<Folder>();
        folder->belong_to(*this);
        folder->name = type;
        m_folders.add(folder);
        return {folder};
    }
    INavigatorItem* DoCreateItem(OM::TaggedObject* folder, INavigatorItem* parent) override {
        return NavigatorItemFactory::Create(folder, GetView(), parent);
    }
    // The folders were made by this level for itself, so they are deleted along with it, before
    // the base class takes the level apart.
    void cascade_destroy() override {
        for (Folder* folder : m_folders.all()) OM_delete_object(folder);
        NavigatorGroupLevel::cascade_destroy();
    }
    OM::LinkSet<Folder> m_folders{0, "m_folders"};
};
const OM::Class<TypeLevel, NavigatorGroupLevel> type_level_class{"QDS::PartNavigator::TypeLevel", schema, 4};

class FeatureLevel final : public NavigatorGroupLevel {
public:
    using NavigatorGroupLevel::InitCreate;

private:
    // The class chosen here decides what a row can do: both kinds can be renamed, but only a
    // FeatureRow can be dragged or dropped on.
    INavigatorItem* DoCreateItem(OM::TaggedObject* object, INavigatorItem* parent) override {
        if (dynamic_cast<AO*>(object)) return create<AnalysisRow>(object, GetView(), parent);
        return create<FeatureRow>(object, GetView(), parent);
    }
};
const OM::Class<FeatureLevel, NavigatorGroupLevel> feature_level_class{"QDS::PartNavigator::FeatureLevel", schema, 5};

// ---- Filtering ----
class DatumFilter final : public NavigatorFilter {
public:
    using NavigatorFilter::InitCreate;

private:
    // True keeps the object. Analysis objects are tested first because the cast after that takes
    // the object for a feature unchecked.
    bool DoFilterObject(const OM::Object* object) override {
        return dynamic_cast<const AO*>(object) ||
               !MODL_ask_rules(static_cast<const FEATURE_RECORD*>(object)).is_datum();
    }
};
const OM::Class<DatumFilter, NavigatorFilter> filter_class{"QDS::PartNavigator::DatumFilter", schema, 6};

// ---- The view ----
class FeatureView final : public PanelView {
public:
    // The order matters. Types() goes through the feature level to its parent, so both levels have
    // to be set before it is used here and in CreateMenus. The states are taken before the initial
    // update, so that ShowStates has something to compare with from then on.
    void InitCreate(Navigator* navigator, tag_t part, bool grouped) {
        NavigatorView::InitCreate(navigator, "Features", part, 0);
        SetGroupLevel(create<FeatureLevel>(this, "Features"));
        GetGroupLevel()->SetParentGroup(create<TypeLevel>(this, "Types"));
        Types()->SetIsEnabled(grouped);
        for (const int shown : ask_classes()) navigator->GetModuleRoot()->ObserveClass(this, shown);
        m_states = FREC_ask_states_of_features(part);
        OnInitialUpdate();
        CreateMenus();
    }
    void CreateColumns() override {
        for (int type = 0; type < std::ssize(column_types); ++type) create<FeatureColumn>(this, type);
    }
    INavigatorItem* CreateRootItem() override {
        return create<PartRow>(this, nullptr, PART_name_for_display(GetAssociatedPart()).c_str());
    }
    // OnUpdateEnd refreshes just the active view, so one that is shown again may have missed
    // updates and catches up here on the part's name and the states.
    void Show() override {
        PanelView::Show();
        ShowPartName();
        ShowStates();
    }
    // OnObjectCreated applies the same test for browseable features, so a row added later is one
    // that a new load would bring as well.
    void LoadObjects(std::vector<tag_t>& out) override {
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(GetAssociatedPart()))
            if (FREC_is_browseable(feature)) out.push_back(feature->tag());
        for (const AO* analysis : ask_all_analyses(GetAssociatedPart())) out.push_back(analysis->tag());
    }
    bool IsGrouped() const { return Types()->GetIsEnabled(); }
    // As soon as one state differs, the rows of all features in either map are refreshed, not just
    // of those that changed. Going through both maps also reaches a feature that is only in the
    // old or only in the new one; one in both is refreshed twice, which does no harm.
    void ShowStates() {  // a feature that gets out of date, or is no more, hasn't changed itself
        // The new states are stored before the comparison, so the next call compares with these
        // whichever way this one ends.
        const auto before = std::exchange(m_states, FREC_ask_states_of_features(GetAssociatedPart()));
        if (before == m_states) return;
        for (const auto& states : {before, m_states})
            for (const auto& [tag, state] : states) {
                auto* feature = TAG_ask<FEATURE_RECORD>(tag);  // none where it was deleted while it waited
                if (INavigatorItem* row = feature ? GetItem(feature) : nullptr) UpdateColumns(row);
                if (feature) UpdateAnalyses(feature);
            }
        // The new texts may belong elsewhere in a sorted column, so the tree is sorted once, after
        // the last row.
        GetTreeList()->Sort();
    }
    void ShowIncomplete() {  // a face may go without a change of the feature that has made it
        // Rows are looked up and not made here, so an analysis object that has no row is passed
        // over.
        for (AO* analysis : ask_analyses_of_woken().all<AO>())
            if (INavigatorItem* row = GetItem(analysis)) UpdateColumns(row);
    }
    void ShowHidden() {  // a body that the user hides is no change of the feature that began it
        const OM::ChangedFlags looks(UPDATE_display_change);
        bool is_any = false;
        for (const tag_t tag : UPDATE_ask_logged_event_objects(UPDATE_modified)) {
            const auto* entity = TAG_ask<RM_entity>(tag);
            // Passes over whatever is no entity, belongs to no feature, or was modified in another
            // way than its display.
            if (!entity || !entity->GetFeature() || !UPDATE_ask_changed_flags(tag).HasAnyOfTheseFlags(looks)) continue;
            INavigatorItem* row = GetItem(entity->GetFeature());
            if (row) UpdateColumns(row);
            is_any |= row != nullptr;
        }
        // Sorting is left out when none of the changed entities led to a row.
        if (is_any) GetTreeList()->Sort();
    }

private:
    // InitCreate and cascade_destroy both go by this list, so each class that is observed is also
    // let go.
    static std::array<int, 2> ask_classes() { return {OM_ask_class_id<FEATURE_RECORD>(), OM_ask_class_id<AO>()}; }
    NavigatorGroupLevel* Types() const { return GetGroupLevel()->GetParentGroup(); }

    void ShowPartName() {  // undo brings that from before Save As back
        auto* root = dynamic_cast<NavigatorItem*>(GetRootItem());
        const std::string name = PART_name_for_display(GetAssociatedPart());
        // The text in the cell is compared first, so an unchanged name costs no redrawing. A new
        // name goes both to the row, which keeps it, and to the cell that shows it.
        if (!root || GetTreeList()->GetCellText(root->GetTreeItem(), 0) == name) return;
        root->SetItemText(name);
        GetTreeList()->SetCellText(root->GetTreeItem(), 0, name);
    }

    void OnObjectCreated(OM::TaggedObject* object) override {  // a new one isn't picked, so its row isn't marked
        if (!dynamic_cast<AO*>(object) && !FREC_is_browseable(dynamic_cast<FEATURE_RECORD*>(object))) return;
        // Classes are observed rather than parts, so an object of another part can arrive here and
        // has to be dropped. One that the filters hide gets no row either.
        if (PART_ask_part_of_object(object->tag()) == GetAssociatedPart() && GetNavigator()->FilterObject(object))
            AddItem(object);
    }
    void OnObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags& flags) override {
        PanelView::OnObjectChanged(object, flags);
        UpdateAnalyses(object);
    }
    void UpdateAnalyses(OM::TaggedObject* feature) {  // they sleep, wake and wait with it
        for (AO* analysis : ask_analyses_of_feature(feature))
            if (INavigatorItem* row = GetItem(analysis)) UpdateColumns(row);
    }
    // The parent is asked for before the row is deleted, since the row can't be used afterwards. A
    // folder that loses its last row is deleted by the same method, which climbs on until a row
    // still has children or stands for no object.
    void DeleteItem(INavigatorItem* row) override {
        INavigatorItem* above = row->GetParentItem();
        NavigatorView::DeleteItem(row);
        if (above && above->GetObject() && !GetTreeList()->ItemHasChildren(above->GetTreeItem())) DeleteItem(above);
    }
    // The view stops observing while it can still reach the navigator and its module root, and
    // only then is taken down.
    void cascade_destroy() override {
        for (const int shown : ask_classes()) GetNavigator()->GetModuleRoot()->UnObserveClass(this, shown);
        NavigatorView::cascade_destroy();
    }

    // A row that is selected stands for all selected ones of its kind.
    template <class T> std::vector<tag_t> Meant(INavigatorItem* row) {
        // A menu opened on a row outside the selection means that row alone, whatever else is
        // selected.
        if (!GetTreeList()->GetItemState(row->GetTreeItem(), TL_selected)) return {row->GetObject()->tag()};
        std::vector<tag_t> objects = GetSelectedObjects();
        // TAG_ask gives null for a tag of another kind, and those are removed. With two features
        // and an analysis object selected, a feature's menu acts on the two features.
        std::erase_if(objects, std::not_fn(TAG_ask<T>));
        return objects;
    }
    // Only features that can change their state are passed on, so a mixed selection works for
    // those that can. If none is left, the message goes by the row that was clicked: one that is
    // still suppressed after "Unsuppress" depends on something else that is.
    void Suppress(INavigatorItem* row, bool suppressed) {
        if (PART_is_history_free(PART_ask_part_of_object(row->GetObject()->tag())))
            return UIFW_show_message("The part is in History-Free Mode; \"History Mode\" ends that.");
        CM_LIST features;
        for (const tag_t tag : Meant<FEATURE_RECORD>(row)) features.push_back(TAG_ask<FEATURE_RECORD>(tag));
        features = keep_suppressible(features, suppressed);
        if (!features.empty()) return set_suppressed(features, suppressed);
        const bool is_out = feature_of(row)->IsSuppressed();
        UIFW_show_message(suppressed ? "It is suppressed already."
                          : is_out   ? "It comes back with what it stands on."
                                     : "It isn't suppressed.");
    }
    static void Delete(const std::vector<tag_t>& objects) {
        if (confirm_delete(objects)) ERROR_raise_if(delete_objects(objects));
    }
    // What features have made, as a whole: a hole stands for the body that it is in.
    static std::vector<tag_t> AskMade(const std::vector<tag_t>& features) {
        // The set drops repeats: when a block and two holes have all led to one body, that body is
        // shown or hidden once.
        std::set<tag_t> made;
        for (const tag_t feature : features)
            for (const RM_entity* entity : RM_ask_entities_of_feature(feature))
                made.insert(entity->GetWhole() ? entity->GetWhole()->tag() : entity->tag());
        return {made.begin(), made.end()};
    }
    static void ShowMade(const std::vector<tag_t>& made, bool shown) {
        if (made.empty()) return UIFW_show_message("It has nothing to show.");
        if (PN_execute_show_hide(made, shown)) update_model();
    }
    // Shares its name with the Show() that brings up the view, but acts on objects. When the
    // display call reports false, both the refresh and the update are left out.
    static void Show(const std::vector<tag_t>& analyses, bool shown) {
        if (!PN_execute_show_hide(analyses, shown)) return;
        PN_refresh_for_objects(analyses);
        update_model();
    }
    static void Edit(AO* analysis) {
        can_edit_analysis(*analysis) ? edit_analysis(analysis) : UIFW_show_message("It has nothing to show now.");
    }

    // The actions run long after this method has returned, so they hold copies of the flag. They
    // also work out which objects are meant only when chosen, from the selection at that time. The
    // menus for rows end with an empty entry, because GetContextMenu hands out a bare pointer
    // without a length.
    void CreateMenus() {
        const auto offer_made = [this](const char* label, bool show) {
            return Offer(label, [=, this](auto row) { ShowMade(AskMade(Meant<FEATURE_RECORD>(row)), show); });
        };
        m_rowMenu = {offer_made("Show", true),
                     offer_made("Hide", false),
                     Offer("Suppress", [this](auto row) { Suppress(row, true); }),
                     Offer("Unsuppress", [this](auto row) { Suppress(row, false); }),
                     Offer("Delete", [this](auto row) { Delete(Meant<FEATURE_RECORD>(row)); }),
                     {}};
        const auto offer_parents = [this](const char* label, bool show) {
            return Offer(label, [=, this](auto row) { show_parents_of_analyses(Meant<AO>(row), show); });
        };
        m_analysisMenu = {Offer("Show", [this](auto row) { Show(Meant<AO>(row), true); }),
                          Offer("Hide", [this](auto row) { Show(Meant<AO>(row), false); }),
                          Offer("Edit", [](auto row) { Edit(analysis_of(row)); }),
                          Offer("Delete", [this](auto row) { Delete(Meant<AO>(row)); }),
                          offer_parents("Show Analysis Object Parents", true),
                          offer_parents("Hide Analysis Object Parents", false),
                          {}};
        m_treeMenu = TreeMenu({OfferLevel("Group by Type", Types()), OfferFilter("Hide Datums", "Datums")});
    }
    TL_menu_entry_s* GetContextMenu(INavigatorItem* row) override {
        // Folders, the part's row and empty space get the tree's menu. The pointer leads into a
        // member of the view, so it stays good after the return.
        return (feature_of(row) ? m_rowMenu : analysis_of(row) ? m_analysisMenu : m_treeMenu).data();
    }

    std::map<tag_t, DUC_state> m_states;  // of features, as their rows say
    Menu m_rowMenu, m_analysisMenu, m_treeMenu;
};
const OM::Class<FeatureView, PanelView> view_class{"QDS::PartNavigator::FeatureView", schema, 7};

// ---- The navigator ----
class PartNavigator final : public NavigatorPanel {
public:
    void InitCreate() {
        NavigatorPanel::InitCreate();
        // The entry "Hide Datums" in the tree's menu refers to the filter by this name, so the two
        // have to match.
        AddFilter(create<DatumFilter>("Datums"));
    }
    std::string ShortName() override { return "PartNavigator"; }
    std::string LongName() override { return "Part Navigator"; }
    // These are changes that the rows aren't told of through OnObjectChanged. Without an active
    // view, the cast gives null and there is nothing to refresh.
    void OnUpdateEnd() override {
        NavigatorPanel::OnUpdateEnd();
        if (auto* view = dynamic_cast<FeatureView*>(GetActiveView())) {
            view->ShowStates();
            view->ShowIncomplete();
            view->ShowHidden();
        }
    }
    void Save() override {
        NavigatorPanel::Save();
        if (const auto* view = dynamic_cast<FeatureView*>(GetActiveView())) m_grouped = view->IsGrouped();
    }

private:
    NavigatorView* CreateViews(tag_t part) override {
        if (!part) return nullptr;
        // Comes before the view is made, because the view's InitCreate already runs the initial
        // update.
        SetApplyFilters(part, true);
        return create<FeatureView>(this, part, m_grouped);
    }
    // Picking a face or a body leads to the row of the feature it belongs to. A pick without such
    // a feature is passed on as it is.
    tag_t RowObjectOf(tag_t picked) override {
        const RM_entity* entity = PART_ask_shown<RM_entity>(picked);
        return entity && entity->GetFeature() ? entity->GetFeature()->tag() : picked;
    }

    bool m_grouped = false;  // the next work part's rows, like the last one's
};
const OM::Class<PartNavigator, NavigatorPanel> navigator_class{"QDS::PartNavigator::PartNavigator", schema, 8};

// Null means that the panel is closed; the functions below go by that.
PartNavigator* panel = nullptr;

}  // namespace

Navigator* open_part_navigator() {
    if (panel) return panel;
    panel = create<PartNavigator>();
    // The callback reads the shared pointer instead of a copy, so the pointer has to be set before
    // Open is called.
    panel->Open([](int reason, const SEL_selected_object_s* object) { panel->FollowSelection(reason, object); });
    return panel;
}

void close_part_navigator() {
    if (panel) panel->CloseAndDelete();
    panel = nullptr;
}

// Saving has to come first, since closing also deletes the panel. close_part_navigator alone
// doesn't save.
static void save_and_close() {
    if (panel) panel->Save();
    close_part_navigator();
}

static void toggle_part_navigator() {
    if (panel) return save_and_close();
    open_part_navigator();
}

static const SessionStep step{{.name = "part navigator", .phase = Phase::panels, .stop = save_and_close}};
// An open panel has no obstacle, so it can be closed even when there is no work part; only opening
// needs one.
static const Command command{{.name = "Part Navigator",
                              .menu = "View",
                              .help = "Opens or closes the panel of the work part's features.",
                              .obstacle = [] { return panel ? "" : needs_work_part(); },
                              .run = toggle_part_navigator}};
