#include "viewkit/shading.h"

DSS_shading_s& DSS_ask_shading() {
    static DSS_shading_s shading;
    return shading;
}
