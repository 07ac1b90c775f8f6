// Whether updates are to record what features warn of. Here, features either fail or don't: none warns.
#pragma once

inline bool& UPDATE_records_feature_update_warnings() {
    static bool records = false;
    return records;
}
inline void UPDATE_record_feature_update_warnings(bool on) { UPDATE_records_feature_update_warnings() = on; }
