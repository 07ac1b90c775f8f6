/*
 * Writes what is known about the user's objects to the information window. A selection first loses
 * its bodies without a seen shape, then splits: members of drafting views go straight to
 * bui_Object_ListInfo_odb, the others go there by way of the journalled automation call or
 * whatever that call runs. bui_Object_ListInfo_odb diverts drawings, swaps views for their masters
 * and gives the remaining objects numbered sections, which list_entity fills in a fixed order. Two
 * function hooks, set while the library loads, give callers elsewhere the same listing.
 */
#include "qdutilsint/information/object_listing.h"

#include <span>

#include "corebase/abort.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "featurecore/references.h"
#include "featurecore/update_marks.h"
#include "modelaid/px.h"
#include "modelstore/solid_kinds.h"
#include "occtree/original.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/information/dependency_graph.h"
#include "qdutilsint/information/drawing_info.h"
#include "qdutilsint/information/solid_listings.h"
#include "scriptrec/information.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "spacework/so.h"
#include "toolshelf/feature_info.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_info.h"
#include "toolshelf/object_state.h"
#include "viewkit/view.h"
#include "widgetry/selection/sel_command.h"

using namespace QDS;
using Gateway::InfoWindow;

constexpr char source[] = "bui_object";

// ---- What only some types have ----
static void list_geometry(tag_t object, int type, int subtype) {
    // A solid is told apart by its subtype; whatever else arrives is listed as an edge.
    if (type == RM_solid) return MODL_ui_info_obj_solids(object, subtype);
    MODL_ui_info_edge(object);
}

// Runs during static initialisation. The variable is there only so that the two assignments
// happen, which is why it may stay unused.
[[maybe_unused]] static const bool registered = [] {
    INFO_list_geometry = list_geometry;
    INFO_list_objects = bui_Object_ListInfo_odb;
    return true;
}();

static void list_basic_info(tag_t object) {
    // A sheet view stands for its drawing, so the drawing is described in its place. Other members
    // of drafting views get the view lines below, and the rest get the general ones.
    if (VIEW_ask_type(object) == VIEW_sheet) return INFO_drawing(DWG_ask_drawing_of_view(object));
    if (!VIEW_is_drafting_member(object)) return JAUTL_OBJECT_INFO_list_object_basic_info(object);
    INFO_dmv(object);
    DSS_VIEW_list_info(object, INFO_view_sight);
    DSS_VIEW_list_info(object, INFO_view_contents);
}

// ---- One object ----
static tag_t ask_display_entity(tag_t object) {
    // Only a named reference is exchanged for its display entity. When that gives null,
    // bui_Object_ListInfo_odb falls back to list_reference.
    return TAG_ask<CM_named_reference>(object) ? MOD_UI_disp_entity_of_ref(TAG_ask<CM_reference>(object)) : object;
}

static void list_reference(tag_t reference, int position) {
    // Positions count from 1, so the thick rule stands between objects and not above the first.
    if (position > 1) base_ListWin_OutputSep(LISTWIN_thick_rule);
    base_ListWin_OutputInteger("Information on object #", position);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    base_ListWin_OutputSep(LISTWIN_no_gap);
    MODL_ui_info_dependency_graph(TAG_ask_pointer_of_tag(reference));
    base_ListWin_OutputSep(LISTWIN_thin_rule);
}

static std::string ask_name(tag_t object) {
    auto* framework = System::GetInterface<System::ILibQdui>(System::ILibQdui::library);
    // The framework's display name wins; the user name serves when there is no framework or its
    // name is empty.
    const std::string name = framework ? framework->GetDisplayName(object) : "";
    return name.empty() ? OM_ask_user_name(object) : name;
}
static std::string ask_icon(tag_t object) {
    const auto* shown = TAG_ask<OM::MethodicObject>(OCC_ask_original_entity(object));
    return shown ? shown->ask_icon_name() : "";
}
static std::string write_title(int position, int count) {
    using System::L10N::Localize;
    // The counter is itself a translated format and is filled in first: position 2 of 5 gives "2
    // of 5 : ", and the untranslated title becomes "Information on object 2 of 5 : ".
    const std::string counter = Localize(source, "LayerInfoCount", "%d of %d : ", "Info->Object").to_locale();
    return UString::format("%s %s", Localize(source, "InfoObjectTitle", "Information on object", "Info-Object"),
                           UString::format(counter, position, count))
        .to_locale();
}

static void list_feature(tag_t feature) {
    // list_entity also comes here with a null tag when an entity has no feature; lines are written
    // only if a record is found.
    if (auto* listed = PART_ask_shown<FEATURE_RECORD>(feature)) JAUTL_FEATURE_INFO_output_feature_info(listed);
}

// Of what a feature has made, the feature's own lines say it.
static std::string ask_status(tag_t entity, tag_t feature) {
    // An error outranks everything else, even for an entity that has a feature. After that, an
    // empty answer makes list_entity leave out the Status line, and the general state serves only
    // where the object has no description of its own.
    if (const int error = SO_ask_error(entity)) return DUC_name_state(DUC_out_of_date) + ": " + ERROR_decode(error);
    if (feature) return "";
    const auto* shown = PART_ask_shown<PART_member>(entity);
    const std::string own = shown ? INFO_describe_state(shown) : "";
    return own.empty() ? DUC_name_state(FREC_ask_seen_state(entity)) : own;
}

static void list_entity(tag_t entity) {
    tag_t feature = NULL_TAG;
    // The caller may give a feature or the entity it is paired with. Both tags are needed below,
    // so the missing one is looked up from the other.
    if (RM_ask_entity_type(entity) == RM_feature) {
        feature = entity;
        entity = MODL_map_object_to_dual_object(feature);
        // A feature without a paired entity has only its own lines to show.
        if (!entity) return list_feature(feature);
    } else {
        feature = MODL_map_object_to_dual_object(entity);
    }
    list_basic_info(entity);
    JAUTL_OBJECT_INFO_display_view_dependent_edits(entity);
    if (const std::string status = ask_status(entity, feature); !status.empty())
        base_ListWin_OutputString("Status", status);
    const bool has_only_its_last_place = SO_ask_error(entity);
    // An entity with an error, or one that is asleep, gets no type information; the lines on its
    // definition, children and dependencies still follow.
    if (!has_only_its_last_place && !RM_ask_sleep_state(entity)) JAUTL_OBJECT_INFO_list_type_info(entity);
    JAUTL_OBJECT_INFO_display_defining_entity(entity);
    JAUTL_OBJECT_INFO_display_children_of_entity(entity);
    base_ListWin_OutputSep(LISTWIN_no_gap);
    MODL_ui_info_dependency_graph_of_tag(entity);
    base_ListWin_OutputSep(LISTWIN_thin_rule);
    list_feature(feature);
}

// ---- Several ----
namespace {
class Listing {  // complete and seen, also when an object can't be listed
public:
    Listing() = default;
    ~Listing() {
        // An abort that ended the loop must not carry over into the next command, so the flag is
        // cleared before the last flush.
        ABORT_clear_abort();
        // An exception that left a destructor would end the program, so the flush runs contained.
        // m_device is destroyed only after this body, so it still exists during the flush.
        ERROR_contain([] { InfoWindow::Flush(1024); });
    }
    Listing(const Listing&) = delete;

private:
    const BASE_LISTWIN_device m_device;
};
}  // namespace

static void list_by_automation(const std::vector<tag_t>& objects) {
    ERROR_raise_if(OrvaneOpen::Information.DisplayObjectsDetails.journalled(objects));
}

// This test also does the listing: a drawing's view is handed to automation at once, and true then
// takes the drawing out of the array. That works because std::remove_if applies its test exactly
// once to an element.
static bool is_listed_as_view(tag_t object) {  // a drawing
    const tag_t drawing = ask_display_entity(object);
    if (RM_ask_entity_type(drawing) != RM_drawing) return false;
    list_by_automation({DWG_ask_drawing_view(drawing)});
    return true;
}
static tag_t ask_primary_view(tag_t object) {  // of a broken one; all others stay
    const tag_t master = RM_ask_entity_type(object) == RM_view ? DWG_ask_facts(object).master : NULL_TAG;
    return master ? master : object;
}

// Works in place on the caller's array, whose order and contents change. Of three objects with a
// drawing in the middle, two remain, titled "1 of 2" and "2 of 2". If only drawings came in, it
// returns before a Listing is made.
void bui_Object_ListInfo_odb(tag_t* objects, int count) {
    tag_t* const end = std::remove_if(objects, objects + count, is_listed_as_view);
    std::transform(objects, end, objects, ask_primary_view);
    if (objects == end) return;
    const Listing listing;
    for (tag_t* object = objects; object != end; ++object) {
        const int position = static_cast<int>(object - objects) + 1;
        const tag_t entity = ask_display_entity(*object);
        if (!entity) {
            // A reference without a display entity gets plain lines instead of a section, but
            // still uses up a number.
            list_reference(*object, position);
            continue;
        }
        // Leaving the loop here still runs the destructor of Listing, so what was written so far
        // is flushed.
        if (ABORT_ask_flag_status()) break;
        Gateway::InfoSection section(InfoWindow::GetDocument(), "InfoObject" + std::to_string(entity),
                                     write_title(position, static_cast<int>(end - objects)));
        // One object's failure is caught inside the loop; unless ERROR_rethrow_severe throws
        // again, the next object is still listed.
        try {
            section.SetIcon(ask_icon(entity));
            if (const std::string name = ask_name(entity); !name.empty()) listUIprintf(" %s", name);
            list_entity(entity);
        } catch (...) { ERROR_rethrow_severe(source); }
    }
}

// ---- Who lists what ----
int bui_Object_is_listable_body(tag_t body) { return PX_ask_seen_shape(body) ? 1 : 0; }

static tag_t ask_symbol_of_callout(tag_t object) {
    // An annotation whose facts name a drafting symbol is listed as that symbol; null means that
    // the object itself is to be used.
    const tag_t first = RM_ask_entity_type(object) == RM_annotation ? DWG_ask_facts(object).annotation : NULL_TAG;
    return RM_ask_entity_type(first) == RM_drafting_symbol ? first : NULL_TAG;
}

// The tags are copied into two local vectors, so the caller's array stays as it was although
// bui_Object_ListInfo_odb rearranges what it gets. Whether something belongs to a drafting view is
// asked of the object itself, not of the symbol that replaces it.
void bui_Object_ListInfo_for_objects(int count, tag_t* objects) {
    std::vector<tag_t> member_views, others;
    for (const tag_t object : std::span(objects, count)) {
        const bool is_body = RM_is_solid(object, RM_body);
        if (is_body && !bui_Object_is_listable_body(object)) continue;
        const tag_t symbol = ask_symbol_of_callout(object);
        (VIEW_is_drafting_member(object) ? member_views : others).push_back(symbol ? symbol : object);
    }
    if (!member_views.empty()) bui_Object_ListInfo_odb(member_views.data(), static_cast<int>(member_views.size()));
    if (!others.empty()) list_by_automation(others);
    InfoWindow::Flush(1024);
}
void bui_Object_ListInfo_for_objects(SEL_list_s* list) {
    std::vector<tag_t> objects = SEL_ask_tags_in_list(list);
    bui_Object_ListInfo_for_objects(static_cast<int>(objects.size()), objects.data());
}

// ---- The command ----
static SEL_filter_s make_filter() {
    using namespace SEL::DialogFilterManager;
    constexpr int dialog = 10241;
    SEL_filter_s filter;
    // Other applications either supply the whole filter or only add to one that accepts
    // everything.
    if (IsFilterReplaceAllowed(dialog)) {
        ReplaceSelFilterListFromOtherApps(dialog, &filter);
    } else {
        filter.enable([](const SEL_selected_object_s&) { return true; });  // there is something to say of everything
        AppendSelFilterListFromOtherApps(dialog, &filter);
    }
    return filter;
}

void bui_Object_ListInfo_select() {
    const HELP_context help("gwy_infoObject");
    QDUI_selection_s selection{.options = static_cast<int>(0xC1900000), .scope = SEL_SCOPE_ANY_PART};
    selection.filter = make_filter();
    // Any answer but OK clears the window and lists nothing.
    if (SEL_select_class_or_inherit(nat110("Select Objects to Display Information"), &selection) != SEL_class_ok)
        return InfoWindow::Clear();
    // The overload copies the tags into a vector before listing, so the selection list can be
    // freed right afterwards.
    bui_Object_ListInfo_for_objects(&selection.selected);
    SEL_free_list(&selection.selected);
    InfoWindow::Flush(9216);
}
