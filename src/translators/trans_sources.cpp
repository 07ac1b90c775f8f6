// What is exported, and under which names: objects, drawings, a view.
#include <algorithm>
#include <cctype>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "groupwork/copy.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/drafting/ui_dwg.h"
#include "sheetwork/dwg.h"
#include "src/translators/translators.h"
#include "undoledger/undo.h"
#include "vaultlink/login.h"
#include "vaultlink/qdmgr.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/selection/sel_class.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;
using namespace QDS::Trans;

// ---- Default names ----
static std::string managed_temporary_directory() {
    // The first variable that is set wins. variable() answers empty for one that is not, so the
    // search moves on, and the current directory is what remains when none of the four is set.
    for (const char* name : {QDMGR_ask_wx_is_wexaized() ? "WX_TMP_DIR" : "DOXA_TMP_DIR", "QDII_TMP_DIR", "TMP", "TEMP"})
        if (!variable(name).empty()) return variable(name);
    return ".";
}

Names TransExportDefaultNames(int kind, int box, const std::string& extension, const std::string& part,
                              bool output_chosen) {
    constexpr std::size_t longest_base = 1141;
    std::string directory = bui_Util_GetDFRFilterPath(box), base = leaf_of(part);
    if (is_managed()) {
        // Only the output moves to the temporary directory. The log keeps the directory of its own
        // box in managed mode too.
        if (!output_chosen) directory = managed_temporary_directory() + "\\";
        // Dots and dashes go as well, so A-12.3 becomes A_12_3. The letter is taken as unsigned
        // char because std::isalnum must not be given a negative value.
        std::ranges::replace_if(
            base, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    } else if (CFI_get_file_type(base) == CFI_part) {
        base = CFI_remove_extension(base);
    }
    // The cut comes before the suffix is added, so a long name keeps its _2d and may exceed the
    // limit by those three characters.
    base = std::string(STR_cut(base, longest_base)) + (kind == TRANS_2d ? "_2d" : "");
    return {(kind == TRANS_2d ? "" : directory) + base + (kind == TRANS_heal ? "_hg." : ".") + extension,
            bui_Util_GetDFRFilterPath(BUI_log_box) + base + ".log"};
}

// ---- Objects ----
static int TransExportFilterObject(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    // The object picked may be an occurrence in an assembly, so the loaded state is asked of the
    // part that holds its original.
    if (!PART_is_part_fully_loaded(PART_ask_part_of_object(OCC_ask_original(object->tag))))
        return SEL_refuse("its part is not fully loaded");
    return SEL_filter_unit(object, selection);
}

void TransExportInitFilter(QDUI_selection_s* selection) {
    SEL_set_defaults(selection, GIT_GCB_CLASS_LIKE_SELECTION, SEL_OVERRIDE_VIEW_GLOBAL, TransExportFilterObject);
    selection->tells_of_left_out = true;
    // This test stands beside the callback above: components themselves are kept out here,
    // whatever the state of their parts.
    selection->filter.enable([](const SEL_selected_object_s& object) {
        return object.type != RM_component && ASSY_is_transferable(object.tag);
    });
}

// The caller's vector is overwritten only on OK, so Back and Cancel leave the former choice
// standing. The tags are read before the list is freed, and the list is freed on all three ways
// out.
int TransExportSelectClass(std::vector<tag_t>* selected, QDUI_selection_s* selection) {
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    const int result = SEL_select_class("Select objects for export (from fully loaded parts only)", selection);
    if (result == SEL_class_ok) *selected = SEL_ask_tags_in_list(&selection->selected);
    SEL_free_list(&selection->selected);
    return result == SEL_class_ok ? MT_OK : result == SEL_class_back ? MT_BACK : MT_CANCEL;
}

// Sketches already in the set stay even when they are not among the selected objects, while
// everything else is replaced. With sketch 5 and body 7 in the set and 9 selected, 5 and 9 remain.
void TransExportMergeSelection(const std::vector<tag_t>& selected, std::set<tag_t>* objects) {
    std::erase_if(*objects, [](tag_t object) { return RM_ask_entity_type(object) != RM_sketch; });
    objects->insert(selected.begin(), selected.end());
}

// ---- Drawings ----
static std::string name_of(tag_t object) { return TAG_ask<OM::TaggedObject>(object)->GetUserObjectName(); }

// The current drawing is asked for only when the part is the root part. For another part, or when
// no drawing is current, the first in the list is proposed.
std::string TransPartGetCurrentDrawing(tag_t part) {
    if (!part) return "";
    const tag_t current = part == CONTEXT_ask_root_part() ? DWG_ask_current_drawing() : NULL_TAG;
    const std::vector<tag_t> drawings = DWG_ask_drawings(part);
    return drawings.empty() ? "" : name_of(current ? current : drawings.front());
}

static int choose_drawings(const char* cue, const char* title, UI_DWG_selection_type_e type, tag_t part,
                           std::set<tag_t>* drawings) {
    int response = 0, count = drawings->size();
    tag_t* tags = count ? SM_alloc_array<tag_t>(count) : nullptr;
    std::ranges::copy(*drawings, tags);
    // The dialog gets the addresses of the count and the array, so both may differ afterwards. The
    // set is rebuilt from them whatever the response, and only then is the array freed.
    UI_DWG_create_dwg_dialog(cue, title, type, part, true, &response, &count, &tags);
    *drawings = std::set<tag_t>(tags, tags + count);
    SM_free(tags);
    return response;
}

int TransExportChooseDrawings(tag_t part, std::set<tag_t>* drawings) {
    drawings->clear();
    return choose_drawings("Choose one or more drawings to export", "Drawings to Export", UI_DWG_multiple_selection,
                           part, drawings);
}

// Drawings are matched by name to mark the present one in the dialog. Whatever the dialog leaves
// in the set decides the name, and an empty set leaves it as it was.
void TransExportChooseProjectDrawing(tag_t part, std::string* name) {
    std::set<tag_t> chosen;
    for (const tag_t drawing : DWG_ask_drawings(part))
        if (name_of(drawing) == *name) chosen.insert(drawing);
    choose_drawings("Choose drawing to project", "Drawing to Project", UI_DWG_single_selection, part, &chosen);
    if (!chosen.empty()) *name = name_of(*chosen.begin());
}

// ---- The view ----
static void TransExportAppendViews(const std::string& file, Lines* views) {
    if (mtMessageDialog("Open Part File and Append", {"This may take some time.", "Do you want to continue anyway?"},
                        QDUI_question_box, MT_yes_or_no()) != MT_OK)
        return;
    TemporaryPart part;
    Lines all;
    ask_views(part.load(file), &all);
    std::erase_if(all, [](const std::string& name) { return name.empty() || name.find('@') != std::string::npos; });
    // New names go to the end, so the rows already shown keep their numbers. The caller relies on
    // this to find what was added.
    for (const std::string& name : all)
        if (!std::ranges::count(*views, name)) views->push_back(name);
    constexpr std::size_t built_in = 9;  // the standard views, and the work view
    // This counts the usable names in the file, not those added: a file with ten of them, all
    // listed already, gives no notice.
    if (all.size() <= built_in)
        MT_notice(MT_information_notice, "Open Part File and Append", {"No user defined views were found."});
}

// The list is a copy that grows while the dialog is open. The callbacks hold references to it and
// to the locals below, which therefore have to outlive the dialog.
void TransExportChooseProjectView(const std::string& file, Lines views, std::string* name) {
    const auto current = std::ranges::find(views, *name);
    int row = current == views.end() ? -1 : current - views.begin();
    std::string typed;
    const auto select = [&](DLG_cb_data_s* dialog, const std::string& view) {
        const int list = MT_find_item(dialog, &row);
        // An unknown name goes to the front of the vector and of the shown list alike, since a row
        // number must mean the same in both. Typing A over TOP and FRONT gives A, TOP, FRONT and
        // row 0.
        if (!std::ranges::count(views, view)) {
            views.insert(views.begin(), view);
            mtInsertListItems(dialog, list, 0, {view});
        }
        mtSelectFromListItem(dialog, list, row = std::ranges::find(views, view) - views.begin());
    };
    // Bound both to activating the text field and to leaving it. When both happen for one name,
    // the second finds it in the list and merely selects it again.
    const auto entered = [&](DLG_cb_data_s* dialog, auto*) {
        if (!typed.empty()) select(dialog, typed);
    };
    const auto append = [&](DLG_cb_data_s* dialog, auto*) {
        // Everything from this index on is new after the call. If the user declines, that range is
        // empty.
        const std::size_t known = views.size();
        TransExportAppendViews(file, &views);
        mtInsertListItems(dialog, MT_find_item(dialog, &row), MT_LIST_END, {views.begin() + known, views.end()});
    };
    QDUI_selection_s pick;
    SEL_set_defaults(&pick, GIT_GCB_SINGLE_POSITION, 0, {}, [&](DLG_cb_data_s* dialog, auto*) {
        // A position without an active view yields a null tag and leaves the selection alone.
        if (const tag_t view = DISPLAY_ask_tag_of_active_vseq(pick.gesture.vseq)) select(dialog, name_of(view));
    });
    const MT_items items{{MT_LIST, "Views", &row, views,
                          MT_on(MT_DOUBLE_CLICK, [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); })},
                         {MT_TEXT, "User Defined View", &typed, MT_on(MT_ACTIVATED, entered), MT_on(MT_LEFT, entered)},
                         {MT_BUTTON, "Open Part File and Append", MT_on(MT_ACTIVATED, append)},
                         {MT_SELECTION, "View", &pick}};
    // The row is still -1 when the name given was not in the list and nothing was chosen; the name
    // then stays unchanged even on OK.
    if (mtDialogExtended("Choose view to project", "View to Project", items) == MT_OK && row >= 0)
        *name = views.at(row);
}

// ---- The temporary assembly ----
void TransExportCreateAssembly(tag_t part, const std::string& file) {
    constexpr int cannot_create = 640004;
    // Checked before anything is created, so an existing file is not touched.
    if (PART_file_exists_already(file))
        ERROR_raise(cannot_create, source, __LINE__, format("Failed to create %s (it probably already exists)", file));
    const UNDO_change change("Export Assembly", UNDO_hidden);  // only the file stays
    // The units come from the root part, not from the part that is put into the assembly.
    const auto units = static_cast<PART_units_t>(PART_ask_units(CONTEXT_ask_root_part()));
    const tag_t assembly =
        PART_create_quietly(PART_get_stripped_leaf(file).c_str(), PART_resolve_file_spec(file).c_str(), units)->tag();
    tag_t component = NULL_TAG;
    if (const int error = OCC_add_instance(assembly, part, {}, "", &component))
        ERROR_raise(error, source, __LINE__, "Unexpected error creating assembly in export");
    OCC_suppress_component(component);  // what was chosen of it comes as copies, and nothing else goes
    // The save has to come while the change above is still open, after the component has been
    // added and suppressed, so that the file holds both.
    if (const int error = PART_save(assembly))
        ERROR_raise(error, source, __LINE__, format("Failed to save exported part %s", file));
}
