/*
 * Runs the dialog in which the user picks a loaded part, one of its occurrences, or a file. While
 * it is up, the handlers of PartChooser keep the list row, the name field, the graphic selection
 * and the selected occurrence in step; the last of these is kept outside the class. The caller's
 * choice is filled in after the dialog has returned, when run hands over to choose_file,
 * take_root_of or take_choice. Apply passes the choice to the caller's callback and shows the
 * dialog again. Chosen parts go to a list of recent files that outlives the dialog.
 */
#include "src/menus/part_chooser.h"

#include <algorithm>
#include <optional>

#include "corebase/l10n.h"
#include "layerdesk/selected_occurrence.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "src/menus/chooser.h"
#include "src/menus/part_file.h"
#include "src/menus/part_list.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/selection/sel.h"

using namespace QDS::Menus;

namespace {

// ---- Recent parts, the latest first ----
std::vector<std::string> recent_files;  // of a part that has none yet, its name

// Moves a known file to the front instead of listing it twice; an eleventh drops the oldest. file
// must not refer to an element of recent_files, which the erase would shift.
void remember(const std::string& file) {
    constexpr std::size_t most = 10;
    std::erase(recent_files, file);
    recent_files.insert(recent_files.begin(), file);
    if (recent_files.size() > most) recent_files.pop_back();
}
// chosen may be a component as well as a part. It is the part that is remembered, and nothing if
// there is none.
void remember(tag_t chosen) {
    const tag_t part = MENU__ask_part_of_entry(chosen);
    const std::string file = PART_ask_filename_of_part(part);
    if (part) remember(file.empty() ? PART_name_for_display(part) : file);
}

// Without its folder, unless another open part has that name.
std::string name_to_offer(const std::string& file) {
    // With /a/wing.prt and /b/wing.prt both open, each is offered with its folder; with just one
    // of them open, the leaf name is enough. The first comparison keeps a part from being its own
    // twin.
    const auto is_twin = [&](tag_t part) {
        const std::string other = PART_ask_filename_of_part(part);
        return other != file && PART_compare_leaf(other, file) == 0;
    };
    return std::ranges::any_of(PART_ask_parts(), is_twin) ? file : PART_name_for_display(PART_leaf_name, file);
}

MT_rows ask_recent_names() {  // and forgets the parts that are closed
    MT_rows names;
    // The predicate does two jobs: it collects the names that are kept and has the others erased.
    // This works because it is applied exactly once to each element.
    std::erase_if(recent_files, [&](const std::string& recent) {
        std::string file;
        const std::string name = name_to_offer(recent);
        if (!MENU__validate_part_name(name, &file, false) ||
            MENU__resolve_part_name(name, file, false, {}).index == MENU_no_match)
            return true;
        names.push_back(name);
        return false;
    });
    return names;
}

// ---- The dialog ----
constexpr const char* blank = " ";
constexpr const char* part_refused = "The part selected is not valid for this operation.";

class PartChooser {
public:
    PartChooser(const MENU_sel_part_request_s& request, MENU_part_choice_s* choice);
    PartChooser(const PartChooser&) = delete;
    ~PartChooser();
    MENU_return_code_t run();

private:
    // These values travel through mtEndEventLoop beside MT_OK, MT_BACK, MT_CANCEL and MT_APPLY,
    // and run tells them apart by value, so they must not coincide with those.
    enum Response { first_button, second_button };

    bool accepts(tag_t part) const { return !m_request.filter || m_request.filter(false, part, m_request.filter_data); }
    std::optional<int> ask_selected_row() const;
    std::optional<int> find_row(tag_t object) const;
    bool is_listed(const std::string& name) const;
    std::optional<MENU_match_s> resolve_name(tag_t preferred = NULL_TAG) const;

    int show();
    MT_items make_items();
    void start(DLG_cb_data_s* dialog);
    void reload_list();
    void allow_ok(bool allowed);
    void update_buttons();
    void show_name(const std::string& name);
    void mark_row(tag_t object);
    void select_only(tag_t occurrence);

    void on_list(bool double_click);
    tag_t ask_object(const MENU_match_s& match) const;
    void on_name();
    void on_move(tag_t occurrence);
    bool filter_pick(SEL_selected_object_s* object) const;
    void on_pick();

    MENU_return_code_t choose_file();
    void take_root_of(tag_t part);
    bool is_row_of_namesakes(int row) const;
    bool take_choice();
    bool take_name(const MENU_match_s& match);
    void take_row(int row);
    bool take_selected_occurrence();

    // Held by reference, so the request has to outlive the chooser; a temporary in the call to
    // MENU__select_part_dialog does.
    const MENU_sel_part_request_s& m_request;
    MENU_part_choice_s& m_choice;
    // What the caller passed in. The constructor moves it out of the choice, which is thereby
    // empty until something is taken.
    const MENU_part_choice_s m_initial;
    // Collected once per chooser, so a part remembered on Apply is not offered by name before the
    // next one.
    const MT_rows m_recent_names = ask_recent_names();
    // Its tags and names run in parallel, and a row number of m_list is an index into both. Each
    // new listing therefore makes earlier row numbers invalid.
    MENU_part_list_s m_parts;
    NameList m_list{[this](bool double_click) { on_list(double_click); }};
    QDUI_selection_s m_selection;
    std::string m_name;
    std::optional<int> m_first_row;  // selected when the dialog comes up
    // m_can_ok outlives a single showing and sets the OK button when the dialog comes up again
    // after Apply.
    bool m_can_ok = false, m_was_shown = false;
    bool m_has_owner = false, m_has_component = false;  // the selected occurrence
    DLG_cb_data_s* m_dialog = nullptr;
};

PartChooser::PartChooser(const MENU_sel_part_request_s& request, MENU_part_choice_s* choice)
    : m_request(request), m_choice(*choice), m_initial(std::exchange(*choice, {})) {
    // Must be filled before find_row and is_listed, which search it.
    m_parts = MENU__list_parts(request.filter, request.filter_data);
    // An initial part that the filter refuses counts as none, and the most recent name that can be
    // matched is proposed instead. If there is no such name either, the field gets the blank,
    // which on_name and the test below treat as no name.
    if (m_initial.part && accepts(m_initial.part)) {
        const bool with_extension = PART_ask_part_desc_style() == PART_style_with_extension;
        m_name = PART_name_for_display(with_extension ? PART_leaf_name : PART_simple_name, m_initial.part);
        m_first_row = find_row(m_initial.part);
    } else {
        const auto listed = std::ranges::find_if(m_recent_names, [this](auto& name) { return is_listed(name); });
        m_name = listed == m_recent_names.end() ? blank : *listed;
    }
    m_can_ok = !m_name.empty() && m_name != blank;

    SEL_set_defaults(
        &m_selection, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION, 0,
        [this](SEL_selected_object_s* object, auto*) { return filter_pick(object); },
        [this](auto*, auto*) { on_pick(); });
}

PartChooser::~PartChooser() {
    SEL_free_list(&m_selection.selected, m_request.release_highlight);
    if (!MENU__lists_components()) MENU_clear_selected_occurrence();  // else the caller asks which one it was
}

// Shows the dialog until something ends it: a button, a file, OK with a valid choice, or leaving
// it. A choice that take_choice refuses and an Apply both lead to another showing.
MENU_return_code_t PartChooser::run() {
    // Without parts the dialog still makes sense if it can choose a file.
    if (m_parts.tags.empty() && !m_request.chooses_file) {
        mtMessage(m_request.title, {"There are no suitable parts that can be selected for this operation."});
        return MENU_CANCEL;
    }
    while (true) {
        const int response = show();
        if (response == MT_BACK || response == MT_CANCEL) {
            // Done here because the destructor removes the highlighting just when the request asks
            // for it.
            SEL_unhighlight_list(&m_selection.selected);
            MENU_clear_selected_occurrence();
            return to_return_code(response);
        }
        // The first button has three meanings: it chooses a file if the request allows that, and
        // otherwise takes the displayed part or the work part, depending on the preference.
        // make_items labels it by the same rule.
        if (response == first_button && m_request.chooses_file) return choose_file();
        if (response == first_button || response == second_button) {
            const bool displayed = response == second_button || m_request.preference == MENU_offer_displayed_part;
            take_root_of(displayed ? CONTEXT_ask_root_part() : CONTEXT_ask_work_part());
            if (response == first_button) remember(m_choice.part);
            return MENU_OK;
        }
        // Noted before take_choice so that the next showing starts on the same row; take_choice
        // clears it if the list had to be renewed.
        m_first_row = ask_selected_row();
        if (!take_choice()) continue;
        if (response == MT_OK) return MENU_OK;
        // Reached on MT_APPLY, for which make_items adds an item just if there is a callback, so
        // apply is not null here.
        m_request.apply(m_choice.occurrence, m_choice.part);
    }
}

// ---- Finding ----
std::optional<int> PartChooser::ask_selected_row() const {
    // If several rows are selected the last one counts; on_list then reduces the selection to it.
    const std::vector<int> rows = m_list.ask_selected();
    return rows.empty() ? std::nullopt : std::optional(rows.back());
}

// Of a part or a component: its own row, else that of its part.
std::optional<int> PartChooser::find_row(tag_t object) const {
    // If the list holds component B1 and object is B2, another component of the same part, the
    // first search fails and the second returns the row of B1.
    const auto& tags = m_parts.tags;
    auto row = std::ranges::find(tags, object);
    // The test of part keeps an object without a part from matching a row that has none either.
    if (const tag_t part = MENU__ask_part_of_entry(object); part && row == tags.end())
        row = std::ranges::find(tags, part, MENU__ask_part_of_entry);
    return row == tags.end() ? std::nullopt : std::optional(static_cast<int>(row - tags.begin()));
}

bool PartChooser::is_listed(const std::string& name) const {
    std::string file;
    if (!MENU__validate_part_name(name, &file, false)) return false;
    const int match = MENU__resolve_part_name(name, file, false, m_parts).index;
    // The displayed part is reported by a special negative index and need not be in the list, so
    // the filter has to be asked about it here.
    return match >= 0 || (match == MENU_is_displayed_part && accepts(CONTEXT_ask_root_part()));
}

// An empty result differs from MENU_no_match: the first means that the field holds no valid name,
// the second that a valid name fits nothing. preferred is the occurrence to favour where the name
// allows for several.
std::optional<MENU_match_s> PartChooser::resolve_name(tag_t preferred) const {  // nothing for what is no name
    std::string file;
    if (!MENU__validate_part_name(m_name, &file, true)) return std::nullopt;
    return MENU__resolve_part_name(m_name, file, true, m_parts, preferred);
}

// ---- Showing ----
int PartChooser::show() {
    // Scoped to the dialog, since reload_list fills a list that exists just while the dialog is
    // up.
    const WorkOccurrenceListener listener("MenuSelectPartContextEventListener", [this] { reload_list(); });
    return mtDialogExtended(m_request.cue, m_request.title, make_items());
}

// Called for each showing, so that labels, sensitivity and the OK button follow the present
// displayed part, work part and m_can_ok.
MT_items PartChooser::make_items() {
    const MENU_sel_part_pref_t offered = m_request.preference;
    const char* first_label = m_request.chooses_file                 ? "Choose Part File"
                              : offered == MENU_offer_displayed_part ? "Displayed Part"
                                                                     : "Work Part";
    // step moves the selected occurrence up or down and returns the new one, which on_move then
    // shows.
    const auto move_by = [this](tag_t (*step)()) {
        return MT_on(MT_ACTIVATED, [=, this](auto*, auto*) { on_move(step()); });
    };
    const auto ends_with = [](Response response) {
        return MT_on(MT_ACTIVATED, [=](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, response); });
    };
    MT_items items{
        {MT_BUTTON, first_label, ends_with(first_button), MT_attribute(MT_VISIBLE, offered != MENU_offer_neither),
         MT_attribute(MT_SENSITIVE, m_request.chooses_file || CONTEXT_ask_work_part())},
        {MT_BUTTON, "Displayed Part", ends_with(second_button), MT_attribute(MT_VISIBLE, offered == MENU_offer_both),
         MT_attribute(MT_SENSITIVE, CONTEXT_ask_root_part() != NULL_TAG)},
        {MT_LABEL, "Choose loaded part"},
        {MT_TREE},
        {MT_COMBO_BOX, "Part name", &m_name, m_recent_names, MT_on(MT_ACTIVATED, [this](auto*, auto*) { on_name(); })},
        {MT_SEPARATOR},
        {MT_BUTTON, "Select Owner", MT_enabled_if([this] { return m_has_owner; }), move_by(MENU_set_selected_parent)},
        {MT_BUTTON, "Select Component", MT_enabled_if([this] { return m_has_component; }),
         move_by(MENU_set_selected_child)},
        {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
        nav_buttons(m_can_ok)};
    if (m_request.apply)
        items.push_back({MT_APPLY_CB, [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_APPLY); }});
    // Without a displayed part there is nothing to pick from; select_only leaves the selection
    // empty in that case too.
    if (CONTEXT_ask_root_part()) items.push_back({MT_SELECTION, "", &m_selection});
    return items;
}

void PartChooser::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    m_list.fill(MT_find_tree(dialog), MENU__label_entries(m_parts));
    if (m_first_row) m_list.select_only({*m_first_row});
    allow_ok(m_can_ok);
    update_buttons();
    // The rest sets the selected occurrence for the first showing. After an Apply the one the user
    // left is kept.
    if (std::exchange(m_was_shown, true)) return;
    // The name alone may not tell which part the row means.
    const tag_t first = m_first_row ? MENU_get_occ_from_list_entry(*m_first_row, m_parts.tags.data()) : NULL_TAG;
    // A row that yields no occurrence gives no match at all, so the name can't bring in an
    // occurrence of another part. Without a row the name alone is resolved.
    const auto match = m_first_row && !first ? std::nullopt : resolve_name(first);
    const tag_t occurrence = match ? match->occurrence : NULL_TAG;
    // The caller may have selected which of the part's occurrences is meant.
    if (OCC_ask_prototype_of_occ(occurrence) != OCC_ask_prototype_of_occ(MENU_ask_selected_occurrence()))
        MENU_set_selected_occurrence(occurrence);
}

// m_parts is renewed before the list is filled, because the handlers use row numbers as indices
// into it.
void PartChooser::reload_list() {
    m_parts = MENU__list_parts(m_request.filter, m_request.filter_data);
    m_list.fill(MT_find_tree(m_dialog), MENU__label_entries(m_parts));
}

void PartChooser::allow_ok(bool allowed) {
    m_can_ok = allowed;
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, allowed);
    // Apply needs the caller's callback as well as a valid choice.
    mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, allowed && m_request.apply);
}

// The items made with MT_enabled_if read these two flags, so this has to follow each change of the
// selected occurrence. With none selected both buttons are off.
void PartChooser::update_buttons() {
    const bool has_one = MENU_ask_selected_occurrence();
    m_has_owner = has_one && !MENU_is_selected_highest();
    m_has_component = has_one && !MENU_is_selected_lowest();
}

void PartChooser::show_name(const std::string& name) {
    // The item is found by the address of the variable that it edits.
    mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_name), &name);
}

// An object without a row, or a null one, clears the row and disables OK. on_name has to set OK
// again afterwards for that reason.
void PartChooser::mark_row(tag_t object) {
    const std::optional<int> row = find_row(object);
    m_list.select_only(row ? std::vector{*row} : std::vector<int>());
    allow_ok(row.has_value());
}

// Leaves at most one object in the selection. An object outside the displayed part is selected but
// not highlighted.
void PartChooser::select_only(tag_t object) {
    SEL_free_list(&m_selection.selected);
    if (!object || !CONTEXT_ask_root_part()) return;
    SEL_add_tag_to_list(&m_selection.selected, object);
    if (PART_ask_part_of_object(object) == CONTEXT_ask_root_part()) DSS_HILT_highlight_object(object);
}

// ---- What the user does ----
void PartChooser::on_list(bool double_click) {
    const std::optional<int> row = ask_selected_row();
    // Without a row OK goes off, while the name and the selected occurrence stay as they were.
    allow_ok(row.has_value());
    if (!row) return;
    m_list.select_only({*row});
    // Ending the loop doesn't end this handler; the occurrence and the name still have to be set
    // for take_choice.
    if (double_click) mtEndEventLoop(m_dialog, MT_OK);
    const tag_t occurrence = MENU_set_selected_occurrence(MENU_get_occ_from_list_entry(*row, m_parts.tags.data()));
    update_buttons();
    show_name(m_parts.names[*row]);
    // On a double click the graphic selection is left alone if there is an occurrence; without
    // one, it is emptied in either case.
    if (!occurrence || !double_click) select_only(occurrence);
}

tag_t PartChooser::ask_object(const MENU_match_s& match) const {  // a part, where it has no occurrence
    // The displayed part has a negative index and is dealt with first. Any other negative index
    // yields the occurrence as it is, so tags is never indexed with one.
    if (match.index == MENU_is_displayed_part) return CONTEXT_ask_root_part();
    return match.occurrence || match.index < 0 ? match.occurrence : m_parts.tags[match.index];
}

void PartChooser::on_name() {
    const std::optional<MENU_match_s> match = resolve_name();
    if (match) mark_row(ask_object(*match));
    // The blank stands for an empty field and leaves the selected occurrence alone; any other text
    // replaces or clears it.
    if (m_name != blank) MENU_set_selected_occurrence(match ? match->occurrence : NULL_TAG);
    // Overrides what mark_row has set, because the displayed part can match without having a row.
    allow_ok(match && match->index != MENU_no_match);
    update_buttons();
}

void PartChooser::on_move(tag_t occurrence) {
    // Null means that the step led nowhere; then just the buttons are brought up to date.
    if (occurrence) {
        show_name(PART_name_for_display(PART_leaf_name, OCC_ask_part_of_part_occ_tol(occurrence)));
        mark_row(occurrence);
        select_only(occurrence);
    }
    update_buttons();
}

bool PartChooser::filter_pick(SEL_selected_object_s* object) const {
    if (m_parts.tags.empty()) return false;
    if (!OCC_is_occurrence(object->tag)) return object->type == RM_component;
    const tag_t selected = m_selection.selected.empty() ? NULL_TAG : m_selection.selected.back().tag;
    // A pick inside the selected occurrence stays with it: if assembly A is selected and contains
    // B, a pick on B yields A again. Otherwise the pick becomes the part occurrence that it
    // belongs to.
    const bool is_within = OCC_is_descendant_of_part_occ(object->tag, selected);
    *object = SEL_make_selected_object(is_within ? selected : OCC_ask_part_occurrence(object->tag));
    return true;
}

void PartChooser::on_pick() {
    // Copied before select_only empties the list that it comes from.
    const tag_t object = m_selection.selected.empty() ? NULL_TAG : m_selection.selected.back().tag;
    const tag_t part = PART_ask_part_of_object(object);
    std::string name;
    tag_t chosen = NULL_TAG;
    select_only(object);
    if (!object) {
        MENU_clear_selected_occurrence();
    } else if (OCC_is_occurrence(object)) {
        // An occurrence whose part isn't loaded leaves name and chosen empty, so the row is
        // cleared and OK goes off below.
        if (OCC_is_part_of_part_occ_loaded(object)) {
            name = PART_name_for_display(PART_leaf_name, OCC_ask_part_of_part_occ_tol(object));
            chosen = MENU_set_selected_occurrence(object);
        }
    } else if (accepts(part)) {
        MENU_clear_selected_occurrence();
        name = PART_name_for_display(PART_simple_name, part);
        chosen = part;
        // The root occurrence, if the part has one, is selected in place of the object that was
        // picked.
        if (const tag_t root = OCC_ask_root_of_occ_part(part)) select_only(root);
    } else {
        mtMessage("Select Part", {part_refused});
    }
    mark_row(chosen);
    show_name(name);
    update_buttons();
}

// ---- What comes of it ----
MENU_return_code_t PartChooser::choose_file() {
    SEL_free_list(&m_selection.selected);
    std::string file = m_initial.file;
    // Other ways of leaving the file box show as an empty name, since MENU__choose_part_file
    // clears it, and become MENU_BACK.
    if (MENU__choose_part_file(m_request.cue, &file, m_request.file_type) == MENU_CANCEL) return MENU_CANCEL;
    if (file.empty()) return MENU_BACK;
    if (m_request.open_chosen_file) {
        // A part that is already open is taken as it is, otherwise the file is loaded. The file
        // name is then asked of the part, as it can differ from the chosen one after a
        // translation.
        MENU__find_open_part(file, &m_choice.part);
        if (!m_choice.part) m_choice.part = MENU__load_part(file);
        if (!m_choice.part) return MENU_BACK;
        file = PART_ask_filename_of_part(m_choice.part);
    }
    remember(file);
    m_choice.file = file;
    return MENU_OK;
}

void PartChooser::take_root_of(tag_t part) { m_choice = {part, OCC_ask_root_of_occ_part(part)}; }

// The name alone doesn't tell parts from different folders apart.
bool PartChooser::is_row_of_namesakes(int row) const {
    // With a wing from /a and another from /b, and the row of the second selected, the name fits
    // both, so the row has to decide. If the user typed a different name, the row isn't among the
    // parts of that name and the name decides.
    const std::vector<tag_t> parts = MENU__find_parts_called(m_parts, m_name);
    return parts.size() > 1 && std::ranges::count(parts, MENU__ask_part_of_entry(m_parts.tags[row]));
}

// Tries the sources in order: a row among parts of the same name, the name field, the selected
// row, and last the selected occurrence. A false result leaves the user in the dialog.
bool PartChooser::take_choice() {
    std::optional<int> row = ask_selected_row();
    // A tag without a pointer belongs to a part that is gone. The new list is numbered afresh, so
    // the row found above must not be used any more.
    if (std::ranges::any_of(m_parts.tags, [](tag_t part) { return !TAG_ask_pointer_of_tag(part); })) {
        m_parts = MENU__list_parts(m_request.filter, m_request.filter_data);  // some were closed meanwhile
        m_first_row = row = std::nullopt;
    }
    if (row && is_row_of_namesakes(*row)) {
        take_row(*row);
    } else if (const auto match = resolve_name(MENU_ask_selected_occurrence())) {
        if (!take_name(*match)) return false;
    } else if (row) {
        take_row(*row);
    } else {
        return take_selected_occurrence();
    }
    // The name or row may stand for a different occurrence of the same part; the one the user has
    // selected takes precedence, provided that it is of the chosen part.
    if (const tag_t selected = MENU_ask_selected_occurrence();
        selected && OCC_ask_part_of_part_occ_tol(selected) == m_choice.part)
        m_choice.occurrence = selected;
    remember(m_choice.part);
    return true;
}

bool PartChooser::take_name(const MENU_match_s& match) {
    m_choice.occurrence = match.occurrence;
    // A listed part comes from its row, the displayed part from the context, and anything else
    // from the matched occurrence. If that gives neither a part nor an occurrence, the name is
    // reported as not found.
    m_choice.part = match.index >= 0                        ? m_parts.tags[match.index]
                    : match.index == MENU_is_displayed_part ? CONTEXT_ask_root_part()
                                                            : OCC_ask_part_of_part_occ_tol(match.occurrence);
    if (m_choice.occurrence || m_choice.part) return true;
    std::string file;
    // Repeated just to get the file name for the message.
    MENU__validate_part_name(m_name, &file, false);
    const QDS::UString text =
        QDS::System::L10N::Localize("menu_select_part", "Native Mode Select Part", "No part found to match name %s",
                                    "File Select No user selection");
    mtErrorDialog(m_request.title, {QDS::UString::format(text.to_locale().c_str(), file.c_str()).to_locale()});
    return false;
}

void PartChooser::take_row(int row) {
    // The entry of a row may be a component, so the part is asked for and the occurrence is found
    // separately.
    m_choice = {MENU__ask_part_of_entry(m_parts.tags[row]), MENU_get_occ_from_list_entry(row, m_parts.tags.data())};
}

bool PartChooser::take_selected_occurrence() {
    const tag_t selected = MENU_ask_selected_occurrence(), part = OCC_ask_part_of_part_occ_tol(selected);
    if (!selected) return true;
    // The selected occurrence need not come from the filtered list, so the filter has to be
    // applied here.
    if (!accepts(part)) {
        mtMessage(m_request.title, {part_refused});
        return false;
    }
    m_choice = {part, selected};
    return true;
}

}  // namespace

MENU_return_code_t MENU__select_part_dialog(const MENU_sel_part_request_s& request, MENU_part_choice_s* choice) {
    // The chooser is a temporary, so its destructor has released the selection before the caller
    // looks at the choice.
    return PartChooser(request, choice).run();
}
