// Macros: the user's steps in a file, one on each line. A step stands there in the user's words, unless it was done to
// a tree with a macro handler, which then names the tree, the column and the rows:
//   @ "PartNavigator" select "Name" "FALSE" "" "bracket>>Hole(4)"
// or used an entry of a palette that others may have, too: that has its address, and where it was dropped.
//   @palette "/home/bolts.pax#id0"
//   @palette "/home/bolts.pax#id1" to Extrude(3) top
// or closed a dialog without a button:
//   @cancel
// or said whether a file may be replaced. Where none is in the way, that is left out; where one is and the macro has no
// answer, whoever plays it is asked.
//   @replace press Yes
// A recorded macro begins with "@version 2". One without that, which is older or written by hand, answers that question
// by a plain "press Yes".
#pragma once
#include <cstddef>
#include <memory>
#include <string>

constexpr char MACRO_cancel[] = "@cancel";

struct UI_gesture;
struct MACRO_recording;

// Around each step. While a macro is recorded, the step goes into it. If it ends in an exception, it goes again, with
// those that answered its dialogs and the message of its failure.
class MACRO_step {
public:
    explicit MACRO_step(const std::string& line);
    MACRO_step(const MACRO_step&) = delete;
    ~MACRO_step();
    void rewrite(const std::string& line);  // in place of the user's words
    void precede(const std::string& line);  // ahead of them

private:
    const int m_exceptions;
    MACRO_step* const m_outer;
    std::shared_ptr<MACRO_recording> m_recording;  // null where it isn't recorded
    std::size_t m_place = 0;
};
void MACRO_finish();                                   // the session ends: what is being recorded is kept
void MACRO_record_gesture(const UI_gesture& gesture);  // in place of the words of the present step
