#include "modelstore/part_source.h"

#include <sys/stat.h>

#include <sstream>

#include "corebase/cfi.h"
#include "corebase/error_texts.h"
#include "modelstore/part_container.h"

static const ERROR_texts texts{{PART_source_changed, "The file that the part was made from has changed since."}};

// Changes with most changes of the file, and with copies of it.
static std::string ask_stamp(const std::string& file) {
    struct stat found {};
    if (stat(CFI_ask_path(file).c_str(), &found) != 0 || !S_ISREG(found.st_mode)) return "";
    return std::to_string(found.st_size) + "." + std::to_string(found.st_mtim.tv_sec) + "." +
           std::to_string(found.st_mtim.tv_nsec);
}

static std::string ask_checksum(const std::string& file) {
    std::string contents;
    if (CFI_read_file(file, &contents)) return "";
    std::uint64_t sum = 0xcbf29ce484222325;  // FNV-1a, which other machines and later versions reckon likewise
    for (const unsigned char byte : contents) sum = (sum ^ byte) * 0x100000001b3;
    return std::to_string(sum);
}

std::string PART_describe_source(const std::string& file) {
    return PART_get_leaf(file) + "\n" + ask_stamp(file) + "\n" + ask_checksum(file);
}

static std::string ask_directory(tag_t part) { return CFI_split_filespec(PART_ask_filename_of_part(part)).directory; }

// No change of the user's, and no reason for others to get a new version, unless the user saves this very part.
static void note(tag_t part, const std::string& file) {
    PART_file_state(part).source = PART_describe_source(file);
    PART_note_lacking(part, NULL_TAG, true);
}

void PART_note_source(tag_t part, const std::string& foreign_file) {
    const std::string file = PART_resolve_file_spec(foreign_file);
    if (CFI_split_filespec(file).directory == ask_directory(part)) note(part, file);
}

void PART_catch_up_with_source(tag_t part, const std::string& foreign_file) {
    if (PART_file_state(part).source.starts_with(PART_get_leaf(foreign_file) + "\n"))
        PART_note_source(part, foreign_file);
}

std::string PART_take_changed_source(tag_t part) {
    std::istringstream source(PART_file_state(part).source);
    std::string name, stamp, checksum;
    if (!std::getline(source, name) || !std::getline(source, stamp) || !std::getline(source, checksum)) return "";
    if (name != PART_get_leaf(name) || !PART_is_foreign_file_type(name)) return "";  // a part may claim anything
    const std::string file = PART_add_leaf(ask_directory(part), name);
    const std::string present = ask_stamp(file);
    if (present.empty() || present == stamp || ask_checksum(file) == checksum) return "";
    note(part, file);
    return name;
}
