// The journal, and the automation classes whose operations it records.
//
// A class is a struct of operations; each runs with or without being journalled:
//   error = OrvaneOpen::Update.DoUpdate(mark);              // nothing is recorded
//   error = OrvaneOpen::Update.DoUpdate.journalled(mark);   // "OrvaneOpen.Update.DoUpdate(12)"
// Of operations that run inside another one, only the outermost is recorded.
#pragma once
#include <source_location>
#include <string>
#include <type_traits>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

std::vector<std::string>& JAM_ask_journal();
void JAM_pause_recording();  // pauses nest
void JAM_unpause_recording();
bool JAM_is_recording_paused();
class JAM_pause {  // for as long as it lives
public:
    JAM_pause() { JAM_pause_recording(); }
    JAM_pause(const JAM_pause&) = delete;
    ~JAM_pause() { JAM_unpause_recording(); }
};

// For the code of a call that only tidies up or takes a note, so that nobody could act on it: it goes to the log.
void JAM_log_failure(int error, std::source_location place = std::source_location::current());

// Asked before each operation, by its name ("OrvaneOpen.Update.DoUpdate"): a code other than 0 is answered in its
// place.
extern int (*JAM_veto)(const std::string& operation);

inline std::string JAM_text(const std::string& text) { return '"' + text + '"'; }
inline std::string JAM_text(const char* text) { return text ? JAM_text(std::string(text)) : "null"; }
inline std::string JAM_text(tag_t tag) { return tag ? JAM_text(OM_ask_user_name(tag)) : "null"; }
inline std::string JAM_text(bool value) { return value ? "true" : "false"; }
inline std::string JAM_text(int value) { return std::to_string(value); }
std::string JAM_text(double value);
inline std::string JAM_text(const QDS::Math::Point3& point) {
    return "(" + JAM_text(point.x) + ", " + JAM_text(point.y) + ", " + JAM_text(point.z) + ")";
}
inline std::string JAM_text(const QDS::Math::Vector3& vector) { return JAM_text(QDS::Math::Point3() + vector); }
template <class T> std::string JAM_text(const std::vector<T>& values) {
    std::string text;
    for (const T& value : values) text += (text.empty() ? "" : ", ") + JAM_text(value);
    return "[" + text + "]";
}
template <class T> std::string JAM_text(T*) {  // results are not arguments
    return "";
}

void JAM_record(const std::string& operation, const std::vector<std::string>& arguments);  // unless it is paused

template <class Signature> class JAM_operation;
template <class... Arguments> class JAM_operation<int(Arguments...)> {  // 0, or an error code
public:
    JAM_operation(const char* name, int (*run)(Arguments...)) : m_name(name), m_run(run) {}
    [[nodiscard]] int operator()(std::type_identity_t<Arguments>... arguments) const {
        const int failure = JAM_veto ? JAM_veto(m_name) : 0;
        return failure ? failure : m_run(arguments...);
    }
    [[nodiscard]] int journalled(std::type_identity_t<Arguments>... arguments) const {
        JAM_record(m_name, {JAM_text(arguments)...});
        const JAM_pause pause;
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
extern void (*JAM_test_printer)(const std::string& line);  // where the lines go: at first, to the session log
