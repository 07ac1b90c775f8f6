// Views as the user has them before the eyes: which are shown, and how each looks at the displayed part.
#pragma once
#include <functional>
#include <vector>

#include "corebase/listeners.h"
#include "corebase/om.h"
#include "numerix/mtx3.h"

struct DSS_view_s {
    QDS::Math::Matrix3 axes{};   // to the right, up, and towards the user
    QDS::Math::Point3 centre{};  // in the middle of the view
    double scale = 1;            // how many times larger than life: on the screen, or a member view on its sheet
    bool on_drawing = false;     // a sheet or one of its members
    QDS::Math::Point3 place{};   // of a member's middle on the sheet
    bool operator==(const DSS_view_s&) const = default;
};
constexpr double DSS_least_scale = 1e-6, DSS_most_scale = 1e6;
bool DSS_VIEW_is_sound(const DSS_view_s& as);  // finite, with true axes and a scale within those

const DSS_view_s& DSS_VIEW_ask(tag_t view);  // as the work view when there is no such view
// False, with nothing changed, for what is no view or isn't sound. The lists of viewkit/qd_reason.h are told.
bool DSS_VIEW_change(tag_t view, const DSS_view_s& as);

// ---- Fitting ----
enum VIEW_framing_e { VIEW_moved, VIEW_fitted, VIEW_untouched };  // by a user; untouched: by nobody yet
constexpr VIEW_framing_e last_of(VIEW_framing_e) { return VIEW_untouched; }
void DSS_fit_view_percent(tag_t view, double share);  // of its rectangle, up to 1, for all that it shows
void DSS_VIEW_fit(tag_t view);                        // to the usual share
// A view that was fitted to the usual share, or that nobody has touched, goes on showing all, whatever is built, until
// somebody zooms or moves it. This sees to that when views are displayed, and exactly before they are painted.
void DSS_VIEW_keep_fitted(const std::vector<tag_t>& views, bool exactly);

// At its end these views look at the part as they did before.
class DSS_VIEW_keeper {
public:
    explicit DSS_VIEW_keeper(const std::vector<tag_t>& views);
    ~DSS_VIEW_keeper();
    DSS_VIEW_keeper(const DSS_VIEW_keeper&) = delete;

private:
    struct Before {
        tag_t view;
        DSS_view_s as;
        VIEW_framing_e framing;
    };
    std::vector<Before> m_before;
};

inline const QDS::Math::Matrix3& DSS_VIEW_ask_3x3(tag_t view) { return DSS_VIEW_ask(view).axes; }
QDS::Math::Vector3 DSS_VIEW_ask_translation(tag_t view);  // where the part's origin is in the view's space
double DSS_VIEW_ask_scale_with_zoom(tag_t view);          // on the screen, also of a member view
double DSS_ask_length_in_view(int vseq, double inches);   // of the model, for a length on the screen

// ---- The views that are shown ----
tag_t DSS_VIEW_ask_work_view();                  // the one that the user works in; none without a displayed part
bool DSS_VIEW_change_work_view(tag_t view);      // false: no window shows it for the displayed part
void DSS_VIEW_change_work_layout(tag_t layout);  // one that a window shows for the displayed part
QDS::Listeners<std::function<void(tag_t view)>>& DSS_VIEW_work_view_listeners();

bool DSS_VIEW_is_displayed(tag_t view);
std::vector<tag_t> DSS_VIEW_ask_list_of_views();  // of the displayed part, in all windows
std::vector<tag_t> DSS_LYT_ask_views();           // of the current layout
bool DSS_LYT_is_drawing();

// A view's number in the session, from 1, while it is displayed; else 0.
int DSS_VIEW_ask_active_vseq_of_tag(tag_t view);
tag_t DISPLAY_ask_tag_of_active_vseq(int vseq);
inline int DSS_VIEW_ask_work_vseq() { return DSS_VIEW_ask_active_vseq_of_tag(DSS_VIEW_ask_work_view()); }
