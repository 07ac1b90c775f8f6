// Links between parts, among so many: 10 in each part, all of one assembly and all from points of one source part.
#include <benchmark/benchmark.h>

#include "application/start.h"
#include "bench/steps.h"
#include "featureops/modl.h"
#include "occtree/occ.h"
#include "qdutilsint/links/link_browser.h"
#include "shapeops/ip.h"
#include "shapeops/linked_part.h"
#include "undoledger/undo.h"
#include "widgetry/trees/tl.h"

using benchmark::State;

namespace {

// Times work on links between parts, on two models. Linked puts one source and many targets into
// an assembly and links a point for each link asked for; LinkedPart fills a source with blocks and
// makes a linked copy of it. Each benchmark builds its model before the timing loop, and those
// that change it undo the change within the round. Most of them check the outcome as well, so that
// work that did nothing isn't taken for fast work.
struct Linked {
    explicit Linked(long links) {
        constexpr int in_each_part = 10;
        const tag_t source_component = add(source);
        for (long i = 0; i < links; ++i) {
            // Starts a new target at every tenth link and makes it the work occurrence before
            // anything is linked into it. For 25 links that gives target0, target10 and target20,
            // the last with five links.
            if (i % in_each_part == 0)
                CONTEXT_set_work_occ_quiet(
                    add(target = PART_create(("target" + std::to_string(i)).c_str(), "", PART_metric)));
            point = RM_create_entity(source, *QDS::Zelt::point({static_cast<double>(i)}));
            // The link is made to the occurrence of the point in the assembly, not to the point in
            // its own part.
            picked = OCC_find_occurrence(source_component, point->tag());
            // A failure ends the program, as a model with fewer links than asked for would give
            // misleading times.
            if (EXTRACT_create({target, {picked}}, nullptr)) std::abort();
        }
        UPDATE_do_update();
    }
    // Closes every open part and not only those of this model, so two models can't exist side by
    // side.
    ~Linked() {
        for (const tag_t part : PART_ask_parts()) PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    // Puts the child into the assembly and returns the occurrence that this instance has there.
    // The root part is set to the assembly on each call, before the occurrence is looked up.
    tag_t add(tag_t child) const {
        tag_t instance = NULL_TAG;
        if (OCC_add_instance(assembly, child, {}, "", &instance)) std::abort();
        CONTEXT_set_root_part_quiet(assembly);
        return OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance);
    }

    const tag_t assembly = PART_create("assembly", "", PART_metric), source = PART_create("source", "", PART_metric);
    tag_t target = NULL_TAG, picked = NULL_TAG;  // the last of each
    // The entity isn't const, so benchmarks can rename or move the point even through a const
    // model.
    QDS::RM_entity* point = nullptr;
};

void find_a_link_again(State& state) {
    const Linked model(state.range(0));
    for (auto _ : state) {
        const UNDO_change undone("Pick");
        const IP_xform* xform = IP_create_xform(model.target, model.picked);
        // Each point was linked once, so exactly one link must turn up.
        if (EXTRACT_ask_links_of_source(model.picked, *xform).size() != 1) state.SkipWithError("not found");
    }
}

// The user opens "Point", picks the source, agrees to the link that is offered, and says OK.
void pick_a_linked_point(State& state) {
    // Made when the first size runs and kept until the program ends, for all sizes.
    static const Session session;
    const Linked model(state.range(0));
    model.point->SetName("Mark");
    const Steps user({"set Type Existing Point", "pick SOURCE: Mark", "press OK", "press OK"});
    for (auto _ : state) {
        UI_do("menu Point");
        // One link means that the existing one was used and no second was made. The undo is check
        // and clean-up in one: it must name "Point", and it prepares the next round. It runs only
        // if the count was right, since || stops at the first true operand.
        if (EXTRACT_ask_links_of_source(model.picked).size() != 1 || UNDO_undo_latest() != "Point")
            state.SkipWithError("not used again");
        UI_take_answers();
    }
}

void change_one_source(State& state) {
    const Linked model(state.range(0));
    for (auto _ : state) {
        const UNDO_change undone("Edit");
        // Differs from the shape the point was made with, which for 100 links is (99, 0, 0).
        model.point->SetShape(*QDS::Zelt::point({0, 0, 1}));
        UPDATE_do_update();
        // Revision 2 shows that the link has followed the change. It can be the same number in
        // every round only because each edit is undone.
        if (EXTRACT_ask_links_of_source(model.picked).at(0)->GetGiven()->revision != 2) state.SkipWithError("stays");
    }
}

void ask_which_parts_feed_which(State& state) {
    const Linked model(state.range(0));
    for (auto _ : state)
        for (const tag_t part : PART_ask_parts())
            for (const EXTRACT_link* link : IP_ask_links_of_part(part)) {
                benchmark::DoNotOptimize(link->GetSourcePart());
                benchmark::DoNotOptimize(link->GetStatusText());
            }
}

// A source of so many blocks, and the part that was made as its linked copy.
struct LinkedPart {
    explicit LinkedPart(long blocks) {
        for (long i = 0; i < blocks; ++i) last = add_block();
        UPDATE_do_update();
        copy = IP_create_new_link_part(source, "copy", "Model");
    }
    ~LinkedPart() {
        for (const tag_t part : PART_ask_parts()) PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    // The counter isn't part of what is undone, so it keeps rising: after 100 blocks the timed
    // rounds add Block(101), Block(102) and so on. The number also keeps expression names apart,
    // as in depth101, height101 and width101.
    MODL_feature* add_block() {
        const std::string number = std::to_string(++count);
        MODL_feature* block = MODL_create_feature(source, "Block", ("Block(" + number + ")").c_str(), {});
        for (const char* role : {"depth", "height", "width"})
            block->AddParameter(role, EXP_create(source, role + number, "10"));
        return block;
    }
    const tag_t source = PART_create("source", "", PART_metric);
    tag_t copy = NULL_TAG;
    MODL_feature* last = nullptr;
    long count = 0;
};

void make_a_linked_part(State& state) {
    const LinkedPart model(state.range(0));
    for (auto _ : state) {
        const UNDO_change undone("Linked Part");
        const tag_t part = IP_create_new_link_part(model.source, "another", "Model");
        // One link is expected for each block of the source.
        if (std::cmp_not_equal(IP_ask_links_of_part(part).size(), state.range(0))) state.SkipWithError("not linked");
    }
}

void add_a_body_to_a_linked_source(State& state) {
    // Not const like the other models, because add_block() counts.
    LinkedPart model(state.range(0));
    for (auto _ : state) {
        const UNDO_change undone("Block");
        model.add_block();
        UPDATE_do_update();
        // Stays at one more than the start in every round, as the block added before has been
        // undone.
        if (std::cmp_not_equal(IP_ask_links_of_part(model.copy).size(), state.range(0) + 1))
            state.SkipWithError("not linked");
    }
}

void edit_a_body_of_a_linked_source(State& state) {
    const LinkedPart model(state.range(0));
    for (auto _ : state) {
        const UNDO_change undone("Edit");
        // Every dimension starts at 10, and the undo returns it there; otherwise only the first
        // round would change anything.
        EXP_edit(static_cast<QDS::EXP_generic*>(model.last->GetExpressions()[0]), "20");
        UPDATE_do_update();
    }
}

// Opens with all parts selected and all their links listed, and is closed again.
void open_the_link_browser(State& state) {
    // Counts the rows while the browser is open and does nothing else to it. The count is checked
    // after the dialog has returned.
    struct Counter final : UI_source {
        std::size_t rows = 0;
        bool step() override {
            constexpr int list_of_links = 38;
            rows = MT_dialogs_in_reach().front()->item(list_of_links).tree->GetAllItems().size();
            return false;
        }
    } user;
    const Linked model(state.range(0));
    // The counter is a local object, so the former user must be back before this function ends.
    UI_source* const before = std::exchange(UI_user, &user);
    for (auto _ : state) {
        UI_PLEXA_create_part_browser_dialog();
        OM_sweep();
        if (std::cmp_not_equal(user.rows, state.range(0))) state.SkipWithError("links are missing");
    }
    UI_user = before;
}

BENCHMARK(open_the_link_browser)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(find_a_link_again)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(pick_a_linked_point)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(make_a_linked_part)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(add_a_body_to_a_linked_source)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(edit_a_body_of_a_linked_source)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(change_one_source)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(ask_which_parts_feed_which)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);

}  // namespace
