// The dictionaries themselves: their words, who shares them, and what they hear of.
#include "qdutilsint/autocomplete/dictionary.h"

#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "modelstore/exp.h"
#include "tests/support/checks.h"

using namespace QDS::GatewayUI::Autocomplete;
using QDS::UString;

namespace {

// Counts the nodes on the longest path through lesser and greater: 0 for an empty tree, 1 for a
// single node. The trees below qualified are not counted.
int depth(const DLOG__completion_tree* tree) {
    return tree ? 1 + std::max(depth(tree->lesser), depth(tree->greater)) : 0;
}

// Words are found whole and without regard to case: p is only the beginning of p10 and is not
// known, and the empty string is never a word. A dictionary of this kind keeps a.b as one word, so
// neither a nor b is found.
TEST(CompletionTree, IgnoresCaseAndSplitsNamesWhereAsked) {
    const AutocompleteOption option(USER_DICTIONARY, false);
    Dictionary* words = option.GetDictionary();
    for (const char* word : {"length", "Length", "p10", "p11", "p1", "a.b", ""}) words->AddString(word);
    for (const char* word : {"LENGTH", "p1", "p10", "A.b"}) EXPECT_TRUE(words->IsWordInDictionary(word)) << word;
    for (const char* word : {"a", "b", "p", ""}) EXPECT_FALSE(words->IsWordInDictionary(word)) << word;

    // DLOG_insert_string, by contrast, splits at the dot: a.b becomes the node a with b in its
    // qualified tree. A depth of 1 on both levels shows that the names with an empty piece, a..c
    // and .d, added no neighbours there.
    DLOG__completion_tree* tree = nullptr;
    for (const char* name : {"a.b", "a..c", ".d", ""}) DLOG_insert_string(&tree, name);
    EXPECT_EQ(*tree->word, UString("a"));
    EXPECT_EQ(*tree->qualified->word, UString("b"));
    for (const auto* node : {tree, tree->qualified}) EXPECT_EQ(depth(node), 1);
    DLOG__free_completion_tree(&tree);
    EXPECT_EQ(tree, nullptr);
}

// Sorted input is the worst case for a search tree: without balancing, 20000 ascending words would
// make a path of 20000 nodes. A perfectly balanced tree needs 15 levels, so the limit of 60 allows
// loose balancing but no chain. The further rounds show that a cleared tree can be filled again
// just as well.
TEST(CompletionTree, StaysShallowWhenWordsComeInOrder) {
    const AutocompleteOption option(USER_DICTIONARY, false);
    for (int round = 0; round < 3; ++round) {
        option.GetDictionary()->ClearDictionary();
        for (int i = 10000; i < 30000; ++i) option.GetDictionary()->AddString("p" + std::to_string(i));
        EXPECT_LT(depth(option.GetDictionary()->GetDictionaryTree()), 60);
    }
}

// An option gets a dictionary of its own either because it asks for one with true, or because the
// identifier is USER_DICTIONARY, where even false does not lead to sharing.
TEST(Dictionaries, AreSharedUnlessTheyAreSomeonesOwn) {
    auto* manager = DictionaryManager::GetInstance();
    EXPECT_EQ(manager->GetDictionary(UNIT, false), manager->GetDictionary(UNIT, false));
    const AutocompleteOption first(USER_DICTIONARY, false), second(USER_DICTIONARY, false), unit(UNIT, true);
    EXPECT_NE(first.GetDictionary(), second.GetDictionary());
    EXPECT_NE(unit.GetDictionary(), manager->GetDictionary(UNIT, false));
    { const AutocompleteOption shared(UNIT, false); }
    // The option in the block above is gone by now, and the shared dictionary must have outlived
    // it. Loading by identifier reaches only the shared dictionary, so the option's own one stays
    // invalid.
    LoadDictionary(UNIT);
    EXPECT_TRUE(manager->GetDictionary(UNIT, false)->IsWordInDictionary("mm"));
    EXPECT_TRUE(unit.GetDictionary()->IsInvalid());
}

// The conversion from text is exact about case and leaves its output untouched on failure, which
// is why the identifier starts as something other than UNIT.
TEST(Dictionaries, AreKnownByIdentifierAndByText) {
    DictionaryID id = HQ_BITMAP;
    EXPECT_FALSE(DictionaryIDEnumString::To("unit", id));
    EXPECT_EQ(id, HQ_BITMAP);
    EXPECT_TRUE(DictionaryIDEnumString::To("UNIT", id));
    EXPECT_EQ(id, UNIT);
    EXPECT_EQ(DictionaryIDEnumString::From(OBJECT_ATTRIBUTE), UString("OBJECT_ATTRIBUTE"));
    EXPECT_EQ(CreateDictionary(static_cast<DictionaryID>(10)), nullptr);
    EXPECT_EQ(take_assertions().at(0), "Dictionary ID out of range!");
}

// The dictionary is tied to rib while plate is the work part, so the two expression names tell
// which part was read.
TEST(Dictionaries, OfAPartFollowTheWorkPartWhenTheirOwnIsClosed) {
    const tag_t plate = PART_create("plate", "", PART_metric), rib = PART_create("rib", "", PART_metric);
    EXP_create(plate, "width", "1"), EXP_create(rib, "height", "1");
    CONTEXT_set_work_part(plate);
    const AutocompleteOption option(EXPRESSION, true);
    Dictionary* words = option.GetDictionary();
    words->SetPartContext(rib);
    // Loads before each question, because a change of part only shows in the words after the next
    // load.
    const auto knows = [&](const char* word) {
        words->LoadDictionary();
        return words->IsWordInDictionary(word);
    };
    EXPECT_TRUE(knows("height"));
    // Switching the work part back and forth must not invalidate a dictionary that has a part of
    // its own. Plate is the work part again at the end, and so it is the one read once rib is
    // closed.
    CONTEXT_set_work_part(rib), CONTEXT_set_work_part(plate);
    EXPECT_FALSE(words->IsInvalid());
    PART_close(rib);
    EXPECT_TRUE(knows("width"));
    EXPECT_FALSE(knows("height"));
}

// For these two identifiers the caller supplies the words, so loading must not drop them; only
// clearing does.
TEST(Dictionaries, KeepTheWordsThatCameFromOutside) {
    for (const DictionaryID id : {USER_DICTIONARY, UNIT_USER_DICTIONARY}) {
        const AutocompleteOption option(id, false);
        option.GetDictionary()->AddString("mm");
        option.GetDictionary()->LoadDictionary();
        EXPECT_FALSE(option.GetDictionary()->IsInvalid());
        EXPECT_TRUE(option.GetDictionary()->IsWordInDictionary("mm"));
        option.GetDictionary()->ClearDictionary();
        EXPECT_FALSE(option.GetDictionary()->IsWordInDictionary("mm"));
    }
}

// With these variables set, units come from the sample file instead of the real ones, so mm is
// unknown. Comment lines are skipped, and a line with a space in it is one word. A dictionary
// without a sample file still counts as loaded.
TEST(Dictionaries, ReadSamplesUnderAutomatedTest) {
    const std::string folder = CFI_ask_temporary_directory();
    ASSERT_EQ(CFI_create_directory(folder + "/parts/autocomplete"), 0);
    ASSERT_EQ(CFI_replace_file(folder + "/parts/autocomplete/unit_sample.txt", "# units\n\nfathom\nmy unit\n"), 0);
    ENV_set_variable("CORVID_IS_RUNNING", "true"), ENV_set_variable("CORVID_GROUP_ROOT", folder.c_str());
    LoadDictionary(UNIT), LoadDictionary(FUNCTION);  // which has no sample
    const Dictionary* units = DictionaryManager::GetInstance()->GetDictionary(UNIT, false);
    for (const char* word : {"fathom", "my unit"}) EXPECT_TRUE(units->IsWordInDictionary(word));
    for (const char* word : {"# units", "mm"}) EXPECT_FALSE(units->IsWordInDictionary(word));
    EXPECT_FALSE(IsDictionaryInvalid(FUNCTION));
}

// ---- Options ----
struct Shorter : IDictionaryFilter {
    explicit Shorter(std::size_t than) : than(than) {}
    // True keeps the word. The bound is exclusive: with 3, mm passes and a word of three
    // characters does not.
    bool FilterNode(const UString& word) override { return word.size() < than; }
    const std::size_t than;
};

TEST(AutocompleteOptions, StandInTheOrderOfTheirCreationAndFilterWords) {
    AutocompleteOptions options;
    std::vector<std::unique_ptr<AutocompleteOption>> made;
    for (int i = 0; i < 20; ++i) made.push_back(std::make_unique<AutocompleteOption>(UNIT, false));
    std::vector<AutocompleteOption*> in_order;
    for (const auto& option : made) in_order.push_back(option.get());
    // Inserting in reverse shows that the set sorts by creation and not by the order of insertion.
    options.insert(in_order.rbegin(), in_order.rend());
    EXPECT_TRUE(std::ranges::equal(options, in_order));

    // A word must pass every filter: inch has four characters and passes the limit of 5 but not
    // that of 3, while mm passes both.
    made[0]->AddFilter(new Shorter(5)), made[0]->AddFilter(new Shorter(3));
    EXPECT_TRUE(made[0]->Filter("mm"));
    EXPECT_FALSE(made[0]->Filter("inch"));
    made[0]->ClearFilter();
    EXPECT_TRUE(made[0]->Filter("inch"));

    const auto* manager = DictionaryManager::GetInstance();
    EXPECT_TRUE(manager->ValidateTokenProcessingStyle(options));
    AutocompleteOption user(USER_DICTIONARY, false);
    // The set was acceptable while it held only options for UNIT; adding one for USER_DICTIONARY
    // makes the mixture invalid.
    options.insert(&user);
    EXPECT_FALSE(manager->ValidateTokenProcessingStyle(options));
}

}  // namespace
