// "Surface Finishes": a navigator with a row for each face that has a roughness.
#include <application/command.h>
#include <application/nav/panel.h>
#include <application/start.h>
#include <modelstore/part_objects.h>
#include <modelstore/update.h>
#include <qdutilsint/nav/Nav_NavigatorColumn.h>
#include <qdutilsint/nav/Nav_NavigatorGroupLevel.h>
#include <qdutilsint/nav/Nav_NavigatorItem.h>
#include <qdutilsint/nav/nav.h>

#include "finish.h"

using namespace QDS;
using namespace QDS::Nav;

namespace {

const char schema[] = "SurfaceFinish";  // the classes of one have numbers of their own

class FaceLevel final : public NavigatorGroupLevel {
public:
    using NavigatorGroupLevel::InitCreate;

private:
    INavigatorItem* DoCreateItem(OM::TaggedObject* face, INavigatorItem* parent) override {
        return NavigatorItemFactory::Create(face, GetView(), parent);
    }
};
const OM::Class<FaceLevel, NavigatorGroupLevel> level_class{"SurfaceFinish::FaceLevel", schema, 1};

class Column final : public NavigatorColumn {
public:
    // The value goes to the framework as the column's number and comes back through ask_type(),
    // which tells the two columns apart.
    enum Type { face, roughness };
    void InitCreate(NavigatorView* view, const char* title, Type type) {
        // Roughness has to sort as a number: as text, 12.5 would come before 3.2.
        const auto compare = type == face ? NAV_sort_alphanumeric_function : NAV_sort_numeric_function;
        NavigatorColumn::InitCreate(view, title, type, TL_unsorted, true, compare, true, false, 0);
    }
    void SetColumnItemValue(INavigatorItem* row) override {
        const OM::TaggedObject* object = row->GetObject();  // none in the first row
        if (object && ask_type() == face) SetItemValueText(row->GetTreeItem(), object->GetUserObjectName().c_str());
        // The test runs for the first row too, so ask_roughness has to accept null. "%g" drops
        // trailing zeros: 1.60 shows as 1.6.
        if (const auto value = ask_roughness(object); value && ask_type() == roughness)
            SetItemValueDouble(row->GetTreeItem(), *value, "%g");
    }
};
const OM::Class<Column, NavigatorColumn> column_class{"SurfaceFinish::Column", schema, 2};

class FinishView final : public PanelView {
public:
    void InitCreate(Navigator* navigator, tag_t part) {
        NavigatorView::InitCreate(navigator, "Finishes", part, 0);
        // Set before the first update, so that the level is in place when rows are made.
        SetGroupLevel(create<FaceLevel>(this, "Faces"));
        OnInitialUpdate();
        m_menu = TreeMenu({});
    }
    void CreateColumns() override {
        create<Column>(this, "Face", Column::face);
        create<Column>(this, "Roughness", Column::roughness);
    }
    INavigatorItem* CreateRootItem() override {
        // The null object marks the first row, which SetColumnItemValue has to expect.
        return NavigatorItemFactory::Create(this, nullptr, PART_name_for_display(GetAssociatedPart()).c_str());
    }
    void LoadObjects(std::vector<tag_t>& out) override {
        // Uses the same test as ShowNew, so a face gets a row under the same condition whether it
        // is found here or after an update.
        PART_for_all_objects(GetAssociatedPart(), [&](const OM::Object* object) {
            if (ask_roughness(object)) out.push_back(object->tag());
        });
    }
    void ShowNew() {  // what has a row is kept in step by the framework
        // Modified faces count as well, since an existing face may be given a roughness later.
        for (const auto event : {UPDATE_created, UPDATE_modified})
            for (const tag_t tag : UPDATE_ask_logged_event_objects(event)) {
                auto* face = TAG_ask<RM_entity>(tag);
                // The order matters: ask_roughness sorts out null before GetPart is called on the
                // face. GetItem comes last and keeps a face that is both created and modified in
                // one update from getting a second row.
                if (ask_roughness(face) && face->GetPart()->tag() == GetAssociatedPart() && !GetItem(face))
                    AddItem(face);
            }
    }

private:
    // The pointer reaches into m_menu, so it is good only while the view lives and the menu is not
    // assigned anew.
    TL_menu_entry_s* GetContextMenu(INavigatorItem*) override { return m_menu.data(); }

    Menu m_menu;
};
const OM::Class<FinishView, PanelView> view_class{"SurfaceFinish::FinishView", schema, 3};

class FinishPanel final : public NavigatorPanel {
public:
    using NavigatorPanel::InitCreate;
    std::string ShortName() override { return "SurfaceFinishes"; }
    std::string LongName() override { return "Surface Finishes"; }
    void OnUpdateEnd() override {
        NavigatorPanel::OnUpdateEnd();
        // The cast gives null when no view is active, as CreateViews makes none without a part.
        if (auto* view = dynamic_cast<FinishView*>(GetActiveView())) view->ShowNew();
    }

private:
    NavigatorView* CreateViews(tag_t part) override { return part ? create<FinishView>(this, part) : nullptr; }
    tag_t RowObjectOf(tag_t picked) override {  // in an assembly, a component's face is picked
        // A pick that leads to no face is handed back unchanged.
        const auto* face = PART_ask_shown<RM_entity>(picked);
        return face ? face->tag() : picked;
    }
};
const OM::Class<FinishPanel, NavigatorPanel> panel_class{"SurfaceFinish::FinishPanel", schema, 4};

// Null while the panel is closed; the command decides by it whether to open or close.
FinishPanel* panel = nullptr;

void close_panel() {
    if (!panel) return;
    panel->Save();
    // The pointer is cleared before the panel goes, so whatever runs during the closing already
    // finds it null.
    std::exchange(panel, nullptr)->CloseAndDelete();
}

void toggle_panel() {
    if (panel) return close_panel();
    panel = create<FinishPanel>();
    // The callback captures nothing and reads the global pointer, which therefore has to be set
    // before Open.
    panel->Open([](int reason, const SEL_selected_object_s* object) { panel->FollowSelection(reason, object); });
}

// Stopping with the panel closed is fine, as close_panel then returns at once.
const SessionStep step{{.name = "surface finishes", .phase = Phase::panels, .stop = close_panel}};
// While the panel is open the obstacle is empty without a look at the work part, so the panel can
// still be closed when there is none.
const Command command{{.name = "Surface Finishes",
                       .menu = "View",
                       .help = "Opens or closes the panel of the faces that have a roughness.",
                       .obstacle = [] { return panel ? "" : needs_work_part(); },
                       .run = toggle_panel}};

}  // namespace
