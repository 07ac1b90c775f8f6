// Meters that show how far a long operation has come. A meter is shown for as long as it lives.
#pragma once
#include <string>

struct DSS_progress_meter {
    DSS_progress_meter(std::string title, int steps);
    ~DSS_progress_meter();
    DSS_progress_meter(const DSS_progress_meter&) = delete;

    const std::string title;
    int steps, position = 0;
};
const DSS_progress_meter* DSS_ask_progress_meter();  // the latest; null when there is none
