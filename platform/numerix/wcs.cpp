#include "numerix/wcs.h"

WCS_s wcs;
