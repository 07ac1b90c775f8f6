// Copying a part's file, with its references led elsewhere. The part need not be open, and isn't afterwards; what an
// open one has not saved is not in the copy.
#pragma once
#include <functional>
#include <string>

#include "corebase/om.h"

// In a load status: the file was not found, and `other` is used, which has its name and may be a copy.
constexpr int PART_is_elsewhere = 641451;
// The file lies beside an assembly that has moved, which still takes the same part from `other`.
constexpr int PART_is_unused = 641452;
// The file is of a time before the last one that was used here, as when somebody has brought back a copy of his.
constexpr int PART_is_older = 641453;

// Where the file that a part refers to is now; `saved_as` is where the part was when it was saved, and `file` where it
// is.
struct PART_reference_s PART_find_reference(const PART_reference_s& other, const std::string& saved_as,
                                            const std::string& file);

// False where another part is open under that name, or lies there.
bool PART_may_hold(const std::string& file, std::uint64_t id);

// `lead` answers which file the copy refers to, in place of one that the part does; `finish` may change the copy before
// it is written, and answers 0 or an error code. Replaces nothing; 0, or an error code with no file left behind.
[[nodiscard]] int PART_copy_file(const std::string& from, const std::string& to,
                                 const std::function<std::string(const std::string& file)>& lead,
                                 const std::function<int(tag_t copy)>& finish = {});
