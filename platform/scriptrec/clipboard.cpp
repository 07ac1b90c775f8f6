/*
 * Makes the builders for copy, cut and paste, and checks the objects to be copied as soon as they
 * are set. The export itself waits for commit(). Since the check reads the cut flag and other
 * settings, those must be set before the objects.
 */
#include "scriptrec/clipboard.h"

#include <algorithm>

#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "occtree/original.h"

using CopyCut = JA_copy_cut_builder_s;

int CopyCut::commit() {
    const int error = CLIP_export(*this);
    // A failed copy leaves the state as it was; only a failed cut is marked.
    if (error && cut) state = cut_failed;
    return error;
}

// Serves both builder classes, as each has a part; the signature of the table entry picks the
// class.
template <class Builder> static int create(tag_t part, JA_owned<Builder>* builder) {
    builder->reset(new Builder);
    (*builder)->part = part;
    return 0;
}

static int set_objects(CopyCut* builder, const std::vector<tag_t>& objects) {
    // Stored before the checks, so the builder keeps the objects even when an error is returned.
    builder->objects = objects;
    if (objects.empty()) return CLIP_no_objects;
    for (const tag_t object : objects) {
        // An object may stand for one in another part, so it is the original's part that must be
        // fully loaded.
        const tag_t prototype = OCC_ask_original(object);
        if (PART_is_partially_loaded(PART_ask_part_of_object(prototype))) return CLIP_partly_loaded;
    }
    builder->non_exportable = CLIP_ask_non_exportable(*builder);
    const auto stays = [](tag_t object) { return RM_ask_facts(object).undeletable; };  // the caller tells of those
    // With 3 objects of which 3 can't be exported, a copy fails here. A cut goes on if at least
    // one of them is undeletable, and the state below becomes some_not_exportable.
    if (builder->non_exportable.size() == objects.size() && !(builder->cut && std::ranges::any_of(objects, stays)))
        return CLIP_nothing_exportable;
    builder->state = builder->non_exportable.empty() ? CopyCut::all_exportable : CopyCut::some_not_exportable;
    return 0;
}

namespace OrvaneOpen {

const ClipboardOperationsManagerClass ClipboardOperationsManager{
    {"OrvaneOpen.ClipboardOperationsManager.CreateCopyCutBuilder", create},
    {"OrvaneOpen.ClipboardOperationsManager.CreatePasteBuilder", create}};
const CopyCutBuilderClass CopyCutBuilder{
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetInteractive", JA_set<&CopyCut::interactive>},
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetIsCut", JA_set<&CopyCut::cut>},
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetToClipboard", JA_set<&CopyCut::to_clipboard>},
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetDestinationFilename", JA_set<&CopyCut::file>},
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetPoint", JA_set<&CopyCut::point>},
    {"OrvaneOpen.Gateway.CopyCutBuilder.SetObjects", set_objects}};

}  // namespace OrvaneOpen
