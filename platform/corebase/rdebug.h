// Named flags for developers, which switch traces on while the session runs. All are off until run-time debugging is
// switched on.
//
//   static const RDEBUG_token notes{"LAYER", "Layers"};   // at file level, so that it is listed from the start
//   if (notes.is_on()) ERROR_lprintf(…);
#pragma once
#include <string>
#include <vector>

extern bool RDEBUG__enabled;  // to be read; RDEBUG_set_enabled sets it
void RDEBUG_set_enabled(bool on);

int RDEBUG_ask_flag(const std::string& name, int state = 1);  // the state is that of a flag never set
void RDEBUG_set_flag(const std::string& name, int state);

// Lists the flag before anyone asks for it. The first to name its category and its state while never set decides.
void RDEBUG_register_token(const std::string& name, const std::string& category = "", int state = 0);
class RDEBUG_token {
public:
    explicit RDEBUG_token(const char* name, const char* category, int state = 0) : m_name(name), m_state(state) {
        RDEBUG_register_token(name, category, state);
    }
    bool is_on() const { return RDEBUG__enabled && RDEBUG_ask_flag(m_name, m_state) == 1; }

private:
    const char* m_name;
    int m_state;
};

std::vector<std::string> RDEBUG_get_list(int state);  // 1: those that are on, or will be once debugging is

// A category is on when all of its flags are.
std::vector<std::string> RDEBUG_get_categories();
int RDEBUG_get_category_state(const std::string& name);
void RDEBUG_enable_category(const std::string& name, bool on);
