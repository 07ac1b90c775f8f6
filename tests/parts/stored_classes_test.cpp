// The session "stored_classes" opens parts that hold whatever a part can store.
#include <gmock/gmock.h>

#include "corebase/zip.h"
#include "modelstore/part.h"

using namespace QDS;

TEST(StoredClasses, AreEachInAPartThatTheirSessionOpens) {
    std::string stored;
    for (const auto& file : std::filesystem::directory_iterator("sessions/stored_classes"))
        stored += ZIP_reader(file.path()).read("objects").bytes;
    std::vector<std::string> missing;
    for (const OM::ClassInfo* info : OM::all_classes()) {
        const bool is_abstract = (info->options & OM::abstract_class) == OM::abstract_class;
        const std::string name = info->name, in_file = static_cast<char>(name.size()) + name;
        if (info->make && !is_abstract && fits(*info, typeid(PART_member*)) && stored.find(in_file) == stored.npos)
            missing.push_back(name);
    }
    EXPECT_THAT(missing, testing::IsEmpty())
        << "Save a part that has it beside the others, and let the session open it.";
}
