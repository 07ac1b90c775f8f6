/*
 * Lists an object in steps that a caller can combine: what all objects have, what only its type
 * has, and how it relates to others. Each step asks the model and writes labelled lines through
 * the listing window, leaving out those that don't apply. Places and directions are brought into
 * the displayed part's coordinates first, then points are shown in the WCS as well. The geometry
 * of solids and curves is left to the function in INFO_list_geometry, if one is set.
 */
#include "toolshelf/object_info.h"

#include "corebase/l10n.h"
#include "featurecore/frec.h"
#include "groupwork/group.h"
#include "modelaid/line_fonts.h"
#include "modelaid/line_widths.h"
#include "modelaid/looks.h"
#include "modelaid/px.h"
#include "modelstore/solid.h"
#include "modelstore/solid_kinds.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "spacework/dirr.h"
#include "spacework/so.h"
#include "spacework/so_values.h"
#include "toolshelf/info_exp.h"
#include "toolshelf/listwin.h"
#include "viewkit/view.h"
#include "viewkit/view_layers.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/mt_options.h"

using namespace QDS;

// Stays null until a higher library sets it; solids and curves then get no lines of their own.
void (*INFO_list_geometry)(tag_t, int, int) = nullptr;

// The answer is an untranslated text, so callers pass it through nat110 before showing it.
std::string OM_ask_user_class_name(tag_t object) {
    if (const auto* entity = PART_ask_shown<RM_entity>(object)) {
        // A point that belongs to a sketch is told apart here, since its entity type is the same
        // as that of other points.
        const bool is_smart = entity->GetType() == RM_point && SKET_ask_sketch_of_member(entity->tag());
        return is_smart ? "Smart Point" : entity->GetKindName();
    }
    static constexpr std::pair<int, const char*> names[] = {{RM_component, "Component"},   {RM_drawing, "Drawing"},
                                                            {RM_expression, "Expression"}, {RM_feature, "Feature"},
                                                            {RM_group, "Group"},           {RM_view, "View"}};
    const auto* found = std::ranges::find(names, RM_ask_entity_type(object), &std::pair<int, const char*>::first);
    return found == std::end(names) ? "Object" : found->second;
}

// The label stands before the first name that is really listed, even when earlier objects are
// skipped. If none is left, not even the label is written.
static void list_names(const char* label, const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) {
        if (!object || SO_IsSoInternal(object)) continue;
        base_ListWin_OutputString(label, OM_ask_user_name(object));
        label = "";
    }
}

// ---- Of all objects ----
std::string INFO_describe_font(int font) {
    if (!RM_is_font(font)) return "";
    // Fonts count from 1 and labels from 0, so font 7 has label 6. Font 11 follows directly with
    // label 7, as 8 to 10 don't exist.
    const int before = font > 7 ? 4 : 1;  // the menu has no gap where there are no fonts 8 to 10
    return FONTUI_ask_menu().labels[font - before];
}

// A part occurrence stands for an instance and other occurrences for an original entity, so the
// two need different questions.
static tag_t ask_stored(tag_t object) {  // what its own part has of it
    if (OCC_is_part_occurrence(object)) return OCC_ask_instance_of_part_occ(object);
    return OCC_ask_original_entity(object);
}

void JAUTL_OBJECT_INFO_list_object_basic_info(tag_t object) {
    base_ListWin_OutputString("Type", nat110(OM_ask_user_class_name(object).c_str()));
    // Asked of the stored object, because an occurrence would otherwise be taken for something of
    // the assembly that shows it.
    base_ListWin_OutputString("Owning Part", PART_name_for_display(PART_ask_part_of_object(ask_stored(object))));
    if (OCC_is_entity_occurrence(object))
        base_ListWin_OutputString("Component", OM_ask_user_name(OCC_ask_part_occurrence(object)));
    // From here on the lines are about looks, which only displayable entities have.
    if (!RM_is_valid_displayable_entity(object)) return;
    base_ListWin_OutputInteger("Layer", ES_ask_entity_layer(object));
    base_ListWin_OutputString("Color", MT_describe_color(ES_ask_entity_true_color(object)));
    // For a face the listing ends with its color.
    if (RM_is_solid(object, RM_face)) return;
    base_ListWin_OutputString("Font", INFO_describe_font(LOOK_ask(object, LOOK_font)));
    base_ListWin_OutputString("Width", Part::LineWidthTable::GetLineWidthName(LOOK_ask(object, LOOK_width)));
}

void JAUTL_OBJECT_INFO_display_view_dependent_edits(tag_t object) {
    std::vector<tag_t> views;
    // Each view keeps the list of what is erased in it, so the views are found backwards, through
    // their references to this object under "erased".
    for (const VIEW_view* view : OM_ask_referrers<VIEW_view>(TAG_ask_pointer_of_tag(object), "erased"))
        views.push_back(view->tag());
    list_names("Erased in View", views);
}

// Parents that are internal smart objects are left out by list_names, as are internal children
// below.
void JAUTL_OBJECT_INFO_display_defining_entity(tag_t object) { list_names("Defined by", SO_ask_known_parents(object)); }
void JAUTL_OBJECT_INFO_display_children_of_entity(tag_t object) {
    list_names("Defines", SO_ask_known_children(object));
    list_names("Member", GROUP_ask_members(object));
}

// ---- Of one type ----
static void list_direction(const char* label, const Zelt::Vec3& direction) {
    static constexpr const char* components[] = {"I", "J", "K"};
    base_ListWin_OutputCoordinates(label, components, Math::to_vector(direction));
}

// Reads the place from the shape as it is seen, so an occurrence needs no further transform here,
// unlike in list_arrow. An object whose shape has no such form gets no lines.
static void list_place(tag_t object, int type) {
    const auto form = Zelt::form(PX_ask_seen_shape(object));
    if (!form) return;
    const Math::Point3 origin = Math::to_point(form->at.origin);
    // The origin is already absolute; map13 gives the same point in the WCS for the first column.
    base_ListWin_OutputPoint(object, type == RM_point ? "Point" : "Origin", map13(origin), origin);
    if (type == RM_csys) {
        list_direction("X Axis", form->at.x);
        list_direction("Y Axis", form->at.y);
        list_direction("Z Axis", form->at.z);
    }
    // A datum plane's normal and a datum axis's direction are both the z axis of the form.
    if (type == RM_datum_plane) list_direction("Normal", form->at.z);
    if (type == RM_datum_axis) list_direction("Direction", form->at.z);
}

// Takes origin and direction as the object's own part stores them; both must go through the same
// transform to fit the displayed part.
static void list_arrow(tag_t object, const Math::Point3& origin, const Math::Vector3& direction) {
    const Math::Transform to_seen = PX_ask_seen_transform(object);
    base_ListWin_OutputPoint(object, "Origin", map13(to_seen(origin)), to_seen(origin));
    list_direction("Direction", Math::to_zelt(to_seen(direction)));
}

static void list_component(tag_t component) {
    const tag_t part = OCC_ask_part_of_part_occ_tol(component);
    // "Not Loaded" is translated here because base_ListWin_OutputString translates labels only.
    base_ListWin_OutputString("Part", part ? PART_name_for_display(part) : nat110("Not Loaded"));
    const Math::Point3 origin = OCC_ask_transform_of_occurrence(component).origin;
    base_ListWin_OutputPoint(component, "Origin", map13(origin), origin);
}

static void list_contents_of_view(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    if (!view) return;
    if (view->parent) base_ListWin_OutputString("Parent View", view->parent->GetUserObjectName());
    // Written only for a view with layer settings of its own.
    if (view->has_own_layers) base_ListWin_BitMask("Visible Layers", base_Layer_AskVisibleInView(tag));
    std::vector<tag_t> erased;
    // The reverse of the "Erased in View" lines: here the view names its objects, there an object
    // names its views.
    for (const OM::Object* object : view->erased.all()) erased.push_back(OM_ask_object_tag(object));
    list_names("Erased", erased);
}
void DSS_VIEW_list_info(tag_t view, int kind) {
    // The contents replace the lines on center and axes. INFO_view_sight and INFO_modeling_view
    // share those, and only the latter adds the scale.
    if (kind == INFO_view_contents) return list_contents_of_view(view);
    const DSS_view_s& sight = DSS_VIEW_ask(view);
    base_ListWin_OutputPoint(view, "Center", map13(sight.centre), sight.centre);
    // Without a unit, the scale is written as the bare number.
    if (kind == INFO_modeling_view) base_ListWin_OutputReal(view, "Scale", sight.scale, MEASURE_UNITLESS);
    base_ListWin_OutputMatrix("View Matrix", sight.axes);
}

// The first test that fits decides, so an object is listed in one way only. Components are
// recognized before the entity type is looked at. An object that fits no branch gets no lines.
void JAUTL_OBJECT_INFO_list_type_info(tag_t object) {
    const int type = RM_ask_entity_type(object);
    if (const auto* expression = TAG_ask<EXP_generic>(object))
        base_ListWin_OutputLine(INFO_EXP_write(expression));
    else if (OCC_is_part_occurrence(object))
        list_component(object);
    else if (type == RM_point || type == RM_csys || type == RM_datum_plane || type == RM_datum_axis)
        list_place(object, type);
    else if (DIRR_is_dirr(object))
        list_arrow(object, SO_ask_own_value<DIRR_value_s>(object).origin,
                   SO_ask_own_value<DIRR_value_s>(object).vector);
    else if (AXIS_is_axis(object))
        list_arrow(object, SO_ask_own_value<AXIS_value_s>(object).point,
                   SO_ask_own_value<AXIS_value_s>(object).direction);
    else if (VIEW_is_modeling_type(object))
        DSS_VIEW_list_info(object, INFO_modeling_view);
    else if (INFO_list_geometry && (type == RM_solid || RM_is_curve_type(type)))
        INFO_list_geometry(object, type, RM_ask_entity_subtype(object));
}
