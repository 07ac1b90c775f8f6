/*
 * Stores which views a part's layouts show and where, and which layout the main window shows. Each
 * part gets one Display, made with the standard views and layout when it is first asked for, and
 * found again by the part's tag. A Layout pairs views and rectangles by index, so whatever changes
 * one list changes the other to match. Functions take tags and resolve them on each call. Those
 * that change the views of an existing layout check everything first, then edit, and end with
 * tell_of_change.
 */
#include "viewkit/layout.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "viewkit/disp_obj.h"
#include "viewkit/qd_reason.h"
#include "viewkit/view.h"

using namespace QDS;

namespace {

class Layout final : public VIEW_member_of_display {
public:
    RM_kind_s GetEntityKind() const override { return {}; }

    OM::RefArray<VIEW_view> views{10, "views"};  // a deleted one leaves its place empty
    // The rectangle at an index belongs to the view at the same index, even where that view has
    // been deleted.
    OM::Array<LAYOUT_rectangle_s> rectangles{11, "rectangles"};
    OM::Ref<VIEW_view> work_view{12, "work_view"};

private:
    void loaded() override {
        // Lists of different length would break the pairing by index, on which
        // LAYOUT_ask_rectangle and the removal of views depend.
        if (views.size() != rectangles->size()) OM::Archive::refuse("a layout is unsound");
    }
};

// Holds tags, not pointers: when a tag no longer leads to a Display, ask_display makes a new one.
auto& displays = *new std::unordered_map<tag_t, tag_t>;  // by part

// One for each part that has been looked at.
class Display final : public VIEW_member_of_display {
public:
    RM_kind_s GetEntityKind() const override { return {}; }

    // The standard layout must be there, as it is the last resort. The other two may be empty
    // until LAYOUT_set_main_layout fills them.
    OM::Ref<Layout> standard{10, "standard_layout"}, model{11, "model_layout"}, main{12, "main_layout"};

private:
    void loaded() override {
        if (!standard) OM::Archive::refuse("a part has no layout");
        // Without this entry ask_display would make a second Display for a part that was loaded
        // with one.
        displays[GetPart()->tag()] = tag();
    }
};

const OM::Class<Layout, VIEW_member_of_display> layout_class{"QDS::LAYOUT_layout", "QDS::VIEW", 3,
                                                             OM::ordinary | OM::on_demand};
const OM::Class<Display, VIEW_member_of_display> display_class{"QDS::DISPLAY_root", "QDS::VIEW", 4,
                                                               OM::ordinary | OM::on_demand};

}  // namespace

// ---- The standard views and layout of a part ----
static Math::Matrix3 seen_from(const Math::Vector3& eye) {  // with Z up
    Math::Matrix3 axes;
    // For the front, eye is (0, -1, 0): right becomes (1, 0, 0) and up (0, 0, 1). An eye along Z
    // would give a right of zero length, which is why the top and bottom views don't come through
    // here.
    const Math::Vector3 right = VEC3_cross({0, 0, 1}, eye);
    MTX3_init(axes, right, VEC3_cross(eye, right));
    return axes;
}

static VIEW_view* make_standard_view(tag_t part, const char* name, const Math::Matrix3& axes) {
    auto* view = OM_create_object<VIEW_view>();
    view->Adjust({.axes = axes}, VIEW_untouched);
    view->Init(part, name);
    view->MakeStandard();
    return view;
}

static Display* make_display(tag_t part) {
    // The earlier state is kept and restored at the end, so a caller that had already set the
    // transient mode still has it afterwards.
    const bool was_transient = PART_set_transient_mod(part);
    const std::pair<const char*, Math::Matrix3> canned[] = {{"Top", {}},
                                                            {"Front", seen_from({0, -1, 0})},
                                                            {"Right", seen_from({1, 0, 0})},
                                                            {"Back", seen_from({0, 1, 0})},
                                                            {"Bottom", {{1, 0, 0}, {0, -1, 0}, {0, 0, -1}}},
                                                            {"Left", seen_from({-1, 0, 0})},
                                                            {"Isometric", seen_from({1, -1, 1})},
                                                            {"Trimetric", seen_from({1, -2, 1.25})}};
    for (const auto& [name, axes] : canned) make_standard_view(part, name, axes);
    // This one alone goes into the layout; the canned ones above just belong to the part.
    VIEW_view* work = make_standard_view(part, "Work", {});

    auto* layout = OM_create_object<Layout>();
    layout->views = {work};
    layout->rectangles = {{}};
    layout->Init(part, "L1");
    layout->MakeStandard();

    auto* display = OM_create_object<Display>();
    display->standard = layout;
    display->Init(part, "Display");
    display->MakeStandard();
    if (!was_transient) PART_clear_transient_mod(part);
    displays[part] = display->tag();
    return display;
}

static Display* ask_display(tag_t part) {
    const auto* owner = TAG_ask<PART_part>(part);
    // Nothing may be made in a part that is on its way out, so callers must be ready for null.
    if (!owner || owner->is_being_deleted()) return nullptr;
    auto* display = TAG_ask<Display>(displays[part]);
    return display ? display : make_display(part);
}

// A layout whose views have all been deleted counts as showing nothing, and the callers then fall
// back on another.
static bool shows_something(const Layout* layout) {
    return layout && !DSS_LYT_ask_list_of_views(layout->tag()).empty();
}
tag_t LAYOUT_ask_model_layout(tag_t part) {
    const Display* display = ask_display(part);
    return display ? OM_ask_object_tag(shows_something(display->model) ? display->model : display->standard) : NULL_TAG;
}
tag_t LAYOUT_ask_main_layout(tag_t part) {
    const Display* display = ask_display(part);
    // The fallback runs from the main layout to the model layout and from there to the standard
    // one.
    return display && shows_something(display->main) ? display->main->tag() : LAYOUT_ask_model_layout(part);
}
void LAYOUT_set_main_layout(tag_t tag) {
    auto* layout = TAG_ask<Layout>(tag);
    Display* display = layout ? ask_display(PART_ask_part_of_object(tag)) : nullptr;
    if (!display) return;
    display->main = layout;
    // After a model layout and then a drawing have been set, main is the drawing while model still
    // names the former.
    if (!LAYOUT_is_drawing(tag)) display->model = layout;
}

// ---- Making and changing ----
static std::vector<LAYOUT_rectangle_s> share_window(int count) {
    // Count must be at least 1, or this divides by zero; are_views_of refuses empty lists for both
    // users of fill. Five views give 3 columns and 2 rows, the last place staying free.
    const int columns = static_cast<int>(std::ceil(std::sqrt(count))), rows = (count + columns - 1) / columns;
    // Neighbours compute their common border by the same call, so rounding leaves no gap: with 3
    // columns the first ends and the second begins at -10667. Rows are negated because they count
    // downwards while the window's values rise upwards.
    const auto line = [](int number, int of) { return -LAYOUT_edge + 2 * LAYOUT_edge * number / of; };
    std::vector<LAYOUT_rectangle_s> rectangles;
    for (int i = 0; i < count; ++i) {
        const int column = i % columns, row = i / columns;
        rectangles.push_back(
            {line(column, columns), line(column + 1, columns), -line(row + 1, rows), -line(row, rows)});
    }
    return rectangles;
}

static bool are_views_of(tag_t part, const std::vector<tag_t>& views) {
    const auto suits = [part](tag_t view) { return TAG_ask<VIEW_view>(view) && PART_ask_part_of_object(view) == part; };
    return part && !views.empty() && std::ranges::all_of(views, suits);
}
// Replaces both lists together. It leaves work_view alone, so a layout that had one needs it
// cleared by the caller.
static void fill(Layout* layout, const std::vector<tag_t>& views) {
    std::vector<VIEW_view*> members;
    for (const tag_t view : views) members.push_back(TAG_ask<VIEW_view>(view));
    layout->views = members;
    layout->rectangles = share_window(static_cast<int>(views.size()));
}

tag_t LAYOUT_create_layout(const std::vector<tag_t>& views, const std::string& name, bool persistent) {
    // The first view decides the part; all the others must then belong to it.
    const tag_t part = views.empty() ? NULL_TAG : PART_ask_part_of_object(views.front());
    if (!are_views_of(part, views)) return NULL_TAG;
    // Gathered before the new layout joins the part, so that its name is compared with those of
    // the others and not with its own. The string is the name of the field that refers to the
    // part.
    const auto others = OM_ask_referrers<Layout>(TAG_ask_pointer_of_tag(part), "part");
    auto* layout = OM_create_object<Layout>();
    layout->persistent = persistent;
    fill(layout, views);
    layout->Init(part, VIEW_make_unique_name(name, '#', {others.begin(), others.end()}));
    return layout->tag();
}

bool LAYOUT_is_persistent(tag_t tag) {
    const auto* layout = TAG_ask<Layout>(tag);
    return layout && layout->persistent;
}
void LAYOUT_set_persistent(tag_t tag, bool persistent) {
    if (auto* layout = TAG_ask<Layout>(tag)) layout->persistent = persistent;
}

// A null layout or null view finds nothing. So callers may use the layout freely once a place is
// found, and an emptied place is never taken for a match.
static std::optional<std::size_t> find_place(const Layout* layout, tag_t view) {
    for (std::size_t i = 0; layout && view && i < layout->views.size(); ++i)
        if (OM_ask_object_tag(layout->views[i]) == view) return i;
    return {};
}
static bool may_join(const Layout* layout, tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    return layout && view && view->GetPart() == layout->GetPart() && !find_place(layout, tag);
}
// The objects are updated before the reason goes out, so those who listen to it, such as the
// callbacks of dss_xcb.cpp, run after the update.
static void tell_of_change(tag_t layout) {
    DISP_OBJ_update_all_objects();
    QD_REASON_tell(QD_REASON_views_of_layout, layout);
}

bool LAYOUT_add_view_to_layout(tag_t tag, tag_t view, const LAYOUT_rectangle_s& rectangle) {
    auto* layout = TAG_ask<Layout>(tag);
    if (!may_join(layout, view)) return false;
    std::vector<VIEW_view*> views = layout->views.get();
    views.push_back(TAG_ask<VIEW_view>(view));
    layout->views = views;
    layout->rectangles.edit().push_back(rectangle);
    tell_of_change(tag);
    return true;
}
bool LAYOUT_remove_view_from_layout(tag_t tag, tag_t view) {
    auto* layout = TAG_ask<Layout>(tag);
    const auto place = find_place(layout, view);
    // Living views are counted, not places: with one view left beside an emptied place, that view
    // can't be removed.
    if (!place || DSS_LYT_ask_list_of_views(tag).size() == 1) return false;
    std::vector<VIEW_view*> views = layout->views.get();
    views.erase(views.begin() + *place);
    layout->views = views;
    std::vector<LAYOUT_rectangle_s>& rectangles = layout->rectangles.edit();
    rectangles.erase(rectangles.begin() + *place);
    // LAYOUT_ask_current_work_view then falls back on the first view that is left.
    if (OM_ask_object_tag(layout->work_view) == view) layout->work_view = nullptr;
    tell_of_change(tag);
    return true;
}
bool LAYOUT_replace_view(tag_t tag, tag_t view, tag_t by) {
    auto* layout = TAG_ask<Layout>(tag);
    const auto place = find_place(layout, view);
    if (!place || !may_join(layout, by)) return false;
    // The newcomer takes over the place, and with it the rectangle and the position in the stack;
    // it also inherits the role of work view below.
    layout->views.set(*place, TAG_ask<VIEW_view>(by));
    if (OM_ask_object_tag(layout->work_view) == view) layout->work_view = TAG_ask<VIEW_view>(by);
    tell_of_change(tag);
    return true;
}
bool LAYOUT_set_work_view(tag_t tag, tag_t view) {
    auto* layout = TAG_ask<Layout>(tag);
    if (!find_place(layout, view)) return false;
    layout->work_view = TAG_ask<VIEW_view>(view);
    return true;
}
bool LAYOUT_set_views(tag_t tag, const std::vector<tag_t>& views) {
    auto* layout = TAG_ask<Layout>(tag);
    if (!layout || !are_views_of(PART_ask_part_of_object(tag), views)) return false;
    fill(layout, views);
    layout->work_view = nullptr;
    tell_of_change(tag);
    return true;
}

void LAYOUT_delete_with_views(tag_t layout) {
    // The list must be taken first, since the layout can't be asked once it is deleted. Other
    // layouts aren't consulted: one that shows such a view too keeps an empty place.
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    OM_delete_object(TAG_ask_pointer_of_tag(layout));
    for (const tag_t view : views)
        if (!VIEW_is_canned(view)) OM_delete_object(TAG_ask_pointer_of_tag(view));
}

// ---- Asking ----
std::vector<tag_t> DSS_LYT_ask_list_of_views(tag_t tag) {
    std::vector<tag_t> views;
    if (const auto* layout = TAG_ask<Layout>(tag))
        for (const VIEW_view* view : layout->views.get())
            if (view) views.push_back(view->tag());
    return views;
}
LAYOUT_rectangle_s LAYOUT_ask_rectangle(tag_t tag, tag_t view) {
    const auto* layout = TAG_ask<Layout>(tag);
    const auto place = find_place(layout, view);
    // A view that isn't in the layout gets the rectangle of the full window.
    return place ? layout->rectangles.get()[*place] : LAYOUT_rectangle_s();
}
tag_t LAYOUT_ask_current_work_view(tag_t tag) {
    const auto* layout = TAG_ask<Layout>(tag);
    if (layout && layout->work_view) return layout->work_view->tag();
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(tag);
    return views.empty() ? NULL_TAG : views.front();
}
std::vector<tag_t> LAYOUT_ask_layouts_containing_view(tag_t view) {
    std::vector<tag_t> layouts;
    // Searches backwards along references, by the name that the field views was given in Layout;
    // the two strings must stay the same.
    for (const Layout* layout : OM_ask_referrers<Layout>(TAG_ask_pointer_of_tag(view), "views"))
        layouts.push_back(layout->tag());
    return layouts;
}
bool LAYOUT_is_drawing(tag_t layout) {
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    return !views.empty() && VIEW_ask_type(views.front()) == VIEW_sheet;
}
