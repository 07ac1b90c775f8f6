#include "src/analysis/template_entry.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "groupwork/group.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "navpanel/partnav_relations.h"
#include "qdutilsint/analysis/templates.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "qdutilsint/services/edited_list.h"
#include "shapeops/free_form.h"
#include "src/analysis/template_file.h"
#include "src/analysis/template_kinds.h"
#include "undoledger/undo_marks.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/interlocks.h"

using namespace pvtbl_qdxml;
using Tags = std::vector<tag_t>;
constexpr char source[] = "ao_tmplt";

// ---- New entries ----
bool AO_TMPLT_new_entry(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char*) {
    XERCES_DOM_node* references = create_element(palette, "References");
    set_attribute(references, "order", "id1");
    XERCES_DOM_node* reference = create_element(palette, "GeometricReference");
    set_attribute(reference, "id", "id1");
    set_attribute(reference, "selection", "Face Spline Circle Line LinearEdge CircularEdge");
    set_attribute(reference, "description", "Select Spline for orientation");
    append_child(references, reference);
    XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    if (!data) {
        append_child(entry, references);
        return true;
    }
    insert_before(data, references);
    append_child(data, create_element(palette, "AnalysisTemplateData"));
    return true;
}

// ---- Whether it can be applied ----
static bool (*target_filter)(tag_t object) = nullptr;
void RegisterTargetEntityFilterCallBack(bool (*accepts)(tag_t object)) { target_filter = accepts; }

static bool AO_TMPLT_can_create() {
    if (!smUI_is_in(AO_TMPLT_special) && !smUI_is_in(AO_TMPLT_other_special)) return true;
    MT_notice(MT_information_notice, nat110("Analysis Template"),
              {nat110("Unable to create Analysis Object"), nat110("because other special function is running now.")});
    return false;
}

static bool accepts(tag_t target) {
    if (AO_TMPLT_is_in_work_part(target) && (!target_filter || target_filter(target))) return true;
    MT_notice(MT_information_notice, nat110("Analysis Objects Template"),
              {nat110("Analysis template can not be applied to the target object")});
    return false;
}

// Curves and faces; of sheet bodies their faces.
static Tags AO_TMPLT_collect_selection() {
    Tags targets;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        if (!AO_TMPLT_is_in_work_part(object)) continue;
        const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
        if (AO_TMPLT_is_curve(object) || (type == RM_solid && subtype == RM_face))
            targets.push_back(object);
        else if (ES_solid_is_a_sheet_body(object))
            std::ranges::copy(ES_solid_ask_faces(PART_ask_shown<QDS::RM_entity>(object)->tag()),
                              back_inserter(targets));
    }
    return targets;
}

// ---- Applying ----
// Its dialog finds the analysis among those that are being edited.
static void edit(tag_t analysis, void (*dialog)()) {
    struct Edited {
        const tag_t object;
        explicit Edited(tag_t object) : object(object) { EDITED_LIST_add_to_list(EDITED_LIST_edit, object); }
        ~Edited() { EDITED_LIST_remove_from_list(EDITED_LIST_edit, object); }
        Edited(const Edited&) = delete;
    } const edited(analysis);
    dialog();
}

static void tell_of_plane(const QDS::AO& made) {
    constexpr const char* text = "The plane of %s lies on no face here. Edit it to choose one.";
    mtStatusAreaImmediate(QDS::UString::format(nat110(text), made.GetUserObjectName()).to_locale());
}

// Answers what was made; an error stops at the first analysis that raises one.
static int AO_TMPLT_create_on_targets(const XERCES_DOM_node* data, const Tags& given, Tags* created) {
    Tags targets;
    for (const tag_t target : given) targets.push_back(PART_ask_shown<QDS::RM_entity>(target)->tag());
    const AO_XML_template_s opened = AO_XML_ask_template(data);
    const std::vector<XERCES_DOM_node*> entries = AO_XML_ask_checked_entries(opened);
    return ERROR_catch(source, [&] {
        AO_TMPLT_kind_s::Dialog dialog = nullptr;
        for (const XERCES_DOM_node* entry : entries) {
            const AO_TMPLT_kind_s* kind = AO_TMPLT_find_kind(entry);
            if (!kind) continue;
            const auto find = [=](const char* key) { return AO_XML_ask_attribute(entry, key); };
            if (const QDS::AO* made = kind->make(targets, find)) {
                created->push_back(made->tag());
                if (AO_TMPLT_lacks_ground(find)) tell_of_plane(*made);
            }
            if (entries.size() == 1) dialog = kind->ask_dialog(find);
        }
        PN_refresh_for_objects(*created);
        if (const int error = UPDATE_do_update()) return error;
        if (dialog && !created->empty()) edit(created->back(), dialog);
        std::erase_if(*created, [](tag_t made) { return !TAG_ask<QDS::AO>(made); });  // which may have gone there
        return 0;
    });
}

static auto count_curvature_entries(const XERCES_DOM_node* data) {
    const AO_XML_template_s opened = AO_XML_ask_template(data);
    return std::ranges::count_if(AO_XML_ask_checked_entries(opened), [](const XERCES_DOM_node* entry) {
        const AO_TMPLT_kind_s* kind = AO_TMPLT_find_kind(entry);
        return kind && kind->kind == AO_curve_curvature;
    });
}
// A curve has one such analysis, which takes the template's settings.
static bool has_given_settings(const XERCES_DOM_node* data, const Tags& targets) {
    return count_curvature_entries(data) && std::ranges::any_of(targets, [](tag_t target) {
               return IsCurveHasOldCaao(PART_ask_shown<QDS::RM_entity>(target)->tag(), false) != NULL_TAG;
           });
}

constexpr int invalid_template = 690000;
static int AO_XML_check_curvature_entries(const XERCES_DOM_node* data) {
    if (count_curvature_entries(data) < 2) return 0;
    MT_notice(MT_information_notice, nat110("Invalid template"),
              {nat110("A template can not have more than one active Curve Curvature Analysis entries.")});
    return invalid_template;
}
static int AO_TMPLT_create_on_target(const XERCES_DOM_node* data, tag_t target, Tags* created) {
    const int error = AO_XML_check_curvature_entries(data);
    return error ? error : AO_TMPLT_create_on_targets(data, {target}, created);
}

static void AO_TMPLT_group_objects(const std::string& name, const Tags& created) {
    if (created.empty()) return;
    const tag_t part = CONTEXT_ask_work_part();
    tag_t group = GROUP_find_by_name(part, name);
    if (!group) group = GROUP_create(part, name, {});
    for (const tag_t object : created) GROUP_add_member_without_refresh(group, object);
    PN_refresh_for_objects({group});
}

// Takes back what an error has left behind.
static bool apply_in_one_step(const XERCES_DOM_node* data, tag_t target) {
    UNDO_change change("Analysis Objects Template Create");
    UNDO_change cleanup("Analysis Objects Template Cleanup", UNDO_hidden);
    if (change.mark() == UNDO_no_mark || cleanup.mark() == UNDO_no_mark) return false;
    if (target && !accepts(target)) return false;
    const Tags targets = target ? Tags{target} : AO_TMPLT_collect_selection();
    if (targets.empty()) {
        mtStatusAreaImmediate("Pick the faces or curves that the template is for.");
        return false;
    }

    Tags created;
    const int error = target ? AO_TMPLT_create_on_target(data, target, &created)
                             : AO_TMPLT_create_on_targets(data, targets, &created);
    if (error) {
        if (error != invalid_template && error != UPDATE_failed)  // those have told
            MT_notice(MT_error_notice, nat110("Analysis Template"), {ERROR_decode(error)});
        return true;
    }
    if (target)
        PSCM_tag_deselected(target);
    else
        PSCM_remove_all_objects(-1);
    const std::string name = ask_attribute(PAL_ask_entry_presentation(ask_parent(data)), "name");
    AO_TMPLT_group_objects(name.empty() ? AO_TMPLT_class : name, created);
    UNDO_QD_delete_to_mark(cleanup.mark());  // the dialog's own steps go with this one
    change.keep();
    if (!UNDO_QD_has_changes(change.mark()))
        mtStatusAreaImmediate(nat110(has_given_settings(data, targets)
                                         ? "The analyses have the template's settings already."
                                         : "The template has no analysis for these objects."));
    return true;
}

bool AO_TMPLT_apply_template(XERCES_DOM_node* data, tag_t target, double*, tag_t) {
    if (!AO_TMPLT_can_create() || !AO_XML_check_file(AO_XML_ask_template(data)) || !apply_in_one_step(data, target))
        return false;
    if (auto* preview = GetFreeFormBuilder()) preview->Update();
    return true;
}

// ---- The class ----
void AO_PAL_register_palette() {
    PAL_entry_class_data_s data;
    PAL_init_entry_class_data(&data, AO_TMPLT_class, AO_TMPLT_apply_template);
    data.display_name = "Analysis Template";
    data.texts[1] = "analysis_template_objects";
    data.category = "PAL_TEMPLATE_CATEGORY";
    data.flags &= ~PAL_class_recorded;
    data.flags |= PAL_class_offered | PAL_class_edits;
    data.new_entry = AO_TMPLT_new_entry;
    data.edit = AO_TMPLT_edit_template;
    PAL_register_entry_class(&data);
}
