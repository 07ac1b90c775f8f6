// When a smart object is brought up to date. What updates with the features can't stand on what updates after them.
#pragma once

enum SO_update_option_t { SO_no_update = 0, SO_within_modeling = 1, SO_after_modeling = 2 };
constexpr SO_update_option_t last_of(SO_update_option_t) { return SO_after_modeling; }
