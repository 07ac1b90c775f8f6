// The questions that come before a new colour.
#include <algorithm>
#include <set>

#include "modelaid/look_facts.h"
#include "modelstore/solid.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "scriptrec/display.h"
#include "scriptrec/part.h"
#include "sheetwork/dwg.h"
#include "src/object_display/object_modify.h"
#include "widgetry/dialogs/question.h"

using namespace QDS;
using namespace QDS::ObjectModify;

// With no active sketch the tag is null and the answer is false, so objects outside a sketch can't
// match on null.
static bool is_in_active_sketch(const SEL_selected_object_s& entry) {
    const tag_t sketch = LOOK_session_facts().active_sketch;
    return sketch && SKET_ask_curve_facts(entry.tag).sketch == sketch && !LOOK_ask_facts(entry.tag).layout_component;
}

// The result says only whether the question was put, which makes ApplyColor commit at once. The
// answer goes to ends_monochrome, reset first so that an earlier yes can't linger.
bool BUI__showMonochromeWarning(Data* data) {
    const Trace traced(__func__);
    if (!data) return false;
    data->ends_monochrome = false;
    if (!DWG_ask_current_drawing() || !DISPLAY_ask_drawing_monochrome_display(CONTEXT_ask_root_part())) return false;
    // An empty list passes all_of as well, so nothing is asked without objects.
    if (std::ranges::all_of(*data->sel_list, is_in_active_sketch)) return false;
    data->ends_monochrome =
        MT_user_controlled_question(
            title, nat110(title),
            {nat110("The drawing part setting is set to 'Monochrome Display'."), "",
             nat110("Do you want to turn this setting off so that the object colors will be displayed?")}) == MT_OK;
    return true;
}

static bool face_color_set_by_feature(tag_t object, int color, int apply_to_all_faces) {
    // A face without a feature colour falls back on the new colour and so never differs from it.
    // With new colour 36, a feature colour of 103 gives true, while 36 or none gives false.
    const auto would_lose_it = [color](tag_t face) {
        return LOOK_ask_facts(face).feature_color.value_or(color) != color;
    };
    if (RM_ask_entity_type(object) != RM_solid) return false;
    if (RM_ask_entity_subtype(object) == RM_face) return would_lose_it(object);
    // A solid that isn't itself a face counts only if the change goes on to its faces; one such
    // face is enough.
    return apply_to_all_faces == 1 && std::ranges::any_of(ES_solid_ask_faces(object), would_lose_it);
}

static bool load_fully(tag_t part) {
    if (!PART_is_partially_loaded(part)) return true;
    KQ_PART_load_status_s status;
    // A zero result isn't enough, since the status can still report a failure. It is read before
    // it is disposed, and disposed on both outcomes.
    const bool loaded = !OrvaneOpen::BasePart.LoadFully.journalled(part, &status) && !status.failed;
    JA_PART_LOAD_STATUS_dispose(&status);
    return loaded;
}

static MT_rows collect_owning_parts_with_feature_colored_faces(const std::vector<tag_t>& objects, const Data& data) {
    std::set<tag_t> parts;
    MT_rows files;
    for (const tag_t object : objects) {
        const tag_t prototype = OCC_ask_original_entity(object), part = PART_ask_part_of_object(prototype);
        // A part enters the set only after a hit, so its further objects are still looked at until
        // one of them would lose its colour.
        if (prototype == object || RM_ask_entity_type(object) != RM_solid || parts.contains(part)) continue;
        if (!load_fully(part) || !face_color_set_by_feature(prototype, data.new_obj.color, data.int_apply_to_all_faces))
            continue;
        parts.insert(part);
        files.push_back(PART_ask_filename_of_part(part));
    }
    return files;
}

static bool ask_yes_or_no(const MT_rows& lines) {
    return mtWarningDialog(nat110("Object Display"), lines, MT_yes_or_no()) == MT_OK;
}

// True tells the caller to drop the new colour, which must already stand in data->new_obj.color.
// The two questions run in opposite senses: yes to "deselect" gives true, yes to "keep" gives
// false, hence the negation at the end.
bool BUI__showWarningIfFacesColoredByFeature(Data* data) {
    const Trace traced(__func__);
    const std::vector<tag_t> objects = break_out_ao_objects_to_modify(data->sel_list).ordinary;
    const auto would_lose_it = [data](tag_t object) {  // no update touches an assembly's override
        return OCC_ask_original_entity(object) == object &&
               face_color_set_by_feature(object, data->new_obj.color, data->int_apply_to_all_faces);
    };
    if (std::ranges::any_of(objects, would_lose_it))
        return ask_yes_or_no({nat110(
            "You have selected faces that are automatically \nassigned the color of the features that created \nthem. "
            "When the model updates, your color \nchanges will be lost.\nDo you want to deselect the faces "
            "whose colors \nare automatically assigned? ")});
    if (data->int_apply_to_owning_parts != 1) return false;
    MT_rows lines = collect_owning_parts_with_feature_colored_faces(objects, *data);
    if (lines.empty()) return false;
    lines.insert(
        lines.begin(),
        {nat110("You have explicitly changed the color of faces that \nwere automatically assigned the color of the "
                "\nfeatures that created them. When the model \nupdates, your color changes will be lost.\nDo you "
                "want to keep your color changes? "),
         "\n"});
    return !ask_yes_or_no(lines);
}
