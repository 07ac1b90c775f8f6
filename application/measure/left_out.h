#pragma once
#include <functional>
#include <string>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

// What a result doesn't hold for, for the user to read beside it: a line for each reason, and nothing when all is well.
std::vector<std::string> describe_not_loaded(const std::vector<tag_t>& objects);
std::vector<std::string> describe_failed(const std::vector<tag_t>& parts);      // features
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects);  // what isn't loaded or failed
// Supplied bodies that don't close are sheets, too. Linked faces only serve construction.
std::vector<std::string> describe_sheets(const std::vector<tag_t>& objects);
std::vector<std::string> describe_loose_curves(const std::vector<tag_t>& objects);  // which a kept measure won't follow
// A component is measured with all its bodies; the user sees only some, such as one variant of several.
std::vector<std::string> describe_hidden(const std::vector<tag_t>& objects,
                                         const std::function<bool(tag_t body)>& matters);
std::function<bool(tag_t body)> lies_at(const std::vector<QDS::Math::Point3>& places);  // of the displayed part
std::vector<std::string> describe_doubts_of_mass(const std::vector<tag_t>& bodies);     // all these, and lost densities
