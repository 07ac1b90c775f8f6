#include "numerix/acom.h"

acom_s acom;
