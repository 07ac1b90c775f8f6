/*
 * Connects selected modelling features with the cut, copy, delete and paste commands, as a client
 * of the selection manager. on_event() receives selection changes and commands: count() keeps
 * copyable up to date, the command functions act on the persistent selection list, and the end of
 * on_event() switches the client's private selection on or off. cut(), copy() and the question
 * about mixed selections scan that list afresh and don't rely on copyable.
 */
#include "qdutilsint/hooks/ui_feat_pscm.h"

#include <set>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/frec_facts.h"
#include "featureops/modelling_interface.h"
#include "featureops/modl.h"
#include "modelstore/context.h"
#include "modelstore/entity_types.h"
#include "planecurve/sketch_utils.h"
#include "qdutilsint/part_files/ui_part_export.h"
#include "scriptrec/modeling.h"
#include "sheetwork/drafting_facts.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/palettes/clipboard.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/interlocks.h"

namespace {

constexpr char source[] = "ui_feat_pscm";
constexpr int no_client = -1;
int client_id = no_client;
std::set<tag_t> copyable;  // what can be copied as a feature among what was selected since the last reset

// ---- What is selected ----
int ask_type(tag_t object) {
    int type = RM_no_type, subtype = 0;
    SEL_ask_entity_type_and_subtype(object, &type, &subtype);
    return type;
}

bool is_sketch_on_sheet(tag_t sketch) {
    auto* sketcher = QDS::System::GetInterface<QDS::SketchUI::ISketchUtils>();
    return sketcher && sketcher->IsDraftingSketch(sketch) && CONTEXT_ask_root_part() && DSS_LYT_is_drawing();
}

// The type alone doesn't decide for points and sketches. A point counts only as part of a datum
// coordinate system, and a sketch on a drawing sheet only while a view is expanded.
bool is_feature_like(tag_t object) {
    const int type = ask_type(object);
    if (type == RM_point) return DATUM_CSYS_ask_feature_of_component(object);
    if (type == RM_sketch) return !is_sketch_on_sheet(object) || DMV_is_view_expanded();
    return type == RM_datum_axis || type == RM_datum_plane || type == RM_feature;
}

struct Selection {
    bool features = false, others = false;
    std::vector<tag_t> records;  // of the features, as far as the scan went
    bool empty() const { return !features && !others; }
};

// Stops once both kinds are seen, so records may be incomplete for a mixed selection but is
// complete for one of features alone. Datums and sketches set features without entering records.
Selection scan_selection() {
    Selection seen;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        (is_feature_like(object) ? seen.features : seen.others) = true;
        if (ask_type(object) == RM_feature) seen.records.push_back(object);
        if (seen.features && seen.others) break;
    }
    return seen;
}

// As the user is told; what has no body goes as it is.
void select_bodies_of_features() {
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        auto* feature = TAG_ask<MODL_feature>(object);
        const tag_t body = feature ? ES_solid_ask_body(OM_ask_object_tag(feature->GetBody())) : NULL_TAG;
        if (!body) continue;
        PSCM_tag_deselected(object);
        PSCM_tag_selected(body);
    }
}

// ---- The commands ----
void complain(const char* question) {
    ERROR_lprintf("%s: %s\n", source, question);
    ERROR_check(false, source, question);
}

// Holds for exactly one feature record whose facts allow it, and only while the session setting is
// on.
bool is_cut_as_body(const std::vector<tag_t>& features) {
    const auto* feature = features.size() == 1 ? TAG_ask<FEATURE_RECORD>(features.front()) : nullptr;
    return feature && FREC_facts(feature).cut_as_body && OrvaneOpen::SessionModeling.CutFeaturesAsBodies.IsOn();
}

void cut() {
    const Selection selection = scan_selection();
    // Features alone can be cut only if is_cut_as_body() holds. With others set it isn't asked, so
    // records left incomplete by the early stop of the scan don't matter here.
    if (!(selection.others || is_cut_as_body(selection.records)) || DMV_is_view_expanded())
        return complain("Why is cut feature enabled?");
    if (UI_PSCM_should_export_on_mixed_feature_and_nonfeature_selection(false))
        UI_PART_export_to_clipboard(true, true, false);
}

void copy() {
    const Selection selection = scan_selection();
    if (selection.empty()) return complain("Why is copy feature enabled?");
    // Features alone go to the modelling command, and so does a mixed selection while a view is
    // expanded. Otherwise a mixed selection brings up the question first, and other objects alone
    // are exported without one.
    if (selection.features && (!selection.others || DMV_is_view_expanded())) {
        if (auto* modelling = ask_modelling_interface())
            modelling->RunCommand(QDS::System::IModelling::copy_features, nullptr, nullptr);
    } else if (UI_PSCM_should_export_on_mixed_feature_and_nonfeature_selection(true)) {
        UI_PART_export_to_clipboard(true, false, false);
    }
}

void paste() {
    constexpr int drafting = 1;
    if (AP_ask_application() == drafting || AP_ask_application_name() == "QD_APP_ORVANE_LAYOUT") {
        const QDS::UString text = QDS::System::L10N::Localize(
            source, "DraftingPasteErrorMsg", "Modeling features cannot be pasted in the Drafting application.",
            "Menu:Edit->Paste");
        return MT_notice(MT_information_notice, "Message", {text.to_locale()});
    }
    if (auto* modelling = ask_modelling_interface()) modelling->PasteFeatures();
}

void paste_special() {
    if (CLIPBOARD_check(CLIPBOARD_establish_datatype(UI_FEAT_clipboard_type)))
        UI_PSCM_paste_special_unsupported_warning();
}

// ---- Events ----
// Answers whether the selection is to be taken over.
bool count(int event, tag_t object) {
    if (!object || PSCM_is_transient_selection_active()) return false;
    if (event == PSCM_deselected) copyable.erase(object);  // which may be gone, and can't be asked what it was
    if (event == PSCM_deselected || !is_feature_like(object)) return false;
    // An offered object doesn't enter copyable, and on_event() also wants copyable to be
    // non-empty, so an offer has an effect only once something copyable is selected.
    if (event != PSCM_selected) return event == PSCM_offered;
    const auto* feature = TAG_ask<FEATURE_RECORD>(object);
    // Something feature-like that is no FEATURE_RECORD counts as copyable. A record that can't be
    // copied stays out, yet the answer is still true if an earlier object is in the set.
    if (!feature || FREC_can_be_copied(feature)) copyable.insert(object);
    return !copyable.empty();
}

void on_event(int event, const SEL_selected_object_s* object) {
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const bool can_delete = MB_ask_sensitivity(menubar, UI_FEAT_delete_button);
    // Has to be read before the set is cleared or changed below, or lost_features couldn't tell a
    // set just emptied from one that was empty all along.
    const bool had_features = !copyable.empty();
    const bool emptied = event == PSCM_all_removed || event == PSCM_collapsed || event == PSCM_reset;
    if (emptied) copyable.clear();
    const bool take_over = count(event, object ? object->tag : NULL_TAG);

    if (event == PSCM_cut) cut();
    if (event == PSCM_copy) copy();
    if (event == PSCM_delete) MB_activate_button(menubar, UI_FEAT_delete_button);
    if (event == PSCM_paste) paste();
    if (event == PSCM_paste_special) paste_special();

    // With only A in copyable, deselecting A gives had_features true and an empty set, so the
    // client lets go of the selection.
    const bool lost_features = had_features && copyable.empty();
    // Letting go wins over taking over. An event that meets neither condition leaves the private
    // selection as it was.
    if (!can_delete || emptied || event == PSCM_taken_back || lost_features || smUI_is_in(smUI_sketch_task))
        PSCM_set_client_private_selection(client_id, false, PSCM_no_commands);
    else if (take_over && !copyable.empty())
        PSCM_set_client_private_selection(client_id, true, PSCM_cut_copy_delete);
}

}  // namespace

void UI_FEAT_init_pscm() {
    if (client_id != no_client) return;
    constexpr int feature_client = 10;
    const PSCM_registration_s registration{
        .kind = feature_client, .notify = on_event, .data_type = CLIPBOARD_establish_datatype(UI_FEAT_clipboard_type)};
    client_id = PSCM_client_register(&registration);
}

void UI_FEAT_stop_pscm() {
    // std::exchange() resets client_id before the deregistration runs, so a repeated stop does
    // nothing and a later init can register again.
    if (client_id != no_client) PSCM_client_deregister(std::exchange(client_id, no_client));
}

void UI_PSCM_paste_special_unsupported_warning() {
    MT_user_controlled_message("Gateway_PasteSpecial_NotSupported", "Paste Special",
                               "The clipboard contains objects that are not supported by \nPaste Special. These "
                               "objects will not be pasted.");
}

// True means that the export may go ahead. Only a mixed selection brings up the question. On OK
// the features are replaced by their bodies before the return, so the caller exports the changed
// selection; any other answer leaves the selection alone and stops the command.
bool UI_PSCM_should_export_on_mixed_feature_and_nonfeature_selection(bool copy) {
    const Selection selection = scan_selection();
    if (!selection.features || !selection.others) return true;
    constexpr bool with_cancel = true;
    const int answer =
        copy ? MT_user_controlled_message("CopyFeaturesAndNonFeatures", "Copy",
                                          "Features and non-features cannot be copied in a single operation.\nThe "
                                          "bodies corresponding to the selected features will be copied instead.",
                                          with_cancel)
             : MT_user_controlled_message("CutFeaturesAndNonFeatures", nat110("##89Cut"),
                                          "Features and non-features cannot be cut in a single operation.\nThe bodies "
                                          "corresponding to the selected features will be cut instead.",
                                          with_cancel);
    if (answer == MT_OK) select_bodies_of_features();
    return answer == MT_OK;
}
