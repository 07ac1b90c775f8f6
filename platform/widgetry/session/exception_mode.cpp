#include "widgetry/session/exception_mode.h"

MT_dialog_area_s& MT_dialog_area() {
    static MT_dialog_area_s area;
    return area;
}
