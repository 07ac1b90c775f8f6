// The parts that are translated: saving them first, loading them for a moment, their views.
#include <algorithm>
#include <functional>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "sheetwork/dwg.h"
#include "src/translators/translators.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/question.h"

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
std::vector<tag_t> Trans::ask_parts_read(tag_t part) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(part);
    for (const tag_t followed : PART_ask_followed_parts(part))
        if (!std::ranges::count(parts, followed)) parts.push_back(followed);
    return parts;
}

static std::vector<tag_t> ask_parts_to_save(tag_t part) {
    std::vector<tag_t> parts = ask_parts_read(part);
    std::erase_if(parts, [](tag_t other) { return !PART_ask_modified(other) && !PART_is_new(other); });
    return parts;
}

static int ask_whether_to_save(const std::vector<tag_t>& parts, bool may_continue) {
    Lines lines{parts.size() == 1 ? "The following part has been modified:"
                                  : "The following parts have been modified:"};
    for (const tag_t part : parts) lines.push_back("    " + PART_name_for_display(part));
    lines.emplace_back();
    if (may_continue) lines.insert(lines.end(), {"Do you want to save it first?", ""});
    lines.emplace_back("Choose Yes to save the part and translate it.");
    if (may_continue)
        lines.insert(lines.end(), {"Choose Continue to translate the part without saving it first.",
                                   "What has changed since the last save is then left out."});
    lines.emplace_back("Choose No to cancel the translation of this part.");
    MT_BUTTONS_t buttons = MT_yes_or_no();
    if (may_continue) buttons.insert(buttons.begin() + 1, {"&Continue", MT_BACK});
    return mtWarningDialog("Modified Part", lines, buttons);
}

static int save(const std::vector<tag_t>& parts) {
    const auto failed = PART_save_modified(parts).failed;
    for (const auto& [which, error] : failed)
        show_error("Modified Part", {PART_name_for_display(which), ERROR_decode(error)});
    return failed.empty() ? MT_OK : MT_CANCEL;
}

// Another session may have saved what this one shows otherwise.
static bool accepts_files_as_they_are(tag_t part) {
    std::vector<tag_t> parts = ask_parts_read(part);
    std::erase_if(parts, std::not_fn(PART_is_overtaken));
    if (parts.empty()) return true;
    Lines lines{"On disk, these have changed since you opened them:"};
    for (const tag_t other : parts) lines.push_back("    " + PART_name_for_display(other));
    lines.insert(lines.end(), {"", "Do you want to translate them as they are there?"});
    return mtWarningDialog("Modified Part", lines, MT_yes_or_no()) == MT_OK;
}

int TransPartAskModified(tag_t part) {
    const std::vector<tag_t> parts = ask_parts_to_save(part);
    int answer = MT_BACK;
    if (!parts.empty()) answer = ask_whether_to_save(parts, std::ranges::none_of(parts, PART_is_new));  // without files
    if (answer == MT_OK) answer = save(parts);
    return answer == MT_CANCEL || accepts_files_as_they_are(part) ? answer : MT_CANCEL;
}

int TransPartSaveOrCancel(tag_t part) {
    const std::vector<tag_t> parts = ask_parts_to_save(part);
    if (parts.empty()) return accepts_files_as_they_are(part) ? MT_BACK : MT_CANCEL;
    if (ask_whether_to_save(parts, false) != MT_OK) return MT_CANCEL;
    if (HasTranslatableObjects(part)) return save(parts);
    show_error("Operation was cancelled.", {"No Objects in Part"});
    return MT_CANCEL;
}

// ---- Parts for a moment ----
void TransTempLoadPart(const char* file, tag_t root, tag_t* part, bool* loaded) {
    const tag_t open = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    if (*loaded && open != *part) {
        if (CONTEXT_ask_root_part() != root) CONTEXT_set_root_part_quiet(root);
        PART_close_with_components(*part);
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
    if (std::exchange(loaded, false)) PART_close_with_components(part);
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
    STR_copy_nchars(name, proposed, TRANS_name_size);
    *found = !proposed.empty();
    *count = names.size();
    SM_free(*views);
    *views = static_cast<TRANS_view_s*>(SM_alloc_persistent((*count + 1) * sizeof(TRANS_view_s)));
    std::fill_n(*views, *count + 1, TRANS_view_s{});
    for (int i = 0; i < *count; ++i) {
        (*views)[i].kind = 1;
        STR_copy_nchars((*views)[i].name, names[i], TRANS_name_size);
    }
    if (CONTEXT_ask_root_part() != root) CONTEXT_set_root_part_quiet(root);
}
