// Operations of design features, whose classes come with the libraries of other applications.
#include "qdutilsint/services/design_feature_operations.h"

#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/libraries.h"
#include "corebase/om_lookup.h"
#include "tests/support/checks.h"
#include "undoledger/undo.h"

using namespace QDS;
using namespace QDS::Part::UI;
using Manager = PdmDesignFeatureOperationsManager;
using Root = PdmDesignFeatureOperationsModuleRoot;

namespace {

// Stands for a class that a library brings along; is_ready tells whether the manager has called
// Initialize on the instance it made.
class SeamOperations : public PdmDesignFeatureOperations {
public:
    void Initialize() override { is_ready = true; }
    std::vector<std::string> GetIcons(Part::PdmDesignFeature*) const override { return {"seam"}; }
    bool is_ready = false;
};
class SpotOperations : public PdmDesignFeatureOperations {};

template <class T> void enter(const char* name) {
    // Being static, the registration happens at the first call for each T and lasts until the
    // program ends. A later call with another name would change nothing.
    static const OM::Class<T, PdmDesignFeatureOperations> entered{name, "QDS::Weld", 1};
}

// Returns the code of the error that call raises, or 0 if it raises none.
int code_of(const std::function<void()>& call) {
    return ERROR_catch("test", [&] {
        call();
        return 0;
    });
}

TEST(DesignFeatureOperations, OneOfEachClassIsMadeWhenItsLibraryIsLoaded) {
    int loads = 0;
    // The seam class becomes known only when this library entry runs, the spot class through the
    // schema locator. Asking for Spot must therefore leave loads at 0, and asking for the seam
    // class raises it to 1.
    SYS_offer_entry<void()>("Weldworkui", "load", [&] {
        ++loads;
        enter<SeamOperations>("QDS::Weld::SeamDesignFeatureOperations");
    });
    OM::SchemaLocator::OfferClass("QDS::Weld::Spot", [] { enter<SpotOperations>("QDS::Weld::Spot"); });
    Root::Initialize();
    EXPECT_TRUE(Manager::GetOperationsInstance("QDS::Weld::Spot"));
    EXPECT_EQ(loads, 0);

    auto* seam =
        dynamic_cast<SeamOperations*>(Manager::GetOperationsInstance("QDS::Weld::SeamDesignFeatureOperations"));
    ASSERT_TRUE(seam);
    EXPECT_TRUE(seam->is_ready);
    EXPECT_THAT(seam->GetIcons(nullptr), testing::ElementsAre("seam"));
    // A second request returns the same instance and does not load the library again.
    EXPECT_EQ(Manager::GetOperationsInstance("QDS::Weld::SeamDesignFeatureOperations"), seam);
    const Manager* manager = Root::GetPdmDesignFeatureOperationsModuleRoot()->GetPdmDesignFeatureOperationsManager();
    EXPECT_EQ(manager->GetNumPdmDesignFeatureOperations(), 2);
    EXPECT_EQ(loads, 1);
}

TEST(DesignFeatureOperations, OtherClassesAreRefused) {
    Root::Initialize();
    // The second round shows that a refused name is refused again with the same message, whether
    // it is a class of another kind or no class at all.
    for (int i = 0; i < 2; ++i)
        for (const char* name : {"QDS::Part::PdmDesignFeature", "QDS::Weld::Unknown"}) {
            EXPECT_FALSE(Manager::GetOperationsInstance(name));
            EXPECT_THAT(take_assertions(), testing::ElementsAre(std::string("Class ") + name +
                                                                " is not a subclass of "
                                                                "Part::UI::PdmDesignFeatureOperations"));
        }
    constexpr int abstract_method = 580203, index_out_of_range = 580010;
    // The base class itself is accepted and an instance made, but its GetIcons raises an error, so
    // a subclass has to override it before it is called.
    auto* base = Manager::GetOperationsInstance("QDS::Part::UI::PdmDesignFeatureOperations");
    EXPECT_EQ(code_of([=] { (void)base->GetIcons(nullptr); }), abstract_method);
    auto* manager = Root::GetPdmDesignFeatureOperationsModuleRoot()->GetPdmDesignFeatureOperationsManager();
    // Indices start at 0 and the base instance is the sole one held, so 1 is already past the end.
    EXPECT_EQ(code_of([=] { (void)manager->GetNthPdmDesignFeaturOperations(1); }), index_out_of_range);
    EXPECT_EQ(code_of([=] { manager->SetNthPdmDesignFeatureOperations(2, base); }), index_out_of_range);
}

TEST(DesignFeatureOperations, UndoTakesTheRootAway) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "before");
    Root::Initialize();
    // Compared before the undo only, because the root it points to does not outlive that.
    const auto* first = Root::GetPdmDesignFeatureOperationsModuleRoot();
    Root::Initialize();
    EXPECT_EQ(Root::GetPdmDesignFeatureOperationsModuleRoot(), first);
    EXPECT_EQ(UNDO_QD_undo_to_mark(mark), 0);
    EXPECT_FALSE(Root::GetPdmDesignFeatureOperationsModuleRoot());
    // The root was created after the mark and went with the undo, so Initialize has to make a new
    // one here instead of relying on having run before.
    Root::Initialize();
    EXPECT_TRUE(Root::GetPdmDesignFeatureOperationsModuleRoot());
}

}  // namespace
