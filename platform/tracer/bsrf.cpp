/*
 * Holds one version for the whole process, 0 until it is set.
 */
#include "tracer/bsrf.h"

static int present = 0;
int BSRF_crvfit_qur_vers() { return present; }
void BSRF_crvfit_version(int version) { present = version; }
