#pragma once

enum { DS_show = 1, DS_erase = 2 };
void ds0312(const int* value, int action, int view, int* result);

class FEATURE_RECORD;
void inquire_dimensions_feature(FEATURE_RECORD* feature, bool flag);  // shows those that position it
void hide_dimensions_feature(FEATURE_RECORD* feature);
