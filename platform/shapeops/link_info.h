// Links of every kind as lists show them: linked features, expressions that follow another part, and linked
// manufacturing information. Nothing is stored: the records name their object, and ask the model.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "corebase/archive.h"

enum ASSY_PLEXA_load_status_t { ASSY_PLEXA_not_loaded, ASSY_PLEXA_partially_loaded, ASSY_PLEXA_fully_loaded };

namespace QDS::Assy::Plexa {

struct InfoPart {
    tag_t tag = NULL_TAG;  // none while it is not in the session
    std::string spec{};    // its file; of a part without one, its name

    static InfoPart Of(tag_t part);
    static InfoPart Named(const std::string& spec);
    ASSY_PLEXA_load_status_t GetLoadStatus() const;
    std::string GetLoadStatusString() const;
    std::string GetNameToDisplay() const;
};

struct InfoAttributeSet {  // an object at one end of a link
    InfoPart part{};
    tag_t object = NULL_TAG;  // a stub for one that is not loaded, or gone; none once its link is broken

    std::string GetLastModifiedBy() const;  // these two are empty when that is not known
    std::string GetModifiedDate() const;
};

struct InfoRelationSet : InfoAttributeSet {  // the source of links
    std::string name{};                      // as it is, or as it was last seen
    static InfoRelationSet InSession(tag_t object);
};

enum AtTimeStamp_t { TimeStampUnknown, AtTimeStamp, NotAtTimeStamp };

// One link. A feature or an expression that follows nothing has one too, of none of the four kinds: links begin there.
struct InfoRelation : InfoAttributeSet {
    bool IsPlexaLink() const;
    bool IsExpression() const;
    bool IsOverridingExpression() const;  // an assembly sets it
    bool IsPMI() const;
    bool IsSmartObject() const;  // that stands on another part's geometry
    bool IsLink() const { return IsPlexaLink() || IsExpression() || IsPMI() || IsSmartObject(); }

    bool IsUpToDate() const;
    bool IsUpToDateReportedAsUnknown() const;  // its source is not loaded
    bool IsOutOfDate() const;
    bool IsInvalid() const;  // inactive: its source, or a component on the way, is suppressed, or another one has it
    bool IsFrozen() const;
    bool IsSuppressed() const;
    bool IsBroken() const;
    bool IsNewlyBroken() const;  // and not yet plainly broken
    std::string GetRelationStatus() const;

    bool IsPositionIndependent() const;
    bool IsLinkTypeUnknown() const;  // a feature forgets it when it is broken
    std::string GetLinkType() const;
    AtTimeStamp_t HasAtTimestamp() const;
    std::string GetAtTimestampFeature() const;
    std::string GetContextAssemblyAndArrangementNames() const;

    std::string GetPartEntityName() const;  // of a feature that the user has named, its type
    std::string GetUserName() const;        // of a feature that the user has named; else empty
    // Of an expression.
    std::string GetFormula() const;
    std::string GetValue() const;
};

struct LinkCounts {
    int geometry = 0, expressions = 0, pmi = 0;
};
struct InfoPartRelation {  // the links between a part and this other one
    InfoPart part;
    LinkCounts counts{};
};

// Of parts that are not in the session, these know only who follows them. The cost follows the size of the part that is
// asked about; of one that is not in the session, that of all others.
namespace QueryRelations {
std::vector<InfoRelation> GetLinks(const InfoPart& part);  // the newest first
LinkCounts GetLinkCounts(const InfoPart& part);            // without those that are cullable
std::vector<InfoRelationSet> GetOriginators(const InfoRelation& link);
std::vector<InfoRelation> GetReferences(tag_t object);  // the links to it, or to what its feature has made
// Links that the user has broken join no parts.
std::vector<InfoPartRelation> GetPartOriginators(const InfoPart& part);
std::vector<InfoPartRelation> GetPartReferences(const InfoPart& part);
}  // namespace QueryRelations

namespace InfoUtils {
InfoRelation AllocateRelation(tag_t feature);
std::string GetProductInterfaceName(tag_t object);  // of the entry that offers it, or its whole; empty without one
}  // namespace InfoUtils

// What other applications know, and this one only asks; it holds for the session.
struct InfoFacts {
    bool constraints_delayed = false;
    struct AugmentedData {
        tag_t component;    // that carries the part
        tag_t source_part;  // that it adds to; there may be none
    };
    std::map<tag_t, AugmentedData> augmented_parts{};
    std::set<tag_t> generic_features{};  // measurements and expressions that stand among the features
};
InfoFacts& Facts();

}  // namespace QDS::Assy::Plexa

// The link that an object is, or belongs to. Where there is none, `or_source` lets its feature, or itself for an
// expression or an annotation, stand in.
tag_t FEATUTILS_PLEXA_get_feature_from_object(tag_t object, bool or_source);
tag_t FEATUTILS_PLEXA_get_body_from_feature(tag_t feature);  // or the first thing that it has made; else itself
// Lists leave out links within one part, and hidden ones. One that another feature owns is not changed by itself, one
// that another controls not broken.
bool FEATUTILS_PLEXA_is_a_cullable_link(const QDS::Assy::Plexa::InfoRelation& link, bool to_change, bool to_break);
std::string FEATUTILS_PLEXA_get_link_icon(tag_t object);

// Managed parts can be opened only in managed mode, and files only outside it.
bool IP_ask_broken_cached_part_spec_valid_for_runtime_mode(const std::string& spec);
// Whether the part that references miss at the one file may be the one in the other. That may have an unknown identity.
bool IP_may_be_missing_part(const std::string& missing_file, const std::string& file);
// What waits for the file in vain goes by this open part from now on, where it means this very part.
void IP_follow_moved_part(const std::string& former_file, tag_t part);
