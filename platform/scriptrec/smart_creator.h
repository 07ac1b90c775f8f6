// For the source files of the collections.
#pragma once
#include "spacework/so_method.h"

// The body of an operation whose inputs are the first fields of a method, in their order.
template <class Method> struct JAM_by_method {
    template <class... Inputs> using Body = int (*)(tag_t, Inputs..., SO_update_option_t, tag_t*);
    template <class... Inputs>
    static constexpr Body<Inputs...> from = [](tag_t part, Inputs... inputs, SO_update_option_t option, tag_t* made) {
        return SO_create(part, Method{inputs...}, option, made);
    };
};
