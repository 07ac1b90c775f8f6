/*
 * Collects points by a method the user chooses and hands them to the caller in one of two forms,
 * an allocated array or a numbered list. Collector repeats the menu and the chosen method until
 * one gives points or the user leaves. Both entry points run it once and then copy its points,
 * which are empty unless the answer is OK.
 */
#include "qdutilsint/selection/point_collection.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "corebase/text.h"
#include "corebase/wf.h"
#include "src/selection/point_methods.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/gestures/point_file.h"

namespace {

class Collector {
public:
    Collector(const std::string& title, bool keep_coincident, int mode, int* point_options)
        : m_title(nat110(title.c_str())),
          m_keep_coincident(keep_coincident),
          m_mode(mode),
          m_point_options(point_options) {}

    // Answers Back, Cancel or OK.
    int run(int* choice) {
        for (;;) {
            // A method preset by the caller runs at once, without the menu.
            if (*choice != SEL_ask_for_method) {
                const int response = run_method(*choice);
                // Back normally returns to the menu, but in this mode a file that gives no points
                // ends the whole run.
                const bool is_last = *choice == SEL_read_points && m_mode == SEL_end_after_file;
                if (response != RESPONSE_BACK || is_last) return end_with(response);
            }
            // RESPONSE_GIVEN stands for the first row and becomes SEL_chain_from_all, the next
            // becomes the method after it, and so on. The rows must therefore keep the order of
            // the methods.
            const int response = ask_method(*choice);
            if (response < RESPONSE_GIVEN) return end_with(response);
            *choice = response - RESPONSE_GIVEN + SEL_chain_from_all;
        }
    }

    SEL__points points;

private:
    // Any response from RESPONSE_OK upwards counts as OK. For the others the points are dropped,
    // so that a cancelled run leaves none behind.
    int end_with(int response) {
        if (response >= RESPONSE_OK) return RESPONSE_OK;
        points.clear();
        return response;
    }

    int ask_method(int usual) const {
        constexpr std::size_t longest_title = 133;
        const C_MSG_PTR title = C_MSG_make(std::string(STR_cut(m_title, std::string::npos, longest_title)));
        C_MSG_PTR menu = C_MSG_make_menu(
            "Chain from All*Chain within Rectangle*Chain within Polygon*Point Constructor*Points from File*");
        // Shortening the count hides the last row, Points from File, in modes that do not offer
        // it.
        if (m_mode != SEL_with_files && m_mode != SEL_end_after_file) menu.count = SEL_construct_points;
        int response;
        gt101(gt250(title, C_MSG_make("Choose point specification method")), menu, usual, 0, &response);
        return response;
    }

    // Back leads to the menu.
    int run_method(int method) {
        switch (method) {
            case SEL_chain_from_all:
                return chain(SEL__ask_chain_from_all);
            case SEL_chain_in_rectangle:
                return chain(SEL__ask_chain_in_rectangle);
            case SEL_chain_in_polygon:
                return chain(SEL__ask_chain_in_polygon);
            case SEL_construct_points:
                return SEL__construct_points(m_point_options, &points);
            case SEL_read_points:
                return read_file();
        }
        ERROR_internal("sel_setup", __LINE__, "Unknown mode %d", method);
    }

    int chain(int (*ask)(SEL__chain_request_s*)) {
        SEL__chain_request_s request;
        // Leaves before the request is used, as it need not be filled in when the user went back
        // or cancelled.
        if (const int response = ask(&request); response < RESPONSE_OK) return response;
        points = SEL__build_point_chain(request, m_keep_coincident);
        return mark_points("Unable to build chain");
    }

    int read_file() {
        std::vector<QDS::Math::Point3> read;
        const int answer = SEL_ask_points_from_file(m_keep_coincident, &read);
        if (answer != MT_OK) return answer == MT_CANCEL ? RESPONSE_CANCEL : RESPONSE_BACK;
        for (const QDS::Math::Point3& point : read) points.push_back({point});
        return mark_points("No points in file");
    }

    int mark_points(const char* without_any) const {
        // With no points the loop does nothing, the user gets the message, and the Back returned
        // here leads run to the menu again.
        for (const SEL__point_s& point : points) gt502(point.at);
        if (!points.empty()) return RESPONSE_OK;
        mtMessage("Specify Points", {without_any});
        return RESPONSE_BACK;
    }

    const std::string m_title;
    const bool m_keep_coincident;
    const int m_mode;
    int* const m_point_options;
};

}  // namespace

void SEL_select_point_collection(const char* title, bool keep_coincident, KQ_UI_chained_points_s** points, int* count,
                                 int* response) {
    *points = nullptr;
    int choice = SEL_ask_for_method, point_options = 0;
    Collector collector(title, keep_coincident, SEL_without_files, &point_options);
    const int answer = collector.run(&choice);
    *response = answer == RESPONSE_OK ? MT_OK : answer == RESPONSE_BACK ? MT_BACK : MT_CANCEL;
    *count = static_cast<int>(collector.points.size());
    // Without OK the caller is left with a null array and a count of 0.
    if (answer != RESPONSE_OK) return;
    *points = static_cast<KQ_UI_chained_points_s*>(SM_alloc_persistent(*count * sizeof **points));
    // The array is not freed here, so it passes to the caller.
    for (int i = 0; const auto& [at, object] : collector.points) (*points)[i++] = {{at.x, at.y, at.z}, object};
}

void b150(const C_MSG_PTR* title, int* choice, const int* keep_coincident, const int* mode, int* point_options,
          int* list, int* count, int* response) {
    Collector collector(C_MSG_ask_text(*title), *keep_coincident, *mode, point_options);
    *response = collector.run(choice);
    *list = *response == RESPONSE_OK ? wf101() : 0;
    *count = 0;
    // The count is raised before each entry is written, so entries are numbered from 1 and the
    // count ends as their total.
    for (const auto& [at, object] : collector.points)
        wf228(*list, ++*count, {{static_cast<int>(object)}, {at.x, at.y, at.z}});
}
