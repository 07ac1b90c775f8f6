// What is exported: selecting it, and what has to go with it.
#include <algorithm>

#include "clipkit/clipboard.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "exporting.h"
#include "featureops/history.h"
#include "groupwork/copy.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_errors.h"
#include "modelstore/udobj.h"
#include "occtree/original.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/selection/sel_class.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Set = UI_PART_export_set;

constexpr char source[] = "ui_part_export";

tag_t UI_PART_export__ask_part(tag_t object) { return PART_ask_part_of_object(OCC_ask_original(object)); }

// ---- Selecting ----
constexpr int sketcher = 68, applications_without_export[] = {sketcher, 89, 14};

static bool passes_export_test(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    return SEL_filter_unit(object, selection) &&
           !std::ranges::count(applications_without_export, AP_ask_application()) &&
           !RM_ask_facts(object->tag).bound_annotation;
}

static int filter_pick(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    const int gesture = selection->gesture.code;
    const bool is_tested = gesture == SEL_SELECTED || gesture == SEL_SELECTED_SEVERAL ||
                           (gesture == SEL_SELECTED_ELSEWHERE && AP_ask_application() == sketcher);
    return !is_tested || passes_export_test(object, selection);
}

void UI_PART_export__initialise(bool copy, bool any_part, QDUI_selection_s* selection, UI_PART_export_sets_s* sets) {
    if (sets) {
        const std::pair<const Set&, const char*> named[] = {{sets->highlighted, "highlighted set"},
                                                            {sets->selection, "selection set"},
                                                            {sets->drawings, "drawing set"},
                                                            {sets->transfer, "transfer set"},
                                                            {sets->faces, "face set"},
                                                            {sets->non_exportable, "non-exportable set"}};
        for (const auto& [set, name] : named) ERROR_check(set.empty(), source, name);
        *sets = {};
    }
    if (!selection) return;
    selection->filter_procedure = filter_pick;
    selection->tells_of_left_out = true;
    selection->filter.enable([=](const SEL_selected_object_s& object) {
        const bool is_face = object.type == RM_solid && object.subtype == RM_face;
        return ASSY_is_transferable(object.tag) && object.type != RM_component && object.type != RM_annotation &&
               (copy || !is_face) && (any_part || UI_PART_export__ask_part(object.tag) == CONTEXT_ask_work_part());
    });
}

void UI_PART_export__clean_up_structures(UI_PART_export_sets_s* sets) { *sets = {}; }

void UI_PART_export__add_selection_to_set(const SEL_list_s* list, Set* set, Set* faces) {
    for (const SEL_selected_object_s& object : *list)
        (faces && object.type == RM_solid && object.subtype == RM_face ? faces : set)->insert(object.tag);
}

int UI_PART_export__select_objects_by_class_selection(SEL_filter_s* filter, QDUI_selection_s* selection,
                                                      bool any_part) {
    constexpr int from_class_response = -5;
    const SEL_pushed_scope scope(any_part ? SEL_SCOPE_ANY_PART : SEL_SCOPE_WORK_PART);
    const char* cue = any_part ? "Select objects to export" : "Select objects from the work part to export";
    const int answer = SEL_select_class(nat110(cue), selection);
    if (answer == SEL_class_ok && filter) *filter = selection->filter;
    return answer + from_class_response;
}

// A sketch is lit anew, since its curves may have been switched by themselves.
void UI_PART_export__highlight_set(const Set* now, const Set* before, Set* record) {
    const auto only_in = [](const Set* set, const Set* other) {
        Set own = set ? *set : Set();
        std::erase_if(own, [&](tag_t object) {
            return other && other->contains(object) && RM_ask_entity_type(object) != RM_sketch;
        });
        return own;
    };
    std::ranges::for_each(only_in(before, now), DSS_HILT_unhighlight_object);
    const Set lit = only_in(now, before);
    std::ranges::for_each(lit, DSS_HILT_highlight_object);
    if (record) *record = lit;
}

// ---- Darts ----
bool UI_PART_export__has_dart(const Set& set) {
    const auto is_dart = [](const MODL_feature* feature) { return RM_ask_facts(feature->tag()).rule_name == "DART"; };
    return std::ranges::any_of(set, [&](tag_t object) {
        const auto* body = PART_ask_shown<RM_entity>(object);
        return body && ES_solid_ask_body(body->tag()) == body->tag() &&
               std::ranges::any_of(MODL_ask_features_of_body(body), is_dart);
    });
}

void UI_PART_export_CheckForDart(const Set* set) {
    if (UI_PART_export__has_dart(*set))
        ERROR_raise(UI_PART_cannot_export_dart, source, __LINE__, nat110("Cannot export dart feature."));
}

// ---- The transfer ----
void UI_PART_export__build_transfer_set(UI_PART_export_sets_s* sets) {
    sets->transfer = sets->selection;
    for (const tag_t drawing : sets->drawings) {
        sets->transfer.insert(drawing);
        for (const QDS::UDOBJ* user : QDS::UDOBJ::AskReferencing(TAG_ask_pointer_of_tag(drawing)))
            sets->transfer.insert(user->tag());
    }
    for (const tag_t note : sets->selection)
        if (const tag_t list = RM_ask_facts(note).parts_list) sets->transfer.insert(list);
}

int UI_PART_export__complete_xfer_data(tag_t part, const char* file_name, UI_PART_export_sets_s* sets,
                                       bool retain_parameters) {
    constexpr int already_told = 1440005;
    UI_PART_export__build_transfer_set(sets);
    CLIP_export_s what{.part = part,
                       .objects = {sets->transfer.begin(), sets->transfer.end()},
                       .to_clipboard = false,
                       .parameters = retain_parameters,
                       .file = file_name};
    what.objects.insert(what.objects.end(), sets->faces.begin(), sets->faces.end());
    const int error = CLIP_export(what);
    mtClearStatusArea();
    if (error && error != already_told && error != PART_bad_managed_name)
        MT_notice(MT_error_notice, nat110("Export Part"), {ERROR_decode(error)});
    return error;
}
