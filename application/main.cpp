/*
 * Passes the command line on and exits with what run_application answers.
 */
#include "application/start.h"

int main(int count, char** arguments) { return run_application(count, arguments); }
