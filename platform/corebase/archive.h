// How values go into a file and come out again. One function does both, so that the two cannot drift apart.
//
// Numbers, texts, arrays, maps, optionals, variants, shapes and references need nothing. Beyond those:
//   struct Range { double low, high; void fields(auto& archive) { archive(low, high); } };
//   constexpr Side last_of(Side) { return Side::right; }  // beside the enumeration, whose values begin at 0
// A record grows at its end, in a call of its own: `archive(low, high); archive.added(is_open);`. Where a file lacks
// the field, it keeps its initial value. Every uint32_t is taken for a tag: count with int.
#pragma once
#include <cstdint>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <variant>

using tag_t = std::uint32_t;  // names an object for the whole session; never reused
constexpr tag_t NULL_TAG = 0;

namespace QDS::Zelt {
struct Kernel;
}

namespace QDS::OM {

class Object;
template <class T> struct Codec {};  // has `static void io(Archive&, T&)` for what can be stored

constexpr int damaged_archive = 580210, newer_archive = 580212;  // the codes of the errors that an archive raises

class Archive {
public:
    Archive() = default;                                                            // to write
    explicit Archive(std::string_view bytes) : m_reading(true), m_unread(bytes) {}  // to read
    virtual ~Archive() = default;

    template <class... T> void operator()(T&... values) { (Codec<T>::io(*this, values), ...); }
    bool reading() const { return m_reading; }
    const std::string& written() const { return m_written; }
    bool at_end() const { return m_unread.empty(); }
    // For what is read and cannot be right.
    [[noreturn]] static void refuse(const std::string& what);
    // For what a newer version may have written: a kind or a name that this one doesn't know.
    [[noreturn]] static void refuse_as_newer(const std::string& what);

    // These take what is to be written, and answer that or what was read.
    std::uint64_t number(std::uint64_t value, std::uint64_t most = UINT64_MAX);
    std::uint64_t choice(std::uint64_t value, std::uint64_t last);  // of several that later versions may add to
    std::size_t count(std::size_t value);                           // of things that take at least a byte each
    void bytes(void* data, std::size_t size);

    // What has an identity is numbered by whoever stores the whole.
    virtual void reference(Object*& object, const std::type_info& pointer_type) = 0;
    virtual void tag(tag_t& tag) = 0;
    virtual void shape(std::shared_ptr<const Zelt::Kernel>& shape) = 0;

    // How many fields of a record there are. Older files may lack some, but not the first ones.
    virtual std::uint64_t fields(std::uint64_t all, std::uint64_t first);

private:
    bool m_reading = false;
    std::string m_written;
    std::string_view m_unread;
};

template <class T>
concept Storable = requires(Archive& archive, T& value) { Codec<T>::io(archive, value); };

template <class T>
    requires std::is_integral_v<T>
struct Codec<T> {
    static void io(Archive& archive, T& value) {
        if constexpr (std::is_same_v<T, tag_t>)
            archive.tag(value);
        else if constexpr (std::is_same_v<T, bool>)
            value = archive.number(value, 1);
        else
            value = static_cast<T>(archive.number(static_cast<std::make_unsigned_t<T>>(value)));
    }
};
template <class T>
    requires std::is_floating_point_v<T>
struct Codec<T> {
    static void io(Archive& archive, T& value) { archive.bytes(&value, sizeof value); }
};
template <class T>
    requires std::is_enum_v<T> && requires(T value) { last_of(value); }
struct Codec<T> {
    static void io(Archive& archive, T& value) {
        const auto last = static_cast<std::uint64_t>(last_of(value));
        value = static_cast<T>(archive.choice(static_cast<std::uint64_t>(value), last));
    }
};
template <> struct Codec<std::string> {
    static void io(Archive& archive, std::string& text) {
        text.resize(archive.count(text.size()));
        archive.bytes(text.data(), text.size());
    }
};
template <> struct Codec<std::shared_ptr<const Zelt::Kernel>> {
    static void io(Archive& archive, std::shared_ptr<const Zelt::Kernel>& shape) { archive.shape(shape); }
};

// What a record hands its fields to: as many as the file has go on to the archive.
class Fields {
public:
    Fields(Archive& archive, std::uint64_t count) : m_archive(archive), m_left(count) {}
    template <class... T> void operator()(T&... values) { (io(values), ...); }
    template <class... T> void added(T&... values) { (io(values), ...); }

private:
    template <class T> void io(T& value) {
        if (m_left == 0) return;
        --m_left;
        Codec<T>::io(m_archive, value);
    }
    Archive& m_archive;
    std::uint64_t m_left;
};
struct FieldCounter {
    std::uint64_t all = 0, first = 0;  // without those that were added
    template <class... T> void operator()(T&...) { first = all += sizeof...(T); }
    template <class... T> void added(T&...) { all += sizeof...(T); }
};

template <class T>
concept Growing = requires(T& record, FieldCounter& counter) { record.fields(counter); };

// A record that asks for the archive itself can't grow.
template <class T>
    requires(!Growing<T>) && requires(T& record, Archive& archive) { record.fields(archive); }
struct Codec<T> {
    static void io(Archive& archive, T& record) { record.fields(archive); }
};
template <Growing T> struct Codec<T> {
    static void io(Archive& archive, T& record) {
        FieldCounter own;
        record.fields(own);
        Fields fields(archive, archive.fields(own.all, own.first));
        record.fields(fields);
    }
};
template <Storable A, Storable B> struct Codec<std::pair<A, B>> {
    static void io(Archive& archive, std::pair<A, B>& pair) { archive(pair.first, pair.second); }
};
template <Storable T> struct Codec<std::optional<T>> {
    static void io(Archive& archive, std::optional<T>& value) {
        if (!archive.number(value.has_value(), 1)) return value.reset();
        if (archive.reading()) value.emplace();
        archive(*value);
    }
};
template <Storable... T> struct Codec<std::variant<T...>> {
    static void io(Archive& archive, std::variant<T...>& value) {
        const auto index = archive.choice(value.index(), sizeof...(T) - 1);
        if (archive.reading()) {
            const std::variant<T...> blanks[] = {T{}...};
            value = blanks[index];
        }
        std::visit([&](auto& held) { archive(held); }, value);
    }
};

// Arrays of a fixed size.
template <Storable T, std::size_t size> struct Codec<T[size]> {
    static void io(Archive& archive, T (&values)[size]) {
        for (T& value : values) archive(value);
    }
};
template <template <class, std::size_t> class Array, Storable T, std::size_t size> struct Codec<Array<T, size>> {
    static void io(Archive& archive, Array<T, size>& values) {
        for (T& value : values) archive(value);
    }
};

// Vectors, sets and maps. They grow as they are read, since a count may lie.
template <class T> struct Element {
    using type = T;
};
template <class Key, class T> struct Element<std::pair<const Key, T>> {
    using type = std::pair<Key, T>;
};
template <class T>
    requires requires { typename T::allocator_type; } && Storable<typename Element<typename T::value_type>::type>
struct Codec<T> {
    static void io(Archive& archive, T& values) {
        using Value = typename Element<typename T::value_type>::type;
        std::size_t count = archive.count(values.size());
        if (!archive.reading()) {
            for (Value value : values) archive(value);
            return;
        }
        for (values.clear(); count > 0; --count) {
            Value value{};
            archive(value);
            values.insert(values.end(), std::move(value));
        }
    }
};

}  // namespace QDS::OM
