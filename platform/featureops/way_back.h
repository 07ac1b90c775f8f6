// While one lives, a feature that gets back the values which it had at the beginning gets back what they had come to,
// and not the same built anew. So a value that is dragged away and back leaves nothing changed. One inside another is
// part of it.
#pragma once
#include <map>

#include "featureops/modl.h"

class MODL_way_back {
public:
    MODL_way_back() {
        if (!present) present = this;
    }
    MODL_way_back(const MODL_way_back&) = delete;
    ~MODL_way_back() {
        if (present == this) present = nullptr;
    }

    // ---- For the update. The first that is noted of a feature counts. ----
    struct Past {
        MODL_change_s last_change;
        MODL_place_s place;  // dimensions that leave some choice hold it where it was
        QDS::Math::Transform start;
        QDS::Zelt::Profile shown;  // curves, points and datums
    };
    static MODL_way_back* ask_present() { return present; }
    void note(const MODL_feature& feature, MODL_digest_t digest);
    void note_body(const MODL_feature& feature, MODL_digest_t digest);  // that it began, as later ones have left it
    const Past* find(const MODL_feature& feature, MODL_digest_t digest) const;
    const QDS::Zelt::Body* find_body(const MODL_feature& feature, MODL_digest_t digest) const;

private:
    template <class T> using Known = std::map<tag_t, std::pair<MODL_digest_t, T>>;
    static inline MODL_way_back* present = nullptr;

    Known<Past> m_features;
    Known<QDS::Zelt::Body> m_bodies;
};
