// The temporary folder that scratch.cpp gives to each test process.
#pragma once
inline constexpr char scratch_folder_name[] = "orvane-test-";  // and six characters
