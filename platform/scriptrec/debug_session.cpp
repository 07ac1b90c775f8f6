/*
 * Passes a debug flag's name and state on to RDEBUG_set_flag and answers 0.
 */
#include "scriptrec/debug_session.h"

#include "corebase/rdebug.h"

static int set_token(const std::string& name, int state) {
    RDEBUG_set_flag(name, state);
    return 0;
}

const OrvaneOpen::DebugSessionClass OrvaneOpen::DebugSession{{"OrvaneOpen.DebugSession.SetToken", set_token}};
