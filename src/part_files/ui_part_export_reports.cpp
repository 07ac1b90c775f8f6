#include <algorithm>

#include "corebase/l10n.h"
#include "exporting.h"
#include "featureops/history.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/notice.h"

using namespace QDS;
using Lines = std::vector<std::string>;
using Set = UI_PART_export_set;

constexpr int details = 1;  // the response of that button

static std::string title(bool cut) { return nat110(cut ? "Cut Objects" : "Copy Objects"); }
static bool is_dimension(tag_t object) { return RM_ask_entity_type(object) == RM_dimension; }
static const char* without_geometry(bool cut) {
    return nat110(cut ? "The associated geometry is not cut with the \ndimension. The dimension cannot be copied."
                      : "The associated geometry is not copied with the \ndimension. The dimension cannot be copied.");
}

namespace {
class Highlight {  // in place of the former one, for as long as it lives
public:
    Highlight(const Set* set, const Set* before) : m_set(set), m_before(before) {
        UI_PART_export__highlight_set(m_set, m_before, nullptr);
    }
    ~Highlight() { UI_PART_export__highlight_set(m_before, m_set, nullptr); }
    Highlight(const Highlight&) = delete;

private:
    const Set *m_set, *m_before;
};
}  // namespace

// ---- Lists of objects ----
static std::string describe(tag_t object, bool with_part) {
    std::string text = OM_ask_user_name(object);
    if (const auto* entity = PART_ask_shown<RM_entity>(object); entity && !text.starts_with(entity->GetKindName()))
        text = UString::format("%s %s", nat110(entity->GetKindName()), text).to_locale();
    if (!with_part) return text;
    return UString::format(nat110("%s in part %s"), text, PART_name_for_display(UI_PART_export__ask_part(object)))
        .to_locale();
}

static void list_objects(const Set& objects, bool with_parts, Lines& lines) {
    for (const tag_t object : objects) lines.push_back("    " + describe(object, with_parts));
}

static void show_list(const char* heading, const Set& objects, bool with_parts) {
    constexpr std::size_t least_to_scroll = 12;
    Lines lines{nat110(heading), ""};
    list_objects(objects, with_parts, lines);
    (lines.size() < least_to_scroll ? MT_notice : MT_notice_list)(MT_information_notice, nat110("Export Part"), lines);
}

void UI_PART_export__display_non_exportable_object_dialog(const Set* set, const Set* highlighted, bool with_parts) {
    const Highlight highlight(set, highlighted);
    show_list(
        "The following selected objects cannot be exported because\nthey depend upon other objects which are not being "
        "exported.",
        *set, with_parts);
}

// ---- Questions ----
std::optional<bool> UI_PART_export__report_uncuttable(const std::vector<tag_t>& objects) {
    Lines lines{nat110("The following object(s) cannot be cut.")};
    for (const tag_t object : objects)
        if (RM_ask_facts(object).undeletable) lines.push_back(OM_ask_user_name(object));
    const std::size_t count = lines.size() - 1;
    if (count == 0) return std::nullopt;
    const int answer = mtMessage(title(true), lines, {{nat110("&Continue"), MT_OK}, {nat110("&Cancel"), MT_CANCEL}});
    return answer == MT_OK && count < objects.size();
}

static const char* ask_reason(const Set& staying, bool cut) {
    Set parts;
    for (const tag_t object : staying) {
        const auto is_listed = [&](tag_t geometry) { return staying.contains(geometry); };
        if (is_dimension(object) && !std::ranges::all_of(RM_ask_facts(object).annotated, is_listed))
            return without_geometry(cut);
        parts.insert(UI_PART_export__ask_part(object));
    }
    if (parts.size() > 1)
        return nat110(cut ? "The selected objects from different components cannot be cut."
                          : "The selected objects from different components cannot be copied.");
    return nat110(cut ? "The selected objects cannot be cut." : "The selected objects cannot be copied.");
}

bool UI_PART_export__report_briefly(const Set& staying, const Set& selected, bool cut) {
    const Highlight highlight(&staying, &selected);
    constexpr std::size_t most = 15;  // that the dialog has room for
    Lines lines{ask_reason(staying, cut), ""};
    list_objects(staying, true, lines);
    if (const std::size_t count = lines.size(); count > most) {
        lines.resize(most - 1);
        lines.push_back("    and " + std::to_string(count - lines.size()) + " more");
    }
    return mtMessage(title(cut), lines, {{"OK", MT_OK}, {"Cancel", MT_CANCEL}}) == MT_OK;
}

bool UI_PART_export__report_with_details(const Set& staying, const Set& selected, bool cut) {
    const Lines lines{
        nat110(cut ? "Some selected objects cannot be cut because they\ndepend upon other objects which are not being "
                     "cut."
                   : "Some selected objects cannot be copied because they\ndepend upon other objects which are not "
                     "being copied."),
        "",
        nat110(cut ? "Choose OK to continue without cutting these objects."
                   : "Choose OK to continue without copying these objects."),
        nat110("Choose Details for a list of these objects."),
        nat110(cut ? "Choose Cancel to cancel cutting objects." : "Choose Cancel to cancel copying objects.")};
    const std::vector<MT_button_s> buttons{{"OK", MT_OK}, {nat110("&Details"), details}, {"Cancel", MT_CANCEL}};
    int answer = 0;
    while ((answer = mtMessage(title(cut), lines, buttons)) == details)
        UI_PART_export__display_non_exportable_object_dialog(&staying, &selected, false);
    return answer == MT_OK;
}

// ---- Refusals ----
void UI_PART_export__report_partly_loaded(const Set& selected, bool cut) {
    Lines lines{nat110("The selected objects cannot be copied because some of them\nare in partially loaded parts."),
                nat110("Please fully load these parts and retry the operation")};
    if (cut)
        lines = {nat110("The selected objects cannot be cut because some of them\nare in partially loaded parts."),
                 nat110("Please fully load these parts and retry the operation."), ""};
    lines.insert(lines.end(),
                 {nat110("Choose OK to continue."), nat110("Choose Details for a list of these objects.")});
    Set partly = selected;
    std::erase_if(partly, [](tag_t object) { return PART_is_part_fully_loaded(UI_PART_export__ask_part(object)); });
    while (mtMessage(title(cut), lines, {{"OK", MT_OK}, {nat110("&Details"), details}}) == details)
        show_list("The following selected objects cannot be exported because\nthey are in partially loaded parts.",
                  partly, true);
}

void UI_PART_export__report_nothing_exportable(const std::vector<tag_t>& objects) {
    Lines lines{std::ranges::all_of(objects, is_dimension) ? without_geometry(false)
                                                           : nat110("All objects being copied are non-exportable.")};
    const auto changes_a_body = [](tag_t object) {
        const auto* feature = TAG_ask<MODL_feature>(object);
        return feature && MODL_changes_a_body(feature);
    };
    if (std::ranges::all_of(objects, changes_a_body))
        lines.push_back(nat110("A feature that changes a body is copied with it: pick the body."));
    MT_notice(MT_error_notice, title(false), lines);
}
