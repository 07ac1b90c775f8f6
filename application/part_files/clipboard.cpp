#include "widgetry/palettes/clipboard.h"
#include "application/command.h"
#include "application/palettes/insert_feature.h"
#include "application/start.h"
#include "clipkit/clipboard.h"
#include "corebase/cfi.h"
#include "featureops/modelling_interface.h"
#include "occtree/original.h"
#include "qdutilsint/hooks/ui_feat_pscm.h"
#include "qdutilsint/part_files/ui_part_export.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "shapeops/udfs.h"
#include "widgetry/selection/pscm.h"

static void copy_objects() { UI_PART_ensure_fully_load_and_export_to_clipboard(true, false, true); }

// Features travel as other objects do, but are announced: not every application takes them.
static int serial_of_features = -1;  // the clipboard's, when they were last copied

static void announce_features() {
    const bool there = CLIP_ask_serial() == serial_of_features;
    CLIPBOARD_announce(there ? CLIPBOARD_establish_datatype(UI_FEAT_clipboard_type) : 0);
}

namespace {
struct Modelling final : QDS::System::IModelling {
    void RunCommand(int command, void*, void*) override {
        if (command != copy_features) return;
        const int before = CLIP_ask_serial();
        copy_objects();
        if (CLIP_ask_serial() != before) serial_of_features = CLIP_ask_serial();
    }
    void PasteFeatures() override { BUI_paste_part_file(); }
    int InsertFeature(const std::string& name, const std::string& part_file, const std::string& preview_file,
                      const std::string&) override {
        if (CFI_ask_file_exist(part_file) || CFI_ask_file_exist(preview_file)) return UDFS_file_missing;
        return insert_feature(part_file, {}, ("Insert " + name).c_str());
    }
    int DropFeature(const std::string& name, const std::string& part_file, tag_t target,
                    const double point[3]) override {
        return insert_feature(part_file, {target, {point[0], point[1], point[2]}}, ("Insert " + name).c_str());
    }
} modelling;
const QDS::System::LibraryCallbackRegistrant registrant{typeid(QDS::System::IModelling).name(), &modelling};
const SessionStep step{{.name = "feature clipboard", .start = UI_FEAT_init_pscm, .stop = UI_FEAT_stop_pscm}};
}  // namespace

static void copy_selection() {
    if (!PSCM_route_command(PSCM_copy)) copy_objects();
    announce_features();
}

static void cut_selection() {
    if (!UI_PSCM_should_export_on_mixed_feature_and_nonfeature_selection(false)) return;
    UI_PART_ensure_fully_load_and_export_to_clipboard(true, true, false);
    announce_features();
}

static void paste_clipboard() {
    if (!PSCM_route_command(PSCM_paste)) BUI_paste_part_file();
}

static std::string needs_selection() {
    if (const std::string obstacle = needs_work_part(); !obstacle.empty()) return obstacle;
    return SEL_PSCM_ask_tags_in_persistent_list().empty() ? "Nothing is picked." : "";
}
static std::string needs_own_objects() {  // what other parts hold can be copied, but not cut
    const std::string obstacle = needs_selection();
    const auto is_own = [](tag_t object) {
        return PART_ask_part_of_object(OCC_ask_original(object)) == CONTEXT_ask_work_part();
    };
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    if (!obstacle.empty()) return obstacle;
    if (std::ranges::all_of(picked, OCC_is_part_occurrence))
        return "Components can't be cut. \"menu Add Component\" puts them into another assembly, and Delete takes them "
               "away.";
    if (std::ranges::any_of(picked, is_own)) return "";
    return "Nothing that is picked belongs to the work part itself. \"menu Work Part\" changes to another.";
}

static const Command copy{{.name = "Copy",
                           .menu = "Edit",
                           .help = "Puts the selected objects on the clipboard; a body takes its features along.",
                           .obstacle = needs_selection,
                           .run = copy_selection}};

static const Command cut{{.name = "Cut",
                          .menu = "Edit",
                          .help = "Moves the selected objects to the clipboard.",
                          .obstacle = needs_own_objects,
                          .run = cut_selection}};

static const Command paste{{.name = "Paste",
                            .menu = "Edit",
                            .help = "Puts what the clipboard holds into the work part.",
                            .obstacle = needs_work_part,
                            .run = paste_clipboard}};
