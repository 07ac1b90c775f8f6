// What a feature is built from, shown while the user looks at the feature.
#pragma once
#include "featurecore/frec.h"

namespace QDS::Features {

class ShownParents {
public:
    ShownParents() = default;
    ShownParents(const ShownParents&) = delete;
    ~ShownParents() { clear(); }

    bool draw_hidden(const FEATURE_RECORD* feature);  // answers whether there are any
    void show(const FEATURE_RECORD* feature);         // the hidden ones; where there are none, all are lit up
    void show_normal(const FEATURE_RECORD* datum);    // of a datum plane; of others nothing
    void clear();

private:
    int m_label = 0;
    std::vector<tag_t> m_lit;
};

}  // namespace QDS::Features
