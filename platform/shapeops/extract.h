// Links: features that hold a copy of other geometry, mostly of another part, and follow it.
//
//   EXTRACT_link* link = nullptr;
//   if (const int error = EXTRACT_create({.part = lid, .sources = {picked_face}}, &link)) show(ERROR_decode(error));
//   const tag_t face_in_lid = link->GetOutput(picked_face);
//
// Whatever becomes of its source, a link keeps the geometry that it has.
#pragma once
#include <map>

#include "featureops/given.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/stub.h"
#include "shapeops/ip_xform.h"

class MODL_feature_names;

enum class EXTRACT_kind { point, curves, sketch, datum_axis, datum_plane, csys, routing, faces, body };
constexpr EXTRACT_kind last_of(EXTRACT_kind) { return EXTRACT_kind::body; }

enum class EXTRACT_trouble {  // why a link can't follow; the worst comes last
    none,
    source_asleep,  // its feature is suppressed, or makes it no more
    component_suppressed,
    not_loaded,    // the source's part, or the assembly between the two
    file_missing,  // not loaded, and no longer where it was
    mirror_assembly_changed,
    mirror_missing,
    assembly_changed,  // a component on the way is gone
    source_deleted,
    source_replaced,  // its file is another one now
    broken            // on purpose, or it never was associative
};

enum EXTRACT_error_e {
    EXTRACT_cannot_link = 674910,  // no source, or one that is not there or of no kind that can be linked
    EXTRACT_other_kind = 674911,
    EXTRACT_circular = 674912,
    EXTRACT_bad_mirror = 674913,
    EXTRACT_not_together = 674914  // several sources that one link cannot hold
};

struct EXTRACT_request_s {
    tag_t part = NULL_TAG;  // that gets the link
    // As picked, so mostly occurrences. Several only of curves and edges of one component, or faces of one body. The
    // feature of a sketch or of other curves stands for all its curves.
    std::vector<tag_t> sources{};
    bool associative = true;
    bool at_timestamp = false;  // features that are added to the source's body later don't count
    bool position_independent = false;
    IP_xform* xform = nullptr;  // of that part, in place of the one that follows from the first source
    // Mirrored about a datum plane or a flat face, which it follows too; or else about the xy plane of a frame in the
    // link's own part.
    tag_t mirror_plane = NULL_TAG;
    std::optional<QDS::Zelt::Frame> fixed_mirror{};
    IP_xform* mirror_xform = nullptr;     // as `xform`, for the plane
    MODL_feature_names* names = nullptr;  // of the part, shared by whoever makes many links
};

// What has become of a copy by another source.
struct EXTRACT_renewal_s {
    std::set<std::string> unsure{};  // the ids of those of its pieces that may be others
    QDS::Zelt::Vec3 way{};           // that the whole has gone, if it hasn't only grown
    bool turns = false;              // or is mirrored
};

struct EXTRACT_present_s {  // what a body had of a face or an edge when that was copied
    std::vector<std::string> ids{};
    bool is_joined = false;  // it is a piece, and part of something again
    void fields(auto& archive) { archive(ids, is_joined); }
    bool operator==(const EXTRACT_present_s&) const = default;
};

class EXTRACT_link final : public MODL_feature, public DUC_delayable {
public:
    EXTRACT_kind GetKind() const { return m_kind; }
    bool IsAssociative() const { return m_xform; }
    bool WasMadeAsCopy() const { return m_made_as_copy; }  // that follows nothing
    bool IsMirrored() const { return m_mirror.size() || m_fixed_mirror.get(); }
    IP_xform* GetXform() const { return m_xform; }  // null once it is broken

    // ---- What it follows ----
    std::vector<tag_t> GetSources() const;  // prototypes; their stubs where they are not loaded or gone
    std::vector<tag_t> GetOrigins() const;  // what the user has picked, where the source is a point made for this link
    std::vector<MODL_reference_s> GetReferences() const override;
    tag_t GetSourcePart() const;  // none while it is not loaded, and once the link is broken
    // These two last, also when it is broken.
    std::string GetSourceFile() const;
    std::string GetSourceName() const;
    bool IsAtTimestamp() const { return m_timestamp.get().has_value(); }
    FEATURE_RECORD* GetTimestampFeature() const;  // the last of the source's body that counts; may be null

    // ---- What it makes ----
    std::vector<tag_t> GetOutputs()
        const;  // its body, or else its curves, points and datums; a coordinate system first
    QDS::RM_entity* GetCoordinateSystem() const override { return m_csys; }
    struct Pair {
        tag_t source, output;
    };
    std::vector<Pair> GetPairs() const;  // of all that is there on both sides: body, faces and edges too
    // These two walk the pairs. The source may be an occurrence.
    tag_t GetOutput(tag_t source) const;
    tag_t GetSource(tag_t output) const;

    // ---- How it stands ----
    EXTRACT_trouble GetTrouble() const { return FindTrouble(true); }
    bool IsNewlyBroken() const { return IsNewlyBroken(GetTrouble()); }
    DUC_state GetState() const;  // its own; looks into no file, since it is asked after each change
    bool IsOutOfDate() const override { return m_out_of_date; }
    bool IsFrozen() const override { return m_frozen; }
    bool LacksData() const override;
    std::string GetStatusText() const;   // "Up to Date", "Frozen", "Source Deleted"
    std::string GetTroubleText() const;  // the same, but empty while it is up to date
    // It copies pieces of a divided face or edge that has healed. Each is the whole then, which another link has, too.
    bool IsJoined() const;
    tag_t GetCounted(tag_t output) const;  // itself, or the other one

    // ---- Changes; geometry follows at the next update ----
    void SetFrozen(bool frozen) { m_frozen = frozen; }
    void Break();                          // for good, unless it is given other sources
    void AcceptBroken();                   // it counts as plainly broken, until what it has lost is back
    EXTRACT_request_s GetRequest() const;  // that would make it as it is; with other sources, its xform has to go
    // Other sources of the same kind, or other settings. A body's faces, and a face's edges, keep their tags where the
    // new ones lie; other outputs in order, as far as they go round.
    // 0, or an error code with nothing changed.
    [[nodiscard]] int Redefine(const EXTRACT_request_s& request, EXTRACT_renewal_s* renewal = nullptr);

    const MODL_given_s* GetGiven() const override { return &m_given.get(); }

private:
    friend int EXTRACT_create(const EXTRACT_request_s& request, EXTRACT_link** made);
    friend class EXTRACT_follower;
    int define(const EXTRACT_request_s& request, EXTRACT_renewal_s* renewal = nullptr);
    EXTRACT_trouble FindTrouble(bool looks_into_files) const;  // or a missing one isn't told from one that isn't loaded
    bool IsNewlyBroken(EXTRACT_trouble trouble) const;  // it has lost something, and the user hasn't accepted that
    std::optional<int> ask_timestamp() const;           // features after it don't count
    void keep_timestamp();
    void set_xforms(IP_xform* xform, IP_xform* of_mirror);
    std::vector<const EXTRACT_link*> ask_links_beside() const;
    int create_csys(tag_t source);
    void loaded() override;
    void cascade_destroy() override;
    int TakeGivenOf(const MODL_feature& original, const QDS::Zelt::Frame& to) override;
    int follow_sources_of(const EXTRACT_link& original, const QDS::Zelt::Frame& to);

    QDS::OM::Value<EXTRACT_kind> m_kind{40, "link_kind"};
    QDS::OM::RefArray<Object> m_sources{41, "link_sources"};        // by PART_refer
    QDS::OM::Ref<PART_stub> m_source_part{42, "link_source_part"};  // null for its own
    QDS::OM::Ref<IP_xform> m_xform{43, "link_xform"};
    // Of the last feature that its source had when it was linked, and the numbers of all: these can be reordered.
    QDS::OM::Value<std::optional<int>> m_timestamp{44, "link_timestamp"};
    QDS::OM::Value<std::vector<int>> m_timestamp_features{61, "link_timestamp_features"};
    QDS::OM::RefArray<Object> m_mirror{45, "link_mirror"};  // one plane, or none
    QDS::OM::Ref<IP_xform> m_mirror_xform{46, "link_mirror_xform"};
    QDS::OM::Value<std::optional<QDS::Zelt::Frame>> m_fixed_mirror{47, "link_fixed_mirror"};  // or where that plane was

    QDS::OM::Value<MODL_given_s> m_given{48, "link_copy"};
    QDS::OM::Ref<QDS::RM_entity> m_csys{57, "link_csys"};
    // By what the source calls a piece: its role here, which it also keeps while it is away, and its entity's id.
    QDS::OM::Value<std::map<std::string, std::string>> m_roles{49, "link_roles"}, m_ids{50, "link_ids"};
    QDS::OM::Value<std::map<std::string, EXTRACT_present_s>> m_present{63, "link_present"};  // by the sources' keys

    // What is known of the source when that can't be asked.
    QDS::OM::String m_source_name{51, "link_source_name"}, m_source_file{52, "link_source_file"};
    QDS::OM::Value<int> m_source_stamp{53, "link_source_stamp"}, m_oldest_stamp{58, "link_oldest_stamp"};

    QDS::OM::Value<bool> m_frozen{54, "link_frozen"}, m_accepted{55, "link_accepted"},
        m_made_as_copy{59, "link_made_as_copy"};
    // The source's as it was last seen. The copy has the same, or else its user's own, which stays. 0: the source has
    // none, or came to have the user's. None for what is no body.
    QDS::OM::Value<std::optional<double>> m_density{62, "link_density"};
    QDS::OM::Value<bool> m_out_of_date{56, "link_out_of_date", false, QDS::OM::derived};  // found again at opening
};

// A new link, the last feature of its part, with its outputs. 0, or an error code with nothing changed.
[[nodiscard]] int EXTRACT_create(const EXTRACT_request_s& request, EXTRACT_link** made);
std::optional<EXTRACT_kind> EXTRACT_ask_kind_for(tag_t source);  // none for what cannot be linked
// The source is itself derived, through links, from geometry of that part.
bool EXTRACT_would_close_circle(tag_t part, tag_t source);

// ---- Finding links. The cost follows the number found; the oldest come first. ----
EXTRACT_link* EXTRACT_ask_link(tag_t object);  // itself, or the one that made it; null for anything else
tag_t EXTRACT_ask_counted(tag_t output);       // what GetCounted answers; the object itself where no link made it
// Those in any loaded part that have this very object, or its prototype, among their sources.
std::vector<EXTRACT_link*> EXTRACT_ask_links_of_source(tag_t source);
std::vector<EXTRACT_link*> EXTRACT_ask_links_of_source(tag_t source, const IP_xform& xform);  // in its part, placed so
std::vector<EXTRACT_link*> EXTRACT_ask_followers(tag_t source);  // also those that follow it by a point of their own
