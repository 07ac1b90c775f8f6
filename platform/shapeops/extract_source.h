// What a link reads of its sources. For this folder only.
#pragma once
#include "shapeops/extract.h"
#include "zelt/copies.h"

struct EXTRACT_original_s {  // one piece of what is copied
    std::string key;         // by which it is known again
    const char* word;        // "face", "curve"
    QDS::Zelt::Shape shape;
    tag_t entity;  // none for a piece that only an earlier body has
};
struct EXTRACT_originals_s {
    QDS::Zelt::Shape body{};  // of a link to a whole one
    std::vector<EXTRACT_original_s> pieces{};
    QDS::Zelt::Frame place{};                 // of a sketch
    std::optional<QDS::Zelt::Frame> start{};  // of the feature that made the body, or the first face
    bool has_history = true;                  // or that says nothing about where the body lies
};
// The sources are prototypes, all awake, or there at the timestamp.
EXTRACT_originals_s EXTRACT_read_sources(EXTRACT_kind kind, const std::vector<tag_t>& sources,
                                         std::optional<int> timestamp);
// Faces and edges that later features may have taken away since.
bool EXTRACT_were_there(EXTRACT_kind kind, const std::vector<tag_t>& sources, int timestamp);

QDS::Zelt::Shape EXTRACT_ask_shape(tag_t prototype);
bool EXTRACT_is_asleep(tag_t prototype);
std::vector<MODL_feature*> EXTRACT_ask_makers(tag_t prototype);  // the features that shape it, or its body; in order
std::map<std::string, EXTRACT_present_s> EXTRACT_ask_present(const std::vector<tag_t>& sources);  // by their keys
std::string EXTRACT_whole(const std::string& key);  // of which a piece was split off

struct EXTRACT_news_s {  // what a link is to have next
    bool redefined;      // its sources may be others
    EXTRACT_originals_s originals{};
    QDS::Zelt::Frame transform{};                // from their part
    std::map<std::string, std::string> roles{};  // by the originals' keys, and what is away has some, too
    MODL_given_s given{};                        // a piece for each original, in their order
    EXTRACT_renewal_s renewal{};
};

class SO_parms;
class EXTRACT_follower {  // brings a link's copy up to date
public:
    // 0, or an error code. A link that is redefined gives the roles of its former pieces to the new ones.
    static int copy(EXTRACT_link& link, bool redefined, EXTRACT_renewal_s* renewal = nullptr);
    static void follow(EXTRACT_link& link);
    static void note_place(const SO_parms& place);  // if it is on a copied face

private:
    // A linked body is of its source's material, unless its user has given it another one.
    static bool has_new_density(const EXTRACT_link& link);  // which the copy is to take
    static void take_density(EXTRACT_link& link);
    static QDS::Zelt::Result<QDS::Zelt::Frame> ask_transform(const EXTRACT_link& link);
    static QDS::Zelt::Result<QDS::Zelt::Frame> ask_mirror(const EXTRACT_link& link);  // its xy plane
    static QDS::Zelt::Result<EXTRACT_news_s> read(const EXTRACT_link& link, bool redefined);
    static void find_start(const EXTRACT_link& link, EXTRACT_news_s& news);
    static int keep(EXTRACT_link& link, EXTRACT_news_s news);                              // 0, or an error code
    static bool has_copied(const EXTRACT_link& link, const EXTRACT_original_s& original);  // else it has another source
    static void keep_ways_of_edges(const EXTRACT_link& link, EXTRACT_news_s& news);
    static QDS::Zelt::Shape ask_made_face(tag_t source, const QDS::Zelt::Frame& transform);
    static void follow_made_faces(const EXTRACT_link& link, EXTRACT_news_s& news);
    static void follow_bores(const EXTRACT_link& link, EXTRACT_news_s& news);
};
