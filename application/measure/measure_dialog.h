// What the measure dialogs share: the working record, the selection, the result, and keeping it in the part. Each kind
// of measurement derives from it, in a file of its own.
#pragma once
#include "application/measure/requirement.h"
#include "gaugework/rules.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_intent.h"

void edit_measure(FEATURE_RECORD* feature);  // by the command that measures such

class MeasureDialog {
public:
    MeasureDialog(const MeasureDialog&) = delete;
    virtual ~MeasureDialog();

protected:
    // The type stands in where the caller has asked for the general measurement.
    MeasureDialog(const UIFW_start_s& start, DLOG_measurement_types type);
    int run(const char* title, MT_items items);  // with the kind's own items before the shared ones
    void measure(DLG_cb_data_s* dialog);
    void show(DLG_cb_data_s* dialog);
    auto on_change() {
        return MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { measure(dialog); });
    }

    bool has_stored_measure() const { return m_edits || m_record.caller->measure; }
    bool has_result() const;
    std::string write_value() const;                                 // the caller's, with its unit
    std::string write_point(const QDS::Math::Point3& point) const;   // that is in the result's unit
    static std::string write_place(const QDS::Math::Point3& place);  // where the displayed part has it
    static std::string write_result(const char* label, double value, tag_t unit);
    static std::string write_below(const std::vector<std::string>& remarks);
    static std::string ask_symbol(tag_t unit);
    static bool is_only_a_direction(tag_t object);                   // a coordinate system or a kept vector
    static std::vector<tag_t> ask_away(std::vector<tag_t> objects);  // those that exist, but can't be measured for now
    void give_collector(int set, std::vector<tag_t> members);
    void keep_unloaded();  // in a kind whose picks are the whole measure

    // ---- What differs between the kinds ----
    virtual std::string ask_refusal(tag_t object) const = 0;  // of a pick: "it is no face"; nothing when it is taken
    virtual void take_gesture() {}                            // m_picks has changed
    virtual bool takes_curves() const { return false; }       // any number of them, by the user's rule
    virtual bool takes_faces() const { return false; }
    virtual int ask_set() const { return 0; }            // that the picks under these rules go to
    virtual void compute() = 0;                          // from what the user has given
    virtual std::string prompt() const = 0;              // nothing when all is given
    virtual std::string describe() const = 0;            // the result
    virtual bool has_ruler() const { return false; }     // between two places, where a line can stay
    virtual bool is_on_screen() const { return false; }  // what is measured belongs to the view
    virtual bool has_label() const;
    virtual bool can_be_kept() = 0;
    virtual std::string describe_keeping() const { return ""; }  // what the user may miss in a kept one
    virtual bool gives_number() const { return false; }  // to an expression whose part can't follow what is measured
    virtual tag_t ask_other() const;                     // a measured object that the work part can't follow
    virtual bool can_be_checked() { return can_be_kept(); }  // by a requirement, which a number alone can't have
    virtual std::string ask_obstacle() const;                // why it can't
    // Makes the collectors and points that a measure needs; they are undone unless it is kept. 0, or an error code.
    virtual int prepare() { return 0; }
    virtual bool commit(DLG_cb_data_s* dialog) = 0;

    DLOG__measurement_data_s m_record;
    QDUI_selection_s m_picks;
    SEL_intent m_intent{&m_picks};
    void (*m_list)(DLOG__measurement_data_s*) = nullptr;  // writes the information, if the kind has any

private:
    MT_items make_items();
    void set_up_picks();
    void note_rules();
    MT_item_s requirement_button(const char* label, bool existing);
    tag_t ask_stored_measure() const {
        const DLOG_measurement_data_t& caller = *m_record.caller;
        return caller.feature ? caller.feature->tag() : caller.measure;
    }
    std::string name_objects() const;
    std::vector<tag_t> ask_measured() const;
    std::string write_outcome();  // the result, or why there is none or it can't be kept
    void list();
    void show_annotation(DLG_cb_data_s* dialog);
    int annotate();
    std::string only_annotate(DLG_cb_data_s* dialog);
    int delete_unused_helpers() const;
    std::string keep(DLG_cb_data_s* dialog);
    bool finish(DLG_cb_data_s* dialog);

    const bool m_edits;
    bool m_is_starting = false;         // what was picked before is being taken over
    bool m_touched = false;             // the user has changed what is measured, or how
    bool m_keep = m_edits;              // in the part, where it follows the model
    int m_wanted_annotation = 0;        // what is to stay: the bits of a feedback_choice
    bool m_labels_requirement = false;  // a label, too: it tells whether the requirement is met
    int m_annotation = 0;               // what of it the present measurement can have
    tag_t m_collectors[2] = {};         // of the edited measure
    std::vector<tag_t> m_unloaded;      // what it measures and nobody can pick now, since its part isn't loaded
    std::vector<tag_t> m_points;        // smart points of the edited measure
    MeasureRequirements m_requirements;
    std::vector<SCALAR_rule_s> m_rules;   // under which the objects were picked
    std::optional<UNDO_change> m_checks;  // what was required of a stored measure; goes at Cancel
};

// For a SessionStep.
template <class Dialog> void register_measure_command(const char* name) {
    UIFW_register_command(name, [](const UIFW_start_s& start) { return Dialog(start).run(); });
}
