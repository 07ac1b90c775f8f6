// Components as a motion shows them: elsewhere for a while, with the assembly as it was.
#pragma once
#include <functional>

#include "corebase/om.h"
#include "numerix/transform.h"

// What the motion below that root moves for a component: the component itself, or none when it is of another assembly.
tag_t OCC_ask_shadow_part_occ(tag_t shadow_root, tag_t component);

// While it lives, each occurrence stands where the function takes it, in the space of its assembly. For asking only.
class OCC_displaced_scope {
public:
    using Displacement = std::function<QDS::Math::Transform(tag_t occurrence)>;
    explicit OCC_displaced_scope(Displacement displacement);
    explicit OCC_displaced_scope(tag_t component);  // inside another: its part is as the assembly shows it there
    ~OCC_displaced_scope();
    OCC_displaced_scope(const OCC_displaced_scope&) = delete;
    static bool is_there();

private:
    Displacement m_before;
};
QDS::Math::Transform OCC_ask_displacement(tag_t occurrence);  // by the scope that lives; none for any other object
