// The scripting object that runs a post-processor.
#pragma once
#include "corebase/error.h"
#include "toolshelf/tcl.h"

struct MOM_TCL {
    Tcl_Interp interpreter;
    int error_code = 0;  // of the last error of the application's that a command met
};

inline Tcl_Interp* MOM_TCL_ask_interp(MOM_TCL* scripting) { return &scripting->interpreter; }
inline void MOM_TCL_set_result(MOM_TCL* scripting, const std::string& text) { scripting->interpreter.result = text; }
inline void MOM_TCL_va_set_err_msg(MOM_TCL* scripting, const std::string& text) { MOM_TCL_set_result(scripting, text); }
inline void MOM_TCL_set_qd_err_in_interp(MOM_TCL* scripting, const QDS::Error::Exception& error) {
    scripting->error_code = error.GetCode();
    MOM_TCL_va_set_err_msg(scripting, error.what());
}
