// The display settings of a member view.
#include "corebase/l10n.h"
#include "modelaid/line_widths.h"
#include "modelstore/part.h"
#include "modelstore/part_unit.h"
#include "numerix/angles.h"
#include "qdutilsint/information/drawing_info.h"
#include "src/information/member_view.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_info.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/mt_color.h"

using namespace QDS;
using namespace member_view;

// ---- Pens ----
static std::string describe_colour(int colour) {
    // Colour numbers start at 1. Zero or a negative number means that the view sets no colour of
    // its own, which reads as Original.
    return colour < 1 ? nat110("##11Original") : MT_describe_color(colour);
}
// The text for a font below 1 is the caller's choice, because it doesn't mean the same for every
// pen: font 0 reads as Original for visible lines but as Invisible for hidden ones.
static std::string describe_font(int font, const char* original = "##11Original") {
    return font < 1 ? nat110(original) : INFO_describe_font(font);
}
// Goes from the view's width to the part's width and from there to a name. The view is needed for
// the last step, which takes the object behind its tag, so the tag must be a valid one.
static std::string describe_width(int width, tag_t view) {
    constexpr char width_context[] = "Drafting::Information->Object->Select Objects->Pick the Drafting Member View";
    // The default is no real width, so it has to be caught before the mapping below.
    if (width == Part::LineWidthTable::default_view_width)
        return localize("OriginalInfoLabel", "Original", width_context);
    // The check is on the mapped width, not on the number stored in the view. What doesn't map to
    // a width of the part is listed as invalid and never reaches the name lookup.
    const int in_part = Part::LineWidthTable::MapViewWidthToPartWidth(width);
    if (!RM_is_width(in_part)) return localize("InvalidWidthInfoLabel", "Invalid width", width_context);
    return Part::LineWidthTable::GetLineWidthName(
        Part::LineWidthTable::MapLegacyToNewLineWidth(TAG_ask_pointer_of_tag(view), in_part));
}
// Not static, unlike its neighbours, so other listings can write a view's width in the same words.
void INFO_dmv_width(const char* label, int width, tag_t view) { output(label, describe_width(width, view)); }

// Lists colour, style and width in that order. The last argument only replaces the text for a font
// below 1; colour and width keep their own words for the default.
static void list_pen(const DMV_pen_s& pen, tag_t view, const char* original_font = "##11Original") {
    output("Color", describe_colour(pen.colour));
    output(localize("LabFont", "Style").c_str(), describe_font(pen.font, original_font));
    INFO_dmv_width("Width", pen.width, view);
}

// ---- Lines ----
static void list_small_features(const DMV_settings_s& settings) {
    // Three cases share two fields: features left as they are give a single Off line, and the
    // tolerance is listed only for hidden or simplified ones.
    if (settings.small_features == DMV_settings_s::small_as_they_are) return output("Simplify Small Features", false);
    const bool hidden = settings.small_features == DMV_settings_s::small_hidden;
    const char* label = hidden ? "Hide Features Smaller Than" : "Simplify Features Smaller Than";
    // The limit is part of the label and the value is just On. Hidden features with a tolerance of
    // 0.5 give the label "Hide Features Smaller Than 0.500%". The number is printed as stored, so
    // it must already be a percentage. The temporary string lives until the call returns, which is
    // long enough for its c_str().
    output(UString::format("%s %-.3f%%", nat110(label), settings.small_tolerance).to_locale().c_str(), true);
}
static void list_hidden_lines(tag_t view, const DMV_settings_s& settings) {
    // The stored setting is the index into this table, so the order of the texts must follow its
    // values.
    static constexpr const char* interfering[] = {"##59Off", "##49On", "Display Interference Curves"};
    if (!settings.hides_lines) return output("Hidden Line", false);
    // From here the labels are padded with blanks to 25 characters, the length of "Edges Hidden by
    // Own Solid", so that the values line up. A new label in this block needs the same width.
    output("Hidden Line              ", true);
    output("Edges Hidden by Own Solid", settings.hides_by_own_solid);
    output("Edge Hiding Edge         ", settings.edges_hide_edges);
    output("Referenced Edges Only    ", settings.referenced_only);
    output_entry("Interfering Solids       ", interfering, settings.interfering_solids);
    list_small_features(settings);
    // A hidden line whose font is below 1 isn't drawn in its original font but not at all, hence
    // the other text.
    list_pen(settings.hidden, view, "Invisible");
}

// Serves two kinds of edges. A null angle pointer means that the kind has no angle tolerance, and
// both angle lines are left out. A pointer to an empty optional means that it has one which is
// switched off: the lines then read Off and 0.
static void list_edges(const char* label, const DMV_settings_s::Edges& edges, tag_t view,
                       const std::optional<double>* angle = nullptr) {
    output(label, edges.shown);
    // The details of edges that aren't shown are left out, even where the settings still hold
    // them.
    if (!edges.shown) return;
    output("End Gaps", edges.end_gaps);
    output_length("End Gap Size", edges.gap);
    if (angle) output("Angle Tolerance", angle->has_value());
    if (angle) output_angle("Angle Tolerance Value", angle->value_or(0));
    list_pen(edges.pen, view);
}

// ---- Shading ----
static void list_shading(tag_t view, const DMV_settings_s& settings) {
    // This table and the two below are indexed by the stored settings, so their order must not
    // change.
    static constexpr const char* threads[] = {"None",           "ANSI/Simplified", "ANSI/Schematic", "ANSI/Detailed",
                                              "ISO/Simplified", "ISO/Detailed",    "ESKD/Simplified"};
    static constexpr const char* styles[] = {"Wireframe", "Partially Shaded", "Fully Shaded"};
    static constexpr const char* tolerances[] = {"Coarse", "Standard", "Fine", "Extra Fine", "Ultra Fine", "Customize"};
    // The last of the six texts, index 5. The custom tolerances below hang on it, so Customize has
    // to stay at the end when a tolerance is added.
    constexpr int customized = std::size(tolerances) - 1;
    output_entry("Thread Standard", threads, settings.thread_standard);
    output_length("Thread Minimum Pitch", settings.thread_pitch);
    output_entry("Rendering Style", styles, settings.rendering);
    output("Shaded Cut Face Color", describe_colour(settings.cut_face_colour));
    // Differs from describe_colour in the text for numbers below 1: an override that isn't set is
    // Off, since there is no original colour to speak of.
    const auto output_override = [](const char* label, int colour) {
        output(label, colour < 1 ? nat110("##59Off") : MT_describe_color(colour));
    };
    if (VIEW_is_drafting_member(view)) {
        output_override("Override Visible Wireframe Color", settings.visible_wireframe_colour);
        output_override("Override Hidden Wireframe Color", settings.hidden_wireframe_colour);
    }
    output_entry("Shade Tolerance", tolerances, settings.shade_tolerance);
    if (settings.shade_tolerance == customized) {
        output_length("Custom Edge Tolerance", settings.edge_tolerance);
        output_length("Custom Face Tolerance", settings.face_tolerance);
        // This angle is kept in degrees while output_angle takes radians, so 15 goes in as about
        // 0.262. The angle of the smooth edges is passed on without a factor, being in radians
        // already.
        output_angle("Custom Angle Tolerance", settings.angle_tolerance * Math::degree);
    }
    output_number("Shininess", settings.shininess);
    output("Two-Sided Light", settings.two_sided_light);
}

static void list_render_sets(const DMV_settings_s& settings) {
    // Without render sets not even the heading and its empty line are written.
    if (settings.render_sets.empty()) return;
    base_ListWin_OutputSep(LISTWIN_empty_line);
    listUIaddLine(nat110("Drawing Member View Render Sets"));
    for (const auto& [name, members] : settings.render_sets) {
        // A set without a name is passed over together with its members, whereas a member without
        // a name still gets a line below.
        if (name.empty()) continue;
        output("Render Set Name", name);
        for (const tag_t member : members) {
            const std::string its_name = OM_ask_user_name(member);
            if (its_name.empty())
                listUIaddLine(nat110("Un-named object found."));
            else
                output("Object Name", its_name);
        }
    }
}

// ---- All of them ----
static std::string describe_arrangement(const DMV_settings_s& settings) {
    // Both inherited texts share this start of their context. It ends in "created with ", blank
    // included, and each use adds its own last words.
    constexpr char inherited_context[] =
        "Drafting:Information->View Select an associated view that was created by "
        "selecting a parent view that was created with ";
    // Two questions make four cases: whether an arrangement is named, and whether it comes from
    // the parent view. Only a name of the view's own is returned bare.
    if (settings.arrangement.empty())
        return settings.inherits_arrangement
                   ? localize("NoArrangementNameInheritLabel", "No Arrangement Specified (Inherited from Parent View)",
                              (inherited_context + std::string("no arrangement")).c_str())
                   : localize("NoArrangementNameLabel", "No Arrangement Specified",
                              "Drafting:Information->View Select Base View created with no arrangement");
    if (!settings.inherits_arrangement) return settings.arrangement;
    // The localized text serves as a format, so a translation has to keep its %s. An arrangement
    // called Open becomes "Open (Inherited from Parent View)".
    const std::string text = localize("ArrangementNameInheritLabel", "%s (Inherited from Parent View)",
                                      (inherited_context + std::string("an arrangement")).c_str());
    return UString::format(text, settings.arrangement).to_locale();
}

void member_view::list_settings(tag_t view) {
    const DMV_settings_s& settings = DMV_ask_settings(view);
    listUIaddLine(nat110("Drawing Member View Display Settings"));
    // The line is left out where the view belongs to no part.
    if (const tag_t part = PART_ask_part_of_object(view)) output("Part Name", PART_name_for_display(part));
    output(localize("ArrangementNameLabel", "Arrangement Name",
                    "Drafting:Information->View Select Base View created with an arrangement")
               .c_str(),
           describe_arrangement(settings));
    // For a drawing view the listing ends here, after part and arrangement, and without the
    // closing empty line.
    if (DMV_is_drawing_view(view)) return;

    if (VIEW_ask_type(view) == VIEW_section) {
        output("Section View Background", settings.section_background);
        output("Section View Crosshatch", settings.section_crosshatch);
    }
    list_hidden_lines(view, settings);
    output("Visible Color", describe_colour(settings.visible.colour));
    output(localize("LabVisibleFont", "Visible Style").c_str(), describe_font(settings.visible.font));
    INFO_dmv_width("Visible Width", settings.visible.width, view);
    output("Automatic Update", settings.updates_itself);
    output("Silhouettes", settings.silhouettes);
    output("UV Grid", settings.uv_grid);
    // Unlike the other lengths, this one is divided by the root part's millimetres first. If that
    // is 25.4, a tolerance of 0.0254 goes to output_length as 0.001.
    output_length("Tolerance", settings.tolerance / PART_ask_millimetres(CONTEXT_ask_root_part()));
    // Smooth edges pass the address of their angle, virtual intersections pass none, and so only
    // the first get the angle lines.
    list_edges("Smooth Edges", settings.smooth, view, &settings.smooth_angle);
    list_edges("Virtual Intersection Curves", settings.virtual_intersections, view);
    list_shading(view, settings);
    list_render_sets(settings);
    base_ListWin_OutputSep(LISTWIN_empty_line);
}
