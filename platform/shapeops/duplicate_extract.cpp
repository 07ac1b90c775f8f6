#include "shapeops/duplicate_extract.h"

#include "corebase/l10n.h"
#include "shapeops/extract.h"

namespace QDS::ModlFeature {
namespace {

class SameSources final : public IDuplicateExtractValidator {
    bool HasDuplicates(const Features& links, bool among_themselves) const override {
        return std::ranges::any_of(links, [&](const FEATURE_RECORD* feature) {
            const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
            const std::vector<tag_t> sources = link ? link->GetSources() : std::vector<tag_t>();
            if (sources.empty() || link->IsMirrored()) return false;
            const auto is_twin = [&](EXTRACT_link* other) {
                return other != link && !other->IsMirrored() && (!among_themselves || links.contains(other)) &&
                       std::ranges::is_permutation(other->GetSources(), sources);
            };
            return std::ranges::any_of(EXTRACT_ask_links_of_source(sources.front(), *link->GetXform()), is_twin);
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
