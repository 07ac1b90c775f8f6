// Builds features and their bodies from the present values, beside the part: for the update, which then keeps them, and
// for questions. All throw what has Failed.
#pragma once
#include <set>
#include <span>

#include "featureops/history.h"
#include "featureops/placement.h"
#include "featureops/way_back.h"
#include "zelt/lineage.h"

class MODL_builder : MODL_placement::Model {
public:
    MODL_builder(const MODL_builder&) = delete;

protected:
    struct Failed {
        MODL_feature* feature;
        std::string reason;
    };
    struct Link {  // a feature that has a hand in a body
        MODL_feature* feature;
        MODL_digest_t digest;  // of the body after it
    };
    using Chain = std::vector<Link>;

    MODL_builder() = default;
    ~MODL_builder() { std::ranges::for_each(m_passing, forget_what_was_built); }
    // Built from the present values, which aren't those of its digest where an update was delayed.
    static void forget_what_was_built(MODL_feature* feature);

    // ---- What tells whether something changes ----
    MODL_digest_t digest_of(MODL_feature* feature) const;
    MODL_digest_t digest_inputs(const MODL_feature* feature) const;
    MODL_digest_t ask_body_digest(MODL_feature* body);                                        // 0 while none is seen
    void note_digest(MODL_feature* feature, MODL_digest_t digest, MODL_features& concerned);  // adds what stands on it
    static bool differ(const MODL_place_s& a, const MODL_place_s& b);

    // ---- One feature ----
    const MODL_step& step_of(MODL_feature* feature) override;
    // A tool that goes through the body has at least that reach.
    MODL_source source_of(MODL_feature* feature, const MODL_feature* base, double reach = 0);
    MODL_step make_step(MODL_feature* feature, const MODL_feature* base, double reach = 0);

    // ---- One body ----
    const Chain& chain_of(MODL_feature* body);  // empty when the body is suppressed
    Chain chain_with(MODL_feature* feature);    // of the body that it has a hand in
    const QDS::Zelt::Body& build(const Chain& chain);
    static bool is_built(const Link& link);
    void remember(const Link& link, QDS::Zelt::Body body);
    Chain::const_iterator find_end_of_neighbours(Chain::const_iterator first, Chain::const_iterator last);
    // Whether one of these has cut the face, or may have gone into it.
    static bool may_have_changed(const std::string& face, const QDS::Zelt::Body& body, std::span<const Link> others);

    template <class T> using ByFeature = std::map<MODL_feature*, T, FREC_earlier>;
    ByFeature<MODL_digest_t> m_digests;  // those that change
    ByFeature<bool> m_misses;            // whether those on faces that were built miss their body
    ByFeature<bool> m_cuts_apart;        // and whether they leave it in more pieces
    MODL_features m_moved;               // untold by their digests: what stands on them has to be built again
    MODL_placement m_placement{*this};
    MODL_way_back* const m_way_back = MODL_way_back::ask_present();

private:
    MODL_place_s former_place(MODL_feature* feature) const;
    std::optional<QDS::Zelt::Body> body_before(MODL_feature* body, const MODL_feature* feature,
                                               const std::string& piece) override;
    QDS::Zelt::Shape face_before(MODL_feature* body, const MODL_feature* feature, const std::string& face);
    Chain make_chain(MODL_feature* body, const MODL_feature* limit = nullptr);
    void renew(MODL_feature* feature, const QDS::Zelt::Body& before, std::span<const Link> together);
    static bool is_covered(const MODL_feature* feature, const QDS::Zelt::Body& before, std::span<const Link> together);
    void apply(const QDS::Zelt::Body& before, std::span<const Link> links);
    void note_missed(const QDS::Zelt::Body& before, const QDS::Zelt::Body& after, const QDS::Zelt::Merging& merging,
                     std::span<const Link> links);
    void note_made(MODL_feature* feature);
    static bool gives_way(tag_t part, const std::string& wall);
    static std::map<std::string, double> lengths_of(const MODL_feature* feature);
    template <class Work> static auto blaming(MODL_feature* feature, Work work);

    ByFeature<Chain> m_chains;
    MODL_features m_passing;                      // what was built of them is forgotten at the end
    bool m_values_wait = false;                   // something was built from values that wait
    std::optional<std::vector<tag_t>> m_waiting;  // features, once that was asked
};
