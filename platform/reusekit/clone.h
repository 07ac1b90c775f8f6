// Copies of several part files, which refer to each other as the originals do. All of them are made, or none.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "corebase/om.h"

enum KRU_naming_e {        // of the copies
    KRU_keep_names = 0,    // with a number where a name is taken
    KRU_number_names = 2,  // always
    KRU_ask_names = 3      // the user is asked for each
};
constexpr int KRU_clone_failed = 3860011, KRU_cancelled = 900000;

struct KRU_clone_item_s {
    std::string file, copy{};
    bool is_retained = false;  // it is not copied: the copies refer to it as it is
};

class KRU_clone {
public:
    void Add(const std::string& file);  // once
    std::vector<KRU_clone_item_s>& AskItems() { return m_items; }
    const std::vector<KRU_clone_item_s>& AskItems() const { return m_items; }
    std::string AskCopy(const std::string& file) const;  // of one that was copied; empty for any other
    int Execute();                                       // 0, or an error code
    void Discard() { delete_copies(m_items.end()); }
    const std::string& AskFailed() const { return m_failed; }  // the file at which that was

    KRU_naming_e naming = KRU_number_names;
    std::function<std::string(const std::string& proposal)> ask_name{};  // a full name; empty: the user cancels
    std::string folder{};                                                // where the copies go
    bool in_session = false;                                             // whoever adds files also opens the copies

private:
    std::string choose_name(const std::string& file) const;
    int copy_all();
    void delete_copies(std::vector<KRU_clone_item_s>::iterator end);

    std::vector<KRU_clone_item_s> m_items;
    std::string m_failed;
};
