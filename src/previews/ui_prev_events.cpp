// When pictures are made, and when those that show nothing any more are deleted.
#include <algorithm>
#include <set>

#include "corebase/env.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/qaf.h"
#include "previews.h"
#include "sheetwork/dwg.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/view.h"
#include "viewkit/view_events.h"

using namespace QDS;

constexpr char source[] = "ui_prev";

// ---- Deleting ----
static void delete_folders(tag_t part, const std::function<bool(const std::string&)>& is_meant) {
    const std::string file = PART_ask_filename_of_part(part);
    std::vector<std::string> folders;
    if (file.empty() || QAF_meta_ask_folders(file, &folders)) return;
    for (const std::string& folder : folders) ERROR_raise_if(is_meant(folder) ? QAF_delete_folder(file, folder) : 0);
}

static void UI_PREV__delete_part_previews(tag_t part) {
    delete_folders(part, [](auto& folder) { return folder.starts_with("images") && folder.ends_with("preview"); });
}
static void UI_PREV__delete_model_view_previews(tag_t part) {
    delete_folders(part, [](auto& folder) {
        return folder.starts_with("images") && folder.find("model_views") != std::string::npos;
    });
}

static void delete_orphans(tag_t part, const char* prefix, const std::vector<tag_t>& owners) {
    std::set<std::string> owned;
    for (const tag_t owner : owners) owned.insert(UI_PREV__ask_folder_name(owner));
    delete_folders(part, [&](auto& folder) { return folder.starts_with(prefix) && !owned.contains(folder); });
}
static void UI_PREV__delete_orphan_model_view_previews(tag_t part) {
    delete_orphans(part, "images/model_views", VIEW_ask_modeling_views_in_part(part));
}

// ---- The picture of a part ----
static bool shows_own_sheet(tag_t part) {
    return PART_ask_part_of_object(DWG_ask_current_drawing()) == part &&
           PART_ask_preview_flags(part) == PART_preview_at_save;
}

static bool is_wanted(tag_t part, bool save_as) {
    static const bool components = !ENV_translate_variable("QDII_DISABLE_COMPONENT_PREVIEWS");
    if (DSS_LYT_is_drawing()) return shows_own_sheet(part);
    if (part == CONTEXT_ask_work_part() || part == CONTEXT_ask_root_part()) return true;
    return components && (save_as || !PART_ask_read_only(part)) &&
           !QAF_does_folder_exist(PART_ask_filename_of_part(part), UI_PREV__part_folder);
}

static void UI_PREV__generate_part_preview(tag_t part, bool save_as) {
    const tag_t displayed = CONTEXT_ask_root_part();
    if (!displayed || PART_ask_facts(displayed).display_suppressed || UI_PREV_disable_all_previews() ||
        std::ranges::count(PART_ask_facts(displayed).plot_views, DSS_VIEW_ask_work_view()) ||
        !Display::StateApi::IsDisplayReady(displayed) || !is_wanted(part, save_as))
        return;
    UI_PREV__image image;
    {
        const CONTEXT_quiet_scope scope;
        CONTEXT_set_root_part_quiet(displayed);
        CONTEXT_set_work_part_quiet(displayed);
        image = UI_PREV__capture_current(part);
    }
    if (image) UI_PREV_store_preview_image(image.get());
}

void UI_PREV_generate_udf_preview(tag_t part) { UI_PREV__generate_part_preview(part, false); }

void UI_PREV_update_drawing_preview() {
    UI_PREV_image_t* image = nullptr;
    if (DSS_LYT_is_drawing() && Display::StateApi::IsDisplayReady(CONTEXT_ask_root_part()) &&
        shows_own_sheet(CONTEXT_ask_root_part()))
        UI_PREV_create_drawing_preview(DWG_ask_current_drawing(), &image);
    if (const UI_PREV__image owned{image}) UI_PREV_store_preview_image(image);
}

// ---- Saving ----
static void UI_PREV__on_part_save(tag_t part, bool save_as) {
    const int own = PART_ask_preview_flags(part), of_views = PART_ask_mv_preview_flags(part);
    ERROR_check(own >= PART_no_preview && own <= PART_preview_kept, source, "Unknown part preview flags");
    ERROR_check(of_views >= PART_no_view_previews && of_views <= PART_view_previews_kept, source,
                "Unknown model view preview flags");
    try {
        if (own == PART_no_preview) UI_PREV__delete_part_previews(part);
        if (own == PART_preview_at_save) {
            UI_PREV__generate_part_preview(part, save_as);
            delete_orphans(part, "images/drawings/", DWG_ask_drawings(part));
        }
        if (of_views == PART_no_view_previews) UI_PREV__delete_model_view_previews(part);
        if (of_views == PART_view_previews_at_save) {
            UI_PREV_update_model_view_previews(part);
            UI_PREV__delete_orphan_model_view_previews(part);
        }
    } catch (const std::bad_alloc&) {
        ERROR_lprintf("*** OUT OF MEMORY WHILST CREATING PREVIEW IMAGE, DISCARDING PREVIEWS FOR PART ***\n");
        if (own == PART_preview_at_save) UI_PREV__delete_part_previews(part);
        if (of_views == PART_view_previews_at_save) UI_PREV__delete_model_view_previews(part);
    }
}

static void* on_start_save(int reason, void* part, void*) {
    UI_PREV__on_part_save(*static_cast<tag_t*>(part), reason == PART_start_save_as_reason());
    return nullptr;
}

static void* UI_PREV__on_view_save(int reason, void* views, void*) {
    const tag_t view = static_cast<tag_t*>(views)[reason == VIEW_save_as_reason() ? 1 : 0];
    if (!VIEW_is_modeling_type(view) || !DSS_VIEW_is_displayed(view)) return nullptr;
    const tag_t part = PART_ask_part_of_object(view);
    if (!PART_ask_facts(part).display_suppressed && PART_ask_mv_preview_flags(part) == PART_view_preview_at_view_save) {
        UI_PREV_create_model_view_preview(view, false);
        UI_PREV__delete_orphan_model_view_previews(part);
    }
    return nullptr;
}

// ---- A part that was never saved has its picture taken while it is still on the screen ----
static void take_early_preview(tag_t part) {
    const auto* object = TAG_ask<PART_part>(part);
    if (object && !object->is_being_deleted() && part == DSS_DVC_ask_part_for_device(DSS_DVC_ask_current_device()) &&
        PART_ask_preview_flags(part) == PART_preview_at_save && PART_is_new(part))
        UI_PREV__on_part_save(part, false);
}

static void* UI_PREV__on_window_switch(int, void* data, void*) {
    const auto* event = static_cast<DSS_DVC_switch_s*>(data);
    if (event->kind == DSS_DVC_leaving_window && event->is_shown && event->window == DSS_DVC_ask_current_device())
        take_early_preview(DSS_DVC_ask_part_for_device(event->window));
    return nullptr;
}

namespace {
class PartPreviewContextEventListener final : public Part::Context::IContextEventListener {
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        const bool closes = !event->GetNew().root_part;  // the picture would go with the part
        if (event->IsPreNotificationEvent() && event->IsRootPartChangeEvent() && !closes)
            take_early_preview(event->GetOutgoing().root_part);
    }
    const char* GetContextEventListenerName() override { return "PartPreviewContextEventListener"; }
};
}  // namespace

// ---- The start ----
static void* UI_PREV__on_create_model_view_preview(int, void* data, void*) {
    auto* request = static_cast<UI_PREV_view_request_s*>(data);
    request->result = UI_PREV_CreateModelViewPreview(request->view, request->width, request->height);
    return nullptr;
}

static void register_error_texts() {
    constexpr std::pair<const char*, const char*> english[] = {
        {"UI_PREV_err_drawing_displayed", "Cannot create a preview for a model view when a drawing is displayed"},
        {"UI_PREV_err_not_current_drawing", "Cannot create a preview for a drawing that is not displayed"},
        {"UI_PREV_err_conversion_failed", "Failed to convert the preview image"},
        {"UI_PREV_err_part_not_visible", "Cannot create a preview image for a part that is not displayed"},
        {"UI_PREV_err_snapshot_failed", "Failed to create preview image"},
        {"UI_PREV_err_not_displayed_model_view",
         "Cannot create a preview image for a model view that is not displayed"},
        {"UI_PREV_err_unsupported_view_for_preview", "Create Preview currently only supports modeling views"},
        {"UI_PREV_err_blocked_object", "Preview generation is disabled when secret parts are present"},
        {"UI_PREV_err_part_encrypted", "Cannot create a preview image for an encrypted part"}};
    constexpr int count = std::size(english), codes = 1000;
    static UString texts[count];
    static ERROR_text_s table[count + 1];
    for (int i = 0; i < count; ++i) {
        texts[i] = System::L10N::Localize(source, english[i].first, english[i].second, "Part preview error message");
        table[i] = {UI_PREV_err_drawing_displayed + i, texts[i].c_str()};
    }
    ERROR_register_decoder_fn(UI_PREV_err_drawing_displayed, codes, ERROR_decode_in_table, table);
}

void UI_PREV_init_module() {
    static PartPreviewContextEventListener* listener;
    if (listener) return;
    const std::pair<int, CALLBACK_fn_t> handlers[] = {
        {PART_start_save_reason(), on_start_save},
        {PART_start_save_as_reason(), on_start_save},
        {VIEW_save_reason(), UI_PREV__on_view_save},
        {VIEW_save_as_reason(), UI_PREV__on_view_save},
        {DSS_DVC_switch_reason(), UI_PREV__on_window_switch},
        {CALLBACK_add_reason("CreateModelViewPreview"), UI_PREV__on_create_model_view_preview}};
    for (const auto& [reason, handler] : handlers) CALLBACK_add_function(reason, handler, nullptr);
    listener = new PartPreviewContextEventListener;
    AddContextEventListener(listener, 1);
    register_error_texts();
}
