// The journal, and the automation classes whose operations it records.
//
// A class is a struct of operations; each runs with or without being journalled:
//   OrvaneOpen::Update.DoUpdate(mark);              // nothing is recorded
//   OrvaneOpen::Update.DoUpdate.journalled(mark);   // "OrvaneOpen.Update.DoUpdate(12)"
// Of operations that run inside another one, only the outermost is recorded.
#pragma once
#include <string>
#include <type_traits>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

std::vector<std::string>& JAM_ask_journal();
void JAM_pause_recording();  // pauses nest
void JAM_unpause_recording();

// The next call of the operation with this name ("OrvaneOpen.Update.DoUpdate") answers the code and does nothing else.
void JAM_fail_next(const std::string& operation, int code);
int JAM_take_failure(const std::string& operation);  // 0 when it is not to fail

inline std::string JAM_text(const std::string& text) { return '"' + text + '"'; }
inline std::string JAM_text(const char* text) { return text ? JAM_text(std::string(text)) : "null"; }
inline std::string JAM_text(tag_t tag) { return tag ? JAM_text(OM_ask_user_name(tag)) : "null"; }
inline std::string JAM_text(bool value) { return value ? "true" : "false"; }
inline std::string JAM_text(int value) { return std::to_string(value); }
std::string JAM_text(double value);
inline std::string JAM_text(const QDS::Math::Point3& point) {
    return "(" + JAM_text(point.x) + ", " + JAM_text(point.y) + ", " + JAM_text(point.z) + ")";
}
template <class T> std::string JAM_text(const std::vector<T>& values) {
    std::string text;
    for (const T& value : values) text += (text.empty() ? "" : ", ") + JAM_text(value);
    return "[" + text + "]";
}
template <class T> std::string JAM_text(T*) {  // results are not arguments
    return "";
}

class JAM_recording {  // of one call
public:
    JAM_recording(const std::string& operation, const std::vector<std::string>& arguments);
    ~JAM_recording() { JAM_unpause_recording(); }
};

template <class Signature> class JAM_operation;
template <class... Arguments> class JAM_operation<int(Arguments...)> {  // 0, or an error code
public:
    JAM_operation(const char* name, int (*run)(Arguments...)) : m_name(name), m_run(run) {}
    int operator()(std::type_identity_t<Arguments>... arguments) const {
        const int failure = JAM_take_failure(m_name);
        return failure ? failure : m_run(arguments...);
    }
    int journalled(std::type_identity_t<Arguments>... arguments) const {
        const JAM_recording recording(m_name, {JAM_text(arguments)...});
        return (*this)(arguments...);
    }

private:
    std::string m_name;
    int (*m_run)(Arguments...);
};

// ---- Test printing: what automated tests compare with their records ----
void JAM_test_print_struct_start(const char* name, int level);
void JAM_test_print_param_string(const char* value, const char* name, int level);
void JAM_test_print_struct_end(const char* name, int level);
std::string JAM_take_test_print();  // all that was printed since the last call
