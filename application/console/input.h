// Where the console's lines come from.
#pragma once
#include <memory>
#include <optional>
#include <string>

struct Line {
    enum Kind {
        text,
        cancel,  // Ctrl-C on an empty line
        quit,    // Ctrl-D
        none,    // the user rests, and something is due
        end      // nobody is there any more
    } kind;
    std::string words{};
};

class Input {
public:
    virtual ~Input() = default;
    virtual Line read(const std::string& dialog) = 0;  // prompts for it; the title of the modal dialog, if one waits
    virtual std::optional<std::string> read_unseen(const std::string& field) = 0;  // none: the user breaks off
};

// A file or a pipe, which it closes. Each line is echoed, so that the output reads as a session.
std::unique_ptr<Input> open_stream(int descriptor);
// The standard input, with line editing, history and completion.
std::unique_ptr<Input> open_terminal();
// Without echo, and past the editor, which would keep it in its history.
std::optional<std::string> read_unseen_at_terminal(const std::string& field);
