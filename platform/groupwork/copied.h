// What is told of copying, whichever command copies.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"
#include "numerix/transform.h"

// Who wants to hear of copies that no longer follow anything, by their names.
QDS::Listeners<std::function<void(const std::vector<std::string>& names)>>& ASSY_when_fixed();
// And of what has none: measures and the like, since not all that they are about has one, and what was built on a
// feature that is copied alone.
QDS::Listeners<std::function<void(const std::vector<std::string>& names)>>& ASSY_when_left_behind();

// For libraries that keep more about objects. Told once the copies have their geometry; those that they make then get
// theirs by the update that follows.
struct ASSY_copied_s {
    tag_t source;                                  // the part whose objects were copied
    QDS::Math::Transform place;                    // from there to the copies
    std::function<tag_t(tag_t original)> copy_of;  // none where no copy was made
};
QDS::Listeners<std::function<void(const ASSY_copied_s& copied)>>& ASSY_when_copied();
