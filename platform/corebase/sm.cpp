/*
 * Wraps malloc, realloc and free with two tables: one maps each live block to its area and
 * requested size, the other keeps running totals per area. Allocations of all kinds end in
 * SM_realloc_in_area, and both it and SM_free call forget first, so the totals follow the blocks.
 */
#include "corebase/sm.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <new>
#include <unordered_map>

#include "corebase/memory_statistics.h"

namespace {
struct Block {
    int area;
    std::size_t size;
};
}  // namespace

// Created on first use and not deleted, so blocks can still be freed while static objects are
// destroyed at exit.
static auto& blocks() {
    static auto& blocks = *new std::unordered_map<const void*, Block>;
    return blocks;
}
static auto& areas() {
    static auto& areas = *new std::map<int, SM_area_statistics_s>;
    return areas;
}

// Must run while the block is still allocated, because malloc_usable_size looks into it. Null and
// unknown pointers are not in the table and change nothing.
static void forget(void* block) {
    const auto known = blocks().extract(block);
    if (!known) return;
    SM_area_statistics_s& area = areas()[known.mapped().area];
    area.used -= known.mapped().size;
    area.allocated -= malloc_usable_size(block);
}

void* SM_realloc_in_area(int area, void* block, std::size_t size) {
    forget(block);
    // With size 0, realloc may free the block and answer null, which would look like a failure, so
    // at least one byte is requested. The table still records 0.
    void* moved = std::realloc(block, std::max<std::size_t>(size, 1));
    if (!moved) throw std::bad_alloc();
    blocks()[moved] = {area, size};
    areas()[area].used += size;
    areas()[area].allocated += malloc_usable_size(moved);
    return moved;
}
void* SM_alloc_in_area(int area, std::size_t size) { return SM_realloc_in_area(area, nullptr, size); }
void* SM_alloc(std::size_t size) { return SM_alloc_in_area(SM_heap, size); }
void* SM_alloc_persistent(std::size_t size) { return SM_alloc_in_area(SM_persistent, size); }
void* SM_realloc(void* block, std::size_t size) { return SM_realloc_in_area(SM_heap, block, size); }

void SM_free(void* block) {
    forget(block);
    std::free(block);
}

char* SM_string_copy_in_area(int area, const char* text) {
    if (!text) return nullptr;
    const std::size_t size = std::strlen(text) + 1;
    return static_cast<char*>(std::memcpy(SM_alloc_in_area(area, size), text, size));
}
char* SM_string_copy(const char* text) { return SM_string_copy_in_area(SM_heap, text); }
char* SM_string_copy_persistent(const char* text) { return SM_string_copy_in_area(SM_persistent, text); }

SM_type_t SM_ask_type(const void* block) {
    const auto found = blocks().find(block);
    if (found == blocks().end()) return SM_type_invalid;
    return found->second.area == SM_heap ? SM_type_heap : SM_type_in_area;
}
// Answers SM_heap for an unknown block too; SM_ask_type tells the two apart.
int SM_ask_area(const void* block) {
    const auto found = blocks().find(block);
    return found == blocks().end() ? SM_heap : found->second.area;
}

void SM_name_area(int area, const std::string& name) { areas()[area].name = name; }

std::vector<SM_area_statistics_s> SM_ask_area_statistics() {
    std::vector<SM_area_statistics_s> all;
    for (const auto& [number, area] : areas()) all.push_back(area);
    return all;
}
