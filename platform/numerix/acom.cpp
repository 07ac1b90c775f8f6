/*
 * Gives the shared record and the pick point storage that lasts for the program.
 */
#include "numerix/acom.h"

acom_s acom;
QDS::Math::Point3 selpck;
