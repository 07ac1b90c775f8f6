// Finding objects by their class, their part and what their attributes hold.
#include "qdutilsint/diagnostics/find_objects.h"

#include "corebase/om_attributes.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;
using testing::HasSubstr;
using testing::Not;

namespace {

// An object of a class of its own, with an attribute of each kind.
struct Crate final : OM::TaggedObject {
    // The quoted name, not the member's, is what a criterion uses: m_count is searched as count=5.
    // The numbers 1 to 10 must stay distinct within the class.
    OM::Value<int> m_count{1, "count"};
    OM::Value<bool> m_flag{2, "flag"};
    OM::Value<double> m_x{3, "x"};
    OM::Value<char> m_grade{4, "grade", 'a'};
    OM::String m_name{5, "name"};
    OM::Ref<Object> m_t{6, "t"};
    OM::Value<Math::Point3> m_vals{7, "vals"};  // three of them
    OM::Array<int> m_sizes{8, "sizes"};
    // An attribute that can be declared but not searched: the criterion limit=1 is answered with a
    // complaint.
    OM::Value<std::optional<int>> m_limit{9, "limit"};
    OM::Value<void*> m_place{10, "place"};
    // The rows of found objects show this name, which is how a check tells the full crate from the
    // empty one.
    std::string GetUserObjectName() const override { return m_name; }
};
const OM::Class<Crate, OM::TaggedObject> crate_class{"Test::Crate", "Test", 1};

// Tells the attribute code how to read a Crate's place, given as a value of type OM_pointer. As a
// constant at namespace scope it is registered before a test runs.
const OM_attribute_reader place_reader{
    typeid(Crate), "place", OM_pointer, [](const OM::Object& crate) {
        // The cast is unchecked, so the reader must be given a Crate, the class named by typeid
        // above. The address becomes an integer of pointer width: 0x1f is read as 31.
        return OM_value_s{.integer = reinterpret_cast<std::intptr_t>(static_cast<const Crate&>(crate).m_place.get())};
    }};

// Keeps one search for a whole test, so that a later find_by opens the dialog with the objects and
// criteria the earlier one left there.
class FindObjects : public Bracket {
protected:
    ~FindObjects() override {
        // The search is still null if no dialog was opened, or if the test has freed it itself.
        if (search) UI_DEBUG_free_find_object_data(search);
    }
    // Plays the steps in the dialog and returns the object that was accepted, by OK or by a
    // double-click on its row, or null after Cancel. The script has to exist before the dialog is
    // opened, because the call returns only when the dialog has closed.
    OM::Object* find_by(std::vector<UI_script::Step> steps) {
        const UI_script user{{"Find Objects", std::move(steps)}};
        return UI_DEBUG_find_object(&search);
    }
    UI_DEBUG_find_object_data_s* search = nullptr;
};

// Returns a step to be run later, inside the dialog. The text is captured by copy because the
// argument may be gone by then.
auto status(const std::string& text) {
    return [text] { EXPECT_EQ(MT_ask_status_area(), text); };
}
auto shows(const std::string& text) {
    return [text] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
}
// Such a step is also how a test sees that OK is not offered: the button's text <OK> must be
// absent.
auto hides(const std::string& text) {
    return [text] { EXPECT_THAT(UI_show().back(), Not(HasSubstr(text))); };
}

// Two holes are found, one is deleted and then restored. The list of found objects outlives the
// deletion, so neighbours are judged anew at each call.
TEST_F(FindObjects, StepsOverDeletedOnesAndFindsThemAgainAfterUndo) {
    // The status line leads through the dialog: a class, then a location, are asked for before
    // anything is searched. Pressing Enter on the filter FEATURE_ picks no class, so one is chosen
    // by double-click.
    OM::Object* found =
        find_by({status("No class selected"), "type Class name filter: FEATURE_", "press Enter",
                 status("Invalid class selected"), "double-click Classes FEATURE_RECORD",
                 status("No location specified"), "set Location: bracket", "set Attribute value: type=Hole",
                 status("Found 2 objects.."), hides("<OK>"), "set Objects row 1", "press OK"});
    ASSERT_EQ(OM_ask_object_tag(found), find("Hole(4)"));
    EXPECT_FALSE(UI_DEBUG_prev_object_exists(search));
    ASSERT_TRUE(UI_DEBUG_next_object_exists(search));

    // The tag is taken before the deletion, since the hole is to be recognised by it after the
    // undo.
    const tag_t hole = find("Hole(5)");
    // The change is opened before the deletion so that its mark lies ahead of it; undoing to that
    // mark brings the hole back.
    const UNDO_change change("Delete");
    OM_delete_object(TAG_ask_pointer_of_tag(hole));
    EXPECT_FALSE(UI_DEBUG_next_object_exists(search));
    EXPECT_EQ(UI_DEBUG_find_next_object(search), nullptr);
    // The deleted hole keeps its row. Choosing it withdraws OK, and a double-click on it leaves
    // the dialog open, as the steps that follow need.
    find_by({shows("<OK>"), "set Objects row 2", status("This object has been deleted."), hides("<OK>"),
             "double-click Objects row 2", "set Objects row 1", "press OK"});
    UNDO_QD_undo_to_mark(change.mark());
    EXPECT_EQ(OM_ask_object_tag(UI_DEBUG_find_next_object(search)), hole);
    // Running off the end returns null without moving: the next line steps back from Hole(5) to
    // Hole(4), not to Hole(5) itself.
    EXPECT_EQ(UI_DEBUG_find_next_object(search), nullptr);
    EXPECT_EQ(OM_ask_object_tag(UI_DEBUG_find_prev_object(search)), find("Hole(4)"));

    // The brackets mark the chosen row, here one that starts with an address. Cancel gives null
    // although an object had been accepted before.
    EXPECT_EQ(find_by({shows("[&0x"), "set Display Objects: Exact Class Only", status("No objects match"),
                       "set Location: Entire Session", "press Cancel"}),
              nullptr);
}

TEST_F(FindObjects, ANullSearchHasNoNeighbours) {
    EXPECT_FALSE(UI_DEBUG_next_object_exists(nullptr) || UI_DEBUG_prev_object_exists(nullptr));
    EXPECT_EQ(UI_DEBUG_find_next_object(nullptr), nullptr);
}

TEST_F(FindObjects, TheClassFilterIsAnExpression) {
    // Typing narrows the classes at once. A lone [ is an incomplete expression, so the last list
    // stays and the status line complains. Setting a complete class name also selects that class.
    find_by({"type Class name filter: Test::Cra", shows("Classes: Test::Crate"), "type Class name filter: [",
             shows("Classes: Test::Crate"), status("Bad pattern"), "set Class name filter: Test::Crate",
             shows("Classes: [Test::Crate]"), "set Class name filter: ", shows("Classes: (empty)"), "press Cancel"});
}

// Two parts called lid can be told apart only by folder, so both get theirs in the list, while
// bracket stands alone.
TEST_F(FindObjects, PartsOfOneNameStandWithTheirFolders) {
    // The wanted part is created first but listed second, behind /a, so a choice by order of
    // creation would be noticed.
    const tag_t wanted = PART_create("lid", "/b/lid.prt", PART_metric);
    PART_create("lid", "/a/lid.prt", PART_metric);
    OM::Object* found = find_by({shows("Location: Entire Session | bracket | lid (/a) | lid (/b)"),
                                 "set Class name filter: QDS::PART_part", "set Location: lid (/b)",
                                 status("Found 1 objects.."), "double-click Objects row 1"});
    EXPECT_EQ(OM_ask_object_tag(found), wanted);
}

// With two crates in the session, a valid criterion in the table matches one of them or, for
// sizes[1]!=8, neither; the rest must bring their complaint.
TEST_F(FindObjects, CriteriaNarrowTheSearch) {
    auto* full = OM_create_object<Crate>();
    auto* empty = OM_create_object<Crate>();
    full->m_name = "full", empty->m_name = "";
    // The other crate keeps its defaults, such as count 0 and grade 'a', so grade=b finds this one
    // alone.
    full->m_count = 5, full->m_flag = true, full->m_x = 1.5, full->m_t = empty, full->m_grade = 'b';
    // Indices start at 0: vals[1] is 2 and sizes[1] is 8, while vals[3] is already out of range. A
    // place is written in hexadecimal behind &, so 0x1f is sought as &1f.
    full->m_vals = {1, 2, 3}, full->m_sizes = {7, 8}, full->m_place = reinterpret_cast<void*>(0x1f);
    const struct {
        const char *criterion, *found;  // or the complaint
    } cases[] = {{"count=5", "full"},
                 {"count!=5", "empty"},
                 {"count=0", "empty"},
                 {"count=zero", "Invalid integer value for attribute"},
                 {"count != 5", "No such attribute"},
                 {"a!b=1", "Bad attribute syntax"},
                 {"count=[1]", "Bad attribute syntax"},
                 {"count[0]=1", "Unexpected index for attribute"},
                 {"flag=TRUE", "full"},
                 {"flag=yes", "Invalid logical value for attribute"},
                 {"grade=b", "full"},
                 {"grade=bc", "Invalid character value for attribute"},
                 {"x=1.5", "full"},
                 {"x=0.0", "empty"},
                 {"x=0", "Invalid real value for attribute"},
                 {"t=NULL_TAG", "empty"},
                 {"t!=0", "full"},
                 {"t=none", "Invalid tag value for attribute"},
                 {"name!=", "full"},
                 {"name=", "No current value for this attribute"},
                 {"vals[1]=2", "full"},
                 {"vals=1", "Missing index for attribute"},
                 {"vals[3]=1", "Index out of range"},
                 {"vals[-1]=1", "Index out of range"},
                 {"vals[x]=1", "Bad index for attribute"},
                 {"vals[1=1", "Bad index for attribute"},
                 {"vals[1]2=1", "Bad attribute syntax"},
                 {"vals[1][2]=1", "Unexpected index for attribute"},
                 {"sizes[1]=8", "full"},
                 {"sizes[1]!=8", "No objects match"},  // the other has no such element
                 {"place=&1f", "full"},
                 {"place=NULL", "empty"},
                 {"place=there", "Invalid value for pointer attribute"},
                 {"limit=1", "Specifying values of this type is not implemented"}};
    for (const auto& [criterion, found] : cases) {
        SCOPED_TRACE(criterion);
        const std::string expected = found, step = std::string("set Attribute value: ") + criterion;
        // The second column of the table is either a crate's name or the whole status line. For a
        // name, one object must be found, and its row shows whether it is the full one.
        const auto check = [&] {
            const bool matches = expected == "full" || expected == "empty";
            EXPECT_EQ(MT_ask_status_area(), matches ? "Found 1 objects.." : expected);
            if (matches) EXPECT_EQ(UI_show().back().find(" - \"full\"") != std::string::npos, expected == "full");
        };
        find_by({"set Class name filter: Test::Crate", "set Location: Entire Session", step.c_str(), check,
                 "press Cancel"});
        // Each criterion needs a search of its own, as criteria otherwise carry over. The exchange
        // leaves null, so the next find_by starts afresh and the destructor frees nothing twice.
        UI_DEBUG_free_find_object_data(std::exchange(search, nullptr));
    }
}

// A criterion is written into the attribute's row; one on an element gets a row of its own below
// the array, ordered by index.
TEST_F(FindObjects, CriteriaStandInTheListOfAttributes) {
    OM_create_object<Crate>();
    // vals[0]=2 is set after vals[1]=1 but listed before it, and the selection stays on vals[1].
    // An empty value takes a criterion away: count= restores the bare row, and a second count= has
    // nothing left to remove.
    find_by({"set Class name filter: Test::Crate", "set Location: Entire Session", "set Attribute value: count=5",
             shows("int       count=5 |"), status("No objects match"), "set Attribute value: vals[1]=1",
             "set Attributes real      vals[1]=1", "set Attribute value: vals[0]=2",
             shows("vals[3] | real      vals[0]=2 | [real      vals[1]=1]"), "double-click Attributes row 1",
             shows("Attribute value: count=5"), "set Attribute value: count=", shows("[int       count] |"),
             "set Attribute value: count=", status("No current value for this attribute"),
             "set Attribute value: vals[0]=", shows("vals[3] | real      vals[1]=1"), "press Cancel"});
    // The criterion on vals[1] was not removed and has survived Cancel, because the search is the
    // same.
    find_by({shows("real      vals[1]=1"), "press Back"});
}

// Whatever a class does when its attributes are read.
TEST_F(FindObjects, EveryObjectOfASessionCanBeRead) {
    // This half needs no objects: every attribute of every class must have a type with a printable
    // name.
    for (const OM::ClassInfo* info : OM::all_classes())
        for (const OM::AttributeInfo& attribute : OM_ask_class_attributes(*info))
            EXPECT_STRNE(OM_ask_type_string(OM_ask_attribute_description(*info, attribute).type), "") << info->name;
    OM_object_walk walk;
    while (OM::Object* object = walk.next())
        for (const OM::AttributeInfo& attribute : object->om_class().attributes) {
            const auto description = OM_ask_attribute_description(object->om_class(), attribute);
            // Records and arrays have no single value to read, so for them the description is all
            // that is asked for.
            const bool is_plain = description.type != OM_record && description.sizes.empty();
            // The value is not even requested for an attribute that isn't plain; for a plain one,
            // null is a failure. The message names the class and attribute, since the loop covers
            // the whole session.
            EXPECT_TRUE(!is_plain || OM_ask_attribute_value(object, attribute, description))
                << object->om_class().name << " " << attribute.name;
        }
}

}  // namespace
