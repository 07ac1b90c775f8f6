// The parts that are translated: saving them first, loading them for a moment, their views.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "sheetwork/dwg.h"
#include "src/translators/translators.h"
#include "viewkit/view.h"
#include "widgetry/question.h"

using namespace QDS;
using namespace QDS::Trans;

bool HasTranslatableObjects(tag_t part) {
    constexpr int other_curve = 7;
    bool point_counts = PART_file_exists_already(PART_ask_filename_of_part(CONTEXT_ask_work_part()));
    for (const DisplayableObject* object : RM_ask_displayable_objects(part)) {
        if (!object->IsVisible()) continue;
        const int type = object->GetType();
        if (RM_is_curve_type(type) || type == other_curve) return true;
        if (type == RM_solid && object->GetSubtype() == RM_body) return true;
        if (type == RM_point && std::exchange(point_counts, true)) return true;
    }
    return false;
}

// ---- Modified parts ----
static bool differs_from_file(tag_t part) { return PART_ask_modified(part) || PART_is_new(part); }

// With the components that have no file yet: the translator would not find them.
static int save(tag_t part) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(part);
    std::erase_if(parts, [&](tag_t other) { return other != part && !PART_is_new(other); });
    const auto failed = PART_save_modified(parts).failed;
    for (const auto& [which, error] : failed)
        show_error("Modified Part", {PART_name_for_display(which), ERROR_decode(error)});
    return failed.empty() ? MT_OK : MT_CANCEL;
}

int TransPartAskModified(tag_t part) {
    if (!differs_from_file(part)) return MT_BACK;
    const int answer =
        mtWarningDialog("Modified Part",
                        {"The following part has been modified:", "    " + PART_name_for_display(part), "",
                         "Do you want to save it first?", "", "Choose Yes to save the part and translate it.",
                         "Choose Continue to translate the part without saving it first.",
                         "Choose No to cancel the translation of this part."},
                        {{"&Yes", MT_OK}, {"&Continue", MT_BACK}, {"&No", MT_CANCEL}});
    return answer == MT_OK ? save(part) : answer;
}

int TransPartSaveOrCancel(tag_t part) {
    if (!differs_from_file(part)) return MT_BACK;
    if (mtWarningDialog(
            "Modified Part",
            {"The following part has been modified:", "    " + PART_name_for_display(part), "",
             "Choose Yes to save the part and translate it.", "Choose No to cancel the translation of this part."},
            {{"&Yes", MT_OK}, {"&No", MT_CANCEL}}) != MT_OK)
        return MT_CANCEL;
    if (HasTranslatableObjects(part)) return save(part);
    show_error("Operation was cancelled.", {"No Objects in Part"});
    return MT_CANCEL;
}

// ---- Parts for a moment ----
void TransTempLoadPart(const char* file, tag_t root, tag_t* part, bool* loaded) {
    const tag_t open = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    if (*loaded && open != *part) {
        if (CONTEXT_ask_root_part() != root) CONTEXT_set_root_part_quiet(root);
        PART_close(*part);
        *loaded = false;
    }
    *part = open;
    if (open) return;
    *loaded = !PART_load(file, part, nullptr);
    if (*loaded) return;
    show_error("Read Part File", {"Could not read information from part."});
    *part = root;
}

tag_t TemporaryPart::load(const std::string& file) {
    TransTempLoadPart(file.c_str(), CONTEXT_ask_root_part(), &part, &loaded);
    return PART_ask_part_of_filename(PART_resolve_file_spec(file));
}
void TemporaryPart::unload() {
    if (std::exchange(loaded, false)) PART_close(part);
    part = NULL_TAG;
}

// ---- Views ----
std::string Trans::ask_views(tag_t part, Lines* names) {
    names->clear();
    if (!part) return "";
    std::vector<tag_t> views = VIEW_ask_modeling_views_in_part(part);
    const auto work = std::ranges::find_if_not(views, VIEW_is_canned);
    const std::size_t proposed = work == views.end() ? 0 : work - views.begin();
    for (const tag_t drawing : DWG_ask_drawings(part))
        std::ranges::copy(DWG_ask_views_of_drawing(drawing), back_inserter(views));
    for (const tag_t view : views) names->push_back(TAG_ask<VIEW_view>(view)->GetUserObjectName());
    return names->empty() ? "" : (*names)[proposed];
}

void TransPartGetViews(tag_t part, tag_t root, char* name, TRANS_view_s** views, int* count, bool* found) {
    Lines names;
    const std::string proposed = ask_views(part, &names);
    name[proposed.copy(name, TRANS_name_size - 1)] = '\0';
    *found = !proposed.empty();
    *count = names.size();
    SM_free(*views);
    *views = static_cast<TRANS_view_s*>(SM_alloc_persistent((*count + 1) * sizeof(TRANS_view_s)));
    std::fill_n(*views, *count + 1, TRANS_view_s{});
    for (int i = 0; i < *count; ++i) {
        (*views)[i].kind = 1;
        names[i].copy((*views)[i].name, TRANS_name_size - 1);
    }
    if (CONTEXT_ask_root_part() != root) CONTEXT_set_root_part_quiet(root);
}
