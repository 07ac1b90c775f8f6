#pragma once

bool UPDATE_is_trial();  // the running update is one of UPDATE_do_update_no_message
