// Macros: the user's steps in a file, one on each line, in his words. A line that begins with "@" holds what words
// don't say, or not for every time that it is played:
//
//   @version 2
//     begins what is recorded. A macro without it was written by hand; see @replace.
//   @ "PartNavigator" rename "Name" "FALSE" "Slot" "Part>>Hole(4)"
//     was done to a tree with a macro handler: the tree, the verb, the column, whether it adds to what is selected, the
//     text that the verb takes, and the rows.
//   @palette "/home/bolts.pax#id0"
//   @palette "/home/bolts.pax#id1" to Extrude(3) top
//     applied or dropped an entry of a palette that others may have, too. One of the user's own, such as the history,
//     keeps his words, behind a line "palette History".
//   @open menu Part Navigator
//   @close menu Part Navigator
//     is a command that opens its panel, and closes it the next time: what it did.
//   @made "Hole(9)" "hole9_x"
//     is what the step before has made. Later lines mean what it makes when it is played, whatever its number.
//   @units millimeters
//     is what lengths were typed in, from here on. Where they are others when it is played, the user is told.
//   @cancel
//     closed a dialog without a button.
//   @replace press Yes
//     was said when asked whether a file may be replaced, and is left out where none is in the way. Where one is and
//     the macro has no answer, whoever plays it is asked. Without "@version 2" a plain "press Yes" or "press No"
//     answers, too. It holds for files in the working folder; for others the user is asked, once a macro.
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
    std::ptrdiff_t m_panels = 0;  // that were open before
};
// For what replaces a file unasked: false where a macro does it outside of the working folder, and the user won't have
// that.
bool MACRO_may_replace(const std::string& file);
void MACRO_finish();                                   // the session ends: what is being recorded is kept
void MACRO_record_as(const std::string& line);         // in place of the words of the present step
void MACRO_record_gesture(const UI_gesture& gesture);  // the same
