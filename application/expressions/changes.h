// What the small commands for expressions share.
#pragma once
#include "modelstore/exp.h"
#include "widgetry/dialogs/mt_dialog.h"

// A change that the user can undo by that name, with its update. It answers 0 or a code; where it or the update fails,
// the user is told, it is undone, and this answers false.
bool change_expressions(const char* name, const std::function<int()>& change);

// Plain numbers in a formula that is typed anew are in the units of its part, while one that has come from another part
// may have them in others. Made before the change, this tells the user afterwards, where that may matter.
class FormerNumbers {
public:
    explicit FormerNumbers(const QDS::EXP_generic* expression);
    void tell() const;

private:
    const QDS::EXP_generic* m_expression;
    const QDS::Formula::PlainUnits m_units;
    const std::string m_description;
};

MT_rows rows_of(const std::vector<QDS::EXP_generic*>& expressions);  // "width=80"
std::vector<QDS::EXP_generic*> ask_chosen(DLG_cb_data_s* dialog, int list,
                                          const std::vector<QDS::EXP_generic*>& listed);
