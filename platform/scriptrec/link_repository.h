// The links that a dialog has made on the way, for as long as it is open. It is undone, and never saved.
#pragma once
#include <map>

#include "featurecore/frec.h"
#include "scriptrec/jam.h"

namespace QDS::ModlUtils {

class LinkRepository final : public OM::TaggedObject {
public:
    using TagMap = OM::Value<std::map<tag_t, tag_t>>;  // edit() to change one
    enum AssociativityOption { Associative = 0, NonAssociative = 1 };

    TagMap& GetSourceLinkMap(AssociativityOption option) { return option == Associative ? m_associative : m_copies; }
    std::vector<tag_t> GetLinks() const;  // those still there, in the order of their coming
    void RemoveLink(
        const FEATURE_RECORD* link);  // it is no longer listed, but still goes at the end if nothing uses it

    // Its owner's books; the repository itself reads none of them.
    OM::Ref<Object> builder{1, "builder"};  // of the dialog's feature
    TagMap link_of_target{2, "link_of_target"}, link_of_selected_target{3, "link_of_selected_target"};
    TagMap found_link_of_source{4, "found_link_of_source"}, block_of_link{5, "block_of_link"};
    TagMap source_of_curve{6, "source_of_curve"}, source_of_face{7, "source_of_face"};
    TagMap source_of_body{8, "source_of_body"};
    OM::Value<std::map<tag_t, int>> reuse_count{9, "reuse_count"};  // by link: its uses beyond the first

    // Where the outputs go at the end; below 1, they stay.
    OM::Value<int> solid_layer{10, "solid_layer", -1}, curve_layer{11, "curve_layer", -1};
    OM::Value<int> point_layer{12, "point_layer", -1};

private:
    friend struct LinkRepositoryOperations;
    TagMap m_associative{13, "associative"}, m_copies{14, "copies"};
    OM::LinkSet<FEATURE_RECORD> m_links{15, "repository_links"}, m_removed{16, "repository_removed"};
    OM::Value<bool> m_keeps_unreferenced{17, "keeps_unreferenced"};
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
