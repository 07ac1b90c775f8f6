/*
 * Answers journals from two preferences: the decimal places come from acom, whichever part is
 * given, and the layout flag from the preference store, looked up by its name.
 */
#include "scriptrec/user_interface.h"

#include "numerix/acom.h"
#include "prefstore/pman.h"

namespace OrvaneOpen {

const PartUserInterfaceClass PartUserInterface{
    {"OrvaneOpen.Preferences.PartUserInterface.GetDecimalPlaces",
     [](tag_t, int* places) {
         *places = acom.decimal_places;
         return 0;
     }},
};

const SessionUserInterfaceUIClass SessionUserInterfaceUI{
    {"OrvaneOpen.Preferences.SessionUserInterfaceUI.GetSaveLayoutAtExit",
     [](bool* save) {
         *save = PMAN_ask_logical("QD_saveLayoutAtExit");
         return 0;
     }},
};

}  // namespace OrvaneOpen
