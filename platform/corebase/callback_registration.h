// Owns a registered function: it is taken off its list when this goes.
#pragma once
#include <memory>

#include "corebase/callback.h"

struct CALLBACK_remover {
    void operator()(CALLBACK_registered_fn_s* registered) const { CALLBACK_remove_function(registered); }
};
using CALLBACK_registration = std::unique_ptr<CALLBACK_registered_fn_s, CALLBACK_remover>;
