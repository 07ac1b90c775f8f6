/*
 * Declares a choice of layers that returns a dialog response.
 */
#pragma once

int bui_Layer_ClassSelection(const char* title, const char* cue, bool by_category, bool* layers);
