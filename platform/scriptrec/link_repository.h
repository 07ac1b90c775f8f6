// The links that a dialog has made on the way, for as long as it is open. It is undone, and never saved.
#pragma once
#include <map>
#include <optional>
#include <set>

#include "featurecore/frec.h"
#include "scriptrec/jam.h"

namespace QDS::ModlUtils {

struct LinkNotes {                     // of one link
    std::optional<tag_t> block{};      // for whose picks it was made; what was made for a single object serves all
    int further_uses = 0;              // beyond the first
    std::set<tag_t> selected{};        // its targets that a block holds
    std::map<tag_t, tag_t> sources{};  // by target: a copy itself has forgotten them
    void fields(auto& archive) { archive(block, further_uses, selected, sources); }
};

class LinkRepository final : public OM::TaggedObject {
public:
    using TagMap = OM::Value<std::map<tag_t, tag_t>>;  // edit() to change one
    enum AssociativityOption { Associative = 0, NonAssociative = 1 };

    TagMap& GetSourceLinkMap(AssociativityOption option) { return option == Associative ? m_associative : m_copies; }
    std::vector<tag_t> GetLinks() const;  // those still there, in the order of their coming
    // It is no longer listed, but still goes at the end if nothing uses it.
    void RemoveLink(const FEATURE_RECORD* link);

    // Its owner's; the repository itself reads none of them.
    OM::Ref<Object> builder{1, "builder"};                         // of the dialog's feature
    OM::Value<std::map<tag_t, LinkNotes>> notes{2, "link_notes"};  // by link
    TagMap link_of_target{3, "link_of_target"};
    TagMap found_link_of_source{4, "found_link_of_source"};  // among those that were there before

    // Where the outputs go at the end; below 1, they stay.
    OM::Value<int> solid_layer{5, "solid_layer", -1}, curve_layer{6, "curve_layer", -1};
    OM::Value<int> point_layer{7, "point_layer", -1};

private:
    friend struct LinkRepositoryOperations;
    TagMap m_associative{8, "associative"}, m_copies{9, "copies"};
    OM::LinkSet<FEATURE_RECORD> m_links{10, "repository_links"}, m_removed{11, "repository_removed"};
    OM::Value<bool> m_keeps_unreferenced{12, "keeps_unreferenced"};
};

}  // namespace QDS::ModlUtils

namespace OrvaneOpen {

extern const struct PlexaLinkRepositoryClass {
    JAM_operation<int(tag_t part, tag_t* repository)> Create;
    JAM_operation<int(tag_t repository, tag_t object)> SetBuilder, AddLink;
    JAM_operation<int(tag_t repository, bool keep)> SetKeepUnreferencedLinks;
    // Deletes the links that nothing in a part has come to use, unless they are to be kept.
    JAM_operation<int(tag_t repository)> Destroy;
} PlexaLinkRepository;

}  // namespace OrvaneOpen
