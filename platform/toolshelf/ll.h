// Lists of pointers, as libraries hand them to each other. A list owns nothing.
#pragma once
#include <vector>

struct LL_ptr_s : std::vector<void*> {
    template <class T> std::vector<T*> as() const {
        std::vector<T*> pointers;
        for (void* pointer : *this) pointers.push_back(static_cast<T*>(pointer));
        return pointers;
    }
};
