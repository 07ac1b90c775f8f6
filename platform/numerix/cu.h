// In whose terms the older routines take coordinates.
#pragma once

enum CU_mode_e { CU_in_model = 1, CU_on_drawing = 2 };
int cu0007();
void cu0008(int mode);
