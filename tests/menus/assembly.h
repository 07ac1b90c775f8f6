// A car with two axles of two wheels each, a suppressed spare wheel, and a part that has nothing to do with it.
#pragma once
#include "corebase/sm.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"

struct Car : PartFolder {
    const tag_t car = create("car"), axle = create("axle"), wheel = create("wheel"), loose = create("loose");
    const tag_t left = add(axle, wheel), right = add(axle, wheel);
    const tag_t spare = add(car, wheel), front = add(car, axle), rear = add(car, axle);
    char title[7] = "Choose";

    Car() {
        OCC_suppress_component(spare);
        CONTEXT_set_root_part(car);
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
    }
    static auto sees(const std::string& text, bool seen = true) {
        return [=] {
            EXPECT_EQ(UI_show().back().find(text) != std::string::npos, seen) << text << " in\n" << UI_show().back();
        };
    }
};
