// Whether updates are to record what features warn of. Here, features either fail or don't: none warns.
#pragma once

bool UPDATE_records_feature_update_warnings();
void UPDATE_record_feature_update_warnings(bool on);
