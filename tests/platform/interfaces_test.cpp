#include "corebase/interfaces.h"

#include <gtest/gtest.h>

#include <optional>

using QDS::System::GetInterface;
using QDS::System::LibraryCallbackRegistrant;

namespace {
struct Naming {};
struct Painting {};
}  // namespace

TEST(Interfaces, AreFoundByTypeWhileTheyAreRegistered) {
    EXPECT_EQ(GetInterface<Naming>(), nullptr);
    Naming first, second;
    const std::string type = typeid(Naming).name();
    std::optional<LibraryCallbackRegistrant> common(std::in_place, type, &first);
    std::optional<LibraryCallbackRegistrant> special(std::in_place, "libpaint#" + type, &second);
    EXPECT_EQ(GetInterface<Naming>(), &first);
    EXPECT_EQ(GetInterface<Naming>("libpaint"), &second);
    EXPECT_EQ(GetInterface<Naming>("libother"), &first);
    EXPECT_EQ(GetInterface<Painting>("libpaint"), nullptr);
    {
        const LibraryCallbackRegistrant replacement(type, &second);
        EXPECT_EQ(GetInterface<Naming>(), &second);
    }
    EXPECT_EQ(GetInterface<Naming>(), &first);
    common.reset(), special.reset();
    EXPECT_EQ(GetInterface<Naming>("libpaint"), nullptr);
}
