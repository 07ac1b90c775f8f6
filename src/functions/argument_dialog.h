// What the two "Function Arguments" dialogs share: text fields, choosing files, and the check at OK.
#pragma once
#include <cstdint>
#include <functional>

#include "qdutilsint/text_fields/text_fields.h"
#include "src/functions/call.h"

class FUNC_argument_dialog {
public:
    explicit FUNC_argument_dialog(DLOG_func_call_t* call);
    virtual ~FUNC_argument_dialog();
    FUNC_argument_dialog(const FUNC_argument_dialog&) = delete;
    int run();  // MT_OK, MT_CANCEL or MT_BACK

protected:
    virtual void add_items() = 0;
    virtual void start() = 0;
    virtual bool adds_quotes() const { return false; }                    // to texts
    virtual void take_value(int argument, const std::string& value) = 0;  // that a dialog of its own has given
    virtual void finish_input() {}                                        // OK is pressed

    int count() const { return static_cast<int>(m_call.arguments.size()); }
    FUNC_argument_s& at(int argument) { return m_call.arguments.at(argument); }
    FUNC_row_t row_of(int argument) { return FUNC_find_row(at(argument), m_call.for_rules); }
    const std::string& ask_first_value(int argument);  // that of the edited call, or else its default

    int add(MT_item_s item);  // answers its number
    void add_file_system();
    void add_unit_label(int argument);  // stands behind the next item
    int add_field(int argument, const std::string& label, const std::vector<MT_on>& callbacks);

    const MT_item_s& ask_field(int argument);
    void set_field(int argument, const std::string& text);
    void browse(int argument);
    void construct_frame(int argument);
    // For the dialogs of value_formulas.h.
    void edit_formula(int argument, const std::function<int(TEXT_s** formula)>& dialog);

    DLOG_func_call_t& m_call;
    MT_items m_items;
    DLG_cb_data_s* m_dialog = nullptr;

private:
    struct Field {
        int item = 0;
        std::string plain;  // where there are no components
        TEXT_s text;
        DLOG_string_data_t data;
    };
    std::pair<DLG_cb_data_s*, int> find_text_box(int argument);
    bool check();
    bool has_several_values(const FUNC_argument_s& argument) const;  // though it takes one
    static bool refuse(const char* reason, int argument);
    void browse_managed(int argument);
    void browse_embedded(int argument, const std::string& title, const std::string& name);

    std::map<int, Field> m_fields;  // by argument
    int m_file_system = 0;
    const std::uintptr_t m_serial;  // by which a late answer finds out that its dialog is gone
};
