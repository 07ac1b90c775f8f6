// What is loaded of a Ferrox part.
#pragma once

struct CCD_ferrox_options_s {
    bool manufacturing_information = false, only_design_parts = false, construction_geometry = true;
    bool operator==(const CCD_ferrox_options_s&) const = default;
};
CCD_ferrox_options_s& CCD_ferrox_defaults();     // the customer's
CCD_ferrox_options_s& CCD_ferrox_preferences();  // the session's, which the translator goes by
