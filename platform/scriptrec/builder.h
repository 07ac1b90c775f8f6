// Builders: the settings of a change, which are made one by one and then committed.
#pragma once
#include <memory>

#include "scriptrec/jam.h"

struct JA_builder_s {
    virtual ~JA_builder_s() = default;
    virtual int commit() = 0;      // 0, or an error code with nothing changed
    std::vector<tag_t> committed;  // what that has made
};

namespace OrvaneOpen {

extern const struct BuilderClass { JAM_operation<int(JA_builder_s*)> Commit, Destroy; } Builder;

}  // namespace OrvaneOpen

void JA_BUILDER_destroy(JA_builder_s* builder);  // journalled
struct JA_BUILDER_destroyer {
    void operator()(JA_builder_s* builder) const { JA_BUILDER_destroy(builder); }
};
template <class Builder> using JA_owned = std::unique_ptr<Builder, JA_BUILDER_destroyer>;

// For the table of a builder's class: the operation that sets one of its fields.
template <auto field, class Builder, class Value> int JA_set(Builder* builder, Value value) {
    builder->*field = value;
    return 0;
}
