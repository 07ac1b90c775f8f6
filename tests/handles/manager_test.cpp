/*
 * Plays scripted input against a handle manager and checks the values, handle places, displays and
 * client callbacks that result. The fixture sets up a selection, then a manager, then a dialog and
 * two fields whose callbacks carry that manager. A test builds items with the helpers, passes them
 * to give, and then uses say to drag, type or press keys. The client callbacks have no captures,
 * so they find the running fixture through the static self and append to heard, where the order of
 * events can be checked. Items hold the addresses of the fixture's members, so a test can read a
 * result straight from length, along_x and the like.
 */
#include "qdutilsint/handles/dmt_manager.h"
#include "tests/handles/handles.h"
#include "tests/support/checks.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/windows/gwif.h"

using namespace testing;

namespace {
// A dialog with a real, a whole number and a formula; two fields in the graphics window; and a client that takes notes.
class DragManager : public Handles {
protected:
    static constexpr int owner = 7, real_item = 0, count_item = 1, formula_item = 2;

    // The order matters: self comes before anything that may call back, and the manager before
    // entry and tab, which store its pointer. The dialog has to exist before it can be handed to
    // the manager.
    DragManager() {
        const DMT_callback_list_s callbacks{
            .gesture_cb = [](auto* sel, auto*,
                             void*) { self->heard.push_back("gesture " + std::to_string(sel->gesture.code)); },
            .value_changed_cb =
                [](auto*, auto* item, int field, void*) {
                    // The item is null when the notice concerns all items; give waits for that
                    // form, "changed all -1".
                    self->heard.push_back("changed " + (item ? item->handle_name : "all") + " " +
                                          std::to_string(field));
                },
            .location_cb =
                [](auto*, auto* item, int, Point3* location) {
                    self->heard.push_back("location " + item->handle_name);
                    // A client may correct the place it is told. The test of linked items sees
                    // this -1 again, in the bead's y.
                    if (item->handle_type == DMT_point_on_curve) location->y = -1;
                },
            .drag_cb =
                [](auto*, auto*, Point3* location) {
                    self->heard.push_back("drag");
                    self->dragged_to = *location;
                    // Runs inside the manager's own callback, so a test can replace the items or
                    // delete the manager while a drag is under way.
                    if (self->on_drag) self->on_drag();
                },
            .validate_cb = [](auto*, auto*, int, void*,
                              int* error) { return self->validate && self->validate(error); }};
        self = this;
        manager = DMT_init_manager(selection, nullptr, &callbacks, owner);
        const MT_on entry(MT_ANY_REASON, DMT_dialog_item_cb, manager), tab(MT_KEY, DMT_dialog_tab2active_cb, manager);
        dialog = MT_create_persistent_dialog("", "Slot",
                                             {{MT_REAL, "Length", &shown_real, entry},
                                              {MT_INTEGER, "Count", &shown_count, entry},
                                              {MT_TEXT, "Formula", &shown_formula, entry}});
        MT_manage_persistent_dialog(dialog);
        DMT_set_dialog_data(manager, dialog);
        // The numbers 1 and 2 are those by which length_item and width_item name their field in
        // the graphics window.
        first = MT_gwif_create({{MT_REAL, "First", &in_first, entry, tab}}, {1}, {}, false);
        second = MT_gwif_create({{MT_REAL, "Second", &in_second, entry, tab}}, {2}, {}, false);
    }
    // The fields and the dialog go before the manager, because their callbacks hold its pointer.
    // The manager is null when a test has deleted it already.
    ~DragManager() override {
        SEL_pop_current_selection(selection);
        MT_gwif_delete(first);
        MT_gwif_delete(second);
        MT_delete_persistent_dialog(dialog);
        if (manager) DMT_delete_manager(manager);
    }

    // Creates the displayed handle under the manager's root and describes it as an input item. The
    // manager works on data in place, so it must outlive the item; a gwif of -1 means that the
    // item has no field in the graphics window.
    DMT_input_item_s item(const char* name, int type, void* data, std::vector<DMT_data_field_s> fields = {},
                          int gwif = -1) {
        const tag_t handle =
            DISP_OBJ_create_object(owner, DMT_ask_display_root_obj(manager),
                                   {.type = DISP_OBJ_HANDLE_TYPE, .type_name = name, .location = &grip});
        return {handle, type, data, name, gwif, fields};
    }
    // One value with two displays: real_item in the dialog, and entry 0 of field 1 in the graphics
    // window.
    DMT_input_item_s length_item() {
        return item("Long", DMT_oriented_linear, &along_x, {{real_item, 0, &length, MT_REAL}}, 1);
    }
    // The -1 stands where the dialog item would be, so this value shows in the graphics window
    // only.
    DMT_input_item_s width_item() { return item("Wide", DMT_oriented_linear, &along_y, {{-1, 0, &width, MT_REAL}}, 2); }
    // Has the same name and the same along_x as length_item, but its value is text and shows in
    // the dialog only.
    DMT_input_item_s formula_of_length() {
        return item("Long", DMT_oriented_linear, &along_x, {{formula_item, -1, formula, MT_TEXT}});
    }
    // Hands over the items and shows them, then forgets what was heard, so that a test sees only
    // what it causes itself.
    void give(const std::vector<DMT_input_item_s>& items) {
        DMT_set_input_items(manager, items.data(), static_cast<int>(items.size()));
        DMT_manage(manager, true);
        EXPECT_EQ(heard.back(), "changed all -1");
        heard.clear();
    }

    static inline DragManager* self;
    // Pushed by the member initializer, hence before the constructor's body passes it to the
    // manager.
    QDUI_selection_s* const selection = SEL_push_current_selection();
    DMT_manager_data_s* manager;
    DLG_cb_data_s *dialog, *first, *second;
    std::vector<std::string> heard;
    std::function<void()> on_drag;
    // The answer true means that the client has dealt with the entry: no message comes up and
    // nothing changes. After false the code in error decides: 0 accepts the entry, another value
    // is reported. Without a function here the manager's own code stands.
    std::function<bool(int*)> validate;
    Point3 grip, dragged_to;

    DMT_linear_handle_data_s along_x{.oriented{{}, {1, 0, 0}}}, along_y{.oriented{{}, {0, 1, 0}}};
    // The client's values come first, then what the dialog shows, then what the two fields in the
    // graphics window show.
    double length = 0, width = 0, shown_real = 0, in_first = 0, in_second = 0;
    int count = 0, shown_count = 0;
    char formula[DMT_string_size] = "0";
    std::string shown_formula;
};
}  // namespace

TEST_F(DragManager, ADragGoesToTheValueTheHandleAndBothDisplays) {
    give({length_item()});
    say("hover Long");
    EXPECT_EQ(MT_ask_status_area(), "Long");
    EXPECT_EQ(selection->cursor_tip, GIT_linear_tip);
    say("drag Long to 14.8,3,0 15.1,9,0");
    EXPECT_THAT(heard, ElementsAre("gesture 13", "gesture 16", "drag", "changed Long -1", "gesture 21"));
    EXPECT_THAT((std::array{length, shown_real, in_first}), Each(15));
    EXPECT_THAT(along_x.oriented.location, IsAt(15, 0, 0));
    EXPECT_EQ(first->title, "At (15, 0, 0)");
    EXPECT_EQ(MT_gwif_ask_focus().field, first);
}

// All four items write to the same length, so it is read right after the drag that set it. For the
// angles, 0.05,9 lies at about 89.7 degrees and comes to 90; the handle keeps its distance of 4
// from the centre and lands on 0,4,0. Likewise 0.05,-9 gives -90, and the arm of length 2 turns to
// 0,-2,0.
TEST_F(DragManager, EachKindOfHandleMakesItsOwnValueAndLocation) {
    DMT_linear_handle_data_s offset{.offset_point{{}, {1, 0, 0}, 1}},
        directed{.directed{{{}, {0, 1, 0}, 1}, {1, 0, 0}}};
    DISP_OBJ_offset_point_s arm{{}, {2, 0, 0}, 2};
    DMT_angular_handle_data_s turn{nullptr, {0, 0, 1}, {1, 0, 0}, {4, 0, 0}, {}},
        offset_turn{&arm, {0, 0, 1}, {1, 0, 0}};
    const DMT_data_field_s real{real_item, -1, &length, MT_REAL};
    give({item("Offset", DMT_linear_offset, &offset, {real}), item("Directed", DMT_directed_offset, &directed, {real}),
          item("Turn", DMT_angular, &turn, {real}), item("Arm", DMT_angular_offset, &offset_turn, {real})});
    // An offset handle isn't drawn at its origin: with the pointer at 35.4 the origin comes to 10.
    say("drag Offset to 35.4,0,0");
    EXPECT_THAT(offset.offset_point.origin, IsAt(10, 0, 0));
    say("drag Directed to 20,5,0");
    EXPECT_THAT(directed.directed.offset_point.origin, IsAt(20, 0, 0));
    say("drag Turn to 0.05,9,0");
    EXPECT_EQ(length, 90);
    EXPECT_THAT(turn.location, IsAt(0, 4, 0));
    say("drag Arm to 0.05,-9,0");
    EXPECT_EQ(length, -90);
    // IsAt takes a point, so the vector is added to the origin first.
    EXPECT_THAT(Point3() + arm.offset_vector, IsAt(0, -2, 0));
}

// These items have no value fields, so the result reaches the client through the drag callback,
// and the bead's own location stays at zero. The pointer is brought onto the geometry: 30,7,0
// becomes 30,0,12 on the edge, and 35,-7,0, which lies beside the face, becomes 35,0,12 on its
// border.
TEST_F(DragManager, TheClientIsToldWhereAHandleSlidesOnACurveOrAFace) {
    POINT_surface_data_s face{top};
    DMT_curve_point_handle_data_s on_edge{{}, find("Extrude(3) side 1 / top")};
    DMT_surface_point_handle_data_s on_face{{}, &face};
    give({item("Bead", DMT_point_on_curve, &on_edge), item("Puck", DMT_point_on_surface, &on_face)});
    say("drag Bead to 30,7,0");
    EXPECT_THAT(dragged_to, IsAt(30, 0, 12));
    EXPECT_THAT(on_edge.location, IsAt(0, 0, 0));
    say("drag Puck to 35,7,0");
    EXPECT_THAT(dragged_to, IsAt(35, 7, 12));
    say("drag Puck to 35,-7,0");
    EXPECT_THAT(dragged_to, IsAt(35, 0, 12));
}

// A whole number is cut towards zero, so -2.9 is shown as -2, while the handle itself stays at
// -2.9.
TEST_F(DragManager, ADraggedValueTakesTheTypeOfItsField) {
    give({item("Many", DMT_oriented_linear, &along_y, {{count_item, -1, &count, MT_INTEGER, false}}),
          formula_of_length()});
    say("drag Many to 0,-2.9,0");
    EXPECT_EQ(shown_count, -2);
    EXPECT_THAT(along_y.oriented.location, IsAt(0, -2.9, 0));
    // The step of a drag follows the view: here 1.21 comes to 1.20, where the first test's 15.1
    // came to 15. The text keeps its last zero.
    look({}, 30);
    say("drag Long to 1.21,0,0");
    EXPECT_EQ(shown_formula, "1.20");
}

// The first handle belongs to the manager but is disabled; the second is displayed for another
// owner.
TEST_F(DragManager, OnlyEnabledHandlesOfItsOwnerCanBeDragged) {
    auto off = length_item();
    off.enabled = false;
    give({off});
    DISP_OBJ_create_object(owner + 1, part, {.type = DISP_OBJ_HANDLE_TYPE, .type_name = "Foreign", .location = &grip});
    EXPECT_THAT(say("drag Long to 5,0,0"), HasSubstr("can't be dragged"));
    EXPECT_THAT(say("drag Foreign to 5,0,0"), HasSubstr("can't be dragged"));
}

// The link is made before give, since the list copies both items. A value of 6 dragged along x
// puts the other handle at 6 along y.
TEST_F(DragManager, LinkedItemsTakeTheSameValues) {
    auto a = length_item(), b = width_item();
    DMT_link_items(&a, &b);
    give({a, b});
    say("drag Long to 6,0,0");
    EXPECT_THAT(along_y.oriented.location, IsAt(0, 6, 0));
    heard.clear();
    // Takes the first item off the screen, so that the entry in the second field has to bring it
    // back.
    DMT_manage_item(&manager->items[0], false, true);
    say("set Second 9");
    EXPECT_TRUE(MT_gwif_is_managed(first)) << "the linked field comes onto the screen again";
    // Both handles move, but only the item that was typed into reports a change.
    EXPECT_THAT(heard, ElementsAre("location Wide", "location Long", "changed Wide 0"));
    EXPECT_THAT((std::array{length, width, shown_real, in_first}), Each(9));
    EXPECT_EQ(first->title, "At (9, 0, 0)");

    DMT_curve_point_handle_data_s bead;
    auto sliding = item("Bead", DMT_point_on_curve, &bead, {{count_item, -1, &count, MT_INTEGER}});
    DMT_link_items(&a, &sliding);
    give({a, sliding});
    say("drag Long to 4,0,0");
    // The linked handle follows to x 4 although its field can't take a real; the y comes from the
    // client's location callback.
    EXPECT_THAT(bead.location, IsAt(4, -1, 0));
    EXPECT_EQ(count, 0) << "its field is of another type";
}

// Typing and a hover over an empty place leave the handle alone. The hover over the handle applies
// the entry before that gesture is reported, and Enter then finds nothing left to apply. The
// formula comes to 10, and its text is kept whole, with the name before the equals sign.
TEST_F(DragManager, WhatIsTypedTakesEffectAtTheNextGestureAndOnlyOnce) {
    formula[0] = 0;
    give({formula_of_length()});
    say("type Formula \"rib=width / 8\"");
    say("hover 1,1,0");
    EXPECT_THAT(along_x.oriented.location, IsAt(0, 0, 0));
    heard.clear();
    say("hover Long");
    say("press Enter");
    EXPECT_THAT(along_x.oriented.location, IsAt(10, 0, 0));
    EXPECT_STREQ(formula, "rib=width / 8");
    EXPECT_THAT(heard, ElementsAre("location Long", "changed Long 0", "gesture 13"));
}

TEST_F(DragManager, WhatIsTypedIsMirroredAtOnceAndTakesEffectOnLeaving) {
    auto a = length_item();
    // Static, so that the lambda can count without a capture.
    static int typed = 0;
    a.fields[0].callback = [](auto*, auto*, auto*) { ++typed; };
    give({a});
    // Calls the dialog's callback directly with hand-made data, which allows a change to be told
    // without the leaving that would follow it.
    const auto tell = [&](int reason) {
        QDUI_value_cb_s told{};
        told.reason = reason;
        told.item = real_item;
        told.real = 7;
        DMT_dialog_item_cb(dialog, manager, &told);
    };
    tell(MT_CHANGED);
    EXPECT_EQ(in_first, 7);
    EXPECT_EQ(length, 0);
    tell(MT_LEFT);
    EXPECT_THAT(along_x.oriented.location, IsAt(7, 0, 0));
    EXPECT_THAT(heard, ElementsAre("location Long", "changed Long 0"));
    EXPECT_EQ(typed, 1);

    // This entry is still waiting when give replaces the items, and must not be applied to them
    // later.
    tell(MT_CHANGED);
    give({a});
    EXPECT_EQ(manager->active_item, nullptr) << "new items overwrite what was typed";
}

// The cases follow the answers of validate in turn: no function, false with a code, true, and
// false with 0. Only the last lets the entry through, even though width=3 was refused at first.
TEST_F(DragManager, BadFormulasAreRefusedUnlessTheClientKnowsBetter) {
    give({formula_of_length()});
    for (const char* entry : {"set Formula \"\"", "set Formula widht", "set Formula width=3"}) {
        UI_script user{{"Expression", {"press OK"}}};
        say(entry);
    }
    EXPECT_EQ(MT_ask_status_area(), ERROR_decode(1050017));
    validate = [](int* error) { return (*error = 123456) == 0; };
    {
        UI_script user{{"Unhandled application error", {"press OK"}}};
        say("set Formula 5");
    }
    EXPECT_EQ(MT_ask_status_area(), "Unknown error code 123456");
    validate = [](int*) { return true; };
    const UI_script nobody{};
    say("set Formula widht");
    // Covers all entries so far: a refused one reaches neither the location nor the change
    // callback.
    EXPECT_THAT(heard, IsEmpty());
    validate = [](int* error) { return (*error = 0) != 0; };
    say("set Formula width=3");
    EXPECT_THAT(along_x.oriented.location, IsAt(3, 0, 0));
}

// Tab leads from the dialog to the active field in the graphics window. Once the second item's
// field is active, the first refuses entries. Hiding and showing the manager must keep that
// choice, so the second field takes an entry again.
TEST_F(DragManager, TabGoesToTheNextActiveFieldWhereThereIsOne) {
    auto b = width_item();
    b.link.managed = false;
    give({length_item(), b});
    say("set Length 2");
    say("press Tab");
    EXPECT_EQ(MT_gwif_ask_focus().field, first);
    DMT_set_active_gwif(manager, 1, true);
    say("press Tab");
    EXPECT_EQ(MT_gwif_ask_focus().field, second);
    EXPECT_THAT(say("set First 1"), StartsWith("Refused"));

    DMT_manage(manager, false);
    EXPECT_THAT(say("set Second 1"), StartsWith("Refused"));
    EXPECT_THAT(say("handles"), HasSubstr("no handles"));
    DMT_manage(manager, true);
    say("set Second 1");
    EXPECT_EQ(width, 1);
}

// Leaving a field applies what it holds. If the second one came up with its old 0, the last Tab
// would overwrite the dragged 6.
TEST_F(DragManager, AFieldComesUpWithTheValueInEffect) {
    auto a = length_item(), b = width_item();
    a.active_gwif = b.active_gwif = true;
    b.link.managed = false;
    give({a, b});
    say("drag Wide to 0,6,0");
    MT_gwif_set_focus(first);
    say("press Tab");
    say("press Tab");
    EXPECT_EQ(width, 6);
    EXPECT_THAT(along_y.oriented.location, IsAt(0, 6, 0));
}

// The second item keeps its field in the graphics window, which is enough for the link to be
// found.
TEST_F(DragManager, ALinkLeadsByTheFieldWhereTheHandleIsGone) {
    auto a = length_item(), b = width_item();
    DMT_link_items(&a, &b);
    b.handle = NULL_TAG;
    give({a, b});
    EXPECT_TRUE(DMT_is_item_linked(manager, &manager->items[0]));
}

TEST_F(DragManager, AClientMayReplaceTheItemsOrDeleteTheManagerInTheMiddleOfADrag) {
    const auto a = length_item();
    give({a});
    // The dragged item moves from index 0 to 1 and gets a neighbour of the same name, so the drag
    // can't go on by index or name.
    on_drag = [&] { give({width_item(), a, formula_of_length()}); };
    say("hold dot 1");
    say("move to 5,0,0");
    on_drag = [&] {
        // The selection's callback is cleared before the manager goes, and the exchange leaves
        // null for the destructor to see.
        selection->callback = {};
        DMT_delete_manager(std::exchange(manager, nullptr));
    };
    say("move to 8,0,0");
    // The value has arrived although the manager was deleted within that very move.
    EXPECT_EQ(length, 8);
    EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());
}

// Every case spoils one property of a fresh, valid item and names a part of the expected message.
// In the last one the item has a field in the graphics window, but none of its data fields refers
// to it.
TEST_F(DragManager, BadItemsAreInternalErrors) {
    using Item = DMT_input_item_s;
    const std::pair<void (*)(Item&), const char*> cases[] = {
        {[](Item& one) { one.handle_type = 7; }, "no valid type"},
        {[](Item& one) { one.handle_data = nullptr; }, "no handle data"},
        {[](Item& one) { one.handle_name = ""; }, "no handle name"},
        {[](Item& one) { one.fields[0].item_value = nullptr; }, "Data field 0 has NULL item_value"},
        {[](Item& one) { one.fields[0].gwif_item = -1; }, "without any valid GWIF items"}};
    for (const auto& one : cases) {
        Item bad = length_item();
        one.first(bad);
        EXPECT_THAT(error_of([&] { DMT_update_input_items(manager, &bad, 1); }), HasSubstr(one.second));
    }
    // A refused item must leave nothing behind in the manager.
    EXPECT_THAT(manager->items, IsEmpty());
}

// A null item is answered with false and one assertion per call, whatever the last argument is.
TEST_F(DragManager, WithoutAnItemThereIsNothingToShow) {
    EXPECT_FALSE(DMT_manage_item(nullptr, true, 0));
    EXPECT_FALSE(DMT_manage_item(nullptr, true, 1));
    EXPECT_FALSE(DMT_manage_input_item(nullptr, true));
    EXPECT_THAT(take_assertions(), ElementsAre("item != NULL", "item != NULL", "item != NULL"));
}
