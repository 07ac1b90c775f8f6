#include "scriptrec/view.h"

#include "viewkit/display_state.h"
#include "viewkit/dss_view.h"

namespace OrvaneOpen {

const ViewClass View{
    {"OrvaneOpen.View.Fit",
     [](tag_t view) {
         DSS_fit_view_percent(view, base_Display_GetFitPercent());
         return 0;
     }},
};

}  // namespace OrvaneOpen
