// The system memory manager. Arrays and strings that pass between libraries come from here, and SM_free takes them all.
#pragma once
#include <cstddef>

enum { SM_heap = 0, SM_persistent = 1 };  // memory areas; any other number is an area of its own
enum SM_type_t { SM_type_invalid = 0, SM_type_in_area = 1, SM_type_heap = 2 };

void* SM_alloc(std::size_t size);
void* SM_alloc_persistent(std::size_t size);
void* SM_alloc_in_area(int area, std::size_t size);
void* SM_realloc(void* block, std::size_t size);  // the block may be null
void* SM_realloc_in_area(int area, void* block, std::size_t size);
void SM_free(void* block);  // null is allowed

char* SM_string_copy(const char* text);  // null for a null text
char* SM_string_copy_persistent(const char* text);
char* SM_string_copy_in_area(int area, const char* text);

SM_type_t SM_ask_type(const void* block);
int SM_ask_area(const void* block);

template <class T> T* SM_alloc_array(std::size_t count) { return static_cast<T*>(SM_alloc(count * sizeof(T))); }
