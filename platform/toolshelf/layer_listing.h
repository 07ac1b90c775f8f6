// The displayed part's layers in the listing window: their states, what lies on them, and their categories.
#pragma once

void base_Layer_ListInfo();
