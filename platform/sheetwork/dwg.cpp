/*
 * Makes drawing sheets, puts member views on them and switches windows between sheet and model. A
 * drawing is an object that refers to a layout; the layout's list begins with the view of the
 * sheet itself, and member views are added after it. Questions go down from drawing to layout to
 * views, or back up through the referrers of a layout. The size of a sheet has no field of its
 * own: it is the clip of the sheet's view.
 */
#include "sheetwork/dwg.h"

#include <algorithm>
#include <unordered_map>

#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/map.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"

using namespace QDS;
using Math::Point3;

namespace {
class Drawing final : public RM_object {
public:
    RM_kind_s GetEntityKind() const override { return {RM_drawing}; }
    std::string GetUserObjectName() const override { return m_name; }
    tag_t GetLayout() const { return OM_ask_object_tag(m_layout); }
    void Init(tag_t part, const std::string& name, tag_t layout) {
        SetPart(TAG_ask<PART_part>(part));
        m_name = name;
        m_layout = TAG_ask<VIEW_member_of_display>(layout);
    }

    OM::Value<std::array<double, 2>> scale{3, "scale", {1, 1}};  // on the sheet, and of the model
    OM::Value<int> projection_angle{4, "projection_angle", DWG_third_angle};

private:
    // The order matters: the views are found through the layout, so they go first, then the
    // layout, and the object's own clean-up comes last.
    void cascade_destroy() override {
        for (const tag_t view : DSS_LYT_ask_list_of_views(GetLayout())) OM_delete_object(TAG_ask_pointer_of_tag(view));
        if (m_layout) OM_delete_object(m_layout);
        RM_object::cascade_destroy();
    }

    OM::String m_name{1, "name"};
    OM::Ref<VIEW_member_of_display> m_layout{2, "drawing_layout"};
};
const OM::Class<Drawing, RM_object> drawing_class{"QDS::DWG_drawing", "QDS::DWG", 1};
}  // namespace

// Goes back along the reference by its stored name, which must stay the same as that of the layout
// field above. The layout of a model has no drawing that refers to it and gives none.
static tag_t ask_drawing_of_layout(tag_t layout) {
    const auto drawings = OM_ask_referrers<Drawing>(TAG_ask_pointer_of_tag(layout), "drawing_layout");
    return drawings.empty() ? NULL_TAG : drawings.front()->tag();
}

// ---- Making ----
tag_t DWG_create_drawing(tag_t part, const std::string& name, double width, double height) {
    const DSS_view_s sight{.centre = {width / 2, height / 2, 0}, .on_drawing = true};
    // Written as a negated "above zero" so that a size that isn't a number fails too. These checks
    // come before anything is created, so a refusal leaves nothing behind in the part.
    if (!TAG_ask<PART_part>(part) || !(width > 0 && height > 0) || !DSS_VIEW_is_sound(sight)) return NULL_TAG;
    if (name.empty() || std::ranges::count(DWG_ask_drawings(part), name, OM_ask_user_name)) return NULL_TAG;
    const tag_t sheet = VIEW_create(part, name, sight, VIEW_sheet);
    // The order is left, right, bottom, top. A sheet of 420 by 297 gets {0, 420, 0, 297}, and
    // asking for its size takes the differences.
    TAG_ask<VIEW_view>(sheet)->clip = {0, width, 0, height};
    DSS_VIEW_fit(sheet);
    auto* drawing = OM_create_object<Drawing>();
    // The layout starts with the sheet's view alone, which keeps it at the front, where
    // DWG_ask_drawing_view takes it from.
    drawing->Init(part, name, LAYOUT_create_layout({sheet}, name));
    return drawing->tag();
}

tag_t DWG_add_member_view(tag_t drawing, const std::string& name, const Math::Matrix3& axes, double scale,
                          const Point3& place) {
    DSS_view_s sight{.axes = axes, .scale = scale, .on_drawing = true, .place = {place.x, place.y, 0}};
    if (!DWG_ask_layout(drawing) || !DSS_VIEW_is_sound(sight)) return NULL_TAG;
    auto* view = TAG_ask<VIEW_view>(VIEW_create(PART_ask_part_of_object(drawing), name, sight, VIEW_member));
    // What the view shows can be asked only once it exists, so it is made first and aimed
    // afterwards. The box is in the view's own coordinates: from (0, 0, 0) to (100, 40, 20) its
    // middle is (50, 20, 10), which is turned into a model point while the view still has its
    // first sight.
    const DISP_OBJ_box_s box = DSS_VIEW_ask_box_of_shown(view->tag()).value_or(DISP_OBJ_box_s());
    sight.centre = MAP_view_to_model(view->tag(), box.low + 0.5 * (box.high - box.low));
    view->SetSight(sight);
    LAYOUT_add_view_to_layout(DWG_ask_layout(drawing), view->tag());
    return view->tag();
}

// In the third angle a view lies on the side from which it is seen, in the first on the opposite one.
static Math::Matrix3 look_from_side(const Math::Matrix3& axes, Math::Vector3 side) {
    const auto& [right, up, towards] = axes;
    // The larger offset decides; equal ones count as above or below. For a parent with X to the
    // right, Z up and -Y towards the reader, a view on its right gets Y to the right, Z up and X
    // towards him, so it is seen from the right.
    if (std::abs(side.x) > std::abs(side.y))
        return side.x > 0 ? Math::Matrix3{-towards, up, right} : Math::Matrix3{towards, up, -right};
    return side.y > 0 ? Math::Matrix3{right, -towards, up} : Math::Matrix3{right, towards, -up};
}
tag_t DWG_project_view(tag_t parent, const std::string& name, const Point3& place) {
    const tag_t drawing = DWG_ask_drawing_of_view(parent);
    if (!VIEW_is_drafting_member(parent) || !drawing) return NULL_TAG;
    const DSS_view_s& from = DSS_VIEW_ask(parent);
    // From the parent to the new view on the sheet. The first angle turns it round, so that a view
    // placed on the right is seen from the left.
    const Math::Vector3 away = place - from.place;
    const Math::Matrix3 axes =
        look_from_side(from.axes, DWG_ask_projection_angle(drawing) == DWG_third_angle ? away : -away);
    auto* view = TAG_ask<VIEW_view>(DWG_add_member_view(drawing, name, axes, from.scale, place));
    if (!view) return NULL_TAG;
    view->type = VIEW_orthogonal;
    view->parent = TAG_ask<VIEW_view>(parent);
    return view->tag();
}

// ---- Asking ----
std::vector<tag_t> DWG_ask_drawings(tag_t part) {
    std::vector<tag_t> drawings;
    for (const Drawing* drawing : OM_ask_referrers<Drawing>(TAG_ask_pointer_of_tag(part), "part"))
        drawings.push_back(drawing->tag());
    return drawings;
}
tag_t DWG_ask_layout(tag_t tag) {
    const auto* drawing = TAG_ask<Drawing>(tag);
    return drawing ? drawing->GetLayout() : NULL_TAG;
}
tag_t DWG_ask_drawing_view(tag_t drawing) {
    const tag_t layout = DWG_ask_layout(drawing);
    return LAYOUT_is_drawing(layout) ? DSS_LYT_ask_list_of_views(layout).front() : NULL_TAG;
}
std::vector<tag_t> DWG_ask_views_of_drawing(tag_t drawing) {
    std::vector<tag_t> views = DSS_LYT_ask_list_of_views(DWG_ask_layout(drawing));
    // The layout also lists the view of the sheet itself, which isn't a member.
    std::erase_if(views, std::not_fn(VIEW_is_drafting_member));
    return views;
}
tag_t DWG_ask_drawing_of_view(tag_t view) {
    // A view may lie in several layouts, and those that belong to no drawing are passed over.
    for (const tag_t layout : LAYOUT_ask_layouts_containing_view(view))
        if (const tag_t drawing = ask_drawing_of_layout(layout)) return drawing;
    return NULL_TAG;
}

void DWG_ask_size(tag_t drawing, double* width, double* height) {
    const auto* sheet = TAG_ask<VIEW_view>(DWG_ask_drawing_view(drawing));
    // Anything that isn't a drawing gets a size of 0 by 0.
    const auto [left, right, bottom, top] = sheet ? sheet->clip.get() : std::array<double, 4>();
    *width = right - left;
    *height = top - bottom;
}
void DWG_ask_scale(tag_t tag, double* sheet, double* model) {
    const auto* drawing = TAG_ask<Drawing>(tag);
    const std::array<double, 2> scale = drawing ? drawing->scale.get() : std::array<double, 2>();
    const bool is_sound = scale[0] > 0 && scale[1] > 0;  // a damaged file may say anything
    *sheet = is_sound ? scale[0] : 1;
    *model = is_sound ? scale[1] : 1;
}
void DWG_set_scale(tag_t tag, double sheet, double model) {
    if (auto* drawing = TAG_ask<Drawing>(tag); drawing && sheet > 0 && model > 0) drawing->scale = {sheet, model};
}
int DWG_ask_projection_angle(tag_t tag) {
    const auto* drawing = TAG_ask<Drawing>(tag);
    return drawing ? drawing->projection_angle.get() : DWG_third_angle;
}
void DWG_set_projection_angle(tag_t tag, DWG_projection_angle_e angle) {
    if (auto* drawing = TAG_ask<Drawing>(tag)) drawing->projection_angle = angle;
}
bool DWG_is_point_on_dwg(tag_t drawing, const Point3& point) {
    double width, height;
    DWG_ask_size(drawing, &width, &height);
    // The width is tested first because a missing drawing has size 0 by 0, and the point (0, 0)
    // would otherwise lie on it.
    return width > 0 && point.x >= 0 && point.x <= width && point.y >= 0 && point.y <= height;
}

// ---- In the current window ----
tag_t DWG_ask_current_drawing() { return ask_drawing_of_layout(DISPLAY_ask_current_layout()); }

// What each window but the main one showed before its drawing: that one's layout is known to the part.
static auto& model_layouts = *new std::unordered_map<int, tag_t>;

void DWG_display_drawing(tag_t drawing) {
    const tag_t layout = DISPLAY_ask_current_layout();
    // Only a layout of the model is remembered. Going from one sheet straight to another keeps the
    // entry, so the way back still leads to the model.
    if (!LAYOUT_is_drawing(layout)) model_layouts[DISPLAY_ask_device_for_layout(layout)] = layout;
    DSS_LYT_change_layout(DWG_ask_layout(drawing));
}
void DWG_display_model() {
    if (!DSS_LYT_is_drawing()) return;
    const int window = DISPLAY_ask_device_for_layout(DISPLAY_ask_current_layout());
    const bool is_main = window == DSS_DVC_main_window;
    DSS_LYT_change_layout(is_main ? LAYOUT_ask_model_layout(CONTEXT_ask_root_part()) : model_layouts[window]);
}
