// Buttons that end their dialog. Which one it was is told by a response with a name, not by the number of an item.
#pragma once
#include "widgetry/dialogs/mt_item.h"

MT_item_s MT_make_response_button(const std::string& label, int response, const MT_enabled_if& rule = {});
