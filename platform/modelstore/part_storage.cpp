#include "modelstore/part_storage.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "corebase/error.h"
#include "modelstore/part_container.h"
#include "modelstore/stub.h"
#include "modelstore/unit.h"
#include "zelt/bytes.h"

using namespace QDS;
using OM::AttributeInfo, OM::ClassInfo, OM::Object;

namespace {

constexpr std::string_view signature = "Orvane part";
constexpr int present_format = 4;  // those below are from before the first release
constexpr int highest_number = 1'000'000'000;
constexpr std::size_t most_members = 10'000'000;

// A reference is one of these, or counts on from the last through the part and its members.
enum Reference : std::uint64_t { to_nothing, to_something_lost, to_a_unit, to_the_part };
constexpr tag_t lost_tag = UINT32_MAX;  // not null, and nobody's

struct StoredClass {
    std::string name;
    std::vector<std::string> attributes;
    void fields(auto& archive) { archive(name, attributes); }
};
struct StoredMember {
    std::size_t of_class = 0;
    PART_identity identity;
    void fields(auto& archive) { archive(of_class, identity); }
};
struct Contents {
    std::string saved_as;
    int last_number = 0;
    std::vector<StoredClass> classes;  // the part's own first
    std::vector<StoredMember> members;
    void fields(auto& archive) { archive(saved_as, last_number, classes, members); }
};

bool is_stored(const AttributeInfo& attribute) { return !(attribute.trait & OM::derived); }

}  // namespace

// ---- Writing ----
// Runs twice: first to find what is referred to, since that must keep its order, and then to write.
class PART_storage::Writer : public OM::Archive {
public:
    Writer(PART_part* part, const std::vector<PART_member*>& members) : m_part(part) {
        PART_file_state(part->tag()).misreference.clear();
        place_of(part);
        for (PART_member* member : members) place_of(member);
    }

    std::vector<PART_member*> find_members() {
        write_objects();
        std::vector<PART_member*> members;
        for (std::size_t i = 1; i < m_objects.size(); ++i) members.push_back(static_cast<PART_member*>(m_objects[i]));
        std::ranges::sort(members, {}, &Object::tag);
        return members;
    }

    PART_bytes_s write(const std::string& file) {
        std::string head(signature);
        int format = present_format;
        Contents contents = list_contents(file);
        (*this)(format, contents);
        write_objects();
        if (contents.members.size() > most_members || contents.last_number > highest_number)
            throw Error::Exception(PART_too_large, std::to_string(contents.members.size()) + " objects are too many");
        const auto shapes = Zelt::to_bytes(m_shapes);
        if (!shapes) throw Error::Exception(PART_cannot_store, shapes.error.text);
        return {head + written(), *shapes};
    }

private:
    Contents list_contents(const std::string& file) const {
        Contents contents{file, m_part->m_last.number, {}, {}};
        std::map<const ClassInfo*, std::size_t> classes;
        for (const Object* object : m_objects) {
            const auto [known, is_new] = classes.emplace(&object->om_class(), classes.size());
            if (is_new) {
                StoredClass& stored = contents.classes.emplace_back(StoredClass{object->om_class().name, {}});
                for (const AttributeInfo& attribute : object->om_class().attributes)
                    if (is_stored(attribute)) stored.attributes.emplace_back(attribute.name);
            }
            if (object != m_part)
                contents.members.push_back({known->second, static_cast<const PART_member*>(object)->GetIdentity()});
        }
        return contents;
    }

    void write_objects() {
        for (std::size_t i = 0; i < m_objects.size(); ++i) {  // which may grow
            m_writing = m_objects[i];
            if (const auto* stub = dynamic_cast<PART_stub*>(m_writing); stub && stub->GetFile().empty())
                fail(PART_foreign_reference, "has no file");
            for (const AttributeInfo& attribute : m_writing->om_class().attributes) {
                if (!is_stored(attribute)) continue;
                if (!attribute.io) fail(PART_cannot_store, std::string("cannot store its ") + attribute.name);
                attribute.io(attribute_of(*m_writing, attribute), *this);
            }
        }
    }

    [[noreturn]] void fail(int code, const std::string& complaint) const {
        throw Error::Exception(code, OM_ask_user_name(m_writing->tag()) + " " + complaint);
    }

    std::size_t place_of(Object* object) {
        const auto [known, is_new] = m_places.emplace(object, m_objects.size());
        if (!is_new) return known->second;
        if (PART_ask_part_of_object(object->tag()) != m_part->tag()) {
            std::string& complaint = PART_file_state(m_part->tag()).misreference;
            complaint = OM_ask_user_name(m_writing->tag()) + " refers to " + OM_ask_user_name(object->tag()) +
                        ", which isn't in this part.";
            throw Error::Exception(PART_foreign_reference, complaint);
        }
        m_objects.push_back(object);
        return known->second;
    }

    void reference(Object*& object, const std::type_info&) override {
        const auto* unit = dynamic_cast<Part::Unit::Type*>(object);
        number(unit ? to_a_unit : object ? to_the_part + place_of(object) : to_nothing);
        if (unit) unit->GetRef().fields(*this);
    }
    void tag(tag_t& tag) override {
        Object* object = TAG_ask_pointer_of_tag(tag);
        if (tag && !object)
            number(to_something_lost);
        else
            reference(object, typeid(Object*));
    }
    void shape(Zelt::Shape& shape) override {
        if (shape) m_shapes.push_back(shape);
        number(shape ? m_shapes.size() : 0);
    }

    PART_part* const m_part;
    Object* m_writing = nullptr;
    std::vector<Object*> m_objects;
    std::unordered_map<const Object*, std::size_t> m_places;
    std::vector<Zelt::Shape> m_shapes;
};

// ---- Occurrences that the files of other parts refer to ----
static auto& given_out = *new std::unordered_set<tag_t>;  // by this session; those parts may be closed by now

static bool is_used_elsewhere(const PART_member* occurrence) {
    return std::ranges::any_of(OM_ask_referrers<PART_stub>(occurrence, "target"), [](const PART_stub* stub) {
        return std::ranges::any_of(stub->referrers(), [](const auto& referrer) {
            return !dynamic_cast<const PART_occurrence*>(referrer.object);
        });
    });
}

bool PART_storage::came_from_file(const PART_member* member) {
    return member->GetIdentity().stamp != member->GetPart()->m_last.stamp;
}

bool PART_storage::is_known_elsewhere(const PART_member* member) {
    return dynamic_cast<const PART_occurrence*>(member) &&
           (came_from_file(member) || given_out.contains(member->tag()));
}

// By part: the last number in a file that this session has written, be it another part's that refers to it.
static auto& last_in_files = *new std::unordered_map<tag_t, int>;

static void note_in_files(tag_t part, int number) {
    int& last = last_in_files[part];
    last = std::max(last, number);
}

bool PART_storage::is_in_a_file(const PART_member* member) {
    const auto last = last_in_files.find(member->GetPart()->tag());
    return came_from_file(member) || (last != last_in_files.end() && member->GetNumber() <= last->second);
}

PART_bytes_s PART_storage::write(PART_part* part, const std::string& file) {
    std::vector<PART_member*> members = OM_ask_referrers<PART_member>(part, "part");
    for (PART_member* member : members)
        if (auto* stub = dynamic_cast<PART_stub*>(member)) {
            stub->NotePartId();  // its part may have been saved since
            if (const auto* target = dynamic_cast<const PART_member*>(stub->GetTarget()))
                note_in_files(target->GetPart()->tag(), target->GetNumber());
        }
    for (const PART_member* member : members)
        if (dynamic_cast<const PART_occurrence*>(member) && is_used_elsewhere(member)) given_out.insert(member->tag());
    const bool some_on_demand = std::erase_if(members, [](const PART_member* member) {
        return !member->is_kept_for_itself() && !is_known_elsewhere(member);
    });
    if (some_on_demand) members = Writer(part, members).find_members();
    note_in_files(part->tag(), part->m_last.number);
    return Writer(part, members).write(file);
}

// ---- Reading ----
class PART_storage::Reader : public OM::Archive {
public:
    Reader(PART_part* part, std::string_view objects) : Archive(objects), m_part(part), m_objects{part} {}

    std::vector<PART_reference_s> read(const std::string& shapes, const Finder& find) {
        int format = 0;
        (*this)(format);
        if (format != present_format)
            throw Error::Exception(format < present_format ? PART_too_old : PART_too_new,
                                   "format " + std::to_string(format));
        (*this)(m_contents);
        const std::vector<Class> classes = find_classes();
        create_members(classes);
        read_shapes(shapes);
        for (std::size_t i = 0; i < m_objects.size(); ++i)
            for (const AttributeInfo* attribute : classes[i ? m_contents.members[i - 1].of_class : 0].attributes)
                attribute->io(attribute_of(*m_objects[i], *attribute), *this);
        if (!at_end()) refuse("there is more than was announced");

        std::vector<PART_reference_s> files = find_files(find);
        for (Object* object : m_objects) object->loaded();
        return files;
    }

private:
    struct Class {
        const ClassInfo* info;
        std::vector<const AttributeInfo*> attributes;
    };

    // A class and its base may use one name, so each attribute is taken once.
    static const AttributeInfo* find_attribute(const Class& found, const std::string& name) {
        const auto attribute = std::ranges::find_if(found.info->attributes, [&](const AttributeInfo& own) {
            return own.name == name && own.io && is_stored(own) && !std::ranges::count(found.attributes, &own);
        });
        return attribute == found.info->attributes.end() ? nullptr : &*attribute;
    }

    static Class match(const StoredClass& stored, const std::vector<const ClassInfo*>& known) {
        const auto info = std::ranges::find(known, stored.name, &ClassInfo::name);
        if (info == known.end()) throw Error::Exception(PART_too_new, "class " + stored.name);
        Class found{*info, {}};
        for (const std::string& name : stored.attributes) {
            const AttributeInfo* attribute = find_attribute(found, name);
            if (!attribute) throw Error::Exception(PART_too_new, "attribute " + name);
            found.attributes.push_back(attribute);
        }
        return found;
    }

    std::vector<Class> find_classes() const {
        const std::vector<const ClassInfo*> known = OM::all_classes();
        std::vector<Class> classes;
        for (const StoredClass& stored : m_contents.classes) classes.push_back(match(stored, known));
        if (classes.empty() || classes[0].info != &m_part->om_class()) refuse("there is no part");
        for (std::size_t i = 1; i < classes.size(); ++i)
            if (const ClassInfo& info = *classes[i].info; !info.make ||
                                                          (info.options & OM::abstract_class) == OM::abstract_class ||
                                                          !fits(info, typeid(PART_member*)))
                refuse(std::string("a part has no ") + info.name);
        return classes;
    }

    void create_members(const std::vector<Class>& classes) {
        const int last = m_part->m_last.number = m_contents.last_number;
        if (last < 0 || last > highest_number || m_contents.members.size() > most_members) refuse("there is too much");
        for (const auto& [of_class, identity] : m_contents.members) {
            if (of_class == 0 || of_class >= classes.size()) refuse("an object has no class");
            if (identity.number < 1 || identity.number > last || m_part->GetMember(identity.number))
                refuse("an object has a wrong number");
            auto* member = static_cast<PART_member*>(OM_create_object(*classes[of_class].info));
            member->Join(m_part, identity);
            m_objects.push_back(member);
        }
    }

    void read_shapes(const std::string& bytes) {
        auto shapes = Zelt::from_bytes(bytes);
        if (!shapes) refuse(shapes.error.text);
        m_shapes = *std::move(shapes);
    }

    std::vector<PART_reference_s> find_files(const Finder& find) const {
        std::vector<PART_reference_s> files;
        for (Object* object : m_objects)
            if (auto* stub = dynamic_cast<PART_stub*>(object); stub && stub->IsForPart()) {
                files.push_back(find({stub->GetFile(), stub->GetPartId()}, m_contents.saved_as));
                stub->SetFile(files.back().file);
                stub->SetPartId(files.back().id);
            }
        return files;
    }

    Object* object_of(std::uint64_t reference) {
        if (reference >= to_the_part) return m_objects[reference - to_the_part];
        if (reference != to_a_unit) return nullptr;
        Part::Unit::TypeRef unit;
        unit.fields(*this);
        return Part::Unit::AskObject(unit);
    }
    std::uint64_t read_reference() { return number(0, to_the_part + m_objects.size() - 1); }

    void reference(Object*& object, const std::type_info& pointer_type) override {
        object = object_of(read_reference());
        if (object && !fits(object->om_class(), pointer_type)) refuse("a reference leads to the wrong class");
    }
    void tag(tag_t& tag) override {
        const std::uint64_t reference = read_reference();
        tag = reference == to_something_lost ? lost_tag : OM_ask_object_tag(object_of(reference));
    }
    void shape(Zelt::Shape& shape) override {
        const std::size_t place = number(0, m_shapes.size());
        shape = place ? m_shapes[place - 1] : nullptr;
    }

    PART_part* const m_part;
    Contents m_contents;
    std::vector<Object*> m_objects;
    std::vector<Zelt::Shape> m_shapes;
};

std::vector<PART_reference_s> PART_storage::read(PART_part* part, const PART_bytes_s& bytes, const Finder& find) {
    if (!bytes.objects.starts_with(signature)) OM::Archive::refuse("this is another program's");
    return Reader(part, std::string_view(bytes.objects).substr(signature.size())).read(bytes.shapes, find);
}
