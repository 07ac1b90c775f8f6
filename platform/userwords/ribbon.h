// The user's words for the controls of the ribbon.
#pragma once
#include "userwords/words.h"

namespace QDS::UITools::RibbonUI {

// "Color 12": the pointer goes to that value of the control, and stays until the user does more than look.
// False when the words name no control in reach.
bool PointAt(const UI_words& words);

}  // namespace QDS::UITools::RibbonUI
