#include "scriptrec/curves.h"

#include <map>
#include <optional>

#include "modelstore/solid.h"

namespace OrvaneOpen {

using QDS::Math::Point3;

static int create_line(tag_t part, Point3 from, Point3 to, tag_t* line) {
    const auto shape = QDS::Zelt::line({from.x, from.y, from.z}, {to.x, to.y, to.z});
    if (!shape) return shape.error.code;
    *line = OM_ask_object_tag(RM_create_entity(part, *shape));
    return *line ? 0 : QDS::Zelt::unsuitable;
}
const CurveCollectionClass CurveCollection{{"OrvaneOpen.CurveCollection.CreateLine", create_line}};

static std::map<int, std::optional<int>> fonts;  // by modification

static int new_modification(int* modification) {
    *modification = fonts.empty() ? 1 : fonts.rbegin()->first + 1;
    fonts[*modification];
    return 0;
}
static int set_font(int modification, int font) {
    if (!fonts.contains(modification)) return QDS::Zelt::nothing_there;
    fonts[modification] = font;
    return 0;
}
static int apply(int modification, tag_t tag) {
    auto* object = TAG_ask<QDS::DisplayableObject>(tag);
    if (!object || !fonts.contains(modification)) return QDS::Zelt::nothing_there;
    if (const auto font = fonts[modification]) object->SetFont(*font);
    return 0;
}
static int dispose(int modification) { return fonts.erase(modification) ? 0 : QDS::Zelt::nothing_there; }

const DisplayManagerClass DisplayManager{{"OrvaneOpen.DisplayManager.NewDisplayModification", new_modification}};
const DisplayModificationClass DisplayModification{{"OrvaneOpen.DisplayModification.SetNewFont", set_font},
                                                   {"OrvaneOpen.DisplayModification.Apply", apply},
                                                   {"OrvaneOpen.DisplayModification.Dispose", dispose}};

}  // namespace OrvaneOpen
