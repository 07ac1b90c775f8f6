// The link browser breaks, accepts and edits links.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/frec_facts.h"
#include "qdutilsint/links/ui_extract.h"
#include "scriptrec/part.h"
#include "scriptrec/update.h"
#include "shapeops/extract.h"
#include "shapeops/pmi_link.h"
#include "src/links/browser.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;

// Applies the user's changes to the selected links, each batch as one transaction. The entry
// points first reduce the selection to links that can be changed, then hand the work to
// change_links, which sets an undo mark, runs it, updates the model and rolls back if nothing
// changed or the update failed. Breaking and accepting happen while the dialog is up and then
// rebuild the view. Editing takes two stages: ui_plexa_begin_edit stores the features and ends the
// dialog, and ui_plexa_edit_links opens them one by one once the dialog has gone.
static const char source[] = "ui_plexa";

// Runs `make`, which answers whether it has changed something, and updates the model. A change becomes one step of the
// user's undo when the view ends; the tracking mark says where the last one ended.
static void change_links(LinkBrowser* state, const char* tracking_name, const std::function<bool()>& make) {
    // Set before `make` runs, so that undoing to it takes back the work as well as the update. It
    // stays hidden while the view is open.
    const int mark = UNDO_QD_set_mark(UNDO_hidden, nat110("Redefine Feature"));
    state->change_marks.push_back(mark);
    const bool changed = make();
    const int error = changed ? OrvaneOpen::Update.DoUpdate.journalled(mark) : 0;
    if (!changed || error) {
        UNDO_QD_undo_to_mark(mark);
        UNDO_QD_delete_mark(mark);
        if (error) MT_notice(MT_error_notice, nat110("Interpart Link Browser"), {ERROR_decode(error)});
    } else if (tracking_name) {
        // The old tracking mark is replaced, so one at most exists at a time. Callers that pass no
        // name leave it where it was.
        UNDO_QD_delete_mark(state->tracking_mark);
        state->tracking_mark = UNDO_QD_set_mark(UNDO_visible, nat110(tracking_name));
    }
}

// Drops links whose part is not fully loaded, those that are neither PLEXA nor PMI links, and
// those that the cull test rejects for the given purpose. The list comes by value, so the caller's
// selection keeps its entries.
static std::vector<InfoRelation> changeable(std::vector<InfoRelation> links, bool to_break) {
    std::erase_if(links, [&](const InfoRelation& link) {
        return link.part.GetLoadStatus() != ASSY_PLEXA_fully_loaded || !(link.IsPlexaLink() || link.IsPMI()) ||
               FEATUTILS_PLEXA_is_a_cullable_link(link, true, to_break);
    });
    return links;
}

// ---- Breaking and accepting ----
using Operation = bool (*)(LinkBrowser* state, const InfoRelation& link);  // true when it has changed the link

static bool break_link(LinkBrowser* state, const InfoRelation& relation) {
    // PMI links go first because the code below reads the object as an EXTRACT_link.
    if (relation.IsPMI()) return PMI::Link::BreakLink(relation.object);
    // The Features view passes over links that are already broken without a word; in the Objects
    // view they go on to the notice below.
    if (state->shows(LinkDialog::features_view) && (relation.IsBroken() || relation.IsNewlyBroken())) return false;
    auto* link = TAG_ask<EXTRACT_link>(relation.object);
    if (link->IsAssociative()) {
        link->Break();
        return true;
    }
    // Clears the highlight of an earlier link in the same batch, so that the notice speaks of this
    // one alone.
    ui_plexa_unhighlight_all(state);
    ui_plexa_highlight_object(state, link->tag());
    MT_notice(MT_information_notice, nat110("Break Link"),
              {nat110(link->WasMadeAsCopy() ? "The highlighted geometry is not linked."
                                            : "The link of the highlighted geometry is already broken.")});
    return false;
}

static bool accept_link(LinkBrowser* state, const InfoRelation& relation) {
    // In the Features view newly broken links count as listed only while their status filter is
    // on, so a hidden one is not accepted unseen.
    const bool is_listed = state->shows(LinkDialog::objects_view) || ui_plexa_browser_settings().status.newly_broken;
    if (!is_listed || !relation.IsNewlyBroken()) return false;
    TAG_ask<EXTRACT_link>(relation.object)->AcceptBroken();
    UPDATE_log_entity_to_update(relation.object);
    return true;
}

static void ui_plexa_break_link_operation(LinkBrowser* state, Operation operation) {
    const bool in_features = state->shows(LinkDialog::features_view);
    const std::vector<InfoRelation> links = changeable(state->selected_links(), true);
    ui_plexa_unhighlight_all(state);
    change_links(state, in_features ? "Tracking Mark After Break Link" : nullptr, [&] {
        // Counting runs the operation on every link. A test that stops at the first success would
        // leave the rest of the selection untouched.
        return std::ranges::count_if(links, [&](const InfoRelation& link) { return operation(state, link); }) > 0;
    });
    if (in_features) return ui_plexa_refill_features_view(state);
    // The relation may describe the link as it was before the change. With it gone, the rebuild
    // looks it up again from the focus object.
    state->focus.relation.reset();
    ui_plexa_build_object_view(state, true);
}

void ui_plexa_break_links(LinkBrowser* state) {
    if (!state->link_list->AskSelectedRows().empty() && UI_EXTRACT_prompt_if_break_link())
        ui_plexa_break_link_operation(state, break_link);
}

void ui_plexa_accept_broken_links(LinkBrowser* state) { ui_plexa_break_link_operation(state, accept_link); }

// ---- Editing ----
static std::vector<tag_t> ui_plexa_collect_editable_links(const LinkBrowser* state) {
    std::vector<InfoRelation> links = state->selected_links();
    // With graph rows selected, just the first one is edited: three selected rows give one link,
    // or none if the first has no relation.
    if (const std::vector<LovGraphNode*> nodes = state->selected_nodes(); !nodes.empty())
        links.resize(nodes.front()->relation ? 1 : 0);
    std::vector<tag_t> features;
    for (const InfoRelation& link : changeable(links, false))
        if (ui_plexa_is_editable(link.object)) features.push_back(link.object);
    return features;
}

void ui_plexa_begin_edit(LinkBrowser* state) {
    // The list outlives the dialog: ui_plexa_edit_links works through it, and the next dialog
    // selects the same links again and empties it.
    state->to_edit = ui_plexa_collect_editable_links(state);
    if (state->to_edit.empty()) return;
    mtEndEventLoop(state->dialog, state->shows(LinkDialog::objects_view) ? +ObjectsItem::edit : +FeaturesItem::edit);
}

static void report_no_edit(int error) {
    constexpr char context[] = "Assemblies->PLEXA->Interpart Link Browser";
    if (ERROR_ask_checking_level() > 0)
        ERROR_lprintf("Cannot edit the link in the current application: error %d %s\n", error,
                      ERROR_decode(error).c_str());
    MT_notice(MT_information_notice,
              System::L10N::Localize(source, "TitleEditWarning", "Failed to Edit the Link", context).to_locale(),
              {System::L10N::Localize(source, "TexEditWarning",
                                      "You cannot edit the link within the current application.\n"
                                      "Switch to an applicable application first, such as Modeling.",
                                      context)
                   .to_locale()});
}

constexpr int edit_stopped = 2, edit_done = 3;  // what older dialogs answer for MT_CANCEL and MT_OK

// In its own part. Answers how the user left it.
static int edit_link(LinkBrowser* state, FEATURE_RECORD* feature) {
    const tag_t part = feature->GetPart()->tag();
    // An edit needs the feature's part as work part. If that fails, the answer is a cancel, which
    // also ends the batch in ui_plexa_edit_links.
    if (const int error = ERROR_catch(source, [&] { return OrvaneOpen::PartCollection.SetWork(part); })) {
        report_no_edit(error);
        return MT_CANCEL;
    }
    ui_plexa_highlight_object(state, feature->tag());
    const int response = FREC_facts(feature).part_module ? UIFW_create_command("QDS::ModlUtilsUI::PartModuleOutput")
                                                         : UIFW_edit_command(UI_PLEXA_edit_link_command, feature);
    ui_plexa_unhighlight_all(state);
    return response;
}

void ui_plexa_edit_links(LinkBrowser* state) {
    change_links(state, "Tracking Mark After Edit", [&] {
        // Each edit moves the work part, so the user's context is saved once here and restored
        // before change_links updates the model.
        const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
        bool changed = false;
        for (const tag_t feature : state->to_edit) {
            if (!ui_plexa_is_editable(feature)) continue;  // after the edits before it
            const int response = edit_link(state, TAG_ask<FEATURE_RECORD>(feature));
            // Leaving one edit ends the batch but keeps what came before: with the first link
            // confirmed and the second cancelled, the third is not opened and `changed` is still
            // true.
            if (response == MT_CANCEL || response == edit_stopped) break;
            changed |= response == MT_OK || response == edit_done;
        }
        CONTEXT_restore(context);
        return changed;
    });
}
