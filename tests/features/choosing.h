// Dialogs that choose features of the bracket.
#pragma once
#include <algorithm>

#include "corebase/sm.h"
#include "featureops/browse.h"
#include "prefstore/pman.h"
#include "qdutilsint/features/feature_selection.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/pscm.h"

// Base for the tests that drive a chooser dialog: `take` turns the dialog's raw answer into a
// comparable Outcome, and `shows` and `tells` make checks that run as script steps.
class Choosing : public Bracket {
protected:
    struct Outcome {
        std::vector<std::string> names;
        int response;
        bool operator==(const Outcome&) const = default;
        friend void PrintTo(const Outcome& outcome, std::ostream* out) {
            *out << outcome.response << testing::PrintToString(outcome.names);
        }
    };
    // Consumes the array that a dialog hands back: the names are copied first, because the
    // pointers in it cannot be reached once SM_free has run.
    static Outcome take(FEATURE_RECORD** features, int count, int response) {
        Outcome outcome{{}, response};
        for (int i = 0; i < count; ++i) outcome.names.push_back(features[i]->GetUserObjectName());
        SM_free(features);
        return outcome;
    }
    FEATURE_RECORD* feature(const char* name) const { return TAG_ask<FEATURE_RECORD>(find(name)); }
    bool is_lit(const char* name) const { return DSS_HILT_is_highlighted(find(name)); }

    // The needle begins with a line break and two spaces, so it matches only at the start of a
    // row; a "\n" at the end of `line` pins the end of the row too.
    static auto shows(const std::string& line) {  // the screen has a line that begins like this
        return [line] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("\n  " + line)); };
    }
    static auto tells(const std::string& status) {
        return [status] { EXPECT_EQ(MT_ask_status_area(), status); };
    }
    // The dialogs take this buffer as their filter, and tests read it afterwards to see what was
    // typed.
    char filter[400] = "*";
};
