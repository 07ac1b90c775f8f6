/*
 * Keeps one coordinate mode for the whole program, which starts in the model and stays until set
 * again.
 */
#include "numerix/cu.h"

static int coordinate_mode = CU_in_model;
int cu0007() { return coordinate_mode; }
void cu0008(int mode) { coordinate_mode = mode; }
