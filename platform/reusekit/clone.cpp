#include "reusekit/clone.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "rulebase/classes.h"
#include "vaultlink/qdmgr.h"

static const ERROR_texts texts{{KRU_clone_failed, "The template could not be copied."}};

static auto is_of(const std::string& file) {
    return
        [key = PART_ask_file_key(file)](const KRU_clone_item_s& item) { return PART_ask_file_key(item.file) == key; };
}

void KRU_clone::Add(const std::string& file) {
    if (std::ranges::none_of(m_items, is_of(file))) m_items.push_back({file});
}

std::string KRU_clone::AskCopy(const std::string& file) const {
    const auto item = std::ranges::find_if(m_items, is_of(file));
    return item == m_items.end() ? "" : item->copy;
}

std::string KRU_clone::choose_name(const std::string& file) const {
    const std::string name = PART_get_stripped_leaf(file);
    const auto place = [&](const std::string& stem) {
        return VAULT_service().active ? QDMGR_encode_part_filename(stem, "A") : PART_add_leaf(folder, stem + ".prt");
    };
    const auto is_taken = [&](const std::string& copy) {
        return PART_file_exists_already(copy) || PART_ask_part_of_filename(copy) ||
               std::ranges::count(m_items, copy, &KRU_clone_item_s::copy);
    };
    std::string copy = place(name);
    int number = 0;
    if (naming != KRU_keep_names) copy = place(name + "_" + std::to_string(++number));
    while (is_taken(copy)) copy = place(name + "_" + std::to_string(++number));
    return naming == KRU_ask_names && ask_name ? ask_name(copy) : copy;
}

// A design file beside the original is not beside the copy, so what it says goes along.
static int take_design_files(const std::string& file, tag_t copy) {
    const QDS::Formula::Value classes = KBL_evaluate_rule_to_value(copy, "root:saveClassList:");
    const auto* list = std::get_if<QDS::Formula::List>(&classes);
    int error = 0;
    for (std::size_t i = 0; list && !error && i < list->items.size(); ++i)
        if (const std::string design = DFK_file_ask_design_file(file, QDS::Formula::to_text(list->items[i]));
            !design.empty())
            error = KBL_read_design_file(copy, design);
    return error;
}

int KRU_clone::copy_all() {
    // Another session may have taken the names since they were chosen; from here on it waits.
    const CFI_turn turn = VAULT_service().active ? VAULT_take_turn_at_naming() : CFI_take_turn_at_naming(folder);
    for (KRU_clone_item_s& item : m_items)
        if (naming != KRU_ask_names && !item.copy.empty() && PART_file_exists_already(item.copy))
            item.copy = choose_name(item.file);
    const auto lead = [this](const std::string& file) {
        const std::string copy = AskCopy(file);
        return copy.empty() ? file : copy;
    };
    for (auto item = m_items.begin(); item != m_items.end(); ++item) {
        const auto finish = [&](tag_t copy) { return take_design_files(item->file, copy); };
        if (item->copy.empty()) continue;
        if (const int error = PART_copy_file(item->file, item->copy, lead, finish)) {
            m_failed = item->file;
            delete_copies(item);
            return error;
        }
    }
    return 0;
}

void KRU_clone::delete_copies(std::vector<KRU_clone_item_s>::iterator end) {
    for (auto item = m_items.begin(); item != end; ++item)
        if (VAULT_is_managed_name(item->copy))
            ERROR_contain([&] { VAULT_discard(item->copy); });
        else if (!item->copy.empty() && CFI_delete_file(item->copy) != 0)
            ERROR_lprintf("%s could not be deleted\n", item->copy.c_str());
}

int KRU_clone::Execute() {
    for (KRU_clone_item_s& item : m_items) {
        if (item.is_retained) continue;
        item.copy = choose_name(item.file);
        if (item.copy.empty()) return KRU_cancelled;
    }
    return copy_all();
}
