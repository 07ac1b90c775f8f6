// Dialogs: items with values and callbacks, the component types they are made of, the loops that run them.
//
//   int count = 1;
//   const MT_items items{{MT_INTEGER, "Count", &count, MT_on(MT_CHANGED, changed, &state)}, {MT_OK_CB, check, &state}};
//   if (mtDialogExtended("How many?", "Copies", items) == MT_OK) …
//
// The variable is written before a callback runs; Cancel does not take it back. Only the user's changes fire callbacks.
#pragma once
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/mt_component.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/dialogs/mt_text.h"
