#include "modelaid/wcs_set.h"

#include "corebase/om.h"

void WCS_set_origin_and_orientation(const QDS::Math::Point3& origin, const QDS::Math::Matrix3& axes) {
    static QDS::OM::mark_t logged = 0;  // once for each mark, however long a drag is
    if (logged < QDS::OM::current_mark) {
        QDS::OM::add_step({[before = wcs, former = logged] {
            wcs = before;
            logged = former;
        }});
        logged = QDS::OM::current_mark;
    }
    wcs = {origin, axes};
}
