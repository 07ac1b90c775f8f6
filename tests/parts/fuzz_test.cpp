// The fuzzer for the part-file reader. It damages what lies inside the checksums, as a hostile file would, and uses
// whatever opens; the sanitizers judge. For a long run:
//   FUZZ_ROUNDS=5000 FUZZ_SEED=7 build/test/tests/test-parts --gtest_filter='Fuzz.*'
// A failing file stays in the scratch folder as fuzzed.prt, when the process crashes.
#include <random>

#include "application/sample_part.h"
#include "corebase/zip.h"
#include "featurecore/frec.h"
#include "modelaid/px.h"
#include "scriptrec/measure.h"
#include "tests/parts/folder.h"

using namespace QDS;

namespace {

class Fuzz : public PartFolder {
protected:
    static int setting(const char* variable, int otherwise) {
        const char* text = std::getenv(variable);
        return text ? std::atoi(text) : otherwise;
    }
    std::size_t below(std::size_t limit) { return chance() % limit; }

    void save_seeds() {
        ASSERT_EQ(CFI_set_default_directory(folder), 0);
        const tag_t stand = create_sample_assembly(), spacer = PART_ask_part_of_filename_tol("spacer");
        CONTEXT_set_root_part(stand);
        const tag_t body = OCC_ask_bodies_of_part_occ(OCC_ask_occs_of_part_in_assy(spacer, stand).at(0)).at(0);
        const tag_t other = OCC_ask_occs_of_part_in_assy(spacer, stand).at(1);
        tag_t object = NULL_TAG, measure = NULL_TAG;
        ASSERT_EQ(OrvaneOpen::MeasureManager.Distance.Create(stand, NULL_TAG, 0, false, body, other, &object), 0);
        ASSERT_EQ(OrvaneOpen::MeasureDistance.CreateFeature(object, &measure), 0);
        ASSERT_EQ(OrvaneOpen::GenericMeasure.Dispose(object), 0);
        save_all();
        CONTEXT_set_root_part(NULL_TAG);
    }

    void damage(std::string& bytes) {
        for (std::size_t count = 1 + below(3); count > 0 && !bytes.empty(); --count) {
            // Most names stand at the start, and damaging those only refuses the file.
            const std::size_t at = std::max(below(bytes.size()), below(bytes.size())), size = 1 + below(8);
            const std::function<void()> ways[] = {
                [&] { bytes[at] ^= static_cast<char>(1 << below(8)); },
                [&] { bytes[at] = static_cast<char>(below(32)); },
                [&] { bytes[at] = static_cast<char>(bytes[at] + (below(2) ? 1 : -1)); },
                [&] { bytes[at] = static_cast<char>(below(256)); },
                [&] { bytes.replace(at, size, bytes.substr(below(bytes.size()), size)); },
                [&] { below(2) ? bytes.erase(at, size) : bytes.insert(at, size, '\xff'); }};
            ways[below(std::size(ways))]();
        }
    }

    void use(tag_t part) {
        for (const RM_entity* entity : RM_ask_entities_of_part(part)) {
            entity->GetUserObjectName();
            if (entity->IsVisible() && !entity->GetWhole()) Zelt::box(entity->GetShape());
        }
        OCC_apply_to_part_occ_tree(OCC_ask_root_of_occ_part(part), [](tag_t component) {
            OCC_ask_transform_of_occurrence(component);
            return !OCC_ask_full_name(component).empty();
        });
        for (const PART_member* member : OM_ask_referrers<PART_member>(TAG_ask_pointer_of_tag(part), "part"))
            member->GetUserObjectName();
        if (const auto all = EXP_ask_sorted_exps(part); !all.empty()) EXP_edit(all[below(all.size())], "0.625");
        UPDATE_do_update_no_message();
        if (const auto all = FREC_ask_features_of_part(part); !all.empty())
            UPDATE_log_entity_to_delete(all[below(all.size())]->tag());
        UPDATE_do_update_no_message();
        std::ignore = PART_save(part);
        PART_close(part);
    }

    std::mt19937 chance{static_cast<unsigned>(setting("FUZZ_SEED", 1))};
};

}  // namespace

TEST_F(Fuzz, NoPartFileUpsetsTheSession) {
    save_seeds();
    const std::vector<tag_t> seeds = PART_ask_parts();
    const int rounds = setting("FUZZ_ROUNDS", 25);
    int opened = 0;
    for (int round = 0; round < rounds; ++round) {
        ZIP_reader seed(PART_ask_filename_of_part(seeds[below(seeds.size())]));
        ZIP_entries_t entries{{"objects", seed.read("objects")}, {"shapes", seed.read("shapes")}};
        damage(entries[below(4) ? "objects" : "shapes"].bytes);
        ASSERT_EQ(CFI_replace_file(file("fuzzed.prt"), ZIP_pack(entries)), 0);
        {
            const UNDO_change trial("Fuzz", UNDO_hidden);
            tag_t part = NULL_TAG;
            if (BASE_open_part(file("fuzzed.prt"), &part, nullptr) == 0) {
                ++opened;
                use(part);
            }
            ASSERT_EQ(PART_ask_parts(), seeds) << "in round " << round;
        }
        OM_sweep();
    }
    std::cout << opened << " of " << rounds << " damaged files opened\n";
}
