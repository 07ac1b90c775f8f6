/*
 * Holds the one directory of the session and checks it for a file with the given path's leaf name,
 * suffix added; without a directory the answer is false.
 */
#include "toolshelf/cloud.h"

#include "modelstore/part_file.h"

namespace QDS::DataManagement::Services::Cloud::Utils {

std::string& Directory() {
    static std::string directory;
    return directory;
}

bool CheckDuplicateFileName(const UString& file) {
    const std::string leaf = PART_add_suffix(PART_get_leaf(file.to_locale()));
    return !Directory().empty() && PART_file_exists_already(PART_add_leaf(Directory(), leaf));
}

}  // namespace QDS::DataManagement::Services::Cloud::Utils
