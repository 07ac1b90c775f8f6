/*
 * Lets the user describe the records wanted of one class, and turns the entries into a query that
 * can be counted, listed or run on OK. The entry function at the end shows a new SearchCriteria
 * for each class until the user finishes or leaves. In a showing, make_items binds the dialog's
 * items to m_fields, recall fills these from the caller's record, and the callbacks read them back
 * through build_query. Counting stops at the query, while listing and OK may go on to
 * find_records. Result outlives the showings and hands the records to the caller.
 */
#include "qdutilsint/part_library/search_criteria.h"

#include <deque>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "defaultset/library_limit.h"
#include "qdutilsint/part_library/class_selection.h"
#include "src/part_library/internal.h"
#include "toolshelf/listwin.h"

using namespace QDS;

// change_class is a response of this dialog and must differ from the MT_ ones. fixed_items is the
// allowance for items other than the attributes' fields and the application's; remember indexes
// its arrays by item position, so it has to be large enough.
constexpr int change_class = 5, fixed_items = 26;

namespace {

// Where the records go. Those that were only listed make room for the next ones.
class Result {
public:
    // The place may hold something of the caller's; m_stored starts as null, so that is never
    // deleted here.
    explicit Result(RSET** place) : m_place(place) {}
    void store(std::unique_ptr<RSET> records) {
        // Frees only a set that an earlier call stored. The last one has no owner here and passes
        // to the caller, even if the dialog is cancelled afterwards.
        delete m_stored;
        m_stored = *m_place = records.release();
    }

private:
    RSET** const m_place;
    RSET* m_stored = nullptr;
};

// One showing of the dialog, for one class.
class SearchCriteria {
public:
    // An application that isn't enabled is treated as none, so the other methods need only test
    // m_application.
    SearchCriteria(ui_lib_search_crit_data_s* record, ui_lib_appl_cbf_data_s* application, QRY* query, Result& result)
        : m_record(record),
          m_application(application && application->enabled > 0 ? application : nullptr),
          m_query(query),
          m_result(result) {}
    // A query passed in by the caller is left alone; just the one made in build_query is deleted.
    ~SearchCriteria() { OM_delete_object(m_own_query); }
    int run();

private:
    struct Field {
        const char* attribute;
        std::vector<DBC_option_s> options{};  // none: the user types
        // The position among the dialog's items, under which recall and remember keep the value.
        int item = 0;
        std::string text{};
        // An index into options; -1 means that nothing is chosen.
        int choice = -1;
    };

    MT_items make_items();
    void add_fields(MT_items& items);
    void add_application_items(MT_items& items);
    void add_actions(MT_items& items);
    void recall();
    void remember() const;

    void set_units();
    void clear(DLG_cb_data_s* dialog);
    void count(DLG_cb_data_s* dialog);
    void list();
    bool accept();

    void add_condition(const Field& field) const;
    bool build_query();
    std::unique_ptr<RSET> find_records() const;

    ui_lib_search_crit_data_s* const m_record;
    const ui_lib_appl_cbf_data_s* const m_application;
    QRY* m_query;
    QRY_trans* m_own_query = nullptr;
    Result& m_result;

    // A deque leaves its elements in place when it grows at the end. In a vector, the addresses
    // already given to the items would become invalid.
    std::deque<Field> m_fields;  // the items are bound to them
    std::string m_query_text;
    int m_units_choice = 0;
    // 0 means that the application has added none; it can't be a real position, as a group item
    // comes before.
    int m_first_application_item = 0;
    int m_capacity = 0;  // how many items such a dialog may have
    std::string m_count_label = nat110("Count Matches");
    bool m_has_matches = false;
};

}  // namespace

static const char* query_error() { return nat110("Error in query string"); }

// ---- Items ----
void SearchCriteria::add_fields(MT_items& items) {
    // An attribute with options becomes a menu, the others a text field. The rows follow the order
    // of the options, so the chosen row is also the index of the option.
    for (const char* attribute : m_record->dbc->AskSearchAttributes(m_record->class_name)) {
        // The size before the push is the position of the item pushed below, so exactly one item
        // must follow for each field.
        Field& field = m_fields.emplace_back(
            Field{attribute, m_record->dbc->AskAttributeOptions(attribute), static_cast<int>(items.size())});
        const std::string label = m_record->dbc->AskAttributeLabel(attribute);
        MT_rows rows;
        for (const DBC_option_s& option : field.options) rows.push_back(option.label);
        if (rows.empty())
            items.push_back({MT_TEXT, label, &field.text});
        else
            items.push_back({MT_OPTION_MENU, label, &field.choice, rows});
    }
}

void SearchCriteria::add_application_items(MT_items& items) {
    if (!m_application || !m_application->items_cb) return;
    m_first_application_item = static_cast<int>(items.size());
    // The callback writes straight into the array, so the room has to be there before data() is
    // taken.
    items.resize(items.size() + UI_LIB_most_application_items);
    // Goes in as the first free position and comes back as the one behind the last item added:
    // with 12 items before and 3 added, it changes from 12 to 15.
    int end = m_first_application_item;
    m_application->items_cb(ui_lib_appl_cbf_data_s::add_items, m_application->items_cb_data, nullptr, items.data(),
                            &end);
    if (end < m_first_application_item || end > std::ssize(items))
        ERROR_internal(part_library::source, __LINE__, "The application has added too many items.");
    // Drops the places that the application didn't use.
    items.resize(end);
}

void SearchCriteria::add_actions(MT_items& items) {
    // Makes a bitmap button with its label beside it. The rule applies to the button, not to the
    // label.
    const auto add_button = [&](const char* bitmap, MT_item_s label, MT_on action, MT_enabled_if rule) {
        items.push_back({MT_BUTTON, "", MT_attribute(MT_BITMAP, bitmap), std::move(action), std::move(rule)});
        label.attributes.emplace_back(MT_IN_SAME_ROW);
        items.push_back(std::move(label));
    };
    const auto on_press = [](auto action) {
        return MT_on(MT_ACTIVATED, [action](DLG_cb_data_s* dialog, auto*) { action(dialog); });
    };
    items.push_back({MT_GROUP, nat110("Actions")});
    if (m_record->allow_change_class == 1)
        items.push_back({MT_BUTTON, nat110("Change Class"),
                         on_press([](DLG_cb_data_s* dialog) { mtEndEventLoop(dialog, change_class); })});
    // Listing becomes possible once a count has found something.
    add_button("information", {MT_LABEL, nat110("List Results")}, on_press([this](auto*) { list(); }),
               {[this] { return m_has_matches; }});
    add_button("reset", {MT_LABEL, nat110("Clear Query")}, on_press([this](auto* dialog) { clear(dialog); }), {});
    // The label is read through a function, so count changes the text by setting m_count_label.
    add_button("questionmark", {MT_LABEL, MT_text_of([this] { return m_count_label; })},
               on_press([this](auto* dialog) { count(dialog); }), {});
    items.push_back({MT_GROUP_END});
}

// The fields note their positions as they are added, so nothing may be inserted in front of them
// later.
MT_items SearchCriteria::make_items() {
    MT_items items = part_library::describe_class(*m_record->dbc, m_record->class_name, "qry");
    items.push_back({MT_GROUP, nat110("Search Parameters")});
    // A negative value leaves out the menu and doesn't touch the library's units.
    if (m_record->search_units >= 0) {
        // The menu runs the other way round from the record: inch is row 0 but search_units 1.
        // Other values count as millimeters, and set_units then writes them back as 0.
        m_units_choice = m_record->search_units == 1 ? 0 : 1;
        // Puts the units into the library even if the user doesn't open the menu.
        set_units();
        items.push_back({MT_OPTION_MENU, nat110("Library Units"), &m_units_choice,
                         MT_rows{nat110("Inch"), nat110("Millimeter")},
                         MT_on(MT_CHANGED, [this](auto*, auto*) { set_units(); })});
    }
    add_fields(items);
    add_application_items(items);
    if (m_record->allow_query_text == 1) {
        items.push_back({MT_GROUP, nat110("Additional Search Criteria")});
        items.push_back({MT_LABEL, nat110("Enter Query")});
        items.push_back({MT_TEXT, "", &m_query_text, MT_attribute(MT_IN_SAME_ROW)});
        items.push_back({MT_GROUP_END});
    }
    items.push_back({MT_GROUP_END});
    add_actions(items);
    items.push_back({MT_OK_CB, [this](auto*, auto*) { return accept(); }});
    items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 1, 1)});
    return items;
}

// ---- What the user entered the last time ----
void SearchCriteria::recall() {
    // These are references to the record's own vectors, so clearing them below empties texts and
    // choices too. The size checks in the loop then leave the fields at their defaults.
    const auto& [texts, choices] = std::tie(m_record->saved_texts, m_record->saved_choices);
    // Another capacity means another layout, in which the saved positions would belong to other
    // items.
    if (m_record->saved_count != m_capacity) {
        m_record->saved_texts.clear();
        m_record->saved_choices.clear();
    }
    for (Field& field : m_fields) {
        const std::size_t item = field.item;
        if (field.options.empty() && item < texts.size()) field.text = texts[item].value_or("");
        // A choice beyond the present options is ignored. The saved -1 passes, and means no choice
        // as before.
        if (item < choices.size() && choices[item] < std::ssize(field.options)) field.choice = choices[item];
    }
}

void SearchCriteria::remember() const {
    m_record->saved_count = m_capacity;
    // The arrays span the full capacity, so that a position can serve as the index; places of
    // other items keep nullopt or -1.
    m_record->saved_texts.assign(m_capacity, std::nullopt);
    m_record->saved_choices.assign(m_capacity, -1);
    for (const Field& field : m_fields)
        if (field.options.empty())
            m_record->saved_texts.at(field.item) = field.text;
        else
            m_record->saved_choices.at(field.item) = field.choice;
}

// ---- The query ----
void SearchCriteria::set_units() {
    m_record->search_units = m_units_choice == 0 ? 1 : 0;
    m_record->dbc->SetValue("search_units", std::to_string(m_record->search_units));
}

void SearchCriteria::add_condition(const Field& field) const {
    const bool is_menu = !field.options.empty();
    // A menu without a choice doesn't restrict the search.
    if (is_menu && (field.choice < 0 || field.choice >= std::ssize(field.options))) return;
    const std::string& text = is_menu ? field.options[field.choice].value : field.text;
    // Neither does an empty field, or an option whose value is empty.
    if (text.empty()) return;
    const char type = m_record->dbc->AskAttributeType(field.attribute);
    // Menu values and attributes of type d or i are compared for equality, other typed text by
    // matching.
    const bool is_exact = is_menu || type == 'd' || type == 'i';
    const auto [relation, value] = QRY_split_query(text, is_exact ? QRY_equals : QRY_matches);
    const auto [before, after] = m_record->dbc->AskAttributeDelimiters();
    // With the delimiters < and >, the attribute D, the relation == and the value 5, this gives
    // [<D>]==5.
    m_query->AddCondition("[" + before + field.attribute + after + "]" + relation + value, 1);
}

// False when a step has failed and try_to has told the user; the callers then stop without a
// further message.
bool SearchCriteria::build_query() {
    return part_library::try_to(query_error(), [this] {
        // Made at the first need and kept for later builds in the same showing.
        if (!m_query) m_query = m_own_query = QRY_transFactory::transient_query();
        // Counting, listing and OK each build anew; without this the conditions of the last build
        // would still be there.
        m_query->Clear();
        for (const Field& field : m_fields) add_condition(field);
        if (!m_query_text.empty()) m_query->AddCondition(m_query_text, 1);
        if (!m_application || !m_application->query_cb) return;
        // The application writes its conditions into a query of its own, so it can't disturb those
        // entered in the dialog.
        const auto theirs = part_library::make_query();
        m_application->query_cb(m_application->query_cb_data, theirs.get());
        m_query = m_query->Merge(theirs.get(), 1);
    });
}

// Null after an error as well as when the user declines a large result. The callers treat both as
// nothing to store.
std::unique_ptr<RSET> SearchCriteria::find_records() const {
    std::unique_ptr<RSET> records;
    part_library::try_to(query_error(), [&] {
        const auto too_many =
            UString::format(nat110("The number of matches is greater than %d.\nDo you want to continue?"),
                            CCD_ask_library_object_limit());
        records = part_library::execute(
            *m_query, *m_record->dbc, m_record->class_name,
            {nat110("Executing database query..."), nat110("Database Query"), {too_many.to_locale()}});
    });
    return records;
}

// ---- Actions ----
void SearchCriteria::count(DLG_cb_data_s* dialog) {
    if (!build_query()) return;
    part_library::try_to(query_error(), [&] {
        // Comes before the changes below, so if it throws, the label and the buttons stay as they
        // were.
        const int matches = m_query->Count(m_record->dbc, m_record->class_name);
        m_has_matches = matches > 0;
        // No matches disable OK; clear enables it again.
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, m_has_matches);
        m_count_label = UString::format(nat110("Count Matches (%d)"), matches).to_locale();
    });
}

void SearchCriteria::clear(DLG_cb_data_s* dialog) {
    for (Field& field : m_fields) {
        field.text.clear();
        // Menus go back to their first option, not to -1. It stays out of the query only if its
        // value is empty.
        if (!field.options.empty()) field.choice = 0;
    }
    m_query_text.clear();
    // A position other than 0 implies that there is an application with an items_cb, so neither is
    // tested again.
    if (m_first_application_item)
        m_application->items_cb(ui_lib_appl_cbf_data_s::reset_items, nullptr, dialog, nullptr,
                                &m_first_application_item);
    // So far only the bound variables have changed; this brings them into the dialog, and so has
    // to come after the resets.
    MT_show_values(dialog);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, true);
}

// Texts begin at the left of their column, numbers end at its right.
static void list_records(const RSET& records) {
    const auto width_of = [](std::string_view text) { return UString(text).size(); };
    std::vector<std::size_t> widths;
    std::size_t rule = 0;
    for (const RSET::Column& column : records.AskColumns()) {
        widths.push_back(width_of(column.name));
        // A column is as wide as its longest text, the heading included: ID over 7 and 1234 needs
        // 4.
        for (const std::string& value : column.values) widths.back() = std::max(widths.back(), width_of(value));
        rule += widths.back() + 3;
    }
    // The heading and the rows go through the same function, so their columns line up.
    const auto write = [&](const std::function<std::string(const RSET::Column&)>& text_of) {
        std::string line;
        for (std::size_t i = 0; i < widths.size(); ++i) {
            const RSET::Column& column = records.AskColumns()[i];
            const std::string text = text_of(column);
            const bool is_last = i + 1 == widths.size();
            const std::string blanks(is_last ? 0 : widths[i] - width_of(text), ' ');
            line += column.type == RSET_text ? text + blanks : blanks + text;
            if (!is_last) line += "   ";
        }
        listUIaddLine(line);
    };
    const BASE_LISTWIN_device device;
    write([](const RSET::Column& column) { return column.name; });
    listUIaddLine(std::string(rule - 2, '-'));
    for (int row = 0; row < records.AskRowCount(); ++row)
        write([row](const RSET::Column& column) { return column.values[row]; });
}

void SearchCriteria::list() {
    if (!build_query()) return;
    std::unique_ptr<RSET> records = find_records();
    if (!records) return;
    // Cleared only now, so that a failed or declined query leaves the last listing in the window.
    LISTWIN_clear();
    list_records(*records);
    // Has to come last, as the move leaves records empty. It also deletes the set listed before.
    m_result.store(std::move(records));
}

bool SearchCriteria::accept() {
    const bool is_first_query = !m_query;
    if (!build_query()) return false;
    // Without execute_on_ok the caller gets just the query, and result isn't changed by OK.
    if (!m_record->execute_on_ok) return true;
    std::unique_ptr<RSET> records = find_records();
    if (!records) return false;
    m_result.store(std::move(records));
    if (is_first_query) m_query->Finish();
    return true;
}

int SearchCriteria::run() {
    // Has to come first: it fills m_fields, which the capacity and recall depend on.
    const MT_items items = make_items();
    // Four attributes without an application give 30. An application counts with its full
    // allowance, whatever it adds, so that the capacity doesn't vary with it.
    m_capacity = fixed_items + static_cast<int>(m_fields.size()) + (m_application ? UI_LIB_most_application_items : 0);
    recall();
    const char* cue = m_record->cue ? m_record->cue : "Enter Search Constraints";
    const int response = mtDialogExtended(nat110(cue), nat110("Search Criteria"), items);
    // Leaving in another way, to change the class for example, keeps the entries of the last OK.
    if (response == MT_OK) remember();
    return response;
}

int UI_LIB_search_crit_dialog(ui_lib_search_crit_data_s* record, ui_lib_appl_cbf_data_s* appl, QRY* query,
                              RSET** result) {
    // Lives outside the loop, so that a set listed for one class is freed when the next class
    // stores its own.
    Result records(result);
    for (;;) {
        // The object, with any query it made, is gone at the end of this statement; what has to
        // last is in record and records.
        const int response = SearchCriteria(record, appl, query, records).run();
        if (response == MT_OK || response == MT_CANCEL || response == MT_BACK) return response;
        // A response that isn't known here shows the dialog again.
        if (response != change_class) continue;
        ui_lib_class_sel_data_s selection{.dbc = record->dbc};
        const int answer = UI_LIB_class_sel_dialog(&selection, nullptr);
        // The next round then builds the dialog for the new class. Answers other than OK and
        // cancel return to the old one.
        if (answer == MT_OK) record->class_name = selection.selected_class;
        // A code of its own tells the caller that the user left while choosing a class.
        if (answer == MT_CANCEL) return UI_LIB_class_unchanged;
    }
}
