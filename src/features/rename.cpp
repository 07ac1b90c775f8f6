/*
 * Gives a feature a new name, and its master feature or sketch too where there is one, either
 * through a dialog or straight from a text. A Renaming object lives for one dialog: its string
 * fields hold the typed texts, and m_names the names in force, against which those texts are
 * compared. Apply and Discard change the model at once, and a hidden undo mark lets Cancel take
 * such changes back. UI_MODL_set_feature_name works without dialog or mark.
 */
#include "qdutilsint/features/rename.h"

#include "corebase/l10n.h"
#include "featurecore/frec_names.h"
#include "planecurve/sket.h"
#include "qdutilsint/internals/pass_throughs.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/question.h"

using QDS::UString;

namespace {

void give_name(tag_t feature, const std::string& name) { TAG_ask<FEATURE_RECORD>(feature)->SetName(name.c_str()); }

class Renaming {
public:
    explicit Renaming(tag_t feature) : m_feature(feature) { read_names(); }
    ~Renaming() { UNDO_QD_delete_mark(m_mark); }
    // The dialog's items point at the object's fields, so it has to stay where it is.
    Renaming(const Renaming&) = delete;

    // Discard answers with a response of its own, so the loop shows the dialog again with the
    // default name filled in; only OK and Cancel end it. OK with an invalid name ends it too,
    // after the error message, and sets neither name.
    bool run() {
        int answer = MT_BACK;
        while (answer != MT_OK && answer != MT_CANCEL) {
            answer = show();
            if (answer == discard_own) discard(m_names.feature, m_name);
            if (answer == discard_masters) discard(m_names.master, m_master_name);
        }
        if (answer == MT_OK)
            set_valid_names();
        else
            UNDO_QD_undo_to_mark(m_mark);
        return m_changed;
    }

private:
    enum Response { discard_own, discard_masters };

    int show() {
        const std::string cue =
            UString::format("%s %s", nat110("Specify the new name for"), m_displayed_name).to_locale();
        MT_items items{{MT_APPLY_CB, [this](auto*, auto*) { apply(); }},
                       field("New Feature Name", &m_name),
                       MT_make_response_button(nat110("Discard Name"), discard_own,
                                               {[this] { return !m_names.own_name.empty(); }})};
        if (m_names.master)
            items.insert(items.end(), {{MT_SEPARATOR},
                                       field(m_names.master_is_sketch ? "New Sketch Name" : "New Master Feature Name",
                                             &m_master_name),
                                       MT_make_response_button(nat110("Discard Name"), discard_masters,
                                                               {[this] { return !m_names.master_own_name.empty(); }})});
        return mtDialogExtended(cue, nat110("Rename Feature"), items);
    }
    static MT_item_s field(const char* label, std::string* text) {
        constexpr int columns = 30;
        return {MT_WIDE_TEXT, nat110(label), text, MT_attribute(MT_WIDTH, columns)};
    }

    void read_names() {
        m_displayed_name = FREC_ask_displayed_name(m_feature, &m_names);
        m_name = m_names.name();
        m_master_name = m_names.master_name();
    }

    // The tag comes by value because m_names is read anew before the tag is used again. Only the
    // discarded field gets a new text; what was typed in the other one stays.
    void discard(tag_t feature, std::string& field) {
        give_name(feature, "");
        m_changed = true;
        FREC_ask_displayed_name(m_feature, &m_names);
        field = TAG_ask<FEATURE_RECORD>(feature)->GetDefaultName();
    }

    // Cancel takes back only what comes later.
    void apply() {
        if (!set_valid_names()) return;
        UNDO_QD_delete_mark(m_mark);
        m_mark = UNDO_QD_set_mark(UNDO_hidden, "Rename Temp");
        // Later comparisons have to start from the names just applied, else these would count as
        // changed again.
        FREC_ask_displayed_name(m_feature, &m_names);
    }

    bool set_valid_names() {
        // An unchanged name is not checked, so an odd one already in force does not block the
        // other's change. Both are judged before either is set.
        const bool name_is_good = !FREC_name_changed(m_names, m_name) || FREC_valid_name(m_name);
        const bool masters_is_good =
            !m_names.master || !FREC_master_name_changed(m_names, m_master_name) || FREC_valid_name(m_master_name);
        if (name_is_good && masters_is_good) {
            m_changed |= set_names();
            return true;
        }
        std::vector<std::string> lines;
        const auto complain = [&](const char* which, const std::string& name) {
            lines.push_back(UString::format("%s \"%s\" %s", nat110(which), name, nat110("is not valid.")).to_locale());
        };
        if (!name_is_good) complain("The new feature name", m_name);
        if (!masters_is_good) complain("The new master feature name", m_master_name);
        mtErrorDialog(nat110("Invalid Name"), lines);
        return false;
    }

    bool set_names() {
        const bool renamed = FREC_name_changed(m_names, m_name);
        if (renamed) give_name(m_feature, m_name);
        if (!m_names.master || !FREC_master_name_changed(m_names, m_master_name)) return renamed;
        if (!m_names.master_is_sketch) {
            give_name(m_names.master, m_master_name);
            return true;
        }
        // A sketch can still refuse a name that passed the check. The feature's own new name, set
        // above, then stays, and the answer tells only of that.
        const int error = SKUTIL_set_name(m_names.master, m_master_name);
        if (!error) {
            if (SKET__ask_list_dialog_active()) QDUTILSINT__sketch_notify_list_dialog();
            return true;
        }
        const char* text = error == SKUTIL_name_exists ? "A sketch named \"%U\" already exists."
                                                       : "\"%U\" is not a valid name for a sketch.";
        mtErrorDialog(nat110("Failed To Rename Sketch"), {UString::format(nat110(text), m_master_name).to_locale()});
        return renamed;
    }

    const tag_t m_feature;
    int m_mark = UNDO_QD_set_mark(UNDO_hidden, "Rename Temp");
    FREC_name_composition_t m_names;
    std::string m_displayed_name, m_name, m_master_name;
    bool m_changed = false;
};

}  // namespace

// Answers whether a name was changed, not which button was pressed: OK with untouched names gives
// MT_CANCEL, and Cancel after an applied change gives MT_OK.
int UI_MODL_rename_feature(unsigned int feature) { return Renaming(feature).run() ? MT_OK : MT_CANCEL; }

// A null text counts as an empty name, which passes here without FREC_valid_name. An unchanged
// name is a success before anything else is looked at.
bool UI_MODL_set_feature_name(unsigned int feature, const char* text) {
    const std::string name = text ? text : "";
    FREC_name_composition_t names;
    FREC_ask_displayed_name(feature, &names);
    if (!FREC_name_changed(names, name)) return true;
    if (!names.feature || !(name.empty() || FREC_valid_name(name))) return false;
    give_name(feature, name);
    return true;
}
