// What tools can learn of classes that they know only by name.
#include "corebase/om_attributes.h"

#include <gmock/gmock.h>

#include "corebase/om_log.h"
#include "numerix/vec3.h"

using namespace QDS;
using namespace QDS::OM;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

enum Side { left, right };
// The parameter has no name since its type alone selects the function.
constexpr Side last_of(Side) { return right; }

// Its numbers 1 and 2 occur again in Drill: they have to differ within one class, not along the
// line of classes.
struct Tool : TaggedObject {  // abstract
    virtual void cut() = 0;
    Value<int> m_number{1, "number", 7};
    String m_name{2, "name"};
};
// One member for each kind of value that is looked at from outside. The initial values are what
// the table of cases expects, so the two have to be changed together.
struct Drill final : Tool {
    void cut() override {}
    Value<bool> m_sharp{1, "sharp", true};
    Value<char> m_grade{2, "grade", 'b'};
    Value<double> m_length{3, "length", 2.5};
    Value<Side> m_side{4, "side", right};
    Value<Math::Point3> m_tip{5, "tip", {1, 2, 3}};
    Ref<Object> m_holder{6, "holder"};
    LinkSet<Object> m_spares{7, "spares"};
    Array<int> m_sizes{8, "sizes", {-4, 500}};
    Array<std::string> m_notes{9, "notes", {"a", "longer one"}};
    Array<double> m_speeds{10, "speeds", {0.5}};
    // This and the next two have no simpler type to be read as, and are described as records.
    Value<std::optional<int>> m_limit{11, "limit"};
    Value<std::map<std::string, std::string>> m_table{12, "table"};
    Value<void*> m_machine{13, "machine"};
    Array<bool> m_flags{14, "flags", {false, true}};
};
const Class<Tool, TaggedObject> tool_class{"Test::Tool", "Test", 1, abstract_class};
const Class<Drill, Tool> drill_class{"Test::Drill", "Test", 2};

// Looks through the attributes of Drill, among which are those it has from Tool. The name must be
// one of them, as what is found is used without asking whether there is any.
const AttributeInfo& attribute(const char* name) {
    return *std::ranges::find(OM_ask_class_attributes(class_of(typeid(Drill))), std::string_view(name),
                              &AttributeInfo::name);
}

TEST(ObjectAttributes, HaveTypesThatCanBeReadFromOutside) {
    auto* drill = OM_create_object<Drill>();
    // The object refers to itself, so that its own tag is the expected answer for both the single
    // link and the set.
    drill->m_holder = drill;
    drill->m_spares.add(drill);
    const int own = static_cast<int>(drill->tag());
    // No sizes mean a single value, 3 a fixed number of them, and -1 as many as the object holds.
    // Logical values, characters and enumerators are expected as integers, so right is 1; of the
    // three fields of a value, those not named must be zero or empty.
    const struct {
        const char* name;
        int type;
        std::vector<int> sizes;
        int index;
        OM_value_s value;
    } cases[] = {{"number", OM_integer, {}, 0, {7}},          {"name", OM_string, {}, 0, {}},
                 {"sharp", OM_logical, {}, 0, {1}},           {"grade", OM_character, {}, 0, {'b'}},
                 {"length", OM_real, {}, 0, {.real = 2.5}},   {"side", OM_integer, {}, 0, {right}},
                 {"tip", OM_real, {3}, 2, {.real = 3}},       {"holder", OM_tag, {}, 0, {own}},
                 {"spares", OM_tag, {-1}, 0, {own}},          {"sizes", OM_integer, {-1}, 0, {-4}},
                 {"sizes", OM_integer, {-1}, 1, {500}},       {"notes", OM_string, {-1}, 1, {.text = "longer one"}},
                 {"speeds", OM_real, {-1}, 0, {.real = 0.5}}, {"flags", OM_logical, {-1}, 1, {1}}};
    for (const auto& [name, type, sizes, index, expected] : cases) {
        const auto description = OM_ask_attribute_description(class_of(typeid(Drill)), attribute(name));
        EXPECT_EQ(description.type, type) << name;
        EXPECT_EQ(description.sizes, sizes) << name;
        const auto value = OM_ask_attribute_value(drill, attribute(name), description, index);
        ASSERT_TRUE(value) << name;
        EXPECT_EQ(value->integer, expected.integer) << name;
        EXPECT_EQ(value->real, expected.real) << name;
        EXPECT_EQ(value->text, expected.text) << name;
        // 3 lies past the end of each list here, the longest being the point with its 0, 1 and 2.
        // Asking there has to give nothing instead of an element.
        if (!sizes.empty()) EXPECT_FALSE(OM_ask_attribute_value(drill, attribute(name), description, 3)) << name;
    }
    for (const char* name : {"limit", "table", "machine"})
        EXPECT_EQ(OM_ask_attribute_description(class_of(typeid(Drill)), attribute(name)).type, OM_record) << name;
}

TEST(ObjectAttributes, OfAbstractClassesAreThoseThatAllDerivedOnesHave) {
    const auto names = [](const std::type_info& type) {
        std::vector<std::string> names;
        for (const AttributeInfo& info : OM_ask_class_attributes(class_of(type))) names.emplace_back(info.name);
        return names;
    };
    // Tool can't be created by itself, and still its two attributes are known, without those that
    // Drill adds.
    EXPECT_THAT(names(typeid(Tool)), ElementsAre("number", "name"));
    EXPECT_THAT(names(typeid(TaggedObject)), IsEmpty());
    // Object is not the direct base of Drill: the question goes up through Tool and TaggedObject.
    EXPECT_TRUE(IsSubClass(class_of(typeid(Drill)), class_of(typeid(Object))));
}

TEST(ObjectWalk, PassesOverTheDeadAndMeetsThoseThatCome) {
    OM_object_walk walk;
    // Runs past whatever exists already, so that the rest meets the three new objects alone.
    // Having come to the end doesn't finish the walk: it goes on with what is created later.
    while (walk.next()) {}
    auto* first = OM_create_object<Drill>();
    auto* second = OM_create_object<Drill>();
    auto* third = OM_create_object<Drill>();
    EXPECT_EQ(walk.next(), first);
    // Deleted before the walk gets to it, so the step from first leads straight to third.
    OM_delete_object(second);
    EXPECT_EQ(walk.next(), third);
    EXPECT_EQ(walk.next(), nullptr);
}

}  // namespace
