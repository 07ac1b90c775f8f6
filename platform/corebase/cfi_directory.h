// What is in a directory. The names begin with it, and come in the order of the alphabet; those that start with a point
// are left out. The listing functions answer 0, or a code for ERROR_decode.
#pragma once
#include <string>
#include <vector>

// The pattern is one of CFI_merge_wildcard: "C:\pal\*.pax". Letter case doesn't matter.
int CFI_list_files(const std::string& pattern, std::vector<std::string>* files);
int CFI_list_directories(const std::string& directory, std::vector<std::string>* directories);

// Its name without links, which is the same however one gets there. Empty when it isn't there.
std::string CFI_ask_real_directory(const std::string& directory);

// Makes another directory the default one for as long as this lives. Then the former one is that again, even if it was
// renamed or deleted.
class CFI_default_directory {
public:
    explicit CFI_default_directory(const std::string& directory);
    ~CFI_default_directory();
    CFI_default_directory(const CFI_default_directory&) = delete;
    int error() const { return m_error; }  // not 0: it can't be entered, and nothing has changed

private:
    const int m_before;
    const int m_error;
};

// A name that means the same from every default directory. A full one stays as it is.
std::string CFI_make_full(const std::string& spec);
