/*
 * Helpers for working with a class library: they test whether a class can be queried, build the
 * dialog items that describe it, run a query and turn a thrown error into a dialog. The functions
 * share no state and can be called in any order.
 */
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "defaultset/library_limit.h"
#include "src/part_library/internal.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

bool part_library::is_searchable(const DBC& library, const char* of) {
    // A null class has no query, and the text NOQUERY counts as none too.
    const char* query = of ? library.AskClassQuery(of) : nullptr;
    return query && query != std::string_view("NOQUERY");
}

MT_items part_library::describe_class(const DBC& library, const char* of, const char* legend_key) {
    MT_items items{
        {MT_GROUP, nat110("Class Description")}, {MT_LABEL, nat110(library.AskClassLabel(of))}, {MT_GROUP_END}};
    if (const std::string legend = ask_legend(library, of, legend_key); !legend.empty()) {
        items.push_back({MT_GROUP, nat110("Legend")});
        items.push_back({MT_IMAGE, "", MT_attribute(MT_BITMAP, legend.c_str())});
        items.push_back({MT_GROUP_END});
    }
    return items;
}

std::unique_ptr<RSET> part_library::execute(const QRY& query, const DBC& library, const char* in_class,
                                            const Announcement& announcement) {
    mtStatusAreaImmediate(announcement.status);
    // Clears the status text on each way out, a declined question included.
    const AtEnd told([] { mtClearStatusArea(); });
    // The count comes first, so a large result is fetched only after the user agrees; a count
    // equal to the limit asks nothing.
    if (query.Count(&library, in_class) > CCD_ask_library_object_limit() &&
        mtMessageDialog(announcement.title, announcement.too_many, QDUI_information_box, MT_yes_or_no()) != MT_OK)
        return nullptr;
    return std::unique_ptr<RSET>(query.Execute(&library, in_class));
}

bool part_library::try_to(const std::string& title, const std::function<void()>& action) try {
    action();
    return true;
} catch (const QDS::Error::Exception& error) {
    // Exceptions of other types pass on to the caller.
    mtErrorDialog(title, {ERROR_decode(error.GetCode())});
    return false;
}
