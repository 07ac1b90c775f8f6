// What a macro makes may have another number each time: its "Hole(9)" is Hole(12) in a part that has a Hole(9) already.
// So a macro says what its steps have made, where later ones name it, and finds that again when it is played.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "modelstore/members.h"

// Takes note, while it lives, of what is made in the work part under a name with a number.
class MACRO_made {
public:
    MACRO_made();
    tag_t part() const { return m_part; }
    std::vector<std::string> take();  // what is there of all that was made since the last time, in the order of making

private:
    tag_t m_part;  // a new part numbers its things as it did before
    std::vector<tag_t> m_made;
    QDS::Connection m_connection;
};

class MACRO_names {
public:
    static bool mentions(const std::string& line, const std::string& name);
    void add(tag_t part, const std::vector<std::string>& recorded, std::vector<std::string> present);
    std::string translate(const std::string& line) const;  // refuses to name what wasn't made this time

private:
    struct Made {
        tag_t part;
        std::string recorded, present;  // empty: there is none
    };
    const Made* find(const std::string& line, std::size_t at) const;
    std::vector<Made> m_made;
};
