#include "corebase/sm.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <unordered_map>

static std::unordered_map<const void*, int>& areas() {  // of each block
    static auto& areas = *new std::unordered_map<const void*, int>;
    return areas;
}

void* SM_realloc_in_area(int area, void* block, std::size_t size) {
    if (block) areas().erase(block);
    void* moved = std::realloc(block, std::max<std::size_t>(size, 1));
    if (!moved) throw std::bad_alloc();
    areas()[moved] = area;
    return moved;
}
void* SM_alloc_in_area(int area, std::size_t size) { return SM_realloc_in_area(area, nullptr, size); }
void* SM_alloc(std::size_t size) { return SM_alloc_in_area(SM_heap, size); }
void* SM_alloc_persistent(std::size_t size) { return SM_alloc_in_area(SM_persistent, size); }
void* SM_realloc(void* block, std::size_t size) { return SM_realloc_in_area(SM_heap, block, size); }

void SM_free(void* block) {
    if (block) areas().erase(block);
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
    const auto found = areas().find(block);
    if (found == areas().end()) return SM_type_invalid;
    return found->second == SM_heap ? SM_type_heap : SM_type_in_area;
}
int SM_ask_area(const void* block) {
    const auto found = areas().find(block);
    return found == areas().end() ? SM_heap : found->second;
}
