// Pictures of a part's views, whether or not they are displayed.
#include <map>

#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "previews.h"
#include "toolshelf/ap.h"
#include "undoledger/undo.h"
#include "viewkit/display_state.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;

static bool UI_PREV__can_preview_part(tag_t part) {
    constexpr int without_views = 1;  // a type of part
    return !UI_PREV_disable_all_previews() && TAG_ask<PART_part>(part) && Display::StateApi::IsDisplayReady(part) &&
           !CONTEXT_ask_in_context() && !DSS_LYT_is_drawing() && !AP_is_type(part, without_views);
}

static void tell_of_the_end() { mtStatusAreaImmediate(nat110("Views Restore Date Reset")); }

static UI_PREV__image capture(tag_t view, int width, int height) {
    UI_PREV_preview_opts_s options = UI_PREV__init_options(PART_ask_part_of_object(view), NULL_TAG, view);
    // Both sides must be at least 1 to count. With 800 x 0, as with 0 x 0, the sizes from the
    // initial options stay.
    if (width >= 1 && height >= 1) {
        options.width = width;
        options.height = height;
    }
    // Brackets the capture as a hidden undo step. An exception during the capture skips keep().
    UNDO_change change("Model View Previews", UNDO_hidden);
    UI_PREV__image image = UI_PREV__capture_copy(view, options);
    change.keep();
    return image;
}

void UI_PREV_update_model_view_previews(tag_t part) {
    if (!UI_PREV__can_preview_part(part)) return;
    // A view that yields no picture is passed over and the loop goes on with the others.
    for (const tag_t view : VIEW_ask_modeling_views_in_part(part))
        if (const UI_PREV__image image = capture(view, 0, 0)) UI_PREV_store_preview_image(image.get());
    tell_of_the_end();
}

// ---- As files ----
// A view's name may hold anything: it must neither lead out of the directory nor meet that of another view, of any
// part.
static std::string make_file_name(tag_t view) {
    // The map is never destroyed, so names stay claimed between calls and no destructor runs at
    // exit. A view asked for again under an unchanged name can therefore get its earlier file name
    // back.
    static auto& owners = *new std::map<std::string, tag_t>;  // by the names that their pictures have
    const std::string stem = CFI_make_filename(OM_ask_user_name(view));
    std::string name = stem;
    // A name is free if this view holds it already or if its recorded owner is no longer a view.
    // If other live views hold Top and Top_1, this one becomes Top_2.
    const auto is_taken = [&] { return owners[name] != view && TAG_ask<VIEW_view>(owners[name]); };
    for (int suffix = 0; is_taken();) name = stem + "_" + std::to_string(++suffix);
    owners[name] = view;
    return name + "." + CFI_ask_full_extension(CFI_jpeg);
}

static std::string write_file(tag_t view, int width, int height, const std::string& name) {
    const std::string directory = CFI_ask_temporary_directory(), path = CFI_append_delimiter(directory) + name;
    // Without a temporary directory the view isn't captured at all, and the result is the empty
    // path that callers read as failure.
    const UI_PREV__image image = directory.empty() ? nullptr : capture(view, width, height);
    return image && UI_PREV__write_jpeg_file(*image, path) == 0 ? path : "";
}

void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height, std::vector<tag_t>& views,
                                              std::vector<UString>& paths, std::vector<UString>& names) {
    if (!UI_PREV__can_preview_part(part)) return;
    // The three lists grow together, so equal indexes describe the same view provided they had
    // equal lengths on entry. A view whose file couldn't be written is left out of all three, and
    // entries already present are kept.
    for (const tag_t view : VIEW_ask_modeling_views_in_part(part)) {
        if (!TAG_ask<VIEW_view>(view)->persistent) continue;
        const std::string name = make_file_name(view), path = write_file(view, width, height, name);
        if (path.empty()) continue;
        views.push_back(view);
        paths.emplace_back(path);
        names.emplace_back(name);
    }
    tell_of_the_end();
}

UString UI_PREV_CreateModelViewPreview(tag_t view, int width, int height) {
    // Unsuitable views return before a file name is claimed or a message shown. Past this point
    // the message appears even if the path comes back empty.
    if (!VIEW_is_modeling_type(view) || !UI_PREV__can_preview_part(PART_ask_part_of_object(view))) return {};
    const std::string path = write_file(view, width, height, make_file_name(view));
    tell_of_the_end();
    return path;
}
