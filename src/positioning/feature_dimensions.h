#pragma once

class FEATURE_RECORD;
void hide_dimensions_feature(FEATURE_RECORD* feature);  // all that inquire_dimensions_feature shows
