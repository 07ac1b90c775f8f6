#include "shapeops/duplicate_extract.h"

#include "corebase/l10n.h"
#include "shapeops/extract_utils.h"

namespace QDS::ModlFeature {
namespace {

class SameSources final : public IDuplicateExtractValidator {
    bool HasDuplicates(const Features& links, bool among_themselves) const override {
        return std::ranges::any_of(links, [&](const FEATURE_RECORD* feature) {
            const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
            if (!link || !link->IsAssociative() || link->IsMirrored()) return false;
            return std::ranges::any_of(
                EXTRACT_ask_links_of_sources(link->GetSources(), *link->GetXform()),
                [&](EXTRACT_link* other) { return other != link && (!among_themselves || links.contains(other)); });
        });
    }
};

}  // namespace

const IDuplicateExtractValidator* GetDuplicateExtractValidator() {
    static const SameSources validator;
    return &validator;
}
const char* GetDuplicateExtractAlertMessage() { return nat110("The work part has a link to this geometry already."); }

}  // namespace QDS::ModlFeature
