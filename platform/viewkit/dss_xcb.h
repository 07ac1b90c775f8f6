// For graphics that depend on how they are seen: callbacks for the moments at which a window is painted anew.
#pragma once

using DSS_XCB_callback_t = bool (*)();                            // true asks for no further calls
void DSS_XCB_register_immediate_cb(DSS_XCB_callback_t callback);  // a view has been turned, moved or zoomed
void DSS_XCB_register_callback(DSS_XCB_callback_t callback);      // after that, and when a window shows other views
void DSS_XCB_tell_of_view();                                      // what the first of these waits for has happened

// Whether the device can draw graphics that show through the model. Ours can; a test may say otherwise.
bool& DSS_DVC_is_cgpv2();

// Refreshing the views erases temporary graphics and, through this function, the labels of measurements.
void JAUTL_VIEW_COLLECTION_register_clear_feedback(void (*clear)());
void JAUTL_VIEW_COLLECTION_refresh();
