// A part's objects as bytes, and back. Errors are raised.
//
//   "Orvane part", the format, the file it was saved as, the last number handed out,
//   classes: name, names of attributes;  members: class, identity;  the attributes of the part and of each member.
//
// Classes and attributes go by name. An attribute that a file lacks keeps its initial value; an unknown one refuses the
// file, since saving would lose it. Tags never reach a file, and shapes stand apart.
#pragma once
#include <functional>

#include "modelstore/part.h"

struct PART_bytes_s {
    std::string objects, shapes;
};

struct PART_reference_s {    // to another part
    std::string file;        // what isn't found keeps its place
    std::uint64_t id = 0;    // 0 fits any
    std::string mistaken{};  // a file that was found in its place, but holds another part
    std::string missing{};   // where it was, if `file` is just a file of that name beside the part, and a copy perhaps
    std::string unused{};    // the same part beside an assembly that has moved, which isn't taken
    std::string sought{};    // in vain, where only search folders count; `file` isn't opened then
    bool searched = false;   // only a search folder has it, so the next session may miss it
};

struct PART_storage {
    static PART_bytes_s write(PART_part* part, const std::string& file);

    // Answers where a file that the part refers to is now, given where it and the part were when the part was saved.
    using Finder = std::function<PART_reference_s(const PART_reference_s& other, const std::string& saved_as)>;
    // Fills a new, empty part; the caller undoes what a failure leaves. Answers the files that the part refers to.
    static std::vector<PART_reference_s> read(PART_part* part, const PART_bytes_s& bytes, const Finder& find);

    // An occurrence that its part's file has for the sake of others'.
    static bool is_known_elsewhere(const PART_member* member);
    // Its own part's, or one that refers to it: so parts may use it that are closed now.
    static bool is_in_a_file(const PART_member* member);

private:
    static bool came_from_file(const PART_member* member);
    class Writer;
    class Reader;
};
