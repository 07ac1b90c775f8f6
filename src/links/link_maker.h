// What the files of the link selection manager share.
#pragma once
#include "qdutilsint/links/link_manager.h"
#include "src/links/prototype.h"
#include "widgetry/dialogs/mt_codes.h"

namespace QDS::UI::Comp {

inline constexpr const char* link_manager_source = "UI_Comp_LinkSelectionManager";
inline constexpr int cannot_begin = 1;  // without a work part, a builder or an entity

using Repository = ModlUtils::LinkRepository;
using LinkBuilder = JA_owned<JA_link_builder_s>;

template <class T> void answer(T* out, std::type_identity_t<T> value) {  // where it is asked for
    if (out) *out = value;
}
template <class T> T look_up(const std::map<tag_t, T>& map, tag_t key) {
    const auto found = map.find(key);
    return found == map.end() ? T() : found->second;
}
inline const ModlUtils::LinkNotes& notes_of(const Repository* repository, tag_t link) {
    static const ModlUtils::LinkNotes none;
    if (!repository) return none;
    const auto found = repository->notes->find(link);
    return found == repository->notes->end() ? none : found->second;
}
inline Repository::TagMap& source_map(Repository& repository, bool associative) {
    return repository.GetSourceLinkMap(associative ? Repository::Associative : Repository::NonAssociative);
}

// ---- Picks ----
bool are_associative_links_allowed();
bool is_history_free();                                  // the work part
tag_t component_of_pick(tag_t object);                   // the root for what is no occurrence
tag_t component_of_source(const EXTRACT_link& link);     // as seen from the work component; none where it has none
std::optional<EXTRACT_kind> kind_of_pick(tag_t object);  // of the link for it alone
int ask_about_links(const char* identifier, const std::string& text);  // MT_OK or MT_CANCEL

// ---- Targets inside a link. A copy has forgotten its sources, but the repository may remember them. ----
tag_t first_output(const EXTRACT_link& link);  // its body, point or datum; of a sketch, the link itself
tag_t extracted_face(const EXTRACT_link& link, tag_t object, bool or_first, const Repository* repository = nullptr);
tag_t extracted_edge(const EXTRACT_link& link, tag_t object);
tag_t extracted_curve(const EXTRACT_link& link, tag_t object, const Repository* repository = nullptr);  // or the first

// ---- What the user sees of a link ----
void show_link(const EXTRACT_link& link, bool associative);  // a copy is shown, but not in the navigator
void hide_link(const EXTRACT_link& link);
void drop_from_navigator(const EXTRACT_link& link);
bool is_debugging_links();

// ---- The selections that links were made from; one table for all managers ----
struct LinkSelections {
    tag_t context_part_occurrence = NULL_TAG;  // these two outlast the link's associativity
    std::set<tag_t> parent_parts{};
    std::vector<SC_selection_s> records{};  // the oldest first
};
std::map<tag_t, LinkSelections>& link_selection_table();  // by link

// ---- New links ----
class LinkMaker {  // for one pick
public:
    LinkMaker(LinkSelectionManager& manager, bool associative) : m_manager(manager), m_associative(associative) {}

    struct Built {
        LinkBuilder builder{};
        EXTRACT_link* link = nullptr;
        tag_t target = NULL_TAG;
    };
    int build(tag_t object, Built& built) const;  // 0 also for what is not linked, or an error code
    int build_points(const std::set<tag_t>& points, std::set<tag_t>& targets) const;

    // Shows the link, and enters it in the repository's books. Raises the error where that won't have it.
    void enter(EXTRACT_link& link, tag_t source, const std::vector<tag_t>& targets, bool selected = true) const;
    void settle(EXTRACT_link& link) const;     // notes its sources, and lets it forget them if the pick wants a copy
    static void destroy(LinkBuilder builder);  // raises the error

protected:
    static int create(EXTRACT_kind kind, const EXTRACT_link* edited, LinkBuilder& builder);
    int apply_options(JA_link_builder_s* builder, EXTRACT_kind kind) const;  // timestamp and position
    int commit(JA_link_builder_s* builder, EXTRACT_link** link) const;       // also looks for duplicates
    void place_in_view(const EXTRACT_link& link) const;
    void note_material(tag_t face_or_body) const;

    LinkSelectionManager& m_manager;
    const bool m_associative;  // what the pick asks for

private:
    int build_listed(tag_t object, EXTRACT_kind kind, Built& built) const;
    int build_solid(tag_t object, EXTRACT_kind kind, Built& built) const;
    void build_curve(tag_t object, Built& built) const;
    int make_non_associative(EXTRACT_link& link) const;
};

class RuleLinker : public LinkMaker {  // for one pick of a section or a face collector
public:
    RuleLinker(LinkSelectionManager& manager, bool associative, OM::Object* block, bool suppress_warning)
        : LinkMaker(manager, associative), m_block(block), m_warns(associative && !suppress_warning) {}

    struct Result : Built {
        EXTRACT_link* replaced = nullptr;
        bool is_new = false;
    };
    // These answer 0 or an error code. `extends`: it looks for the link that the section has already.
    int link_curves(SC_section* section, SC_selection_s selection, const UI_SC_tbr_data_s& toolbar, bool extends,
                    Result& result);
    int link_faces(const SEL_list_s* selected, const SC_rule_s& rule, tag_t seed, Result& result);
    void adopt(const Result& result, tag_t seed);  // the block's link from now on

    int response() const { return m_response; }
    bool has_excluded_links() const { return !m_excluded.empty(); }

private:
    bool user_agrees();
    bool can_extend(const EXTRACT_link* link, EXTRACT_kind kind, tag_t seed) const;
    EXTRACT_link* find_link_of_section(SC_section* section, const SC_selection_s& selection) const;
    EXTRACT_link* find_link_of_faces(const SEL_list_s* selected, tag_t seed) const;
    int set_up_curves(JA_link_builder_s* builder, const UI_SC_tbr_data_s& toolbar) const;
    int set_up_faces(JA_link_builder_s* builder, const std::vector<SC_rule_s>& rules) const;
    int commit_under_mark(Result& result, const std::function<void(int error)>& on_failure) const;

    OM::Object* const m_block;
    const bool m_warns;
    int m_response = MT_OK;
    std::set<tag_t> m_excluded, m_adopted;  // links that won't take the new faces; those of this pick
};

class SessionMark {  // a hidden undo mark, which goes without undoing anything
public:
    SessionMark();
    ~SessionMark();
    SessionMark(const SessionMark&) = delete;
    int error() const { return m_error; }  // of setting it
    void undo() const;

private:
    int m_mark = 0;
    int m_error;
};

}  // namespace QDS::UI::Comp
