/*
 * Lets the user pick a class from the tree of a library and, in mode 1, count or fetch the
 * matching records. The caller's record carries the settings in and the selected class between the
 * callbacks, and a fetched record set goes out through the result pointer. Each showing of the
 * dialog builds its items afresh, creates the tree in the start callback and deletes it after
 * closing.
 */
#include "qdutilsint/part_library/class_selection.h"

#include "corebase/text.h"
#include "defaultset/library_limit.h"
#include "src/part_library/class_tree.h"
#include "src/part_library/internal.h"
#include "widgetry/dialogs/mt_approve.h"
#include "widgetry/dialogs/mt_tree.h"

using namespace QDS;
using namespace part_library;

constexpr int application_event = 2;

namespace {

class ClassSelection {
public:
    ClassSelection(ui_lib_class_sel_data_s* record, RSET** result) : m_record(record), m_result(result) {}
    int run();

private:
    MT_items make_items();
    void start(DLG_cb_data_s* dialog);
    void count();
    bool find_records();

    ui_lib_class_sel_data_s* const m_record;
    RSET** const m_result;
    // Null except between the start callback and the closing of the dialog.
    UI_LIB_app* m_tree = nullptr;
};

}  // namespace

int ClassSelection::run() {
    // Cleared first, so the caller gets null unless find_records fetches something. Mode 1 needs a
    // result pointer, since find_records writes through it without a test.
    if (m_result) *m_result = nullptr;
    int response = 0;
    // Any response other than these three shows the dialog again with new items.
    while (response != MT_OK && response != MT_CANCEL && response != MT_BACK) {
        response = mtDialogExtended(m_record->cue ? nat110(m_record->cue) : nat110("Select a class"),
                                    nat110("Library Class Selection"), make_items());
        // The member is null before the deletion begins, so nothing can reach the old tree through
        // it.
        OM_delete_object(std::exchange(m_tree, nullptr));
    }
    return response;
}

MT_items ClassSelection::make_items() {
    MT_items items{{MT_GROUP, nat110("Class to Search")}, {MT_TREE}, {MT_GROUP_END}};
    if (m_record->mode == 1) {
        const MT_on count_matches(MT_ACTIVATED, [this](auto*, auto*) { count(); });
        // The text can be asked for while there is no tree, hence the test.
        const MT_text_of count_text([this] { return m_tree ? m_tree->count_text : ""; });
        const MT_enabled_if searchable([this] { return is_searchable(*m_record->dbc, m_record->selected_class); });
        items.insert(items.end(), {{MT_GROUP, nat110("Actions")},
                                   {MT_BUTTON, "", MT_attribute(MT_BITMAP, "questionmark"), count_matches, searchable},
                                   {MT_LABEL, count_text, MT_attribute(MT_IN_SAME_ROW), searchable},
                                   {MT_GROUP_END},
                                   {MT_OK_CB, [this](auto*, auto*) { return find_records(); }}});
    }
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }});
    items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 1, 1)});
    // Only a return of exactly 1 from the caller's function approves; other values do not.
    if (m_record->appl_cb)
        items.push_back(
            {MT_APPROVE_CB, [this](DLG_cb_data_s* dialog, auto*) { return m_record->appl_cb(dialog, m_record) == 1; }});
    if (m_record->appl_event_cb)
        items.push_back({MT_PANIC_CB, [this](DLG_cb_data_s* dialog, QDUI_value_cb_s* event) {
                             // Other events are dropped, so the caller's function sees only those
                             // whose item is 2.
                             if (event->item == application_event) m_record->appl_event_cb(dialog, m_record, event);
                         }});
    return items;
}

void ClassSelection::start(DLG_cb_data_s* dialog) {
    const DBC& library = *m_record->dbc;
    const auto& subclasses = library.AskSubclasses(m_record->root_class);
    // A single subclass becomes the top of the tree under its own label. With none or several, top
    // is null and the tree starts at "ROOT".
    const char* top = subclasses.size() == 1 ? subclasses.front() : nullptr;
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, is_searchable(library, top));
    m_tree = UI_LIB_appFactory::create(MT_find_tree(dialog), dialog, m_record, top,
                                       top ? nat110(library.AskClassLabel(top)) : "ROOT");
}

void ClassSelection::count() {
    const auto query = make_query();
    try_to(nat110("Count Matches"), [&] {
        const int matches = query->Count(m_record->dbc, m_record->selected_class);
        // With 12 matches the label reads "Count Matches (12)". If the count raises an error, this
        // is not reached and the old text stays.
        m_tree->count_text = UString::format(nat110("Count Matches (%d)"), matches).to_locale();
    });
}

// The set is released into *m_result, so it belongs to the caller from then on. The return value
// is false when that pointer is null afterwards.
bool ClassSelection::find_records() {
    const auto query = make_query();
    try_to(nat110("Count Matches"), [&] {
        *m_result =
            execute(
                *query, *m_record->dbc, m_record->selected_class,
                {nat110("Executing database query"),
                 nat110("Count Matches"),
                 {UString::format(nat110("The number of matches is greater than %d."), CCD_ask_library_object_limit())
                      .to_locale(),
                  nat110("Do you want to continue?")}})
                .release();
    });
    return *m_result;
}

int UI_LIB_class_sel_dialog(ui_lib_class_sel_data_s* record, RSET** result) {
    // The callbacks hold a pointer to this temporary object, which lives until run has returned.
    return ClassSelection(record, result).run();
}
