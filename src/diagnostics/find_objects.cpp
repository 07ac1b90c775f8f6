/*
 * Lets the user search for objects by class, location and attribute values, and answers the one
 * picked. What must last sits in the Search that the caller holds, so a reopened dialog shows the
 * former state, and the next and previous functions walk the results without a dialog. Changes set
 * stale flags; the refresh methods redo only what is stale and then redraw. A new class renews
 * attributes and objects, a new criterion or scope just the objects. Listed objects may be deleted
 * meanwhile, so a row's tag is looked up again before its object is answered.
 */
#include "src/diagnostics/find_objects.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "toolshelf/rexp.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/mt_scroll.h"

using namespace QDS;
using namespace QDS::FindObjects;

using Search = UI_DEBUG_find_object_data_s;

static constexpr char cue[] = "Specify a class, location or attribute, or pick an object...";
static constexpr char working[] = "Working...";

static void tell(const std::string& status) { mtStatusAreaImmediate(nat110(status.c_str())); }

namespace {
class Dialog {
public:
    explicit Dialog(Search& search) : m_search(search) {}
    OM::Object* run();

private:
    MT_items items();
    // A control is found by the address of the variable that items() bound to it, so both places
    // must name the same member. It needs m_dialog, which is null until the start callback has
    // run.
    int item(const void* data) const { return MT_find_item(m_dialog, data); }
    void show_rows(const int* list, MT_rows rows, int selected) const;

    void filter_classes();
    void find_class_by_name();
    void choose_class(const OM::ClassInfo* info);
    void show_classes() const;

    void refresh_attributes();
    void show_attributes();
    void select_attribute() { m_search.selected_attribute = m_attribute_row; }
    void edit_attribute();
    void take_criterion();
    int find_line(const AttributeEntry& attribute) const;

    void change_scope();
    void refresh_objects();
    void select_object(int row);

    Search& m_search;
    DLG_cb_data_s* m_dialog = nullptr;
    int m_class_row = -1, m_attribute_row = -1, m_object_row = -1;  // that the user has named last
    // The scope the dialog opens with, so that activating an unchanged choice doesn't search. It
    // is initialised from m_search, which must therefore stay declared above it.
    std::pair<int, int> m_scope{m_search.location, m_search.exactly};
};

OM::Object* Dialog::run() {
    tell("");
    const int response = mtDialogExtended(nat110(cue), nat110("Find Objects"), items());
    tell("");
    if (response == MT_CANCEL || response == MT_BACK) return nullptr;
    if (response != MT_OK) ERROR_internal(source, __LINE__, "Invalid response %d", response);
    return TAG_ask_pointer_of_tag(m_search.objects.at(m_search.selected_object).object);
}

MT_items Dialog::items() {
    constexpr int height = 10;
    const auto call = [this](void (Dialog::*act)()) { return [this, act](auto*, auto*) { (this->*act)(); }; };
    const auto list = [&](const char* name, int* row, const MT_on& chosen, const MT_on& double_clicked) {
        return MT_item_s{MT_LIST, name, row, MT_attribute(MT_MOST_ROWS, height), chosen, double_clicked};
    };
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        m_dialog = dialog;
        mtSetListPosition(dialog, item(&m_attribute_row), 0);
        show_classes();
        refresh_attributes();
        refresh_objects();
    };
    MT_rows locations;
    for (const Location& location : m_search.locations) locations.push_back(location.name);
    return {{MT_START_CB, start},
            {MT_TEXT, "Class name filter:", &m_search.class_filter, MT_on(MT_CHANGED, call(&Dialog::filter_classes)),
             MT_on(MT_ACTIVATED, call(&Dialog::find_class_by_name))},
            {MT_LIST, "Classes", &m_class_row,
             MT_on(MT_DOUBLE_CLICK, [this](auto*, auto*) { choose_class(m_search.classes.at(m_class_row)); })},
            {MT_SEPARATOR},
            {MT_LABEL, "Location:"},
            {MT_LIST, "", &m_search.location, locations, MT_attribute(MT_IN_SAME_ROW),
             MT_on(MT_ACTIVATED, call(&Dialog::change_scope))},
            {MT_SEPARATOR},
            {MT_TEXT, "Attribute value:", &m_search.attribute_text,
             MT_enabled_if([this] { return !m_search.attributes.empty(); }),
             MT_on(MT_ACTIVATED, call(&Dialog::take_criterion))},
            list("Attributes", &m_attribute_row, {MT_CHANGED, call(&Dialog::select_attribute)},
                 {MT_DOUBLE_CLICK, call(&Dialog::edit_attribute)}),
            {MT_OPTION_MENU, "Display Objects:", &m_search.exactly, MT_rows{"All Subclasses", "Exact Class Only"},
             MT_on(MT_ACTIVATED, call(&Dialog::change_scope))},
            list("Objects", &m_object_row, {MT_CHANGED, [this](auto*, auto*) { select_object(m_object_row); }},
                 {MT_DOUBLE_CLICK,
                  [this](DLG_cb_data_s* dialog, auto*) {
                      if (m_search.has_selected()) mtEndEventLoop(dialog, MT_OK);
                  }}),
            {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 1, 1)}};
}

void Dialog::show_rows(const int* list, MT_rows rows, int selected) const {
    mtDeleteAllListItems(m_dialog, item(list));
    mtInsertListItems(m_dialog, item(list), MT_LIST_END, std::move(rows));
    mtSelectFromListItem(m_dialog, item(list), selected);
}

// ---- Classes ----
void Dialog::show_classes() const {
    // If no class is chosen, or the filter leaves the chosen one out, find answers the end, and
    // the row passed on is one past the last: 5 for five names.
    const auto chosen = std::ranges::find(m_search.classes, m_search.of_class);
    MT_rows names;
    for (const OM::ClassInfo* info : m_search.classes) names.push_back(info->name);
    show_rows(&m_class_row, names, static_cast<int>(chosen - m_search.classes.begin()));
}

void Dialog::filter_classes() {
    tell("");
    std::vector<const OM::ClassInfo*> classes;
    if (!m_search.class_filter.empty()) {
        const auto pattern = REXP_compile(m_search.class_filter);
        if (!pattern) return tell("Bad pattern");
        for (const OM::ClassInfo* info : OM::all_classes())
            if (REXP_match(*pattern, info->name)) classes.push_back(info);
        std::ranges::sort(classes, {}, [](const OM::ClassInfo* info) { return std::string_view(info->name); });
    }
    // The sorting above makes equal selections compare equal, so typing that doesn't change the
    // matches doesn't redraw the list.
    if (classes == m_search.classes) return;
    m_search.classes = std::move(classes);
    show_classes();
}

// Takes the filter text as a full name, not as a pattern, and looks only among the classes that
// the filter let through.
void Dialog::find_class_by_name() {
    const auto found = std::ranges::find(m_search.classes, m_search.class_filter,
                                         [](const OM::ClassInfo* info) { return std::string(info->name); });
    if (found == m_search.classes.end()) return tell("Invalid class selected");
    choose_class(*found);
}

// Choosing the same class again changes nothing and so keeps its criteria. For another class both
// selections are dropped, as their rows belong to the old lists. The attributes must be refreshed
// before the objects, or the search would still have the old class's attributes and criteria.
void Dialog::choose_class(const OM::ClassInfo* info) {
    if (std::exchange(m_search.of_class, info) == info) return;
    m_search.attributes_stale = m_search.objects_stale = true;
    m_search.selected_object = m_search.selected_attribute = -1;
    show_classes();
    refresh_attributes();
    refresh_objects();
}

// ---- Attributes ----
void Dialog::refresh_attributes() {
    // choose_class sets this flag along with a class, so of_class isn't null when it is
    // dereferenced here. Rebuilding the entries also discards the criteria they held.
    if (m_search.attributes_stale) {
        tell(working);
        m_search.attributes.clear();
        for (const OM::AttributeInfo& attribute : OM_ask_class_attributes(*m_search.of_class))
            m_search.attributes.emplace_back(*m_search.of_class, attribute);
        m_search.attributes_stale = false;
    }
    show_attributes();
    if (!m_search.of_class)
        tell("No class selected");
    else
        tell(m_search.attributes.empty() ? "Object contains no attributes" : "");
}

void Dialog::show_attributes() {
    MT_rows lines;
    for (const AttributeEntry& attribute : m_search.attributes) attribute.add_lines(lines);
    show_rows(&m_attribute_row, lines, m_search.selected_attribute);
}

int Dialog::find_line(const AttributeEntry& attribute) const {
    int line = 0;
    for (const AttributeEntry* entry = m_search.attributes.data(); entry != &attribute; ++entry)
        line += entry->ask_line_count();
    return line;
}

// Only fills the text field. The criterion changes when that field is activated and take_criterion
// parses the text, which is why the type column is cut off.
void Dialog::edit_attribute() {
    const std::string text = cut_type_column(m_dialog->item(item(&m_attribute_row)).rows.at(m_attribute_row));
    mtSetItemValue(m_dialog, item(&m_search.attribute_text), &text);
}

// A name without an operation, with or without an index, scrolls to its line. A bare "=" removes
// the criterion, and other operations add or replace one. Criteria stay sorted by their indices,
// so lower_bound yields either the existing one or the place for a new one.
void Dialog::take_criterion() {
    tell("");
    Entry entry(m_search.attribute_text, m_search.attributes);
    if (entry.complaint) return tell(entry.complaint);
    AttributeEntry& attribute = *entry.attribute;
    Criterion& wanted = entry.criterion;
    const auto place = std::ranges::lower_bound(attribute.criteria, wanted.indices, {}, &Criterion::indices);
    const bool is_there = place != attribute.criteria.end() && place->indices == wanted.indices;
    if (!entry.has_operation) {
        int line = find_line(attribute);
        if (entry.has_index) line += static_cast<int>(place - attribute.criteria.begin()) + is_there;
        return mtSetListPosition(m_dialog, item(&m_attribute_row), line);
    }
    m_search.objects_stale = true;
    if (wanted.operation == "=") {
        if (!is_there) return tell("No current value for this attribute");
        attribute.criteria.erase(place);
        if (attribute.is_array()) m_search.selected_attribute = -1;
    } else {
        // Read before anything is stored, so that a refused value leaves the old criterion as it
        // was.
        if (const char* complaint = read_value(attribute.description.type, &wanted)) return tell(complaint);
        if (is_there) {
            *place = wanted;
        } else {
            const int line = find_line(attribute) + 1 + static_cast<int>(place - attribute.criteria.begin());
            attribute.criteria.insert(place, wanted);
            if (attribute.is_array() && m_search.selected_attribute >= line) ++m_search.selected_attribute;
        }
    }
    show_attributes();
    refresh_objects();
}

// ---- Objects ----
void Dialog::change_scope() {
    const std::pair scope(m_search.location, m_search.exactly);
    if (std::exchange(m_scope, scope) == scope) return;
    m_search.objects_stale = true;
    refresh_objects();
}

void Dialog::refresh_objects() {
    const bool can_search = m_search.of_class && m_search.location >= 0;
    if (can_search && m_search.objects_stale) {
        tell(working);
        m_search.search();
        m_search.objects_stale = false;
        // The old row number means nothing in the new results. When nothing was stale, the
        // selection is kept and shown again.
        m_search.selected_object = -1;
    }
    MT_rows names;
    if (can_search)
        for (const Found& found : m_search.objects) names.push_back(found.name);
    const std::size_t count = names.size();
    show_rows(&m_object_row, std::move(names), m_search.selected_object);
    mtSetListPosition(m_dialog, item(&m_object_row), std::max(m_search.selected_object, 0));
    // Also sets the OK button anew, as the selected object may have been deleted since. It writes
    // a status of its own, which the messages below replace, so they have to come after it.
    select_object(m_search.selected_object);
    if (!m_search.of_class)
        tell("No class selected");
    else if (m_search.location < 0)
        tell("No location specified");
    else
        tell(count ? "Found " + std::to_string(count) + " objects.." : "No objects match");
    mtPromptArea(nat110(cue));
}

void Dialog::select_object(int row) {
    m_search.selected_object = row;
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, m_search.has_selected());
    tell(row < 0 || m_search.has_selected() ? "" : "This object has been deleted.");
}
}  // namespace

// ---- What other libraries call ----
OM::Object* UI_DEBUG_find_object(Search** data) {
    // The first call makes the data, which the caller then owns, passes in again to continue the
    // search, and gives to UI_DEBUG_free_find_object_data at the end. Cancelling answers null but
    // keeps what was changed.
    if (!*data) *data = new Search;
    return Dialog(**data).run();
}
void UI_DEBUG_free_find_object_data(Search* data) {
    if (ERROR_check(data, source, "data != NULL")) delete data;
}

// find_living starts at the selected row itself, so it answers that same row only if its object
// still exists; otherwise it gives a later row or -1.
bool Search::has_selected() const { return selected_object >= 0 && find_living(selected_object, 1) == selected_object; }
int Search::find_living(int from, int way) const {
    for (; from >= 0 && from < std::ssize(objects); from += way)
        if (TAG_ask_pointer_of_tag(objects[from].object)) return from;
    return -1;
}
// Starts one row beyond the selection and skips deleted objects: from row 1 with row 2 deleted,
// way 1 gives row 3. There is no wrapping; past either end the answer is -1.
static int find_neighbour(const Search* data, int way) {
    if (!data || data->selected_object < 0) return -1;
    return data->find_living(data->selected_object + way, way);
}
static OM::Object* step(Search* data, int way) {
    const int row = find_neighbour(data, way);
    if (row < 0) return nullptr;
    // Moved only when a neighbour was found, so at the end of the list the selection stays and
    // stepping back still works.
    data->selected_object = row;
    return TAG_ask_pointer_of_tag(data->objects[row].object);
}

bool UI_DEBUG_next_object_exists(const Search* data) { return find_neighbour(data, 1) >= 0; }
bool UI_DEBUG_prev_object_exists(const Search* data) { return find_neighbour(data, -1) >= 0; }
OM::Object* UI_DEBUG_find_next_object(Search* data) { return step(data, 1); }
OM::Object* UI_DEBUG_find_prev_object(Search* data) { return step(data, -1); }
