// Requirements as the user meets them.
#pragma once
#include "qdutilsint/measure/dlog_measure_requirement.h"

// "Gap: 12.000 mm, at least 15.000 mm, failed"; in a motion, with the value of the step.
std::string describe_check(const QDS::VALIDATION* check);
// At the present step of a motion.
bool is_broken_now(const QDS::VALIDATION* check);
void show_labels_of_checks();  // of the work part's measures

struct WantedRequirement {  // between the dialog and the check
    MQC_requirement_s requirement{};
    QDS::Part::Unit::TypeRef unit{};  // of its limits; empty: that of whatever is measured
    int coordinate = 0;               // of a point
    tag_t shared = NULL_TAG;          // a check that has it already, and with which it changes
};

// Those on one measure, while its dialog is open. What the user does to them counts from OK on.
class MeasureRequirements {
public:
    void load(tag_t measure);  // adds the checks that it has by now
    void add(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
    void change();
    void withdraw();
    bool empty() const { return m_all.empty(); }
    bool has_new() const;
    bool suit(const QDS::Part::Unit::Type* unit) const;  // the new ones' limits are for values of that kind
    std::string list_names() const;
    int apply(DLOG__measurement_data_s* record) const;  // to the expression that the caller's formula names

private:
    struct One {
        WantedRequirement wanted;
        tag_t check = NULL_TAG;  // none for a new one
    };
    std::vector<One>::iterator choose();  // the end, when the user cancels
    std::vector<One> m_all;
    std::vector<tag_t> m_withdrawn;
};
