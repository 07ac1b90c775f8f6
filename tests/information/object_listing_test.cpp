// Information > Object: which sections there are and in which order, also when it is broken off or something fails.
#include "qdutilsint/information/object_listing.h"

#include "application/drafting/sample_drawings.h"
#include "corebase/abort.h"
#include "corebase/interfaces.h"
#include "featurecore/references.h"
#include "groupwork/group.h"
#include "modelstore/object_facts.h"
#include "scriptrec/information.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "tests/support/bracket.h"
#include "tests/support/two_parts.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_info.h"

using namespace QDS;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using Lines = std::vector<std::string>;

namespace {

// The tests feed tags to one of two listing entry points and compare the text left in the info
// window. The helper list() clears the window, runs the listing, checks that list device and
// section are closed again and returns the lines; titles() boils these down to one string per
// object. A Naming object answers the request for an object's name while it lives, so a test can
// break off or fail in the middle of a listing. The last fixture asks for the links between two
// parts and reads the list window instead.
class ObjectListing : public Bracket {
protected:
    static Lines list(std::vector<tag_t> objects, bool by_command = false) {
        Gateway::InfoWindow::Clear();
        const int count = static_cast<int>(objects.size());
        // The two entry points take the same objects with their arguments the other way round:
        // count first for the command, tags first for the other.
        if (by_command)
            bui_Object_ListInfo_for_objects(count, objects.data());
        else
            bui_Object_ListInfo_odb(objects.data(), count);
        // Reached when the listing returns, so these checks also cover one that was broken off.
        // After an exception they are skipped, and the caller has to read the window itself.
        EXPECT_TRUE(BASE_LISTWIN_is_listdev_closed());
        EXPECT_FALSE(Gateway::InfoWindow::GetDocument()->IsSectionOpen());
        return Gateway::InfoWindow::GetLines();
    }
    static Lines titles(const Lines& lines) {  // with the names of the objects
        Lines titles;
        // Adding to i instead of subtracting from size() keeps an empty listing from wrapping
        // round to a huge bound, and makes sure that lines[i + 1] exists. The heading has 21
        // characters, so 22 also skips the blank behind it.
        for (std::size_t i = 0; i + 1 < lines.size(); ++i)
            if (lines[i].starts_with("Information on object")) titles.push_back(lines[i].substr(22) + lines[i + 1]);
        return titles;
    }
};

// Acts while it is asked for the name of an object.
struct Naming final : System::ILibQdui {
    explicit Naming(std::function<std::string(tag_t)> name) : name(std::move(name)) {}
    std::string GetDisplayName(tag_t object) override { return name(object); }
    // Declared before the registrant and so initialised first: the function is in place before the
    // object can be called through its registration.
    const std::function<std::string(tag_t)> name;
    const System::LibraryCallbackRegistrant registrant{std::string(library) + "#" + typeid(System::ILibQdui).name(),
                                                       static_cast<System::ILibQdui*>(this)};
};

// The drawing is given in the middle but comes first with a count of its own, and the two faces
// are then counted as 1 and 2 of 2.
TEST_F(ObjectListing, CountsWhatItListsItself) {
    add_sample_drawings(part);
    const tag_t drawing = DWG_ask_drawings(part).front();
    EXPECT_THAT(titles(list({top, drawing, bottom})),
                ElementsAre(StartsWith("1 of 1 : "), "1 of 2 :    Extrude(3) top", "2 of 2 :    Extrude(3) bottom"));
}

TEST_F(ObjectListing, HasMemberViewsFirstAndTheRestFromTheAutomationClass) {
    add_sample_drawings(part);
    const tag_t view = DWG_ask_views_of_drawing(DWG_ask_drawings(part).front()).front();
    // ElementsAre compares the whole journal, so entries from setting up the drawings have to go
    // first.
    JAM_ask_journal().clear();
    EXPECT_THAT(titles(list({top, view, bottom}, true)),
                ElementsAre("1 of 1 :    Plan", "1 of 2 :    Extrude(3) top", "2 of 2 :    Extrude(3) bottom"));
    // Both faces go into a single call, and the view listed before them leaves no entry.
    EXPECT_THAT(JAM_ask_journal(), ElementsAre("OrvaneOpen.Information.DisplayObjectsDetails([\"Extrude(3) top\", "
                                               "\"Extrude(3) bottom\"])"));
}

TEST_F(ObjectListing, TellsOfThePrimaryViewAndOfTheSymbolOfACallout) {
    add_sample_drawings(part);
    const std::vector<tag_t> views = DWG_ask_views_of_drawing(DWG_ask_drawings(part).front());
    // With a master set, the second view is listed under the title that the first one has in the
    // test above.
    DWG_facts(views[1]).master = views[0];
    EXPECT_THAT(titles(list({views[1]}, true)), ElementsAre("1 of 1 :    Plan"));
    // The kinds are overwritten on two ordinary faces, which saves making a real callout. The
    // title then names the symbol that the annotation points to, not the object that was asked
    // for.
    RM_facts(top).kind = {RM_annotation};
    RM_facts(bottom).kind = {RM_drafting_symbol};
    DWG_facts(top).annotation = bottom;
    EXPECT_THAT(titles(list({top}, true)), ElementsAre("1 of 1 :    Extrude(3) bottom"));
}

TEST_F(ObjectListing, OfAFeatureHasNoGraphUnlessItIsADatum) {
    const Lines hole = list({find("Hole(4)")}), datum = list({find("Datum Plane(1)")});
    EXPECT_THAT(hole, Contains(HasSubstr("hole_diameter=8")));
    EXPECT_THAT(hole, Not(Contains(HasSubstr("Dependency Graph"))));
    // The datum is listed as the plane itself, with its feature on a line below, where the hole
    // has its expressions.
    EXPECT_THAT(datum, Contains(HasSubstr("Plane - Datum Plane(1) plane")));
    EXPECT_THAT(datum, Contains(testing::ContainsRegex("Feature +Datum Plane\\(1\\)")));
}

TEST_F(ObjectListing, OfAReferenceWithoutItsObjectHasOnlyTheGraph) {
    auto* hole = TAG_ask<FEATURE_RECORD>(find("Hole(4)"));
    const tag_t gone = FREF_reference::Create(hole, NULL_TAG)->tag();
    // The helper clears the info window; the list window is cleared here so that index 0 is the
    // first line of this listing.
    LISTWIN_clear();
    list({gone, top});
    EXPECT_THAT(LISTWIN_ask_lines()[0], testing::MatchesRegex("Information on object # +1"));
    EXPECT_THAT(LISTWIN_ask_lines(), Contains("        |________ Hole(4)"));
}

TEST_F(ObjectListing, LeavesOutABodyThatTheKernelDoesNotHave) {
    const tag_t body = find("Extrude(3) body");
    GROUP_create(part, "KEEPS IT", {body});
    // The counterpart to the end of the test: while its feature is active, the same body has a
    // title.
    EXPECT_EQ(titles(list({body}, true)).size(), 1u);
    TAG_ask<FEATURE_RECORD>(find("Extrude(3)"))->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(bui_Object_is_listable_body(body));
    // An empty matcher: not even a heading may be written for the body.
    EXPECT_THAT(list({body}, true), ElementsAre());
}

TEST_F(ObjectListing, EndsWhenTheUserBreaksItOffAndTheNextOneIsComplete) {
    const Naming naming([](tag_t) {
        // The request comes while the first object is being named. That object still gets its
        // title, and the other two are not begun.
        ABORT_request();
        return "";
    });
    EXPECT_EQ(titles(list({top, bottom, find("Hole(4)")})).size(), 1u);
    // The listing has to take the request back, or it would still stand when the next one starts.
    EXPECT_FALSE(ABORT_ask_flag_status());
}

TEST_F(ObjectListing, ShowsWhatItHasWhenAnObjectFails) {
    {
        const Naming naming([this](tag_t object) {
            // Raises while the second of three objects is named, when the lines of the first are
            // already written.
            if (object == bottom) ERROR_raise(1, "test");
            return "the " + OM_ask_user_name(object);
        });
        EXPECT_ANY_THROW(list({top, bottom, find("Hole(4)")}));
        EXPECT_EQ(titles(Gateway::InfoWindow::GetLines()).front(), "1 of 3 :    the Extrude(3) top");
    }
    // Outside the block, Naming is gone. Two titles and the checks in list() show that the failure
    // left nothing open.
    EXPECT_EQ(titles(list({top, bottom})).size(), 2u);
}

class ListingAcrossParts : public TwoParts {};

TEST_F(ListingAcrossParts, TellsWhichPartsHangTogetherByLinks) {
    // A suppressed link still ties the parts together: source and target are found below, and the
    // status alone tells of the suppression.
    link("Block body")->SetSuppressed(true);
    // The callable is a template parameter, so one helper serves all the Display members. It
    // clears the window first, since the results are compared as whole lists.
    const auto lines = [](const auto& display, tag_t of) {
        LISTWIN_clear();
        EXPECT_EQ(display(of), 0);
        return LISTWIN_ask_lines();
    };
    const auto& information = OrvaneOpen::Information;
    EXPECT_THAT(lines(information.DisplayChildParts, source), ElementsAre("Child Parts", "     target"));
    EXPECT_THAT(lines(information.DisplayChildParts, target), ElementsAre("Child Parts", "     None"));
    EXPECT_THAT(lines(information.DisplayParentParts, target), ElementsAre("Parent Parts", "     source"));
    EXPECT_THAT(lines(information.DisplayFeatureUpdateStatus, target),
                ElementsAre("Feature Update Status", testing::MatchesRegex("Linked Body\\(1\\) +Suppressed")));
}

}  // namespace
