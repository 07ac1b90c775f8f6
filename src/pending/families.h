/*
 * Declares an error report in which 0 shows no dialog.
 */
#pragma once
#include "corebase/om.h"

void UI_PART_fam_report_establish_error(int error, tag_t family, int member);
