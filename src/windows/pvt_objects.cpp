/*
 * Shows, erases, hides and brings back objects in model views, and lets an application take part
 * through its registered callbacks. Hiding collects the objects in the record's hidden_set and the
 * views other than its view_added in hidden_in. Unhiding goes through both sets to undo the
 * erasures and then empties them, so a hide must come before it. Showing and erasing work on one
 * view and keep no state of their own; the caller passes in the sets that receive what was
 * touched.
 */
#include "qdutilsint/windows/pvt_objects.h"

#include <span>

#include "corebase/error.h"
#include "modelstore/condemned.h"
#include "modelstore/object_facts.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "src/windows/internal.h"
#include "viewkit/vde.h"

using QDS::OM::AutoSet;

static constexpr const char* source = "pvt";
static PVT_application_callback_functions_s application{};

void PVT_init_application_callback_functions_struct(PVT_application_callback_functions_s* functions) {
    *functions = {};
}

void PVT_register_application_callback_functions(PVT_application_callback_functions_s* functions) {
    // A null entry leaves the earlier callback in place, so one callback can be replaced without
    // repeating the others, but none can be taken away by passing null.
    if (functions->unhide) application.unhide = functions->unhide;
    if (functions->hide) application.hide = functions->hide;
    if (functions->show) application.show = functions->show;
    if (functions->erase) application.erase = functions->erase;
}

static std::vector<tag_t> join(int count, const tag_t* objects, const PVT_tag_set& more) {
    // The caller's objects come first and in their order; one that the application names again
    // appears twice.
    std::vector<tag_t> all(objects, objects + count);
    all.insert(all.end(), more.begin(), more.end());
    return all;
}

// ---- In one view ----
void PVT_show_objects_in_view(tag_t view, int count, const tag_t* objects, AutoSet* unblanked) {
    ES_VDE_remove_all_showvw(view);
    std::vector<tag_t> blanked;
    for (const tag_t object : std::span(objects, count)) {
        // The blanked state has to be read here, before the unblanking at the end. Only
        // occurrences are collected; another kind of object is unblanked only if the application
        // asks for it.
        if (OCC_is_occurrence(object) && ES_is_blanked(object)) blanked.push_back(object);
        ES_VDE_show_in_view(object, view);
    }
    PVT_tag_set to_show, to_unblank;
    if (application.show) application.show(view, count, objects, &to_show, &to_unblank);
    blanked.insert(blanked.end(), to_unblank.begin(), to_unblank.end());
    for (const tag_t object : to_show) ES_VDE_show_in_view(object, view);
    // The caller learns of the occurrences found blanked as well as those the application added,
    // and may pass null if it has no use for them.
    if (unblanked)
        for (const tag_t object : blanked) unblanked->add(object);
    DSS_ATTR_unblank_objects(blanked);
}

void PVT_erase_objects_in_view(tag_t view, int count, const tag_t* objects, AutoSet* recorded, bool regenerate,
                               AutoSet* failed) {
    PVT_tag_set more;
    if (application.erase) application.erase(view, count, objects, &more, regenerate);
    for (const tag_t object : join(count, objects, more)) {
        // Noted before the attempt, so an object that then cannot be erased is in this set as well
        // as in the failed one.
        if (recorded) recorded->add(object);
        try {
            ES_VDE_erase_in_view(object, view);
        } catch (const QDS::Error::Exception& error) {
            // The loop goes on to the next object only for this one code and only if the caller
            // gave a set for failures; otherwise the error is passed on.
            if (error.GetCode() != ES_VDE_cannot_erase || !failed) ERROR_rethrow_severe(source);
            failed->add(object);
        }
    }
}

// ---- In all the others ----
// Adds those that are on display now to the ones that were.
static std::vector<tag_t> note_other_views(PVT_view_info_s* info) {
    // The record's own view is left out, so what is hidden elsewhere is not erased there.
    for (const tag_t view : DSS_VIEW_ask_list_of_views())
        if (view != info->view_added) info->hidden_in.add(view);
    return info->hidden_in.all();
}

void PVT__hide_at_creation(PVT_view_info_s* info, int count, const tag_t* objects) {
    if (count <= 0) return;
    info->hidden_set = std::make_unique<AutoSet>();
    info->objects_hidden = true;
    // Only the first view gets the set, because the exchange leaves null behind: with views A, B
    // and C, A records the objects and B and C merely erase them.
    AutoSet* recorded = info->hidden_set.get();
    for (const tag_t view : note_other_views(info))
        PVT_erase_objects_in_view(view, count, objects, std::exchange(recorded, nullptr), false, nullptr);
}

// The work part's lines that are the axes of faces of these components, as the displayed part has them.
static std::vector<tag_t> ask_centre_lines(const std::vector<tag_t>& objects) {
    PVT_tag_set components;
    std::ranges::copy_if(objects, inserter(components, components.end()), OCC_is_part_occurrence);
    const tag_t part = CONTEXT_ask_work_part(), work_occ = CONTEXT_ask_work_occ();
    if (!part || components.empty()) return {};
    // Outside a context the root stays null, and components and lines are used as they are. In a
    // context both are mapped through the work occurrence, since the objects to compare with
    // belong to the displayed part.
    const tag_t root = CONTEXT_ask_in_context() ? OCC_ask_root_of_occ_part(part) : NULL_TAG;

    std::vector<tag_t> lines;
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part)) {
        const tag_t line = entity->tag();
        if (entity->GetType() != RM_line || !LINE_is_axis_line(line) || RM_ask_condemned_state(line)) continue;
        const tag_t component = OCC_ask_part_occurrence(LINE_ask_face_axis(line));
        if (component && components.contains(root ? OCC_remap_occurrence(root, work_occ, component) : component))
            lines.push_back(root ? OCC_find_occurrence(work_occ, line) : line);
    }
    return lines;
}

// Adds to what is hidden already, so several calls can be undone by one PVT_unhide_objects. A
// missing set is reported and then created, and the hiding goes on.
void PVT_hide_objects(PVT_view_info_s* info, int count, const tag_t* objects) try {
    if (!ERROR_check(info->hidden_set != nullptr, source, "info->hidden_set != NULL"))
        info->hidden_set = std::make_unique<AutoSet>();
    PVT_tag_set more;
    if (application.hide) application.hide(info, count, objects, &more);
    std::vector<tag_t> hidden = join(count, objects, more);
    // Asked with the joined list, so components that the application added bring their centre
    // lines too.
    std::ranges::copy(ask_centre_lines(hidden), back_inserter(hidden));

    for (const tag_t object : hidden) info->hidden_set->add(object);
    info->objects_hidden = true;
    for (const tag_t view : note_other_views(info))
        for (const tag_t object : hidden) ES_VDE_erase_in_view(object, view);
} catch (...) { ERROR_rethrow_severe(source); }

void PVT_unhide_objects(PVT_view_info_s* info, bool regenerate_all) {
    if (!info->hidden_set)
        return ERROR_assertion_failed(source, __LINE__, "Never condition true: %s", "info->hidden_set == NULL");
    // Called while both sets are still full, so the application can read from the record what was
    // hidden.
    if (application.unhide) application.unhide(info, regenerate_all);
    for (const tag_t view : note_other_views(info))
        for (const tag_t object : info->hidden_set->all()) ES_VDE_unerase_in_view(object, view);
    // The set is emptied but kept, so the record can be used for another hide.
    info->hidden_set->clear();
    info->hidden_in.clear();
    info->objects_hidden = false;
}
