// Two parts, and a manager that links from the one into the other without a word.
#pragma once
#include "qdutilsint/links/link_manager.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "widgetry/dialogs/mt_codes.h"

// Fixture that owns the manager under test and a set of picks on the block. The manager comes from
// `make_manager` with its messages and its question before reuse turned off, so a test that wants
// a dialog must turn them on again and script the answers.
class LinkManager : public TwoParts {
protected:
    using Manager = QDS::UI::Comp::LinkSelectionManager;
    using Kind = EXTRACT_kind;
    static constexpr const char* question = "Interpart Copy ";

    // The hook is global, so one left set would make operations fail in later tests.
    ~LinkManager() override { JAM_veto = nullptr; }

    static Manager* make_manager() {
        Manager* made = QDS::UI::Comp::LinkSelectionManagerFactory::CreateLinkSelectionManager();
        made->SetDontDisplayLinkCreationMessage(true);
        made->SetReuseLinksOptions(Manager::AllReuseOptions & ~Manager::AskBeforeReuse);
        return made;
    }
    // A refused link also returns 0 and leaves NULL_TAG, so callers look at the tag to tell a
    // refusal from a link.
    tag_t pick(tag_t object, bool associative = true) const {  // answers the target
        tag_t copy = NULL_TAG;
        EXPECT_EQ(manager->CreateLink(object, associative, false, false, &copy, nullptr), 0);
        return copy;
    }
    tag_t add_point(double x) const { return picked(RM_create_entity(source, *QDS::Zelt::point({x}))->tag()); }
    std::size_t count_links() const { return IP_ask_links_of_part(target).size(); }
    static tag_t link_of(tag_t copy) { return OM_ask_object_tag(EXTRACT_ask_link(copy)); }
    static tag_t prototype(tag_t object) { return OCC_ask_prototype_of_occ(object); }

    // The operation whose name ends so fails, after so many successes; once.
    static void fail(const char* operation, int successes = 0) {
        // Static, because the lambda captures nothing and runs long after this function has
        // returned.
        static std::string ending;
        static int left;
        ending = operation;
        left = successes;
        JAM_veto = [](const std::string& name) -> int {
            // `left` counts down on matching names alone. With `successes` = 1 the first match
            // sees 1 and passes, the second sees 0 and fails, and later ones see negative numbers
            // and pass.
            return name.ends_with(ending) && left-- == 0 ? EXTRACT_cannot_link : 0;
        };
    }

    Manager* manager = make_manager();
    const tag_t body = picked("Block body"), top = picked("Block top"), bottom = picked("Block bottom");
    const tag_t edge = picked("Block side 1 / top"), next_edge = picked("Block side 2 / top");
};
