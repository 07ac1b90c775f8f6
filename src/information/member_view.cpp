/*
 * Prints what is known of a drafting view to the listing window and marks some of it in the
 * graphics. INFO_dmv sets the order: state, type, representation, place, orientation, bounds and
 * further settings, each read from the view's settings and facts by its tag. Drawing views take
 * the 2D orientation, others the one given by plane, vectors and hinge line. Anchor points and
 * alignment vectors go through the same two functions wherever they occur, which print and draw
 * them together. Labels carry their own padding, so changing one can shift a column.
 */
#include "src/information/member_view.h"

#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "modelstore/part.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/information/drawing_info.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "spacework/so_values.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_temp.h"
#include "viewkit/map.h"
#include "viewkit/view.h"

using namespace QDS;
using namespace member_view;
using Math::Point3;
using Math::Vector3;

// ---- Labels and values ----
namespace member_view {

std::string localize(const char* key, const char* text, const char* context) {
    // Used when the caller passes null as the context.
    constexpr char usual[] = "Drafting:Information->Object->Select Objects->Pick the Drafting Member View";
    return System::L10N::Localize("info_dmv", key, text, context ? context : usual).to_locale();
}
void output(const char* label, const std::string& value) { base_ListWin_OutputString(label, value); }
// A plain char pointer given as the value would convert to bool before std::string and print On.
// That is why callers wrap such text in std::string.
void output(const char* label, bool on) { output(label, std::string(nat110(on ? "##49On" : "##59Off"))); }
void output_number(const char* label, double value) {
    base_ListWin_OutputReal(CONTEXT_ask_work_part(), label, value, MEASURE_UNITLESS);
}
void output_length(const char* label, double value) {
    base_ListWin_OutputReal(CONTEXT_ask_work_part(), label, value, MEASURE_LENGTH);
}
// Expects radians; a value in degrees has to be converted first, as list_place() does.
void output_angle(const char* label, double radians) {
    base_ListWin_OutputReal(CONTEXT_ask_work_part(), label, radians, MEASURE_ANGLE);
}
void output_entry(const char* label, std::span<const char* const> table, int index) {
    // An index outside the table prints nothing, label included. Quality 3, for example, is past
    // the three entries of its table.
    if (index >= 0 && index < std::ssize(table)) output(label, std::string(nat110(table[index])));
}
// The height is left to the caller, because places on a sheet have none; INFO_dmv_anchor_point
// adds ZC itself.
void output_place(const Point3& on_sheet) {
    output_length("Location XC ", on_sheet.x);
    output_length("         YC ", on_sheet.y);
}

}  // namespace member_view

static void output_given(const char* label, bool given) {
    output(label, std::string(nat110(given ? "##307Yes" : "##57No")));
}
static void separate() { base_ListWin_OutputSep(LISTWIN_empty_line); }
static void output_vector(const char* const labels[3], const Vector3& vector) {
    // The labels advance together with x, y and z, so the array must hold three.
    for (const double value : {vector.x, vector.y, vector.z}) output_number(*labels++, value);
}

// ---- Its state ----
void INFO_dmv_out_of_date_reasons(tag_t view) {
    // Each bit has its own line, so a value of 0x3 prints both the bounds and the scale reason.
    // Bits without an entry, such as 0x100, are passed over silently.
    static constexpr struct {
        int bit;
        const char *key, *text;
    } reasons[] = {{0x1, "VIEW_BOUNDS_UPDATED", "View bounds have been updated"},
                   {0x2, "VIEW_SCALE_UPDATED", "View scale has been changed"},
                   {0x4, "VIEW_ANCHOR_PT_UPDATED", "View anchor point has been changed or updated"},
                   {0x8, "VIEW_CONTENTS_UPDATED", "View contents have been changed or updated"},
                   {0x10, "VIEW_ORIENTATION_UPDATED", "View orientation has been updated"},
                   {0x20, "VIEW_PMI_SEMANTICS_UPDATED", "PMI have been changed or updated"},
                   {0x40, "VIEW_TRACELINE_UPDATED", "Traceline(s) have been changed or updated"},
                   {0x80, "VIEW_INHERIT_OPTION_UPDATED", "PMI inherit option has been changed"},
                   {0x200, "VIEW_SOLVIEW_CHANGED", "Solid referred in the view has been changed, updated or deleted"},
                   {0x2000, "VIEW_BOUNDARY_CHECK", "View boundary has been changed"},
                   {0x4000, "VIEW_XHATCH_UPDATED", "View cross hatch has been changed or updated"},
                   {0x8000, "VIEW_REFINE_DISPLAY", "View display has been refined"},
                   {0x20000, "VIEW_SECTION_LINE_UPDATED", "View section line has been changed or updated"},
                   {0x40000, "VIEW_REPAIR_SECTION_VIEW", "Section view needs repairing"},
                   {0x80000, "VIEW_ANNOTATION_OUT_OF_DATE", "View has out of date annotation(s)"}};
    // Places the reasons below the word OUT-OF-DATE in the English heading, which starts after 21
    // characters.
    constexpr int indent = 21;
    for (const auto& [bit, key, text] : reasons)
        if (DMV_ask_settings(view).out_of_date_reasons & bit)
            listUIaddLine(std::string(indent, ' ') +
                          localize(("outOfDate_" + std::string(key)).c_str(), text, "View->MB1->Information"));
}

static void list_state(tag_t view) {
    const DMV_settings_s& settings = DMV_ask_settings(view);
    constexpr int reference = 1;
    if (DWG_ask_facts(view).member_state == reference) output("View Status ", std::string(nat110("Reference")));
    // Omitted geometry takes precedence: a view that is also out of date gets just this line and
    // no reasons.
    if (settings.lacks_geometry) {
        listUIaddLine(nat110("This View is        UP-TO-DATE-WITH-OMITTED-GEOMETRY"));
    } else if (settings.out_of_date) {
        listUIaddLine(nat110("This View is         OUT-OF-DATE"));
        // The single reasons appear from checking level 1 upwards; below that the heading stands
        // alone.
        if (ERROR_ask_checking_level() >= 1) INFO_dmv_out_of_date_reasons(view);
    }
}

static void list_section_line(tag_t view, const char* label) {
    const tag_t drawn_in = DWG_ask_facts(DMV_ask_settings(view).section_line).view;
    // A view without a section line, or whose line is drawn in no view, gets no entry.
    if (!drawn_in) return;
    output(label, OM_ask_user_name(drawn_in));
    output("          on Drawing", OM_ask_user_name(DWG_ask_drawing_of_view(drawn_in)));
}
static void list_type(tag_t view) {
    static constexpr std::pair<int, const char*> names[] = {
        {VIEW_section, "Section View"},       {VIEW_imported, "Imported View"},   {VIEW_member, "Base View"},
        {VIEW_orthogonal, "Orthogonal View"}, {VIEW_auxiliary, "Auxiliary View"}, {VIEW_detail, "Detail View"},
        {VIEW_modeling, "Modeling View"},     {VIEW_sheet, "Drawing Sheet"}};
    const int type = VIEW_ask_type(view);
    // A type missing from the table prints no type line, unless the view is a drawing view, which
    // is tested first.
    const auto* found = std::ranges::find(names, type, &std::pair<int, const char*>::first);
    if (DMV_is_drawing_view(view))
        output("View Type", std::string(nat110("Drawing View")));
    else if (found != std::end(names))
        output("View Type", std::string(nat110(found->second)));
    if (type == VIEW_section) list_section_line(view, "Section Line in View");
    if (type == VIEW_detail) list_section_line(view, "Detail of Section");
    // Needs both a raised checking level and the debug flag, so ordinary listings leave the
    // version out.
    if (ERROR_ask_checking_level() > 0 && RDEBUG_ask_flag("JAM_internal", 0))
        output("View Version", DMV_ask_settings(view).version);
}

static void list_representation(tag_t view) {
    static constexpr const char* representations[] = {"Exact", "Smart Lightweight", "Lightweight",
                                                      "Exact (Pre-Orvane 8.5)"};
    static constexpr const char* qualities[] = {"Coarse", "Medium", "Fine"};
    const DMV_settings_s& settings = DMV_ask_settings(view);
    output_entry("View Representation", representations, settings.representation);
    // Extracted edges and quality exclude each other in the listing; a view that has neither gets
    // no line for them.
    if (settings.has_extracted_edges)
        output("Extracted Edge View", settings.extracted_edges);
    else if (settings.has_quality)
        output_entry("View Quality", qualities, settings.quality);

    const DWG_facts_s& facts = DWG_ask_facts(view);
    const auto* own = TAG_ask<VIEW_view>(view);
    // The parent matters for an associative detail alone. Otherwise the tag is null, and the facts
    // asked for below are those of no view.
    const tag_t parent = facts.associative_detail && own ? OM_ask_object_tag(own->parent) : NULL_TAG;
    // A snapshot outranks a lock. An associative detail whose parent is a snapshot prints
    // "Snapshot" even when it is locked itself.
    const std::string method = facts.snapshot || DWG_ask_facts(parent).snapshot
                                   ? localize("SnapshotViewLabel", "Snapshot")
                               : facts.locked ? localize("LockedViewLabel", "Complete")
                                              : localize("NoneViewLabel", "None");
    output(localize("LockMethodString", "Lock Method").c_str(), method);
}

// ---- Where it is ----
static void list_place(tag_t view) {
    const DMV_settings_s& settings = DMV_ask_settings(view);
    // Just a hint for a view not yet on a drawing; the rest of the place is listed all the same.
    if (!DWG_ask_drawing_of_view(view)) {
        listUIaddLine(nat110("To move onto drawing, use DRAWING, UPDATE, ALL VIEWS    "));
        listUIaddLine(nat110("when drawing is displayed."));
    }
    separate();
    output_number("Scale on Drawing", DSS_VIEW_ask(view).scale);
    if (!settings.scale_expression.empty()) output("Scale on Drawing is associated to   ", settings.scale_expression);
    output_place(DSS_VIEW_ask(view).place);
    separate();
    // The projection angle is held in degrees, while output_angle() takes radians: 90 becomes
    // about 1.571.
    output_angle("Angle", DMV_ask_projection_angle(view) * Math::degree);
    if (!settings.angle_expression.empty())
        output(localize("ViewAngleAssociated", "View Angle is associated to   ", "Drafting::Information->View").c_str(),
               settings.angle_expression);
    separate();
    output("View Label", settings.view_label);
    output("Scale Label", settings.scale_label);
    INFO_dmv_anchor_point(DWG_ask_drawing_of_view(view), view, settings.anchor, "Anchor Point");
}

void INFO_dmv_anchor_point(tag_t drawing, tag_t view, tag_t point, const char* label) {
    constexpr int asterisk = 3;
    // A null point ends here, before its coordinates are asked for.
    if (!point) return output(label, std::string(nat110("Undefined")));
    output(label, std::string(nat110("Defined")));
    // Two forms of the same point: the marker and its text are drawn at the place on the sheet,
    // whereas the coordinates printed below are those in the model.
    const Point3 in_model = ES_ask_coordinates_of_point(point), at = MAP_model_point_to_drawing_view(view, in_model);
    const tag_t sheet = DWG_ask_drawing_view(drawing);
    DSS_TEMP_display_markers({at}, asterisk, {}, sheet);
    DSS_TEMP_display_text(nat110(label), at, {}, 0, sheet);
    output_place(in_model);
    output_length("         ZC ", in_model.z);
}

// Shown from the middle of the view, wherever the direction itself begins.
static void show_alignment(tag_t drawing, tag_t view, const Vector3& in_model, const Vector3& on_sheet) {
    const DSS_view_s& sight = DSS_VIEW_ask(view);
    // Without a current drawing there is no sheet to draw on, so the arrow goes into the model
    // from the centre of the view, along the unprojected direction.
    const tag_t sheet = DWG_ask_current_drawing() ? DWG_ask_drawing_view(drawing) : NULL_TAG;
    if (sheet)
        DSS_TEMP_display_cone_head(sight.place, on_sheet, {}, sheet);
    else
        DSS_TEMP_display_cone_head(sight.centre, in_model, {});
}

void INFO_dmv_alignment_vector(tag_t drawing, tag_t view, tag_t direction, const char* label) {
    constexpr double nil = 1e-10;
    auto* given = TAG_ask<SO_valued<DIRR_value_s>>(direction);
    // Covers a null tag as well as one that does not lead to a direction value.
    if (!given) return output(label, std::string(nat110("Undefined")));
    output(label, std::string(nat110("Defined")));
    const Vector3 in_model = given->GetValue().vector;
    Vector3 on_sheet = DSS_VIEW_ask_3x3(view) * in_model;
    // Dropping z projects the direction onto the sheet. A rotated vector of (3, 4, 5) becomes (3,
    // 4, 0), then (0.6, 0.8, 0) at unit length, which gives an angle of about 0.927 radians.
    on_sheet.z = 0;
    // A direction that points straight into the view leaves next to nothing on the sheet. It keeps
    // that tiny length, as dividing by it would give a meaningless direction or fail.
    if (VEC3_mag(on_sheet) > nil) VEC3_unitize(on_sheet);
    show_alignment(drawing, view, in_model, on_sheet);
    output_number("Location XC ", on_sheet.x);
    output_number("         YC ", on_sheet.y);
    output_angle("      Angle ", std::atan2(on_sheet.y, on_sheet.x));
}

// ---- How it looks at the model ----
void INFO_dmv_orientation_2d(tag_t view) {
    static constexpr const char* sides[] = {"##01NONE",   "##04Top",  "##19Front", "##08Right", "##04Back",
                                            "##04Bottom", "##08Left", "Isometric", "Trimetric", "User-Defined"};
    static constexpr const char* vector[] = {"Vector X ", "       Y ", "       Z "};
    static constexpr const char* primary[] = {"Primary Vector X ", "               Y ", "               Z "};
    const DMV_orientation_2d_s& given = DMV_ask_settings(view).orientation_2d;
    // The last entry of the table, 9 of 0 to 9. An entry added after it would take over this role
    // and break the tests below.
    constexpr int user_defined = std::size(sides) - 1;
    // Values outside the table are shown as entry 0, so this line is printed for every view,
    // unlike other calls of output_entry().
    output_entry("View 2D Orientation : ", sides, given.side >= 0 && given.side <= user_defined ? given.side : 0);
    if (given.side == user_defined && given.by_angles) {
        output("View 2D Orientation Method : ", std::string(nat110("Angles")));
        output_angle("Rotation around X ", given.angles[0]);
        output_angle("Rotation around Y ", given.angles[1]);
        output_angle("Rotation around Z ", given.angles[2]);
    } else if (given.side == user_defined) {
        output("View 2D Orientation Method : ", std::string(nat110("Normal Vector")));
        output_vector(vector, given.normal);
        // The primary vector is optional; without one the listing says that it was inferred.
        if (given.primary)
            output_vector(primary, *given.primary);
        else
            output("Primary Vector : ", std::string(nat110("Inferred")));
    }
    if (given.matrix)
        base_ListWin_OutputMatrix("Rotation Matrix", *given.matrix);
    else
        output("Rotation Matrix", std::string(nat110("##405None")));
    separate();
}

static void show_plane(tag_t plane, tag_t view) {
    const int type = RM_ask_entity_type(plane);
    // A direction has no axes of its own to print, so it is displayed and no matrix is listed.
    if (type == RM_direction) return UI_DIRR_display_temp_dirr(plane, view);
    const auto* entity = TAG_ask<RM_entity>(plane);
    // An unknown tag gives a null shape; the form is then tested before anything reads it.
    const auto form = Zelt::form(entity ? entity->GetShape() : nullptr);
    if (!form || (type != RM_csys && type != RM_plane && type != RM_datum_plane))
        return ERROR_lprintf("Object [%u] is not valid for plane normal.\n", plane);
    // Built from the axes at the entity's origin, with the plane's normal as the third vector.
    const Math::Matrix3 matrix{Math::to_vector(form->at.x), Math::to_vector(form->at.y), Math::to_vector(form->at.z)};
    base_ListWin_OutputMatrix("Plane Matrix", matrix);
    constexpr double inches = 0.3;
    // Draws the normal from the origin, shortened to 0.3 of its length.
    DSS_TEMP_display_cone_head(Math::to_point(form->at.origin), inches * matrix.z, {});
}

void INFO_dmv_orientation(tag_t view) {
    const DMV_settings_s& settings = DMV_ask_settings(view);
    separate();
    // The tag itself serves as the answer: anything but null prints Yes.
    output_given("Orientation Defined by Plane : ", settings.plane);
    if (settings.plane) show_plane(settings.plane, view);
    separate();
    output_given("Orientation Defined by X vector : ", settings.x_direction);
    separate();
    // Hinge lines are listed for views with a section line and for auxiliary views, which can have
    // a null section line here.
    if (settings.section_line || VIEW_ask_type(view) == VIEW_auxiliary)
        INFO_dmv_hinge_line(settings.section_line, view);
}

void INFO_dmv_hinge_line(tag_t section_line, tag_t view) {
    const DMV_settings_s& settings = DMV_ask_settings(view);
    // A given direction wins. "Retained" needs a section line too, so an auxiliary view without
    // one prints "No" even if the setting is on.
    const char* state = settings.hinge_direction                 ? "##276Yes"
                        : section_line && settings.retains_hinge ? "Retained"
                                                                 : "No";
    output("Associative Hinge Line : ", std::string(nat110(state)));
    // "Retained" prints no vector, as there is no direction left to ask.
    if (settings.hinge_direction)
        INFO_dmv_alignment_vector(DWG_ask_drawing_of_view(view), view, settings.hinge_direction, "Hinge Line Vector");
    separate();
}

// ---- What it is bounded by ----
static void list_region(const DMV_region_s& region, tag_t broken_view) {
    static constexpr const char* positions[] = {"Inferred", "Distance", "Two Regions", "Default"};
    const tag_t drawing = DWG_ask_drawing_of_view(broken_view);
    const auto list_reference = [&](int which) {
        // Index 0 or 1, for the first and second reference of the region.
        const auto& [view, alignment] = region.references[which];
        // A reference without a view of its own refers to the broken view.
        output("Reference View", OM_ask_user_name(view ? view : broken_view));
        // The gap belongs to the region and not to a reference, so it is printed once, and not at
        // all when two regions fix the position.
        if (which == 0 && region.position != DMV_region_s::two_regions) output_length("Distance", region.gap);
        INFO_dmv_alignment_vector(drawing, region.view, alignment, "Alignment Vector");
    };
    separate();
    output("Region Name", region.name);
    INFO_dmv_anchor_point(drawing, region.view, region.anchor, "Anchor Point");
    output_place(region.location);
    // Tested before the table is read, so an unexpected position prints "Unknown" instead of
    // reading past the end.
    const bool is_known = region.position >= 0 && region.position < std::ssize(positions);
    output("Break Region Position Type", std::string(nat110(is_known ? positions[region.position] : "Unknown")));
    // Neither an unknown nor the default position has references to list.
    if (!is_known || region.position == DMV_region_s::usual) return;
    list_reference(0);
    if (region.position == DMV_region_s::two_regions) list_reference(1);
}

static void list_bounds(tag_t view) {
    static constexpr const char* bounds[] = {"Break Line / Detail", "Manual Rectangle", "Automatic Rectangle ",
                                             "Bound By Objects"};
    // A broken view gets its regions listed in place of a single kind of bounds.
    if (!DWG_ask_facts(view).broken) return output_entry("View Bounds ", bounds, DMV_ask_settings(view).bounds);
    base_ListWin_OutputSep(LISTWIN_thin_rule);
    listUIaddLine(nat110("Broken View Regions"));
    // The entry that stands for the broken view itself is skipped, leaving the views that make up
    // its parts.
    for (const DMV_region_s& region : DMV_ask_settings(view).regions)
        if (region.view != view) list_region(region, view);
    base_ListWin_OutputSep(LISTWIN_thin_rule);
}

// ---- All of it ----
void INFO_dmv(tag_t view) {
    const bool is_drawing_view = DMV_is_drawing_view(view);
    list_state(view);
    list_type(view);
    separate();
    // Drawing views and 2D details skip representation, quality and lock method.
    if (!is_drawing_view && !DMV_ask_settings(view).detail_2d) list_representation(view);
    list_place(view);
    if (is_drawing_view)
        INFO_dmv_orientation_2d(view);
    else
        INFO_dmv_orientation(view);
    list_bounds(view);
    separate();
    output("Check Boundary Status ", DMV_ask_settings(view).checks_boundary);
    separate();
    list_settings(view);
}
