#include "scriptrec/view.h"

#include "viewkit/dss_view.h"

namespace OrvaneOpen {

const ViewClass View{
    {"OrvaneOpen.View.Fit",
     [](tag_t view) {
         constexpr double with_margin = 0.9;
         DSS_fit_view_percent(view, with_margin);
         return 0;
     }},
};

}  // namespace OrvaneOpen
