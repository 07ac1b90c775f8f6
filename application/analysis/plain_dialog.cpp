/*
 * Runs the dialog of one analysis, whose settings and kind-specific steps come from the caller as
 * functions in an AnalysisRun. AnalysisItems turns settings into dialog items that point straight
 * at the caller's values, and Dialog holds the picks, the undo step and the analysis. Picks and
 * changed settings both end in Dialog::change, which creates the analysis at the first target and
 * from then on writes targets, guides and settings into it. The start callback has to come first,
 * since it supplies the dialog handle that change needs. OK and Apply keep the open undo step.
 */
#include "application/analysis/plain_dialog.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "corebase/text.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "occtree/as_shown.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/named_planes.h"
#include "shapeaid/unit_label.h"
#include "shapeaid/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

// ---- Items ----
template <class... Parts> void AnalysisItems::add(int kind, std::string label, Rule shown, Parts... parts) {
    // The common change callback goes last, after callbacks brought along in parts, so that a
    // button or plane has done its work before the analysis is stored.
    MT_item_s item{static_cast<MT_item_kind>(kind), std::move(label), parts..., m_on_change};
    item.shown_if.holds = std::move(shown);
    m_items.push_back(std::move(item));
}

void AnalysisItems::toggle(const char* label, bool* value, Rule shown) {
    add(MT_TOGGLE, label, std::move(shown), value);
}
// The rows must not be empty, as the clamp needs an upper bound of at least 0. With four rows a
// stored 7 becomes 3.
void AnalysisItems::menu(const char* label, int* value, MT_rows rows, Rule shown) {
    *value = std::clamp(*value, 0, static_cast<int>(rows.size()) - 1);
    // Rows without a text are hidden rather than removed, so the others keep their numbers: of
    // "A", "" and "C", the last is still 2. This has to be worked out before rows is moved away
    // below.
    std::set<int> hidden;
    for (int row = 0; row < std::ssize(rows); ++row)
        if (rows[row].empty()) hidden.insert(row);
    add(MT_OPTION_MENU, label, std::move(shown), value, std::move(rows));
    m_items.back().hidden_rows = std::move(hidden);
}
void AnalysisItems::integer(const char* label, int* value, int least, int most, Rule shown) {
    add(MT_INTEGER, label, std::move(shown), value);
    m_items.back().spin = MT_spin_options_s{double(least), double(most), 1};
    // The value is clamped before the analysis takes it, because also puts its action ahead of the
    // change callback.
    also([=] { *value = std::clamp(*value, least, most); });
}
void AnalysisItems::real(const char* label, double* value, Rule shown) { add(MT_REAL, label, std::move(shown), value); }
void AnalysisItems::percent(const char* label, double* value) {
    real(label, value);
    also([=] { *value = std::clamp(*value, 0., 100.); });
}
void AnalysisItems::length(const char* label, double* value, Rule shown) {
    measure(
        label, [] { return 1; }, value, std::move(shown));
}
void AnalysisItems::measure(const char* label, std::function<int()> ask_power, double* value, Rule shown) {
    real(label, value, std::move(shown));
    // The label is asked for anew, since the power can depend on another setting. The lambda keeps
    // only the pointer to the label, so its text must outlive the dialog.
    m_items.back().text_of.ask = [=] { return UI_label_length(label, ask_power()); };
}
void AnalysisItems::color(const char* label, int* value, Rule shown) {
    add(MT_COLOR_BUTTON, label, std::move(shown), value);
}
void AnalysisItems::angle(const char* label, std::string* formula, Rule shown) {
    add(MT_TEXT, label, std::move(shown), formula);
    // Both callbacks below hold a copy of this lambda, so the last accepted formula sits behind a
    // shared pointer; separate copies would drift apart. If "30" was accepted and the next entry
    // is no angle, the text returns to "30". An empty formula is accepted too.
    const auto take = [=, valid = std::make_shared<std::string>(*formula), change = m_on_change.call](
                          DLG_cb_data_s* dialog, QDUI_value_cb_s* event) {
        if (!formula->empty() && !AO_is_angle(*formula)) {
            mtStatusAreaImmediate(UString::format(nat110("\"%s\" is no angle."), *formula).to_locale());
            *formula = *valid;
        }
        *valid = *formula;
        // The change callback is called by hand because the assignment below replaces the list
        // that add had put it into.
        return change(dialog, event);
    };
    m_items.back().callbacks = {MT_on(MT_ACTIVATED, take), MT_on(MT_LEFT, take)};  // not while it is typed
}
void AnalysisItems::button(const char* label, std::function<void()> act, Rule shown) {
    add(MT_BUTTON, label, std::move(shown), MT_on(MT_ACTIVATED, [act = std::move(act)](auto*, auto*) { act(); }));
}

void AnalysisItems::plane(const char* label, std::function<Math::Vector3()> ask_normal,
                          std::function<void(const Math::Transform&)> set, Rule shown) {
    // The item gets a bare pointer to this number, and the callback's copy of the shared pointer
    // keeps it alive after this method returns.
    const auto choice = std::make_shared<int>(UI_name_plane(ask_normal()));
    // Captures the address of the ground tag instead of this, because the AnalysisItems object is
    // gone by the time the dialog runs.
    const MT_on choose(MT_CHANGED, [=, ground = &m_ground](DLG_cb_data_s* dialog, auto*) {
        // If no plane comes back, set isn't called, and the menu returns to the name that fits the
        // present normal.
        if (const auto chosen = UI_ask_named_plane(*choice, ground)) set(*chosen);
        *choice = UI_name_plane(ask_normal());
        MT_show_values(dialog);
    });
    add(MT_OPTION_MENU, label, std::move(shown), choice.get(), MT_rows(UI_ask_plane_names()), choose);
}

// Inserting at the front lets a correction run before the analysis is stored. Of two actions added
// to one item, the later one runs first. There must be an item already.
void AnalysisItems::also(std::function<void()> act) {
    std::vector<MT_on>& callbacks = m_items.back().callbacks;
    callbacks.insert(callbacks.begin(), MT_on(MT_CHANGED, [act = std::move(act)](auto*, auto*) { act(); }));
}

void AnalysisItems::need_picks() {
    m_items.back().enabled_if.holds = [ask = ask_analysis] { return ask() != nullptr; };
}

// ---- The dialog ----
namespace {

class Dialog {
public:
    // The run is kept by reference and must outlive the dialog. Settings fit themselves to the
    // targets only for a new analysis.
    Dialog(const AnalysisRun& run, const UIFW_start_s& start) : m_run(run), m_edits(start.edits), m_fits(!start.edits) {
        for (auto [picks, selection] : {std::pair{&run.targets, &m_targets}, {&run.guides, &m_guides}}) {
            selection->mask = GIT_GCB_CLASS_LIKE_SELECTION;
            selection->scope = SEL_SCOPE_WORK_PART;
            selection->filter = picks->filter;
            selection->filter_procedure = UI_unpick_faces;
        }
        m_targets.callback = [this](auto*, auto*) { take_pick(); };
        m_guides.callback = [this](auto*, auto*) {
            UI_replace_by_faces(&m_guides.selected);
            change();
        };
        // Keeps the tag and not the pointer, so analysis() looks the object up afresh each time.
        if (start.edits) m_analysis = static_cast<AO*>(start.object)->tag();
    }
    Dialog(const Dialog&) = delete;
    // Highlighting is taken off before the list is freed, as the list tells which objects are lit.
    ~Dialog() {
        for (QDUI_selection_s* selection : {&m_targets, &m_guides}) {
            SEL_unhighlight_list(&selection->selected);
            SEL_free_list(&selection->selected);
        }
    }

    int run() {
        // The undo step opens before the analysis is loaded, because loading already changes it by
        // ForgetGone.
        begin_step();
        if (m_edits) take_analysis(analysis());
        const int response = mtDialogExtended("Select what to analyze", m_run.title, items());
        if (response == MT_OK) m_change->keep();
        m_change.reset();
        // After an Apply, Cancel still returns MT_OK, since the applied work stays.
        return m_has_applied ? MT_OK : response;
    }

private:
    void begin_step() { m_change.emplace(m_run.title, m_edits ? UNDO_hidden : UNDO_visible); }

    MT_items items() {
        MT_items items{
            {MT_SELECTION, m_run.targets.label, &m_targets, MT_shown_if([this] { return !m_picks_guides; })}};
        if (m_run.guides.label) {
            items.push_back(
                {MT_SELECTION, m_run.guides.label, &m_guides, MT_shown_if([this] { return m_picks_guides; })});
            items.push_back({MT_TOGGLE, std::string("Select ") + m_run.guides.label, &m_picks_guides,
                             MT_shown_if([this] { return takes_guides(); })});
        }
        // Only the settings' items use this callback. Picking targets doesn't, so it leaves the
        // fitting on.
        const MT_on on_change(MT_ANY_REASON, [this](auto*, auto*) {
            m_fits = false;
            change();
        });
        AnalysisItems settings(
            items, on_change, [this] { return ask_shown(); }, m_ground);
        m_run.add_items(settings);
        items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }});
        items.push_back({MT_OK_CB, [this](auto*, auto*) { return finish(); }});
        items.push_back({MT_APPLY_CB, [this](auto*, auto*) { apply(); }});
        return items;
    }

    void start(DLG_cb_data_s* dialog) {
        m_dialog = dialog;
        if (!analysis()) {
            // A new analysis starts from what was picked before the dialog opened; an edited one
            // has its targets from take_analysis.
            SEL_inherit_persistent_list(&m_targets);
            UI_replace_by_faces(&m_targets.selected);
        }
        change();
    }
    void show_buttons() {
        for (const MT_nav_button button : {MT_OK_BUTTON, MT_APPLY_BUTTON})
            mtChangeNavButtonSensitivity(m_dialog, button, ask_shown() != nullptr);
    }

    bool takes_guides() const { return m_run.guides.label && (!m_run.takes_guides || m_run.takes_guides()); }

    // ---- The analysis ----
    AO* analysis() const { return TAG_ask<AO>(m_analysis); }
    // An analysis whose targets were all deselected still exists but counts as not shown, which
    // greys out OK and Apply.
    AO* ask_shown() const { return analysis() && !analysis()->GetTargets().empty() ? analysis() : nullptr; }

    void take_analysis(AO* edited) {
        edited->ForgetGone();
        m_run.load(*edited);
        m_ground = OM_ask_object_tag(edited->GetGround());
        select(edited->GetTargets(), &m_targets);
        select(edited->GetGuides(), &m_guides);
    }
    static void select(const std::vector<RM_entity*>& entities, QDUI_selection_s* selection) {
        for (const RM_entity* entity : entities)
            SEL_add_tag_to_list(&selection->selected, OCC_ask_as_shown(CONTEXT_ask_work_occ(), entity->tag()));
        SEL_highlight_list(&selection->selected);
    }

    void keep_only(tag_t picked) {  // a place is on one object
        SEL_unhighlight_list(&m_targets.selected);
        SEL_free_list(&m_targets.selected);
        SEL_add_tag_to_list(&m_targets.selected, picked);
        SEL_highlight_list(&m_targets.selected);
    }
    void take_pick() {
        const SEL_gesture_s& gesture = m_targets.gesture;
        // Deselecting skips this block, so it neither moves the place nor replaces the targets.
        if (m_run.take_pick && SEL_is_select_gesture(gesture.code))
            if (const auto* target = PART_ask_shown<RM_entity>(gesture.object.tag)) {
                keep_only(gesture.object.tag);
                // The point is picked where the object is seen; the inverse transform takes it
                // back into the space of the object's part.
                m_run.take_pick({*target, PX_ask_seen_transform(gesture.object.tag).inverse()(gesture.object.point)});
            }
        UI_replace_by_faces(&m_targets.selected);
        change();
    }
    // What is picked and what the items hold go to the analysis. Without any target it waits for others.
    void change() {
        // When a setting stops using guides, the toggle for them disappears. Without this line the
        // target selection would stay hidden, with no way back to it.
        m_picks_guides = m_picks_guides && takes_guides();
        AnalysisObjects objects{SEL_ask_tags_in_list(&m_targets.selected), {}};
        if (takes_guides()) objects.guides = SEL_ask_tags_in_list(&m_guides.selected);
        if (m_run.arrange) objects = m_run.arrange(objects);
        if (!objects.targets.empty()) {
            // Fitting comes before creating, because create reads the settings that fit adjusts.
            if (m_run.fit && (m_fits || !analysis())) m_run.fit(objects.targets);
            if (!analysis()) m_analysis = OM_ask_object_tag(m_run.create(objects.targets));
        }
        // A new analysis passes through here as well, since create is given neither guides nor
        // ground.
        if (AO* changed = analysis()) {
            changed->SetTargets(objects.targets);
            changed->SetGuides(objects.guides);
            m_run.store(changed, m_ground);
        }
        MT_show_values(m_dialog);
        show_buttons();
    }

    bool finish() {
        const bool lacks_guides = takes_guides() && m_guides.selected.empty();
        return !analysis() || UI_finish_analysis(*analysis(), m_run.title, lacks_guides ? m_run.guides.label : "");
    }
    void apply() {
        if (!analysis() || !finish()) return;
        m_has_applied = true;
        // The step must be kept before begin_step, whose emplace destroys the old one.
        m_change->keep();
        begin_step();
        // An edited analysis stays in the dialog. A new one is let go of, so the next pick creates
        // another.
        if (m_edits) return;
        m_analysis = NULL_TAG;  // the next one has the same settings
        for (QDUI_selection_s* selection : {&m_targets, &m_guides}) {
            SEL_unhighlight_list(&selection->selected);
            SEL_free_list(&selection->selected);
        }
        m_picks_guides = false;
        show_buttons();
    }

    const AnalysisRun& m_run;
    const bool m_edits;
    std::optional<UNDO_change> m_change;  // since the last Apply
    bool m_has_applied = false, m_picks_guides = false;
    bool m_fits;  // the settings follow the targets, until the user changes one
    tag_t m_analysis = NULL_TAG, m_ground = NULL_TAG;
    QDUI_selection_s m_targets, m_guides;
    DLG_cb_data_s* m_dialog = nullptr;
};

}  // namespace

int run_analysis_dialog(const AnalysisRun& run, const UIFW_start_s& start) { return Dialog(run, start).run(); }
