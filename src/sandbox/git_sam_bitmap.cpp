// Bitmaps and flat handles on picked objects. They stay when the dialog closes, until they are deleted by its buttons.
#include "src/sandbox/git_sam_bitmap.h"

#include <algorithm>
#include <numbers>

#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "modelstore/solid.h"
#include "src/sandbox/git_sam.h"
#include "toolshelf/object_info.h"
#include "viewkit/disp_obj_signs.h"
#include "viewkit/display_state.h"
#include "viewkit/visual_tag.h"
#include "widgetry/gestures/git_debug.h"

namespace QDS::git_sam {

static const RDEBUG_token traces{"Vistel_Coordinator", "Selection"};
static auto& parts_with_bitmaps = *new std::vector<tag_t>;

static int GIT_SAM__ask_bitmap_owner() {
    static const int owner = [] {
        DEBUG_routine trace(traces.is_on(), "GIT_SAM__ask_bitmap_owner", "owner is 0");
        const int created = DISP_OBJ_create_owner();
        trace.print_returning(("owner: " + std::to_string(created)).c_str());
        return created;
    }();
    return owner;
}

namespace {
struct Spot {  // where the object wants its sign
    bool exists;
    Math::Point3 position{};
    Math::Vector3 direction{};
    Math::Matrix3 axes{};
};
struct BitmapOfObject {  // by which the parent of a bitmap knows what it marks
    tag_t object;
    int flags;
    DISP_OBJ_sign_s sign;
};
enum BitmapFlag { has_offset = 1, is_as_is = 4, is_of_another_owner = 8 };
}  // namespace

// ---- Bitmaps ----
static const char* GIT_SAM__describe_bitmap_owner(tag_t display_object) {
    static std::string text;
    const auto* bitmap = static_cast<const BitmapOfObject*>(DISP_OBJ_ask_appl_data(display_object));
    if (!bitmap || !bitmap->object) return "< null >";
    const OM::Object* object = TAG_ask_pointer_of_tag(bitmap->object);
    const std::string name = !object                                  ? "< deleted >"
                             : dynamic_cast<const RM_entity*>(object) ? OM_ask_user_class_name(bitmap->object)
                                                                      : OM_ask_class_name(object);
    text = name + " (" + std::to_string(bitmap->object) + ")";
    return text.c_str();
}

static std::shared_ptr<BitmapOfObject> GIT_SAM__bitmap_geometry(tag_t object, int owner, const Spot& spot) {
    const GIT_SAM_bitmap_settings_s& settings = GIT_SAM__bitmap_settings();
    const int flags = (settings.offset_length > 0 ? has_offset : 0) | (settings.as_is ? is_as_is : 0) |
                      (owner != GIT_SAM__ask_bitmap_owner() ? is_of_another_owner : 0);
    return std::make_shared<BitmapOfObject>(BitmapOfObject{
        object,
        flags,
        {{spot.position, spot.direction, settings.offset_length}, spot.axes, GIT_SAM__next_bitmap_name()}});
}

namespace {
struct Named {
    int code;
    const char* name;
};
}  // namespace
#define NAMED(code) \
    Named { code, #code }  // as traces write it
static constexpr Named types[] = {NAMED(DISP_OBJ_HANDLE_TYPE), NAMED(DISP_OBJ_POINT_TYPE)};
// For a handle or a point, without or with an offset, oriented or parallel to the screen.
static constexpr Named subtypes[2][2][2] = {
    {{NAMED(DISP_OBJ_HANDLE_ORIENTED_BITMAP_SUBTYPE), NAMED(DISP_OBJ_HANDLE_BITMAP_SUBTYPE)},
     {NAMED(DISP_OBJ_HANDLE_ORIENTED_OFFSET_BITMAP_SUBTYPE), NAMED(DISP_OBJ_HANDLE_OFFSET_BITMAP_SUBTYPE)}},
    {{NAMED(DISP_OBJ_POINT_ORIENTED_BITMAP_SUBTYPE), NAMED(DISP_OBJ_POINT_BITMAP_SUBTYPE)},
     {NAMED(DISP_OBJ_POINT_ORIENTED_OFFSET_BITMAP_SUBTYPE), NAMED(DISP_OBJ_POINT_OFFSET_BITMAP_SUBTYPE)}}};
#undef NAMED

static void DisplayBitmap(tag_t part, tag_t object, int owner, int kind, const Spot& spot) {
    const bool screen_parallel = state().screen_parallel, as_point = kind == create_bitmap_point;
    const DEBUG_routine trace(traces.is_on(), "DisplayBitmap",
                              "object %u  owner %d show_through_option %d screen_parallel %s", object, owner, kind,
                              screen_parallel ? "YES" : "NO");
    const GIT_SAM_bitmap_settings_s& settings = GIT_SAM__bitmap_settings();
    const auto bitmap = GIT_SAM__bitmap_geometry(object, owner, spot);
    const int colour = settings.colours[spot.exists ? 0 : 1];
    const tag_t parent = DISP_OBJ_create_object(owner, part,
                                                {.methods{.ask_type_name = GIT_SAM__describe_bitmap_owner},
                                                 .own_data = bitmap,
                                                 .appl_data = bitmap.get(),
                                                 .colour = colour});
    const Named& type = types[as_point];
    const Named& subtype = subtypes[as_point][(bitmap->flags & has_offset) != 0][screen_parallel];
    trace.print_message("type: %s", type.name);
    trace.print_message("subtype: %s", subtype.name);
    const tag_t sign = DISP_OBJ_create_object(owner, parent,
                                              {.own_data = std::shared_ptr<DISP_OBJ_sign_s>(bitmap, &bitmap->sign),
                                               .colour = colour,
                                               .selectable = false,
                                               .type = type.code,
                                               .subtype = subtype.code});
    if (kind != create_bitmap_overlay) return;
    trace.print_message("Calling DSS_ATTR_set_overlay");
    DSS_ATTR_set_overlay(&sign, 1, true);
}

// ---- Flat handles and pipes ----
static void DisplayHandle(tag_t part, tag_t object, int owner, int kind, const Spot& spot) {
    constexpr int flat[] = {DISP_OBJ_flat_offset_arc, DISP_OBJ_flat_arc,           DISP_OBJ_flat_offset_bar,
                            DISP_OBJ_flat_bar,        DISP_OBJ_flat_offset_square, DISP_OBJ_flat_square};
    constexpr double offset = 0.5, length = 50, thickness = 0.1, half_turn = std::numbers::pi;
    const DEBUG_routine trace(traces.is_on(), "DisplayHandle",
                              "object %u  owner %d show_through_option %d screen_parallel %s", object, owner, kind,
                              state().screen_parallel ? "YES" : "NO");
    DISP_OBJ_object_s handle{.selectable = false};
    if (kind == create_linear_pipe) {
        handle.type = DISP_OBJ_LINEAR_PIPE_TYPE;
        handle.own_data = std::make_shared<DISP_OBJ_linear_pipe_s>(
            DISP_OBJ_linear_pipe_s{{spot.position}, spot.axes.x, length, {thickness, thickness}, false});
    } else if (kind == create_angular_pipe) {
        handle.type = DISP_OBJ_ANGULAR_PIPE_TYPE;
        handle.own_data = std::make_shared<DISP_OBJ_angular_pipe_s>(DISP_OBJ_angular_pipe_s{
            {spot.position, spot.axes.x, spot.axes.y, offset, 0, half_turn}, {thickness, thickness}});
    } else {
        handle.type = DISP_OBJ_HANDLE_TYPE;
        handle.subtype = flat[kind - create_first_flat_handle];
        const bool keeps_off = handle.subtype % 2;
        handle.own_data = std::make_shared<DISP_OBJ_sign_s>(
            DISP_OBJ_sign_s{{spot.position, spot.direction, keeps_off ? offset : 0}, spot.axes});
    }
    DISP_OBJ_create_object(owner, part, handle);
}

static void GIT_SAM__display_bitmap(tag_t part, tag_t object, tag_t view, int owner, int kind) {
    const DEBUG_routine trace(traces.is_on(), "GIT_SAM__display_bitmap");
    Spot spot;
    spot.exists = Display::AskVisualTagPositioning(object, view, &spot.position, &spot.direction, &spot.axes);
    (kind < create_first_flat_handle ? DisplayBitmap : DisplayHandle)(part, object, owner, kind, spot);
    DISP_OBJ_make_display_current();
}

void make_on_object(const SEL_selected_object_s& object) {
    const int kind = state().creation_kind;
    if (kind == create_nothing) return;
    const bool as_vtag = state().as_test_vtag && (kind == create_bitmap_handle || kind == create_bitmap_overlay);
    const tag_t view = object.view ? object.view : DSS_VIEW_ask_work_view();
    const tag_t part = PART_ask_part_of_object(view);  // where it is seen, also of an object of the work part
    if (!std::ranges::count(parts_with_bitmaps, part)) parts_with_bitmaps.push_back(part);
    GIT_SAM__display_bitmap(part, object.tag, view, as_vtag ? GIT__ask_test_vtag_owner() : GIT_SAM__ask_bitmap_owner(),
                            kind);
}

// ---- Deleting ----
static void GIT_SAM__delete_bitmaps(tag_t part) {
    const DEBUG_routine trace(traces.is_on(), "GIT_SAM__delete_bitmaps");
    DISP_OBJ_delete_all_objects(GIT_SAM__ask_bitmap_owner(), part);
    DISP_OBJ_make_display_current();
}
void GIT_SAM__delete_all_bitmaps() {  // those of parts that aren't displayed stay
    for (const tag_t part : std::exchange(parts_with_bitmaps, {}))
        if (part && Display::PartApi::IsPartDisplayed(part)) GIT_SAM__delete_bitmaps(part);
}

}  // namespace QDS::git_sam
